#include "Core/API/DocumentWindow.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Windows/User/Testing/Screen.h"
#include "TOOLPROJ/typesheet/Testing/TypeTest.h"

#include <gmock/gmock.h>

namespace {
// The text begins 115 pixels into the strip.
struct Ruler : TypeTest {
    Ruler() {
        Write("a\\t1.5\\nb\\t22.75\\nc");
        Play("menu \"Show Text Ruler\"\nsize document 930,600");
    }

    static std::string At(int points, int height = 5) {
        return " " + std::to_string(115 + points) + "," + std::to_string(height);
    }
    static std::string Click(int points) { return "in document click 1205" + At(points) + "\nrest 1000\n"; }
    static std::string Drag(int from, int to, int height = 5, int endHeight = 5) {
        return "in document drag 1205" + At(from, height) + At(to, endHeight) + "\n";
    }
    RulerState State() {
        RulerState state{};
        application.Send(FourCC("type"), kMsgGetRulerState, &state);
        return state;
    }
};

TEST_F(Ruler, StopsAreAddedMovedAndRemovedInTheSelectedParagraphAlone) {
    Select(7, 7);
    PlayUndoably(Click(40));
    Play(Click(100) + "answer \"Right Tab\"\nin document press 2323\n" + Click(70));
    EXPECT_EQ(TabsAt(7), "40L 70R 100L");
    PlayUndoably(Drag(40, 150));
    EXPECT_EQ(TabsAt(7), "70R 100L 150L");
    PlayUndoably(Drag(100, 100, 5, -10));
    EXPECT_EQ(TabsAt(7), "70R 150L");
    EXPECT_EQ(TabsAt(0) + TabsAt(14), "");
}

TEST_F(Ruler, WhoWantsToShowItAgainHearsWhatTheCommandIsCalledNow) {
    for (const std::string name : {"Show Text Ruler", "Text > Show > Show Text Ruler"})
        EXPECT_EQ(FailureOf("menu \"" + name + "\""),
                  "There is no command \"" + name +
                      "\" now; it is called \"Text > Show > Hide Text Ruler\".");
}

TEST_F(Ruler, ANewStopThatIsDraggedOffAtOnceIsNoStep) {
    Select(7, 7);
    Play(Click(40));
    Play("undo\n" + Drag(100, 100, 5, -10));
    EXPECT_EQ(TabsAt(7), "");
    Play("redo"); // it took nothing away from what can be redone
    EXPECT_EQ(TabsAt(7), "40L");
    Play("type Z");
    EXPECT_EQ(InfoOf(0).characters[7], 'Z');
}

TEST_F(Ruler, SeveralParagraphsShareAChangeOfOneStop) {
    Select(0, 0);
    Play(Click(40) + Click(100));
    Select(0, 9);
    Play(Drag(100, 120));
    EXPECT_EQ(TabsAt(0), "40L 120L");
    EXPECT_EQ(TabsAt(7), "120L");
    PlayUndoably("answer Center=yes Character=-=; press OK\nin document double 1205" + At(120));
    EXPECT_EQ(TabsAt(7), "120C-");
    Play("answer click 3054 20,24\nanswer press Delete\nin document press 2324");
    EXPECT_EQ(TabsAt(0) + TabsAt(7) + TabsAt(14), "40L");
}

struct RulerOnEachSystem : OnEachSystem, Ruler {};
INSTANTIATE_TEST_SUITE_P(Japanese, RulerOnEachSystem, testing::Bool());

TEST_P(RulerOnEachSystem, OneSignFillsATab) {
    Select(7, 7);
    Play(Click(40));
    for (const auto& [typed, leader] : {std::pair("・", "\x81\x45"), {"é.", "\xE9"}}) {
        Play("answer Character=" + std::string(typed) + "; press OK\nin document double 1205" + At(40));
        const ParagraphFormat format = FormatAt(7);
        const TextObjectInfo info = InfoOf(0);
        const TabStop& stop = host->GetFormatTabs(&info, &format)->stops[0];
        EXPECT_STREQ(std::string(stop.leader, stop.leader + 2).c_str(), leader);
    }
}

TEST_F(Ruler, IndentsKeepTheirDistances) {
    Play(Drag(0, 20));
    PlayUndoably(Drag(0, 36, 13));
    EXPECT_EQ(FormatAt(14).leftIndent, 36 * kFixedOne);
    EXPECT_EQ(FormatAt(14).firstIndent, 56 * kFixedOne);
    Play(Drag(298, 0));
    EXPECT_EQ(FormatAt(14).rightIndent, (300 - 56 - 18) * kFixedOne);
    EXPECT_EQ(FormatAt(0).leftIndent, 0);
}

TEST_F(Ruler, ADefaultMarkSetsTheInterval) {
    const auto interval = [] {
        const ParagraphFormat format = FormatAt(14);
        const TextObjectInfo info = InfoOf(0);
        return host->GetFormatTabs(&info, &format)->defaultInterval / kFixedOne;
    };
    PlayUndoably(Drag(108, 150, 12));
    EXPECT_EQ(interval(), 50);
    Play(Drag(150, 30, 12));
    EXPECT_EQ(interval(), 18);
}

// The advances come from the font itself, at a size where whole pixels are fine enough.
TEST_F(Ruler, CharactersStandWhereTheFontsAdvancesPutThem) {
    Play("key escape\ntool Arrow\nselect all\nanswer \"Decimal Tab\"\nin document press 2323\n" + Click(200));
    Play("in document 1118=18; key return; 1132=0.5; key return");
    const HDC context = CreateCompatibleDC({});
    PascalString name;
    host->GetFontName(StyleAt(0).font, name);
    const HFONT font = CreateFontA(-1800, 0, 0, 0, 400, 0, 0, 0, 0, 0, 0, 0, 0,
                                   std::string(name + 1, name + 1 + name[0]).c_str());
    SelectObject(context, font);
    const auto advance = [&](char character) {
        SIZE size;
        GetTextExtentPoint32A(context, &character, 1, &size);
        return size.cx / 100.0 + 0.5;
    };
    const std::vector<double> edges = LayOut(*hostGlobals->currentView->text)->lines[1].edges;
    double expected = 200 - 2 * advance('2');
    for (size_t i = 2; const char character : std::string("22.75")) {
        EXPECT_NEAR(edges[i++], expected, 0.1) << character;
        expected += advance(character);
    }
    DeleteDC(context);
    DeleteObject(font);
}

TEST_F(Ruler, AutomaticLeadingIsSteppedFromWhatSuitsTheSize) {
    Select(0, 5);
    PlayUndoably("in document click 1131 20,8; key up; key return");
    EXPECT_EQ(FormatAt(0).fixedLeading, 14 * kFixedOne);
}

TEST_F(Ruler, APartlyBoldSelectionIsNotPlain) {
    Select(0, 1);
    EXPECT_TRUE(IsPressed(1119));
    Play("in document press 1120");
    Select(0, 5);
    EXPECT_FALSE(IsPressed(1119));
}

// The letters round the caret are plain.
TEST_F(Ruler, ACaretHasTheLookOfWhatIsTypedNext) {
    Play("menu \"Text > Type\"");
    Select(6, 6);
    const std::string bold = "in document press 1120\n";
    Play(bold + "in document 1118=30; key return");
    EXPECT_EQ(Shown(201), "30");
    Play(bold + "type new");
    EXPECT_EQ(StyleAt(6).face, 0);
    EXPECT_EQ(StyleAt(6).size, 30);
}

TEST_F(Ruler, TheBarAppliesAtOnce) {
    Select(0, 5);
    for (const char* acts : {"press 1120", "press 1128", "press 1127", "press 1114", "1131=20; key return"})
        PlayUndoably(std::string("in document ") + acts);
    EXPECT_EQ(StyleAt(0).face, kFaceBold);
    EXPECT_EQ(StyleAt(0).flags, kTextSmallCaps);
    EXPECT_EQ(StyleAt(0).baselineShift, -4 * kFixedOne);
    EXPECT_EQ(FormatAt(0).justification, kAlignCenter);
    EXPECT_EQ(FormatAt(0).fixedLeading, 20 * kFixedOne);
    Play("in document press 1130; 1132=-7; key return");
    EXPECT_EQ(StyleAt(0).baselineShift, 0);
    EXPECT_EQ(StyleAt(0).size, 12);
    EXPECT_EQ(StyleAt(0).kerning, 0);
}

TEST_F(Ruler, ADoubleClickInTheSizeFieldSelectsTheSize) {
    Select(0, 5);
    PlayUndoably("in document double 1118 10,8; type 24; key return");
    EXPECT_EQ(StyleAt(0).size, 24);
}

TEST_F(Ruler, TheFontFieldCompletesNames) {
    const Block<InstalledFont> fonts = host->GetInstalledFonts();
    const uint8_t* const first = fonts[1].name;
    Select(0, 5);
    Play("in document 1117=" + std::string(first + 1, first + 3) + "; key return");
    EXPECT_EQ(StyleAt(0).font, host->GetFontNumber(first));
}

TEST_F(Ruler, ColoursGoToLettersBackgroundAndFrame) {
    Select(0, 1);
    PlayUndoably("answer 2\nin document press 1150");
    EXPECT_NE(StyleAt(0).fill, StyleAt(2).fill);
    Play("tool Arrow\nselect all");
    for (const char* acts :
         {"3\nin document press 1151", "2\nin document press 1152", "\"4 pt\"\nin document press 1153"})
        PlayUndoably(std::string("answer ") + acts);
    EXPECT_EQ(PixelAt(380, 110), 0u);
    const ObjectRef text = host->GetMember(kSelection, 0);
    Play("answer None\nin document press 1151\nanswer None\nin document press 1152");
    EXPECT_EQ(host->GetObjectFill(text), AttributeRef());
    // Either shows a frame at once.
    for (const char* acts :
         {"\"4 pt\"\nin document press 1153", "None\nin document press 1153", "2\nin document press 1152"}) {
        PlayUndoably(std::string("answer ") + acts);
        const bool isShown = host->IsAttributeVisible(host->GetObjectPen(text)) &&
                             host->IsAttributeVisible(host->GetObjectLineStyle(text));
        EXPECT_EQ(isShown, !std::string(acts).starts_with("None")) << acts;
    }
}

TEST_F(Ruler, NewTextsGetTheChosenColoursAndOthersKeepTheirOwn) {
    Play("key escape\ntool Arrow\nselect none\nanswer 3\nin document press 1151\nanswer 3\nin document press "
         "1153\n"
         "text 100,400 One\ntool TEXT\nclick 100,450\ntype Two\nkey escape");
    const auto looks = [](ObjectRef text) {
        return std::pair(host->IsAttributeVisible(host->GetObjectFill(text)),
                         host->IsAttributeVisible(host->GetObjectLineStyle(text)));
    };
    for (const size_t made : {1, 2}) EXPECT_EQ(looks(Objects().at(made)), std::pair(true, true));
    const ObjectRef brought = host->NewObject();
    host->SetObjectKind(kObjKindText, brought);
    EXPECT_EQ(looks(brought), std::pair(false, false));
    host->DisposeObject(brought);
    Play("rectangle 300,300 350,350");
    Fixed width, height;
    host->GetObjectPenSize(Selected().at(0), &width, &height);
    EXPECT_EQ(width, kFixedOne) << "the pen of shapes stays";
}

TEST_F(Ruler, ALockedTextIsLeftAlone) {
    EXPECT_THAT(FailureOf("key escape\ntool Arrow\nselect all\nmenu \"Object > Lock\"\n" + Click(50)),
                testing::HasSubstr("locked"));
    EXPECT_EQ(TabsAt(0), "");
}

TEST_F(Ruler, TheScaleGoesWithItsText) {
    Play("key escape\ntool Arrow\nselect all");
    const HWND scale = GetDlgItem(GetWindow(GetDlgItem(host->GetDocumentWindow(), 8), GW_CHILD), 1205);
    std::vector<uint32_t> before = WindowPixels(scale);
    for (const char* acts : {"drag 105,105 155,105", "key right", "undo", "drag 450,150 350,150"}) {
        Play(acts);
        const std::vector<uint32_t> now = WindowPixels(scale);
        EXPECT_FALSE(now == before) << acts;
        host->SendNotification(kNotifyRulerRefresh, nullptr);
        EXPECT_TRUE(WindowPixels(scale) == now) << acts;
        before = now;
    }
}

TEST_F(Ruler, AllRulersKeepTheirSideWhenTheWindowGetsAnotherSize) {
    hostGlobals->doubleByteSystem = 1;
    MenuCommand vertical{{}, 54};
    application.Send(FourCC("type"), kMsgRunMenuCommand, &vertical);
    const auto places = [] {
        std::vector<std::vector<LONG>> places;
        for (const int item : {1, 2, 7, 8}) {
            const HWND child = GetDlgItem(host->GetDocumentWindow(), item);
            for (const HWND window : {child, GetWindow(child, GW_CHILD)}) {
                RECT place{};
                if (window) GetWindowRect(window, &place);
                places.push_back({place.left, place.top, place.right, place.bottom});
            }
        }
        return places;
    };
    const auto before = places();
    Play("size document 800,500\nsize document 930,600");
    EXPECT_EQ(places(), before);
}

TEST_F(Ruler, WhatIsPaintedAnewDoesNotGoOverItsNeighbours) {
    hostGlobals->doubleByteSystem = 1;
    MenuCommand vertical{{}, 54};
    application.Send(FourCC("type"), kMsgRunMenuCommand, &vertical);
    Play("key escape\ntool Arrow\nfill red\nrectangle 0,0 2000,2000\nselect none");
    host->RefreshDocumentWindow();
    const HWND window = host->GetDocumentWindow();
    const std::vector<uint32_t> before = WindowPixels(window);
    for (const int item : {kViewItem, kVerticalRulerItem, kHorizontalRulerItem}) {
        InvalidateRect(GetDlgItem(window, item), nullptr, true);
        EXPECT_TRUE(WindowPixels(window) == before) << item;
    }
}

TEST_F(Ruler, RulersComeBackAfterSuspendingAndOpening) {
    hostGlobals->doubleByteSystem = 1;
    MenuCommand vertical{{}, 54};
    application.Send(FourCC("type"), kMsgRunMenuCommand, &vertical);
    application.Send(FourCC("type"), kMsgSuspendRulers, nullptr);
    EXPECT_FALSE(State().barShown || State().verticalShown);
    application.Send(FourCC("type"), kMsgSuspendRulers, &vertical);
    EXPECT_TRUE(State().barShown && State().verticalShown);
    Play("save ruled.orvane\nnew");
    EXPECT_FALSE(State().barShown);
    Play("open " + Written("ruled.orvane"));
    EXPECT_TRUE(State().barShown && State().verticalShown);
    Play("menu \"Hide Text Ruler\"");
    EXPECT_FALSE(State().barShown || State().verticalShown);
}

TEST_F(Ruler, AStyleThatSomeLettersHaveIsGivenToAllAndThenTaken) {
    Select(0, 1);
    Play("in document press 1120");
    Select(0, 5);
    for (const int face : {int(kFaceBold), 0}) {
        PlayUndoably("in document press 1120");
        EXPECT_EQ(StyleAt(0).face, face);
        EXPECT_EQ(StyleAt(4).face, face);
    }
}
} // namespace
