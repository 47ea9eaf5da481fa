#include "Platform/Host/Ground/Files/Crashes.h"

#include <climits>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <sys/wait.h>
#include <unistd.h>

namespace {
// After a crash the heap can't be trusted, so all that the handler needs lies here.
constexpr int kRemembered = 8;
char paths[kRemembered][PATH_MAX];
int latest = 0;
struct sigaction before[NSIG];
char handlerStack[1 << 16]; // the ordinary one may have run over

void Remove(const char* path) {
    if (access(path, F_OK) != 0) return;
    const pid_t child = _Fork();
    if (child == 0) {
        execl("/bin/rm", "rm", "-rf", "--", path, nullptr);
        _exit(1);
    }
    if (child > 0) waitpid(child, nullptr, 0);
}

void OnCrash(int signal, siginfo_t* cause, void*) {
    for (const char* path : paths) Remove(path);
    sigaction(signal, &before[signal], nullptr);
    if (cause->si_code <= 0) raise(signal); // it was sent; a fault comes again by itself
}
} // namespace

void RemoveAtCrash(const std::string& path) {
    if (path.size() >= PATH_MAX) return;
    latest = (latest + 1) % kRemembered;
    std::snprintf(paths[latest], PATH_MAX, "%s", path.c_str());
}

void CatchCrashes() {
    std::at_quick_exit([] {
        for (const char* path : paths) Remove(path);
    });
    stack_t stack{};
    sigaltstack(nullptr, &stack);
    if (stack.ss_flags & SS_DISABLE) {
        stack = {handlerStack, 0, sizeof handlerStack};
        sigaltstack(&stack, nullptr);
    }
    struct sigaction action {};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV, SIGSYS, SIGTRAP})
        sigaction(signal, &action, &before[signal]);
}
