#pragma once

#include <filesystem>
#include <vector>

#include "plinth/Text.h"

// The path of a file or folder as designs record it: both '\' and '/' separate its parts, on every system.
class LongFileName {
public:
    LongFileName(const AString& path) : m_Path(path) {}
    LongFileName(const AString& name, const AString& folder);  // a missing separator is put between

    const AString& FilePath() const { return m_Path; }
    AString DirPath() const;                  // up to the last separator and with it, so that a name can follow
    AString NameWithExt() const;              // what stands behind the last separator
    std::filesystem::path GetNative() const;  // for the system's own calls, which know only its own separator

private:
    AString m_Path;
};

bool LFN_Exists(const LongFileName& file);  // a file or folder

// Deletes a file or a whole folder. Links are removed, and what they lead to stays. False when anything is left over or
// nothing was there.
bool LFN_Delete(const LongFileName& file);

struct FolderEntry {
    AString name;
    bool isFolder;
    bool isLink;  // a link to a folder is both
};

// What a folder holds, in the order of the names, without "." and "..". Nothing when it can't be read.
std::vector<FolderEntry> LFN_List(const LongFileName& folder);

namespace CFileUtilities {
void AddSlash(AString& path);  // unless it ends with a separator, or is empty and so means the present folder
void SetToBackSlashes(AString& path);
}  // namespace CFileUtilities

AString GetEnvText(const AString& name);  // an environment variable, empty when it is not set
LongFileName GetProgramFile();            // the running executable
