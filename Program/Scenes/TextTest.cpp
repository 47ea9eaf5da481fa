#include "Core/API/TextEvents.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "Platform/Windows/User/Testing/Screen.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <cmath>

namespace {
class TextTool : public SceneTest {
protected:
    TextTool() { Play("tool TEXT"); }

    // All texts of the page, with a bar between them.
    static std::string Texts() {
        std::string texts;
        const Report report = MakeReport();
        for (const ReportedObject& object : report.pages[0].objects)
            texts += (&object == &report.pages[0].objects[0] ? "" : "|") + object.text.value_or("?");
        return texts;
    }
    static TextRecord& Edited() { return *hostGlobals->currentView->text; }

    // The place behind so many characters of the first line of a text at 100,100.
    static double Behind(const std::string& characters) {
        TextStyle style;
        host->GetCurrentTextStyle(&style);
        return 100 + WidthOf(characters, style);
    }
    static std::string At(const std::string& characters) {
        return std::to_string(Behind(characters)) + ",106";
    }
};

TEST_F(TextTool, EditsByKeys) {
    const std::pair<const char*, const char*> cases[] = {
        {"key backspace\n key left\n key delete", "one two\nthr"},
        {"key home\n type X", "one two\nXthree"},
        {"key control+home\n key end\n type X", "one twoX\nthree"},
        {"key home\n key backspace", "one twothree"},
        {"key control+left\n key control+left\n type X", "one Xtwo\nthree"},
        {"key shift+left\n key shift+left\n key shift+right\n type X", "one two\nthreX"},
        {"key shift+home\n key right\n key shift+return\n key tab", "one two\nthree\v\t"},
        {"key up\n key up\n type X", "Xone two\nthree"},
        {"key control+home\n key end\n key down\n key up\n type X", "one twoX\nthree"},
        {"key shift+home\n key control+x\n key control+home\n key control+v\n key control+v",
         "threethreeone two\n"},
        {"key shift+home\n compose k ka \xc3\xa9\n type !", "one two\n\xc3\xa9!"},
    };
    for (const auto& [keys, text] : cases) {
        Play("new\n tool TEXT\n click 100,100\n type \"one two\"\n key return\n type three\n" +
             std::string(keys));
        EXPECT_EQ(Texts(), text) << keys;
    }
}

TEST_F(TextTool, TakesTheLettersOfAllAlphabets) {
    const std::string words = "Łódź, Αθήνα, Москва, Việt Nam, 東京 Tokyo é ≤";
    Play("text 100,100 \"" + words + "\"\n click 100,300\n type \"" + words +
         "\"\n key escape\n tool TEXT\n click 100,500\n compose ト 東 東京\n type \" 1\"\n key escape");
    const std::string all = words + "|" + words + "|東京 1";
    EXPECT_EQ(Texts(), all);
    const Report before = MakeReport();
    Play("save letters.orvane\n open letters.orvane");
    EXPECT_EQ(MakeReport().pages, before.pages);
    EXPECT_EQ(FailureOf("text 10,10 \"a 10⁻³\""),
              "The program doesn't know the letter \"⁻\", whatever the font.");
}

TEST_F(TextTool, TypingGoesOnInItsFontBehindComposedLetters) {
    Play("click 100,100\n type \"Say \"");
    const int16_t font = TypingStyle(Edited()).font;
    Play("compose にほん 日本\n type \" to them\"");
    EXPECT_EQ(Texts(), "Say 日本 to them");
    EXPECT_EQ(TypingStyle(Edited()).font, font);
}

TEST_F(TextTool, LettersOfNoCharacterSetBecomeThoseThatLookTheSame) {
    Play("text 100,100 \"Știință\"\n tool TEXT\n click 100,300\n type \"Ț 5\u202F€\"\n key escape");
    EXPECT_EQ(Texts(), "Ştiinţă|Ţ 5\u00A0€");
}

TEST_F(TextTool, LettersStayTheSameInOtherFontsAndHaveCapitals) {
    Play("text 100,100 \"žluťoučký кот άλφα ÿ ß 東\"");
    EditText(Objects().at(0));
    TextRecord& text = Edited();
    host->SetTextSelection(0, text.length, &text);
    TextStyle style{};
    style.font = host->GetFontNumber(reinterpret_cast<const uint8_t*>("\17Times New Roman"));
    style.flags = kTextAllCaps;
    host->SetTextStyle(kCharFont | kApplySetFlags, &style, 0, &text);
    std::u16string shown;
    const TextLayout layout = *LayOut(text);
    for (const TextPiece& piece : layout.lines[0].pieces) {
        const int16_t font = layout.runs[piece.run].style.font;
        shown += LettersOf(piece.shown, font);
        EXPECT_TRUE(ShownFace(font).face == "Times New Roman" || piece.shown == "\x93\x8C") << piece.shown;
    }
    EXPECT_EQ(ToUTF8(shown), "ŽLUŤOUČKÝ КОТ ΆΛΦΑ Ÿ ß 東");
    Play("key escape");
    EXPECT_EQ(Texts(), "žluťoučký кот άλφα ÿ ß 東");
}

TEST_F(TextTool, ShadowedLettersAreFullOverAGreyShadow) {
    Play("text 100,100 HHH");
    EditText(Objects().at(0));
    host->SetTextSelection(0, 3, nullptr);
    TextStyle style{};
    style.face = kFaceShadow | kFaceBold;
    style.size = 72;
    host->SetTextStyle(kApplyFace | kCharSize, &style, 0, nullptr);
    host->RelayoutText(nullptr);
    Play("key escape\n select none");
    const std::vector<uint32_t> pixels = ViewPixels();
    EXPECT_GT(std::ranges::count(pixels, 0u), 1000);
    EXPECT_GT(std::ranges::count(pixels, 0xA0A0A0u), 100);
}

TEST_F(TextTool, SelectsByTheWidthsOfTheLetters) {
    Play("click 100,100\n type \"illicit WOW word\"\n click 300,300\n click " + At("illicit") +
         "\n type \",\"");
    EXPECT_EQ(Texts(), "illicit, WOW word") << "and the text that stayed empty is gone";
    Play("drag " + At("illicit, WOW") + " " + At("illicit, W") + "\n type E");
    EXPECT_EQ(Texts(), "illicit, WE word");
    Play("double " + At("illicit, WE wo") + "\n type \"are\"");
    EXPECT_EQ(Texts(), "illicit, WE are");
    Play("hold shift\n click " + At("ill") + "\n release shift\n key delete");
    EXPECT_EQ(Texts(), "ill");
}

TEST_F(TextTool, GoesByWholeWordsOfAllAlphabets) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"całkiem nie", "X nie", "całkiem Xnie"},
        {"ещё раз", "X раз", "ещё Xраз"},
        {"Ήλιος και", "X και", "Ήλιος Xκαι"},
        {"don’t 'go'", "X 'go'", "don’t 'Xgo'"},
        {"アイウがんばる", "Xがんばる", "アイウXがんばる"}, // as bytes they end in "A", "C" and "E"
    };
    for (const auto& [text, replaced, stepped] : cases) {
        const std::string begun = "new\n text 100,100 \"" + std::string(text) + "\"\n tool TEXT\n ";
        Play(begun + "double 103,106\n type X");
        EXPECT_EQ(Texts(), replaced);
        Play(begun + "click 103,106\n key control+home\n key control+right\n type X");
        EXPECT_EQ(Texts(), stepped);
    }
}

TEST_F(TextTool, PutsTheCaretBehindTheLastLetterOfAJapaneseLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"key control+home\n key end\n key end\n type X", "日本語のテXキストは長いです"},
        {"key control+home\n key end\n key down\n key home\n type X", "日本語のテXキストは長いです"},
        {"key control+home\n key end\n key down\n type X", "日本語のテキストは長Xいです"},
        {"click 159,106\n type X", "日本語のテXキストは長いです"},
        {"drag 101,106 170,106\n type X", "Xキストは長いです"},
    };
    for (const auto& [acts, text] : cases) {
        Play("new\n tool TEXT\n drag 100,100 160,130\n type 日本語のテキストは長いです\n " +
             std::string(acts));
        EXPECT_EQ(Texts(), text) << acts;
    }
}

TEST_F(TextTool, HasTheCaretAtTheEndWhenAllIsSelected) {
    Play("click 100,100\n type \"one\\ntwo\"\n key control+a\n key end\n type !");
    EXPECT_EQ(Texts(), "one\ntwo!");
}

TEST_F(TextTool, DeletesSelectedLettersByTheMenuToo) {
    Play("text 100,100 \"one two\"\n tool TEXT\n double 103,106\n menu \"Edit > Delete\"");
    EXPECT_EQ(Texts(), " two");
    EXPECT_EQ(FailureOf("menu \"Edit > Delete\""), "Edit > Delete is dimmed.") << "without a selection";
    Play("undo");
    EXPECT_EQ(Texts(), "one two");
}

TEST_F(TextTool, ShowsTheCaretAndTheSelectionAndLeavesNoTrace) {
    Play("click 100,100\n type \"a     b\"\n key escape\n select none");
    const std::vector<uint32_t> plain = ViewPixels();
    Play("double " + At("a  "));
    EXPECT_EQ(PixelAt(std::round(Behind("a  ")), 106), 0u);
    EXPECT_EQ(PixelAt(Behind("a   "), 106), 0xffffffu);
    Play("key shift+end");
    EXPECT_EQ(PixelAt(Behind("a   "), 106), 0u);
    EXPECT_EQ(PixelAt(Behind("a "), 106), 0xffffffu);
    Play("tool Arrow");
    EXPECT_TRUE(ViewPixels() == plain);
}

TEST_F(TextTool, WrapsInADraggedFrameAndFindsTurnedLetters) {
    Play("drag 100,100 160,130\n type \"some words that need lines\"\n key escape");
    const SceneBounds bounds = BoundsOf(Selected().at(0));
    EXPECT_EQ(bounds.right, 160);
    EXPECT_GT(bounds.bottom, 135);
    const ZVFixedPoint corner{100 * kFixedOne, 100 * kFixedOne};
    host->RotateObject(Objects()[0], -90 * kFixedOne, &corner);
    Play("tool TEXT\n click 94," + std::to_string(Behind("some")) + "\n type X");
    EXPECT_EQ(Texts(), "someX words that need lines");
}

// Those that are typed at once are laid out and stored at once.
TEST_F(TextTool, TakesFastLettersLikeSlowOnes) {
    const std::string words = "The ferry sails again, on a new timetable; all winter it lay still.";
    std::string slowly;
    for (const char letter : words) slowly += std::string("type \"") + letter + "\"\n";
    const std::string quickly = "type \"" + words + "\"\n";
    for (const std::string place : {"click 100,100\n", "drag 100,100 200,110\n"})
        for (const std::string end :
             {"", "key escape", "undo", "undo\n redo", "key left\n key backspace\n undo"}) {
            std::vector<std::vector<ReportedPage>> pages;
            for (const std::string& acts : {slowly, quickly}) {
                Play("new\n tool TEXT\n" + place + acts + end);
                pages.push_back(MakeReport().pages);
            }
            EXPECT_EQ(pages[0], pages[1]) << place << end;
        }
}

TEST_F(TextTool, IsUndoneStepByStepAndGoesOnWhereItWas) {
    std::vector<std::pair<std::vector<ReportedPage>, std::vector<uint32_t>>> states;
    const auto state = [&] {
        Play("tool Arrow");
        return std::pair(MakeReport().pages, ViewPixels());
    };
    states.push_back(state());
    const std::string again = "tool TEXT\n click " + At("on") + "\n";
    for (const std::string& step :
         {std::string("tool TEXT\n click 100,100\n type \"one two\"\n key backspace"),
          again + "key return\n type more", again + "key shift+home\n fill red", again + "compose a ab",
          again + "key shift+home\n key control+x"}) {
        Play(step);
        states.push_back(state());
    }
    for (size_t i = states.size() - 1; i-- > 0;) {
        Play("undo");
        EXPECT_TRUE(state() == states[i]) << i;
    }
    EXPECT_EQ(UndoText(), "");
    for (size_t i = 1; i < states.size(); i++) {
        Play("redo");
        EXPECT_TRUE(state() == states[i]) << i;
    }
    Play("new\n tool TEXT\n click 100,100\n type abc\n key left\n type XY\n undo\n type -");
    EXPECT_EQ(Texts(), "ab-c");
}

TEST_F(TextTool, TellsTheSpellerAndShowsItsMarks) {
    static std::string heard;
    heard.clear();
    AddModule(FourCC("SPEL"), [](ToolCall* call) {
        if (call->message == kMsgSpellCheckText) heard += '?';
        if (call->message != kMsgTextKeyTyped) return 1;
        heard += char(static_cast<TextKeyEvent*>(call->auxData)->character);
        TextStyle marked{};
        marked.flags = kTextMisspelled;
        if (CharactersOf(Edited()) != "teh") return 0;
        host->SetTextSelection(0, 3, nullptr);
        host->SetTextStyle(kApplySetFlags, &marked, 0, nullptr);
        host->SetTextSelection(3, 3, nullptr);
        return 0;
    });
    const auto redPixels = [] {
        return std::ranges::count_if(ViewPixels(),
                                     [](uint32_t pixel) { return pixel >> 16 > (pixel & 0xff) + 60; });
    };
    Play("click 100,100\n type teh");
    EXPECT_EQ(redPixels(), 0);
    Play("type \" \"\n key left\n key escape");
    EXPECT_GT(redPixels(), 5);
    Play("select none\n pen none\n fill white\n rectangle 90,80 200,130");
    EXPECT_EQ(redPixels(), 0) << "what covers the word covers its mark";
    Play("undo");
    Play("tool TEXT\n click " + At("t"));
    FailureOf("context " + At("t") + " the");
    EXPECT_EQ(heard, "teh \x1c?");
}

TEST_F(TextTool, PastedLettersKeepTheirFontInAnotherDocument) {
    Play("click 100,100\n type one\n key control+a\n menu \"Text > Font > Courier New\"\n key control+c\n"
         "document new\n text 100,300 x\n menu \"Text > Font > Times New Roman\"\n"
         "tool TEXT\n click 100,100\n key control+v");
    EXPECT_EQ(ShownFace(TypingStyle(Edited()).font).face, "Courier New");
}

TEST_F(TextTool, WorksBesideTheRulers) {
    Play("menu \"View > Rulers\"");
    RECT ruler, view;
    GetWindowRect(GetDlgItem(host->GetFrontWindow(), 8), &ruler);
    GetWindowRect(GetDlgItem(host->GetFrontWindow(), 1), &view);
    EXPECT_EQ(ruler.bottom - ruler.top, 16);
    EXPECT_EQ(view.top, ruler.bottom);
    Play("click 600,780\n type i");
    EXPECT_EQ(BoundsOf(Objects().at(0)).top, 780);
}

TEST_F(TextTool, TheRulersHaveFiguresWhereThereIsRoom) {
    Play("menu \"View > Rulers\"");
    const HWND ruler = GetDlgItem(host->GetFrontWindow(), 8);
    const auto longTicks = [ruler] { // one at each figure
        const std::vector<uint32_t> pixels = WindowPixels(ruler);
        const size_t width = pixels.size() / 16;
        int count = 0;
        for (size_t x = 0; x < width; ++x) {
            size_t y = 0;
            while (y < 16 && pixels[y * width + x] == 0) ++y;
            count += y == 16;
        }
        return count;
    };
    EXPECT_EQ(longTicks(), 9) << "612 points are 8.5 inches";
    Play("menu Millimeters");
    EXPECT_EQ(longTicks(), 11) << "0, 20, 40 ... 200";
    Play("answer 400\n menu Zoom");
    EXPECT_EQ(longTicks(), 44) << "0, 5, 10 ... 215";
}

TEST_F(TextTool, TheStatusLineCountsFromTheZeroPointOfTheRulers) {
    hostGlobals->currentDocument->rulerZeroPoint = {72, 144};
    char text[32];
    const ZVFixedPoint place{36 * kFixedOne, 216 * kFixedOne};
    EXPECT_TRUE(host->FormatStatusPoint(&place, text, sizeof text));
    EXPECT_STREQ(text, "1.000, -0.500");
}
} // namespace
