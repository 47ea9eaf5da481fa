#include "TOOLPROJ/Gradient/Palette/Ramp.h"

#include "TOOLPROJ/Gradient/Palette/Palette.h"
#include "TOOLPROJ/Gradient/Palette/Pictures.h"
#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

namespace {

constexpr int32_t kNoStop = -1;

// The pixels of the item that stand for the positions.
struct RampScale {
    static constexpr int32_t kStart = 5;
    int32_t length;

    explicit RampScale(const ShortRect& item) : length(std::max(item.right - item.left - 11, 1)) {}
    double FractionAt(int32_t x) const { return std::clamp(double(x - kStart) / length, 0.0, 1.0); }
    int32_t PositionAt(int32_t x) const {
        return std::clamp((x - kStart) * kLastPosition / length, 0, kLastPosition);
    }
};

bool IsInner(int32_t stop) {
    return stop > 0 && stop < Palette().working->stopCount - 1;
}

int32_t HitTestRampStop(const RampScale& scale, int32_t x) {
    constexpr double kReach = 4;
    const Gradient& gradient = Palette().working;
    const int32_t along = x - RampScale::kStart;
    if (along <= 0) return 0;
    if (along >= scale.length) return gradient->stopCount - 1;
    for (int32_t i = 0; i < gradient->stopCount; ++i)
        if (std::abs(scale.length * gradient->stops[i].position * 0.01 - along) <= kReach) return i;
    return kNoStop;
}

int32_t SelectStopAt(const RampScale& scale, int32_t x) {
    const int32_t stop = HitTestRampStop(scale, x);
    if (stop != kNoStop) Palette().selectedStop = stop;
    return stop;
}

// A stop that is dropped on an end, or on another stop, disappears.
void DragSelectedStop(const RampScale& scale, int32_t x) {
    PaletteState& palette = Palette();
    bool hasMoved = false;
    ShowStopColor();
    while (host->IsMouseStillDown()) {
        const int32_t now = PointerIn(kRampItem).x;
        if (now == x) continue;
        x = now;
        hasMoved = true;
        palette.SelectedStop().position = scale.PositionAt(x);
        SortGradientStops(palette.working, &palette.selectedStop);
        RefreshRampCache(palette.working);
        host->DrawDialogItem(palette.window, kRampItem);
    }
    if (!hasMoved) return;
    if (palette.SelectedStop().position == 0) palette.SelectedStop() = palette.working->stops[0];
    NormalizeGradientStops(palette.working);
    SelectStopAt(scale, x);
}

// With the colour that the gradient has there, so that nothing changes yet.
void InsertRampStop(const RampScale& scale, int32_t x) {
    Gradient& gradient = Palette().working;
    const double fraction = scale.FractionAt(x);
    RampEntry entry =
        BuildColorRamp(gradient, kFullRamp)[size_t(std::min<double>(fraction * kFullRamp, kFullRamp - 1))];
    if (entry.coverage == 0) entry.color.flags |= kColorTransparent;
    if (!AppendGradientStop(gradient, fraction, entry.color, &Palette().selectedStop)) return;
    NormalizeGradientStops(gradient);
    SelectStopAt(scale, x);
}

void DeleteRampStopAt(const RampScale& scale, int32_t x) {
    Gradient& gradient = Palette().working;
    const int32_t stop = SelectStopAt(scale, x);
    if (!IsInner(stop)) return;
    gradient->stops[stop] = gradient->stops[stop - 1];
    NormalizeGradientStops(gradient);
    Palette().selectedStop = 0;
}

} // namespace

void HandleRamp(uint32_t message, void* data) {
    if (message == kMsgDialogDrawItem) {
        Palette().SelectedStop();
        return DrawPaletteRamp(*static_cast<const DialogDrawing*>(data), Palette().working,
                               Palette().selectedStop);
    }
    if (message != kMsgDialogItemMouseDown && message != kMsgDialogItemDoubleClick &&
        message != kMsgRampRightClick)
        return;
    const auto& mouse = *static_cast<const DialogMouse*>(data);
    const RampScale scale(mouse.bounds);
    if (message == kMsgDialogItemDoubleClick)
        InsertRampStop(scale, mouse.point.h);
    else if (message == kMsgRampRightClick)
        DeleteRampStopAt(scale, mouse.point.h);
    else if (IsInner(SelectStopAt(scale, mouse.point.h)))
        DragSelectedStop(scale, mouse.point.h);
    ShowStopColor();
    RefreshPaletteItems();
}
