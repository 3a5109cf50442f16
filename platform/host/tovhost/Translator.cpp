/*
 * Loads a shared library, looks up its entry function by name and calls it for the translator;
 * failure at any of these steps ends in one exception.
 */
#include "Translator.h"

#include <stdexcept>
#include <system_error>

// Apart from the rest of the program: windows.h claims names such as Polygon.
#ifdef _WIN32
#include <windows.h>
#else
#include <dlfcn.h>
#endif

IPontis& LoadTranslator(const std::filesystem::path& file) {
    using Entry = IPontis* (*)();
#ifdef _WIN32
    const HMODULE library = LoadLibraryW(file.c_str());
    // The error code is read right after loading, before another system call can replace it.
    const std::string error = library ? "no translator" : std::system_category().message(int(GetLastError()));
    const auto entry =
        library ? reinterpret_cast<Entry>(reinterpret_cast<void*>(GetProcAddress(library, "DllGetPontisInterface")))
                : nullptr;
#else
    // RTLD_NOW makes unresolved symbols fail here rather than at a later call.
    void* const library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    const auto entry = library ? reinterpret_cast<Entry>(dlsym(library, "DllGetPontisInterface")) : nullptr;
    const char* const reason = entry ? nullptr : dlerror();
    const std::string error = reason ? reason : "no translator";
#endif
    // If the entry function itself returns null, the reason given is "no translator".
    IPontis* const translator = entry ? entry() : nullptr;
    if (!translator) throw std::runtime_error("cannot load the translator " + file.string() + ": " + error);
    return *translator;
}
