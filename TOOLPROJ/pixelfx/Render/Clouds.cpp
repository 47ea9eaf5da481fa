#include "Core/API/ObjectSelection.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/kits/raster/Rows.h"
#include "TOOLPROJ/kits/raster/Sampling.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Scratch.h"
#include "TOOLPROJ/pixelfx/Render/Plasma.h"

#include <algorithm>

extern const Filter clouds;

namespace {
struct CloudsSettings {
    int32_t seed;
    uint8_t isToBeStored; // after a run that the user began anew
    uint8_t unused5[3];
};
static_assert(sizeof(CloudsSettings) == 8);
constexpr int32_t kCloudsVersion = 0x110100;

const FilterParameter kParameters[] = {
    {.name = "seed",
     .field = SETTING(CloudsSettings, seed),
     .minimum = INT32_MIN,
     .maximum = INT32_MAX,
     .initial = 0,
     .key = FourCC("desc")},
};

// Each call of the filter makes new clouds; repeating it makes the same again.
void ChooseSeed(FilterRecord& record, bool) {
    SettingsOf<CloudsSettings>(record).seed = int32_t(GetTickCount());
}

// The colour of an object's fill or pen, a byte for each plane; nothing changes unless it is a plain colour.
void ColorToPlaneBytes(AttributeRef fill, uint8_t (&planes)[4], RGBColor& rgb) {
    if (!fill || host->GetFillKind(fill) != kFillColor) return;
    const ColorSpec& color = *static_cast<const ColorSpec*>(host->GetFillRecord(fill));
    switch (host->GetColorModel(&color)) {
    case kColorModelRGB:
        host->ColorToRGB(&color, &rgb);
        planes[0] = uint8_t(rgb.red >> 8);
        planes[1] = uint8_t(rgb.green >> 8);
        planes[2] = uint8_t(rgb.blue >> 8);
        break;
    case kColorModelCMYK: {
        CMYKColor inks;
        host->ColorToCMYK(&color, &inks);
        const uint16_t parts[] = {inks.cyan, inks.magenta, inks.yellow, inks.black};
        std::transform(parts, parts + 4, planes, [](uint16_t ink) { return uint8_t(255 - (ink >> 8)); });
        break;
    }
    case kColorModelOther:
        host->ColorToModelBytes(&color, planes);
        break;
    case kColorModelGray:
        std::fill_n(planes, 3, uint8_t(host->ColorToGray(&color) >> 8));
        break;
    }
}

// A selected shape gives its colours. The picture itself has none, and is painted with those of the brushes.
void TakeObjectColors(FilterRecord& record) {
    const ObjectRef object = record.descriptorParameters ? host->GetMember(kSelection, 0) : kNoObject;
    const AcquiredSuite<PaintObjectSuite> pictures("KTR ZV Paint Object Suite");
    if (object == kNoObject || !pictures || pictures->IsPaintObject(object)) return;
    uint8_t fill[4] = {255, 255, 255, 255}, pen[4] = {};
    ColorToPlaneBytes(host->GetObjectFill(object), fill, record.background);
    ColorToPlaneBytes(host->GetObjectPen(object), pen, record.foreground);
    std::copy_n(fill, std::min<int16_t>(record.planes, 4), record.backColor);
    std::copy_n(pen, std::min<int16_t>(record.planes, 4), record.foreColor);
}

Status Paint(FilterRecord& record) {
    TakeObjectColors(record);
    auto& settings = SettingsOf<CloudsSettings>(record);
    if (settings.isToBeStored) {
        settings.isToBeStored = 0;
        WriteFilterSettings(clouds.id, kCloudsVersion, &settings, sizeof settings);
    }
    const ShortRect& area = record.filterRect;
    const int32_t rows = area.bottom - area.top, columns = area.right - area.left;
    Scratch<uint8_t> map(int64_t(rows) * columns);
    if (map.status) return map.status;
    host->BeginWaitCursor();
    GeneratePlasma(uint32_t(settings.seed), rows, columns, map.Data());

    Status status = kNoError;
    for (int16_t plane = 0; plane < CountAllPlanes(record) && !status; ++plane) {
        record.outRect = area;
        record.outLoPlane = record.outHiPlane = plane;
        status = record.advanceState();
        if (status) break;
        uint8_t ramp[256];
        plane == record.planes
            ? void(std::fill_n(ramp, 256, uint8_t(255)))
            : FillRamp(256, ForegroundIn(record, plane), BackgroundIn(record, plane), ramp);
        ApplyLookupTable(rows, columns, map.Data(), columns, record.outData, record.outRowBytes, ramp);
    }
    record.outRect = {};
    host->EndWaitCursor();
    return status;
}
} // namespace

const Filter clouds = {
    .id = 16200,
    .entry = EntryOf<clouds>,
    .texts = kCloudsTexts,
    .settings = {sizeof(CloudsSettings), 0, SETTING(CloudsSettings, isToBeStored), {}, {}, {}},
    .parameters = kParameters,
    .reset = ChooseSeed,
    .run = Paint,
};
