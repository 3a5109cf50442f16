#pragma once

#include "openaccess/oaBase.h"

// Starting the database layer, and the helper program that some installations run beside it.

namespace OpenAccess_4 {

// Defines every AppProperty constant. Before it, asking for a definition, a library or a list throws notInitialised.
// May be repeated.
void oaDesignInit();

struct oaSocket {
    static oaString getHostName();
};

struct oaClientSocket {
    int connect(const oaString& host, int port);  // 0: nobody answered within a second
};

// Starts the program of that name in the working directory, detached; does nothing when there is none, and throws when
// it does not start.
void oaStartDaemon(const oaString& program);

}  // namespace OpenAccess_4
