#ifdef _WIN32
#include <winsock2.h>  // before any header that may include windows.h
#include <ws2tcpip.h>
#endif

#include "openaccess/oaStartUp.h"

#include <array>
#include <cerrno>
#include <chrono>
#include <memory>

#include "Disk.h"
#include "Internals.h"

#ifndef _WIN32
#include <fcntl.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#endif

namespace OpenAccess_4 {

namespace {

constexpr std::chrono::milliseconds k_ConnectTime{1000};

[[noreturn]] void FailStart(const std::string& program, int error) {
    throw oaException(oaError::file, files::Error("Can't start", program, error).what(),
                      static_cast<std::uint32_t>(error));
}

#ifdef _WIN32

using Socket = SOCKET;
constexpr Socket k_NoSocket = INVALID_SOCKET;

struct SocketLibrary {
    SocketLibrary() { WSAStartup(MAKEWORD(2, 2), &data); }
    ~SocketLibrary() { WSACleanup(); }
    WSADATA data;
};

void CloseSocket(Socket socket) { closesocket(socket); }
bool StartConnecting(Socket socket, const addrinfo& address) {
    u_long nonBlocking = 1;
    ioctlsocket(socket, FIONBIO, &nonBlocking);
    return !::connect(socket, address.ai_addr, static_cast<int>(address.ai_addrlen)) ||
           WSAGetLastError() == WSAEWOULDBLOCK;
}
int Poll(pollfd* descriptor, int milliseconds) { return WSAPoll(descriptor, 1, milliseconds); }

#else

using Socket = int;
constexpr Socket k_NoSocket = -1;

struct SocketLibrary {};

void CloseSocket(Socket socket) { ::close(socket); }
bool StartConnecting(Socket socket, const addrinfo& address) {
    fcntl(socket, F_SETFD, FD_CLOEXEC);
    fcntl(socket, F_SETFL, O_NONBLOCK);
    return !::connect(socket, address.ai_addr, address.ai_addrlen) || errno == EINPROGRESS;
}
int Poll(pollfd* descriptor, int milliseconds) { return ::poll(descriptor, 1, milliseconds); }

#endif

bool Answers(const addrinfo& address, std::chrono::milliseconds time) {
    const Socket socket = ::socket(address.ai_family, address.ai_socktype, address.ai_protocol);
    if (socket == k_NoSocket) return false;
    bool answered = false;
    if (StartConnecting(socket, address)) {
        pollfd descriptor{socket, POLLOUT, 0};
        int error = 0;
        socklen_t size = sizeof error;
        answered = Poll(&descriptor, static_cast<int>(time.count())) == 1 &&
                   !getsockopt(socket, SOL_SOCKET, SO_ERROR, reinterpret_cast<char*>(&error), &size) && !error;
    }
    CloseSocket(socket);
    return answered;
}

}  // namespace

void oaDesignInit() { DefineSchema(); }

oaString oaSocket::getHostName() {
    [[maybe_unused]] const SocketLibrary library;
    std::array<char, 256> name{};
    if (gethostname(name.data(), name.size() - 1)) throw oaException(oaError::file, "The host has no name.");
    return name.data();
}

int oaClientSocket::connect(const oaString& host, int port) {
    const auto end = std::chrono::steady_clock::now() + k_ConnectTime;
    [[maybe_unused]] const SocketLibrary library;
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found)) return 0;
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(found, &freeaddrinfo);
    for (const addrinfo* address = found; address; address = address->ai_next) {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        if (left.count() <= 0) break;
        if (Answers(*address, left)) return 1;
    }
    return 0;
}

#ifdef _WIN32

void oaStartDaemon(const oaString& program) {
    if (!FileExists(program)) return;
    const files::Path path(program);  // absolute, so no other directory is searched
    STARTUPINFOW start{};
    start.cb = sizeof start;
    PROCESS_INFORMATION process{};
    if (!CreateProcessW(path.GetNative().c_str(), nullptr, nullptr, nullptr, FALSE, DETACHED_PROCESS, nullptr, nullptr,
                        &start, &process)) {
        FailStart(program, static_cast<int>(GetLastError()));
    }
    CloseHandle(process.hThread);
    CloseHandle(process.hProcess);
}

#else

void oaStartDaemon(const oaString& program) {
    if (!FileExists(program)) return;
    const std::string path = OnDisk([&] { return files::Path(program).GetAbsolute().GetNative(); });
    char* const arguments[] = {const_cast<char*>(path.c_str()), nullptr};

    // A process in between starts the program and ends at once, so that the host never has to wait for the program. The
    // pipe closes when the program starts. If it can't start, the error number comes through the pipe.
    int report[2];
    if (pipe2(report, O_CLOEXEC)) FailStart(program, errno);
    const pid_t parent = fork();
    if (parent == 0) {
        setsid();
        const pid_t child = fork();
        if (child > 0) _exit(0);
        if (child == 0) {
            const int nowhere = open("/dev/null", O_RDWR);
            for (const int descriptor : {0, 1, 2}) dup2(nowhere, descriptor);
            execv(arguments[0], arguments);
        }
        const int error = errno;
        _exit(write(report[1], &error, sizeof error) == sizeof error ? 0 : 1);
    }
    int error = parent < 0 ? errno : 0;
    ::close(report[1]);
    if (parent > 0) {
        while (waitpid(parent, nullptr, 0) < 0 && errno == EINTR) {
        }
        ssize_t got;
        while ((got = read(report[0], &error, sizeof error)) < 0 && errno == EINTR) {
        }
    }
    ::close(report[0]);
    if (error) FailStart(program, error);
}

#endif

}  // namespace OpenAccess_4
