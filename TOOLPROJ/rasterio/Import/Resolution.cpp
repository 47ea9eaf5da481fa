#include "TOOLPROJ/rasterio/Import/Resolution.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cstdio>

namespace {
constexpr int32_t kMessage = 16340;
constexpr int32_t kNumber = 17210;
constexpr double kMostResolution = 2400; // that of images

struct Choice {
    double chosen, current;
};

void InitResolutionDialog(HWND dialog, Choice& choice) {
    DialogItemSpec number;
    number.item = kNumber;
    host->AddNumberItem(dialog, &number);
    host->SetDialogItemRange(dialog, kNumber, 1, kMostResolution, 2, 1);
    host->SetDialogItemValue(dialog, kNumber, choice.chosen);
    char text[256];
    std::snprintf(text, sizeof text, LoadResString(7002), int(choice.current));
    host->SetDialogItemText(dialog, kMessage, text);
}

uint8_t ResolutionDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    Choice& choice = *static_cast<Choice*>(host->GetDialogUserData(dialog));
    switch (message) {
    case kMsgDialogInit:
        InitResolutionDialog(dialog, choice);
        return 1;
    case kMsgDialogItemHit:
    case kMsgDialogItemChanged:
        if (item != kNumber) return 0;
        choice.chosen = host->GetDialogItemValue(dialog, kNumber);
        return 1;
    default:
        return 0;
    }
}

Status AskResolution(double current, double& chosen) {
    Choice choice{chosen, current};
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = 17110;
    record.procedure = ResolutionDialogProc;
    record.userData = &choice;
    record.title = LoadResString(7001);
    if (!host->RunModalDialog(&record)) return kUserCanceled;
    chosen = choice.chosen;
    return kNoError;
}
} // namespace

Fixed ViewResolution() {
    const int32_t resolution = hostGlobals->currentView ? hostGlobals->currentView->resolution : 0;
    return (resolution ? resolution : 72) * kFixedOne;
}

Status ChooseResolution(int32_t horizontalPerMeter, int32_t verticalPerMeter, Fixed& horizontal,
                        Fixed& vertical) {
    constexpr double kPerMeterAt72 = 2834;
    const double x = horizontalPerMeter / kPerMeterAt72 * 72, y = verticalPerMeter / kPerMeterAt72 * 72;
    horizontal = vertical = ViewResolution();
    if (horizontalPerMeter == 0 && verticalPerMeter == 0) return kNoError;
    if (x >= 20 && x < kMostResolution + 1 && x == y) { // scans of 2400 dots an inch give a little more
        horizontal = vertical = Fixed(std::min(x, kMostResolution) * kFixedOne);
        return kNoError;
    }
    if (host->IsDialogSuppressed()) return kNoError;
    double chosen = double(horizontal) / kFixedOne;
    const Status status = AskResolution(x, chosen);
    horizontal = vertical = Fixed(chosen * kFixedOne);
    return status;
}
