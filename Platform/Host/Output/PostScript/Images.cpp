// Images as PostScript, packed.
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Views/ExportedInks.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/PostScript/Output.h"
#include "Platform/Host/Output/PostScript/Packing.h"
#include "Platform/Host/Output/PostScript/Plates.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {
// The samples of an image as PostScript has them: red, green and blue, or the four inks, or the grey of the
// plate that is printed.
class SampleRows {
public:
    SampleRows(const PSPixelMap& image, const uint8_t* colorTable, const ViewSettings& settings)
        : image(image), colorTable(colorTable), settings(settings) {}

    size_t CountPlanes() const { return IsPlate() ? 1 : HasInks() ? 4 : 3; }

    std::vector<uint8_t> Row(int32_t number) const {
        PSPixelMap row = image;
        row.baseAddr += ptrdiff_t(number) * image.rowBytes;
        row.bounds.bottom = row.bounds.top + 1;
        const int32_t planes = HasInks() ? 4 : 3, width = row.bounds.right - row.bounds.left;
        std::vector<uint8_t> samples(size_t(width) * size_t(planes));
        const PSPixelMap packed{1, row.bounds,    HasInks() ? kCmykMode : kRgbMode, width * planes, planes,
                                1, samples.data()};
        ConvertPixelMap(&row, &packed, colorTable);
        if (HasInks()) // no ink is 255 in the host, and 0 on paper
            for (uint8_t& ink : samples) ink = uint8_t(~ink);
        else if (CountPlanes() != 3)
            samples = InksOf(samples);
        return IsPlate() ? PlateOf(samples) : samples;
    }

private:
    bool IsPlate() const { return settings.outputFlags & kSeparations; }
    bool HasInks() const { return image.imageMode == kCmykMode; }

    static std::vector<uint8_t> InksOf(const std::vector<uint8_t>& colors) {
        std::vector<uint8_t> samples(colors.size() / 3 * 4);
        const uint8_t* from = colors.data();
        for (uint8_t* to = samples.data(); to != samples.data() + samples.size(); to += 4, from += 3) {
            if (from != colors.data() && std::equal(from, from + 3, from - 3)) { // mostly so, and faster
                std::copy_n(to - 4, 4, to);
                continue;
            }
            const auto level = [](uint8_t light) { return uint16_t(light * 257); };
            CMYKColor inks;
            RGBToCMYK({level(from[0]), level(from[1]), level(from[2])}, &inks);
            to[0] = uint8_t(inks.cyan >> 8);
            to[1] = uint8_t(inks.magenta >> 8);
            to[2] = uint8_t(inks.yellow >> 8);
            to[3] = uint8_t(inks.black >> 8);
        }
        return samples;
    }

    std::vector<uint8_t> PlateOf(const std::vector<uint8_t>& inks) const {
        std::vector<uint8_t> plate(inks.size() / 4, 255);
        for (size_t i = 0; i < plate.size() && !IsSpotPlate(settings); i++)
            plate[i] = uint8_t(~inks[i * 4 + InkOfPlate(settings)]);
        return plate;
    }

    const PSPixelMap& image;
    const uint8_t* colorTable;
    const ViewSettings& settings;
};

// A row as PNG files have it, by the method of Paeth: each sample as what it differs by from the one beside
// it, above it or between these, whichever is likeliest. Photographs and shadows pack far better so.
std::vector<uint8_t> Differences(const std::vector<uint8_t>& row, const std::vector<uint8_t>& above,
                                 size_t planes) {
    constexpr uint8_t kPaeth = 4;
    std::vector<uint8_t> differences{kPaeth};
    differences.reserve(row.size() + 1);
    for (size_t i = 0; i < row.size(); i++) {
        const int left = i < planes ? 0 : row[i - planes], up = above[i],
                  corner = i < planes ? 0 : above[i - planes];
        const int toLeft = std::abs(up - corner), toUp = std::abs(left - corner),
                  toCorner = std::abs(left + up - 2 * corner);
        const int likely = toLeft <= toUp && toLeft <= toCorner ? left : toUp <= toCorner ? up : corner;
        differences.push_back(uint8_t(row[i] - likely));
    }
    return differences;
}
} // namespace

bool IsNeutral(const ColorSpec& color) {
    RGBColor rgb;
    ColorToRGB(&color, &rgb);
    const auto is = [&](uint16_t level) {
        return rgb.red == level && rgb.green == level && rgb.blue == level;
    };
    return is(0xffff) || (is(0) && GetColorModel(&color) != kColorModelCMYK);
}

PostScriptOutput::Kind PostScriptOutput::KindOfColors(const PixelRect& place) const {
    bool hasInks = false, hasOthers = false, hasPlaced = false;
    for (const Painted& each : painted)
        if (!IsEmpty(Intersect(each.place, place))) {
            hasInks |= each.hasInks;
            hasOthers |= each.hasOthers;
            hasPlaced |= each.isPlaced;
        }
    if (hasInks && hasOthers) return Kind::kBoth;
    const bool isAlone = !hasInks && !hasOthers && !hasPlaced;
    return hasInks || (isAlone && IsDrawnInInks()) ? Kind::kInks : Kind::kLight;
}

namespace {
void WritePicture(const PSPixelMap& image, int32_t top, int32_t left, const uint8_t* colorTable) {
    PostScriptOutput& output = State<PostScriptOutput>();
    const int32_t height = image.bounds.bottom - image.bounds.top,
                  width = image.bounds.right - image.bounds.left;
    output.NoteColor(image.imageMode == kCmykMode);
    const SampleRows rows(image, colorTable, CurrentView().settings);
    output.Write(Numbers({double(width), double(height)}) + "8 [1 0 0 1 " +
                 Numbers({double(-left), double(-top)}) + "] " + std::to_string(rows.CountPlanes()) +
                 " picture\n");
    PackedBytes packed([&](const std::string& text) { output.Write(text); });
    std::vector<uint8_t> above(size_t(width) * rows.CountPlanes());
    for (int32_t y = 0; y < height; y++) {
        const std::vector<uint8_t> row = rows.Row(y);
        std::vector<uint8_t> differences = Differences(row, above, rows.CountPlanes());
        packed.Add(differences);
        above = row;
    }
    packed.End();
}
} // namespace

// They come opaque: see Views/Exporting.h.
int32_t DrawPostScriptImage(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left,
                            const uint8_t* colorTable, const PSPixelMap*, int16_t) {
    using Kind = PostScriptOutput::Kind;
    const PostScriptOutput& output = State<PostScriptOutput>();
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left;
    if (height < 1 || width < 1 || output.pass != PostScriptOutput::kPrinting) return 0;
    const PixelRect place{top, left, top + height, left + width};
    const Kind kind = ShowsPageBelow() ? output.KindOfColors(PlaceOfWhole(place)) : Kind::kLight;
    const bool isOfInks = kind == Kind::kInks || (kind == Kind::kBoth && ShowsShadow());
    if (isOfInks) WritePicture(ExportedInks(place).Map(), top, left, nullptr);
    const bool isClipped = isOfInks && ShowsShadow() && BeginClipToLight(place, *image);
    if (!isOfInks || isClipped) WritePicture(*image, top, left, colorTable);
    if (isClipped) CurrentView().drawProcs.EndViewClip();
    return 0;
}
