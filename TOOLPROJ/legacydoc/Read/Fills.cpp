// Gradients and hatches, which are records attached to their object.
#include "Core/API/GradientSuite.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <cmath>

namespace {
constexpr Fixed kHalf = kFixedOne / 2, kTwoFifths = 26214, kThreeFifths = 39322;
constexpr Fixed kPi = 205888;

int32_t GradientKindOf(int16_t type) {
    if (type == kGradientOval || type == kGradientOtherOval) return kGradientElliptical;
    if (type == kGradientBox) return kGradientRectangular;
    return type == kGradientByShape ? kGradientShape : kGradientDirectional;
}

void SetGeometry(const LegacyGradientRecord& legacy, bool isMacFile, GradientFillRecord& fill) {
    constexpr ZVFixedPoint kEnds[] = {{kFixedOne, kHalf}, {0, kHalf}, {kHalf, kFixedOne}, {kHalf, 0}};
    fill.first = {kTwoFifths, kTwoFifths};
    fill.second = {kThreeFifths, kThreeFifths};
    const bool isStraight = legacy.type >= kGradientDown && legacy.type <= kGradientLeft;
    if (!isStraight && legacy.type != kGradientByPoints) return;
    const auto& [from, to] = legacy.points;
    fill.first = {kHalf, kHalf};
    if (isStraight) {
        fill.second = kEnds[legacy.type - kGradientDown];
    } else if (from[0] == to[0]) {
        fill.second = {kHalf, kFixedOne};
    } else if (from[1] == to[1]) {
        (isMacFile ? fill.first.v : fill.first.h) = to[0] >= from[0] ? kFixedOne : 0;
        fill.second = {kFixedOne, kFixedOne};
    }
}

// The angle, the spacing and the offset of a layer's lines.
void HatchLayerGeometry(const LegacyHatchLayerRecord& steps, HatchLayer& layer) {
    const bool isCounterClockwise = hostGlobals->currentDocument->anglesCounterClockwise;
    Fixed angle;
    if (steps.a == 0 || steps.b == 0) {
        const bool takesSecond = steps.a == 0;
        angle = takesSecond == isCounterClockwise ? 0 : kPi / 2;
        layer.spacing = takesSecond ? steps.b : steps.a;
        layer.offset = takesSecond ? steps.d : steps.c;
    } else {
        angle = isCounterClockwise ? host->ComputeFixedArcTangent(steps.a, steps.b)
                                   : host->ComputeFixedArcTangent(steps.b, steps.a);
        if (!isCounterClockwise && angle < 0) angle += kPi;
        const Fraction share =
            (isCounterClockwise ? host->ComputeFixedSine : host->ComputeFixedCosine)(angle);
        const auto across = [&](Fixed step) {
            return std::abs(double(step) / kFixedOne * share / kFractionOne);
        };
        layer.spacing = host->ConvertDoubleToFixed(across(steps.a));
        layer.offset = host->ConvertDoubleToFixed(-2 * across(steps.c));
    }
    layer.angle = host->ConvertDoubleToFixed(angle * 180.0 / kPi);
}

// The fill is attached also when its owner is missing.
Outcome SetOwnedFill(Reader& reader, ObjectRef object, OwnerCode owner, const void* record, int32_t size) {
    reader.NeedTool(owner);
    return DoneIf(host->SetObjectFill(object, owner, record, size, ""));
}
} // namespace

Outcome ConvertLegacyGradient(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    const std::optional<ObjectRecord> attached = reader.state.GetLegacyObject(record.chain);
    LegacyGradientRecord legacy;
    if (!attached || !reader.state.GetLegacyObjectData(*attached)(legacy).IsWhole())
        return Outcome::Unrecognised;
    const int32_t count = legacy.repeat == kGradientMirrored ? 3 : 2;
    // A record of two stops has room for a third.
    const int32_t size = GradientRecordSize(count + 1);
    const OwnedBlock<GradientFillRecord> fill(host->AllocateBlock(size, kMovableZeroed));
    if (!fill) return Outcome::Failed;
    fill->tag = kGradientTag;
    fill->version = kGradientVersion;
    fill->kind = GradientKindOf(legacy.type);
    SetGeometry(legacy, reader.state.isMacFile, *fill.Get());
    fill->stopCount = count;
    for (int32_t i = 0; i < count; ++i) {
        fill->stops[i].position = 100 * i / (count - 1);
        fill->stops[i].color = ToColor(legacy.colors[i % 2].rgb);
    }
    return SetOwnedFill(reader, object, kFillGradient, fill, size);
}

Outcome ConvertLegacyHatch(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    FieldWriter layers;
    HatchFillRecord header{};
    if (record.fillPattern) {
        layers.Put(BytesOf(kFillColor)).Put(BytesOf(ToColor(record.fillColor)));
        header.backgroundSize = int32_t(layers.Written().size());
    }
    for (const int16_t number : reader.state.GetChain(record)) {
        const ObjectRecord attached = reader.state.GetLegacyObject(number).value_or(ObjectRecord());
        if (attached.owner == kOwnerConnector) continue; // the object's ports share the chain
        FieldReader data = reader.state.GetLegacyObjectData(attached);
        if (data.Size() == 0) return Outcome::Unrecognised;
        const auto steps = data.Get<LegacyHatchLayerRecord>();
        HatchLayer layer{attached.PenSize(0),       0, 0, 0, ConvertDashRecord(steps.dash),
                         ToColor(attached.penColor)};
        HatchLayerGeometry(steps, layer);
        layers.Put(BytesOf(layer));
        ++header.layerCount;
    }
    FieldWriter fill;
    const Bytes bytes = fill.Put(BytesOf(header)).Put(layers.Written()).Written();
    return SetOwnedFill(reader, object, kFillHatch, bytes.data(), int32_t(bytes.size()));
}
