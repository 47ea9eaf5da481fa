#include "Program/Program.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <ctime>

namespace {
std::atomic<int> stoppedBy; // a signal
std::atomic<time_t> stoppedAt;
std::atomic<int> worker; // a process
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

// Some libraries work for long without asking. Who wants to stop, and after a second still does, needn't
// wait.
void StopProgram(int signal) {
    timespec now{};
    clock_gettime(CLOCK_MONOTONIC, &now);
    if (!IsStopAsked()) stoppedAt = now.tv_sec;
    if (now.tv_sec - stoppedAt > 1) std::quick_exit(StatusOfFailure());
    stoppedBy = signal;
    AskToStop();
    if (worker) kill(worker, signal);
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

StopsToo::StopsToo(int process) {
    worker = process;
    if (stoppedBy) kill(process, stoppedBy);
}

StopsToo::~StopsToo() {
    worker = 0;
}
