// Changing the characters of a text and its selection.
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"

#include <algorithm>

constexpr int32_t kBackspace = 8, kDelete = 127;

void SetTextSelection(int32_t start, int32_t end, TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text) return;
    text->selectionStart = std::clamp(start, 0, text->length);
    text->selectionEnd = std::clamp(end, text->selectionStart, text->length);
    SetTypingStyle(*text, nullptr);
    if (text == GivenOrEdited(nullptr)) InvalidateEditedText();
}

// 0 behind the text.
static int16_t FormatOf(const TextRecord& text, int32_t paragraph) {
    return paragraph <= text.length ? FormatInForce(text, ReadRuns(text), paragraph) : int16_t(0);
}

// What follows a change keeps its paragraph's format, which one of the characters that went may have carried.
static void KeepFormat(TextRecord& text, int32_t paragraph, int16_t format) {
    if (paragraph > text.length) return;
    TextRuns runs = ReadRuns(text);
    if (FormatInForce(text, runs, paragraph) == format) return;
    CarryFormat(text, runs, paragraph, format ? format : StoreFormat(text, DefaultFormat()));
    WriteRuns(text, runs);
}

void InsertText(const char* characters, int32_t count, TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text || count < 0) return;
    const TextStyle style = TypingStyle(*text);
    const int32_t start = text->selectionStart, end = text->selectionEnd;
    const std::string_view former = CharactersOf(*text);
    const bool joinsParagraphs = ParagraphEnd(former, start) < end;
    // Where the new characters part the paragraphs again, what is behind has the format that it had.
    const auto parted = int32_t(std::string_view(characters, size_t(count)).find('\r') + 1);
    const int32_t next = parted ? end : ParagraphEnd(former, end) + 1;
    const int16_t format = joinsParagraphs ? FormatOf(*text, next) : int16_t(0);
    if (!ReplaceCharacters(*text, start, end, {characters, size_t(count)}, &style)) return;
    text->selectionStart = text->selectionEnd = start + count;
    if (joinsParagraphs) KeepFormat(*text, parted ? start + parted : next - (end - start) + count, format);
}

static void InsertStyledText(int32_t position, const char* characters, int32_t count, const TextStyle* style,
                             uint32_t mask, TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text || count < 0) return;
    SetTextSelection(position, position, text);
    SetTextStyle(mask, style, 0, text);
    InsertText(characters, count, text);
}

void SetTextRecordText(TextRecord* text, const char* characters, int32_t count) {
    SetTextSelection(0, text->length, text);
    InsertText(characters, count, text);
    RelayoutText(text);
}

void DeleteSelectedText(TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text || text->selectionStart == text->selectionEnd) return;
    // What is left of two paragraphs has the format of the first, unless nothing else is left of that.
    const int32_t start = text->selectionStart, end = text->selectionEnd, removed = end - start;
    const bool removesParagraphs = BeginsParagraph(*text, start) &&
                                   ParagraphEnd(CharactersOf(*text), start) < end &&
                                   (end < text->length || BeginsParagraph(*text, end));
    const int32_t next = removesParagraphs ? end : ParagraphEnd(CharactersOf(*text), end) + 1;
    const int16_t format = FormatOf(*text, next);
    ReplaceCharacters(*text, start, end, {}, nullptr);
    text->selectionEnd = text->selectionStart;
    KeepFormat(*text, next - removed, format);
}

void TypeTextKey(TextRecord* text, int32_t character) {
    text = GivenOrEdited(text);
    if (text) ChangeAndLayOut(*text, [&](TextRecord& changed) { EnterKey(changed, character); });
}

static void ClearTextLayout(TextRecord* text) {
    text->lineCount = 0;
}

static int32_t MeasureTextKey(const char* characters, int32_t count) {
    uint32_t key = 0;
    for (int32_t i = 0; i < count; i++) key = key * 31 + uint8_t(characters[i]);
    return int32_t(key);
}

void EnterKey(TextRecord& text, int32_t character) {
    if (character != kBackspace && character != kDelete) {
        const char bytes[] = {char(character >> 8), char(character)};
        const bool isPair = character > 0xFF;
        return InsertText(isPair ? bytes : bytes + 1, isPair ? 2 : 1, &text);
    }
    if (text.selectionStart == text.selectionEnd && character == kBackspace)
        text.selectionStart = AdjustTextPosition(&text, text.selectionStart, -1);
    else if (text.selectionStart == text.selectionEnd)
        text.selectionEnd = AdjustTextPosition(&text, text.selectionEnd, 1);
    DeleteSelectedText(&text);
}

void InsertLetters(TextRecord& text, std::u16string_view letters) {
    TextStyle style = TypingStyle(text);
    for (const FontRun& run : SetInFonts(letters, style.font)) {
        style.font = run.font;
        SetTypingStyle(text, &style);
        InsertText(run.characters.data(), int32_t(run.characters.size()), &text);
    }
}

std::u16string LettersOf(const TextRecord& text) {
    const TextRuns runs = ReadRuns(text);
    std::u16string letters;
    for (size_t i = 0; i < runs.size(); i++)
        letters += LettersOf(CharactersOf(text, runs, i), runs[i].style.font);
    return letters;
}

void BuildTextChanges(TextProcs& procs) {
    procs.SetTextSelection = SetTextSelection;
    procs.InsertText = InsertText;
    procs.InsertStyledText = InsertStyledText;
    procs.SetTextRecordText = SetTextRecordText;
    procs.DeleteSelectedText = DeleteSelectedText;
    procs.TypeTextKey = TypeTextKey;
    procs.ClearTextLayout = ClearTextLayout;
    procs.MeasureTextKey = MeasureTextKey;
}
