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

inline bool FileExists(const files::Path& path) {  // false also for a directory
    return OnDisk([&] { return files::GetKind(path) == files::Kind::kFile; });
}

// The names of the directories in it, and of the links to such, that a cell or view may have; sorted bytewise.
std::vector<oaScalarName> ListNames(const files::Path& directory);

inline std::string Quote(const files::Path& path) { return "'" + path.GetText() + "'"; }

}  // namespace OpenAccess_4
