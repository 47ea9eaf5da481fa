#include "Program/Program.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Windows/Kernel/Crashes.h"

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <string_view>
#include <unistd.h>

namespace {
std::atomic<int> stoppedBy; // a signal
std::atomic<bool> isAwaitingOthers;
std::atomic_flag isEnding;
std::string targetKind;
} // namespace

std::string ProgramName() {
    const char* const name = std::getenv("ORVANE_COMMAND");
    return name ? name : "orvane";
}

const std::string& TargetKind() {
    return targetKind;
}

void SetTargetKind(const std::string& kind) {
    targetKind = kind.starts_with('.') ? kind : '.' + kind;
}

// Some libraries work for long without asking whether to go on. After a second the program ends all the same.
void StopProgram(int signal) {
    constexpr unsigned kPatience = 1;
    if (!IsStopAsked()) {
        stoppedBy = signal;
        AskToStop();
        alarm(kPatience);
    } else if (signal == SIGALRM) {
        if (isAwaitingOthers || Replacing::IsGoingOn()) return void(alarm(kPatience));
        if (isEnding.test_and_set()) return; // on another thread

        // In place of the progress, if any shows.
        constexpr std::string_view kSentence = "\r\033[KStopped.\n";
        const size_t start = isatty(STDERR_FILENO) ? 0 : kSentence.find('S');
        [[maybe_unused]] const ssize_t written =
            write(STDERR_FILENO, &kSentence[start], kSentence.size() - start);
        EndAtOnce(StatusOfFailure());
    }
}

bool IsStopAsked() {
    return stoppedBy != 0;
}

void StopIfAsked() {
    if (IsStopAsked()) throw Failure("Stopped.");
}

int StatusOfFailure() {
    constexpr int kStatusOfSignals = 128;
    return stoppedBy ? kStatusOfSignals + stoppedBy : 1;
}

void SetAwaitingOthers(bool isAwaiting) {
    isAwaitingOthers = isAwaiting;
}
