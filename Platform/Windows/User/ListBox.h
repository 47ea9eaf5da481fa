// The list box, which is also what a combo box drops down.
#pragma once

#include "Platform/Windows/User/Control.h"

namespace user {

struct ListItem {
    std::string text;
    uintptr_t data = 0;
    int height = 0;
    bool selected = false;
};

class ListBox : public StandardControl {
public:
    explicit ListBox(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

    // The list of a combo box: that one is told what happens, and its parent draws the items. A list that
    // drops down follows the mouse and closes when an item is clicked.
    void ServeCombo(HWND newCombo, bool dropsDown);

private:
    friend class ComboBox;
    bool IsOwnerDrawn() const;
    bool HasTexts() const;
    bool HasManySelected() const { return !combo && (Style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL)); }
    bool IsSorted() const;
    int Count() const { return int(items.size()); }
    bool IsItem(WPARAM item) const { return item < items.size(); }

    // Items (ListBoxItems.cpp)
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam);
    int Insert(int place, LPARAM textOrData);
    int PlaceFor(LPARAM textOrData) const;
    int Compare(const ListItem& item, LPARAM textOrData) const;
    void Remove(int item);
    void RemoveAll();
    int FindText(int after, const char* text, bool whole) const;
    void MeasureAll();
    int MeasureItem(int item) const;
    LRESULT GiveText(int item, char* buffer) const;
    LRESULT SendToOwner(UINT message, void* record) const;
    UINT OwnerType() const { return combo ? ODT_COMBOBOX : ODT_LISTBOX; }
    HWND Owner() const { return combo ? combo : window; }

    // Selection
    LRESULT HandleSelection(UINT message, WPARAM wParam, LPARAM lParam);
    void Select(int item);
    void SelectRange(int first, int last, bool select);
    void MoveTo(int item, bool byMouse);
    int SelectedCount() const;

    // What is in view
    int ItemTop(int item) const;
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
    int current = -1; // the selected one, or with many selected the one with the focus frame
    int anchor = -1;  // where a range of selected items starts
    bool hasScrollBar = false;
    HWND combo;
    bool dropsDown = false;
};

// What a list that dropped down tells its combo box, besides LBN_SELCHANGE for a clicked item.
constexpr int kClickedOutside = 100;

} // namespace user
