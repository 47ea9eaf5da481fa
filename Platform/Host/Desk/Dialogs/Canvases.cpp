// Items that are pictures: what the module draws and tracks itself, colour swatches, pickers and bitmaps.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectItems.h"
#include "Core/API/Pickers.h"
#include "Platform/Host/Desk/Dialogs/Colors.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/DrawnItem.h"
#include "Platform/Host/Desk/Dialogs/SelectedLine.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <utility>

namespace {
// Drawn and tracked by the module.
class UserItem : public DrawnItem {
public:
    using DrawnItem::DrawnItem;

protected:
    void Draw(HDC dc) override {
        DialogDrawing drawing{dc, Bounds(), 0};
        Tell(kMsgDialogDrawItem, &drawing);
    }
    void MouseDown(POINT point) override { TellMouse(kMsgDialogItemMouseDown, point); }
    void DoubleClick(POINT point) override {
        if (!TellMouse(kMsgDialogItemDoubleClick, point)) MouseDown(point);
    }
    void MouseUp(POINT point) override { TellMouse(kMsgDialogItemMouseUp, point); }
    void MouseMove(POINT point) override { TellMouse(kMsgDialogItemMouseMove, point); }
    void MouseEnter(POINT point) override { TellMouse(kMsgDialogItemMouseEnter, point); }
    void MouseLeave() override { TellMouse(kMsgDialogItemMouseLeave, {-1, -1}); }
};

// A swatch of a colour, which the user changes in its place or drags onto the page.
class ColorItem : public DrawnItem {
public:
    ColorItem(HWND control, ColorSpec* color) : DrawnItem(control), place(color) {}

    void SetColor(const ColorSpec& color) {
        if (place) *place = color;
        Redraw();
    }
    std::string Explanation() const override { return Text(); } // such as the name of its ink

protected:
    void Draw(HDC dc) override {
        const HBRUSH brush = CreateSolidBrush(place ? ColorOf(*place) : 0);
        const RECT area = Area();
        FillRect(dc, &area, brush);
        DeleteObject(brush);
        FrameRect(dc, &area, HBRUSH(GetStockObject(BLACK_BRUSH)));
    }
    void MouseDown(POINT point) override {
        ClientToScreen(control, &point);
        const ShortPoint press{int16_t(point.y), int16_t(point.x)};
        if (place && DetectDrag(&press)) {
            const std::string ink = Text();
            const FillDrag drag{dialog, kFillColor, place, sizeof *place, ink.c_str()};
            BeginFillDrag(&drag);
        } else if (place && RunColorPopup(point.x, point.y, place)) {
            SetWindowTextA(control, PickedInk().c_str());
            Redraw();
            HitItem(dialog, id);
        }
    }

private:
    ColorSpec* place;
};

// Shows an ink or a line style, whose reference is its value; a click lets the user choose another.
class PickerItem : public DrawnItem {
public:
    PickerItem(HWND control, AttributeRef shown, bool isInk, int16_t palette = kStrokePalette)
        : DrawnItem(control), palette(palette), shown(shown), isInk(isInk) {}

    double GetValue() const override { return shown.value; }
    void SetValue(double value) override {
        shown = {int32_t(value)};
        Redraw();
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_NCDESTROY) ReleaseAttribute(std::exchange(chosen, {}));
        return DrawnItem::Handle(message, wParam, lParam);
    }

protected:
    void Draw(HDC dc) override { DrawSample(dc, shown); }

    void DrawSample(HDC dc, AttributeRef attribute) {
        RECT area = Area();
        DrawEdge(dc, &area, EDGE_SUNKEN, BF_RECT | BF_ADJUST);
        FillRect(dc, &area, GetSysColorBrush(IsWindowEnabled(control) ? COLOR_WINDOW : COLOR_BTNFACE));
        if (!attribute || !IsWindowEnabled(control) || !hostGlobals->currentView) return;
        const FixedRect sample{area.top * kFixedOne, area.left * kFixedOne, area.bottom * kFixedOne,
                               area.right * kFixedOne};
        if (!isInk) return DrawLineStyleSample(dc, &sample, attribute);
        PushDrawingPort(dc, false, true);
        hostGlobals->currentView->drawProcs->SetDrawFill(attribute);
        hostGlobals->currentView->drawProcs->DrawViewRect(kDrawFill, &sample);
        PopDrawingPort(0);
    }

    // The menu opens when the button is let go, so that the release doesn't close it again.
    void MouseUp(POINT) override {
        RECT place;
        GetWindowRect(control, &place);
        const auto left = int16_t(place.left), bottom = int16_t(place.bottom);
        const AttributeRef choice = isInk ? ChooseColourPopup(dialog, shown, left, bottom)
                                          : ChooseLineStylePopup(dialog, palette, left, bottom);
        if (choice.value < 0) return;
        ReleaseAttribute(std::exchange(chosen, choice));
        SetValue(choice.value);
        TakeChoice(choice);
    }

    virtual void TakeChoice(AttributeRef) { HitItem(dialog, id); }

    const int16_t palette;

private:
    AttributeRef shown, chosen; // the item holds a reference of the latter
    bool isInk;
};

// Shows the line of the selected object, and changes its stroke, dashes or arrowheads.
class SelectionPickerItem : public PickerItem {
public:
    SelectionPickerItem(HWND control, int16_t palette)
        : PickerItem(control, {}, false, palette), part(palette == kDashPalette    ? kLineStyleDash
                                                        : palette == kArrowPalette ? kLineStyleArrows
                                                                                   : kLineStyleStroke) {}

protected:
    void Draw(HDC dc) override {
        const AttributeRef line = CommonLineStyle(part);
        DrawSample(dc, line);
        ReleaseAttribute(line);
    }

    void TakeChoice(AttributeRef choice) override {
        if (!MayEditSelection("change the line")) return;
        LineStyleDescription description{};
        GetLineStyleDescription(choice, &description);
        ChangeObjects("Line Style", kOperationLineStyle, [&] { Give(kSelection, description); });
        DisposeLineStyleDescription(&description);
    }

private:
    void Give(ObjectRef object, const LineStyleDescription& description) const {
        if (part == kLineStyleStroke && description.kind == kFillNone)
            AssignObjectLineStyle(object, {});
        else
            SetObjectLineStylePart(object, part, &description);
        for (int32_t i = 0; i < CountMembers(object); ++i) Give(GetMember(object, i), description);
    }

    const int16_t part; // kLineStyle...
};

// The module's procedure gets the control's messages, and in place of a click and a repaint those of pickers.
class CustomItem : public DrawnItem {
public:
    CustomItem(HWND control, WindowProc procedure) : DrawnItem(control), procedure(procedure) {}

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        const bool isOwn = message == WM_PAINT || (message >= WM_MOUSEMOVE && message <= WM_LBUTTONDBLCLK);
        return isOwn ? DrawnItem::Handle(message, wParam, lParam)
                     : procedure(control, message, wParam, lParam);
    }

protected:
    void Draw(HDC dc) override {
        ShortPoint corner{1, 1};
        procedure(control, kMsgPickerDrawControl, dc.Number(), reinterpret_cast<LPARAM>(&corner));
    }
    void MouseUp(POINT) override { procedure(control, kMsgPickerOpen, 0, 0); }

private:
    WindowProc procedure;
};

// Nine points of a box, of which the user selects one, and with Shift a second one.
class ProxyItem : public DrawnItem {
public:
    ProxyItem(HWND control, const ProxyItemRecord& state) : DrawnItem(control), state(state) {}
    ProxyItemRecord state;

protected:
    void Draw(HDC dc) override {
        for (int i = 0; i < 9; ++i) {
            const RECT place = PlaceOf(i);
            const bool isFull = i == state.selected || state.marked[i];
            const int color = !state.enabled[i]   ? COLOR_GRAYTEXT
                              : i == state.second ? COLOR_HIGHLIGHT
                                                  : COLOR_BTNTEXT;
            if (isFull) {
                FillRect(dc, &place, GetSysColorBrush(color));
            } else {
                FrameRect(dc, &place, GetSysColorBrush(color));
            }
        }
    }
    void MouseDown(POINT point) override {
        for (int16_t i = 0; i < 9; ++i) {
            RECT place = PlaceOf(i);
            InflateRect(&place, 2, 2);
            if (!PtInRect(&place, point) || !state.enabled[i]) continue;
            (ModifiersNow() & kConstrainKey ? state.second : state.selected) = i;
            Redraw();
            HitItem(dialog, id);
            return;
        }
    }

private:
    RECT PlaceOf(int i) const {
        constexpr int kSize = 5;
        const RECT area = Area();
        constexpr int kCells[] = {4, 0, 1, 2, 5, 8, 7, 6, 3}; // the centre, then clockwise from the top left
        const int left = (area.right - kSize) * (kCells[i] % 3) / 2,
                  top = (area.bottom - kSize) * (kCells[i] / 3) / 2;
        return {left, top, left + kSize, top + kSize};
    }
};

class BitmapItem : public DrawnItem {
public:
    BitmapItem(HWND control, HINSTANCE module, int32_t bitmap)
        : DrawnItem(control), module(module), bitmap(bitmap) {}

protected:
    void Draw(HDC dc) override { DrawResourceBitmap(dc, module, bitmap, 0, 0, SRCCOPY); }

private:
    HINSTANCE module;
    int32_t bitmap;
};

template <class Kind, class... Arguments> bool Add(HWND dialog, int32_t item, Arguments... arguments) {
    return bool(DeclareItem<Kind>(dialog, item, {kDrawnItemClass, 0}, arguments...));
}

void SetColorItem(HWND dialog, int32_t item, const ColorSpec* color) {
    if (const auto found = FindItemAs<ColorItem>(dialog, item)) found->SetColor(*color);
}

void GetProxyItem(HWND dialog, int32_t item, ProxyItemRecord* record) {
    if (const auto found = FindItemAs<ProxyItem>(dialog, item)) *record = found->state;
}

void SetProxyItem(HWND dialog, int32_t item, const ProxyItemRecord* record) {
    const auto found = FindItemAs<ProxyItem>(dialog, item);
    if (!found) return;
    found->state = *record;
    found->Redraw();
}
} // namespace

void BuildCanvases(DialogProcs& procs) {
    procs.AddUserItem = Add<UserItem>;
    procs.AddBitmapItem = Add<BitmapItem, HINSTANCE, int32_t>;
    procs.AddColorItem = Add<ColorItem, ColorSpec*>;
    procs.SetColorItem = SetColorItem;
    procs.AddInkItem = [](HWND dialog, int32_t item, AttributeRef ink) {
        return Add<PickerItem>(dialog, item, ink, true);
    };
    procs.AddLineStylePopupItem = [](HWND dialog, int32_t item, AttributeRef style) {
        return Add<PickerItem>(dialog, item, style, false);
    };
    procs.AddAttributePaletteItem = [](HWND dialog, int32_t item, int32_t palette) {
        const bool isPage = GetDialogWindow(dialog) != dialog;
        return isPage ? Add<SelectionPickerItem>(dialog, item, int16_t(palette))
                      : Add<PickerItem>(dialog, item, AttributeRef{}, false, int16_t(palette));
    };
    procs.AddCustomControlItem = Add<CustomItem, WindowProc>;
    procs.AddProxyItem = [](HWND dialog, int32_t item, const ProxyItemRecord* record) {
        return Add<ProxyItem>(dialog, item, *record);
    };
    procs.GetProxyItem = GetProxyItem;
    procs.SetProxyItem = SetProxyItem;
}
