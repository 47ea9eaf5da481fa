#include "TOOLPROJ/HTML/Filter/TextBlock.h"

#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Filter/TextLines.h"
#include "TOOLPROJ/HTML/Fonts/FontName.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {
uint16_t TextCellFlags(int16_t alignment) {
    return kTextCell | (alignment == kAlignCenter  ? 0
                        : alignment == kAlignRight ? kRightAlignedCell
                                                   : kLeftAlignedCell);
}

// Where letters of several sizes stand, each line is as high as its largest ones. A browser makes it no lower
// than the paragraph's own letters would have it.
void FitLinesToLetters(const DrawnRun& run, TextStyleRecord& style) {
    const ParagraphFormat* paragraph = run.Paragraph();
    const LetterSizes sizes = FindLetterSizes(run.line);
    if (sizes.least == sizes.most || !paragraph || paragraph->fixedLeading > 0) return;
    style.size = LengthText(sizes.least);
    char ratio[16]; // each run multiplies its own size by it
    std::snprintf(ratio, sizeof ratio, "%.3f", double(run.line.height) / sizes.mostOnLine);
    style.lineHeight = ratio;
}

void LowerLetters(CHtmlElement& element, int32_t pixels) {
    if (pixels == 0) return;
    element.AddStyle("position", "relative");
    element.AddStyleInt("top", pixels);
}

TextStyleRecord StyleOfText(const DrawnRun& first) {
    TextStyleRecord run = kDefaultTextStyle, style = kDefaultTextStyle;
    ComputeRunStyle(first, run);
    for (const auto value : {&TextStyleRecord::font, &TextStyleRecord::size, &TextStyleRecord::color,
                             &TextStyleRecord::stretch, &TextStyleRecord::shadow})
        style.*value = run.*value;
    ComputeObjectStyle(first.line, style);
    return style;
}
} // namespace

TextBlock::TextBlock(PageSheet& sheet, const Site& site, const LinkAreas& links, const DrawnRun& first)
    : sheet(sheet), site(site), links(links), style(StyleOfText(first)),
      linesWithTabs(FindLinesWithTabs(first.line.object)),
      isLineByLine(IsLineByLine(first.line.object, sheet.isTable)) {
    if (!isLineByLine || !sheet.isTable) OpenElement(first);
}

// A browser's letters may run wider than the host's. Where a box has no room for them they go on to its
// right, which moves lines that are centred or end at the right. The box covers no link for that, and doesn't
// reach out of the page, which could be scrolled aside then.
void TextBlock::Widen(TableCellRecord& place, int16_t alignment, int32_t pixels) const {
    if (alignment != kAlignCenter && alignment != kAlignRight) return;
    const bool isCentered = alignment == kAlignCenter;
    const int32_t right = place.x + place.width;
    if (isCentered) pixels = std::clamp((GetPageBox(true).right >> 16) - right, 0, pixels / 2);
    for (const LinkArea& link : links) {
        const auto end = [](Fixed side) { return int32_t((int64_t(side) + kFixedOne - 1) >> 16); };
        const PixelRect area{link.bounds.top >> 16, link.bounds.left >> 16, end(link.bounds.bottom),
                             end(link.bounds.right)};
        if (area.top >= place.y + place.height || area.bottom <= place.y) continue;
        if (area.right <= place.x) pixels = std::min(pixels, place.x - area.right);
        if (isCentered && area.left >= right) pixels = std::min(pixels, area.left - right);
    }
    place.x -= pixels;
    place.width += isCentered ? 2 * pixels : pixels;
}

void TextBlock::OpenElement(const DrawnRun& first) {
    const TextLineLayout& line = first.line;
    const auto [alignment, alignmentCount] = DominantAlignment(line);
    const bool isUniform = alignmentCount == 1 && !HasLinesToBreak(line.paragraphs);
    const PixelRect bounds = ObjectPixelBounds(line.object);
    TableCellRecord place{bounds.left, bounds.top, bounds.right - bounds.left, bounds.bottom - bounds.top};
    place.flags = TextCellFlags(alignment) | kWholeTextCell;
    if (style.border != "none") place.border = std::stoi(style.border);
    const bool showsItsSize = style.background != "none" || place.border > 0;
    if (!isUniform || showsItsSize) place.flags |= kFixedCell;
    if (isUniform && !showsItsSize && !sheet.isTable) Widen(place, alignment, place.width / 16 * 2);
    element = &sheet.OpenBlock(place, "ZvObject");
    left = place.x + place.border;
    top = place.y + place.border;

    FixedRect frame{};
    host->GetObjectLocalBounds(line.object, &frame);
    const int32_t padding = InPixels(line.firstBaseline) - InPixels(first.layout.firstAscent) -
                            InPixels(frame.top) - (line.frame ? InPixels(line.frame->top) : 0);
    if (padding > 1) element->AddStyleInt("padding-top", padding);
    element->AddStyles(ParagraphStyleDifference(kDefaultTextStyle, style, isLineByLine));
    // The cell's own alignment would reach the paragraphs that say none.
    if (sheet.isTable && alignmentCount > 1 && alignment != kAlignLeft)
        element->AddStyle("text-align", "left");
    if (!isLineByLine && (place.border > 0 || line.frame)) OpenInnerFrame(place, line);
}

// Where the lines lie within the block: half of its border covers their frame, which may have insets.
void TextBlock::OpenInnerFrame(const TableCellRecord& place, const TextLineLayout& line) {
    FixedRect frame{};
    host->GetObjectPlacedBounds(line.object, &frame);
    const TextFrameRecord insets = line.frame ? *line.frame : TextFrameRecord{};
    const auto points = [&](int32_t pixels) { return host->DivideFixed(pixels * kFixedOne, OutputScale()); };
    const struct {
        Keyword margin, padding;
        Fixed distance;
    } sides[] = {
        {"margin-left", "padding-left", frame.left + insets.left - points(place.x + place.border)},
        {"margin-top", "padding-top", frame.top + insets.top - points(place.y + place.border)},
        {"margin-right", "padding-right",
         points(place.x + place.width - place.border) - frame.right + insets.right},
        {"margin-bottom", "padding-bottom",
         points(place.y + place.height - place.border) - frame.bottom + insets.bottom},
    };
    innerFrame = &element->OpenElement("div", kElementOpen, kOnNewLine);
    for (const auto& [margin, padding, distance] : sides)
        if (distance) innerFrame->AddStyle(distance < 0 ? margin : padding, LengthText(distance));
}

void TextBlock::LetClicksThrough() {
    letsClicksThrough = true;
    element->AddStyle("pointer-events", "none");
}

void TextBlock::Write(const DrawnRun& run) {
    if (std::exchange(beginsParagraph, run.Control() == kEndsParagraph))
        dropCapCharacters = CountDropCapCharacters(run);
    const bool beginsLine = std::exchange(latestLine, run.line.line) != run.line.line;
    if (beginsLine && !isLineByLine && !sheet.isTable && IsPushedAside(run, !stretch)) GoOnLineByLine();

    constexpr Fixed kGap = kFixedOne / 2;
    if (stretch && HasTabs(run) && std::abs(Settings().textPen.h - stretch->End()) > kGap) {
        if (!sheet.isTable) stretch->WriteTab();
        EndStretch();
    }
    const bool isFirst = !stretch;
    if (isFirst && run.Control() != '\t') BeginStretch(run);

    // Where the browser breaks the lines, it may have room for the whole word.
    if (run.line.flags & kLineIsHyphenated && run.EndsLine() && !run.EndsText() && !isLineByLine)
        return stretch->element.AddText("&shy;");
    if (!run.Control()) {
        stretch->WriteRun(run);
        if (sheet.isTable && HasTabs(run)) {
            TableCellRecord& cell = sheet.tableCells.back();
            cell.width = std::max(InPixels(stretch->End()) - cell.x, 1);
        }
    } else if (run.Control() == kEndsParagraph && isFirst) {
        stretch->element.AddText("&nbsp;");
    }

    if (dropCapCharacters > 0) {
        dropCapCharacters -= int32_t(run.characters.size());
        if (dropCapCharacters <= 0) EndStretch();
    }
    if (const ParagraphFormat* paragraph = run.Paragraph(); paragraph && run.Control() == kEndsParagraph)
        spaceAbove = paragraph->spaceAfter;
    if (run.EndsLine()) EndLine(run);
}

void TextBlock::EndLine(const DrawnRun& run) {
    if (!stretch) return;
    // Who copies text from the page gets no line ends for elements that have places of their own.
    if (isLineByLine && !sheet.isTable) stretch->element.OpenElement("br", kElementEmpty, kInLine);
    const ParagraphFormat* paragraph = run.Paragraph();
    if (isLineByLine || run.EndsText() || run.Control() == kEndsParagraph)
        EndStretch();
    else if (paragraph && IsBrokenByBrowser(*paragraph) && run.Control() != kEndsLine)
        stretch->element.AddLineEnd();
    else
        stretch->WriteLineBreak();
}

void TextBlock::GoOnLineByLine() {
    // The latest line was a full one, which browsers can't know.
    if (stretch && stretch->style.textAlign == "justify")
        stretch->element.AddStyle("text-align-last", "justify");
    EndStretch();
    isLineByLine = true;
}

void TextBlock::BeginStretch(const DrawnRun& run) {
    CHtmlElement& opened = isLineByLine ? OpenLine(run) : OpenParagraph(run);
    const TextStyleRecord wanted = StretchStyle(run);
    const HtmlAttributes difference =
        ParagraphStyleDifference(element ? style : kDefaultTextStyle, wanted, isLineByLine);
    opened.AddStyles(difference);
    if (!difference.empty()) opened.AddLineEnd();
    stretch.emplace(opened, site, wanted, letsClicksThrough);
}

TextStyleRecord TextBlock::StretchStyle(const DrawnRun& run) const {
    TextStyleRecord result = style;
    ComputeParagraphStyle(run, spaceAbove, result);
    if (isLineByLine) result.whiteSpace = "nowrap";
    ComputeRunStyle(run, result);
    if (!isLineByLine) FitLinesToLetters(run, result);
    if (HasTabs(run)) result.textAlign = "left";
    // What a later run couldn't take back is left to the first run's own element.
    result.background = style.background;
    for (const auto value :
         {&TextStyleRecord::decoration, &TextStyleRecord::verticalAlign, &TextStyleRecord::border})
        result.*value = kDefaultTextStyle.*value;
    return result;
}

CHtmlElement& TextBlock::OpenParagraph(const DrawnRun& run) {
    CHtmlElement& paragraph = sheet.element.OpenElement("div", kElementOpen, kOnNewLine);
    if (!sheet.isTable) paragraph.AddAttribute("class", "ZvParagraph");
    LowerLetters(paragraph, AddedLeading(run) / 2 + RaisedByBrowser(false));
    return paragraph;
}

CHtmlElement& TextBlock::OpenLine(const DrawnRun& run) {
    const FixedRect& bounds = run.line.bounds;
    const ZVFixedPoint pen = Settings().textPen;
    const int16_t alignment = HasTabs(run) ? kAlignLeft : run.line.alignment;
    TableCellRecord place{InPixels(pen.h), InPixels(bounds.top),
                          std::max(InPixels(bounds.right) - InPixels(pen.h), 1),
                          InPixels(bounds.bottom) - InPixels(bounds.top)};
    place.flags = TextCellFlags(alignment) | kLineCell;
    if (dropCapCharacters > 0) {
        int32_t ascent, descent, leading;
        host->GetViewFontMetrics(&ascent, &descent, &leading);
        if (!sheet.isTable) place.y = InPixels(pen.v) - ascent;
        place.width = InPixels(run.Width());
        place.height = InPixels(run.layout.dropCapHeight);
    } else if (!sheet.isTable) {
        Widen(place, alignment, place.width / 4);
        place.y += AddedLeading(run);
    }
    if (!sheet.isTable) place.y += RaisedByBrowser(true);
    place.x -= left;
    place.y -= top;
    CHtmlElement& block = sheet.OpenBlock(place, nullptr);
    if (sheet.isTable) {
        block.AddStyleInt("line-height", place.height); // or it would push its row apart
        LowerLetters(block, RaisedByBrowser(false));
    }
    return block;
}

void TextBlock::EndStretch() {
    if (!stretch) return;
    stretch->Close(isLineByLine && !sheet.isTable);
    stretch.reset();
}

void TextBlock::Close() {
    EndStretch();
    if (innerFrame) innerFrame->CloseElement(kOnNewLine);
    if (element) element->CloseElement(!sheet.isTable);
}
