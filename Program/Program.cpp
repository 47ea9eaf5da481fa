#include "Program/Program.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"

#include <atomic>
#include <cstdlib>

static std::atomic<bool> stopWasAsked;

std::string ProgramName() {
    const char* const name = std::getenv("ORVANE_COMMAND");
    return name ? name : "orvane";
}

void StopProgram(int) {
    stopWasAsked = true;
    AskToStop();
}

void StopIfAsked() {
    if (stopWasAsked) throw Failure("Stopped.");
}
