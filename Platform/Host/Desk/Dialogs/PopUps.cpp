// Small dialogs that pop up for one choice.
#include "Platform/Host/Desk/Dialogs/Colors.h"
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/User.h"

#include <deque>
#include <vector>

namespace {
struct PopUps {
    struct Running {
        DialogProc procedure;
        int32_t h, v;
        int32_t grid = 0; // the item that offers the cells, if any
        int32_t chosen = 0;
    };
    std::vector<Running> running; // the innermost last
    std::deque<PickedColor> colors;
    std::string ink; // of the colour that was picked last
    std::function<void()> colorAnswerer;
};

int32_t FindGrid(HWND dialog) {
    for (HWND control = GetWindow(dialog, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT))
        if (GetDialogListCount(dialog, GetDlgCtrlID(control)) > 0) return GetDlgCtrlID(control);
    return 0;
}

// Places the pop-up when it opens and ends it when a cell was chosen.
uint8_t PickerProcedure(HWND dialog, int32_t item, uint32_t message, void* data) {
    const uint8_t answer = State<PopUps>().running.back().procedure(dialog, item, message, data);
    PopUps::Running& picker = State<PopUps>().running.back();
    if (message == kMsgDialogInit) {
        picker.grid = FindGrid(dialog);
        SetWindowPos(dialog, {}, picker.h, picker.v, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    if (message == kMsgDialogItemHit && item == picker.grid && item != 0) {
        picker.chosen = int32_t(GetDialogItemValue(dialog, item));
        EndDialog(dialog, 1);
    }
    return answer;
}

int32_t RunPopupPicker(HINSTANCE module, int32_t dialogId, int32_t, int32_t, DialogProc procedure, int32_t h,
                       int32_t v, void* userData) {
    State<PopUps>().running.push_back({procedure, h, v});
    const DialogRecord record{module, int16_t(dialogId), PickerProcedure, userData, nullptr};
    const int32_t code = RunModalDialog(&record);
    const PopUps::Running picker = State<PopUps>().running.back();
    State<PopUps>().running.pop_back();
    return picker.grid ? picker.chosen : code;
}
} // namespace

bool RunColorPopup(int32_t, int32_t, ColorSpec* color) {
    auto& colors = State<PopUps>().colors;
    if (colors.empty() && State<PopUps>().colorAnswerer) State<PopUps>().colorAnswerer();
    if (colors.empty()) return false;
    *color = colors.front().color;
    State<PopUps>().ink = colors.front().ink;
    colors.pop_front();
    return true;
}

void AnswerNextColor(const PickedColor& color) {
    State<PopUps>().colors.push_back(color);
}

void SetColorAnswerer(std::function<void()> answerer) {
    State<PopUps>().colorAnswerer = std::move(answerer);
}

const std::string& PickedInk() {
    return State<PopUps>().ink;
}

void BuildPopUps(PaletteProcs& procs) {
    procs.RunPopupPicker = RunPopupPicker;
    procs.RunColorPopup = RunColorPopup;
}
