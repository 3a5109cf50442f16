#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <string>

#include "openaccess/oaAppDef.h"
#include "openaccess/oaDatabase.h"
#include "openaccess/oaLib.h"
#include "openaccess/oaStartUp.h"

namespace OpenAccess_4 {

// A directory of its own for each test; libraries left open are closed at its end.
class OpenAccessTest : public testing::Test {
protected:
    OpenAccessTest() {
        oaDesignInit();
        std::string pattern = (std::filesystem::temp_directory_path() / "openaccess-XXXXXX").string();
        m_Directory = mkdtemp(pattern.data());
    }
    ~OpenAccessTest() override {
        for (const char* name : {"0_lib", "1_lib"}) {
            if (oaLib* lib = oaLib::find(name)) lib->close();
        }
        std::filesystem::remove_all(m_Directory);
    }

    std::string m_Directory;
};

// The id of the oaException that `action` throws; 0: none.
template <class F>
unsigned GetError(F action) {
    try {
        action();
        return 0;
    } catch (const oaException& error) {
        return error.getId();
    }
}
inline unsigned IdOf(oaError error) { return static_cast<unsigned>(error); }

// Runs `action` in a process of its own, which leaves without touching what it shares with this one.
template <class F>
pid_t StartChild(F action) {
    const pid_t child = fork();
    if (child) return child;
    try {
        action();
        _exit(0);
    } catch (...) {
        _exit(1);
    }
}
inline bool Succeeds(pid_t child) {
    int status = 0;
    return waitpid(child, &status, 0) == child && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

std::string GetContent(const std::string& path);
void SetContent(const std::string& path, const std::string& content);

// A design with an object of every class, a value of every type and a reference to every kind; a technology database
// likewise. `Dump` shows all that can be read of them.
void FillSample(oaDesign*);
void FillSample(oaTech*);
std::string Dump(oaDesign*);
std::string Dump(oaTech*);

}  // namespace OpenAccess_4
