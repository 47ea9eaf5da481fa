#include "Core/API/PixelOps.h"
#include "TOOLPROJ/pixelfx/Frame/Dial.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

extern const Filter emboss;

namespace {
struct EmbossParams {
    double angle;  // degrees
    double height; // pixels
    int16_t amount;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(EmbossParams) == 32);

enum { kAngleField = 103, kAngleSlider = 102, kHeightField = 105, kHeightSlider = 104, kDial = 107 };

// The sliders stop at whole numbers; a typed fraction is kept.
const SliderScale kWholeFromZero = {
    [](const FilterParameter& p, double position) { return std::trunc(position * p.maximum); },
    [](const FilterParameter& p, double value) { return value / p.maximum; }};
const SliderScale kAmountScale = {
    [](const FilterParameter& p, double position) { return std::trunc(position * (p.maximum - 1) + 1.5); },
    [](const FilterParameter& p, double value) { return (value - 1) / (p.maximum - 1); }};

const FilterParameter kParameters[] = {
    {.name = "angle",
     .field = SETTING(EmbossParams, angle),
     .minimum = 0,
     .maximum = 360,
     .initial = 0,
     .key = FourCC("eang"),
     .number = kAngleField,
     .slider = kAngleSlider,
     .scale = &kWholeFromZero},
    {.name = "height",
     .field = SETTING(EmbossParams, height),
     .minimum = 1,
     .maximum = 32,
     .initial = 2,
     .key = FourCC("ehgt"),
     .number = kHeightField,
     .slider = kHeightSlider,
     .scale = &kWholeFromZero},
    {.name = "amount",
     .field = SETTING(EmbossParams, amount),
     .minimum = 1,
     .maximum = 500,
     .initial = 100,
     .key = FourCC("eamt"),
     .number = 101,
     .slider = 100,
     .scale = &kAmountScale},
};

// ---- The dial: its handle lies in the direction of the light, the farther from the middle the higher the
// relief

constexpr int32_t kHighest = 32;

void DrawEmbossControl(const DialogDrawing& drawing, const EmbossParams& settings) {
    const auto& [dc, bounds, cell] = drawing;
    const Dial dial(bounds);
    const POINT center{dial.center.h, dial.center.v};
    {
        const DialPen ground(dc, 1, RGB(255, 255, 255), WHITE_BRUSH);
        Ellipse(dc, bounds.left, bounds.top, bounds.right, bounds.bottom);
    }
    {
        const DialPen cross(dc, 1, RGB(200, 200, 200), LTGRAY_BRUSH);
        cross.Circle(center, 7);
        cross.Line({bounds.left + 1, center.y}, {bounds.right - 1, center.y});
        cross.Line({center.x, bounds.top + 1}, {center.x, bounds.bottom - 1});
    }
    const auto angle = int32_t(settings.angle);
    const POINT handle = dial.PointOf(int32_t(settings.height), kHighest, angle);
    const DialPen hand(dc, 1, RGB(0, 0, 0), LTGRAY_BRUSH);
    hand.Line(center, handle);
    hand.Circle(handle, 3);
    const DialPen rim(dc, 1, RGB(0, 0, 0), BLACK_BRUSH);
    rim.Circle(dial.PointOf(kHighest, kHighest, angle), 2);
}

struct Light {
    int32_t angle, height;
};
Light EmbossControlHit(const Dial& dial, ShortPoint point) {
    constexpr double kFullTurn = 6.28;
    const int32_t right = point.h - dial.center.h, up = dial.center.v - point.v;
    const auto angle = int32_t(int32_t(std::atan2(up, right) * 360) / kFullTurn);
    return {angle < 0 ? angle + 360 : angle, std::max(dial.ValueAt(point, kHighest), 1)};
}

// Only who takes hold of the handle itself changes the height too.
void TrackEmbossControl(FilterDialog& dialog, const DialogMouse& mouse) {
    constexpr double kNear = 3;
    auto& settings = SettingsOf<EmbossParams>(dialog.record);
    const Dial dial(mouse.bounds);
    const bool isOnHandle = std::abs(EmbossControlHit(dial, mouse.point).height - settings.height) <= kNear;
    host->SetModuleCursor(moduleInstance, isOnHandle ? kDragCursor : kTurnCursor);
    TrackMouse(dialog, kDial, mouse.point, [&](ShortPoint point) {
        const Light light = EmbossControlHit(dial, point);
        const double height = isOnHandle && light.height <= kHighest ? light.height : settings.height;
        if (light.angle == int32_t(settings.angle) && int32_t(height) == int32_t(settings.height))
            return false;
        settings.angle = light.angle;
        settings.height = height;
        ShowParameters(dialog);
        return true;
    });
    host->SetModuleCursor(moduleInstance, kGraphCursor);
}

bool EmbossDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogInit) host->AddUserItem(dialog.window, kDial);
    // It is drawn when the values that change now are in place.
    if (message == kMsgDialogItemChanged) host->InvalidateDialogItem(dialog.window, kDial);
    if (item != kDial) return false;
    if (message == kMsgDialogDrawItem)
        DrawEmbossControl(*static_cast<const DialogDrawing*>(data), SettingsOf<EmbossParams>(dialog.record));
    else if (message == kMsgDialogItemMouseDown)
        TrackEmbossControl(dialog, *static_cast<const DialogMouse*>(data));
    else
        return ShowCursorOver(message, kGraphCursor);
    return true;
}

// ---- The relief

void SelectInput(FilterRecord& record) {
    GrowInput(record, int32_t(std::ceil(SettingsOf<EmbossParams>(record).height / 2)));
}

// The two pixels that each one is compared with, as distances in the input's bytes.
struct Offsets {
    int32_t near, far;
};
Offsets OffsetsOf(const EmbossParams& settings, int32_t rowBytes) {
    const double turn = settings.angle * 22 / 1260; // radians, with 22/7 for pi
    const double along = std::cos(turn), up = std::sin(turn);
    const auto offset = [&](double distance) {
        const int32_t x = int32_t(distance * along + (along > 0 ? 0.5 : -0.5));
        const int32_t y = int32_t(distance * up + (up > 0 ? 0.5 : -0.5));
        return y * rowBytes - x;
    };
    return {offset(std::floor(settings.height / 2)), offset(std::ceil(settings.height / 2))};
}

void EmbossBand(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<EmbossParams>(*record);
    const Offsets offsets = OffsetsOf(settings, record->inRowBytes);
    hostGlobals->hostServices->imageOps->EmbossRows(
        band->bottom - band->top, band->right - band->left, InputAt(*record, band->top, band->left),
        record->inRowBytes, OutputAt(*record, band->top, band->left), record->outRowBytes, offsets.near,
        offsets.far, settings.amount);
}

// The colours of a Lab image lie over 255, as if that was white: over the neutral 128 their relief has no
// coloured edges where the image becomes transparent.
std::vector<uint8_t> OverNeutral(const FilterRecord& record, const std::vector<uint8_t>& opacities) {
    constexpr int32_t kAboveNeutral = 127;
    const int32_t columns = record.inRect.right - record.inRect.left;
    std::vector<uint8_t> pixels(opacities.size());
    for (size_t i = 0; i < pixels.size(); ++i) {
        const auto row = int32_t(i) / columns, column = int32_t(i) % columns;
        const int32_t value = *InputAt(record, record.inRect.top + row, record.inRect.left + column);
        pixels[i] = uint8_t(std::max(value - kAboveNeutral * (255 - opacities[i]) / 255, 0));
    }
    return pixels;
}

// The relief shows the edges of transparent parts, too, and is as opaque as the image.
Status EmbossImage(FilterRecord& record) {
    std::vector<uint8_t> opacities, neutral;
    if (IsChroma(record, record.outLoPlane))
        if (const Status status = ReadOpacities(record, opacities)) return status;
    const FilterRecord before = record;
    if (!opacities.empty()) {
        neutral = OverNeutral(record, opacities);
        record.inData = neutral.data();
        record.inRowBytes = record.inRect.right - record.inRect.left;
    }
    RunRowBands(record, record.outRect, EmbossBand);
    record.inData = before.inData;
    record.inRowBytes = before.inRowBytes;
    return LayOverWhite(record);
}
} // namespace

const Filter emboss = {
    .id = 16420,
    .entry = EntryOf<emboss>,
    .texts = kEmbossTexts,
    .settings = LayoutOf<EmbossParams>(),
    .parameters = kParameters,
    .dialog = 5256,
    .dialogHandler = EmbossDialogProc,
    .selectInput = SelectInput,
    .work = EmbossImage,
};
