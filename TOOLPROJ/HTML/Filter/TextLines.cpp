#include "TOOLPROJ/HTML/Filter/TextLines.h"

#include "TOOLPROJ/HTML/Filter/TextStyles.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstdlib>
#include <span>

namespace {
// Whether a browser that breaks the lines itself would have more on this one, which ends so many pixels
// before its column does.
bool HasRoomForMore(const DrawnRun& run, int32_t behind) {
    const TextLineLayout& line = run.line;
    const ObjectLock<> lock(line.object);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(line.object, &info) || line.line + 1 >= info.lineCount) return false;
    const std::string_view text(info.characters, size_t(info.length));
    const auto next = size_t(info.lineStarts[line.line + 1]);
    if (text[next - 1] == kEndsParagraph || text[next - 1] == kEndsLine) return false;
    const std::string_view word = text.substr(next, text.find_first_of(" \t\r", next) - next);
    return line.alignment == kAlignFull ||
           InPixels(host->MeasureTextRun(word.data(), int32_t(word.size()), &run.layout)) < behind;
}

bool HasDropCap(const ParagraphFormat& paragraph) {
    return paragraph.dropCaps && paragraph.dropCapCharacters > 0 && paragraph.dropCapLines > 0;
}
} // namespace

int32_t CountDropCapCharacters(const DrawnRun& run) {
    const ParagraphFormat* paragraph = run.Paragraph();
    return paragraph && HasDropCap(*paragraph) && run.layout.dropCapHeight > 0 ? paragraph->dropCapCharacters
                                                                               : 0;
}

std::set<int32_t> FindLinesWithTabs(ObjectRef text) {
    std::set<int32_t> lines;
    const ObjectLock<> lock(text);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(text, &info) || !info.lineStarts) return lines;
    for (int32_t i = 0, number = 0; i < info.length; ++i) {
        while (number + 1 < info.lineCount && info.lineStarts[number + 1] <= i) ++number;
        if (info.characters[i] == '\t') lines.insert(number);
    }
    return lines;
}

LetterSizes FindLetterSizes(const TextLineLayout& line) {
    const ObjectLock<> lock(line.object);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(line.object, &info) || !info.runs || line.line >= info.lineCount) return {};
    const std::string_view text(info.characters, size_t(info.length));
    const int32_t start = info.lineStarts[line.line];
    const int32_t lineEnd = line.line + 1 < info.lineCount ? info.lineStarts[line.line + 1] : info.length;
    const auto end = int32_t(std::min(text.find(kEndsParagraph, size_t(start)), text.size()));
    const std::span<const TextRun> runs(info.runs->runs, size_t(info.runs->runCount));
    auto run = std::ranges::upper_bound(runs, start, {}, &TextRun::start);
    if (run == runs.begin() || start >= end) return {};
    LetterSizes sizes{INT32_MAX, 0, 0};
    for (--run; run != runs.end() && run->start < end; ++run) {
        const Fixed size = ShownSize(info.styles[run->style]);
        sizes.least = std::min(sizes.least, size);
        sizes.most = std::max(sizes.most, size);
        if (run->start < lineEnd) sizes.mostOnLine = sizes.most;
    }
    return sizes;
}

bool IsLineByLine(ObjectRef text, bool inTable) {
    const ObjectLock<> lock(text);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(text, &info)) return false;
    const bool hasOwnMargins = info.extension && info.extension->kind & ~kTextFlows;
    if (inTable && hasOwnMargins) return true;
    for (int32_t i = 0; info.paragraphs && i < info.paragraphs->formatCount; ++i)
        if (const ParagraphFormat& format = info.paragraphs->formats[i];
            format.useCount && HasDropCap(format))
            return true;
    return std::string_view(info.characters, size_t(info.length)).find('\t') != std::string_view::npos;
}

bool IsBrokenByBrowser(const ParagraphFormat& paragraph) {
    return paragraph.justification == kAlignFull || paragraph.flags & kParagraphHyphenate;
}

bool HasLinesToBreak(const ParagraphTable* paragraphs) {
    for (int32_t i = 0; paragraphs && i < paragraphs->formatCount; ++i)
        if (paragraphs->formats[i].useCount && IsBrokenByBrowser(paragraphs->formats[i])) return true;
    return false;
}

bool IsPushedAside(const DrawnRun& run, bool beginsParagraph) {
    constexpr int32_t kTolerance = 2;
    const TextLineLayout& line = run.line;
    FixedRect frame{};
    host->GetObjectLocalBounds(line.object, &frame);
    const int32_t before = InPixels(line.bounds.left) - InPixels(frame.left) -
                           InPixels(line.frame ? line.frame->left : 0) -
                           InPixels(beginsParagraph ? run.layout.firstIndent : run.layout.leftIndent);
    const int32_t behind = InPixels(frame.right) - InPixels(line.frame ? line.frame->right : 0) -
                           InPixels(run.layout.rightIndent) - InPixels(line.bounds.right);
    const ParagraphFormat* paragraph = run.Paragraph();
    if (paragraph && IsBrokenByBrowser(*paragraph) && behind > kTolerance && HasRoomForMore(run, behind))
        return true;
    return std::abs(line.alignment == kAlignCenter  ? (before - behind) / 2
                    : line.alignment == kAlignRight ? behind
                                                    : before) > kTolerance;
}
