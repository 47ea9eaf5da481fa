#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Output/Report/Report.h"
#include "TOOLPROJ/typesheet/Testing/TypeTest.h"

#include <gmock/gmock.h>

#include <fstream>
#include <iterator>

namespace {
using testing::HasSubstr;

// Three paragraphs: Base is 14 points, Bold is based on it, and Slanted on that.
struct Styles : TypeTest {
    Styles() {
        Write("aa\\nbb\\ncc");
        Play("menu \"Text > Type\"\nin Type tab Styles; press \"Character styles\"");
        Select(0, 2);
        Play("in Type tab Character; Size=14\n" + Saving("Base"));
        Select(3, 5);
        Play("in Type tab Character; Style=\"C  - Base\"; press Bold\n" + Saving("Bold"));
        Select(6, 8);
        Play("in Type tab Character; Style=\"C  - Bold\"; press Italic\n" + Saving("Slanted"));
    }

    static std::string Saving(const std::string& name, const std::string& more = "") {
        return "answer Name=" + name + " " + more + "; press Save\nin Type tab Styles; press Create\n";
    }
    static std::string Replacing(const std::string& name, const std::string& more = "") {
        return "answer Name=" + name + " " + more +
               "; press Save\nanswer press OK\nin Type tab Styles; press Create\n";
    }

    static TypeStyleRecord* Named(const std::string& name) {
        for (auto style = host->GetFirstStyle(); style; style = host->GetNextStyle(style))
            if (auto* record = host->GetStyleRecord(style);
                record->name == name && !(record->flags & kNamedStyleDeleted))
                return record;
        return nullptr;
    }
    static std::string BaseOf(const std::string& name) {
        return Named(name)->basedOn ? host->GetStyleRecord(Named(name)->basedOn)->name : "";
    }

    std::string Saved() {
        Play("answer all.STY\nin Type File=\"Save style...\"");
        std::ifstream file(Written("all.STY"), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    std::string Loading(const std::string& bytes) {
        std::ofstream(Written("other.STY"), std::ios::binary) << bytes;
        return "answer " + Written("other.STY") + "\nin Type File=\"Load style...\"";
    }
};

TEST_F(Styles, AStyleDefinesOnlyWhatDiffersFromItsBase) {
    EXPECT_EQ(Named("Base")->style.typeStyleMask, ~0u);
    EXPECT_EQ(Named("Bold")->style.typeStyleMask, kCharBold);
    EXPECT_EQ(Named("Slanted")->style.typeStyleMask, kCharItalic);
    EXPECT_EQ(StyleAt(6).face, kFaceBold | kFaceItalic);
    EXPECT_EQ(Shown(104), "C  - Slanted");

    Play("in Type tab Character; Kerning=Tighten Width=80; press Apply; tab Styles");
    EXPECT_EQ(Shown(104), "C  - Slanted+++");
    EXPECT_THAT(Shown(701),
                testing::StartsWith(
                    "Slanted + Kerning: Tight 0.5 Pt; ScaledX 80% \r\nSlanted is: Bold + Style:  Italic \r\n"
                    "Bold is: Base + Style:  Bold \r\nBase is: Font: "));
    Select(0, 8);
    EXPECT_THAT(Shown(701), HasSubstr("Multiple Styles"));
}

TEST_F(Styles, ReplacingReachesDependentsAndTextsButNotWhatTheyHaveOfTheirOwn) {
    Select(3, 4);
    Play("in Type tab Character; Size=9; press Apply");
    Select(0, 2);
    PlayUndoably("in Type Size=30; press Underline\n" + Replacing("Base"));
    EXPECT_EQ(StyleAt(0).size, 30);
    EXPECT_EQ(StyleAt(3).size, 9);
    EXPECT_EQ(StyleAt(3).face, kFaceBold | kFaceUnderline);
    EXPECT_EQ(StyleAt(6).size, 30);
    EXPECT_EQ(StyleAt(6).face, kFaceBold | kFaceItalic | kFaceUnderline);
    EXPECT_EQ(BaseOf("Base"), "");
}

TEST_F(Styles, AnotherFontInAStyleKeepsTheLettersOfItsTexts) {
    Select(1, 1);
    Play("type \"Łódź ∑ Жук\"");
    Select(0, 1);
    PlayUndoably("in Type tab Character; Font=Z003\n" + Replacing("Base"));
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "aŁódź ∑ Жукa\nbb\ncc");
    uint8_t font[256];
    host->GetFontName(StyleAt(1).font, font);
    EXPECT_EQ(NameOf(font), "Z003 CE");
}

// 0 for a style that leaves the colour of the letters alone.
TEST_F(Styles, TakeTheColoursThatTheSelectionHasAndTheDialogShows) {
    Select(0, 2);
    Play("fill red\n" + Saving("Plain") + Saving("Filled", "Fill=yes") + Saving("Inked", "Ink=yes"));
    const AttributeRef red = StyleAt(0).fill;
    EXPECT_NE(red, hostGlobals->blackFill);
    EXPECT_EQ(Named("Plain")->style.fill, AttributeRef{});
    EXPECT_EQ(Named("Filled")->style.fill, red);
    EXPECT_EQ(Named("Inked")->style.fill, red);
    Play("menu \"Show Text Ruler\"\nsize document 930,600\nanswer 2\nin document press 1150");
    const AttributeRef other = StyleAt(0).fill;
    EXPECT_NE(other, red);
    Play(Saving("Other", "Ink=yes Fill=no") + Saving("Another", "Fill=yes"));
    EXPECT_EQ(Named("Other")->style.fill, AttributeRef{});
    EXPECT_EQ(Named("Another")->style.fill, other);
    EXPECT_EQ(StyleAt(0).fill, other);
    Play("in Type tab Character; Size=30\n" + Replacing("Another"));
    EXPECT_EQ(Named("Another")->style.size, 30);
    EXPECT_EQ(StyleAt(0).fill, other) << "a style that is replaced keeps its colour";
}

TEST_F(Styles, ACircularBaseIsRefusedAndTheReplacementGoesOn) {
    Select(0, 2);
    Play("in Type tab Character; Size=18\n" + Replacing("Base", "\"Based on\"=\"C  - Slanted\""));
    EXPECT_THAT(MakeReport().alerts, testing::Contains("Circular Styles are not Allowed"));
    EXPECT_EQ(BaseOf("Base"), "");
    EXPECT_EQ(StyleAt(6).size, 18);
}

TEST_F(Styles, DeletingMovesDependentsToTheBase) {
    PlayUndoably("answer Style=\"C  - Bold\"; press OK\nin Type press Delete");
    EXPECT_EQ(Named("Bold"), nullptr);
    EXPECT_EQ(BaseOf("Slanted"), "Base");
    EXPECT_EQ(Named("Slanted")->style.typeStyleMask, kCharBold | kCharItalic);
    EXPECT_EQ(StyleAt(3).face, kFaceBold);
}

TEST_F(Styles, AParagraphStyleCarriesItsTabs) {
    Play("menu \"Show Text Ruler\"\nin document click 1205 175,5\nin Type press \"Paragraph styles\"");
    PlayUndoably(Saving("List", "\"Font attributes\"=no"));
    Select(0, 0);
    Play("in Type Style=\"¶  - List\"; press Apply; tab Indent; Right=1; press Apply");
    EXPECT_EQ(TabsAt(0), "60L");
    Select(6, 6);
    Play("in document click 1205 215,5\nin Type Right=2; tab Paragraph; press Center");
    const Fixed own = FormatAt(0).rightIndent;
    PlayUndoably(Replacing("List", "\"Font attributes\"=no"));
    EXPECT_EQ(TabsAt(0), "60L 100L");
    EXPECT_EQ(FormatAt(0).justification, kAlignCenter);
    EXPECT_EQ(FormatAt(0).rightIndent, own);
    EXPECT_EQ(FormatAt(6).rightIndent, 2 * own);
    EXPECT_EQ(TabsAt(3), "");
    PlayUndoably("in Type tab Paragraph; press Right\n" + Replacing("List", "\"Font attributes\"=yes"));
    EXPECT_EQ(FormatAt(0).justification, kAlignRight) << "its texts follow also when it gets a type style";
}

TEST_F(Styles, NamesAreCheckedAndCutBeforeTheyAreLookedUp) {
    Play("answer Name=a+b; press Save; press Cancel\nanswer press OK\nin Type press Create");
    EXPECT_EQ(host->CountStyles(), 3);
    const std::string name(40, 'n');
    Play(Saving(name) + Replacing(name));
    EXPECT_EQ(host->CountStyles(), 4);
}

TEST_F(Styles, AFileBringsThemIntoAnotherDocument) {
    const std::string file = Saved();
    EXPECT_EQ(file.substr(4, 8), std::string("\1\0\0\0\1\0\0\0", 8));
    EXPECT_EQ(Objects().size(), 1u);
    Play("new");
    ASSERT_EQ(Named("Base"), nullptr);
    PlayUndoably(Loading(file));
    ASSERT_NE(Named("Slanted"), nullptr);
    EXPECT_EQ(BaseOf("Slanted"), "Bold");
    EXPECT_EQ(Named("Slanted")->style.size, 14);
    EXPECT_TRUE(Objects().empty());
}

TEST_F(Styles, ADamagedFileChangesNothing) {
    const std::string file = Saved();
    std::string shortened = file.substr(0, file.size() - 30);
    shortened[0] = char(shortened.size() - 12);
    shortened[1] = char((shortened.size() - 12) >> 8);
    Play("new");
    for (const std::string& damaged : {file.substr(0, 7), file.substr(0, file.size() - 1), shortened}) {
        const std::string acts = Loading(damaged);
        Play(acts.substr(0, acts.find('\n')) + "\nanswer OK" + acts.substr(acts.find('\n')));
        EXPECT_THAT(MakeReport().alerts.back(), HasSubstr("damaged"));
        EXPECT_EQ(host->CountStyles(), 0);
        EXPECT_TRUE(Objects().empty());
    }
}

TEST_F(Styles, ACircleFromAFileDoesNotHang) {
    Named("Base")->basedOn = StyleAt(6).typeStyle;
    const std::string file = Saved();
    Play("new\n" + Loading(file));
    ASSERT_EQ(BaseOf("Base"), "Slanted");
    Write("x");
    Select(0, 1);
    Play("in Type Style=\"C  - Bold\"; press Apply");
    EXPECT_THAT(Shown(701), HasSubstr("Slanted is: Bold"));
    Play("in Type tab Character; Size=20\n" + Replacing("Bold"));
    EXPECT_EQ(StyleAt(0).size, 20);
    Play("answer press OK\nin Type press Delete\nanswer press OK\nin Type press Delete");
}
} // namespace
