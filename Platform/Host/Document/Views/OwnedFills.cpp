#include "Platform/Host/Document/Views/OwnedFills.h"

#include "Core/API/GradientSuite.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/DrawnPixels.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/SmoothClips.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace {

constexpr int32_t kVectorMode = 3; // ViewSettings.drawMode
constexpr int32_t kFullQuality = 100;

// Such as a drawing format that knows neither clips nor images.
bool TakesOnlyShapes(const View& view) {
    return view.drawProcs.DrawViewPolygons != standardDrawProcs.DrawViewPolygons &&
           view.drawProcs.DrawViewImage == standardDrawProcs.DrawViewImage && !view.purpose.GoesToExporter();
}

// Of the fill's colours; none when all are transparent.
std::optional<ColorSpec> MeanColorOf(int16_t owner, AttributeRef fill) {
    struct Sum {
        int32_t red = 0, green = 0, blue = 0, count = 0;
    } sum;
    const auto add = [](void* data, ColorSpec* color, const char*) -> int16_t {
        Sum& total = *static_cast<Sum*>(data);
        RGBColor rgb;
        ColorToRGB(color, &rgb);
        if (!(color->flags & kColorTransparent))
            total = {total.red + rgb.red, total.green + rgb.green, total.blue + rgb.blue, total.count + 1};
        return 0;
    };
    FillEnumColorsParams walk{GetFillRecord(fill), add, &sum};
    int32_t size = GetFillRecordSize(fill);
    CallTool(owner, &size, kMsgFillEnumColors, &walk);
    if (sum.count == 0) return std::nullopt;
    ColorSpec mean;
    MakeColorFromRGB(
        {uint16_t(sum.red / sum.count), uint16_t(sum.green / sum.count), uint16_t(sum.blue / sum.count)},
        &mean);
    return mean;
}

void FillPlainly(const ViewPath& path, int16_t owner, AttributeRef fill) {
    const std::optional<ColorSpec> mean = MeanColorOf(owner, fill);
    if (!mean) return;
    CurrentView().drawProcs.SetViewFill(kFillColor, &*mean, sizeof *mean, nullptr);
    LowerPath(kDrawFill, path);
}

} // namespace

std::optional<ColorSpec> PlainColorOfPen(AttributeRef pen) {
    const int16_t owner = TakesOnlyShapes(CurrentView()) ? FindToolIndex(GetFillKind(pen)) : int16_t(-1);
    return owner == -1 ? std::nullopt : MeanColorOf(owner, pen);
}

// A fill lies in the bounds of its object, or where the object says, whatever part of it a path is: a letter,
// the outline of the pen.
BoxGeometry PlaceOfFill(ObjectRef object, const FixedRect& area, bool withPen) {
    if (!FindObject(object)) return {};
    FixedRect box;
    GetObjectFillBounds(object, &box);
    BoxGeometry own;
    if ((withPen ? GetPenBoxGeometry : GetFillBoxGeometry)(object, &own) && own.objectExtent.v > 0 &&
        own.objectExtent.h > 0)
        box = MapRect(RectToRect({0, 0, own.objectExtent.v, own.objectExtent.h}, box),
                      {own.offset.v, own.offset.h, Add(own.offset.v, own.boxExtent.v),
                       Add(own.offset.h, own.boxExtent.h)});
    if (box.bottom <= box.top)
        std::tie(box.top, box.bottom) = std::tie(area.top, area.bottom); // a level line
    if (box.right <= box.left) std::tie(box.left, box.right) = std::tie(area.left, area.right);
    const ZVFixedPoint offset{Subtract(box.top, area.top), Subtract(box.left, area.left)};
    const ZVFixedPoint extent{Subtract(box.bottom, box.top), Subtract(box.right, box.left)};
    return {
        offset, {Subtract(area.bottom, area.top), Subtract(area.right, area.left)}, extent, offset, extent};
}

void FillByOwner(const ViewPath& path, bool withPen) {
    View& view = CurrentView();
    ViewSettings& settings = view.settings;
    const ViewInk& ink = withPen ? settings.pen : settings.fill;
    const int16_t owner = FindToolIndex(ink.kind);
    if (owner == -1) return;
    const FixedRect area = BoundsOf(path);
    FillDrawParams params{ink.attribute, area, kFullQuality, PlaceOfFill(view.drawnObject, area, withPen),
                          view.drawnObject};
    const auto draw = [&] { CallTool(owner, nullptr, kMsgFillDraw, &params); };

    const bool drawsPixels = DrawsPixels(view);
    const std::optional<PixelRect> exported = ExportedArea();
    const PixelRect pixels = drawsPixels ? ShownPixels(area, settings) : exported.value_or(PixelRect{});
    if (drawsPixels && IsEmpty(pixels)) return;
    const ViewDrawProcs& procs = view.drawProcs;
    ViewSettings saved;
    procs.SaveViewDrawing(&saved);
    settings.hasDeviceArea = drawsPixels || exported;
    settings.deviceArea = pixels;
    settings.drawMode = !drawsPixels && view.purpose.GoesToExporter() ? kVectorMode : 0;
    if (TakesOnlyShapes(view)) {
        FillPlainly(path, owner, params.fill);
    } else {
        DrawWithin(path, pixels, draw);
    }
    procs.RestoreViewDrawing(&saved);
}

// Without the gradient suite the object stays opaque.
void ApplyMask(const Object& object, const ViewSettings& place, RgbImage& picture) {
    const Object* mask = object.extras ? FindObject(object.extras->mask) : nullptr;
    const BasicSuite& suites = *GetBasicSuite();
    const void* suite = nullptr;
    if (!mask || suites.AcquireSuite(GradientSuite::kName, GradientSuite::kVersion, &suite) != kNoError)
        return;
    std::vector<uint8_t> opacities(picture.opacity.size(), 255);
    const PSPixelMap map{
        1, {0, 0, picture.height, picture.width}, kGrayMode, picture.width, 1, 1, opacities.data()};
    const FixedRect frame = LocalBounds(*mask);
    std::optional<Matrix> matrix = PlacedMatrix(object);
    if (const std::optional<Matrix> own = PlacedMatrix(*mask))
        matrix = matrix ? ToMatrix(Compose(ToAffine(*matrix), ToAffine(*own))) : own;
    static_cast<const GradientSuite*>(suite)->DrawGradientFill(mask->reference, &map, &map.bounds, 0, &frame,
                                                               matrix ? &*matrix : nullptr, &place);
    suites.ReleaseSuite(GradientSuite::kName, GradientSuite::kVersion);
    for (size_t i = 0; i < opacities.size(); ++i)
        picture.opacity[i] = uint8_t((picture.opacity[i] * opacities[i] + 127) / 255);
}

FixedRect OnWholePixels(const FixedRect& area, const ViewSettings& settings) {
    const auto border = [](Fixed place, Fixed origin, Fixed scale, double (*round)(double)) {
        const double factor = ToPoints(std::max(scale, 1));
        return ToFixed(ToPoints(origin) + round((ToPoints(place) - ToPoints(origin)) * factor) / factor);
    };
    const ZVFixedPoint origin = settings.origin;
    return {border(area.top, origin.v, settings.scaleV, std::floor),
            border(area.left, origin.h, settings.scaleH, std::floor),
            border(area.bottom, origin.v, settings.scaleV, std::ceil),
            border(area.right, origin.h, settings.scaleH, std::ceil)};
}
