// Lists of rows and grids of cells, which the module draws. Both are cells of one size that fill the item
// from the left to the right and from the top down; a list has one column.
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/DrawnItem.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <set>

namespace {
class GridItem : public DrawnItem {
public:
    GridItem(HWND control, DialogProc procedure, SIZE cell, bool isList)
        : DrawnItem(control), procedure(procedure), cell(cell), isList(isList) {}

    // The cell that was clicked or selected last, 0 for none.
    double GetValue() const override { return current; }
    void SetValue(double value) override {
        selected = {int(value)};
        current = int(value);
        Redraw();
    }

    int Count() const { return count; }
    void SetCount(int newCount) {
        count = std::max(newCount, 0);
        selected.erase(selected.upper_bound(count), selected.end());
        if (current > count) current = 0;
        ScrollTo(first);
    }
    int First() const { return first; }
    void ScrollTo(int newFirst) {
        const int lastLine = (std::max(count, 1) - 1) / Columns();
        const int line = std::clamp((newFirst - 1) / Columns(), 0, std::max(lastLine + 1 - Lines(), 0));
        first = line * Columns() + 1;
        SCROLLINFO info{sizeof info, SIF_ALL, 0, lastLine, UINT(Lines()), line, 0};
        SetScrollInfo(control, SB_VERT, &info, TRUE);
        Redraw();
    }

    // Selects a cell or takes it out of the selection.
    void Toggle(int number) {
        if (number < 1 || number > count) return;
        const bool isNew = selected.insert(number).second;
        if (!isNew) selected.erase(number);
        current = isNew ? number : 0;
        Send(isNew ? kMsgDialogCellSelected : kMsgDialogCellDeselected, number);
        const RECT place = PlaceOf(number);
        InvalidateRect(control, &place, TRUE);
    }

    RECT PlaceOf(int number) const {
        const int place = number - first;
        const int column = (number - 1) % Columns(), line = (place - column) / Columns();
        const int width = isList ? std::max<int>(Area().right, cell.cx) : cell.cx;
        return {column * width, line * cell.cy, (column + 1) * width, (line + 1) * cell.cy};
    }
    int CellAt(POINT point) const {
        if (point.x < 0 || point.y < 0 || (!isList && point.x / cell.cx >= Columns())) return 0;
        const int column = isList ? 0 : point.x / cell.cx;
        const int number = first + point.y / cell.cy * Columns() + column;
        return number <= count ? number : 0;
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_VSCROLL) return DrawnItem::Handle(message, wParam, lParam);
        const int step = Columns(), page = Columns() * Lines();
        switch (LOWORD(wParam)) {
        case SB_LINEUP:
            ScrollTo(first - step);
            break;
        case SB_LINEDOWN:
            ScrollTo(first + step);
            break;
        case SB_PAGEUP:
            ScrollTo(first - page);
            break;
        case SB_PAGEDOWN:
            ScrollTo(first + page);
            break;
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION:
            ScrollTo(HIWORD(wParam) * step + 1);
            break;
        }
        return 0;
    }

protected:
    void Draw(HDC dc) override {
        const int last = std::min(count, first + Columns() * (Lines() + 1) - 1);
        for (int number = first; number <= last; ++number) {
            const RECT place = PlaceOf(number);
            DialogDrawing drawing{dc, ToShort(place), number};
            Send(kMsgDialogDrawCell, &drawing);
            if (isList && selected.contains(number)) InvertRect(dc, &place);
        }
    }

    void MouseDown(POINT point) override {
        SetFocus(control);
        const int number = CellAt(point);
        if (number == 0) return;
        current = number;
        if (!Send(kMsgDialogCellClick, number)) SelectAlone(number);
        if (!record.silent && IsWindow(control)) HitItem(dialog, id);
    }
    void DoubleClick(POINT point) override {
        if (const int number = CellAt(point)) Send(kMsgDialogCellDoubleClick, number);
    }
    void MouseEnter(POINT point) override { TellMouse(kMsgDialogItemMouseEnter, point); }
    void MouseLeave() override { TellMouse(kMsgDialogItemMouseLeave, {-1, -1}); }
    void MouseMove(POINT point) override {
        Send(kMsgDialogGridSetCursor, nullptr);
        Send(kMsgDialogCellHover, CellAt(point));
    }

private:
    int Columns() const { return isList ? 1 : std::max<int>(Area().right / cell.cx, 1); }
    int Lines() const { return std::max<int>(Area().bottom / cell.cy, 1); }

    bool Send(uint32_t message, void* data) const {
        if (record.silent) return false;
        return procedure ? procedure(dialog, id, message, data) : Tell(message, data);
    }
    bool Send(uint32_t message, int number) const {
        DialogCell data{number, ModifiersNow()};
        return Send(message, &data);
    }

    void SelectAlone(int number) {
        for (const int other : std::set<int>(selected))
            if (other != number) Toggle(other);
        if (!selected.contains(number)) Toggle(number);
    }

    DialogProc procedure; // null: the dialog's
    SIZE cell;
    bool isList;
    int count = 0, first = 1, current = 0;
    std::set<int> selected;
};

template <bool isList>
bool AddGrid(HWND dialog, int32_t item, DialogProc procedure, int32_t width, int32_t height, int32_t count) {
    const SIZE cell{std::max(width, 1), std::max(height, 1)};
    const auto added = DeclareItem<GridItem>(
        dialog, item, {kDrawnItemClass, WS_TABSTOP | WS_VSCROLL, WS_EX_CLIENTEDGE}, procedure, cell, isList);
    if (added) added->SetCount(count);
    return bool(added);
}

void SetListCount(HWND dialog, int32_t item, int32_t count) {
    if (const auto grid = FindItemAs<GridItem>(dialog, item)) grid->SetCount(count);
}

void SetListSelection(HWND dialog, int32_t item, int32_t cell) {
    if (const auto grid = FindItemAs<GridItem>(dialog, item)) grid->Toggle(cell);
}

void SetListScroll(HWND dialog, int32_t item, int32_t cell) {
    if (const auto grid = FindItemAs<GridItem>(dialog, item)) grid->ScrollTo(cell);
}

void GetCellRect(HWND dialog, int32_t item, int32_t cell, ShortRect* bounds) {
    const auto grid = FindItemAs<GridItem>(dialog, item);
    *bounds = ToShort(grid ? grid->PlaceOf(cell) : RECT{});
}
} // namespace

int32_t GetDialogListCount(HWND dialog, int32_t item) {
    const auto grid = FindItemAs<GridItem>(dialog, item);
    return grid ? grid->Count() : 0;
}

void BuildGrids(DialogProcs& procs) {
    procs.AddListItem = AddGrid<true>;
    procs.AddGridItem = AddGrid<false>;
    procs.GetDialogListCount = GetDialogListCount;
    procs.SetDialogListCount = SetListCount;
    procs.SetDialogListSelection = SetListSelection;
    procs.GetDialogListScroll = [](HWND dialog, int32_t item) {
        const auto grid = FindItemAs<GridItem>(dialog, item);
        return grid ? grid->First() : 0;
    };
    procs.SetDialogListScroll = SetListScroll;
    procs.GetDialogListCellRect = GetCellRect;
    procs.FindListCellAt = [](HWND dialog, int32_t item, int32_t h, int32_t v) {
        const auto grid = FindItemAs<GridItem>(dialog, item);
        return grid ? grid->CellAt({h, v}) : 0;
    };
}
