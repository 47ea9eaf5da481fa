#include "TOOLPROJ/Export/Stream/Stream.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <utility>

namespace {
constexpr int32_t kMostColours = 256;

// The filter has the table already, so a colour that isn't in it becomes the nearest one.
int32_t FindColourIndex(const DrawingStream& stream, RGBColor color) {
    const auto distance = [color](RGBColor other) {
        const int red = std::abs(other.red - color.red), green = std::abs(other.green - color.green),
                  blue = std::abs(other.blue - color.blue);
        return std::pair(std::max({red, green, blue}), red + green + blue);
    };
    return int32_t(std::ranges::min_element(stream.colourList, {}, distance) - stream.colourList.begin());
}

bool BuildColourList(DrawingStream& stream) {
    int32_t count = 0;
    const OwnedBlock<ColorSpec> block(host->GetDocumentColorList(&count));
    const ColorSpec* const colors = block;
    for (int32_t i = 0; colors && i < std::min(count, kMostColours); ++i)
        if (colors[i].model != kModelSpot) host->ColorToRGB(&colors[i], &stream.colourList.emplace_back());
    return !stream.colourList.empty();
}
} // namespace

int16_t ColourSelectionMode(const DrawingStream& stream) {
    const bool isPlain = stream.colourMode == kIndexedColours || stream.colourMode == kDirectColours;
    return isPlain ? stream.colourMode : kDirectColoursWithCmyk;
}

bool WriteColourTable(DrawingStream& stream) {
    if (stream.colourMode == kDirectColoursWithCmyk) return true;
    if (stream.colourMode != kIndexedColours)
        stream.colourList = {kWhiteRgb, {0, 0, 0}};
    else if (!BuildColourList(stream))
        return false;
    std::vector<int32_t> table;
    for (const auto [red, green, blue] : stream.colourList)
        table.insert(table.end(), {red >> 8, green >> 8, blue >> 8});
    stream.Send<Element::CColourTable>(0, int16_t(stream.colourList.size()), table.data());
    return true;
}

StreamColour ToStreamColour(const DrawingStream& stream, RGBColor color) {
    const int32_t red = color.red >> 8, green = color.green >> 8, blue = color.blue >> 8;
    if (stream.colourMode == kIndexedColours) return {{FindColourIndex(stream, color)}, 2};
    if (stream.colourMode == kDirectColours) return {{red, green, blue}, 3};
    return {{kRgbModel, 100, 0, 0, 0, red, green, blue}, 8};
}

StreamColour ToStreamColour(const DrawingStream& stream, const ColorSpec& color, bool asCmyk) {
    if (asCmyk && ColourSelectionMode(stream) == kDirectColoursWithCmyk) {
        CMYKColor inks;
        host->ColorToCMYK(&color, &inks);
        return {
            {kCmykModel, 100, 0, 0, 0, inks.cyan >> 8, inks.magenta >> 8, inks.yellow >> 8, inks.black >> 8},
            9};
    }
    RGBColor rgb;
    host->ColorToRGB(&color, &rgb);
    return ToStreamColour(stream, rgb);
}

StreamColour ToStreamColour(const DrawingStream& stream, const ColorSpec& color) {
    return ToStreamColour(stream, color, host->GetColorModel(&color) == kColorModelCMYK);
}
