#include "System.h"

#include <stdexcept>

#ifdef _WIN32
#include <fcntl.h>
#include <io.h>
#include <windows.h>

#include <cstdio>
#else
#include <dlfcn.h>
#endif

IPontis& LoadTranslator(const files::Path& file) {
    constexpr char k_Entry[] = "DllGetPontisInterface";
    using Entry = IPontis* (*)();
#ifdef _WIN32
    const HMODULE library = LoadLibraryW(file.GetNative().c_str());
    void* const symbol = library ? reinterpret_cast<void*>(GetProcAddress(library, k_Entry)) : nullptr;
    const std::string reason = symbol ? "" : files::Error("Can't use", file, int(GetLastError())).what();
#else
    void* const library = dlopen(file.GetNative().c_str(), RTLD_NOW | RTLD_LOCAL);
    void* const symbol = library ? dlsym(library, k_Entry) : nullptr;
    const std::string reason = symbol ? "" : dlerror();
#endif
    if (!symbol) throw std::runtime_error("cannot load the translator: " + reason);
    return *reinterpret_cast<Entry>(symbol)();
}

void KeepLineEnds() {
#ifdef _WIN32
    for (std::FILE* stream : {stdout, stderr}) _setmode(_fileno(stream), _O_BINARY);
#endif
}
