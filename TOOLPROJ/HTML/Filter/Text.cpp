#include "TOOLPROJ/HTML/Filter/Text.h"

#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Fonts/FontName.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {
constexpr char kEndsParagraph = '\r', kEndsLine = 3;

void AddStyles(CHtmlElement& element, const HtmlAttributes& properties) {
    for (const auto& [name, value] : properties) element.AddStyle(name, value);
}

uint16_t TextCellFlags(int16_t alignment) {
    return kTextCell | (alignment == kAlignCenter  ? 0
                        : alignment == kAlignRight ? kRightAlignedCell
                                                   : kLeftAlignedCell);
}

// A browser's letters may run wider than the host's, and must not break the line for that.
void Widen(TableCellRecord& place, int16_t alignment, int32_t half, int32_t whole) {
    place.x -= alignment == kAlignRight ? whole : alignment == kAlignCenter ? half : 0;
    place.width += whole;
}

std::set<int32_t> FindLinesWithTabs(ObjectRef object) {
    std::set<int32_t> lines;
    const ObjectLock<> lock(object);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(object, &info) || !info.lineStarts) return lines;
    for (int32_t i = 0, number = 0; i < info.length; ++i) {
        while (number + 1 < info.lineCount && info.lineStarts[number + 1] <= i) ++number;
        if (info.characters[i] == '\t') lines.insert(number);
    }
    return lines;
}

bool HasLinesToBreak(const ParagraphTable* paragraphs) {
    for (int32_t i = 0; paragraphs && i < paragraphs->formatCount; ++i)
        if (paragraphs->formats[i].useCount && IsBrokenByBrowser(paragraphs->formats[i])) return true;
    return false;
}

// Whether a browser that breaks the lines itself would have more on this one, which ends so many pixels
// before its column does.
bool HasRoomForMore(const TextRunLayout& run, const TextLineLayout& line, int32_t behind) {
    const ObjectLock<> lock(line.object);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(line.object, &info) || line.line + 1 >= info.lineCount) return false;
    const std::string_view text(info.characters, size_t(info.length));
    const auto next = size_t(info.lineStarts[line.line + 1]);
    if (text[next - 1] == kEndsParagraph || text[next - 1] == kEndsLine) return false;
    const std::string_view word = text.substr(next, text.find_first_of(" \t\r", next) - next);
    return line.alignment == kAlignFull ||
           InPixels(host->MeasureTextRun(word.data(), int32_t(word.size()), &run)) < behind;
}

// Whether a line stands elsewhere than its paragraph's format says: a shape or a picture has pushed it.
bool IsPushedAside(const TextRunLayout& run, const TextLineLayout& line, bool isFirst) {
    constexpr int32_t kTolerance = 2;
    FixedRect frame{};
    host->GetObjectLocalBounds(line.object, &frame);
    const int32_t before = InPixels(line.bounds.left) - InPixels(frame.left) -
                           InPixels(line.frame ? line.frame->left : 0) -
                           InPixels(isFirst ? run.firstIndent : run.leftIndent);
    const int32_t behind = InPixels(frame.right) - InPixels(line.frame ? line.frame->right : 0) -
                           InPixels(run.rightIndent) - InPixels(line.bounds.right);
    const ParagraphFormat* paragraph = ParagraphOf(run, line);
    if (paragraph && IsBrokenByBrowser(*paragraph) && behind > kTolerance &&
        HasRoomForMore(run, line, behind))
        return true;
    return std::abs(line.alignment == kAlignCenter  ? (before - behind) / 2
                    : line.alignment == kAlignRight ? behind
                                                    : before) > kTolerance;
}
} // namespace

void TextElements::DrawTextRun(std::string_view characters, const TextRunLayout& run,
                               const TextLineLayout& line, const std::string& link) {
    if (characters.empty()) return;
    if (!inTextObject) BeginTextObject(run, line);
    const bool beginsLine = std::exchange(latestLine, line.line) != line.line;
    if (beginsLine && !lineLayout && !sheet.isTable && IsPushedAside(run, line, !inParagraph))
        GoOnLineByLine();
    if (inDropCap && dropCapCharacters <= 0) EndParagraph();
    const char control = line.flags & kRunIsControl ? characters.back() : 0;
    constexpr Fixed kGap = kFixedOne / 2;
    if (inParagraph && linesWithTabs.contains(line.line) && std::abs(Settings().textPen.h - runEnd) > kGap)
        EndParagraph();
    const bool wasInParagraph = inParagraph;
    if (!inParagraph && control != '\t') BeginParagraph(characters, run, line);
    dropCapCharacters = std::max(dropCapCharacters - int32_t(characters.size()), 0);

    // Where the browser breaks the lines, it may have room for the whole word.
    const bool goesOn = line.flags & kLineIsHyphenated && line.flags & kRunEndsLine && !lineLayout &&
                        line.line != run.lastLine;
    if (goesOn)
        sheet.element.AddText("&shy;");
    else if (!(line.flags & kRunIsControl))
        WriteRun(characters, run, line, link);
    else if (control == kEndsParagraph && !wasInParagraph)
        sheet.element.AddText("&nbsp;");

    if (!(line.flags & kRunEndsLine) || goesOn) return;
    if (line.line == run.lastLine)
        EndTextObject();
    else if (control == kEndsParagraph)
        EndParagraph();
    else if (const ParagraphFormat* paragraph = ParagraphOf(run, line);
             paragraph && IsBrokenByBrowser(*paragraph) && control != kEndsLine && !lineLayout)
        sheet.element.AddLineEnd();
    else
        LineBreak();
}

TextStyleRecord TextElements::RunStyleIn(TextStyleRecord around, const TextRunLayout& run) {
    const auto [family, isNew] = fontFamilies.try_emplace(Settings().font);
    if (isNew) family->second = EncodePageText(FontFamilyText());
    around.font = family->second;
    ComputeRunStyle(run, around);
    return around;
}

void TextElements::BeginTextObject(const TextRunLayout& run, const TextLineLayout& line) {
    const TextStyleRecord first = RunStyleIn(kDefaultTextStyle, run);
    baseStyle = kDefaultTextStyle;
    for (const auto value : {&TextStyleRecord::font, &TextStyleRecord::size, &TextStyleRecord::color,
                             &TextStyleRecord::stretch, &TextStyleRecord::shadow})
        baseStyle.*value = first.*value;
    ComputeObjectStyle(line, baseStyle);
    lineLayout = LineLayoutTest(run, line);
    inTextObject = true;
    blockLeft = blockTop = 0;
    latestLine = -1;
    if (lineLayout && sheet.isTable) return; // its lines are the cells

    const auto [alignment, alignmentCount] = DominantAlignment(line);
    const bool isUniform = alignmentCount == 1 && !HasLinesToBreak(line.paragraphs);
    const PixelRect bounds = ObjectPixelBounds(line.object);
    TableCellRecord place{bounds.left, bounds.top, bounds.right - bounds.left, bounds.bottom - bounds.top};
    place.flags = TextCellFlags(alignment) | kWholeTextCell;
    if (baseStyle.border != "none") place.border = std::stoi(baseStyle.border);
    const bool showsItsSize = baseStyle.background != "none" || place.border > 0;
    if (!isUniform || showsItsSize) place.flags |= kFixedCell;
    if (isUniform && !showsItsSize && !sheet.isTable)
        Widen(place, alignment, place.width / 16, place.width / 16 * 2);
    CHtmlElement& block = sheet.OpenBlock(place, "ZvObject");
    blockLeft = place.x + place.border;
    blockTop = place.y + place.border;

    FixedRect frame{};
    host->GetObjectLocalBounds(line.object, &frame);
    const int32_t padding = InPixels(line.firstBaseline) - InPixels(run.firstAscent) - InPixels(frame.top) -
                            (line.frame ? InPixels(line.frame->top) : 0);
    if (padding > 1) block.AddStyleInt("padding-top", padding);
    AddStyles(block, ParagraphStyleDifference(kDefaultTextStyle, baseStyle, lineLayout));
    // The cell's own alignment would reach the paragraphs that say none.
    if (sheet.isTable && alignmentCount > 1 && alignment != kAlignLeft) block.AddStyle("text-align", "left");
    if (!lineLayout && (place.border > 0 || line.frame)) OpenInnerFrame(place, line);
}

// Where the lines lie within the block: half of its border covers their frame, which may have insets.
void TextElements::OpenInnerFrame(const TableCellRecord& block, const TextLineLayout& line) {
    FixedRect frame{};
    host->GetObjectPlacedBounds(line.object, &frame);
    const TextFrameRecord insets = line.frame ? *line.frame : TextFrameRecord{};
    const auto points = [&](int32_t pixels) { return host->DivideFixed(pixels * kFixedOne, OutputScale()); };
    const struct {
        Keyword margin, padding;
        Fixed distance;
    } sides[] = {
        {"margin-left", "padding-left", frame.left + insets.left - points(block.x + block.border)},
        {"margin-top", "padding-top", frame.top + insets.top - points(block.y + block.border)},
        {"margin-right", "padding-right",
         points(block.x + block.width - block.border) - frame.right + insets.right},
        {"margin-bottom", "padding-bottom",
         points(block.y + block.height - block.border) - frame.bottom + insets.bottom},
    };
    CHtmlElement& inner = sheet.element.OpenElement("div", kElementOpen, kOnNewLine);
    for (const auto& [margin, padding, distance] : sides)
        if (distance) inner.AddStyle(distance < 0 ? margin : padding, LengthText(distance));
    hasInnerFrame = true;
}

void TextElements::GoOnLineByLine() {
    // The latest line was a full one, which browsers can't know.
    if (inParagraph && paragraphStyle.textAlign == "justify")
        paragraphElement->AddStyle("text-align-last", "justify");
    EndParagraph();
    lineLayout = true;
}

bool TextElements::LineLayoutTest(const TextRunLayout& run, const TextLineLayout& line) {
    const ParagraphFormat* paragraph = ParagraphOf(run, line);
    const bool hasDropCap = paragraph && paragraph->dropCaps && paragraph->dropCapCharacters > 0 &&
                            paragraph->dropCapLines > 0 && run.dropCapHeight > 0;
    dropCapCharacters = hasDropCap ? paragraph->dropCapCharacters : 0;
    inDropCap = followsDropCap = false;
    linesWithTabs = FindLinesWithTabs(line.object);
    return hasDropCap || !linesWithTabs.empty();
}

void TextElements::BeginParagraph(std::string_view characters, const TextRunLayout& run,
                                  const TextLineLayout& line) {
    CHtmlElement& block = lineLayout ? BeginLineBlock(characters, run, line)
                                     : sheet.element.OpenElement("div", kElementOpen, kOnNewLine);
    if (!lineLayout && !sheet.isTable) block.AddAttribute("class", "ZvParagraph");
    if (const int32_t lowered = AddedLeading(run, line) / 2; lowered && !lineLayout) {
        block.AddStyle("position", "relative");
        block.AddStyleInt("top", lowered);
    }
    paragraphElement = &block;
    paragraphStyle = baseStyle;
    ComputeParagraphStyle(run, line, paragraphStyle);
    if (lineLayout) paragraphStyle.whiteSpace = "nowrap";
    paragraphStyle = RunStyleIn(paragraphStyle, run);
    if (linesWithTabs.contains(line.line)) paragraphStyle.textAlign = "left";
    // What a later run couldn't take back is left to the first run's own element.
    paragraphStyle.background = baseStyle.background;
    for (const auto value :
         {&TextStyleRecord::decoration, &TextStyleRecord::verticalAlign, &TextStyleRecord::border})
        paragraphStyle.*value = kDefaultTextStyle.*value;
    runStyle = paragraphStyle;

    const TextStyleRecord& around = lineLayout && sheet.isTable ? kDefaultTextStyle : baseStyle;
    const HtmlAttributes difference = ParagraphStyleDifference(around, paragraphStyle, lineLayout);
    AddStyles(block, difference);
    if (!difference.empty()) sheet.element.AddLineEnd();
    inParagraph = true;
}

CHtmlElement& TextElements::BeginLineBlock(std::string_view characters, const TextRunLayout& run,
                                           const TextLineLayout& line) {
    inDropCap = dropCapCharacters > 0;
    const bool hasTabs = linesWithTabs.contains(line.line);
    const int32_t left = InPixels(std::exchange(followsDropCap, inDropCap) || hasTabs ? Settings().textPen.h
                                                                                      : line.bounds.left);
    const int32_t top = InPixels(line.bounds.top);
    TableCellRecord place{left - blockLeft, top - blockTop, std::max(InPixels(line.bounds.right) - left, 1),
                          InPixels(line.bounds.bottom) - top};
    place.flags = TextCellFlags(hasTabs ? int16_t(kAlignLeft) : line.alignment) | kLineCell;
    if (inDropCap) {
        int32_t ascent, descent, leading;
        host->GetViewFontMetrics(&ascent, &descent, &leading);
        if (!sheet.isTable) place.y = InPixels(Settings().textPen.v) - ascent - blockTop;
        place.width = InPixels(host->MeasureTextRun(characters.data(), int32_t(characters.size()), &run));
        place.height = InPixels(run.dropCapHeight);
    } else if (!sheet.isTable && !hasTabs) {
        Widen(place, line.alignment, place.width / 8, place.width / 4);
    }
    if (!inDropCap && !sheet.isTable) place.y += AddedLeading(run, line);
    CHtmlElement& block = sheet.OpenBlock(place, nullptr);
    if (sheet.isTable) block.AddStyleInt("line-height", place.height); // or it would push its row apart
    return block;
}

void TextElements::WriteRun(std::string_view characters, const TextRunLayout& run, const TextLineLayout& line,
                            const std::string& link) {
    TextStyleRecord style = RunStyleIn(paragraphStyle, run);
    style.link = link;
    if (style != runStyle) {
        CloseRunElement();
        runStyle = style;
        OpenRunElement();
    }
    sheet.element.AddText(WithBlanks(EncodePageText(characters, FontCodePage()), line.flags & kRunEndsLine));
    runEnd = Settings().textPen.h + host->MeasureTextRun(characters.data(), int32_t(characters.size()), &run);
    if (!sheet.isTable || !linesWithTabs.contains(line.line)) return;
    TableCellRecord& cell = sheet.tableCells.back();
    cell.width = std::max(InPixels(runEnd) - cell.x, 1);
}

// Browsers show several blanks as one, and none at the beginning of a line. Those that end a line aren't
// seen.
std::string TextElements::WithBlanks(std::string_view text, bool endsLine) {
    const size_t seen = endsLine ? std::max<size_t>(text.find_last_not_of(' ') + 1, 1) : text.size();
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isBlank = text[i] == ' ', isKept = isBlank && afterBlank && i < seen;
        result += isKept ? "&nbsp;" : text.substr(i, 1);
        afterBlank = isBlank;
    }
    return result;
}

void TextElements::OpenRunElement() {
    const auto open = [&](Keyword tag) -> CHtmlElement& {
        CHtmlElement& element = sheet.element.OpenElement(tag, kElementOpen, kInLine);
        if (!runElement) runElement = &element;
        return element;
    };
    const HtmlAttributes difference = StyleDifference(paragraphStyle, runStyle);
    const auto has = [&](const char* value) {
        return size_t(std::ranges::count(difference, value, &HtmlAttribute::value));
    };
    if (difference.size() == has("italic") + has("bold") && (runStyle.link.empty() || difference.empty())) {
        if (has("italic")) open("i");
        if (has("bold")) open("b");
    } else {
        AddStyles(open("span"), difference);
    }
    if (!runStyle.link.empty()) OpenLinkElement();
}

void TextElements::OpenLinkElement() {
    CHtmlElement& anchor = sheet.element.OpenElement("a", kElementOpen, kInLine);
    if (!runElement) runElement = &anchor;
    site.WriteLinkAttributes(anchor, runStyle.link);
    anchor.AddStyle("color", runStyle.color);
    anchor.AddStyle("text-decoration", runStyle.decoration);
}

void TextElements::CloseRunElement() {
    if (runElement) std::exchange(runElement, nullptr)->CloseElement(kInLine);
}

void TextElements::LineBreak() {
    if (lineLayout) return EndParagraph();
    sheet.element.OpenElement("br", kElementEmpty, kInLine);
    sheet.element.AddLineEnd();
    afterBlank = true;
}

void TextElements::EndParagraph() {
    afterBlank = true;
    if (!std::exchange(inParagraph, false)) return;
    CloseRunElement();
    lineLayout ? sheet.CloseBlock() : sheet.element.CloseUpTo("div", kInLine);
}

void TextElements::EndTextObject() {
    EndParagraph();
    if (std::exchange(hasInnerFrame, false)) sheet.element.CloseUpTo("div", kOnNewLine);
    if (std::exchange(inTextObject, false)) sheet.CloseBlock();
}
