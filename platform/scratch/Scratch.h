#pragma once

#include <filesystem>
#include <string>

// What the tests of all libraries need of the operating system.

namespace test {

// A new folder, deleted at the end with all that is in it. Its path has '/' between the names on every system.
class Scratch {
public:
    Scratch();
    ~Scratch();
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    const std::string& GetText() const { return m_Text; }
    std::string operator/(const std::string& below) const { return m_Text + "/" + below; }

private:
    std::string m_Text;
};

void MakeLink(const std::string& link, const std::string& folder);

// Gives a file or folder other rights until the end of the scope. Until then even root must keep to them. Not for
// Windows.
class Restriction {
public:
    Restriction(std::filesystem::path path, unsigned rights);
    ~Restriction();
    Restriction(const Restriction&) = delete;
    Restriction& operator=(const Restriction&) = delete;

private:
    std::filesystem::path m_Path;
    std::filesystem::perms m_Rights;
};

// Copies programs and shared libraries of this build into a folder, with all that they need to start. They are named
// without ending or prefix: "tovhost", "Pontis".
void CopyPrograms(std::initializer_list<const char*> names, const std::string& folder);
std::string GetProgram(const std::string& name);  // the path of a program of this build

struct Outcome {
    int exitCode;
    std::string output, messages;
};
// Runs a program in a folder. What it prints stays there in two files, `out` and `err`. The arguments pass through the
// system's shell.
Outcome Run(const std::string& program, const std::string& arguments, const std::string& folder);

void SetEnvironment(const char* name, const char* text);  // an empty text removes it

}  // namespace test
