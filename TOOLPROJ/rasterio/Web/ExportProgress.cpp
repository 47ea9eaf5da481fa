#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cstdio>

namespace {
int32_t active = 0;
int64_t total = 0, value = 0;

const StatusSuite& StatusLine() {
    return *hostGlobals->hostServices->status;
}
} // namespace

ProgressDisplay::ProgressDisplay() {
    StatusProgress record{.start = 0, .end = 100, .step = 0, .canCancel = 1, .unused28 = 0, .text = text};
    StatusLine().BeginStatusProgress(&record);
    ++active;
    SetProgressTotal(0);
}

ProgressDisplay::~ProgressDisplay() {
    StatusLine().EndStatusProgress();
    --active;
    SetProgressTotal(0);
}

SilentSteps::SilentSteps() : displays(active, 0) {}

bool IsProgressOn() {
    return active > 0;
}

void SetProgressTotal(int64_t steps) {
    total = steps;
    value = 0;
}

void AddToProgressTotal(int64_t steps) {
    if (IsProgressOn()) total += steps;
}

void ShowProgressText(int32_t textId, int32_t number) {
    if (!IsProgressOn()) return;
    char text[128];
    std::snprintf(text, sizeof text, LoadResString(textId), number);
    StatusLine().SetStatusText(text);
}

Status NextProgressValue(int64_t steps) {
    if (!IsProgressOn()) return kNoError;
    value += steps;
    StatusLine().SetStatusProgress(double(value), double(std::max(total, value)));
    return StatusLine().IsStatusCancelled() ? kUserCanceled : kNoError;
}
