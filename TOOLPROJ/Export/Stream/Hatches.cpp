// A hatch as the fill of an element.
#include "TOOLPROJ/Export/Stream/Stream.h"

#include <cstring>
#include <optional>

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int32_t kMostLayers = 10;
constexpr int16_t kHorizontal = 1, kVertical = 2, kRising = 3, kFalling = 4, kCrossed = 5,
                  kCrossedDiagonally = 6;

struct Hatch {
    std::optional<StreamColour> background;
    std::vector<HatchLayer> layers;
};

// Reads no further than the record goes.
Hatch ReadHatch(const DrawingStream& stream, AttributeRef attribute) {
    const auto* const bytes = static_cast<const uint8_t*>(host->GetFillRecord(attribute));
    const int64_t size = host->GetFillRecordSize(attribute);
    const auto read = [&](int64_t offset, auto& value) {
        const bool isThere = bytes && offset >= 0 && offset + int64_t(sizeof value) <= size;
        if (isThere) std::memcpy(&value, bytes + offset, sizeof value);
        return isThere;
    };
    Hatch hatch;
    HatchFillRecord header;
    if (!read(0, header)) return hatch;
    if (header.backgroundSize > 0) {
        struct {
            uint32_t kind;
            ColorSpec color;
        } ground;
        const bool hasColour = read(sizeof header, ground) && ground.kind == kFillColor;
        hatch.background =
            hasColour ? ToStreamColour(stream, ground.color) : ToStreamColour(stream, kWhiteRgb);
    }
    Check(header.layerCount <= kMostLayers, "To many hatch layers !");
    int64_t offset = int64_t(sizeof header) + header.backgroundSize;
    for (HatchLayer layer;
         std::ssize(hatch.layers) < std::min<int32_t>(header.layerCount, kMostLayers) && read(offset, layer);
         offset += sizeof layer)
        hatch.layers.push_back(layer);
    return hatch;
}

// 0 to 179 degrees.
int32_t AngleOf(const HatchLayer& layer) {
    const int32_t angle = layer.angle >> 16;
    Check(angle >= 0 && angle <= 360, "(angle >= 0) && (angle <= 360)");
    return (angle % 180 + 180) % 180;
}

int16_t NearestDirection(const HatchLayer& layer) {
    constexpr int16_t kDirections[] = {kVertical, kRising, kHorizontal, kFalling, kVertical};
    return kDirections[(AngleOf(layer) + 22) / 45];
}

int16_t StandardIndex(const std::vector<HatchLayer>& layers) {
    if (layers.size() == 1) return NearestDirection(layers[0]);
    return NearestDirection(layers[1]) >= kRising ? kCrossedDiagonally : kCrossed;
}

ElementPoint DirectionOf(const HatchLayer& layer) {
    const int32_t angle = AngleOf(layer);
    if (angle == 0) return ToCells(0, 1);
    if (angle == 90) return ToCells(-1, 0);
    const double across = std::ceil(HundredTangents(angle));
    return angle < 90 ? ToCells(-across, 100) : ToCells(across, -100);
}

int16_t DefineHatch(DrawingStream& stream, const std::vector<HatchLayer>& layers) {
    std::vector<ElementPoint> directions;
    std::vector<int16_t> spacings, offsets, sums;
    std::vector<int32_t> lineTypes, colours;
    for (const HatchLayer& layer : layers) {
        directions.push_back(DirectionOf(layer));
        spacings.push_back(int16_t(layer.spacing >> 16));
        offsets.push_back(int16_t(layer.offset >> 16));
        sums.push_back(ToCell(spacings.back() + offsets.back()).value);
        lineTypes.push_back(LineTypeOf(layer.dash));
        ToStreamColour(stream, layer.color).AppendTo(colours);
    }
    stream.lastHatchIndex =
        stream.lastHatchIndex == INT16_MIN ? int16_t(-1) : int16_t(stream.lastHatchIndex - 1);
    stream.Send<CHatchStyleDefinition>(stream.lastHatchIndex, int16_t(layers.size()), directions.data(),
                                       spacings.data(), offsets.data(), sums.data(), lineTypes.data(),
                                       colours.data());
    return stream.lastHatchIndex;
}
} // namespace

void WriteHatch(DrawingStream& stream, AttributeRef attribute) {
    const Hatch hatch = ReadHatch(stream, attribute);
    if (hatch.layers.empty()) return WritePlainFill(stream, ToStreamColour(stream, kWhiteRgb));
    stream.Send<CFillColour>(ToStreamColour(stream, hatch.layers.back().color));
    stream.Send<CTransparency>(!hatch.background);
    if (hatch.background) stream.Send<CAuxiliaryColour>(*hatch.background);
    stream.Send<CInteriorStyle>(CHATCH);
    const ElementPoint zero{};
    stream.Send<CFillReferencePoint>(&zero);
    WriteObjectOrigin(stream);
    stream.Send<CHatchIndex>(stream.isIllustrator ? DefineHatch(stream, hatch.layers)
                                                  : StandardIndex(hatch.layers));
}
