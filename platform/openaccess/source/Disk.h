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

// Anything else in its place, as a directory or a pipe, is the error `file`.
inline bool FileExists(const files::Path& path) {
    const files::Kind kind = OnDisk([&] { return files::GetKind(path); });
    if (kind == files::Kind::kNothing) return false;
    if (kind != files::Kind::kFile) throw oaException(oaError::file, Quote(path) + " is no file.");
    return true;
}

// The names of the directories in it, and of the links to such, that a cell or view may have; sorted bytewise. The
// other directories are added to `misnamed`.
std::vector<oaScalarName> ListNames(const files::Path& directory, std::vector<files::Path>* misnamed = nullptr);

}  // namespace OpenAccess_4
