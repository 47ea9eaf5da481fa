#include "Platform/Windows/User/Person.h"

#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Keyboard.h"
#include "Platform/Windows/User/MenuWindow.h"

#include <algorithm>
#include <cmath>

using namespace user;

namespace {
int beeps;
BYTE keyboardSet = 0;

// A person can use a control that is seen, and that isn't disabled with its window.
bool IsUsable(HWND handle) {
    const Window* window = Find(handle);
    if (!window || !window->parent) return false;
    for (; window->parent; window = window->parent)
        if (!window->Has(WS_VISIBLE) || window->Has(WS_DISABLED)) return false;
    return true;
}

Act MouseAct(Act::Kind kind, int button, HWND window, POINT point) {
    ClientToScreen(window, &point);
    return {.kind = kind, .key = button, .top = GetAncestor(window, GA_ROOT), .point = point};
}

Act MouseAct(Act::Kind kind, int button, const person::Place& place) {
    const POINT pixel{LONG(std::floor(place.x + 0.5)), LONG(std::floor(place.y + 0.5))};
    Act act = MouseAct(kind, button, place.window, pixel);
    act.over = place.window;
    act.pen = {place.x - pixel.x, place.y - pixel.y, place.pressure};
    return act;
}

int KeyOf(person::Button button) {
    return button == person::kLeftButton ? VK_LBUTTON : VK_RBUTTON;
}

// Holds down the keys meanwhile.
template <class Acts> bool WithKeys(int keysHeld, Acts acts) {
    constexpr struct {
        int flag, key;
    } kKeys[] = {{person::kShift, VK_SHIFT}, {person::kControl, VK_CONTROL}, {person::kAlt, VK_MENU}};
    const auto change = [&](Act::Kind kind) {
        for (const auto& [flag, key] : kKeys)
            if (keysHeld & flag) AddAct({.kind = kind, .key = key});
    };
    change(Act::kPress);
    acts();
    change(Act::kRelease);
    LetProgramWork();
    return true;
}

void AddKey(int key, char character = 0) {
    for (const auto kind : {Act::kPress, Act::kRelease})
        AddAct({.kind = kind, .key = key, .character = character, .characterSet = keyboardSet});
}
} // namespace

BOOL MessageBeep(UINT) {
    beeps++;
    return TRUE;
}

namespace person {
int CountBeeps() {
    return beeps;
}

bool ClickAt(HWND window, POINT point, Button button, int keysHeld) {
    if (!IsUsable(window)) return false;
    return WithKeys(keysHeld, [&] {
        AddAct(MouseAct(Act::kMove, 0, window, point));
        AddAct(MouseAct(Act::kPress, KeyOf(button), window, point));
        AddAct(MouseAct(Act::kRelease, KeyOf(button), window, point));
    });
}

bool Drag(HWND window, const std::vector<POINT>& points, int keysHeld) {
    if (points.empty() || !IsUsable(window)) return false;
    return WithKeys(keysHeld, [&] {
        AddAct(MouseAct(Act::kMove, 0, window, points.front()));
        AddAct(MouseAct(Act::kPress, VK_LBUTTON, window, points.front()));
        for (size_t i = 1; i < points.size(); i++) AddAct(MouseAct(Act::kMove, 0, window, points[i]));
        AddAct(MouseAct(Act::kRelease, VK_LBUTTON, window, points.back()));
    });
}

bool Click(HWND dialog, int id) {
    const HWND control = GetDlgItem(dialog, id);
    RECT area{};
    GetClientRect(control, &area);
    return ClickAt(control, {area.right / 2, area.bottom / 2});
}

bool PressKey(int virtualKey, int keysHeld) {
    if (!GetActiveWindow() && !OpenMenu()) return false;
    return WithKeys(keysHeld, [&] { AddKey(virtualKey); });
}

void UseKeyboard(BYTE characterSet) {
    keyboardSet = characterSet;
}

bool TypeText(const std::string& text) {
    if (!GetFocus()) return false;
    for (const char character : text) {
        const KeyPress press = KeyFor(character);
        WithKeys(press.shift ? kShift : kNoKeys, [&] { AddKey(press.key, character); });
    }
    return true;
}

bool TypeInto(HWND dialog, int id, const std::string& text) {
    const HWND control = GetDlgItem(dialog, id);
    const HWND edit = GetWindow(control, GW_CHILD) ? GetWindow(control, GW_CHILD) : control;
    if (!ClickAt(edit, {2, 2})) return false;
    PressKey(VK_HOME, kControl);
    PressKey(VK_END, kControl | kShift);
    return text.empty() ? PressKey(VK_DELETE) : TypeText(text);
}

// A combo box is opened, and the row brought into view as with the scroll bar.
bool ChooseRow(HWND dialog, int id, int row) {
    const HWND control = GetDlgItem(dialog, id);
    const bool isCombo = SendMessageA(control, CB_GETCOUNT, 0, 0) > 0;
    HWND list = control;
    if (isCombo) {
        RECT area{};
        GetClientRect(control, &area);
        if (!ClickAt(control, {area.right - 5, area.bottom / 2})) return false;
        list = GetCapture();
    }
    SendMessageA(list, LB_SETTOPINDEX, WPARAM(row), 0);
    RECT place{};
    if (SendMessageA(list, LB_GETITEMRECT, WPARAM(row), LPARAM(&place)) == LB_ERR) {
        if (isCombo) PressKey(VK_ESCAPE);
        return false;
    }
    return ClickAt(list, {(place.left + place.right) / 2, (place.top + place.bottom) / 2});
}

bool ChooseMenuItem(int command) {
    SetWantedCommand(command);
    constexpr int kMostMenus = 10; // each opened from the one before
    for (int i = 0; i < kMostMenus && GoTowardCommand(); i++) LetProgramWork();
    return ChosenCommand() == command;
}

HMENU ShownMenu(HWND window) {
    return window && window == OpenMenu() ? MenuOf(window) : HMENU();
}

void QueueMove(const Place& place, int milliseconds) {
    Act act = MouseAct(Act::kMove, 0, place);
    act.milliseconds = milliseconds;
    AddAct(act);
}

void QueuePress(const Place& place, Button button, bool isSecond) {
    Act act = MouseAct(Act::kPress, KeyOf(button), place);
    act.second = isSecond;
    AddAct(act);
}

void QueueRelease(const Place& place, Button button) {
    AddAct(MouseAct(Act::kRelease, KeyOf(button), place));
}

void QueueKey(int virtualKey, bool isPress) {
    AddAct({.kind = isPress ? Act::kPress : Act::kRelease, .key = virtualKey});
}

void QueueCharacter(char character) {
    const KeyPress press = KeyFor(character);
    if (press.shift) QueueKey(VK_SHIFT, true);
    AddKey(press.key, character);
    if (press.shift) QueueKey(VK_SHIFT, false);
}

void QueueRest(int milliseconds) {
    AddAct({.kind = Act::kRest, .milliseconds = milliseconds});
}

bool HasActsWaiting() {
    return HasActs();
}

bool IsLetterNext() {
    return HasLetterNext();
}

void Work() {
    LetProgramWork();
}

void NoteWaiting() {
    NoteIdlePoll();
}
} // namespace person
