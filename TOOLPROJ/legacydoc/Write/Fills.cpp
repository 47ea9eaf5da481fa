// Gradients and hatches, as records attached to their object's.
#include "Core/API/GradientSuite.h"
#include "TOOLPROJ/kits/clips/PlainFills.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

#include <cmath>
#include <numbers>

namespace {
// Towards the last colour, in shares of the object's width and height as it lies on the page.
struct Direction {
    double right, down;
};

Direction DirectionOf(const GradientFillRecord& fill, ObjectRef object) {
    constexpr ZVFixedPoint kCentre{kFixedOne / 2, kFixedOne / 2};
    const ZVFixedPoint from = fill.flags & kGradientRelativePoints ? fill.first : kCentre;
    const Direction own{double(fill.second.h) - from.h, double(fill.second.v) - from.v};
    Matrix matrix;
    if (!host->GetObjectMatrix(object, &matrix)) return own;
    FixedRect frame, placed;
    host->GetObjectLocalBounds(object, &frame);
    host->GetObjectPlacedBounds(object, &placed);
    const auto share = [](double length, Fixed start, Fixed end) {
        return length / std::max(double(end) - start, 1.0);
    };
    const double x = own.right * (double(frame.right) - frame.left),
                 y = own.down * (double(frame.bottom) - frame.top);
    return {share(x * matrix.m[0] + y * matrix.m[3], placed.left, placed.right),
            share(x * matrix.m[1] + y * matrix.m[4], placed.top, placed.bottom)};
}

int16_t LegacyGradientTypeFromFill(const GradientFillRecord& fill, ObjectRef object) {
    if (fill.kind == kGradientRadial || fill.kind == kGradientElliptical) return kGradientOval;
    if (fill.kind == kGradientShape) return kGradientByShape;
    if (fill.kind == kGradientRectangular) return kGradientBox;
    if (fill.kind != kGradientDirectional) return kGradientDown;
    // The colours reach from side to side, whatever the points' distance is.
    const auto [right, down] = DirectionOf(fill, object);
    // The points that are written lead from the top left to the middle.
    if (down > 0 && right > 0 && down < 2 * right && right < 2 * down) return kGradientByPoints;
    if (std::abs(down) >= std::abs(right)) return down >= 0 ? kGradientDown : kGradientUp;
    return right > 0 ? kGradientRight : kGradientLeft;
}

LegacyColorRecord ToColorRecord(const ColorSpec& color) {
    LegacyColorRecord record;
    record.rgb = ToRgb(DrawnColor(color));
    host->RGBToCMYK(record.rgb, &record.inks);
    return record;
}

PlannedRecords WriteGradientFillObject(const ObjectRecord& area, ObjectRef object,
                                       const GradientFillRecord& fill, int32_t size) {
    const int32_t stops = size < GradientRecordSize(1) ? 0 : std::min(fill.stopCount, 3);
    if (stops < 1 || size < GradientRecordSize(stops)) return {};
    LegacyGradientRecord gradient;
    gradient.colors[0] = ToColorRecord(fill.stops[0].color);
    gradient.colors[1] = ToColorRecord(fill.stops[stops - 1].color);
    if (fill.stopCount == 3 &&
        std::ranges::equal(BytesOf(gradient.colors[0].rgb), BytesOf(gradient.colors[1].rgb))) {
        gradient.colors[1] = ToColorRecord(fill.stops[1].color);
        gradient.repeat = kGradientMirrored;
    }
    gradient.type = LegacyGradientTypeFromFill(fill, object);
    for (int i = 0; i < 2; ++i) gradient.points[1][i] = int16_t((area.bounds[i] + area.bounds[i + 2]) / 2);
    ObjectRecord record = InitObjectRecord({}, kObjKindTool);
    record.owner = kFillGradient;
    const FieldWriter data = FieldWriter()(gradient);
    return {{record, {data.Written().begin(), data.Written().end()}}};
}

LegacyHatchLayerRecord HatchStepVectors(const HatchLayer& layer) {
    constexpr double kNearZero = 1e-4;
    const double angle = host->ConvertFixedToDouble(layer.angle) * std::numbers::pi / 180;
    double first = std::cos(angle), second = std::sin(angle);
    if (hostGlobals->currentDocument->anglesCounterClockwise) std::swap(first, second);
    const auto steps = [&](Fixed length, Fixed& a, Fixed& b) {
        if (std::abs(first) < kNearZero) {
            b = length;
        } else if (std::abs(second) < kNearZero) {
            a = length;
        } else {
            const double points = host->ConvertFixedToDouble(length), sign = points / second < 0 ? -1 : 1;
            a = host->ConvertDoubleToFixed(sign * points / first);
            b = host->ConvertDoubleToFixed(sign * points / second);
        }
    };
    LegacyHatchLayerRecord record;
    steps(layer.spacing, record.a, record.b);
    steps(layer.offset, record.c, record.d);
    record.dash = ConvertDashRecord(layer.dash);
    return record;
}

// What lies behind a hatch is its area's own fill. Without it one sees through between the lines.
void TakeBackground(Bytes background, ObjectRecord& area) {
    constexpr size_t kColorOffset = sizeof(OwnerCode); // behind the kind of fill
    ColorSpec color;
    if (background.size() < kColorOffset + sizeof color) {
        area.fillPattern = 0;
        return;
    }
    host->MoveBytes(background.data() + kColorOffset, &color, sizeof color);
    area.fillColor = ToRgb(DrawnColor(color));
}

PlannedRecords WriteHatchFillObjects(Bytes fill, ObjectRecord& area) {
    PlannedRecords layers;
    FieldReader data(fill, false);
    HatchFillRecord header;
    data(header.backgroundSize, header.layerCount, header.reserved);
    TakeBackground(data.Take(header.backgroundSize), area);
    for (int16_t i = 0; i < header.layerCount && data.Left() >= int64_t(sizeof(HatchLayer)); ++i) {
        HatchLayer layer;
        host->MoveBytes(data.Take(sizeof layer).data(), &layer, sizeof layer);
        ObjectRecord record = InitObjectRecord({}, kObjKindTool);
        record.owner = kOwnerHatchLayer;
        record.penWhole[0] = int8_t(layer.lineAttributes >> 16);
        record.penFraction[0] = uint8_t(layer.lineAttributes >> 8);
        record.penColor = ToRgb(DrawnColor(layer.color));
        const FieldWriter data = FieldWriter()(HatchStepVectors(layer));
        layers.push_back({record, {data.Written().begin(), data.Written().end()}});
    }
    return layers;
}
} // namespace

PlannedRecords WriteFillObjects(ObjectRecord& area, ObjectRef object) {
    const AttributeRef fill = host->GetObjectFill(object);
    const void* const record = host->GetFillRecord(fill);
    const int32_t size = host->GetFillRecordSize(fill);
    if (!record) return {};
    const InksOnPaper inks(object);
    if (host->GetFillKind(fill) == kFillGradient)
        return WriteGradientFillObject(area, object, *static_cast<const GradientFillRecord*>(record), size);
    return WriteHatchFillObjects({static_cast<const uint8_t*>(record), size_t(size)}, area);
}
