#include "TOOLPROJ/typesheet/Testing/TypeTest.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

namespace {
struct Palette : TypeTest {
    Palette() {
        Write("one two\\nthree");
        Play("menu \"Text > Type\"");
    }
};

TEST_F(Palette, ChangesTheSizeOfMixedTextAndNothingElse) {
    Select(0, 3);
    Play("in Type press Bold; Size=20; Kerning=Loosen; Width=80; press Apply");
    Select(8, 13);
    Play(
        "in Type press Italic; Case=Upper; tab Paragraph; press Right; press Apply; tab Character\nfill red");
    TextStyle styles[] = {StyleAt(0), StyleAt(4), StyleAt(9)};
    EXPECT_EQ(styles[0].face, kFaceBold);
    EXPECT_EQ(styles[2].flags, kTextAllCaps);

    Select(0, 13);
    EXPECT_EQ(Shown(201), "");
    PlayUndoably("in Type Size=10.5; press Apply");
    EXPECT_EQ(Shown(201), "10.50");
    for (int32_t position = 0; TextStyle & style : styles) {
        style.SetSize(21 * kFixedOne / 2);
        const TextStyle now = StyleAt(std::exchange(position, position + 5));
        EXPECT_EQ(std::memcmp(&style, &now, sizeof now), 0) << position;
    }
    EXPECT_EQ(FormatAt(0).justification, kAlignLeft);
    EXPECT_EQ(FormatAt(9).justification, kAlignRight);
}

TEST_F(Palette, APressOnWhatIsHalfSetSetsIt) {
    Select(0, 3);
    Play("in Type press Bold; press Apply; tab Hyphens; \"Hyphenation on\"=yes; press Apply");
    Select(0, 13);
    Play("in Type tab Character; press Bold; press Apply; tab Hyphens; \"Hyphenation on\"=yes; press Apply");
    for (const int32_t position : {0, 4, 9}) {
        EXPECT_EQ(StyleAt(position).face, kFaceBold) << position;
        EXPECT_TRUE(FormatAt(position).flags & kParagraphHyphenate) << position;
    }
}

TEST_F(Palette, TheRowOfTheChosenPageComesToTheFront) {
    const HWND palette = host->FindPaletteWindow(FourCC("type"), 0);
    HWND bar = GetWindow(palette, GW_CHILD);
    while (bar && SendMessageA(bar, TCM_GETITEMCOUNT, 0, 0) == 0) bar = GetWindow(bar, GW_HWNDNEXT);
    ASSERT_TRUE(bar);
    const auto placeOf = [&](WPARAM button) {
        RECT place{};
        SendMessageA(bar, TCM_GETITEMRECT, button, reinterpret_cast<LPARAM>(&place));
        return std::pair(int(place.left), int(place.top));
    };
    EXPECT_EQ(placeOf(0), std::pair(0, 21));
    EXPECT_EQ(placeOf(3), std::pair(5, 4));
    Play("in Type click 30,10");
    EXPECT_EQ(host->GetBarCurrentIndex(bar), 3);
    EXPECT_EQ(placeOf(0), std::pair(5, 4));
    Play("in Type click 30,22"); // where the rows overlap
    EXPECT_EQ(host->GetBarCurrentIndex(bar), 3);
}

TEST_F(Palette, EachPageReachesItsParagraphAndShowsItAgain) {
    PlayUndoably("in Type tab Paragraph; \"Line spacing in\"=Percentage; \"Line spacing\"=150; \"Before "
                 "paragraph\"=6\n"
                 "in Type tab Indent; 405=4; \"Drop cap lines\"=1\n"
                 "in Type tab Hyphens; \"Hyphenation on\"=yes; \"Smallest word\"=7\n"
                 "in Type tab Spacing; \"Maximum word\"=200; \"Minimum word\"=110; Widow=yes; press Apply");
    const ParagraphFormat format = FormatAt(9);
    EXPECT_EQ(format.scaledLeading, 0x18000);
    EXPECT_EQ(format.spaceBefore, 6 * kFixedOne);
    EXPECT_EQ(format.wrapMargin, 4 * kFixedOne);
    EXPECT_EQ(format.dropCapLines, 2);
    EXPECT_EQ(format.dropCapCharacters, 1);
    EXPECT_EQ(format.flags, kParagraphHyphenate);
    EXPECT_EQ(format.hyphenWord, 7);
    EXPECT_THAT(format.wordSpacing, testing::ElementsAre(0x1999, 0x1999, kFixedOne));
    EXPECT_EQ(format.widowLines, 2);
    EXPECT_EQ(FormatAt(0).spaceBefore, 0);
    EXPECT_EQ(std::stod(Shown(307)), 150);
    EXPECT_EQ(std::stod(Shown(604)), 110);
    Play("in Type press Apply"); // what is shown is within its range
    EXPECT_THAT(FailureOf("in Type tab Spacing; \"Desired letter\"=20; press Apply"),
                testing::HasSubstr("takes 100 to 110."));
}

TEST_F(Palette, TheUsualLineSpacingIsAHundredPercent) {
    const auto height = [] { return InfoOf(0).lines[1].height; };
    const Fixed usual = height();
    Play("in Type tab Paragraph");
    EXPECT_EQ(std::stod(Shown(307)), 100);
    Play("in Type \"Line spacing\"=200; press Apply");
    EXPECT_NEAR(height(), 2 * usual, 2);
    Play("in Type \"Line spacing\"=100; press Apply");
    EXPECT_EQ(FormatAt(9).scaledLeading, kFixedOne);
    EXPECT_EQ(height(), usual);
    Play("key control+a"); // the other paragraphs never had another
    EXPECT_EQ(std::stod(Shown(307)), 100);
}

TEST_F(Palette, SelectedObjectsAndNewTextsTakeAttributesToo) {
    Play("key escape\ntool Arrow\ntext 100,300 \"other\"\nselect all");
    PlayUndoably("in Type Baseline=Superscript; press Underline; press Apply");
    for (const size_t object : {0u, 1u}) {
        EXPECT_EQ(StyleAt(1, object).baselineShift, -4 * kFixedOne);
        EXPECT_EQ(StyleAt(1, object).face, kFaceUnderline);
    }
    Play("tool TEXT\nundo\nrest 10");
    EXPECT_FALSE(hostGlobals->currentView->text) << "the next key would replace its letters";
    Play("redo");
    Play("select none\nin Type Size=30; press Apply\ntool TEXT\nclick 100,500\ntype \"new\"");
    EXPECT_EQ(StyleAt(0, 2).size, 30);
    EXPECT_EQ(StyleAt(0).size, 12);
}

TEST_F(Palette, WhatCannotBeAppliedIsRefusedInASentence) {
    Select(0, 3);
    const std::string before = Snapshot();
    EXPECT_THAT(FailureOf("in Type Size=20000; press Apply"), testing::HasSubstr("between 1 and 10000"));
    EXPECT_TRUE(Snapshot() == before);
}

TEST_F(Palette, AnUnknownFontIsRefused) {
    Select(0, 3);
    EXPECT_THAT(FailureOf("in Type Font=Nonesuch; press Apply"), testing::HasSubstr("not installed"));
}

TEST_F(Palette, KerningAtACaretBelongsToTheCharacterBeforeIt) {
    Select(2, 2);
    PlayUndoably("menu \"Tighten Fine Kerning\"");
    Select(2, 2);
    Play("answer \"Kerning amount\"=1.5\nmenu \"Configure Fine Kerning\"\nkey control+alt+shift+left");
    EXPECT_EQ(StyleAt(1).kerning, -0x1c000);
    EXPECT_EQ(hostGlobals->currentView->text->selectionStart, 2);
    Select(6, 6);
    Play("in Type Kerning=Tighten; press Apply");
    EXPECT_EQ(StyleAt(5).kerning, -kFixedOne / 2);
    for (const int32_t other : {0, 2, 4, 6}) EXPECT_EQ(StyleAt(other).kerning, 0);
}

TEST_F(Palette, LettersStayWhatTheyAreOnADoubleByteSystem) {
    hostGlobals->doubleByteSystem = 1;
    const std::string letters = "né à Müller, Łódź, Жук";
    Play("new\ntext 50,50 \"" + letters + "\"\nin Type tab Character; Font=IPAGothic; press Apply");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, letters);
    Play("in Type Font=\"Courier New\"; press Apply");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, letters);
}

TEST_F(Palette, TextsAreMadeVerticalOnADoubleByteSystem) {
    hostGlobals->doubleByteSystem = 1;
    Play("key escape\ntool Arrow\nselect all");
    const auto [left, top, right, bottom] = MakeReport().pages[0].objects[0].bounds;
    PlayUndoably("in Type Vert=yes; press Apply");
    EXPECT_TRUE(InfoOf(0).flags & kTextVertical);
    const auto turned = MakeReport().pages[0].objects[0].bounds;
    EXPECT_NEAR(turned[2], right, 0.01);
    EXPECT_NEAR(turned[3] - turned[1], right - left, 0.01);
    EXPECT_NEAR(turned[2] - turned[0], bottom - top, 0.01);
}

struct Ink {
    int width, height, longestStroke; // downwards
};

Ink InkOf(const std::vector<uint32_t>& pixels) {
    ShortRect view;
    host->GetViewRect(&view);
    int left = view.right, top = view.bottom, right = 0, bottom = 0, longest = 0;
    for (int x = 0; x < view.right; x++)
        for (int y = 0, stroke = 0; y < view.bottom; y++) {
            stroke = (pixels[size_t(y * view.right + x)] & 0xff) < 0x80 ? stroke + 1 : 0;
            if (!stroke) continue;
            longest = std::max(longest, stroke);
            left = std::min(left, x);
            top = std::min(top, y);
            right = std::max(right, x);
            bottom = std::max(bottom, y);
        }
    return {right - left, bottom - top, longest};
}

// Lines run along the column, and a letter's width counts along it too, as it does for those that lie.
TEST_F(Palette, UprightLettersTakeLinesAndWidthsAsTheirColumnDoes) {
    hostGlobals->doubleByteSystem = 1;
    Play("new\nin Type tab Character; Font=IPAGothic; Size=40; Vert=yes; press Apply\n"
         "tool TEXT\ndrag 100,100 400,400\ncompose 三三三三\nkey escape\nin Type Vert=yes; press Apply");
    const auto inkAfter = [this](const std::string& acts) {
        Play("select all\nin Type " + acts + "; press Apply\nselect none");
        host->RefreshDocumentWindow();
        return InkOf(ViewPixels());
    };
    const Ink plain = inkAfter("Width=100");
    EXPECT_LT(plain.longestStroke, 10);
    for (const char* const line : {"Underline", "Strikethrough"}) {
        EXPECT_GT(inkAfter(std::string("press ") + line).longestStroke, 150) << line;
        inkAfter(std::string("press ") + line);
    }
    const Ink wide = inkAfter("Width=150");
    EXPECT_NEAR(wide.width, plain.width, 2);
    EXPECT_NEAR(wide.height, plain.height * 1.5, 4);
}
} // namespace
