#include "TOOLPROJ/DimMgr/Layout/TextBlock.h"

namespace measure {

namespace {

using Column = std::vector<std::string>; // one text, or two above each other

// `offset` is in the unit that is shown.
std::string FormatValue(double value, double offset, int16_t subtype, const NumberFormat& format) {
    if (subtype != kDimAngular) return FormatLength(value + offset / format.unitsPerPoint, format);
    return FormatAngle(value + (format.angleUnits == kDimRadians ? offset / kRadiansPerDegree : offset),
                       format);
}

Column ToleranceTexts(double value, int16_t subtype, const Style& style) {
    const double plus = FromFixed(style.settings.tolerancePlus),
                 minus = FromFixed(style.settings.toleranceMinus);
    const auto withSign = [&](double each) {
        return (each >= 0 ? "+" : "") + FormatNumber(each, style.format);
    };
    switch (style.settings.toleranceKind) {
    case kDimToleranceOne:
        return {style.lettering.plusMinus + FormatNumber(plus, style.format)};
    case kDimToleranceTwo:
        return {withSign(plus), withSign(minus)};
    case kDimToleranceLimit:
        return {FormatValue(value, plus, subtype, style.format),
                FormatValue(value, minus, subtype, style.format)};
    default:
        return {};
    }
}

// To the right of what the block holds, centred on its middle line.
void AddColumn(TextBlock& block, const Column& texts, double size, const Style& style) {
    const Lettering& font = style.lettering;
    const double descent = font.needsDescent ? font.descent * size : 0;
    const double lineHeight = font.ascent * size + descent;
    const double height = std::round((font.ascent + font.descent) * size);
    const double spacing = texts.size() > 1 ? lineHeight * style.toleranceSpaceScale : 0;
    const double left = block.width;
    double baseLine = (lineHeight - spacing) / 2 - descent;
    for (const std::string& text : texts) {
        const double width = std::round(font.widthOf(text) * size);
        block.pieces.push_back({text, size, width, {baseLine, left}});
        block.width = std::max(block.width, left + width);
        block.height = std::max({block.height, height * double(texts.size()), height + std::abs(spacing)});
        baseLine += spacing;
    }
}

double RoundUpToEven(double length) {
    return std::max(std::ceil(length / 2) * 2, 0.0);
}

} // namespace

Point TextBlock::SizeAlong(double angle) const {
    const Point turned = PointAt({}, angle, 1);
    const double along = std::abs(turned.h), across = std::abs(turned.v);
    return {along * height + across * width, along * width + across * height};
}

TextBlock LayOutText(double value, int16_t subtype, const Style& style) {
    const DimSettings& settings = style.settings;
    const double size = style.lettering.size;
    const Column symbol{subtype == kDimRadial ? "R" : "D"};
    TextBlock block;
    if (settings.radiusSymbol == kDimSymbolLeading) AddColumn(block, symbol, size, style);
    if (settings.toleranceKind != kDimToleranceLimit)
        AddColumn(block, {FormatValue(value, 0, subtype, style.format)}, size, style);
    AddColumn(block, ToleranceTexts(value, subtype, style), size * style.toleranceSizeScale, style);
    if (settings.radiusSymbol == kDimSymbolTrailing) AddColumn(block, symbol, size, style);

    for (TextPiece& piece : block.pieces) piece.start.h -= block.width / 2;
    const double gap = std::round(2 * style.textGap);
    block.width = RoundUpToEven(block.width + gap);
    block.height = RoundUpToEven(block.height + gap);
    return block;
}

double RoomForText(double width, const Style& style) {
    const double letters = width - 2 * style.textGap;
    if (!LiesOnLine(style.settings)) return letters;
    return style.settings.arrowsInside ? std::max(letters + 2 * kArrowheadLength, width) : width;
}

double GapBeyondWitnessLines(const Style& style) {
    return style.witnessExtension + (style.settings.frameText ? style.textGap : 0);
}

} // namespace measure
