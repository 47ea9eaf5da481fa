// Keys in the view: for the trackers, the chosen tool, and at last the host.
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Commands/Typing.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Views/ViewPress.h"
#include "Platform/Host/Ground/HelpMode.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cctype>

namespace {
struct Keys {
    KeyCounts counts;
};

constexpr int16_t kCodeBackspace = 0x900, kCodeDelete = 0x902;

struct NamedKey {
    int virtualKey;
    int16_t character, code;
};
constexpr NamedKey kNamedKeys[] = {
    {VK_BACK, kKeyBackspace, kCodeBackspace},
    {VK_ESCAPE, kKeyEscape, kCodeCancel},
    {VK_DELETE, kKeyDelete, kCodeDelete},
    {VK_RETURN, kKeyReturn, kCodeReturn},
    {VK_TAB, kKeyTab, kCodeTab},
    {VK_HOME, kKeyHome, 0},
    {VK_END, kKeyEnd, 0},
    {VK_LEFT, kKeyLeft, 0},
    {VK_RIGHT, kKeyRight, 0},
    {VK_UP, kKeyUp, 0},
    {VK_DOWN, kKeyDown, 0},
};

bool Offer(int16_t character, int16_t code) {
    const int16_t modifiers = ModifiersNow();
    const ZVFixedPoint pointer = PointerOnPage();
    TrackerKey forTracker{modifiers, character, 0, code};
    ToolKey forTool{modifiers, character, 0, code, 0, pointer.h, pointer.v};
    return OfferToTrackers(kMsgTrackerKey, &forTracker) ||
           SendToolMessage(GetCurrentTool(), kMsgToolKey, &forTool);
}

void PressNamedKey(const NamedKey& key) {
    if (key.character == kKeyEscape && IsHelpMode()) return SetHelpMode(false);
    if (key.character != kKeyEscape) WatchTyping();
    if (Offer(key.character, key.code)) return;
    if (key.character == kKeyEscape) {
        ForgetTyping();
        LeaveEditing();
        LeaveToolMode();
    } else if (HasTypingRunOut()) {
        MessageBeep(0);
    } else if (key.character == kKeyBackspace || key.character == kKeyDelete) {
        const bool isDone = ChooseHostCommand("Edit > Delete");
        if (!isDone && !GetPaintEditDocument()) MayEditSelection("delete the objects"); // tells why not
    } else if (key.character >= kKeyLeft && key.character <= kKeyDown) {
        const ZVFixedPoint step = NudgeOf(key.character);
        if (const DocumentRef painted = GetPaintEditDocument())
            MoveSelection(painted, step.v / kFixedOne, step.h / kFixedOne); // a pixel
        else
            MoveSelected(step.h, step.v);
    }
}

bool DoesCharacter(char character) {
    WatchTyping();
    if (Offer(uint8_t(character), 0)) return true;
    if (HasTypingRunOut()) MessageBeep(0);
    return GetPaintEditDocument() &&
           (SelectPaintToolByKey(character) || SelectPaintToolByKey(char(std::toupper(uint8_t(character)))));
}

// The shortcuts of modules hang on the main window.
bool DoesShortcut(UINT message, WPARAM key) {
    return (ModifiersNow() == kControlKey && ChooseHostCommandByKey(char(key))) ||
           SendMessageA(hostGlobals->mainWindow, message, key, 0);
}

void Count(bool hasDone) {
    KeyCounts& counts = State<Keys>().counts;
    ++(hasDone ? counts.taken : counts.inVain);
}

bool IsModifier(WPARAM key) {
    return key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU;
}
} // namespace

KeyCounts CountKeys() {
    return State<Keys>().counts;
}

bool IsShortcut(WPARAM key) {
    return ModifiersNow() & (kControlKey | kOptionKey) || (key >= VK_F1 && key <= VK_F24);
}

bool TakeKeyMessage(UINT message, WPARAM key) {
    const bool isDown = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    const bool isUp = message == WM_KEYUP || message == WM_SYSKEYUP;
    if (message == WM_CHAR) {
        if (key >= ' ' && key != kKeyDelete)
            for (const char character : TakeTypedLetter(char(key))) Count(DoesCharacter(character));
    } else if ((isDown || isUp) && IsModifier(key)) {
        const ListenerRef tool = GetCurrentTool();
        int16_t modifiers = ModifiersNow();
        if (IsToolOfKind(tool, kPaintTool)) TellPaintModifier(int(key), isDown, modifiers);
        SendToolMessage(tool, kMsgToolRefreshCursor, &modifiers);
    } else if (isDown && (key != VK_ESCAPE || !TakeSpentEscape())) {
        const auto named = std::ranges::find(kNamedKeys, int(key), &NamedKey::virtualKey);
        const bool isShortcut = ModifiersNow() & kControlKey && ModifiersNow() & kOptionKey;
        if (named != std::end(kNamedKeys) && !isShortcut)
            PressNamedKey(*named);
        else if (IsShortcut(key))
            Count(DoesShortcut(message, key));
    }
    return isDown || isUp || message == WM_CHAR || message == WM_SYSCHAR;
}
