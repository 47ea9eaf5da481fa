#include "Platform/Windows/Kernel/Crashes.h"

#include <algorithm>
#include <atomic>
#include <climits>
#include <csignal>
#include <cstdio>
#include <iterator>
#include <string_view>
#include <sys/wait.h>
#include <tuple>
#include <unistd.h>

namespace {
// After a crash the heap can't be trusted, so all that the handler needs lies here.
constexpr int kRemembered = 16;
struct Remembered {
    std::atomic<pid_t> process; // a forked one leaves alone what its parent has made
    char path[PATH_MAX];

    bool IsThere() const { return process == getpid() && access(path, F_OK) == 0; }
} remembered[kRemembered];
int latest = 0;
std::atomic<int> replacements;
struct sigaction before[NSIG];
char handlerStack[1 << 16]; // the ordinary one may have run over

void RemoveAll() {
    const char* command[kRemembered + 4] = {"rm", "-rf", "--"};
    int count = 3;
    for (const Remembered& each : remembered)
        if (each.IsThere()) command[count++] = each.path;
    if (count == 3) return;
    const pid_t child = _Fork();
    if (child == 0) {
        setsid(); // else another Ctrl-C ends it half way
        execv("/bin/rm", const_cast<char**>(command));
        _exit(1);
    }
    if (child > 0) waitpid(child, nullptr, 0);
}

// Files are read as memory, of which a part can be gone.
void EndForMissingPart() {
    constexpr std::string_view kWhy = "A file became shorter while it was read, or its disk fails.\n";
    std::ignore = write(STDERR_FILENO, kWhy.data(), kWhy.size());
    EndAtOnce(1);
}

void OnCrash(int signal, siginfo_t* cause, void*) {
    if (signal == SIGBUS && cause->si_code == BUS_ADRERR) EndForMissingPart();
    RemoveAll();
    sigaction(signal, &before[signal], nullptr);
    if (cause->si_code <= 0) raise(signal); // it was sent; a fault comes again by itself
}
} // namespace

void RemoveAtCrash(const std::string& path) {
    if (path.size() >= PATH_MAX) return;
    Remembered* place = std::ranges::find_if_not(remembered, &Remembered::IsThere);
    if (place == std::end(remembered)) place = &remembered[latest = (latest + 1) % kRemembered];
    place->process = 0; // a signal may come now, and half a path can be that of a user's folder
    std::snprintf(place->path, PATH_MAX, "%s", path.c_str());
    place->process = getpid();
}

void CatchCrashes() {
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

void EndAtOnce(int status) {
    RemoveAll();
    _exit(status);
}

Replacing::Replacing() {
    ++replacements;
}

Replacing::~Replacing() {
    --replacements;
}

bool Replacing::IsGoingOn() {
    return replacements > 0;
}
