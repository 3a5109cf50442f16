#pragma once

#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

#include "openaccess/oaBase.h"
#include "plinth/FileSystem.h"

// Libraries and the lists that name them. A library is a directory; the process knows it by its opened name
// ("0_layout1"), while lists and instances hold its stored name ("layout1"). The callers convert.

namespace OpenAccess_4 {

class oaDatabase;
class oaDesign;
class oaTech;
struct Internals;

class oaCell {
public:
    oaCell(oaScalarName name, std::vector<oaScalarName> views) : m_Name(std::move(name)), m_Views(std::move(views)) {}

    const oaScalarName& getName() const { return m_Name; }
    const std::vector<oaScalarName>& getCellViews() const { return m_Views; }  // the names of its views

private:
    oaScalarName m_Name;
    std::vector<oaScalarName> m_Views;
};

class oaLib {
public:
    static oaLib* find(const oaScalarName& openedName);  // null: not open in this process
    static bool exists(const files::Path& path);
    static oaLib* open(const oaScalarName& openedName, const files::Path& path);    // null: no library there
    static oaLib* create(const oaScalarName& openedName, const files::Path& path);  // no technology database yet
    ~oaLib();

    // Closes all databases of the library and gives back the write lock. The pointer is invalid from then on.
    void close();

    // Mode 'a' takes the write lock, and returns false when somebody else has it. Mode 'r' takes no lock and always
    // returns true. The lock ends with the process at the latest.
    bool getAccess(char mode);
    bool hasWriteLock() const { return bool(m_WriteLock); }

    const oaScalarName& getName() const { return m_Name; }         // the opened name
    const files::Path& getFullPath() const { return m_FullPath; }  // absolute

    // Reads the directory at each call, and returns the cells sorted by name, bytewise. Directories whose names no cell
    // or view may have are added to `misnamed` instead.
    std::vector<oaCell> getCells(std::vector<files::Path>* misnamed = nullptr) const;

private:
    friend struct Internals;
    friend class oaDatabase;
    friend class oaTech;
    oaLib(oaScalarName name, const files::Path& path);

    oaScalarName m_Name;
    files::Path m_FullPath;
    files::Handle m_WriteLock;                  // empty while the lock isn't held
    std::set<AString, NoCaseLess> m_CellNames;  // of all cells; read when the first design is created
    std::unordered_map<std::string, std::unique_ptr<oaDesign>> m_Designs;  // the open ones, by the paths of their files
    std::unique_ptr<oaTech> m_Tech;                                        // null: not open
};

struct oaLibDef {
    oaScalarName name;  // the stored name
    oaString path;      // absolute, or relative to the list file
};

class oaLibDefList {
public:
    static std::unique_ptr<oaLibDefList> get(const files::Path& path);  // null: no such file, or not a list
    explicit oaLibDefList(const files::Path& path);                     // a new list

    std::vector<oaLibDef> members;

    const files::Path& getFullPath() const { return m_FullPath; }  // of the list file
    void save() const;

private:
    files::Path m_FullPath;
};

}  // namespace OpenAccess_4
