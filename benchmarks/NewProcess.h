#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <type_traits>

// Runs `action` in a child process, so that the heap of this process stays as it is. Returns the result of `action`,
// which must be trivially copyable.
template <class F>
std::invoke_result_t<F> InNewProcess(F action) {
    std::invoke_result_t<F> result{};
    static_assert(std::is_trivially_copyable_v<decltype(result)>);
    int ends[2];
    if (pipe(ends)) std::abort();
    const pid_t child = fork();
    if (child == 0) {
        result = action();
        _exit(write(ends[1], &result, sizeof result) == sizeof result ? 0 : 1);
    }
    close(ends[1]);
    if (read(ends[0], &result, sizeof result) != sizeof result) std::abort();
    close(ends[0]);
    waitpid(child, nullptr, 0);
    return result;
}
