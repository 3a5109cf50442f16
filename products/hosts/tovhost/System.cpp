#include "System.h"

#include <stdexcept>
#include <system_error>

#ifdef _WIN32
#include <fcntl.h>
#include <io.h>
#include <windows.h>

#include <cstdio>
#else
#include <dlfcn.h>
#endif

IPontis& LoadTranslator(const std::filesystem::path& file) {
    constexpr char k_Entry[] = "DllGetPontisInterface";
    using Entry = IPontis* (*)();
#ifdef _WIN32
    const HMODULE library = LoadLibraryW(file.c_str());
    void* const symbol = library ? reinterpret_cast<void*>(GetProcAddress(library, k_Entry)) : nullptr;
    const std::string reason = symbol ? "" : file.string() + ": " + std::system_category().message(int(GetLastError()));
#else
    void* const library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    void* const symbol = library ? dlsym(library, k_Entry) : nullptr;
    const std::string reason = symbol ? "" : dlerror();
#endif
    if (!symbol) throw std::runtime_error("cannot load the translator: " + reason);
    return *reinterpret_cast<Entry>(symbol)();
}

void KeepLineEnds() {
#ifdef _WIN32
    _setmode(_fileno(stdout), _O_BINARY);
#endif
}
