#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <string>

#include "openaccess/oaAppDef.h"
#include "openaccess/oaDatabase.h"
#include "openaccess/oaLib.h"
#include "openaccess/oaStartUp.h"
#include "scratch/Scratch.h"

namespace OpenAccess_4 {

// A directory of its own for each test; libraries left open are closed at its end.
class OpenAccessTest : public testing::Test {
protected:
    OpenAccessTest() { oaDesignInit(); }
    ~OpenAccessTest() override {
        for (const char* name : {"0_lib", "1_lib"}) {
            if (oaLib* lib = oaLib::find(name)) lib->close();
        }
    }

    const test::Scratch m_Scratch;
    const std::string m_Directory = m_Scratch.GetText();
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

std::string GetContent(const std::string& path);
void SetContent(const std::string& path, const std::string& content);

// FillSample makes objects of every class, values of every type and references to every kind of object. Dump shows
// everything that can be read from a database.
void FillSample(oaDesign*);
void FillSample(oaTech*);
std::string Dump(oaDesign*);
std::string Dump(oaTech*);

}  // namespace OpenAccess_4
