#include "TOOLPROJ/kits/raster/Bits.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>
#include <cstring>
#include <utility>

extern const Filter offset;

namespace {
enum UndefinedAreas : uint8_t { kSetToBackground, kRepeatEdgePixels, kWrapAround };

struct OffsetSettings {
    uint8_t previewOn;
    UndefinedAreas undefinedAreas;
    int32_t horizontal, vertical; // right and down
    uint8_t showDialog;
};
static_assert(sizeof(OffsetSettings) == 16);

const FilterParameter kParameters[] = {
    {.name = "edges",
     .field = SETTING(OffsetSettings, undefinedAreas),
     .minimum = kSetToBackground,
     .maximum = kWrapAround,
     .initial = kSetToBackground,
     .choices = "background,repeat,wrap",
     .key = FourCC("unda"),
     .firstRadioButton = 103},
    {.name = "horizontal",
     .field = SETTING(OffsetSettings, horizontal),
     .minimum = -30000,
     .maximum = 30000,
     .initial = 0,
     .key = FourCC("offh"),
     .number = 101},
    {.name = "vertical",
     .field = SETTING(OffsetSettings, vertical),
     .minimum = -30000,
     .maximum = 30000,
     .initial = 0,
     .key = FourCC("offv"),
     .number = 102},
};

// A stretch of rows or columns in the image. Places may lie outside of it.
struct Stretch {
    int32_t start, end;
};

int32_t Wrapped(int32_t place, int32_t size) {
    const int32_t rest = place % size;
    return rest < 0 ? rest + size : rest;
}

// What is needed of the image for a stretch: at least its edge, and all of it when the stretch wraps around.
Stretch SourceOf(Stretch moved, int32_t size, UndefinedAreas areas) {
    if (areas != kWrapAround) return {std::clamp(moved.start, 0, size - 1), std::clamp(moved.end, 1, size)};
    const int32_t start = Wrapped(moved.start, size), end = start + moved.end - moved.start;
    return end <= size ? Stretch{start, end} : Stretch{0, size};
}

void InputBeforeTheMove(FilterRecord& record) {
    const auto& settings = SettingsOf<OffsetSettings>(record);
    const ShortRect& area = record.outRect;
    const Stretch rows = SourceOf({area.top - settings.vertical, area.bottom - settings.vertical},
                                  record.imageSize.v, settings.undefinedAreas);
    const Stretch columns = SourceOf({area.left - settings.horizontal, area.right - settings.horizontal},
                                     record.imageSize.h, settings.undefinedAreas);
    record.inRect = {int16_t(rows.start), int16_t(columns.start), int16_t(rows.end), int16_t(columns.end)};
}

// A run of pixels within a row of the output: copied from the input, or all of one value.
struct Run {
    const FilterRecord& record;
    int32_t row, column, count;

    bool IsBitmap() const { return record.imageMode == kBitmapMode; }

    const uint8_t* Source(int32_t fromRow, int32_t fromColumn) const {
        if (!IsBitmap()) return InputAt(record, fromRow, fromColumn);
        return InputAt(record, fromRow, record.inRect.left) + fromColumn / 8 - record.inRect.left / 8;
    }
    uint8_t* Destination() const {
        if (!IsBitmap()) return OutputAt(record, row, column);
        return OutputAt(record, row, record.outRect.left) + column / 8 - record.outRect.left / 8;
    }

    void Copy(int32_t fromRow, int32_t fromColumn) const {
        const uint8_t* source = Source(fromRow, fromColumn);
        if (IsBitmap())
            CopyBitRows(1, count, source, record.inRowBytes, fromColumn, Destination(), record.outRowBytes,
                        column);
        else
            std::memcpy(Destination(), source, size_t(count));
    }
    // Of a bitmap value only the highest bit counts, which stands for white.
    void Fill(uint8_t value) const {
        if (IsBitmap())
            FillBitRows(1, count, Destination(), record.outRowBytes, column, value);
        else
            std::memset(Destination(), value, size_t(count));
    }
    void Repeat(int32_t fromRow, int32_t fromColumn) const {
        const uint8_t byte = *Source(fromRow, fromColumn);
        const bool isBlack = byte << fromColumn % 8 & 0x80;
        Fill(!IsBitmap() ? byte : isBlack ? 0 : kPaintWhite);
    }
};

// Source pixels are looked up row by row, so that the host can drive the filter like any other: with progress
// and on all cores.
void ProcessOffsetTile(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<OffsetSettings>(*record);
    const UndefinedAreas areas = settings.undefinedAreas;
    const int32_t height = record->imageSize.v, width = record->imageSize.h;
    const uint8_t background = BackgroundIn(*record, record->outLoPlane);
    for (int32_t row = band->top; row < band->bottom; ++row) {
        int32_t fromRow = row - settings.vertical;
        if (areas == kWrapAround) fromRow = Wrapped(fromRow, height);
        const bool isRowInside = fromRow >= 0 && fromRow < height;
        fromRow = std::clamp(fromRow, 0, height - 1);

        // The image's sides cut the row into runs.
        for (int32_t column = band->left, count; column < band->right; column += count) {
            int32_t fromColumn = column - settings.horizontal;
            if (areas == kWrapAround) fromColumn = Wrapped(fromColumn, width);
            const bool isInside = fromColumn >= 0 && fromColumn < width;
            count = band->right - column;
            if (fromColumn < width) count = std::min(count, (isInside ? width : 0) - fromColumn);
            const Run run{*record, row, column, count};
            if (areas == kSetToBackground && !(isRowInside && isInside))
                run.Fill(background);
            else if (isInside)
                run.Copy(fromRow, fromColumn);
            else
                run.Repeat(fromRow, std::clamp(fromColumn, 0, width - 1));
        }
    }
}

void InvertBits(const ShortRect* band, FilterRecord* record, void*) {
    for (int32_t row = band->top; row < band->bottom; ++row) {
        uint8_t* const bits = OutputAt(*record, row, record->outRect.left);
        for (int32_t i = 0; i < record->outRowBytes; ++i) bits[i] = uint8_t(~bits[i]);
    }
}

// A one-bit image has levels of transparency, and the host leaves those whose bit comes out as it was: the
// soft edge would be seen at its old place. So each bit is changed before.
Status Move(FilterRecord& record) {
    const auto& settings = SettingsOf<OffsetSettings>(record);
    const bool isTransparencyOfBits = record.imageMode == kBitmapMode && record.outLoPlane == record.planes;
    if (isTransparencyOfBits && (settings.horizontal || settings.vertical)) {
        RunRowBands(record, record.outRect, InvertBits);
        const ShortRect area = std::exchange(record.outRect, {});
        Status status = record.advanceState(); // stores them
        record.outRect = area;
        if (!status) status = record.advanceState();
        if (status) return status;
    }
    RunRowBands(record, record.outRect, ProcessOffsetTile);
    return kNoError;
}
} // namespace

const Filter offset = {
    .id = 16540,
    .entry = EntryOf<offset>,
    .texts = kOffsetTexts,
    .settings = LayoutOf<OffsetSettings>(),
    .parameters = kParameters,
    .dialog = 5244,
    .groupFrames = {106},
    .countPlanes = CountAllPlanes,
    .selectInput = InputBeforeTheMove,
    .work = Move,
};
