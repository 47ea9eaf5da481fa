// The list box, which is also what a combo box drops down.
#pragma once

#include "Platform/Windows/User/Control.h"

namespace user {

struct ListItem {
    std::string text;
    uintptr_t data = 0;
    bool isSeparator = false;
};

class ListBox : public StandardControl {
public:
    explicit ListBox(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

    // The list that drops down from a combo box: that one is told what happens. It follows the mouse, and
    // closes when an item is clicked.
    void ServeCombo(HWND newCombo) { combo = newCombo; }

private:
    friend class ComboBox;
    int Count() const { return int(items.size()); }
    bool IsItem(WPARAM item) const { return item < items.size(); }

    // Items (ListBoxItems.cpp)
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam);
    int Insert(int place, ListItem item);
    void Remove(int item);
    void RemoveAll();
    int FindText(int after, const char* text, bool whole) const;

    // Selection
    LRESULT HandleSelection(UINT message, WPARAM wParam, LPARAM lParam);
    void Select(int item);
    void MoveTo(int item, bool byMouse);
    bool CanChoose(int item) const;
    int NextChoice(int from, int step) const; // -1 or 1; from the outermost one it leads nowhere

    // What is in view
    RECT ItemRect(int item) const;
    int ItemAt(POINT point) const; // -1 for none
    void ScrollTo(int item);
    void ShowItem(int item);
    void UpdateScrollBar();
    int LastTop() const;
    void Paint() const;
    void DrawItem(HDC dc, int item, const RECT& place) const;
    void FitHeight();

    void PressKey(int key);
    void PressLetter(char letter);
    void PressMouse(POINT point);
    bool HandleDropped(UINT message, POINT point);
    void Scroll(WPARAM code);
    void Tell(int code) const;

    std::vector<ListItem> items;
    int itemHeight = 16, top = 0;
    int current = -1; // the selected one
    bool hasScrollBar = false;
    HWND combo;
};

// What a list that dropped down tells its combo box, besides LBN_SELCHANGE for a clicked item.
constexpr int kClickedOutside = 100;

} // namespace user
