/*
 * Handles paths and files on top of the functions in `system`. A Path carries its text with
 * forward slashes beside the native form, and every operation on paths derives both alike. Reading
 * goes through InputFile, which keeps its own position. Writing goes through Replacement, which
 * fills a temporary file and puts it in place of the target only on Commit.
 */
#include "plinth/FileSystem.h"

#include <algorithm>

#include "system/System.h"

namespace files {

namespace {

// These functions serve both the text of a path and its native form.

// Removes separators from the end. A root keeps its own: "/", "C:/".
template <class Char>
std::basic_string<Char> Trimmed(std::basic_string<Char> path, Char separator) {
    while (path.size() > 1 && path.back() == separator && !(system::k_HasDrives && path[path.size() - 2] == ':'))
        path.pop_back();
    return path;
}

template <class Char>
std::basic_string<Char> Joined(std::basic_string<Char> folder, Char separator, std::basic_string_view<Char> name) {
    // An empty folder stays empty, so that an entry of no path doesn't turn into a relative path.
    if (folder.empty()) return folder;
    if (folder.back() != separator) folder += separator;
    folder += name;
    return folder;
}

template <class Char>
std::basic_string<Char> FolderOf(const std::basic_string<Char>& path, Char separator) {
    const std::size_t last = path.rfind(separator);
    if (last == path.npos) return std::basic_string<Char>(path.empty() ? 0 : 1, '.');
    // The separator is kept for Trimmed to judge: `a/b` gives `a`, but `/usr` gives `/`. A root is
    // its own folder.
    return Trimmed(path.substr(0, last + 1), separator);
}

// Whether this can be the name of an entry. "." and ".." are the folder itself and its parent.
bool IsEntryName(std::string_view name) { return !name.empty() && name != "." && name != ".."; }

}  // namespace

Path::Path(std::string text) {
    std::ranges::replace(text, '\\', '/');
    // The native form is encoded from the cleaned text, so this order matters.
    m_Text = Trimmed(std::move(text), '/');
    m_Native = Trimmed(system::EncodePath(m_Text), system::k_Separator);
}

// Takes the native name as the system listed it, so the entry is still found if decoding has
// altered the text.
Path Path::GetEntry(std::string_view name, const NativeText& nativeName) const {
    return {Joined(m_Text, '/', name), Joined<NativeText::value_type>(m_Native, system::k_Separator, nativeName)};
}

Path Path::operator/(std::string_view name) const { return GetEntry(name, system::EncodeName(name)); }

Path Path::operator+(std::string_view ending) const {
    return m_Native.empty() ? Path() : Path(m_Text + std::string(ending), m_Native + system::EncodeName(ending));
}

Path Path::GetFolder() const { return {FolderOf(m_Text, '/'), FolderOf(m_Native, system::k_Separator)}; }

Path Path::GetAbsolute() const {
    if (m_Native.empty()) return {};
    const NativeText absolute = system::MakeAbsolute(*this);
    return {system::Decode(absolute), absolute};
}

// Without a slash, rfind returns npos, and adding 1 wraps to 0, which gives the whole text. The
// name of a root is empty.
std::string Path::GetName() const { return m_Text.substr(m_Text.rfind('/') + 1); }

Error::Error(const char* action, const Path& path, int code)
    : runtime_error(action + (" '" + path.GetText()) + "': " + system::DescribeError(code)), m_Code(code) {}

std::vector<Entry> List(const Path& folder) {
    std::vector<Entry> entries;
    for (const auto& [nativeName, kind] : system::List(folder)) {
        const std::string name = system::Decode(nativeName);
        // Keeping `..` would send Delete up into the parent folder.
        if (IsEntryName(name)) entries.push_back({name, folder.GetEntry(name, nativeName), kind});
    }
    std::ranges::sort(entries, {}, &Entry::name);
    return entries;
}

bool IsBelow(const Path& path, const Path& folder) {
    if (folder == Path() || !IsEntryName(path.GetName())) return false;
    const Path top = folder.GetAbsolute();
    // Climbs from the folder of the path, so the path itself needn't exist. For `/a/b/c` and `/a`,
    // only `/a/b` is checked before `/a` is reached. `/ab` passes the test of the prefix `/a`, but
    // the next step is the root, whose empty name ends the climb with false.
    for (Path step = path.GetAbsolute().GetFolder(); step != top; step = step.GetFolder()) {
        if (!IsEntryName(step.GetName()) || !step.GetNative().starts_with(top.GetNative())) return false;
        if (GetOwnKind(step) != Kind::kFolder) return false;
    }
    return true;
}

Path GetProgramPath() {
    const NativeText path = system::GetProgramPath();
    return {system::Decode(path), path};
}

void MakeFolders(const Path& path) {
    if (GetKind(path) == Kind::kFolder) return;
    // The recursion ends at an existing folder or where the folder is no shorter than the path, as
    // with a root or a name of one character.
    if (const Path above = path.GetFolder(); above.GetNative().size() < path.GetNative().size()) MakeFolders(above);
    system::MakeFolder(path);
}

bool MakeFile(const Path& path) {
    if (!system::MakeFile(path)) return false;
    // The new name is an entry of the folder, so the folder has to be flushed.
    system::FlushFolder(path.GetFolder());
    return true;
}

bool Delete(const Path& path) {
    // Refuses an empty path, a root and paths that end in `.` or `..`.
    if (!IsEntryName(path.GetName())) return false;
    try {
        const Kind kind = GetOwnKind(path);
        // The contents go before their folder. An entry that can't be deleted doesn't stop the
        // others, because its own call catches the error.
        if (kind == Kind::kFolder)
            for (const Entry& entry : List(path)) Delete(entry.path);
        return kind != Kind::kNothing && system::Remove(path, kind);
    } catch (const Error&) {
        return false;  // something is left over
    }
}

InputFile::InputFile(const Path& path, Handle handle)
    : m_Path(path), m_Handle(std::move(handle)), m_Size(system::GetSize(m_Handle, path)) {}

std::optional<InputFile> InputFile::Open(const Path& path) {
    Handle handle = GetKind(path) == Kind::kFile ? system::OpenToRead(path) : Handle();
    if (!handle) return std::nullopt;
    return InputFile(path, std::move(handle));
}

void InputFile::Read(char* to, std::size_t size) {
    // A call may deliver less than asked for, so this repeats until all is there. It relies on
    // system::Read to throw at the end of the file instead of returning 0. After an error
    // m_Position is unchanged.
    for (std::size_t done = 0; done < size;)
        done += system::Read(m_Handle, m_Path, m_Position + done, to + done, size - done);
    m_Position += size;
}

std::optional<std::string> ReadAll(const Path& path) {
    std::optional<InputFile> file = InputFile::Open(path);
    if (!file) return std::nullopt;
    // An empty file gives an empty string, and only one that can't be opened gives null.
    std::string content(static_cast<std::size_t>(file->GetSize()), '\0');
    file->Read(content.data(), content.size());
    return content;
}

// OpenTemporary fills in m_Temporary while m_Handle is initialized, so m_Temporary must be
// declared first.
Replacement::Replacement(const Path& path) : m_Path(path), m_Handle(system::OpenTemporary(path, m_Temporary)) {}

Replacement::~Replacement() {
    if (!m_IsCommitted) system::Discard(m_Handle, m_Temporary);
}

void Replacement::Write(const char* from, std::size_t size) {
    for (std::size_t done = 0; done < size;)
        done += system::Write(m_Handle, m_Temporary, m_Position + done, from + done, size - done);
    m_Position += size;
}

void Replacement::Commit() {
    system::PutInPlace(m_Handle, m_Temporary, m_Path);
    // Set only after the file is in place, so that the destructor discards the temporary file if
    // PutInPlace throws, but not if the flush does.
    m_IsCommitted = true;
    system::FlushFolder(m_Path.GetFolder());
}

// If writing throws, the target still has its old content, and the destructor of `file` discards
// the temporary one.
void WriteAll(const Path& path, std::string_view content) {
    Replacement file(path);
    file.Write(content.data(), content.size());
    file.Commit();
}

}  // namespace files
