#pragma once

#include <string>

namespace OpenAccess_4 {

class oaDesign;
class oaTech;

// Reads the stored form, described in FORMAT.md, into a new database. False: no such file. Throws `damaged` for a file
// that is not whole and valid; then the database is good only for dropping.
bool ReadDatabase(oaDesign&, const std::string& path);
bool ReadDatabase(oaTech&, const std::string& path);

// Replaces the file by the database's present content.
void WriteDatabase(oaDesign&, const std::string& path);
void WriteDatabase(oaTech&, const std::string& path);

}  // namespace OpenAccess_4
