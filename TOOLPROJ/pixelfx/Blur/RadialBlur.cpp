#include "TOOLPROJ/pixelfx/Blur/Center.h"
#include "TOOLPROJ/pixelfx/Frame/Dial.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Scratch.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

extern const Filter radialBlur;

namespace {
struct RadialBlurSettings {
    int32_t spin; // degrees
    int16_t centerRow, centerColumn;
    float radius;        // whole pixels from the centre to the farthest corner
    int32_t sampleCount; // on the longest arc
    int32_t rows, columns;
    int32_t horizontalOffset, verticalOffset;
    uint8_t centerInImage;
    uint8_t unused33[7];
    int32_t quality;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(RadialBlurSettings) == 60);

enum { kDraft = 1, kGood = 2, kBest = 4 };
enum { kDraftButton = 7771, kGoodButton, kBestButton, kDial };
constexpr int32_t kWidestSpin = 100;
constexpr int32_t kMostSamples = 6005; // on the widest arc in the largest image at the best quality

const FilterParameter kParameters[] = {
    {.name = "spin",
     .field = SETTING(RadialBlurSettings, spin),
     .minimum = 1,
     .maximum = kWidestSpin,
     .initial = 15,
     .key = FourCC("spin"),
     .number = 7769,
     .slider = 7768},
    {.name = nullptr,
     .field = SETTING(RadialBlurSettings, centerColumn),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("cnth")},
    {.name = nullptr,
     .field = SETTING(RadialBlurSettings, centerRow),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("cntv")},
    {.name = nullptr,
     .field = SETTING(RadialBlurSettings, radius),
     .minimum = 0,
     .maximum = UINT16_MAX,
     .initial = 0,
     .key = FourCC("radu")},
    {.name = nullptr,
     .field = SETTING(RadialBlurSettings, sampleCount),
     .minimum = 0,
     .maximum = INT32_MAX,
     .initial = 0,
     .key = FourCC("arcl")},
    {.name = nullptr,
     .field = SETTING(RadialBlurSettings, rows),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("rbrw")},
    {.name = nullptr,
     .field = SETTING(RadialBlurSettings, columns),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("rbcl")},
    {.name = "horizontal",
     .field = SETTING(RadialBlurSettings, horizontalOffset),
     .minimum = -1000,
     .maximum = 1000,
     .initial = 0,
     .key = FourCC("rhof"),
     .number = 7778},
    {.name = "vertical",
     .field = SETTING(RadialBlurSettings, verticalOffset),
     .minimum = -1000,
     .maximum = 1000,
     .initial = 0,
     .key = FourCC("rvof"),
     .number = 7779},
    {.name = "center",
     .field = SETTING(RadialBlurSettings, centerInImage),
     .minimum = 0,
     .maximum = 1,
     .initial = 1,
     .choices = "selection,image",
     .key = FourCC("rbct"),
     .recorded = RecordedType::kBoolean},
    {.name = "quality",
     .field = SETTING(RadialBlurSettings, quality),
     .minimum = kDraft,
     .maximum = kBest,
     .initial = kDraft,
     .choices = "draft,good,-,best", // 3 is as good as 4
     .key = FourCC("qual")},
};

int32_t IntegerSqrt(int32_t square) {
    return int32_t(std::sqrt(double(square)));
}

// All in single precision, which decides how many samples there are.
float ArcOf(const RadialBlurSettings& settings) {
    return float(settings.spin) * 0.017453292519943295f;
}

Status MeasureArcs(FilterRecord& record) {
    auto& settings = SettingsOf<RadialBlurSettings>(record);
    settings.rows = record.imageSize.v;
    settings.columns = record.imageSize.h;
    const ShortPoint center = FindCenter(record, settings.rows, settings.columns, settings.centerInImage,
                                         settings.verticalOffset, settings.horizontalOffset);
    settings.centerRow = center.v;
    settings.centerColumn = center.h;
    const int32_t across = std::max<int32_t>(center.h, settings.columns - center.h);
    const int32_t down = std::max<int32_t>(center.v, settings.rows - center.v);
    const int32_t radius = IntegerSqrt(across * across + down * down);
    settings.radius = float(radius);
    const float density = settings.quality == kDraft ? 3 : settings.quality == kGood ? 8 : 16;
    settings.sampleCount = int32_t(float(IntegerSqrt(radius)) * (density * ArcOf(settings)) + 2.0f);
    return kNoError;
}

struct Rotation {
    float cosine, sine;
};

// Averages the samples on the arc through each pixel. The shorter the arc, the fewer rotations are tried.
void RadialBlurPixels(const ShortRect* band, FilterRecord* record, void* data) {
    const auto& settings = SettingsOf<RadialBlurSettings>(*record);
    const Rotation* rotations = static_cast<const Rotation*>(data);
    const int32_t count = settings.sampleCount, radius = int32_t(settings.radius);
    const int32_t rows = settings.rows, columns = settings.columns;
    const int32_t planes = record->outHiPlane + 1;
    const auto centerRow = float(settings.centerRow), centerColumn = float(settings.centerColumn);
    const uint8_t* samples[kMostSamples];
    for (int32_t row = band->top; row < band->bottom; ++row) {
        uint8_t* out = OutputAt(*record, row, band->left);
        const int32_t down = row - settings.centerRow;
        for (int32_t column = band->left; column < band->right; ++column, out += planes) {
            const int32_t across = column - settings.centerColumn;
            const int32_t distance = IntegerSqrt(across * across + down * down);
            const int32_t stride = distance ? std::clamp(radius / distance, 1, count - 1) : 1;
            int32_t counted = 0;
            for (int32_t i = 0; i < count; i += stride) {
                const Rotation turn = rotations[i];
                const auto x = int32_t(centerColumn + float(across) * turn.cosine - float(down) * turn.sine);
                const auto y = int32_t(centerRow + float(across) * turn.sine + float(down) * turn.cosine);
                samples[counted] = record->inData + ptrdiff_t(y) * record->inRowBytes + x * planes;
                counted += uint32_t(x) < uint32_t(columns) && uint32_t(y) < uint32_t(rows);
            }
            // In the image's corners all samples may lie outside; the pixel then stays.
            if (counted == 0) samples[counted++] = InputAt(*record, row, column);
            AveragePixels(samples, counted, planes, out);
        }
    }
}

Status RunRadialBlurPlane(FilterRecord& record) {
    const auto& settings = SettingsOf<RadialBlurSettings>(record);
    const int32_t count = settings.sampleCount;
    Scratch<Rotation> rotations(count);
    if (rotations.status) return rotations.status;
    const float step = ArcOf(settings) / float(count - 1);
    const float half = float(count - 1) * step / 2;
    for (int32_t i = 0; i < count; ++i) {
        const float angle = float(i) * step - half;
        rotations.Data()[i] = {std::cos(angle), std::sin(angle)};
    }
    RunRowBands(record, record.outRect, RadialBlurPixels, rotations.Data());
    return kNoError;
}

void ShowQuality(FilterDialog& dialog) {
    const int32_t quality = SettingsOf<RadialBlurSettings>(dialog.record).quality;
    host->SetDialogItemValue(dialog.window, kDraftButton, quality == kDraft);
    host->SetDialogItemValue(dialog.window, kGoodButton, quality == kGood);
    host->SetDialogItemValue(dialog.window, kBestButton, quality > kGood);
}

// The dial is a sector as wide as the spin, from the right upward.
void DrawDial(const DialogDrawing& drawing, int32_t spin) {
    const ShortRect& bounds = drawing.bounds;
    DrawDialGround(drawing.dc, bounds);
    const POINT end = Dial(bounds).PointOf(kWidestSpin, kWidestSpin, spin);
    const DialPen sector(drawing.dc, 1, RGB(0, 0, 0), BLACK_BRUSH);
    Pie(drawing.dc, bounds.left + 1, bounds.top + 1, bounds.right - 1, bounds.bottom - 1, bounds.right,
        (bounds.top + bounds.bottom) / 2, end.x, end.y);
}

int32_t SpinAt(const Dial& dial, ShortPoint point) {
    const int32_t right = point.h - dial.center.h, up = dial.center.v - point.v;
    return up == 0 ? 1 : std::clamp(int32_t(std::atan2(up, right) * 180 / M_PI), 1, kWidestSpin);
}

void TrackSpinDial(FilterDialog& dialog, const DialogMouse& mouse) {
    constexpr int32_t kNear = 8;
    auto& settings = SettingsOf<RadialBlurSettings>(dialog.record);
    const Dial dial(mouse.bounds);
    const bool isOnEdge = std::abs(SpinAt(dial, mouse.point) - settings.spin) <= kNear;
    host->SetModuleCursor(moduleInstance, isOnEdge ? kDragCursor : kTurnCursor);
    const auto turn = [&](ShortPoint point) {
        const int32_t spin = SpinAt(dial, point);
        if (spin == settings.spin) return false;
        settings.spin = spin;
        ShowParameter(dialog, kParameters[0]);
        return true;
    };
    TrackMouse(dialog, kDial, mouse.point, turn, 0.5);
    host->SetModuleCursor(moduleInstance, kGraphCursor);
}

bool HandleDial(FilterDialog& dialog, uint32_t message, void* data) {
    if (message == kMsgDialogDrawItem)
        DrawDial(*static_cast<const DialogDrawing*>(data),
                 SettingsOf<RadialBlurSettings>(dialog.record).spin);
    else if (message == kMsgDialogItemMouseDown)
        TrackSpinDial(dialog, *static_cast<const DialogMouse*>(data));
    else
        return ShowCursorOver(message, kGraphCursor);
    return true;
}

bool HandleDialog(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    constexpr CenterButtons kCenterButtons{.image = 7780, .selection = 7781};
    auto& settings = SettingsOf<RadialBlurSettings>(dialog.record);
    if (HandleCenterButtons(dialog, item, message, kCenterButtons, settings.centerInImage) &&
        message != kMsgDialogInit)
        return true;
    if (message == kMsgDialogInit) {
        for (int32_t button = kDraftButton; button <= kBestButton; ++button)
            host->AddRadioButtonItem(dialog.window, button);
        ShowQuality(dialog);
        host->AddUserItem(dialog.window, kDial);
        return true;
    }
    if (message == kMsgDialogItemChanged) host->InvalidateDialogItem(dialog.window, kDial);
    if (item == kDial) return HandleDial(dialog, message, data);
    if (message != kMsgDialogItemHit || item < kDraftButton || item > kBestButton) return false;
    BeginChange(dialog);
    settings.quality = item == kDraftButton ? kDraft : item == kGoodButton ? kGood : kBest;
    ShowQuality(dialog);
    EndChange(dialog);
    return true;
}
} // namespace

const Filter radialBlur = {
    .id = 18249,
    .entry = EntryOf<radialBlur>,
    .texts = kRadialBlurTexts,
    .settings = LayoutOf<RadialBlurSettings>(),
    .parameters = kParameters,
    .dialog = 7767,
    .previewItem = 7770,
    .groupFrames = {7775, 7776, 7777},
    .dialogHandler = HandleDialog,
    .prepare = MeasureArcs,
    .selectPlanes = SelectAllPlanes,
    .selectInput = WholeImageInput,
    .work = RunRadialBlurPlane,
};
