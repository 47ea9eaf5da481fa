// The fields show inches.
#include "Platform/Host/Desk/Dialogs/WindowStates.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <fstream>
#include <sstream>

namespace {
struct ObjectSpecsTest : SceneTest {
    explicit ObjectSpecsTest(const std::vector<std::string>& modules = {"objectpanel"}) : SceneTest(modules) {
        Play("menu \"Palettes > Object Specs\"");
    }

    static double Shown(int32_t item) {
        return host->GetDialogItemValue(host->FindPaletteWindow(FourCC("ObjM"), 0), item);
    }
    void In(const std::string& acts) { Play("in Specs " + acts); }
    void ChooseType(int cell) {
        Play("answer click 12," + std::to_string(25 * cell - 12) + "\nin Specs click 211 5,5");
    }
    void DefineStyle() {
        Play("answer Name=Sign 272=yes 276=yes; press OK\nin Specs tab Style; press Create");
    }
};

struct ObjectSpecsWithFlowTest : ObjectSpecsTest {
    ObjectSpecsWithFlowTest() : ObjectSpecsTest({"objectpanel", "textkit"}) {}
};

TEST_F(ObjectSpecsTest, CreatesEachTypeAndShowsWhatWasTyped) {
    const int16_t kinds[] = {kObjKindOval, kObjKindRect, kObjKindLine, kObjKindArc};
    for (int cell = 1; cell <= 4; ++cell) {
        Play("select none");
        ChooseType(cell);
        In(std::string("231=1 233=2 238=1.5 239=3 ") + (cell == 4 ? "Start=30 Delta=90 " : "") +
           "press Create");
        ASSERT_EQ(Objects().size(), size_t(cell));
        EXPECT_EQ(host->GetObjectKind(Selected()[0]), kinds[cell - 1]);
        EXPECT_EQ(BoundsOf(Selected()[0]), (SceneBounds{144, 72, 360, 180})) << cell;
        EXPECT_NEAR(Shown(239), 216, 0.01);
    }
    EXPECT_EQ(Shown(243), 90);
    Play("undo");
    EXPECT_EQ(Objects().size(), 3u);
}

TEST_F(ObjectSpecsTest, CreatesNothingOnALayerThatCannotBeEdited) {
    Play("layer lock");
    ChooseType(2);
    EXPECT_EQ(FailureOf("in Specs 238=1 239=1; press Create"), "The layer is locked.");
    Play("layer unlock\nlayer hide");
    ChooseType(2);
    EXPECT_EQ(FailureOf("in Specs press Create"), "The layer is hidden.");
    EXPECT_TRUE(Objects().empty());
}

TEST_F(ObjectSpecsTest, AreaAndPerimeterFollowTheUnit) {
    const auto text = [](int32_t item) {
        char shown[32];
        host->GetDialogItemText(host->FindPaletteWindow(FourCC("ObjM"), 0), item, shown, sizeof shown);
        return std::string(shown);
    };
    Play("rectangle 72,72 216,144");
    const struct {
        const char *unit, *area, *perimeter;
    } cases[] = {{"Inches", "2.000", "6.000"},        {"Points", "10368.000", "432.000"},
                 {"Centimeters", "12.903", "15.240"}, {"Picas", "72.000", "36.000"},
                 {"Feet", "0.014", "0.500"},          {"Millimeters", "1290.320", "152.400"}};
    for (const auto& [unit, area, perimeter] : cases) {
        Play("menu \"Units > " + std::string(unit) + "\"");
        EXPECT_EQ(text(245), area) << unit;
        EXPECT_EQ(text(247), perimeter) << unit;
    }
}

TEST_F(ObjectSpecsTest, AnAreaHasNoHolesAndAGroupAllOfIts) {
    const std::string square = "polygon 100,50 200,50 200,150 100,150 100,50\n";
    const struct {
        std::string shapes;
        double area;
    } cases[] = {
        {"polygon 100,50 200,150 200,50 100,150 100,50", 5000},
        {square + "polygon 120,70 180,70 180,130 120,130 120,70\nselect all\nmenu \"Combine Paths\"", 6400},
        {square + "polygon 120,70 120,130 180,130 180,70 120,70\nselect all\nmenu \"Combine Paths\"", 6400},
        {square + "polygon 250,50 250,150 350,150 350,50 250,50\nselect all\nmenu \"Object > Group\"",
         20000}};
    for (const auto& [shapes, area] : cases) {
        Play("new\n" + shapes);
        EXPECT_NEAR(host->GetObjectArea(Selected().at(0)), area, 0.1) << shapes;
    }
}

TEST_F(ObjectSpecsTest, AStyleWithoutANameIsRefused) {
    EXPECT_EQ(FailureOf("rectangle 10,10 50,90\nin Specs tab Style; press Create"),
              "Please enter a style name.");
}

TEST_F(ObjectSpecsTest, AppliesToEachKindAndUndoesExactly) {
    for (const char* shape : {"oval 10,10 50,90", "polygon 10,10 50,30 20,90", "curve 10,10 50,30 20,90",
                              "line 10,10 50,90", "text 10,10 Word", "select all\nmenu \"Object > Group\""}) {
        Play(shape);
        const auto before = MakeReport().pages;
        In("231=1 233=2 238=1.5 239=3 2075=Part; press Apply");
        EXPECT_EQ(BoundsOf(Selected()[0]), (SceneBounds{144, 72, 360, 180})) << shape;
        EXPECT_NEAR(Shown(238), 108, 0.01) << shape;
        Play("undo");
        EXPECT_EQ(MakeReport().pages, before) << shape;
        EXPECT_LT(Shown(233), 20) << shape;
    }
}

TEST_F(ObjectSpecsTest, ATurnedObjectTakesTheTypedBounds) {
    for (const char* shape : {"rectangle 72,72 172,122", "curve 10,10 50,30 20,90", "text 72,72 Word"}) {
        Play(shape);
        Matrix turn;
        const ZVFixedPoint centre{};
        host->SetIdentityMatrix(&turn);
        host->MakeRotationMatrix(&turn, kFixedOne / 2, &centre);
        host->SetObjectMatrix(Selected()[0], &turn);
        Play("select none\nselect all");
        const auto before = MakeReport().pages;
        In("231=1 233=2 238=1.5 239=3; press Apply");
        EXPECT_EQ(BoundsOf(Selected()[0]), (SceneBounds{144, 72, 360, 180})) << shape;
        Play("undo");
        EXPECT_EQ(MakeReport().pages, before) << shape;
        Play("new");
    }
}

TEST_F(ObjectSpecsTest, ComesBackWhenItWasOpenAtQuitting) {
    NoteLastPalettes();
    application.Send(FourCC("ObjM"), kMsgAppQuitting);
    DestroyWindow(host->FindPaletteWindow(FourCC("ObjM"), 0));
    application.Send(FourCC("ObjM"), kMsgAppStarted);
    EXPECT_TRUE(IsWindowVisible(host->FindPaletteWindow(FourCC("ObjM"), 0)));
}

TEST_F(ObjectSpecsTest, KeepsProportionsAndRefusesNoSize) {
    Play("rectangle 72,72 144,216");
    Play("answer OK\nin Specs Width=0; press Apply");
    In("\"Keep Proportions\"=yes Height=1; press Apply");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 72, 108, 144}));
    ChooseType(3);
    In("press Apply");
    EXPECT_EQ(host->GetObjectKind(Objects()[0]), kObjKindRoundRect);
    Play("undo");
    EXPECT_EQ(host->GetObjectKind(Objects()[0]), kObjKindRect);
}

TEST_F(ObjectSpecsWithFlowTest, ATextInProportionHasSmallerLetters) {
    Play("text 72,72 \"A label\"");
    const SceneBounds before = BoundsOf(Objects()[0]);
    In("\"Keep Proportions\"=yes Width=" + std::to_string((before.right - 72) / 144) + "; press Apply");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "A label");
    EXPECT_EQ(BoundsOf(Objects()[0]),
              (SceneBounds{72, 72, 72 + (before.right - 72) / 2, 72 + (before.bottom - 72) / 2}));
}

TEST_F(ObjectSpecsWithFlowTest, ACaptionIsAsWideAsItsWords) {
    Play("text 72,72 \"A label\"");
    const SceneBounds before = BoundsOf(Objects()[0]);
    EXPECT_EQ(Shown(305), 1);
    In("Width=0.3; press Apply");
    EXPECT_EQ(Shown(305), 0);
    EXPECT_GT(BoundsOf(Objects()[0]).bottom, before.bottom + 5);
    In("Caption=yes; press Apply");
    EXPECT_EQ(BoundsOf(Objects()[0]), before);
    Play("undo");
    EXPECT_EQ(Shown(305), 0);
}

TEST_F(ObjectSpecsTest, ALevelCurveStaysFlat) {
    Play("curve 72,72 100,72 144,72");
    In("Left=2; press Apply; Width=2; press Apply");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{144, 72, 288, 72}));
}

TEST_F(ObjectSpecsTest, EnterApplies) {
    Play("rectangle 72,72 144,144");
    In("Left=2; key return");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{144, 72, 216, 144}));
}

TEST_F(ObjectSpecsTest, ALineTakesLengthAndAngle) {
    Play("line 144,144 200,200");
    In("506=Length/Angle Length=1 Angle=270; press Apply");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 144, 144, 144}));
    EXPECT_EQ(Shown(303), 270);
    Play("oval 0,0 9,9\nrectangle 0,0 9,9");
    In("Width=1; press Apply");
}

TEST_F(ObjectSpecsTest, TextInsetsAreUndone) {
    Play("text 72,72 \"Some words\"");
    In("926=4 932=Oval; press Apply");
    EXPECT_EQ(Shown(926), 4);
    EXPECT_EQ(Shown(932), 3);
    Play("undo");
    EXPECT_EQ(Shown(926), 0);
    EXPECT_EQ(Shown(932), 1);
}

TEST_F(ObjectSpecsTest, APolygonIsTypedPointByPoint) {
    Play("line 0,0 9,9");
    ChooseType(5);
    In("X=1 Y=1; press Create; X=3; press Add; Y=2; press Add; press Finish");
    ASSERT_EQ(Objects().size(), 2u);
    EXPECT_EQ(BoundsOf(Objects()[1]), (SceneBounds{72, 72, 216, 144}));
    EXPECT_EQ(Shown(239), 144);
}

TEST_F(ObjectSpecsTest, TrappingAndOverprintingExcludeEachOther) {
    Play("rectangle 72,72 144,144");
    In("tab Trap; \"Trap Object\"=yes Spread=yes; press Apply");
    EXPECT_EQ(host->GetObjectFlags(Objects()[0]), kObjectSpread);
    In("\"Trap Object\"=no \"Overprint Object\"=yes; press Apply");
    EXPECT_EQ(host->GetObjectFlags(Objects()[0]), kObjectOverprint);
    EXPECT_NE(FailureOf("in Specs \"Trap Object\"=yes"), "");
}

TEST_F(ObjectSpecsTest, TheTrapPageLeavesAloneWhereinObjectsDiffer) {
    Play("rectangle 72,72 144,144");
    In("tab Trap; \"Don't print object\"=yes; press Apply");
    Play("select none\noval 200,72 272,144\nselect none\noval 300,72 372,144");
    In("\"Trap Object\"=yes; press Apply");
    Play("select all");
    const auto flags = [](size_t object) { return host->GetObjectFlags(Objects()[object]); };
    In("press Apply");
    EXPECT_EQ(flags(0), kObjectNotPrinted);
    EXPECT_EQ(flags(2), kObjectChoke);
    In("\"Overprint Object\"=yes; press Apply");
    EXPECT_EQ(flags(0), kObjectNotPrinted | kObjectOverprint);
    EXPECT_EQ(flags(1), kObjectOverprint);
    EXPECT_EQ(flags(2), kObjectOverprint);
    Play("menu Group");
    In("251=yes; press Apply");
    for (const ObjectRef member : {host->GetMember(Objects()[0], 0), host->GetMember(Objects()[0], 1)})
        EXPECT_EQ(host->GetObjectFlags(member), kObjectNotPrinted | kObjectOverprint);
}

TEST_F(ObjectSpecsTest, AColourLeavesTheOpacityOfSeveralObjects) {
    Play("fill red\noval 72,72 144,144\nin Specs tab Info; Opacity=0.4\noval 200,72 272,144\nselect all\n"
         "answer Other...\nanswer blue\nin Specs press 401");
    for (const auto& [object, opacity] : {std::pair(0, 102), {1, 255}}) {
        ObjectTransparency transparency;
        host->GetObjectTransparency(Objects().at(size_t(object)), &transparency);
        EXPECT_EQ(transparency.opacity, opacity);
    }
}

// And nothing of what was chosen when it was made.
TEST_F(ObjectSpecsTest, AGroupShowsWhatAllInItHaveInCommon) {
    Play("fill \"ink(Sea Green,#207060,100)\"\npen blue 3\nrectangle 72,72 144,144\nselect none\n"
         "fill \"ink(Sea Green,#207060,100)\"\npen blue 3\nrectangle 200,72 272,144\nin Specs tab Info");
    const auto look = [this] {
        Play("picture info.png Specs");
        std::ostringstream bytes;
        bytes << std::ifstream(Written("info.png")).rdbuf();
        return bytes.str();
    };
    const std::string member = look();
    Play("select all\nmenu Group");
    EXPECT_EQ(look(), member);
    Play("menu Ungroup\nselect 100,100\nfill red\npen red 3\nselect all\nmenu Group");
    EXPECT_EQ(Shown(401), 0);
    EXPECT_EQ(Shown(402), 0);
}

TEST_F(ObjectSpecsTest, InfoPageChangesInkArrowsAndTransparency) {
    Play("fill red\nline 72,72 144,144");
    const ObjectRef line = Objects()[0];
    Play("answer None\nin Specs tab Info; click Fill 5,5\nanswer End\nin Specs click Arrow 5,5");
    EXPECT_FALSE(host->GetObjectFill(line));
    EXPECT_TRUE(host->GetEndArrowhead(line) && !host->GetStartArrowhead(line));
    In("Mode=Darken; click Opacity 1,5");
    ObjectTransparency transparency;
    host->GetObjectTransparency(line, &transparency);
    EXPECT_EQ(transparency.transferMode, 8);
    EXPECT_EQ(transparency.opacity, 1);
}

TEST_F(ObjectSpecsTest, InfoPageTakesAnyColourWidthAndFormOfLineEnd) {
    Play("rectangle 72,72 144,144\nanswer Other...\nanswer #00ff00\nin Specs tab Info; click Fill 5,5");
    EXPECT_EQ(PixelAt(100, 100), 0x00ff00u);
    Play("pen black 2\nline 300,300 400,300\nanswer \"Dot > End\"\nin Specs click Arrow 5,5\nselect none");
    EXPECT_EQ(PixelAt(401, 302), 0u);
    Play("oval 450,250 550,350\nanswer \"Dot > End\"\nin Specs click Arrow 5,5\nselect none");
    EXPECT_EQ(PixelAt(500, 253), 0xffffffu); // a closed shape has no ends
    Play("select 350,300\nanswer Other...\nanswer 13\nin Specs click \"Pen Size\" 5,5\nselect none");
    EXPECT_EQ(PixelAt(350, 305), 0u);
    EXPECT_EQ(PixelAt(350, 308), 0xffffffu);
}

TEST_F(ObjectSpecsTest, ALockedObjectKeepsItsLook) {
    Play("fill red\nrectangle 72,72 144,144");
    DefineStyle();
    Play("menu Lock");
    const auto before = ViewPixels();
    for (const char* acts :
         {"answer None\nin Specs tab Info; click Fill 5,5", "in Specs tab Info; Mode=Darken",
          "in Specs tab Info; click Opacity 1,5", "in Specs tab Style; press Apply"}) {
        EXPECT_EQ(FailureOf(acts), "The selection is locked and can't be changed.") << acts;
        EXPECT_EQ(ViewPixels(), before) << acts;
    }
}

TEST_F(ObjectSpecsTest, TheStylesOfAnOpenedDocumentAreListed) {
    Play("fill #ff0000\nrectangle 72,72 144,144");
    DefineStyle();
    Play("save signs.orvane\nopen " + Written("signs.orvane"));
    In("282=Sign");
    Play("new");
    EXPECT_NE(FailureOf("in Specs 282=Sign"), "");
}

TEST_F(ObjectSpecsTest, AStyleThatComesWithPastedObjectsIsListed) {
    Play("fill #ff0000\nrectangle 72,72 144,144");
    DefineStyle();
    Play("in Specs press Apply\nmenu \"Edit > Copy\"\nnew\nmenu \"Edit > Paste\"");
    In("282=Sign");
}

TEST_F(ObjectSpecsTest, StylesAreAppliedEditedAndDeletedWithUndo) {
    Play("fill #ff0000\nrectangle 72,72 144,144");
    DefineStyle();
    Play("select none\nfill #0000ff\nrectangle 200,72 300,144\nin Specs press Apply");
    EXPECT_EQ(PixelAt(250, 100), 0xff0000u);
    Play("answer click 294 5,5; press OK\nanswer None\nin Specs press Edit");
    EXPECT_EQ(PixelAt(250, 100), 0xffffffu);
    Play("undo\nredo\nundo");
    EXPECT_EQ(PixelAt(250, 100), 0xff0000u);
    In("press Delete");
    EXPECT_EQ(host->GetObjectInfo(Objects()[1], kInfoStyle), 0);
    Play("undo\nredo\nundo");
    const ObjectStyleRecord* style =
        host->GetObjectStyleRecord({host->GetObjectInfo(Objects()[1], kInfoStyle)});
    ASSERT_TRUE(style);
    EXPECT_STREQ(style->name, "Sign");
    EXPECT_FALSE(style->hidden);
}
} // namespace
