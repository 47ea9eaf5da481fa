// Small dialogs that pop up for one choice.
#include "Platform/Host/Palettes/Colors.h"
#include "Platform/Host/Palettes/Palettes.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Windows/User.h"

#include <deque>
#include <vector>

namespace {
struct PopUps {
    struct Running {
        DialogProc procedure;
        int32_t h, v;
    };
    std::vector<Running> running; // the innermost last
    std::deque<ColorSpec> colors;
};

// Places the pop-up when it opens and ends it with the cell that was chosen.
uint8_t PickerProcedure(HWND dialog, int32_t item, uint32_t message, void* data) {
    const PopUps::Running picker = State<PopUps>().running.back();
    const uint8_t answer = picker.procedure(dialog, item, message, data);
    if (message == kMsgDialogInit)
        SetWindowPos(dialog, {}, picker.h, picker.v, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    if (message == kMsgDialogCellClick) host->EndDialog(dialog, static_cast<DialogCell*>(data)->cell);
    return answer;
}

int32_t RunPopupPicker(HINSTANCE module, int32_t dialogId, int32_t, int32_t, DialogProc procedure, int32_t h,
                       int32_t v, void* userData) {
    State<PopUps>().running.push_back({procedure, h, v});
    const DialogRecord record{module, int16_t(dialogId), PickerProcedure, userData, nullptr};
    const int32_t chosen = host->RunModalDialog(&record);
    State<PopUps>().running.pop_back();
    return chosen;
}

bool RunColorPopup(int32_t, int32_t, ColorSpec* color) {
    auto& colors = State<PopUps>().colors;
    if (colors.empty()) return false;
    *color = colors.front();
    colors.pop_front();
    return true;
}
} // namespace

void AnswerNextColor(const ColorSpec& color) {
    State<PopUps>().colors.push_back(color);
}

void BuildPalettePopUps(PaletteProcs& procs) {
    procs.RunPopupPicker = RunPopupPicker;
    procs.RunColorPopup = RunColorPopup;
}
