#include "TOOLPROJ/HTML/Filter/TextStyles.h"

#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Filter/TextLines.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <span>

namespace {
struct Property {
    Keyword name;
    std::string TextStyleRecord::*value;
    bool isInherited = true;
};
using Style = TextStyleRecord;
constexpr Property kSpacingProperties[] = {
    {"line-height", &Style::lineHeight},        {"text-indent", &Style::textIndent},
    {"margin-left", &Style::marginLeft, false}, {"margin-right", &Style::marginRight, false},
    {"margin-top", &Style::marginTop, false},   {"margin-bottom", &Style::marginBottom, false}};
constexpr Property kLineProperties[] = {{"text-align", &Style::textAlign},
                                        {"white-space", &Style::whiteSpace}};
constexpr Property kRunProperties[] = {{"font-size", &Style::size},
                                       {"font-weight", &Style::weight},
                                       {"font-style", &Style::style},
                                       {"letter-spacing", &Style::letterSpacing},
                                       {"word-spacing", &Style::wordSpacing},
                                       {"font-stretch", &Style::stretch},
                                       {"text-decoration", &Style::decoration},
                                       {"color", &Style::color},
                                       {"text-shadow", &Style::shadow},
                                       {"background", &Style::background},
                                       {"border", &Style::border, false},
                                       {"vertical-align", &Style::verticalAlign},
                                       {"font-family", &Style::font}};

void AddDifferences(std::span<const Property> properties, const Style& base, const Style& style,
                    HtmlAttributes& differences) {
    for (const auto& [name, value, isInherited] : properties)
        if (!(style.*value).empty() && style.*value != (isInherited ? base : kDefaultTextStyle).*value)
            differences.push_back({name, style.*value});
}

std::string RgbText(const ColorSpec& color) {
    return ColorText(PackColor(color, kPackedRgb));
}

// Empty unless it is a plain colour.
std::string FillText(AttributeRef fill) {
    return host->GetFillKind(fill) == kFillColor
               ? RgbText(*static_cast<ColorSpec*>(host->GetFillRecord(fill)))
               : "";
}

std::string BorderText(int32_t width, const std::string& color) {
    return PixelsText(width) + " solid " + color;
}

const char* StretchText(Fixed scaleH, Fixed scaleV) {
    constexpr struct {
        int64_t mostPercent;
        const char* text;
    } kStretches[] = {{34, "ultra-condensed"}, {54, "extra-condensed"}, {74, "condensed"},
                      {94, "semi-condensed"},  {105, "normal"},         {135, "semi-expanded"},
                      {185, "expanded"},       {285, "extra-expanded"}};
    const int64_t percent = scaleH && scaleV ? 100 * int64_t(scaleH) / scaleV : 100;
    for (const auto& [mostPercent, text] : kStretches)
        if (percent <= mostPercent) return text;
    return "ultra-expanded";
}

// Of equally frequent ones the first.
template <class Value> Value MostFrequent(const std::vector<Value>& values) {
    Value best = values[0];
    ptrdiff_t most = 0;
    std::vector<Value> seen;
    for (const Value value : values) {
        if (std::ranges::count(seen, value)) continue;
        seen.push_back(value);
        if (const ptrdiff_t count = std::ranges::count(values, value); count > most) {
            most = count;
            best = value;
        }
    }
    return best;
}

// 0 for a text without runs.
Fixed DominantRunSize(const TextLineLayout& line) {
    std::vector<Fixed> sizes;
    for (int16_t i = 0; line.runs && i < line.runs->runCount; ++i) {
        const TextStyle& style = line.styles[line.runs->runs[i].style];
        if (style.useCount != 0) sizes.push_back(ShownSize(style));
    }
    return sizes.empty() ? 0 : MostFrequent(sizes);
}
} // namespace

// To the nearest: lines that are each a little too low would soon stand far from their places.
int32_t InPixels(Fixed length) {
    return int32_t(
        std::lround(host->ConvertFixedToDouble(length) * host->ConvertFixedToDouble(OutputScale())));
}

std::string PixelsText(int32_t pixels) {
    return std::to_string(pixels) + "px";
}

std::string LengthText(Fixed length) {
    const double pixels = host->ConvertFixedToDouble(length) * host->ConvertFixedToDouble(OutputScale());
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", pixels);
    std::string_view digits(text);
    digits = digits.substr(0, digits.find_last_not_of('0') + 1);
    if (digits.ends_with('.')) digits.remove_suffix(1);
    return std::string(digits == "-0" ? "0" : digits) + "px";
}

Fixed ShownSize(const TextStyle& style) {
    const bool isScaled = style.scaleV && style.scaleVDenominator;
    const double scale = isScaled ? double(style.scaleV) / style.scaleVDenominator : 1;
    return host->ConvertDoubleToFixed(host->ConvertFixedToDouble(style.Size()) * scale);
}

const char* AlignmentText(int16_t alignment) {
    return alignment == kAlignCenter  ? "center"
           : alignment == kAlignRight ? "right"
           : alignment == kAlignFull  ? "justify"
                                      : "left";
}

void ComputeRunStyle(const DrawnRun& run, Style& style) {
    const TextRunLayout& layout = run.layout;
    style.font = run.fontFamily;
    const uint8_t face = Settings().textFace;
    style.size =
        LengthText(host->MultiplyFixed(layout.style->Size(), layout.scaleV ? layout.scaleV : kFixedOne));
    style.weight = face & kFaceBold ? "bold" : "normal";
    style.style = face & kFaceItalic ? "italic" : "normal";
    constexpr uint8_t kBothLines = kFaceUnderline | kFaceStrikeout;
    style.decoration = (face & kBothLines) == kBothLines ? "underline line-through"
                       : face & kFaceUnderline           ? "underline"
                       : face & kFaceStrikeout           ? "line-through"
                                                         : "none";
    style.shadow = face & kFaceShadow ? "1px 1px #999999" : "none"; // a colour alone is no shadow
    style.color = RgbText(Settings().fill.color);
    // A browser that fills the lines itself finds its own spaces.
    const bool isFilledByBrowser = style.textAlign == "justify" && style.whiteSpace != "nowrap";
    const auto spacing = [&](Fixed space) {
        return space && !isFilledByBrowser ? LengthText(space) : "normal";
    };
    style.letterSpacing = spacing(hostGlobals->characterSpacing);
    style.wordSpacing = spacing(layout.wordSpacing);
    style.stretch = StretchText(layout.scaleH, layout.scaleV);
    style.verticalAlign = layout.baselineShift > 0 ? "sub" : layout.baselineShift < 0 ? "super" : "baseline";
    const auto [background, frame] = HighlightsOf(*layout.style);
    if (background.kind == kFillColor) style.background = RgbText(background.color);
    style.border = frame.kind == kFillColor ? BorderText(1, RgbText(frame.color)) : "none";
}

// Browsers put letters a pixel too high in lines that lack a part of one. So lines are whole pixels high,
// unless the last one would stand more than a pixel too low for it. The host leaves the space before out of
// the height.
static std::string LineHeightText(const DrawnRun& run) {
    const Fixed height = run.line.height;
    const int32_t whole = InPixels(height);
    const double pixels = host->ConvertFixedToDouble(height) * host->ConvertFixedToDouble(OutputScale());
    return std::abs(whole - pixels) * run.layout.lastLine < 1 ? PixelsText(whole) : LengthText(height);
}

void ComputeParagraphStyle(const DrawnRun& run, Fixed spaceAbove, Style& style) {
    const TextRunLayout& layout = run.layout;
    const ParagraphFormat* paragraph = run.Paragraph();
    style.marginLeft = LengthText(layout.leftIndent);
    style.marginRight = LengthText(layout.rightIndent);
    style.textIndent = LengthText(layout.firstIndent - layout.leftIndent);
    // A text begins without it, and browsers take the larger one of two spaces instead of their sum.
    const Fixed spaceBefore = paragraph && run.line.line > 0 ? paragraph->spaceBefore : 0;
    style.marginTop = LengthText(spaceBefore ? spaceBefore + spaceAbove : 0);
    style.marginBottom = LengthText(paragraph ? paragraph->spaceAfter : 0);
    style.lineHeight = LineHeightText(run);
    style.textAlign = AlignmentText(run.line.alignment);
    style.whiteSpace = paragraph && IsBrokenByBrowser(*paragraph) ? "normal" : "nowrap";
}

void ComputeObjectStyle(const TextLineLayout& line, Style& style) {
    if (const Fixed size = DominantRunSize(line)) style.size = LengthText(size);
    style.whiteSpace = "nowrap";
    const ObjectHeader* header = host->GetObjectHeader(line.object);
    if (header && host->GetLineStyleKind(header->lineStyle) && !FillText(header->pen).empty()) {
        Fixed penWidth = 0, penHeight = 0;
        host->GetLineStylePenSize(header->lineStyle, &penWidth, &penHeight);
        const int32_t width = penWidth > kFixedOne ? InPixels(penWidth) : 1;
        style.border = BorderText(width, FillText(header->pen));
    }
    if (header && !FillText(header->fill).empty()) style.background = FillText(header->fill);
}

std::pair<int16_t, int> DominantAlignment(const TextLineLayout& line) {
    std::vector<int16_t> alignments;
    for (int32_t i = 0; line.paragraphs && i < line.paragraphs->formatCount; ++i)
        if (const ParagraphFormat& format = line.paragraphs->formats[i]; format.useCount != 0)
            alignments.push_back(format.justification == -2 ? kAlignLeft : format.justification);
    if (alignments.empty()) return {line.alignment, 1};
    if (line.paragraphs->formatCount <= 2) return {alignments[0], int(alignments.size())};
    const int16_t dominant = MostFrequent(alignments);
    std::ranges::sort(alignments);
    return {dominant, int(std::unique(alignments.begin(), alignments.end()) - alignments.begin())};
}

int32_t AddedLeading(const DrawnRun& run) {
    const ParagraphFormat* paragraph = run.Paragraph();
    if (!paragraph || (paragraph->fixedLeading <= 0 &&
                       (paragraph->scaledLeading <= 0 || paragraph->scaledLeading == kFixedOne)))
        return 0; // the font's own
    int32_t ascent, descent, leading;
    host->GetViewFontMetrics(&ascent, &descent, &leading);
    return InPixels(run.line.height) - ascent - descent - leading;
}

HtmlAttributes StyleDifference(const Style& base, const Style& style) {
    HtmlAttributes differences;
    AddDifferences(kRunProperties, base, style, differences);
    // Raised and lowered letters would push the lines apart.
    if (style.verticalAlign != base.verticalAlign) differences.push_back({"line-height", "0"});
    return differences;
}

HtmlAttributes ParagraphStyleDifference(const Style& base, const Style& style, bool lineLayout) {
    HtmlAttributes differences;
    if (!lineLayout) AddDifferences(kSpacingProperties, base, style, differences);
    AddDifferences(kLineProperties, base, style, differences);
    AddDifferences(kRunProperties, base, style, differences);
    return differences;
}
