// The menus that change fonts, sizes, styles and alignments, on texts of the host and of a module.
#include "Core/API/CurveText.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Output/Report/Report.h"
#include "Program/Scenes/Testing/SceneTest.h"

namespace {
struct TextMenus : SceneTest {
    TextMenus() : SceneTest({"pathtext"}) {}

    static std::string Describe(const TextStyle& style) {
        uint8_t font[256];
        host->GetFontName(style.font, font);
        return NameOf(font) + " " + std::to_string(style.size) + (style.face & kFaceBold ? " bold" : "") +
               (style.face & kFaceItalic ? " italic" : "");
    }
    // The characters of each style, and the style behind them.
    static std::string Styles(ObjectRef object) {
        const CurrentText text(object);
        const TextRuns runs = ReadRuns(*text);
        std::string styles;
        for (size_t i = 0; i < runs.size(); ++i) {
            const int32_t end = i + 1 < runs.size() ? runs[i + 1].start : text->length;
            styles +=
                std::string(CharactersOf(*text).substr(size_t(runs[i].start), size_t(end - runs[i].start))) +
                ": " + Describe(runs[i].style) + "\n";
        }
        return styles;
    }
    static void Lock(ObjectRef object, int32_t position, uint32_t lock) {
        const CurrentText text(object);
        TextStyle style{};
        style.flags = lock;
        host->SetTextSelection(position, position + 1, &*text);
        host->SetTextStyle(kApplySetFlags, &style, 0, &*text);
        host->DrawTextRecord(&*text, object);
    }
};
} // namespace

TEST_F(TextMenus, LettersKeepWhatIsLocked) {
    Play("menu \"Font > Liberation Sans\"\n text 20,20 abcd\n rectangle 10,10 90,90\n select all\n menu "
         "Group");
    const ObjectRef text = host->GetMember(Objects()[0], 0);
    Lock(text, 0, kTextFontLocked);
    Lock(text, 1, kTextStyleLocked);
    Lock(text, 2, kTextSizeLocked);
    const std::string before = Styles(text);
    Play("menu \"Font > Liberation Mono\"\n menu Bold\n menu Larger");
    EXPECT_EQ(Styles(text), "a: Liberation Sans 13 bold\nb: Liberation Mono 13\n"
                            "c: Liberation Mono 12 bold\nd: Liberation Mono 13 bold\n");
    Play("undo\n undo\n undo");
    EXPECT_EQ(Styles(text), before);
}

TEST_F(TextMenus, TypingBesideASignOfAnotherFontGoesOnInThatOfTheText) {
    Play("menu \"Font > Liberation Sans\"\n tool TEXT\n click 100,100\n type \"5 ₽\"\n key control+a\n "
         "menu \"Font > Liberation Mono\"\n key end\n type /kg\n key home\n key right\n key right\n "
         "key right\n type s");
    EXPECT_EQ(Styles(Objects()[0]),
              "5 : Liberation Mono 12\n\xBE: DejaVu Sans Further 12\ns/kg: Liberation Mono 12\n");
}

TEST_F(TextMenus, AStyleChosenAtTheCaretIsAStepOfItsOwn) {
    Play("menu \"Font > Liberation Sans\"\n tool TEXT\n click 100,100\n type one\n menu Italic\n type two");
    const ObjectRef text = Objects()[0];
    EXPECT_EQ(Styles(text), "one: Liberation Sans 12\ntwo: Liberation Sans 12 italic\n");
    Play("undo\n type six");
    EXPECT_EQ(Styles(text), "one: Liberation Sans 12\nsix: Liberation Sans 12 italic\n");
    Play("undo\n undo\n type ten");
    EXPECT_EQ(Styles(text), "oneten: Liberation Sans 12\n");
    Play("undo\n undo");
    EXPECT_TRUE(Objects().empty());
}

TEST_F(TextMenus, ReachLetteringAlsoWhileItIsEdited) {
    Play("oval 50,50 250,250\n tool \"Path Text\"\n click 60,100\n type Sailing\n key control+a\n menu Bold\n"
         "key escape");
    const auto styleOfLettering = [] {
        for (const ObjectRef object : Objects()) {
            TextSelectionStyleParams told{};
            told.object = object;
            host->SendObjectMessage(object, kMsgGetTextSelectionStyle, &told);
            if (told.answered) return Describe(told.style);
        }
        return std::string();
    };
    const std::string bold = styleOfLettering();
    EXPECT_TRUE(bold.ends_with("12 bold")) << bold;
    Play("select all\n menu Larger\n menu Bold");
    EXPECT_TRUE(styleOfLettering().ends_with(" 13"));
    Play("undo\n undo");
    EXPECT_EQ(styleOfLettering(), bold);
}

// IPAGothic has no Polish and D050000L no letters at all, but signs on the keys of the Latin ones.
TEST_F(TextMenus, EachLetterTakesTheChosenFontOrStaysWhatItIs) {
    const std::string letters = "Łódź ∑∫ Жук caf";
    Play("line 50,100 500,100\n tool \"Path Text\"\n click 50,100\n type \"" + letters +
         "\"\n key escape\n tool ARRW\n text 20,200 \"" + letters +
         " ✓\"\n select all\n menu \"Font > Liberation Sans\"");
    const ObjectRef text = Objects().back();
    const Report before = MakeReport();
    const auto textsNow = [] {
        const Report report = MakeReport();
        std::vector<std::string> texts;
        for (const ReportedObject& object : report.pages[0].objects)
            texts.push_back(object.text.value_or(""));
        return texts;
    };
    const std::vector<std::string> texts = textsNow();
    Play("menu \"Font > D050000L\"");
    for (const std::string& shown : textsNow())
        EXPECT_TRUE(shown.empty() || shown.starts_with("Ł➳❄ź ∑∫ Жук ❃❁❆")) << shown;
    for (const char* font : {"IPAGothic", "Z003", "Symbol", "Liberation Serif", "IPAGothic"})
        Play("menu \"Font > " + std::string(font) + "\"");
    EXPECT_EQ(textsNow(), texts);
    EXPECT_TRUE(Styles(text).find("d: IPAGothic") != std::string::npos) << Styles(text);
    const Report after = MakeReport();
    Play("save fonts.orvane");
    Play("undo\n undo\n undo\n undo\n undo\n undo");
    EXPECT_EQ(MakeReport().pages, before.pages);
    Play("open fonts.orvane");
    EXPECT_EQ(MakeReport().pages, after.pages);
}
