#pragma once

#include "openaccess/oaBase.h"
#include "plinth/FileSystem.h"

namespace OpenAccess_4 {

// Returns the result of `action`, which uses files. If the operating system refuses something, throws the error `file`.
template <class Action>
auto OnDisk(Action action) {
    try {
        return action();
    } catch (const files::Error& error) {
        throw oaException(oaError::file, error.what(), static_cast<std::uint32_t>(error.GetCode()));
    }
}

inline std::string Quote(const files::Path& path) { return "'" + path.GetText() + "'"; }

// Whether there is a file at the path. Anything else there, such as a directory or a pipe, is the error `file`.
inline bool FileExists(const files::Path& path) {
    const files::Kind kind = OnDisk([&] { return files::GetKind(path); });
    if (kind == files::Kind::kNothing) return false;
    if (kind != files::Kind::kFile) throw oaException(oaError::file, Quote(path) + " is no file.");
    return true;
}

// Lists the directories in `directory` whose names a cell or view may have, sorted bytewise. All others are added to
// `misnamed`. Links to directories count, too.
std::vector<oaScalarName> ListNames(const files::Path& directory, std::vector<files::Path>* misnamed = nullptr);

}  // namespace OpenAccess_4
