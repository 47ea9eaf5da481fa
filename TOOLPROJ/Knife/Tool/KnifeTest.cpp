#include "Platform/Host/Document/Text/Editing.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>
#include <span>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pointwise;
using testing::UnorderedElementsAre;

constexpr uint32_t kRed = 0xff0000, kBlue = 0x0000ff, kWhite = 0xffffff;

MATCHER(IsNearColour, "") {
    const auto [a, b] = arg;
    for (const int shift : {0, 8, 16})
        if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > 8) return false;
    return true;
}

struct KnifeTest : SceneTest {
    KnifeTest() : SceneTest({"Knife", "Gradient"}) {}

    void Cut(const std::string& stroke) { Play("tool Knife\n drag " + stroke); }

    static std::vector<SceneBounds> AllBounds() {
        std::vector<SceneBounds> bounds;
        for (const ObjectRef object : Objects()) bounds.push_back(BoundsOf(object));
        return bounds;
    }

    void Turn(ObjectRef object, int degrees) {
        const ZVFixedPoint centre{200 * kFixedOne, 200 * kFixedOne};
        host->RotateObject(object, degrees * kFixedOne, &centre);
        Play("select none"); // which redraws the view
    }

    // Away from the cuts along y = 200 and x = 215, whose edges are blended.
    static std::vector<uint32_t> Samples() {
        std::vector<uint32_t> pixels;
        for (int y = 147; y < 260; y += 15)
            for (int x = 147; x < 260; x += 15) pixels.push_back(PixelAt(x, y));
        return pixels;
    }

    void ExpectExactUndoAndRedo(const std::vector<ReportedPage>& before) {
        const auto after = MakeReport().pages;
        EXPECT_NE(after, before);
        for (int round = 0; round < 2; ++round) {
            Play("undo");
            EXPECT_EQ(MakeReport().pages, before);
            Play("redo");
            EXPECT_EQ(MakeReport().pages, after);
        }
    }
};

TEST_F(KnifeTest, PiecesTakeThePlaceAndThePaintOfTheirObject) {
    Play("fill #ff0000\n rectangle 100,100 300,300\n select none\n fill #0000ff\n rectangle 150,150 250,250\n"
         "select none\n fill #00ff00\n rectangle 160,160 170,170");
    const auto before = MakeReport().pages;
    Cut("50,200 350,200");
    const std::vector<SceneBounds> bounds = AllBounds();
    ASSERT_EQ(bounds.size(), 5u);
    EXPECT_THAT(std::span(bounds).first(2),
                UnorderedElementsAre(SceneBounds{100, 100, 300, 200}, SceneBounds{100, 200, 300, 300}));
    EXPECT_EQ(bounds.back(), (SceneBounds{160, 160, 170, 170}));
    EXPECT_EQ(PixelAt(120, 280), kRed);
    EXPECT_EQ(PixelAt(200, 230), kBlue);
    ExpectExactUndoAndRedo(before);
    Play("undo\n oval 0,0 9,9"); // the pieces can't come back, and are disposed of
}

TEST_F(KnifeTest, AHoleStaysOpenInItsPiece) {
    Play("oval 100,100 300,300\n oval 150,150 250,250\n select all\n menu \"Combine Paths\"\n fill #ff0000\n "
         "pen #0000ff 3");
    Cut("50,120 350,120");
    EXPECT_EQ(Objects().size(), 2u);
    EXPECT_EQ(PixelAt(200, 200), kWhite);
    // Nothing but fill all round: no line leads to the hole.
    for (int degrees = 0; degrees < 360; ++degrees)
        ASSERT_EQ(
            PixelAt(200 + 65 * std::cos(degrees * M_PI / 180), 200 + 65 * std::sin(degrees * M_PI / 180)),
            kRed);
}

TEST_F(KnifeTest, PiecesShowWhatTheirObjectShowed) {
    const std::string notch = "rectangle 100,100 300,300\n rectangle 240,100 300,180\n select all\n"
                              " menu \"Combine Paths\"",
                      open = "polygon 100,100 100,300 300,300 300,100",
                      both = open + "\n oval 150,150 250,250\n select all\n menu \"Combine Paths\"",
                      turned = open + "\n oval 20,20 40,40\n select all\n menu Group\n answer 30\n menu Turn",
                      across = "20,210 380,210", throughTheGap = "150,50 150,210 250,210 250,50";
    for (const std::string pen : {"none", "#0000ff 3"})
        for (const auto& [shape, stroke] : {std::pair{notch, across},
                                            {notch, "270,20 270,380"},
                                            {open, across},
                                            {open, throughTheGap},
                                            {both, across},
                                            {turned, across}}) {
            SCOPED_TRACE(pen + ", " + shape + ", " + stroke);
            Play("new\n fill #ff0000\n pen " + pen + "\n " + shape + "\n select none");
            const auto look = [] {
                std::vector<uint32_t> pixels; // away from the strokes
                for (int y = 84; y < 330; y += 9)
                    for (int x = 84; x < 330; x += 9)
                        if (std::abs(y - 210) > 6 && std::abs(x - 270) > 6 && x % 50 > 5 && x % 50 < 45)
                            pixels.push_back(PixelAt(x, y));
                return pixels;
            };
            const auto before = look();
            const auto whole = MakeReport().pages;
            Cut(stroke);
            EXPECT_NE(MakeReport().pages, whole);
            EXPECT_THAT(look(), Pointwise(IsNearColour(), before));
        }
}

TEST_F(KnifeTest, AStraightStrokeCutsALine) {
    Play("line 100,100 300,300");
    Cut("50,150 350,150");
    EXPECT_THAT(AllBounds(),
                UnorderedElementsAre(SceneBounds{100, 100, 150, 150}, SceneBounds{150, 150, 300, 300}));
}

TEST_F(KnifeTest, MembersOfATurnedGroupAreCutWhereTheyLie) {
    Play("pen none\n fill #ff0000\n rectangle 100,100 300,300\n select none\n fill #0000ff\n rectangle "
         "180,140 220,260");
    Turn(Objects().back(), 17);
    Play("oval 100,100 120,120\n select all\n menu Group\n select none");
    const ObjectRef group = Objects().at(0);
    Turn(group, 30);
    const auto before = MakeReport().pages;
    const auto looks = Samples();
    Cut("20,200 380,200");
    EXPECT_THAT(Objects(), ElementsAre(group));
    EXPECT_EQ(host->CountMembers(group), 5);
    EXPECT_THAT(Samples(), Pointwise(IsNearColour(), looks));
    ExpectExactUndoAndRedo(before);
}

TEST_F(KnifeTest, AGradientRunsOnAcrossTheCut) {
    Play("pen none\n menu \"Gradient Fills\"");
    for (const std::string style : {"Directional", "Radial", "Rectangular", "Elliptical"})
        for (const int degrees : {0, 30}) {
            SCOPED_TRACE(style + ", turned by " + std::to_string(degrees));
            Play("rectangle 100,110 300,290\n in Gradient Style=" + style + "; press Apply");
            Turn(Objects().back(), degrees);
            const auto looks = Samples();
            ASSERT_NE(std::ranges::min(looks), std::ranges::max(looks));
            Cut("20,200 380,200");
            Cut("215,20 215,380");
            EXPECT_EQ(Objects().size(), 4u);
            EXPECT_THAT(Samples(), Pointwise(IsNearColour(), looks));
            Play("undo\n undo");
            EXPECT_EQ(Samples(), looks);
            Play("redo\n redo");
            EXPECT_THAT(Samples(), Pointwise(IsNearColour(), looks));
            Play("select all\n key delete");
        }
}

TEST_F(KnifeTest, PiecesFadeAsTheirObjectDid) {
    Play("pen none\n fill #ff0000\n rectangle 100,100 300,300\n tool \"Directional Transparency\"\n"
         "drag 130,130 270,270\n key escape");
    Turn(Objects().back(), 30);
    const auto looks = Samples();
    ASSERT_NE(looks.front(), looks.back());
    Cut("20,200 380,200");
    EXPECT_EQ(Objects().size(), 2u);
    EXPECT_THAT(Samples(), Pointwise(IsNearColour(), looks));
}

TEST_F(KnifeTest, WhatIsMissedStaysTheSameObjectAndTheStrokeVanishes) {
    Play("oval 100,100 300,300\n select none");
    const auto objects = Objects();
    const auto pixels = ViewPixels();
    AddAct("look", [&] { EXPECT_NE(ViewPixels(), pixels); });
    Play("tool Knife\n down 50,50\n rest 100\n move 90,50\n rest 100\n look\n up");
    Cut("90,140 140,90 140,40 60,60 160,70");
    Cut("50,50 350,50 350,350 50,350");
    Play("tool Knife\n click 200,200");
    EXPECT_EQ(Objects(), objects);
    EXPECT_EQ(ViewPixels(), pixels);
}

TEST_F(KnifeTest, EachRefusalIsToldOnceAStroke) {
    Play("rectangle 100,100 120,300\n rectangle 130,100 150,300\n select all\n menu Lock\n"
         "text 160,190 \"one\"\n text 200,190 \"two\"");
    for (const char* owner : {"OLnk", "MACO", "DIMN", "DIMN", "#Gde", "pobj", "none"}) {
        Play("rectangle 250,100 270,300\n select none");
        host->SetObjectKind(kObjKindTool, Objects().back());
        host->SetObjectInfo(Objects().back(), owner[0] << 24 | owner[1] << 16 | owner[2] << 8 | owner[3],
                            kInfoOwner);
    }
    Play("rectangle 300,100 320,300");
    const size_t count = Objects().size();
    Cut("50,195 350,195");
    EXPECT_EQ(Objects().size(), count + 1);
    EXPECT_THAT(MakeReport().alerts, ElementsAre(HasSubstr("image objects"), HasSubstr("dimension objects"),
                                                 HasSubstr("macros"), HasSubstr("smart lines"),
                                                 HasSubstr("text objects"), HasSubstr("locked objects")));
    Cut("50,250 140,250");
    EXPECT_EQ(MakeReport().alerts.size(), 7u);
}

TEST_F(KnifeTest, TheOptionsConfineItToTheSelection) {
    Play("rectangle 100,100 150,300\n rectangle 200,100 250,300\n tool Knife\n"
         "answer \"Cut only selected objects\"=yes; press OK\n options\n"
         "answer \"Cut all objects\"=yes; press Cancel\n options");
    Cut("50,200 350,200");
    EXPECT_EQ(Objects().size(), 3u);
    EXPECT_EQ(AllBounds().front(), (SceneBounds{100, 100, 150, 300}));
    EXPECT_THAT(FailureOf("tool Knife\n drag 50,250 350,250"),
                HasSubstr("Only selected objects can be cut."));
    EXPECT_EQ(Objects().size(), 3u);
}

TEST_F(KnifeTest, ItIsRefusedWhileATextInAGroupIsEdited) {
    Play("text 100,100 \"words\"");
    const ObjectRef text = Selected()[0];
    Play("rectangle 300,100 350,300\n tool Knife");
    EditText(text); // as Find does
    Play("drag 280,250 370,250");
    EXPECT_EQ(Objects().size(), 3u);
    Play("select all\n menu Group\n tool Knife");
    EditText(text);
    EXPECT_THAT(FailureOf("drag 280,150 370,150"), HasSubstr("cannot be used in edit sessions"));
}

TEST_F(KnifeTest, OtherLayersAreLeftAlone) {
    Play("rectangle 100,100 150,300");
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    pages.SetCurrentLayer(pages.NewPageLayer(pages.GetCurrentPage(), 2));
    Play("rectangle 200,100 250,300");
    Cut("50,200 350,200");
    EXPECT_EQ(Objects().size(), 3u);
}

TEST_F(KnifeTest, AModulesObjectGivesWayOnlyWhenItIsCut) {
    Play("rectangle 100,100 300,300\n select none");
    const ObjectRef owned = Objects().back();
    host->SetObjectKind(kObjKindTool, owned);
    host->ExpandToolObject = [](ObjectRef object, ObjectRef* plain) {
        FixedRect frame;
        host->GetObjectLocalBounds(object, &frame);
        *plain = hostGlobals->hostServices->objects->NewShapeObject(kObjKindOval, &frame, nullptr);
        return kNoError;
    };
    const auto before = MakeReport().pages;
    Cut("90,130 130,90");
    EXPECT_THAT(Objects(), ElementsAre(owned));
    Cut("50,200 350,200");
    EXPECT_THAT(AllBounds(),
                UnorderedElementsAre(SceneBounds{100, 100, 300, 200}, SceneBounds{100, 200, 300, 300}));
    ExpectExactUndoAndRedo(before);
}

TEST_F(KnifeTest, AnOutlineThatCrossesItselfAllOverIsRefusedWithTheReason) {
    std::mt19937 random(1);
    std::string polygon = "polygon";
    for (int i = 0; i < 3000; ++i)
        polygon += ' ' + std::to_string(100 + random() % 200) + ',' + std::to_string(100 + random() % 200);
    Play(polygon);
    const std::vector<ObjectRef> objects = Objects();
    EXPECT_THAT(FailureOf("tool Knife\n drag 50,200 350,200"), HasSubstr("crosses itself too many times"));
    EXPECT_EQ(Objects(), objects);
}

TEST_F(KnifeTest, AFailureLeavesEverythingAsItWas) {
    Play("rectangle 100,100 150,300\n rectangle 200,100 250,300");
    const auto before = MakeReport().pages;
    static const auto kEndShapeRecording = host->EndShapeRecording;
    static int made;
    made = 0;
    host->EndShapeRecording = [] {
        const ObjectRef piece = kEndShapeRecording();
        if (++made < 4) return piece;
        host->DisposeObject(piece);
        return kNoObject;
    };
    EXPECT_THAT(FailureOf("tool Knife\n drag 50,200 350,200"), HasSubstr("Could not knife object"));
    EXPECT_EQ(MakeReport().pages, before);
}

} // namespace
