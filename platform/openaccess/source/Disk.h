#pragma once

#include "openaccess/oaBase.h"
#include "plinth/FileSystem.h"

namespace OpenAccess_4 {

// The result of `action`, which uses files. What the system refuses leaves this layer as the error `file`.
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

// The names of all directories in `directory`, and of links to directories, that a cell or view may have; sorted
// bytewise. Directories with other names are added to `misnamed`.
std::vector<oaScalarName> ListNames(const files::Path& directory, std::vector<files::Path>* misnamed = nullptr);

}  // namespace OpenAccess_4
