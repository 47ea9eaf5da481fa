// Items that the host or the module draws and tracks.
#pragma once

#include "Platform/Host/Desk/Dialogs/DialogItem.h"

class DrawnItem : public DialogItem {
public:
    using DialogItem::DialogItem;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

    void Redraw() const { InvalidateRect(control, nullptr, TRUE); }

protected:
    // Tells the dialog what the mouse does over the item.
    bool TellMouse(uint32_t message, POINT point) const;

    virtual void Draw(HDC dc) = 0;
    virtual void MouseDown(POINT) {}
    virtual void DoubleClick(POINT point) { MouseDown(point); }
    virtual void MouseUp(POINT) {}
    virtual void MouseMove(POINT) {}
    virtual void MouseEnter(POINT) {}
    virtual void MouseLeave() {}
};

// The mouse isn't over any drawn item now, or over another one.
void LeaveHoveredItem(HWND newItem);

void BuildObjectItems(DialogProcs& procs);
