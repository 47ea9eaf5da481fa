#include "Platform/Host/Document/Text/Text.h"
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Views/Testing/DrawnPage.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <span>

namespace {

class Texts : public DrawnPage {
protected:
    // An edited text in a frame at (100, 100).
    static TextRecord* Edit(const std::string& characters, int width = 200) {
        InsertObject(MakeShape(kObjKindText, Rect(100, 100, 120, 100 + width)));
        InsertText(characters.data(), int32_t(characters.size()), nullptr);
        RelayoutText(nullptr);
        return hostGlobals->currentView->text;
    }
    static std::vector<std::string> Lines(const TextRecord& text) {
        std::vector<std::string> lines;
        for (int32_t i = 0; i < text.lineCount; i++)
            lines.emplace_back(text.characters + text.lineStarts[i],
                               text.characters + text.lineStarts[i + 1]);
        return lines;
    }
    static void Align(TextRecord* text, int16_t justification) {
        ParagraphFormat format{};
        format.justification = justification;
        ApplyParagraphFormat(text, kParaJustification, &format);
    }

    // A centred, a left and a right paragraph.
    static TextRecord* EditAligned() {
        TextRecord* text = Edit("one\rtwo\rsix");
        for (const auto& [position, alignment] : {std::pair{0, kAlignCenter}, {8, kAlignRight}}) {
            SetTextSelection(position, position, text);
            Align(text, alignment);
        }
        EXPECT_EQ(Alignments(*text), "CLR");
        return text;
    }
    static std::string Alignments(const TextRecord& text) {
        std::string letters;
        const Paragraphs known = ReadParagraphs(text);
        const std::string_view characters = CharactersOf(text);
        for (int32_t start = 0; start <= text.length; start = ParagraphEnd(characters, start) + 1)
            letters +=
                "RLC"[FormatNumber(known, FormatInForce(text, ReadRuns(text), start)).justification + 1];
        return letters;
    }
};

TEST_F(Texts, BreakWhereWordsStillFit) {
    const TextRecord& text = *Edit("one two three four five six seven");
    const double width = WidthOf("one two three four five six", ReadRuns(text)[0].style);
    TextRecord& changed = const_cast<TextRecord&>(text);
    for (const auto& [frame, first] : {std::pair{width + 0.1, "one two three four five six "},
                                       {width - 0.1, "one two three four five "}}) {
        SetFrame(changed, {0, 0, 0, Fixed(frame * kFixedOne)});
        RelayoutText(&changed);
        EXPECT_EQ(Lines(text)[0], first);
    }
}

TEST_F(Texts, KeepWordsThatAreTooLongAndEndLinesAtTheirMarks) {
    EXPECT_EQ(Lines(*Edit("a\rb\3c\r")), (std::vector<std::string>{"a\r", "b\3", "c\r", ""}));
    const TextRecord& narrow = *Edit("WWWWWWWW", 30);
    EXPECT_GT(narrow.lineCount, 2);
    EXPECT_EQ(narrow.lineStarts[narrow.lineCount], 8);
}

// Whoever draws takes the length of a piece in 16 bits.
TEST_F(Texts, AreDrawnWholeHoweverLongTheirLinesAre) {
    for (const auto& [font, letter] : {std::pair("\5Arial", "a"), {"\11IPAGothic", "\x93\x8c"}}) {
        TextRecord* text = Edit("");
        text->fitsWidth = 1;
        TextStyle style{};
        style.font = int16_t(GetFontNumber(reinterpret_cast<const uint8_t*>(font)));
        SetTextStyle(kCharFont, &style, 0, text);
        std::string letters;
        while (letters.size() < 70001) letters += letter;
        InsertText(letters.data(), int32_t(letters.size()), text);
        RelayoutText(text);
        std::string drawn;
        for (const TextPiece& piece : LayOut(*text)->lines[0].pieces) {
            EXPECT_LE(piece.shown.size(), size_t(INT16_MAX));
            EXPECT_EQ(piece.shown.size() % strlen(letter), 0u) << "half of a letter";
            drawn += piece.shown;
        }
        EXPECT_EQ(drawn, letters);
        DrawActiveText();
    }
}

TEST_F(Texts, StandBesideADropCapitalAlsoInTheNextParagraph) {
    TextRecord* text =
        Edit("One.\rTwo lines of the next paragraph stand beside it, and the others below\rIt");
    ParagraphFormat format{};
    format.dropCaps = -1;
    format.dropCapLines = 3;
    for (const int32_t paragraph : {0, 75}) {
        SetTextSelection(paragraph, paragraph, text);
        ApplyParagraphFormat(text, kParaDropCaps, &format);
        RelayoutText(text);
    }
    const std::vector<TextLine> lines = LayOut(*text)->lines;
    ASSERT_EQ(lines.size(), 5u);
    const double beside = lines[0].left + lines[0].edges[1];
    EXPECT_NEAR(lines[1].left, beside, 0.01);
    EXPECT_NEAR(lines[2].left, beside, 0.01);
    EXPECT_EQ(lines[3].left, 0);

    // Wherever the capital begins, none runs over it.
    format.leftIndent = 10 * kFixedOne;
    for (const int indent : {0, 30, 10}) {
        format.firstIndent = indent * kFixedOne;
        SetTextSelection(0, 70, text);
        ApplyParagraphFormat(text, kParaFirstIndent | kParaLeftIndent, &format);
        RelayoutText(text);
        const std::vector<TextLine> indented = LayOut(*text)->lines;
        EXPECT_NEAR(indented[0].left, indent, 0.01);
        EXPECT_NEAR(indented[1].left, beside + indent + std::max(indent - 10, 0), 0.01);
        EXPECT_NEAR(indented[2].left, beside + indent, 0.01);
    }
    format.firstIndent = format.leftIndent = 0;
    ApplyParagraphFormat(text, kParaFirstIndent | kParaLeftIndent, &format);
    RelayoutText(text);

    // One that would begin beside another begins below it.
    SetTextSelection(4, 74, text);
    DeleteSelectedText(text);
    RelayoutText(text);
    const std::vector<TextLine> left = LayOut(*text)->lines;
    ASSERT_EQ(left.size(), 2u);
    EXPECT_EQ(left[1].left, 0);
    EXPECT_NEAR(left[1].top, 3 * left[0].height, 0.01);
}

TEST_F(Texts, GiveEachParagraphItsFormat) {
    TextRecord* text = Edit("one\rtwo\rthree");
    SetTextSelection(5, 5, text);
    Align(text, kAlignRight);
    RelayoutText(text);
    const TextLayout layout = *LayOut(*text);
    const double free = 200 - layout.lines[1].width;
    EXPECT_NEAR(layout.lines[0].left, 0, 0.01);
    EXPECT_NEAR(layout.lines[1].left, free, 0.01);
    EXPECT_NEAR(layout.lines[2].left, 0, 0.01);

    // The third paragraph keeps its own when the break before it, and the second paragraph, go.
    SetTextSelection(8, 8, text);
    Align(text, kAlignCenter);
    SetTextSelection(1, 6, text);
    DeleteSelectedText(text);
    const TextLayout joined = *LayOut(*text);
    ASSERT_EQ(joined.lines.size(), 2u);
    EXPECT_NEAR(joined.lines[0].left, 0, 0.01);
    EXPECT_NEAR(joined.lines[1].left, (200 - joined.lines[1].width) / 2, 0.01);
}

TEST_F(Texts, SpreadFullLinesButNotTheLast) {
    TextRecord* text = Edit("one two three four five six seven eight nine ten", 120);
    Align(text, kAlignFull);
    const TextLayout layout = *LayOut(*text);
    EXPECT_NEAR(layout.lines[0].width, 120, 0.01);
    EXPECT_LT(layout.lines.back().width, 119);
}

TEST_F(Texts, BreakWordsWhereTheirParagraphLetsThem) {
    TextRecord* text = Edit("aa incomprehensible");
    const TextStyle style = ReadRuns(*text)[0].style;
    const double width = WidthOf("aa incompre-", style) + 0.1;
    const auto firstLine = [&](const std::string& characters, const ParagraphFormat& format) {
        SetTextRecordText(text, characters.data(), int32_t(characters.size()));
        ApplyParagraphFormat(text, 0, &format);
        SetFrame(*text, {0, 0, 0, Fixed(width * kFixedOne)});
        RelayoutText(text);
        EXPECT_EQ(LayOut(*text)->lines[0].isHyphenated, Lines(*text)[0].back() != ' ');
        return Lines(*text)[0];
    };
    const std::string word = "aa incomprehensible";
    ParagraphFormat format{};
    EXPECT_EQ(firstLine(word, format), "aa ");
    EXPECT_EQ(firstLine("aa in\x1f"
                        "comprehensible",
                        format),
              "aa in\x1f");
    format.flags = kParagraphHyphenate;
    EXPECT_EQ(firstLine(word, format), "aa incompre");
    EXPECT_EQ(firstLine("aa Incomprehensible", format), "aa Incom");
    EXPECT_EQ(firstLine("(incomprehensible)", format), "(incompre");
    EXPECT_EQ(firstLine("aa \x9Cincomprehensible", format), "aa ") << "no part of a foreign word is English";
    const struct {
        const char* name;
        int16_t ParagraphFormat::*field;
        int16_t value;
        const char* line;
    } cases[] = {{"after the start", &ParagraphFormat::hyphenAfterStart, 9, "aa "},
                 {"before the end", &ParagraphFormat::hyphenBeforeEnd, 9, "aa incom"},
                 {"shorter words", &ParagraphFormat::hyphenWord, 17, "aa "}};
    for (const auto& each : cases) {
        ParagraphFormat limited = format;
        limited.*each.field = each.value;
        EXPECT_EQ(firstLine(word, limited), each.line) << each.name;
    }
    // "aa" fills less than a third of the line.
    for (const auto& [percent, line] : {std::pair{15, "aa "}, {35, "aa incompre"}}) {
        format.minLineWidth = (100 - percent) * kFixedOne;
        EXPECT_EQ(firstLine(word, format), line) << percent;
    }
    format.flags |= kParagraphSkipCaps;
    EXPECT_EQ(firstLine("aa Incomprehensible", format), "aa ");
}

TEST_F(Texts, BreakBehindDashesThatJoinWords) {
    const std::pair<std::string, const char*> cases[] = {
        {"the sea\x97zz and", "the sea\x97"}, {"1990\x96zz95 and", "1990\x96"},
        {"the well-zz known", "the well-"},   {"the well--zz known", "the well--"},
        {"it is -zz5 degrees", "it is "},     {"the \x93sea\x97zz\x94 and", "the \x93sea\x97"},
        {"the \x93sea\x97\x94zz and", "the "}};
    for (const auto& [characters, line] : cases) {
        TextRecord* text = Edit(characters);
        const std::string fitting = characters.substr(0, characters.find("zz") + 1);
        SetFrame(*text, {0, 0, 0, Fixed((WidthOf(fitting, ReadRuns(*text)[0].style) + 0.1) * kFixedOne)});
        RelayoutText(text);
        EXPECT_EQ(Lines(*text)[0], line) << characters;
    }
}

TEST_F(Texts, BreakNoWordBehindALetterThatHasTheByteOfADash) {
    const FontRun letter = SetLetter(u'ŵ', 0, 0);
    ASSERT_EQ(letter.characters, "\x97");
    TextRecord* text = Edit("a d" + letter.characters + "rr");
    TextStyle style{};
    style.font = letter.font;
    SetTextSelection(0, text->length, text);
    SetTextStyle(kCharFont, &style, 0, text);
    SetFrame(*text, {0, 0, 0, Fixed((WidthOf("a d\x97r", ReadRuns(*text)[0].style) + 0.1) * kFixedOne)});
    RelayoutText(text);
    EXPECT_EQ(Lines(*text)[0], "a ");
}

TEST_F(Texts, BreakNoMoreLinesInARowThanTheyMay) {
    std::string words;
    for (int i = 0; i < 30; i++) words += "communication ";
    TextRecord* text = Edit(words, 115);
    for (const int16_t most : {1, 2}) {
        ParagraphFormat format{};
        format.flags = kParagraphHyphenate;
        format.hyphenLines = most;
        SetTextSelection(0, text->length, text);
        ApplyParagraphFormat(text, 0, &format);
        int inARow = 0, longest = 0;
        for (const TextLine& line : LayOut(*text)->lines)
            longest = std::max(longest, inARow = line.isHyphenated ? inARow + 1 : 0);
        EXPECT_EQ(longest, most);
    }
}

TEST_F(Texts, KeepTheSpacingOfFullLinesWithinItsLimits) {
    TextRecord* text = Edit("one two three four five six seven eight nine ten eleven twelve");
    const TextStyle style = ReadRuns(*text)[0].style;
    const double blank = WidthOf(" ", style), width = WidthOf("one two three four five", style) - blank;
    SetFrame(*text, {0, 0, 0, Fixed(width * kFixedOne)});
    ParagraphFormat format{};
    format.justification = kAlignFull;
    const auto layOut = [&] {
        SetTextSelection(0, text->length, text);
        ApplyParagraphFormat(text, 0, &format);
        return *LayOut(*text);
    };
    const TextLayout usual = layOut();
    format.wordSpacing[0] = -kFixedOne / 2;
    const TextLayout narrowed = layOut();
    EXPECT_GT(narrowed.lines[0].end, usual.lines[0].end) << "a word more";
    for (const TextLine& line : narrowed.lines) EXPECT_GE(line.blankExtra, -blank / 2 - 0.001);
    EXPECT_NEAR(narrowed.lines[0].width, width, 0.01);

    // Letters take what the blanks may not.
    format.wordSpacing[0] = 0;
    format.letterSpacing[2] = kFixedOne;
    const TextLayout spread = layOut();
    EXPECT_EQ(spread.lines[0].end, usual.lines[0].end);
    EXPECT_EQ(spread.lines[0].blankExtra, 0);
    EXPECT_GT(spread.lines[0].letterExtra, 0);
    EXPECT_NEAR(spread.lines[0].width, width, 0.01);
}

TEST_F(Texts, BeginWithTheChosenFontInEachDocument) {
    uint8_t name[256];
    CopyName("Liberation Mono", name, sizeof name);
    TextStyle style{};
    style.font = GetFontNumber(name);
    SetDefaultTextStyle(&style, kCharFont);
    const DocumentRef other = host->NewDocumentOfKind(kDocumentIllustration);
    GetCurrentTextStyle(&style);
    EXPECT_EQ(NameOf(FontEntry(style.font)->name), "Liberation Mono");
    CloseDocument(other);
}

TEST_F(Texts, HaveTheMeasuresOfTheFontThatANumberStandsForNow) {
    const auto font = int16_t(GetFontNumber(reinterpret_cast<const uint8_t*>("\5Arial")));
    const auto* other = reinterpret_cast<const uint8_t*>("\13Courier New");
    const auto width = [&] { return MeasuresOf(font, 0).widths['i']; };
    const double own = width();
    host->MapDocumentFont(font, other);
    const double mapped = width();
    EXPECT_GT(mapped, own);
    host->MapDocumentFont(font, nullptr);
    EXPECT_EQ(width(), own);
    CopyName(NameOf(other), FontEntry(font)->name, sizeof FontEntry(font)->name);
    EXPECT_EQ(width(), mapped);
}

// In code page 932: three letters, a stop, a bracket and a letter in it, then more letters.
TEST_F(Texts, BreakBehindJapaneseLettersButNotBeforeStops) {
    const std::string letter = "\x93\x8c", stop = "\x81\x42", opening = "\x81\x75";
    TextRecord* text = Edit("");
    TextStyle style{};
    style.font = int16_t(GetFontNumber(reinterpret_cast<const uint8_t*>("\11IPAGothic")));
    ASSERT_GT(style.font, 0);
    SetTextStyle(kCharFont, &style, 0, text);
    const std::string all = letter + letter + letter + stop + letter + opening + letter + letter;
    InsertText(all.data(), int32_t(all.size()), text);
    for (const auto& [letters, first] : {std::pair{2, 2}, {3, 2}, {4, 4}, {5, 5}, {6, 5}, {7, 7}}) {
        SetFrame(*text, {0, 0, 0, (letters * 12 + 1) * kFixedOne});
        RelayoutText(text);
        EXPECT_EQ(Lines(*text)[0].size(), size_t(first) * 2) << letters;
    }
}

TEST_F(Texts, MoveToTabStops) {
    TextRecord* text = Edit("a\tb\tc.5");
    std::vector<uint8_t> bytes(TabSetSize(2));
    auto& tabs = *reinterpret_cast<TabSet*>(bytes.data());
    tabs.defaultInterval = 36 * kFixedOne;
    tabs.stopCount = 2;
    tabs.stops[0].position = 50 * kFixedOne;
    tabs.stops[1] = {120 * kFixedOne, kTabDecimal, {}, 0};
    ParagraphFormat format{};
    format.tabSet = host->StoreTabData(text, &tabs);
    ApplyParagraphFormat(text, kParaTabs, &format);
    const TextLayout layout = *LayOut(*text);
    const std::vector<TextPiece>& pieces = layout.lines[0].pieces;
    ASSERT_EQ(pieces.size(), 5u);
    EXPECT_NEAR(pieces[2].left, 50, 0.01);
    EXPECT_NEAR(pieces[4].left + WidthOf("c", layout.runs[0].style), 120, 0.01);
}

// As the entries of a numbered list do.
TEST_F(Texts, HangFromTheirFirstTab) {
    TextRecord* text = Edit("1.\tOne entry goes on below its own text\r2.\tTwo\tx", 120);
    const auto place = [&](size_t line, size_t piece) {
        return LayOut(*text)->lines[line].pieces[piece].left;
    };
    ParagraphFormat format{};
    const auto indent = [&](int left, int16_t stop) {
        std::vector<uint8_t> bytes(TabSetSize(1));
        auto& tabs = *reinterpret_cast<TabSet*>(bytes.data());
        tabs.stopCount = 1;
        tabs.stops[0].position = stop * kFixedOne;
        format.tabSet = host->StoreTabData(text, &tabs);
        format.leftIndent = left * kFixedOne;
        SetTextSelection(0, 45, text);
        ApplyParagraphFormat(text, kParaLeftIndent | kParaFirstIndent | kParaTabs, &format);
        RelayoutText(text);
    };
    indent(20, 90);
    EXPECT_NEAR(place(0, 2), 20, 0.01);
    EXPECT_NEAR(LayOut(*text)->lines[1].left, 20, 0.01);
    indent(50, 90); // beyond the usual stops
    EXPECT_NEAR(place(0, 2), 50, 0.01);
    indent(50, 30); // a stop of its own comes first
    EXPECT_NEAR(place(0, 2), 30, 0.01);
}

TEST_F(Texts, ComeBackFromTheirObjects) {
    TextRecord* text = Edit("plain bold\rsecond");
    const ObjectRef object = hostGlobals->currentView->editedObject;
    TextStyle style{};
    style.face = kFaceBold;
    style.SetSize(kFixedOne * 21 / 2);
    SetTextSelection(6, 10, text);
    SetTextStyle(kApplyFace | kCharSize, &style, 0, text);
    SetTextSelection(12, 12, text);
    Align(text, kAlignCenter);
    EXPECT_EQ(DrawActiveText(), kNoError);
    EXPECT_EQ(hostGlobals->currentView->editedObject, kNoObject);

    const OwnedRecord stored = RecordOf(object);
    EXPECT_EQ(CharactersOf(*stored), "plain bold\rsecond");
    const TextRuns runs = ReadRuns(*stored);
    ASSERT_GE(runs.size(), 3u);
    EXPECT_EQ(runs[1].start, 6);
    EXPECT_EQ(runs[1].style.face, kFaceBold);
    EXPECT_EQ(runs[1].style.Size(), kFixedOne * 21 / 2);
    EXPECT_EQ(runs[2].start, 10);
    EXPECT_GT(LayOut(*stored)->lines[1].left, 10);
}

TEST_F(Texts, SurviveDamagedData) {
    Edit("some text in two styles");
    const ObjectRef object = hostGlobals->currentView->editedObject;
    DrawActiveText();
    const auto* data = static_cast<const uint8_t*>(GetObjectData(object));
    int32_t size = 0;
    GetObjectDataSize(object, &size);
    const std::vector<uint8_t> whole(data, data + size);
    for (size_t i = 0; i < whole.size(); i += 3)
        for (const uint8_t value : {0x00, 0x7f, 0xff}) {
            std::vector<uint8_t> damaged = whole;
            damaged[i] = value;
            SetObjectPrivateData(object, damaged.data(), int32_t(damaged.size() - i % 40));
            if (const OwnedRecord text = RecordOf(object)) LayOut(*text);
        }
}

TEST_F(Texts, AreDrawnOnTheirBaseLine) {
    const TextRecord& text = *Edit("HHH");
    const ObjectRef object = hostGlobals->currentView->editedObject;
    const double baseline = 100 + LayOut(text)->lines[0].baseline;
    DrawActiveText();
    const auto inkRows = [](const Surface& picture) {
        std::pair<int, int> rows{10000, -1};
        for (int y = 0; y < picture.Height(); y++)
            for (int x = 0; x < picture.Width(); x++)
                if ((picture.Pixel(x, y) & 0xff) < 0x80)
                    rows = {std::min(rows.first, y), std::max(rows.second, y)};
        return rows;
    };
    const auto [top, bottom] = inkRows(*Draw(4));
    EXPECT_NEAR((bottom + 1) / 4.0, baseline, 0.3);
    EXPECT_NEAR((bottom - top + 1) / 4.0, 12 * 0.69, 1);

    // A quarter turn lays the letters down along the other axis.
    const ZVFixedPoint centre{200 * kFixedOne, 200 * kFixedOne};
    RotateObject(object, 90 * kFixedOne, &centre);
    const auto [turnedTop, turnedBottom] = inkRows(*Draw(4));
    EXPECT_GT(turnedBottom - turnedTop, 20 * 4);
}

struct SeenText {
    std::string text;
    ZVFixedPoint pen;
    Fixed advance;
    int16_t font;
};
std::vector<SeenText> seen;

int32_t SeeText(HDC, int16_t, int16_t, const char* text, int32_t length, Fixed advance, int32_t, int32_t) {
    ViewSettings& settings = *hostGlobals->currentView->settings;
    seen.push_back({std::string(text, size_t(length)), settings.textPen, advance, settings.font});
    settings.textPen.h += advance;
    return 0;
}

void SeeTextsOf(ObjectRef object) {
    seen.clear();
    BeginCustomDrawing()->DrawTextAtPen = SeeText;
    DrawObject(object);
    EndCustomDrawing();
}

// An exporter gets every run with its place, and nothing of the line ends. Hyphens are runs of their own.
TEST_F(Texts, ReachWhoeverTakesTheDrawingOver) {
    TextRecord* text = Edit("plain bold\rsecond");
    const ObjectRef object = hostGlobals->currentView->editedObject;
    TextStyle style{};
    style.face = kFaceBold;
    style.kerning = kFixedOne;
    SetTextSelection(0, 10, text);
    SetTextStyle(kCharKerning, &style, 0, text);
    SetTextSelection(6, 10, text);
    SetTextStyle(kApplyFace, &style, 0, text);
    DrawActiveText();

    SeeTextsOf(object);
    ASSERT_EQ(seen.size(), 3u);
    EXPECT_EQ(seen[0].text, "plain ");
    EXPECT_EQ(seen[1].text, "bold");
    EXPECT_EQ(seen[2].text, "second");
    EXPECT_EQ(seen[0].pen.h, 100 * kFixedOne);
    EXPECT_NEAR(seen[1].pen.h, seen[0].pen.h + seen[0].advance, 2);
    EXPECT_GT(seen[2].pen.v, seen[0].pen.v + 12 * kFixedOne);
}

// Each run that is drawn begins at a rounded place, so letters would move.
TEST_F(Texts, StandWhereTheyStoodWhenAMarkPartsThem) {
    TextRecord* const text = Edit("the old harbuor wall");
    const ObjectRef object = hostGlobals->currentView->editedObject;
    TextStyle mark{};
    mark.flags = kTextMisspelled;
    SetTextSelection(8, 15, text);
    SetTextStyle(kApplySetFlags, &mark, 0, text);
    EXPECT_EQ(text->runs->runCount, 3);
    DrawActiveText();
    SeeTextsOf(object);
    ASSERT_EQ(seen.size(), 1u);
    EXPECT_EQ(seen[0].text, "the old harbuor wall");
}

TEST_F(Texts, FillTabsWithLeadersThatStandBelowEachOther) {
    TextRecord* text = Edit("tea\t1\rlemonade\t2");
    std::vector<uint8_t> bytes(TabSetSize(1));
    auto& tabs = *reinterpret_cast<TabSet*>(bytes.data());
    tabs.stopCount = 1;
    tabs.stops[0] = {150 * kFixedOne, kTabLeft, {'.', 0}, 0};
    ParagraphFormat format{};
    format.tabSet = host->StoreTabData(text, &tabs);
    SetTextSelection(0, text->length, text);
    ApplyParagraphFormat(text, kParaTabs, &format);

    seen.clear();
    BeginCustomDrawing()->DrawTextAtPen = SeeText;
    DrawObject(hostGlobals->currentView->editedObject);
    EndCustomDrawing();
    ASSERT_EQ(seen.size(), 6u);
    const double dot = WidthOf(".", ReadRuns(*text)[0].style) * kFixedOne;
    for (const size_t i : {1, 4}) {
        EXPECT_EQ(seen[i].text, std::string(seen[i].text.size(), '.'));
        EXPECT_NEAR(seen[i].pen.h, seen[i - 1].pen.h + seen[i - 1].advance + dot / 2, dot / 2);
        EXPECT_NEAR(seen[i].pen.h + seen[i].advance, 250 * kFixedOne - dot / 2, dot / 2);
    }
    EXPECT_NEAR(seen[1].pen.h + seen[1].advance, seen[4].pen.h + seen[4].advance, 9);

    tabs.stops[0].leader[0] = 0x81; // a Japanese dot
    tabs.stops[0].leader[1] = 0x45;
    format.tabSet = host->StoreTabData(text, &tabs);
    ApplyParagraphFormat(text, kParaTabs, &format);
    SeeTextsOf(hostGlobals->currentView->editedObject);
    ASSERT_EQ(seen.size(), 6u);
    EXPECT_EQ(seen[1].text.substr(0, 4), "\x81\x45\x81\x45");
}

TEST_F(Texts, FillTabsWithTheSignThatWasTypedWhateverLettersAreRoundIt) {
    TextRecord* text = Edit("a\t1");
    SetTextSelection(0, text->length, text);
    for (const char16_t letter : {u'東', u'ở', u'ж'})
        for (const auto& [leader, shown] : {std::pair(0x85, u'…'), {0xB7, u'·'}}) {
            TextStyle style{};
            style.font = SetLetter(letter, 0, 0).font;
            SetTextStyle(kCharFont, &style, 0, text);
            std::vector<uint8_t> bytes(TabSetSize(1));
            auto& tabs = *reinterpret_cast<TabSet*>(bytes.data());
            tabs.stopCount = 1;
            tabs.stops[0] = {150 * kFixedOne, kTabLeft, {uint8_t(leader), 0}, 0};
            ParagraphFormat format{};
            format.tabSet = host->StoreTabData(text, &tabs);
            ApplyParagraphFormat(text, kParaTabs, &format);
            SeeTextsOf(hostGlobals->currentView->editedObject);
            ASSERT_EQ(seen.size(), 3u);
            EXPECT_EQ(LettersOf(seen[1].text, seen[1].font)[0], shown) << int(letter);
        }
}

// Of all that is seen of a layout: its positions, and its places in millionths of a point.
std::vector<int64_t> NumbersOf(const TextLayout& layout) {
    std::vector<int64_t> numbers;
    const auto add = [&](std::initializer_list<double> places) {
        for (const double place : places) numbers.push_back(std::llround(place * 1e6));
    };
    add({layout.width, layout.height});
    for (const TextLine& line : layout.lines) {
        numbers.insert(numbers.end(), {line.start, line.end, line.paragraph});
        add({line.left, line.baseline, line.width, line.height});
        for (const double edge : line.edges) add({edge});
        for (const TextPiece& piece : line.pieces) {
            numbers.insert(numbers.end(), {piece.start, piece.length, int64_t(piece.run)});
            numbers.insert(numbers.end(), piece.shown.begin(), piece.shown.end());
            add({piece.left, piece.width});
        }
    }
    return numbers;
}

// With the entry behind the last run.
// Where each run begins, its style, and how many runs have each of these.
std::vector<int32_t> RunTable(const TextRecord& text) {
    std::vector<int32_t> table;
    for (int16_t i = 0; i <= text.runs->runCount; i++) {
        table.push_back(text.runs->runs[i].start);
        table.push_back(text.runs->runs[i].style);
    }
    for (int16_t i = 0; i < text.runs->styleCount; i++) table.push_back(text.styles[i].useCount);
    return table;
}

// A text keeps its last layout, and lays out anew only what has changed; its runs move as if written anew.
TEST_F(Texts, AreLaidOutAfterEachChangeAsIfTheyWereNew) {
    std::mt19937 random(5);
    const auto below = [&](int32_t limit) { return int32_t(random() % uint32_t(limit)); };
    constexpr int32_t kKeys[] = {'a', 'a', 't', 'W', 'i', 'i', 'l', 'm', 'n',  't',  'o',    'o',
                                 'e', ' ', ' ', ' ', '-', '-', 8,   8,   '\t', '\3', '\x1f', '\r'};
    constexpr int32_t kJapaneseKeys[] = {0x8D60, 0x82CC, 0x8C60, 0x8365, 0x8142, 0x8175, 0x8176, 0x8C60,
                                         'W',    'i',    ' ',    '.',    8,      8,      '\t',   '\r'};
    for (const auto& [growsWithLines, isJapanese] :
         {std::pair{false, false}, {true, false}, {false, true}, {true, true}}) {
        const std::span<const int32_t> western = kKeys, keys = isJapanese ? kJapaneseKeys : western;
        TextRecord* text = Edit("", 90);
        text->fitsWidth = growsWithLines;
        TextStyle japanese{};
        japanese.font = GetFontNumber(reinterpret_cast<const uint8_t*>("\11IPAGothic"));
        if (isJapanese) SetTextStyle(kCharFont, &japanese, 0, text);
        const auto between = [&](int32_t place) { return AdjustTextPosition(text, place, 0); };
        for (int i = 0; i < 300; i++) {
            const int32_t position = between(below(text->length + 1)), length = below(20);
            SetTextSelection(position, between(std::min(position + (i % 5 ? 0 : length), text->length)),
                             text);
            if (i % 40 == 0) {
                ParagraphFormat format{};
                format.firstIndent = format.spaceBefore = below(9) * kFixedOne;
                format.spaceAfter = below(9) * kFixedOne;
                format.dropCaps = below(3) ? 0 : -1;
                format.dropCapLines = 3;
                format.flags = below(2) ? kParagraphHyphenate : 0;
                constexpr int16_t kAlignments[] = {kAlignLeft, kAlignCenter, kAlignRight, kAlignFull};
                format.justification = kAlignments[below(4)];
                format.wordSpacing[0] = -below(2) * kFixedOne / 2;
                format.wordSpacing[2] = below(3) * kFixedOne;
                ApplyParagraphFormat(text, 0, &format);
            } else if (i % 10 == 0) {
                TextStyle style{};
                style.size = int16_t(8 + below(9));
                style.flags = below(2) ? kTextTitleCase : 0;
                SetTextStyle(kCharSize | kCharCase, &style, 0, text);
            } else if (i % 10 == 5) {
                CopyTextSelection(text);
                SetTextSelection(position, position, text);
                PasteIntoTextRecord(text);
            } else {
                for (int32_t typed = below(4); typed >= 0; typed--)
                    TypeTextKey(text, keys[size_t(below(int32_t(keys.size())))]);
            }
            ASSERT_EQ(NumbersOf(*LayOut(*text)), NumbersOf(LayOutAnew(*text))) << i;
            const std::vector<int32_t> runs = RunTable(*text);
            WriteRuns(*text, ReadRuns(*text));
            ASSERT_EQ(runs, RunTable(*text)) << i;
        }
        EXPECT_GT(text->lineCount, 20);
    }
}

TEST_F(Texts, TellTheOwnerOfTheirChainWhetherAChangeReachedTheEnd) {
    TextRecord* text = Edit("one\rtwo\rthree");
    text->flags |= kTextHasExtension;
    text->extension = AllocateBlock(kLeastExtensionSize, kMovableZeroed);
    text->extension->kind = kTextFlows;
    static int32_t reported;
    AddModule(kToolCodeTextkit,
              [](ToolCall* call) { return reported = static_cast<TextLayoutRequest*>(call->params)->line; });
    SetTextSelection(4, 4, text);
    TypeTextKey(text, '\b');
    EXPECT_EQ(reported, 3) << "the lines that it had";
    SetTextSelection(9, 9, text);
    TypeTextKey(text, 'x');
    EXPECT_EQ(reported, -99);
}

// As the speller replaces a word, and the type palette changes paragraphs and characters.
TEST_F(Texts, HaveTheChangesOfModulesUndone) {
    TextRecord* text = Edit("one teh\rthree");
    const ObjectRef object = hostGlobals->currentView->editedObject;
    const auto state = [&] {
        const CurrentText now(object);
        const TextLayout layout = *LayOut(*now);
        return std::tuple(std::string(CharactersOf(*now)), layout.lines[0].left, layout.height);
    };
    std::vector states{state()};
    BeginUndoGroup();
    SetTextSelection(4, 7, text);
    host->RecordTextDeletion();
    DeleteSelectedText(text);
    InsertText("these", 5, text);
    EndUndoGroup();
    states.push_back(state());

    host->RecordTextDeletion();
    InsertText(" too", 4, text);
    states.push_back(state());

    BeginUndoGroup();
    Align(text, kAlignRight);
    TextStyle large{};
    large.size = 30;
    SetTextStyle(kCharSize, &large, 0, text);
    EndUndoGroup();
    states.push_back(state());

    for (size_t i = states.size() - 1; i-- > 0;) EXPECT_TRUE(Undo() && state() == states[i]) << i;
    for (size_t i = 1; i < states.size(); i++) EXPECT_TRUE(Redo() && state() == states[i]) << i;
}

// Records of one text rest on each other.
TEST_F(Texts, ComeBackAsTheyWereInWhateverOrderTheyAreChangedUndoneAndRedone) {
    Edit(std::string(40, 'a') + '\r' + std::string(60, 'b'));
    const ObjectRef object = hostGlobals->currentView->editedObject;
    const auto state = [&] {
        const CurrentText now(object);
        std::string all(CharactersOf(*now));
        for (const StyledRun& run : ReadRuns(*now))
            all += ' ' + std::to_string(run.start) + '/' + std::to_string(run.style.face);
        return all;
    };
    std::mt19937 random(3);
    std::vector states{state()};
    for (size_t at = 0, round = 0; round < 400; ++round) {
        const auto act = random() % 5;
        if (act == 0 || act == 1) {
            EXPECT_EQ(Undo(), at > 0);
            at -= at > 0;
        } else if (act == 2) {
            EXPECT_EQ(Redo(), at + 1 < states.size());
            at += at + 1 < states.size();
        } else {
            InsertObject(object);
            const auto start = int32_t(random() % 90);
            SetTextSelection(start, start + int32_t(random() % 4), nullptr);
            BeginUndoGroup();
            host->RecordTextDeletion();
            InsertText("wxyz", int32_t(random() % 5), nullptr);
            TextStyle style{};
            style.face = uint8_t(random() % 4);
            SetTextSelection(start, start + 9, nullptr);
            SetTextStyle(kApplyFace, &style, 0, nullptr);
            EndUndoGroup();
            states.resize(++at);
            states.push_back(state());
        }
        ASSERT_EQ(state(), states[at]) << round;
    }
}

TEST_F(Texts, GrowAwayFromWhereTheyWereStarted) {
    for (const auto& [justification, share] :
         {std::pair{kAlignLeft, 0.0}, {kAlignCenter, 0.5}, {kAlignRight, 1.0}}) {
        TextRecord* text = Edit("", 10);
        text->fitsWidth = 1;
        Align(text, justification);
        for (const char* letters : {"some", " letters"}) {
            InsertText(letters, int32_t(strlen(letters)), text);
            RelayoutText(text);
            const FixedRect frame = FrameOf(*text);
            const double left = frame.left / double(kFixedOne), right = frame.right / double(kFixedOne);
            EXPECT_GT(right - left, 20);
            EXPECT_NEAR(left + share * (right - left), 100, 0.01) << justification;
        }
        DrawActiveText();
    }
}

std::vector<std::pair<std::string, int32_t>> runAngles;

int32_t SeeRun(int16_t length, const char* text, const TextRunLayout*, const TextLineLayout*, int32_t) {
    runAngles.emplace_back(std::string(text, size_t(length)), hostGlobals->currentView->settings->textAngle);
    return 0;
}

// As the DXF module makes a text, turns it, and writes it again.
TEST_F(Texts, AreBuiltRunByRunInTheirObjects) {
    const ObjectRef object = MakeShape(kObjKindText, Rect(188, 100, 200, 100)); // no width: it grows
    hostGlobals->textDrawMode = 1;
    hostGlobals->textEditMode = hostGlobals->relayoutMode = 1;
    ASSERT_NE(InsertObject(object), -1);
    TextRecord* text = hostGlobals->currentView->text;
    host->BeginTextEdit(text);
    text->fitsWidth = 1;
    SetTextSelection(0, 0, text);
    const ParagraphFormat format{};
    ApplyParagraphFormat(text, kParaJustification, &format);
    SetTextSelection(0, 9, text);
    TextStyle style{};
    style.font = int16_t(GetFontNumber(reinterpret_cast<const uint8_t*>("\5Arial")));
    style.SetSize(12 * kFixedOne);
    style.fill = host->GetCurrentTextFill();
    style.scaleH = style.scaleHDenominator = style.scaleV = style.scaleVDenominator = 1;
    SetTextStyle(0x50000F, &style, 0, text);
    for (const char* run : {"plain ", "lined"}) {
        InsertText(run, int32_t(strlen(run)), text);
        RelayoutText(text);
        style.face ^= kFaceUnderline;
        SetTextStyle(15, &style, 0, text);
    }
    ReleaseAttribute(style.fill);
    ASSERT_EQ(DrawActiveText(), kNoError);
    hostGlobals->textDrawMode = 0;
    hostGlobals->textEditMode = hostGlobals->relayoutMode = 0;
    const ZVFixedPoint corner{200 * kFixedOne, 100 * kFixedOne};
    ASSERT_EQ(RotateObject(object, 45 * kFixedOne, &corner), kNoError);

    runAngles.clear();
    BeginCustomDrawing()->DrawTextRun = SeeRun;
    DrawObject(object);
    EndCustomDrawing();
    using Run = std::pair<std::string, int32_t>;
    EXPECT_EQ(runAngles, (std::vector{Run{"plain ", 450}, Run{"lined", 450}}));
}

TEST_F(Texts, TakeWhatHappensToTheirObjectsWhileTheyAreEdited) {
    Edit("moved");
    const ObjectRef object = hostGlobals->currentView->editedObject;
    const AttributeRef cyan = hostGlobals->processCyan;
    SetTextObjectFill(object, cyan);
    MoveObjectBy(object, 10 * kFixedOne, 20 * kFixedOne);
    DrawActiveText();
    EXPECT_EQ(PlacedAt(object).top, 120 * kFixedOne);
    EXPECT_EQ(PlacedAt(object).left, 110 * kFixedOne);
    EXPECT_EQ(ReadRuns(*RecordOf(object))[0].style.fill, cyan);

    // What is typed after a change began is undone with it.
    AddToSelection(object);
    ApplyObjectOperation(kOperationText, nullptr);
    InsertObject(object);
    InsertText("un", 2, nullptr);
    Undo();
    DrawActiveText();
    EXPECT_EQ(CharactersOf(*RecordOf(object)), "moved");

    InsertObject(object);
    DisposeObject(object);
    EXPECT_FALSE(hostGlobals->currentView->text);
}

TEST_F(Texts, ArePastedInTheirColourAfterTheyWereCut) {
    TextRecord* text = Edit("red");
    ColorSpec red;
    MakeColorFromRGB(kRed, &red);
    TextStyle style{};
    style.fill = NewFill(kFillColor, &red, sizeof red, "Red");
    SetTextSelection(0, 3, text);
    SetTextStyle(kCharFill, &style, 0, text);
    ReleaseAttribute(style.fill);
    CopyTextSelection(text);
    DeleteSelectedText(text);
    PasteIntoTextRecord(text);
    EXPECT_EQ(GetFillKind(ReadRuns(*text)[0].style.fill), kFillColor);
}

TEST_F(Texts, KeepTheFormatsOfParagraphsBehindWhatIsTypedOver) {
    const struct {
        int32_t start, end;
        const char *typed, *alignments;
    } cases[] = {{1, 6, "x", "CR"},        {3, 7, "\rnew", "CLR"}, {3, 4, "\r\r", "CLLR"},
                 {0, 4, "Title\r", "CLR"}, {3, 4, ", ", "CR"},     {0, 11, "x", "C"}};
    for (const auto& each : cases) {
        TextRecord* text = EditAligned();
        SetTextSelection(each.start, each.end, text);
        InsertText(each.typed, int32_t(strlen(each.typed)), text);
        EXPECT_EQ(Alignments(*text), each.alignments) << each.start << ' ' << each.typed;
    }
}

// A paragraph with its return is cut, copied and pasted.
TEST_F(Texts, KeepTheFormatsOfParagraphsThatArePasted) {
    const struct {
        const char* name;
        int32_t start, end, target;
        const char *cut, *pasted;
    } cases[] = {{"the first paragraph, back", 0, 4, 0, "LR", "CLR"},
                 {"the first, behind the second", 0, 4, 4, "LR", "LCR"},
                 {"the second, to the front", 4, 8, 0, "CR", "LCR"},
                 {"the last with the return before it", 7, 11, 7, "CL", "CLR"},
                 {"a part", 1, 2, 5, "CLR", "CLR"},
                 {"from one into the next", 1, 6, 0, "CR", "CCR"},
                 {"everything", 0, 11, 0, "C", "CLR"}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        TextRecord* text = EditAligned();
        SetTextSelection(each.start, each.end, text);
        CopyTextSelection(text);
        DeleteSelectedText(text);
        EXPECT_EQ(Alignments(*text), each.cut);
        SetTextSelection(each.target, each.target, text);
        PasteIntoTextRecord(text);
        EXPECT_EQ(Alignments(*text), each.pasted);
        EXPECT_EQ(text->selectionStart, each.target + each.end - each.start);
    }
}

} // namespace
