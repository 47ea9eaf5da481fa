#include "TOOLPROJ/PDF/Fonts/Composite.h"

#include "TOOLPROJ/PDF/Fonts/ViewFont.h"

#include <cmath>

namespace {
constexpr int32_t kFullWidth = 1000;

// Shift-JIS codes whose characters follow each other in the collection too.
constexpr struct {
    UINT first, last;
    int32_t firstCid;
} kRanges[] = {{0x20, 0x7E, 1},       {0xA0, 0xDF, 326},     {0x8140, 0x817E, 633},
               {0x829F, 0x82F1, 842}, {0x8340, 0x837E, 925}, {0x8380, 0x8396, 988}};

bool IsVertical() {
    return TextSettings().textFlags & kVerticalText;
}

void SetSubtypes(FontRecord& font, NameId descendantSubtype) {
    font.subtype = "Type0"_name;
    font.descendantSubtype = descendantSubtype;
    font.encoding = IsVertical() ? "90msp-RKSJ-V"_name : "90msp-RKSJ-H"_name;
}

void BuildCidWidths(FontRecord& font, bool isMonospaced) {
    font.missingWidth = font.avgWidth = kFullWidth;
    for (const auto& [first, last, firstCid] : kRanges) {
        if (isMonospaced && first > 0xFF) break;
        int32_t cid = firstCid;
        for (const double width :
             isMonospaced ? std::vector(last - first + 1, 0.5) : MeasureCodes(first, last))
            font.cidWidths.push_back({cid++, int32_t(std::floor(width * kFullWidth + 0.5))});
    }
}

void AppendRange(CPdfArray& array, int32_t first, int32_t last, int32_t width) {
    for (const int32_t value : {first, last, width}) array.AppendInteger(value);
    array.AppendName(kLineBreakName);
}

// How many from the first on follow each other and have its width.
size_t CountEqual(std::span<const CidWidth> widths) {
    size_t count = 1;
    while (count < widths.size() && widths[count].cid == widths[count - 1].cid + 1 &&
           widths[count].width == widths[0].width)
        ++count;
    return count;
}

// Of single widths: a list ends before a gap, and before so many equal ones that a range is shorter.
size_t CountListed(std::span<const CidWidth> widths) {
    constexpr size_t kLongestList = 10, kEqualThatEndList = 4;
    size_t count = 1;
    while (count < std::min(widths.size(), kLongestList) && widths[count].cid == widths[count - 1].cid + 1 &&
           CountEqual(widths.subspan(count)) < kEqualThatEndList)
        ++count;
    return count;
}
} // namespace

void MakeComposite(FontRecord& font, NameId descendantSubtype, bool isMonospaced) {
    SetSubtypes(font, descendantSubtype);
    if (descendantSubtype == "CIDFontType0"_name)
        font.compositeName = font.baseFont + "-" + kPdfNames[font.encoding];
    BuildCidWidths(font, isMonospaced);
}

FontRecord LoadCompositeFallback() {
    FontRecord font;
    SetSubtypes(font, "CIDFontType2"_name);
    font.baseFont = std::string(IsVertical() ? "@" : "") + "\x82\x6C\x82\x72 \x96\xBE\x92\xA9"; // MS Mincho
    font.ascent = 859;
    font.descent = -137;
    font.capHeight = 683;
    font.xHeight = 452;
    font.avgWidth = 996;
    font.maxWidth = font.missingWidth = kFullWidth;
    font.fontBBox = {0, -137, 996, 859};
    font.stemV = 88;
    font.stemH = 68;
    font.flags = kFixedPitch | kSerif | kSymbolic;
    return font;
}

std::unique_ptr<CPdfArray> BuildCidWidthArray(std::span<const CidWidth> widths, int32_t defaultWidth) {
    auto array = std::make_unique<CPdfArray>();
    array->AppendName(kLineBreakName);
    if (widths.empty())
        for (const auto& [first, last] : {std::pair{1, 95}, {327, 389}})
            AppendRange(*array, first, last, defaultWidth / 2);
    while (!widths.empty()) {
        const auto [cid, width] = widths.front();
        size_t count = CountEqual(widths);
        if (count == 1) {
            count = CountListed(widths);
            auto list = std::make_unique<CPdfArray>();
            for (const CidWidth& each : widths.first(count)) list->AppendInteger(each.width);
            array->AppendInteger(cid);
            array->Append(std::move(list));
            array->AppendName(kLineBreakName);
        } else if (width != defaultWidth) {
            AppendRange(*array, cid, cid + int32_t(count) - 1, width);
        }
        widths = widths.subspan(count);
    }
    return array;
}
