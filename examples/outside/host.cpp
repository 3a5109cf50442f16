/*
 * Loads the translator from a shared library at run time, has it fill a database from the
 * directory given as the argument, and prints that database to standard output. The exit code is 2
 * for wrong usage or a failed load, and 1 if translating or printing fails.
 */
#include <dlfcn.h>

#include <iostream>

#include "refhost/Database.h"
#include "tovkern/IPontis.h"

struct Messages : MessageSink {
    void Report(const std::string& text, int severity, const char*, int, bool*) override {
        std::cerr << (severity == k_Warning ? "warning: " : "error: ") << text << '\n';
    }
};

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "usage: host DIRECTORY\n";
        return 2;
    }
    // RTLD_NOW resolves all symbols at once, so an unresolved one makes the load fail here and not
    // in the middle of a translation.
    void* library = dlopen(PONTIS_FILE, RTLD_NOW);
    void* entry = library ? dlsym(library, "DllGetPontisInterface") : nullptr;
    if (!entry) {
        std::cerr << dlerror() << '\n';
        return 2;
    }
    IPontis* translator = reinterpret_cast<IPontis* (*)()>(entry)();

    refhost::Database database;  // or your own tovkern::IDatabase
    Messages messages;
    const AString directory(std::string(arguments[1]) + '/', i18n::kUTF8);  // with a separator at the end
    if (!translator->Translate(&database, directory, &messages)) return 1;
    database.Write(std::cout);
    // Flushing first lets a failed write, such as one to a full disk, show in the exit code.
    return std::cout.flush() ? 0 : 1;
}
