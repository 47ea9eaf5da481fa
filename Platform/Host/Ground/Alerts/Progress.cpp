// One display serves the progress in the status line, the progress window and the simple one: they show the
// same, and a stop that the user asked for counts for all.
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <string>
#include <unistd.h>
#include <utility>

namespace {
struct Progress {
    std::string text;
    double done = 0, total = 0;
    int open = 0; // displays may lie within each other
    bool isWindowOpen = false;
    int percentShown = -1;
    int questionsUntilStop = -1; // -1: nobody wants to stop
};

std::atomic<bool> stopWasAsked;
const bool isSeen = isatty(STDERR_FILENO); // as the program begins: others may pass on what it says later

void Draw(Progress& progress) {
    if (!progress.open || !isSeen) return;
    const double part = progress.total > 0 ? std::clamp(progress.done / progress.total, 0.0, 1.0) : 0;
    const int percent = int(100 * part);
    if (percent == progress.percentShown) return;
    progress.percentShown = percent;
    std::fprintf(stderr, "\r%s %d%%\033[K", ForTerminal(progress.text).c_str(), percent);
}
} // namespace

bool IsUserCancel() {
    int& left = State<Progress>().questionsUntilStop;
    if (left > 0 && --left == 0) stopWasAsked = true;
    return stopWasAsked;
}

static void ForgetStop() {
    stopWasAsked = false;
    State<Progress>().questionsUntilStop = -1;
}

static void Begin(const char* text, double total) {
    Progress& progress = State<Progress>();
    ++progress.open;
    if (text) progress.text = std::string(text);
    progress.done = 0;
    progress.total = total;
    progress.percentShown = -1;
    Draw(progress);
}

static void End() {
    Progress& progress = State<Progress>();
    if (progress.open == 0 || --progress.open > 0) return;
    if (progress.percentShown >= 0) std::fputs("\r\033[K", stderr);
    progress.text.clear();
    ForgetStop();
}

static void SetText(std::string text) {
    Progress& progress = State<Progress>();
    progress.text = std::move(text);
    progress.percentShown = -1;
    Draw(progress);
}

static void SetPosition(double done, double total) {
    Progress& progress = State<Progress>();
    progress.done = done;
    progress.total = total;
    Draw(progress);
}

bool AdvanceProgressBy(double steps) {
    const Progress& progress = State<Progress>();
    SetPosition(progress.done + steps, progress.total);
    return IsUserCancel();
}

static void BeginStatusProgress(StatusProgress* progress) {
    Begin(progress->text, progress->end - progress->start);
}

// The progress window is one; hiding it when it isn't there is allowed.
static void ShowWindow(const char* title) {
    bool& isOpen = State<Progress>().isWindowOpen;
    if (isOpen) {
        SetText(title);
    } else {
        Begin(title, 0);
    }
    isOpen = true;
}

static void HideWindow() {
    if (std::exchange(State<Progress>().isWindowOpen, false)) End();
}

void SetStatusProgress(double done, double total) {
    SetPosition(done, total);
}

static void BuildSuites() {
    auto& status = HostSuite<StatusSuite>("KTR ZV Status Suite", 1);
    status.BeginStatusText = [](const char* text) { Begin(text, 100); };
    status.SetStatusText = [](const char* text) { SetText(text); };
    status.BeginStatusProgress = BeginStatusProgress;
    status.SetStatusProgress = SetStatusProgress;
    status.EndStatusProgress = End;
    status.IsStatusCancelled = IsUserCancel;
    status.AcknowledgeStatusCancel = ForgetStop;
    hostGlobals->hostServices->status = &status;

    auto& window = HostSuite<ProgressSuite>("KT Progress Suite", 1);
    window.OpenProgressWindow = ShowWindow;
    window.SetProgressTitle = [](const char* text) { SetText(text); };
    window.ShowProgress = [] { ShowWindow(State<Progress>().text.c_str()); };
    window.HideProgress = HideWindow;
    window.UpdateProgress = [](int32_t done, int32_t total) { SetPosition(done, total); };
    window.IsProgressCancelled = IsUserCancel;
}

void AskToStop() {
    stopWasAsked = true;
}

void AskToStopAfter(int questions) {
    State<Progress>().questionsUntilStop = questions + 1;
}

void BeginProgress(const char* text, double steps) {
    Begin(text, steps);
}

void EndProgress() {
    End();
}

void BuildProgress(AlertProcs& procs) {
    stopWasAsked = false;
    procs.BeginProgress = BeginProgress;
    procs.SetProgressText = [](const char* text) { SetText(text); };
    procs.StepProgress = [] { AdvanceProgressBy(1); };
    procs.AdvanceProgressBy = AdvanceProgressBy;
    procs.EndProgress = EndProgress;
    procs.IsUserCancel = IsUserCancel;
    BuildSuites();
}
