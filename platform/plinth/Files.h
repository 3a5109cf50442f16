#pragma once

#include <vector>

#include "plinth/FileSystem.h"
#include "plinth/Text.h"

// The path of a file or folder as designs record it: both '\' and '/' separate its parts, on every system. It is only
// text; code that walks through folders uses files::Path.
class LongFileName {
public:
    LongFileName(const AString& path) : m_Path(path) {}
    LongFileName(const AString& name, const AString& folder);  // puts a separator between them if one is missing

    const AString& FilePath() const { return m_Path; }
    AString DirPath() const;      // ends with the last separator, so that a name can follow
    AString NameWithExt() const;  // what stands behind the last separator

private:
    AString m_Path;
};

// Whether there is such a file or folder. Throws files::Error when the system refuses to tell.
inline bool LFN_Exists(const LongFileName& file) { return files::Exists(file.FilePath()); }
inline bool LFN_Delete(const LongFileName& file) { return files::Delete(file.FilePath()); }

namespace CFileUtilities {
void AddSlash(AString& path);  // unless it ends with a separator, or is empty and so means the present folder
void SetToBackSlashes(AString& path);
}  // namespace CFileUtilities

AString GetEnvText(const AString& name);  // an environment variable, empty when it is not set
// The arguments of `main` without the program's name. Unlike those of `main`, they keep every character on Windows.
std::vector<AString> GetProgramArguments(int count, char** arguments);
