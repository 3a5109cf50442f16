#pragma once

#include "plinth/FileSystem.h"

namespace OpenAccess_4 {

class oaDesign;
class oaTech;

// Reads the stored form, described in FORMAT.md, into a new database. Returns false when there is no file. Throws
// `damaged` for a file that is not whole and valid; the database may be half filled then and must be dropped.
bool ReadDatabase(oaDesign&, const files::Path& path);
bool ReadDatabase(oaTech&, const files::Path& path);

// Replaces the file by the database's present content.
void WriteDatabase(oaDesign&, const files::Path& path);
void WriteDatabase(oaTech&, const files::Path& path);

}  // namespace OpenAccess_4
