#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/DrawnItem.h"
#include "Platform/Host/Document/Attributes/Attributes.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {
// A thumb on a line. The value is the thumb's place within the range.
class SliderItem : public DrawnItem {
public:
    SliderItem(HWND control, const NumberRange& range)
        : DrawnItem(control), range(range), value(range.minimum) {}

    double GetValue() const override { return value; }
    void SetValue(double newValue) override {
        // The limits may be set one after the other, and cross meanwhile.
        value = std::max(range.minimum, std::min(newValue, range.maximum));
        Redraw();
    }
    NumberRange GetRange() const override { return range; }
    void SetRange(const NumberRange& newRange) override {
        range = newRange;
        SetValue(value);
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            Redraw();
            break;
        case WM_KEYDOWN:
            if (const auto chosen = ValueAfter(int(wParam))) Choose(*chosen);
            break;
        case WM_KEYUP:
            if (ValueAfter(int(wParam)) && !record.silent) HitItem(dialog, id);
            break;
        }
        return DrawnItem::Handle(message, wParam, lParam);
    }

protected:
    void Draw(HDC dc) override {
        const RECT area = Area();
        RECT line{kThumb / 2, area.bottom / 2 - 1, area.right - kThumb / 2, area.bottom / 2 + 1};
        DrawEdge(dc, &line, EDGE_SUNKEN, BF_RECT);
        const int left = int(std::lround(Part() * (area.right - kThumb)));
        RECT thumb{left, 0, left + kThumb, area.bottom};
        DrawFrameControl(dc, &thumb, DFC_BUTTON, DFCS_BUTTONPUSH);
        if (GetFocus() == control) DrawFocusRect(dc, &area);
    }

    void MouseDown(POINT point) override {
        SetFocus(control);
        SetCapture(control);
        MoveTo(point);
    }
    void MouseMove(POINT point) override {
        if (GetCapture() == control) MoveTo(point);
    }
    void MouseUp(POINT) override {
        if (GetCapture() != control) return;
        ReleaseCapture();
        if (!record.silent) HitItem(dialog, id);
    }

private:
    static constexpr int kThumb = 9;

    double Part() const {
        return range.maximum > range.minimum ? (value - range.minimum) / (range.maximum - range.minimum) : 0;
    }
    // What a key makes of the value; empty for one that has no meaning here. The arrows go by a unit, or by
    // a hundredth where the whole range has no more than one.
    std::optional<double> ValueAfter(int key) const {
        const double step = range.maximum - range.minimum > 1 ? 1 : 0.01;
        switch (key) {
        case VK_LEFT:
        case VK_DOWN:
            return value - step;
        case VK_RIGHT:
        case VK_UP:
            return value + step;
        case VK_HOME:
            return range.minimum;
        case VK_END:
            return range.maximum;
        default:
            return {};
        }
    }
    void MoveTo(POINT point) {
        const double room = std::max<double>(Area().right - kThumb, 1);
        Choose(range.minimum + (double(point.x) - kThumb / 2) / room * (range.maximum - range.minimum));
    }
    void Choose(double newValue) {
        SetValue(newValue);
        Tell(kMsgDialogItemChanged);
    }

    NumberRange range;
    double value;
};

// From 0 to 1, over a band that runs from one colour to another.
class GradientSliderItem : public SliderItem {
public:
    GradientSliderItem(HWND control, const ColorSpec* first, const ColorSpec* last)
        : SliderItem(control, {0, 1, -1}) {
        ColorToRGB(first, &from);
        ColorToRGB(last, &to);
    }

protected:
    void Draw(HDC dc) override {
        const RECT area = Area();
        for (LONG x = 0; x < area.right; ++x) {
            const auto mixed = [&](int first, int last) {
                return (first + (last - first) * x / area.right) >> 8;
            };
            const HBRUSH brush = CreateSolidBrush(
                RGB(mixed(from.red, to.red), mixed(from.green, to.green), mixed(from.blue, to.blue)));
            const RECT column{x, 2, x + 1, area.bottom - 2};
            FillRect(dc, &column, brush);
            DeleteObject(brush);
        }
        SliderItem::Draw(dc);
    }

private:
    RGBColor from{}, to{};
};

bool AddGradientSliderItem(HWND dialog, int32_t item, const ColorSpec* from, const ColorSpec* to) {
    return bool(DeclareItem<GradientSliderItem>(dialog, item, {kDrawnItemClass, WS_TABSTOP}, from, to));
}

bool AddSliderItem(HWND dialog, int32_t item, double minimum, double maximum) {
    return bool(DeclareItem<SliderItem>(dialog, item, {kDrawnItemClass, WS_TABSTOP},
                                        NumberRange{minimum, maximum, -1}));
}
} // namespace

void BuildSliders(DialogProcs& procs) {
    procs.AddSliderItem = AddSliderItem;
    procs.AddGradientSliderItem = AddGradientSliderItem;
}
