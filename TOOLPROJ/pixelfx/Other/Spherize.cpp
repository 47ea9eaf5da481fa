#include "Core/API/PaintSession.h"
#include "TOOLPROJ/pixelfx/Other/Distortion.h"

#include <algorithm>
#include <cmath>

extern const Filter spherize;

namespace {
enum Projection : int32_t { kSphere, kHorizontalCylinder, kVerticalCylinder, kHyperboloid };

struct SpherizeSettings {
    int16_t recordedV, recordedH; // only recorded
    int16_t amount;
    int16_t recordedMode; // only recorded
    uint8_t vignette, antiAlias;
    uint8_t keepOutside; // pixels outside the ellipse keep their own value
    uint8_t unused11;
    int32_t centerColumn, centerRow, radiusX, radiusY, radiusXSquared, radiusYSquared;
    int32_t projection;
    int32_t unused40;
    uint8_t showDialog;
    uint8_t unused45[3];
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(SpherizeSettings) == 60);

enum { kVignetteBox = 103, kSphereButton = 104, kNoAntiAliasBox = 109 };

const FilterParameter kParameters[] = {
    {.name = nullptr,
     .field = SETTING(SpherizeSettings, recordedH),
     .minimum = INT16_MIN,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("scph")},
    {.name = nullptr,
     .field = SETTING(SpherizeSettings, recordedV),
     .minimum = INT16_MIN,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("scpv")},
    {.name = "amount",
     .field = SETTING(SpherizeSettings, amount),
     .minimum = 1,
     .maximum = 10,
     .initial = 7,
     .key = FourCC("smag"),
     .number = 102,
     .slider = 101},
    {.name = nullptr,
     .field = SETTING(SpherizeSettings, recordedMode),
     .minimum = INT16_MIN,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("smod")},
    {.name = "vignette",
     .field = SETTING(SpherizeSettings, vignette),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .key = FourCC("svig"),
     .recorded = RecordedType::kBoolean},
    {.name = "antialias",
     .field = SETTING(SpherizeSettings, antiAlias),
     .minimum = 0,
     .maximum = 1,
     .initial = 1,
     .key = FourCC("sala"),
     .recorded = RecordedType::kBoolean},
    {.name = nullptr,
     .field = SETTING(SpherizeSettings, keepOutside),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .key = FourCC("sflt"),
     .recorded = RecordedType::kBoolean},
#define MEASURE(member, code)                                                                                \
    {                                                                                                        \
        .name = nullptr, .field = SETTING(SpherizeSettings, member), .minimum = 0, .maximum = INT32_MAX,     \
        .initial = 0, .key = FourCC(code)                                                                    \
    }
    MEASURE(centerColumn, "scnh"),
    MEASURE(centerRow, "scnv"),
    MEASURE(radiusX, "sxrd"),
    MEASURE(radiusY, "syrd"),
    MEASURE(radiusXSquared, "sxrs"),
    MEASURE(radiusYSquared, "syrs"),
#undef MEASURE
    {.name = "projection",
     .field = SETTING(SpherizeSettings, projection),
     .minimum = kSphere,
     .maximum = kHyperboloid,
     .initial = kSphere,
     .choices = "sphere,horizontal,vertical,hyperboloid",
     .key = FourCC("smtp"),
     .firstRadioButton = kSphereButton},
};

// Only a sphere has an outside.
void ShowVignette(HWND dialog, const SpherizeSettings& settings) {
    const bool isSphere = settings.projection == kSphere;
    isSphere ? host->EnableDialogItem(dialog, kVignetteBox) : host->DisableDialogItem(dialog, kVignetteBox);
    host->SetDialogItemValue(dialog, kVignetteBox, isSphere && settings.vignette);
}

bool ServeDialog(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    auto& settings = SettingsOf<SpherizeSettings>(dialog.record);
    if (message == kMsgDialogInit) {
        const ImageDocInfo* image = host->GetImageDocInfo(dialog.record.hostProc->documentRef);
        settings.keepOutside = image && image->selectionKind == kSelectionFloating;
        host->AddCheckBoxItem(dialog.window, kVignetteBox);
        ShowVignette(dialog.window, settings);
    }
    if (message == kMsgDialogItemHit && item == kVignetteBox) {
        BeginChange(dialog);
        settings.vignette = host->GetDialogItemValue(dialog.window, kVignetteBox) != 0;
        EndChange(dialog);
        return true;
    }
    const int32_t projection = item - kSphereButton;
    if (message == kMsgDialogItemHit && projection >= kSphere && projection <= kHyperboloid) {
        BeginChange(dialog);
        settings.projection = projection;
        ShowParameters(dialog);
        ShowVignette(dialog.window, settings);
        EndChange(dialog);
        return true;
    }
    return ServeNoAntiAlias(dialog, kNoAntiAliasBox, settings.antiAlias, item, message);
}

void SelectInput(FilterRecord& record) {
    FilteredRectInput(record);
    auto& settings = SettingsOf<SpherizeSettings>(record);
    const ShortRect& area = record.inRect;
    settings.radiusX = (area.right - area.left) / 2;
    settings.radiusY = (area.bottom - area.top) / 2;
    settings.radiusXSquared = settings.radiusX * settings.radiusX;
    settings.radiusYSquared = settings.radiusY * settings.radiusY;
    settings.centerColumn = (area.left + area.right) / 2;
    settings.centerRow = (area.top + area.bottom) / 2;
}

// Where a line of sight that meets the surface at an offset from the middle, and at a height, reaches the
// image.
double Refract(double offset, double height, double density) {
    const double sine = offset / std::sqrt(offset * offset + height * height); // of the surface's slope
    return offset - height * std::tan(std::asin(sine) - std::asin(density * sine));
}
double RefractHyperbolic(double offset, double height, double density) {
    const double slope = std::asin(offset / std::sqrt(offset * offset + height * height));
    return offset - height * std::tanh(slope - std::asin(density * std::sinh(slope)));
}

struct Offset {
    double x, y;
};

// No number when a line of sight misses the image.
Offset ProjectSpherePoint(const SpherizeSettings& settings, double x, double y) {
    const double density = 1.1 - settings.amount / 10.0;
    const double partX = x * x / settings.radiusXSquared, partY = y * y / settings.radiusYSquared;
    const double larger = std::max(settings.radiusX, settings.radiusY);
    const double smaller = std::min(settings.radiusX, settings.radiusY);
    switch (settings.projection) {
    case kHorizontalCylinder:
        return {Refract(x, std::sqrt(1 - partX) * 0.0005 * smaller * smaller, density), y};
    case kVerticalCylinder:
        return {x, Refract(y, std::sqrt(1 - partY) * 0.0005 * smaller * smaller, density)};
    case kHyperboloid: {
        const double height = 0.5 * std::sqrt((partX + 1 + partY) * larger * larger);
        return {RefractHyperbolic(x, height, density), RefractHyperbolic(y, height, density)};
    }
    default: {
        const double inside = 1 - partX - partY;
        if (inside <= 0) return {x, y};
        const double height = std::sqrt(larger * larger * inside);
        return {Refract(x, height, density), Refract(y, height, density)};
    }
    }
}

class SpherizeWork {
public:
    explicit SpherizeWork(const FilterRecord& record)
        : record(record), settings(SettingsOf<SpherizeSettings>(record)),
          width(record.inRect.right - record.inRect.left), height(record.inRect.bottom - record.inRect.top) {}

    int32_t CountPlanes() const { return record.outHiPlane + 1; }

    void Pixel(int32_t row, int32_t column, uint8_t* out) const {
        const double x = column - settings.centerColumn, y = row - settings.centerRow;
        if (settings.projection == kSphere) {
            const double edge =
                settings.radiusYSquared - settings.radiusYSquared * x * x / settings.radiusXSquared + 0.5;
            if (settings.vignette ? edge < y * y : edge <= y * y) {
                if (settings.vignette)
                    PaintBackground(out);
                else if (settings.keepOutside)
                    CopyPixel(record, column - record.inRect.left, row - record.inRect.top, out);
                return;
            }
        }
        const Offset offset = ProjectSpherePoint(settings, x, y);
        Sample(settings.radiusX + offset.x, settings.radiusY + offset.y, out);
    }

private:
    void PaintBackground(uint8_t* out) const {
        for (int32_t plane = 0; plane < CountPlanes(); ++plane) out[plane] = BackgroundIn(record, plane);
    }

    // What lies outside of the image leaves the pixel as it was.
    void Sample(double x, double y, uint8_t* out) const {
        if (!(x > -1 && x < width && y > -1 && y < height)) return;
        if (settings.antiAlias) {
            SamplePixel(record, x, y, out);
            return;
        }
        const int32_t column = int32_t(x + (x > 0 ? 0.5 : -0.5)), row = int32_t(y + (y > 0 ? 0.5 : -0.5));
        if (column >= 0 && column < width && row >= 0 && row < height) CopyPixel(record, column, row, out);
    }

    const FilterRecord& record;
    const SpherizeSettings& settings;
    int32_t width, height;
};

void SpherizeBandWorker(const ShortRect* band, FilterRecord* record, void*) {
    const SpherizeWork work(*record);
    for (int32_t row = band->top; row < band->bottom; ++row) {
        uint8_t* out = OutputAt(*record, row, band->left);
        for (int32_t column = band->left; column < band->right; ++column, out += work.CountPlanes())
            work.Pixel(row, column, out);
    }
}

Status RunSpherizePlane(FilterRecord& record) {
    const auto& settings = SettingsOf<SpherizeSettings>(record);
    if (settings.radiusX > 0 && settings.radiusY > 0) RunRowBands(record, record.outRect, SpherizeBandWorker);
    return kNoError;
}
} // namespace

const Filter spherize = {
    .id = 16430,
    .entry = EntryOf<spherize>,
    .texts = kSpherizeTexts,
    .settings = LayoutOf<SpherizeSettings>(),
    .parameters = kParameters,
    .dialog = 5267,
    .groupFrames = {108},
    .dialogHandler = ServeDialog,
    .selectPlanes = SelectAllPlanes,
    .selectInput = SelectInput,
    .work = RunSpherizePlane,
};
