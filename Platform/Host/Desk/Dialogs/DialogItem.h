// The items of dialogs. An item stands behind a control, which it replaces by one of the right kind when it
// is declared; what its kind doesn't do differently is done with the control itself.
#pragma once

#include "Core/API/HostProcs.h"
#include "Platform/Host/Desk/Dialogs/Number.h"
#include "Platform/Windows/User.h"

#include <memory>
#include <string>

struct ControlStyle {
    const char* className;
    DWORD style;
    DWORD extendedStyle = 0;
};

// The class of controls that draw themselves by their item's Handle.
extern const char kDrawnItemClass[];

class DialogItem {
public:
    explicit DialogItem(HWND control)
        : control(control), dialog(GetParent(control)), id(GetDlgCtrlID(control)) {}
    virtual ~DialogItem() = default;

    virtual double GetValue() const { return 0; }
    virtual void SetValue(double) {}

    // A text that is shown without telling the dialog.
    virtual void SetText(const std::string& text) { SetWindowTextA(control, text.c_str()); }

    virtual NumberRange GetRange() const { return {}; }
    virtual void SetRange(const NumberRange&) {}

    // What is shown while the pointer rests on an item that has no tip.
    virtual std::string Explanation() const { return ""; }

    // What a standard control reports to the dialog, such as BN_CLICKED.
    virtual void TakeCommand(int) {}

    // A Windows message to the control.
    virtual LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) {
        return CallWindowProcA(controlProcedure, control, message, wParam, lParam);
    }

    // Takes over what was typed; false, after the user was told, when it can't be used.
    virtual bool Validate() { return true; }

    HWND control, dialog;
    int32_t id;
    WNDPROC controlProcedure = DefWindowProcA;
    DialogItemRecord record{};

protected:
    // Tells the dialog, unless the item is silent. Answers whether the dialog took it.
    bool Tell(uint32_t message, void* data = nullptr) const;
    RECT Area() const;
    ShortRect Bounds() const;
    std::string Text() const;
};

// The item behind a control, null when it isn't declared.
std::shared_ptr<DialogItem> FindItem(HWND control);
// The control of an item. A palette's frame has those of its pages and panels, the shown ones first.
HWND ControlOf(HWND dialog, int32_t id);
inline std::shared_ptr<DialogItem> FindItem(HWND dialog, int32_t id) {
    return FindItem(ControlOf(dialog, id));
}

template <class Kind> std::shared_ptr<Kind> FindItemAs(HWND dialog, int32_t id) {
    return std::dynamic_pointer_cast<Kind>(FindItem(dialog, id));
}

// Whether the entry of a pop-up that was chosen last is dimmed, and so the one before it stayed.
bool HasRefusedChoice(HWND dialog, int32_t id);

// Puts a control of a kind in the place of the item's present one; 0 when the dialog has no such item.
HWND ReplaceControl(HWND dialog, int32_t id, const ControlStyle& style);
void KeepItem(std::shared_ptr<DialogItem> item);

template <class Kind, class... Arguments>
std::shared_ptr<Kind> DeclareItem(HWND dialog, int32_t id, const ControlStyle& style,
                                  Arguments&&... arguments) {
    const HWND control = ReplaceControl(dialog, id, style);
    if (!control) return nullptr;
    auto item = std::make_shared<Kind>(control, std::forward<Arguments>(arguments)...);
    KeepItem(item);
    return item;
}

constexpr double FromFixed(Fixed value) {
    return double(value) / kFixedOne;
}

// The parts of the dialog operations, which BuildDialogs puts together.
void BuildDialogWindows(HostProcs& procs);
void BuildItems(DialogProcs& procs);
void BuildButtons(DialogProcs& procs);
void BuildFields(DialogProcs& procs);
void BuildChoices(DialogProcs& procs);
void BuildSliders(DialogProcs& procs);
void BuildGrids(DialogProcs& procs);
void BuildCanvases(DialogProcs& procs);
void BuildItemDrawing(DialogProcs& procs);
void BuildPopUps(PaletteProcs& procs);
void BuildAttributePopUps(AttributeProcs& procs);
void BuildFillDrag(InputProcs& procs);
