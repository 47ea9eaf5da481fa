// From the attributes of a picture to the pens and fills of an object.
#include "TOOLPROJ/IMPORT/Picture/Gradients.h"
#include "TOOLPROJ/IMPORT/Picture/Picture.h"
#include "TOOLPROJ/IMPORT/Picture/Tiles.h"
#include "TOOLPROJ/kits/tools/Patterns.h"

namespace import {
namespace {
// Those of the pattern indexes from 1.
constexpr BitPattern kBitPatterns[] = {
    {0x00, 0x00, 0x80, 0x00, 0x00, 0x00, 0x80, 0x00}, {0x08, 0x00, 0x80, 0x00, 0x08, 0x00, 0x80, 0x00},
    {0x88, 0x22, 0x88, 0x22, 0x88, 0x22, 0x88, 0x22}, {0x22, 0x00, 0x88, 0x00, 0x22, 0x00, 0x88, 0x00},
    {0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55}, {0x55, 0xFF, 0x55, 0xFF, 0x55, 0xFF, 0x55, 0xFF},
    {0xDD, 0x77, 0xDD, 0x77, 0xDD, 0x77, 0xDD, 0x77}, {0x77, 0xFF, 0xDD, 0xFF, 0x77, 0xFF, 0xDD, 0xFF},
};

void ApplyPen(const CPicture& picture, const LineAttributes& line, const obj::CObjBase& object) {
    object.SetPenRecursive(line.colour.ToColorSpec());
    object.SetLineStyleRecursive(picture.PenOfWidth(line.width));
    const LineType* dashed = std::ranges::find(kDashedLines, line.type, &LineType::type);
    if (dashed == std::end(kDashedLines)) return;
    DashRecord dash{kFixedOne, dashed->count, 0, {}};
    for (int16_t i = 0; i < dashed->count; ++i) dash.lengths[i] = dashed->lengths[i] * kFixedOne;
    object.SetDashRecursive(dash);
}

bool ApplyTile(const TileFill& tile, const obj::CObjBase& object) {
    if (tile.owner) object.SetFillRecursive(tile.owner, tile.record.data(), tile.record.size());
    return tile.owner;
}

void ApplyBitPattern(const CPicture& picture, const obj::CObjBase& object) {
    constexpr int16_t kCopyMode = 8, kNoTextureTool = 1;
    const uint32_t index = uint32_t(picture.fill.patternIndex) - 1;
    if (index >= std::size(kBitPatterns)) return;
    const BitPattern& pattern = kBitPatterns[index];
    const RGBColor foreground = picture.fill.colour.GetRgb16(),
                   background = LookupColorDef(picture.colorTable, 0).GetRgb16();
    if (host->SetObjectFillPattern(object.hostObject, pattern.data(), foreground, background, kCopyMode) !=
        kNoTextureTool)
        return;
    const RGBColor mean = MeanColor(CountSetPixels(pattern), foreground, background);
    ColorSpec color;
    host->MakeColorFromRGB(mean, &color);
    object.SetFillRecursive(kFillColor, &color, sizeof color);
}

void ApplyFill(const CPicture& picture, const obj::CObjBase& object) {
    switch (picture.fill.interiorStyle) {
    case kInteriorHollow:
        ApplyPen(picture, {kSolidLine, picture.line.width, picture.fill.colour}, object);
        [[fallthrough]];
    case kInteriorEmpty:
        object.AssignFillRecursive({});
        break;
    case kInteriorSolid: {
        const ColorSpec color = picture.fill.colour.ToColorSpec();
        object.SetFillRecursive(kFillColor, &color, sizeof color);
        break;
    }
    case kInteriorPattern:
        if (!ApplyTile(MakeTextureTile(picture), object)) ApplyBitPattern(picture, object);
        break;
    case kInteriorGeometricPattern:
        ApplyTile(MakeGeometricTile(picture), object);
        break;
    case kInteriorInterpolated:
        object.AssignFillRecursive(MakeFill(picture.interpolatedFill, object.GetHostObjectBounds()).Get());
        break;
    case kInteriorGradient:
        object.AssignFillRecursive(MakeFill(picture.gradientFill).Get());
        break;
    }
}
} // namespace

PenRecord CPicture::PenOfWidth(double width) const {
    constexpr double kLeastMiterLimit = 5;
    constexpr Fixed kThinnest = 1;
    const auto orRound = [](int32_t shape) { return shape == 0 || shape == 2 ? shape : 1; };
    PenRecord pen{};
    pen.width = pen.height = std::max(DoubleToFixed(width), kThinnest);
    pen.miterLimit = DoubleToFixed(std::max(miterLimit, kLeastMiterLimit));
    pen.cap = orRound(lineCap);
    pen.join = orRound(lineJoin);
    return pen;
}

void CPicture::ApplyAttributesToObject(const obj::CObjBase& object, AttributeKind kind) {
    using enum AttributeKind;
    if (kind == kLine) ApplyPen(*this, line, object);
    const bool hasEdge = kind == kEdge || (kind == kFillAndEdge && fill.interiorStyle != kInteriorHollow);
    if (hasEdge && edge.visible) ApplyPen(*this, edge, object);
    if (kind == kFill || kind == kFillAndEdge) ApplyFill(*this, object);
    if (kind == kText) PlaceTextObject();
}

} // namespace import
