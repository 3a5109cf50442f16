#pragma once

#include <filesystem>
#include <vector>

#include "plinth/Text.h"

class LongFileName {  // '\' and '/' both separate, on every system
public:
    LongFileName(const AString& path);
    LongFileName(const AString& name, const AString& folder);  // a missing separator is put between
    AString FilePath() const;
    AString DirPath() const;  // up to and with the last separator
    AString NameWithExt() const;
    std::filesystem::path GetNative() const;  // the only place where separators are converted
};
struct FolderEntry {
    AString name;
    bool isFolder;
    bool isLink;
};                                          // a link to a folder is both
bool LFN_Exists(const LongFileName& file);  // files and folders
bool LFN_Delete(const LongFileName& file);  // a file or whole folder; links are removed, never followed
std::vector<FolderEntry> LFN_List(const LongFileName& folder);  // by name, without "." and ".."
namespace CFileUtilities {
void AddSlash(AString& path);
void SetToBackSlashes(AString& path);
}  // namespace CFileUtilities
AString GetEnvText(const AString& name);  // empty when unset
LongFileName GetProgramFile();            // the running executable
