#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Core/API/TextFlow.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {

// The parts of a ParagraphFormat with the bits that name them.
struct FormatPart {
    uint32_t mask;
    size_t offset, size;
};
#define PART(mask, field)                                                                                    \
    { mask, offsetof(ParagraphFormat, field), sizeof(ParagraphFormat::field) }
constexpr FormatPart kParts[] = {
    PART(kParaLeading, fixedLeading),
    PART(kParaLeading, scaledLeading),
    PART(kParaJustification, justification),
    PART(kParaLeftIndent, leftIndent),
    PART(kParaRightIndent, rightIndent),
    PART(kParaFirstIndent, firstIndent),
    PART(kParaDropCaps, dropCaps),
    PART(kParaDropCaps, dropCapCharacters),
    PART(kParaDropCaps, dropCapLines),
    PART(kParaSpaceBefore, spaceBefore),
    PART(kParaSpaceAfter, spaceAfter),
    PART(kParaLastLine, lastLine),
    PART(kParaWordSpacing, wordSpacing[0]),
    PART(kParaWordSpacing << 1, wordSpacing[1]),
    PART(kParaWordSpacing << 2, wordSpacing[2]),
    PART(kParaLetterSpacing, letterSpacing[0]),
    PART(kParaLetterSpacing << 1, letterSpacing[1]),
    PART(kParaLetterSpacing << 2, letterSpacing[2]),
    PART(kParaHyphenNumbers, hyphenAfterStart),
    PART(kParaHyphenNumbers << 1, hyphenBeforeEnd),
    PART(kParaHyphenNumbers << 2, hyphenWord),
    PART(kParaHyphenNumbers << 3, hyphenLines),
    PART(kParaMinLineWidth, minLineWidth),
    PART(kParaWidows, widowLines),
    PART(kParaOrphans, orphanLines),
    PART(kParaTabs, tabSet),
    PART(kParaWrapMargin, wrapMargin),
    PART(kParaStyle, style),
    PART(kParaStyle, styleMask),
};
#undef PART

constexpr struct {
    uint32_t mask, flag;
} kFlags[] = {
    {kParaHyphenate, kParagraphHyphenate},
    {kParaSkipCaps, kParagraphSkipCaps},
    {kParaKeepWithNext, kParagraphKeepWithNext},
    {kParaKeepTogether, kParagraphKeepTogether},
};

// Exporters go by the formats that a text uses.
void FreeUnusedFormats(TextRecord& text, const TextRuns& runs) {
    const auto isUsed = [&](int16_t number) {
        return number == text.paragraphFormat || std::ranges::any_of(runs, [&](const StyledRun& run) {
                   return run.style.paragraphFormat == number;
               });
    };
    for (int32_t i = 0; i < text.paragraphs->formatCount; i++)
        text.paragraphs->formats[i].useCount = isUsed(int16_t(i + 1));
}

} // namespace

const ParagraphFormat* Paragraphs::Format(int32_t number) const {
    return number > 0 && number <= int32_t(formats.size()) ? &formats[size_t(number - 1)] : nullptr;
}

const TabSet* Paragraphs::Tabs(int32_t number) const {
    if (number < 1 || number > int32_t(tabSets.size())) return nullptr;
    return reinterpret_cast<const TabSet*>(tabSets[size_t(number - 1)].data());
}

Paragraphs ReadParagraphs(const ParagraphTable* table, int64_t size) {
    Paragraphs result;
    if (!table || size < int64_t(sizeof(ParagraphTable))) return result;
    int64_t left = size - int64_t(sizeof(ParagraphTable));
    const auto* at = reinterpret_cast<const uint8_t*>(table->formats);
    for (int32_t i = 0; i < table->formatCount && left >= int64_t(sizeof(ParagraphFormat)); i++) {
        ParagraphFormat format;
        memcpy(&format, at, sizeof format);
        result.formats.push_back(format);
        at += sizeof format;
        left -= sizeof format;
    }
    constexpr int64_t header = offsetof(TabSetEntry, tabs);
    for (int32_t i = 0; i < table->tabSetCount && left >= header; i++) {
        int32_t length;
        memcpy(&length, at + offsetof(TabSetEntry, size), sizeof length);
        if (length < 0 || length > left - header) break;
        std::vector<uint8_t> tabs(at + header, at + header + length);
        if (!IsWhole(tabs.data(), length)) break;
        // What follows the stops is left out, so that the next set lies at an even address.
        tabs.resize(TabSetSize(reinterpret_cast<const TabSet*>(tabs.data())->stopCount));
        result.tabSets.push_back(std::move(tabs));
        at += header + length;
        left -= header + length;
    }
    return result;
}

Paragraphs ReadParagraphs(const TextRecord& text) {
    return ReadParagraphs(text.paragraphs, text.paragraphs ? GetBlockSize(text.paragraphs) : 0);
}

bool WriteParagraphs(TextRecord& text, const Paragraphs& paragraphs) {
    constexpr size_t header = offsetof(TabSetEntry, tabs);
    size_t size = sizeof(ParagraphTable) + paragraphs.formats.size() * sizeof(ParagraphFormat);
    for (const auto& tabs : paragraphs.tabSets) size += header + tabs.size();
    if (!Resize(text.paragraphs, int64_t(size))) return false;
    ParagraphTable& table = *text.paragraphs;
    memset(static_cast<void*>(&table), 0, sizeof table);
    table.formatCount = int32_t(paragraphs.formats.size());
    table.tabSetCount = int32_t(paragraphs.tabSets.size());
    auto* at = reinterpret_cast<uint8_t*>(table.formats);
    for (const ParagraphFormat& format : paragraphs.formats) {
        memcpy(at, &format, sizeof format);
        at += sizeof format;
    }
    for (const auto& tabs : paragraphs.tabSets) {
        const int32_t entry[] = {1, int32_t(tabs.size()), 0, 0};
        memcpy(at, entry, header);
        memcpy(at + header, tabs.data(), tabs.size());
        at += header + tabs.size();
    }
    return true;
}

int16_t FormatInForce(const TextRecord& text, const TextRuns& runs, int32_t position, size_t* carrier) {
    for (size_t i = RunAt(runs, position) + 1; i-- > 0;)
        if (runs[i].start < position && runs[i].style.paragraphFormat) {
            if (carrier) *carrier = i;
            return runs[i].style.paragraphFormat;
        }
    if (carrier) *carrier = 0;
    return text.paragraphFormat;
}

std::vector<int16_t> FormatsInForce(const TextRecord& text, const TextRuns& runs,
                                    const std::vector<int32_t>& starts) {
    std::vector<int16_t> numbers;
    int16_t number = text.paragraphFormat;
    auto run = runs.begin();
    for (const int32_t start : starts) {
        for (; run != runs.end() && run->start < start; ++run)
            if (run->style.paragraphFormat) number = run->style.paragraphFormat;
        numbers.push_back(number);
    }
    return numbers;
}

int32_t ParagraphStart(std::string_view characters, int32_t position) {
    if (position == 0) return 0;
    const void* const end = memrchr(characters.data(), '\r', size_t(position));
    return end ? int32_t(static_cast<const char*>(end) - characters.data()) + 1 : 0;
}

int32_t ParagraphEnd(std::string_view characters, int32_t position) {
    const size_t end = characters.find('\r', size_t(position));
    return int32_t(std::min(end, characters.size()));
}

bool BeginsParagraph(const TextRecord& text, int32_t position) {
    return position > 0 ? CharactersOf(text)[size_t(position - 1)] == '\r'
                        : !(text.flags & kTextBeginsInParagraph);
}

bool EndsParagraph(const TextRecord& text, int32_t position) {
    return position < text.length ? CharactersOf(text)[size_t(position)] == '\r'
                                  : !(text.flags & kTextGoesOn) || BeginsParagraph(text, position);
}

const ParagraphFormat& DefaultFormat() {
    static const ParagraphFormat format = [] {
        ParagraphFormat plain{};
        plain.useCount = 1;
        return plain;
    }();
    return format;
}

void CopyFormat(uint32_t mask, ParagraphFormat& destination, const ParagraphFormat& source) {
    for (const FormatPart& part : kParts)
        if (mask & part.mask)
            memcpy(reinterpret_cast<char*>(&destination) + part.offset,
                   reinterpret_cast<const char*>(&source) + part.offset, part.size);
    for (const auto& [bit, flag] : kFlags)
        if (mask & bit) destination.flags = (destination.flags & ~flag) | (source.flags & flag);
}

void ChangeFormat(uint32_t mask, ParagraphFormat& format, const ParagraphFormat& source) {
    const ParagraphFormat former = format;
    CopyFormat(mask, format, source);
    if (format.style && !(mask & kParaStyle)) format.styleMask &= ~DifferingFormat(former, format);
}

uint32_t DifferingFormat(const ParagraphFormat& first, const ParagraphFormat& second) {
    uint32_t mask = 0;
    for (const FormatPart& part : kParts)
        if (memcmp(reinterpret_cast<const char*>(&first) + part.offset,
                   reinterpret_cast<const char*>(&second) + part.offset, part.size) != 0)
            mask |= part.mask;
    for (const auto& [bit, flag] : kFlags)
        if ((first.flags ^ second.flags) & flag) mask |= bit;
    return mask;
}

bool IsWhole(const void* tabs, int64_t size) {
    if (size < int64_t(sizeof(TabSet))) return false;
    TabSet header;
    memcpy(static_cast<void*>(&header), tabs, sizeof header);
    return header.stopCount >= 0 && int64_t(TabSetSize(header.stopCount)) <= size;
}

int16_t StoreFormat(TextRecord& text, const ParagraphFormat& format) {
    Paragraphs paragraphs = ReadParagraphs(text);
    ParagraphFormat stored = format;
    stored.useCount = 1;
    const auto same = [&](const ParagraphFormat& other) { return DifferingFormat(other, stored) == 0; };
    const auto found = std::find_if(paragraphs.formats.begin(), paragraphs.formats.end(), same);
    const int16_t number = int16_t(found - paragraphs.formats.begin() + 1);
    if (found == paragraphs.formats.end()) {
        if (paragraphs.formats.size() >= INT16_MAX) return 0;
        paragraphs.formats.push_back(stored);
    } else if (std::exchange(found->useCount, 1)) {
        return number;
    }
    return WriteParagraphs(text, paragraphs) ? number : int16_t(0);
}

std::vector<int32_t> SelectedParagraphs(const TextRecord& text) {
    std::vector<int32_t> starts;
    const std::string_view characters = CharactersOf(text);
    int32_t start = ParagraphStart(characters, text.selectionStart);
    while (true) {
        starts.push_back(start);
        const int32_t end = ParagraphEnd(characters, start);
        if (end >= text.length || end + 1 >= std::max(text.selectionEnd, text.selectionStart + 1)) break;
        start = end + 1;
    }
    return starts;
}

const ParagraphFormat& FormatNumber(const Paragraphs& paragraphs, int16_t number) {
    const ParagraphFormat* format = paragraphs.Format(number);
    return format ? *format : DefaultFormat();
}

void CarryFormat(TextRecord& text, TextRuns& runs, int32_t paragraph, int16_t number) {
    if (paragraph == 0) {
        text.paragraphFormat = number;
        return;
    }
    const size_t place = SplitRuns(runs, paragraph - 1, text.length);
    SplitRuns(runs, paragraph, text.length);
    runs[place].style.paragraphFormat = number;
}

// The runs are taken over one by one, so that each is split at the end of the list.
void CarryFormats(TextRecord& text, TextRuns& runs, const std::vector<int32_t>& starts,
                  const std::vector<int16_t>& numbers) {
    TextRuns carrying;
    carrying.reserve(runs.size() + 2 * starts.size());
    auto run = runs.begin();
    for (size_t i = 0; i < starts.size(); i++) {
        for (; run != runs.end() && run->start <= starts[i]; ++run) carrying.push_back(*run);
        if (numbers[i]) CarryFormat(text, carrying, starts[i], numbers[i]);
    }
    carrying.insert(carrying.end(), run, runs.end());
    runs = std::move(carrying);
}

void GiveFormats(TextRecord& text, TextRuns& runs, const std::vector<int32_t>& starts,
                 const std::vector<int16_t>& numbers) {
    const int32_t next = ParagraphEnd(CharactersOf(text), starts.back()) + 1;
    const int16_t following = next <= text.length ? FormatInForce(text, runs, next) : int16_t(0);
    // A paragraph that stays as it is would otherwise take over what the one before it got.
    std::vector<int16_t> carried = FormatsInForce(text, runs, starts);
    const auto stored = [&](int16_t number) { return number ? number : StoreFormat(text, DefaultFormat()); };
    for (size_t i = 0; i < starts.size(); i++)
        carried[i] = numbers[i] || i == 0 || !numbers[i - 1] ? numbers[i] : stored(carried[i]);
    CarryFormats(text, runs, starts, carried);
    if (next <= text.length && FormatInForce(text, runs, next) != following)
        CarryFormat(text, runs, next, stored(following));
    WriteRuns(text, runs);
    FreeUnusedFormats(text, runs);
}
