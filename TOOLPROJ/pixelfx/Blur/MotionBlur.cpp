#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/pixelfx/Blur/MotionLines.h"
#include "TOOLPROJ/pixelfx/Frame/Dial.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Scratch.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

extern const Filter motionBlur;

namespace {
struct MotionBlurSettings {
    int32_t direction; // degrees, counter-clockwise from the right
    int32_t distance;
    int32_t after, before; // samples on either side of a pixel
    int32_t phase;
    int32_t stepX, stepY; // of the line; positive upward
    uint8_t showDialog;
    int32_t progressDone, progressTotal;
    uint8_t previewOn;
};
static_assert(sizeof(MotionBlurSettings) == 44);

constexpr int32_t kLongest = 999;
constexpr int32_t kDial = 7766;

enum { kDirection, kDistance }; // places in the table
const FilterParameter kParameters[] = {
    {.name = "direction",
     .field = SETTING(MotionBlurSettings, direction),
     .minimum = -90,
     .maximum = 90,
     .initial = 0,
     .key = FourCC("dir "),
     .number = 7760,
     .slider = 7759},
    {.name = "distance",
     .field = SETTING(MotionBlurSettings, distance),
     .minimum = 1,
     .maximum = kLongest,
     .initial = 15,
     .key = FourCC("dist"),
     .number = 7762,
     .slider = 7761},
    {.name = nullptr,
     .field = SETTING(MotionBlurSettings, after),
     .minimum = 0,
     .maximum = kLongest,
     .initial = 0,
     .key = FourCC("aftr")},
    {.name = nullptr,
     .field = SETTING(MotionBlurSettings, before),
     .minimum = 0,
     .maximum = kLongest,
     .initial = 0,
     .key = FourCC("befr")},
    {.name = "phase",
     .field = SETTING(MotionBlurSettings, phase),
     .minimum = -100,
     .maximum = 100,
     .initial = 0,
     .key = FourCC("phse"),
     .number = 7764,
     .slider = 7763},
    {.name = nullptr,
     .field = SETTING(MotionBlurSettings, stepX),
     .minimum = 0,
     .maximum = kLongest,
     .initial = 0,
     .key = FourCC("dltx")},
    {.name = nullptr,
     .field = SETTING(MotionBlurSettings, stepY),
     .minimum = -kLongest,
     .maximum = kLongest,
     .initial = 0,
     .key = FourCC("dlty")},
};

// The phase moves the window from all ahead of the pixel, at -100, to all behind it.
Status MeasureLine(FilterRecord& record) {
    auto& settings = SettingsOf<MotionBlurSettings>(record);
    const double angle = settings.direction * 0.017453292519943295;
    settings.stepX = int32_t(std::lround(settings.distance * std::cos(angle)));
    settings.stepY = int32_t(std::lround(settings.distance * std::sin(angle)));
    settings.before = settings.distance * (settings.phase + 100) / 200;
    settings.after = settings.distance - settings.before;
    return kNoError;
}

// As far as the windows of the output's pixels reach. At the image's edges the windows are cut off.
void InputInReach(FilterRecord& record) {
    const int32_t reach = SettingsOf<MotionBlurSettings>(record).distance;
    const ShortRect& area = record.outRect;
    record.inRect = {int16_t(std::max(area.top - reach, 0)), int16_t(std::max(area.left - reach, 0)),
                     int16_t(std::min<int32_t>(area.bottom + reach, record.imageSize.v)),
                     int16_t(std::min<int32_t>(area.right + reach, record.imageSize.h))};
}

// Gives `write` the averages around a part of the samples of a run.
template <class ValueAt, class Write>
void AverageRun(Range run, int32_t before, int32_t after, Range part, const ValueAt& valueAt,
                const Write& write) {
    int32_t low = std::max(part.first - before, run.first);
    int32_t high = std::min(part.first + after, run.end - 1);
    int32_t sum = 0;
    for (int32_t i = low; i <= high; ++i) sum += valueAt(i);
    for (int32_t i = part.first;;) {
        write(i, uint8_t(Quotient(sum, high - low + 1)));
        if (++i >= part.end) break; // there may be no input for the next window
        if (high < run.end - 1) sum += valueAt(++high);
        if (i - before > run.first) sum -= valueAt(low++);
    }
}

void BlurRows(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<MotionBlurSettings>(*record);
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const uint8_t* in = InputAt(*record, row, 0);
        uint8_t* out = OutputAt(*record, row, 0);
        AverageRun(
            {0, record->imageSize.h}, settings.before, settings.after, {band->left, band->right},
            [=](int32_t column) { return in[column]; },
            [=](int32_t column, uint8_t value) { out[column] = value; });
    }
}

void BlurColumns(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<MotionBlurSettings>(*record);
    const bool isUpward = settings.stepY > 0; // the window is turned over, since the run goes down
    const int32_t above = isUpward ? settings.after : settings.before;
    const int32_t below = isUpward ? settings.before : settings.after;
    const ptrdiff_t inRowBytes = record->inRowBytes, outRowBytes = record->outRowBytes;
    for (int32_t column = band->left; column < band->right; ++column) {
        const uint8_t* in = InputAt(*record, 0, column);
        uint8_t* out = OutputAt(*record, 0, column);
        AverageRun(
            {0, record->imageSize.v}, above, below, {band->top, band->bottom},
            [=](int32_t row) { return in[row * inRowBytes]; },
            [=](int32_t row, uint8_t value) { out[row * outRowBytes] = value; });
    }
}

// The lines of a slanted blur, and how far they are beside their start after each step.
struct SlantedBlur {
    LineShape shape;
    const int32_t* beside;
};

void BlurLine(const ShortRect& band, const FilterRecord& record, const SlantedBlur& blur, ShortPoint start) {
    const Line line(blur.shape, record.imageSize, start);
    const Range part = line.PartIn(band);
    if (part.IsEmpty()) return;
    const auto& settings = SettingsOf<MotionBlurSettings>(record);
    const int32_t* beside = blur.beside;
    const uint8_t* in = InputAt(record, start.v, start.h);
    uint8_t* out = OutputAt(record, start.v, start.h);
    const ptrdiff_t inDown = record.inRowBytes * blur.shape.Down();
    const ptrdiff_t outDown = record.outRowBytes * blur.shape.Down();
    if (blur.shape.IsFlat())
        AverageRun(
            line.All(), settings.before, settings.after, part,
            [=](int32_t step) { return in[step + beside[step] * inDown]; },
            [=](int32_t step, uint8_t value) { out[step + beside[step] * outDown] = value; });
    else
        AverageRun(
            line.All(), settings.before, settings.after, part,
            [=](int32_t step) { return in[step * inDown + beside[step]]; },
            [=](int32_t step, uint8_t value) { out[step * outDown + beside[step]] = value; });
}

// Lines from two edges of the image cross all of it. Where they meet the later one counts.
void BlurAlongLines(const ShortRect* band, FilterRecord* record, void* data) {
    const SlantedBlur& blur = *static_cast<const SlantedBlur*>(data);
    const int32_t height = record->imageSize.v, width = record->imageSize.h;
    const auto blurFrom = [&](int32_t row, int32_t column) {
        BlurLine(*band, *record, blur, {int16_t(row), int16_t(column)});
    };
    if (blur.shape.Down() > 0) {
        for (int32_t column = 0; column < width; ++column) blurFrom(0, column);
        for (int32_t row = 1; row < height; ++row) blurFrom(row, 0);
    } else {
        for (int32_t row = 0; row < height; ++row) blurFrom(row, 0);
        for (int32_t column = 1; column < width; ++column) blurFrom(height - 1, column);
    }
}

Status BlurSlanted(FilterRecord& record) {
    const auto& settings = SettingsOf<MotionBlurSettings>(record);
    const int32_t longest = std::max(record.imageSize.v, record.imageSize.h);
    Scratch<int32_t> table(2 * longest);
    if (table.status) return table.status;
    int32_t* beside = table.Data() + longest;
    SlantedBlur blur{{settings.stepX, settings.stepY}, beside};
    for (int32_t step = -longest; step < longest; ++step) beside[step] = blur.shape.BesideAfter(step);
    // Bands along the lines cut fewer of them.
    (blur.shape.IsFlat() ? RunRowBands : RunColumnBands)(record, record.outRect, BlurAlongLines, &blur);
    return kNoError;
}

Status RunMotionBlurPlane(FilterRecord& record) {
    const auto& settings = SettingsOf<MotionBlurSettings>(record);
    if (settings.stepX && settings.stepY) return BlurSlanted(record);
    if (settings.stepY)
        RunColumnBands(record, record.outRect, BlurColumns);
    else
        RunRowBands(record, record.outRect, BlurRows);
    return kNoError;
}

// ---- The dial: a point whose distance from the middle is the blur's

void DrawDirectionDial(const DialogDrawing& drawing, const MotionBlurSettings& settings) {
    constexpr COLORREF kBlack = RGB(0, 0, 0), kGray = RGB(150, 150, 150);
    const ShortRect& bounds = drawing.bounds;
    const Dial dial(bounds);
    const POINT center{dial.center.h, dial.center.v};
    DrawDialGround(drawing.dc, bounds);
    {
        const DialPen cross(drawing.dc, 1, kGray, NULL_BRUSH);
        const int32_t middleRow = (bounds.top + bounds.bottom) / 2;
        const int32_t middleColumn = (bounds.left + bounds.right) / 2;
        cross.Circle(center, 9);
        cross.Line({bounds.left + 1, middleRow}, {bounds.right - 1, middleRow});
        cross.Line({middleColumn, bounds.top + 1}, {middleColumn, bounds.bottom - 1});
    }
    const POINT end = dial.PointOf(settings.distance, kLongest, settings.direction);
    const DialPen hand(drawing.dc, 1, kBlack, WHITE_BRUSH);
    hand.Line(center, end);
    hand.Circle(end, 4);
    const DialPen rim(drawing.dc, 1, kBlack, BLACK_BRUSH);
    rim.Circle(dial.PointOf(kLongest, kLongest, settings.direction), 3);
}

struct DialValue {
    int32_t distance, direction;
};

// A line has no front and back: all directions are folded into those from -90 to 90 degrees.
DialValue ValueAt(const Dial& dial, ShortPoint point) {
    const int32_t right = point.h - dial.center.h, up = dial.center.v - point.v;
    const double angle =
        (right * up < 0 ? std::atan2(up, right) : std::atan2(std::abs(up), std::abs(right))) * 180 / M_PI;
    return {std::clamp(dial.ValueAt(point, kLongest), 1, kLongest),
            int32_t(angle > 90 ? angle - 180 : angle)};
}

// Only who takes hold of the point itself changes the distance too.
void TrackDirectionDial(FilterDialog& dialog, const DialogMouse& mouse) {
    constexpr int32_t kNear = 70; // some pixels of the dial
    auto& settings = SettingsOf<MotionBlurSettings>(dialog.record);
    const Dial dial(mouse.bounds);
    const bool isOnPoint = std::abs(ValueAt(dial, mouse.point).distance - settings.distance) <= kNear;
    host->SetModuleCursor(moduleInstance, isOnPoint ? kDragCursor : kTurnCursor);
    TrackMouse(dialog, kDial, mouse.point, [&](ShortPoint point) {
        DialValue value = ValueAt(dial, point);
        if (!isOnPoint) value.distance = settings.distance;
        if (value.distance == settings.distance && value.direction == settings.direction) return false;
        settings.distance = value.distance;
        settings.direction = value.direction;
        ShowParameter(dialog, kParameters[kDistance]);
        ShowParameter(dialog, kParameters[kDirection]);
        return true;
    });
    host->SetModuleCursor(moduleInstance, kGraphCursor);
}

bool HandleDialog(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogInit) host->AddUserItem(dialog.window, kDial);
    if (message == kMsgDialogItemChanged) host->InvalidateDialogItem(dialog.window, kDial);
    if (item != kDial) return false;
    if (message == kMsgDialogDrawItem)
        DrawDirectionDial(*static_cast<const DialogDrawing*>(data),
                          SettingsOf<MotionBlurSettings>(dialog.record));
    else if (message == kMsgDialogItemMouseDown)
        TrackDirectionDial(dialog, *static_cast<const DialogMouse*>(data));
    else
        return ShowCursorOver(message, kGraphCursor);
    return true;
}
} // namespace

const Filter motionBlur = {
    .id = 18248,
    .entry = EntryOf<motionBlur>,
    .texts = kMotionBlurTexts,
    .settings = LayoutOf<MotionBlurSettings>(),
    .parameters = kParameters,
    .dialog = 7758,
    .previewItem = 7765,
    .dialogHandler = HandleDialog,
    .prepare = MeasureLine,
    .countPlanes = CountAllPlanes,
    .selectInput = InputInReach,
    .work = RunMotionBlurPlane,
};
