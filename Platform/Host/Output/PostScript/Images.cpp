// Images as PostScript, packed.
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/PostScript/Output.h"
#include "Platform/Host/Output/PostScript/Plates.h"

#include <algorithm>
#include <cmath>
#include <libdeflate.h>
#include <memory>
#include <new>

namespace {
// The samples of an image as PostScript has them: red, green and blue, or the four inks, or the grey of the
// plate that is printed.
class SampleRows {
public:
    SampleRows(const PSPixelMap& image, const uint8_t* colorTable, const ViewSettings& settings,
               bool becomesInks)
        : image(image), colorTable(colorTable), settings(settings), becomesInks(becomesInks) {}

    size_t CountPlanes() const { return IsPlate() ? 1 : HasInks() || becomesInks ? 4 : 3; }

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
    const bool becomesInks; // although it is of red, green and blue
};

std::vector<uint8_t> Pack(const std::vector<uint8_t>& samples) {
    constexpr int kFastest = 1;
    const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
        libdeflate_alloc_compressor(kFastest), libdeflate_free_compressor);
    if (!compressor) throw std::bad_alloc();
    std::vector<uint8_t> packed(libdeflate_zlib_compress_bound(compressor.get(), samples.size()));
    packed.resize(libdeflate_zlib_compress(compressor.get(), samples.data(), samples.size(), packed.data(),
                                           packed.size()));
    return packed;
}

// Four bytes in five letters, and fewer at the end.
std::string Ascii85(const std::vector<uint8_t>& bytes) {
    constexpr size_t kLettersInLine = 75;
    std::string text;
    text.reserve(bytes.size() * 13 / 10 + 16);
    size_t lineStart = 0;
    for (size_t i = 0; i < bytes.size(); i += 4) {
        const size_t count = std::min<size_t>(bytes.size() - i, 4);
        uint32_t number = 0;
        for (size_t j = 0; j < 4; j++) number = number << 8 | (j < count ? bytes[i + j] : 0);
        char letters[5];
        for (size_t j = 5; j-- > 0; number /= 85) letters[j] = char('!' + number % 85);
        if (text.size() == lineStart && letters[0] == '%') text += ' '; // or it might look like a comment
        text.append(letters, count + 1);
        if (text.size() - lineStart < kLettersInLine) continue;
        text += '\n';
        lineStart = text.size();
    }
    return text + "~>\n";
}

bool IsColored(const ViewInk& ink) {
    return ink.visible && ink.kind == kFillColor && !IsNeutral(ink.color);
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

bool PostScriptOutput::LiesOnInks(const PixelRect& place) const {
    bool hasInks = false, hasOthers = false;
    for (const Painted& each : painted)
        if (!IsEmpty(Intersect(each.place, place))) {
            hasInks |= each.hasInks;
            hasOthers |= each.hasOthers;
        }
    if (hasInks || hasOthers) return !hasOthers;
    const ViewSettings& settings = CurrentView().settings; // the object alone shows
    const ViewInk& ink = IsColored(settings.fill) ? settings.fill : settings.pen;
    return IsColored(ink) && GetColorModel(&ink.color) == kColorModelCMYK;
}

// They come opaque: see Views/Exporting.h.
int32_t DrawPostScriptImage(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left,
                            const uint8_t* colorTable, const PSPixelMap*, int16_t) {
    PostScriptOutput& output = State<PostScriptOutput>();
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left;
    if (height < 1 || width < 1 || output.pass != PostScriptOutput::kPrinting) return 0;
    const bool becomesInks = ShowsPageBelow() && output.LiesOnInks({top, left, top + height, left + width});
    output.NoteColor(becomesInks || image->imageMode == kCmykMode);
    const SampleRows rows(*image, colorTable, CurrentView().settings, becomesInks);
    std::vector<uint8_t> samples;
    samples.reserve(size_t(width) * size_t(height) * rows.CountPlanes());
    for (int32_t y = 0; y < height; y++) {
        const std::vector<uint8_t> row = rows.Row(y);
        samples.insert(samples.end(), row.begin(), row.end());
    }
    output.Write(Numbers({double(width), double(height)}) + "8 [1 0 0 1 " +
                 Numbers({double(-left), double(-top)}) + "] " + std::to_string(rows.CountPlanes()) +
                 " picture\n" + Ascii85(Pack(samples)));
    return 0;
}
