#include "Core/API/EasyShapes.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/draftshapes/Shapes/Generators.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <set>

namespace draftshapes {
namespace {

using testing::HasSubstr;

struct DraftshapesTest : SceneTest {
    DraftshapesTest() : SceneTest({"draftshapes"}) {}

    void Draw(int tool, const std::string& drag = "100,100 300,200") {
        Play("tool draftshapes:" + std::to_string(tool) + "\ndrag " + drag + "\ntool Arrow");
    }
    static std::string Outline() { return MakeReport().pages[0].objects.at(0).outline; }
    static std::vector<uint8_t> RecordOf(ObjectRef object) {
        const auto* const data = static_cast<const uint8_t*>(host->GetObjectData(object));
        return {data, data + host->GetObjectInfo(object, kInfoDataSize)};
    }
};

TEST_F(DraftshapesTest, EveryTemplateGivesAShapeOfItsOwnWithinTheDrag) {
    std::vector<int> tools{28100, 28101, 28102, 28103, 28104, 28201, 29001};
    for (const auto& [first, last] : {std::pair{28106, 28132},
                                      {28150, 28155},
                                      {28160, 28167},
                                      {28170, 28172},
                                      {28175, 28177},
                                      {28180, 28183}})
        for (int tool = first; tool <= last; ++tool) tools.push_back(tool);
    std::set<std::string> outlines;
    for (const int tool : tools) {
        Play("new 60,60");
        Draw(tool, "10,10 50,40");
        EXPECT_EQ(BoundsOf(Objects().at(0)), (SceneBounds{10, 10, 50, 40})) << tool;
        outlines.insert(Outline());
    }
    EXPECT_EQ(outlines.size(), 58u);
}

TEST_F(DraftshapesTest, CirclesAndArcsInTheMakingHideNothing) {
    AddAct("look", [] {
        const std::vector<uint32_t> pixels = ViewPixels();
        EXPECT_GT(std::ranges::count(pixels, 0u), 30);
        EXPECT_LT(std::ranges::count(pixels, 0u), 500);
        EXPECT_EQ(PixelAt(110, 75), 0xffffffu);
    });
    for (const char* const clicks : {"21301\n click 100,100", "21302\n click 60,100\n click 100,60"})
        Play("new 200,200\n fill #ff8080\n tool draftshapes:" + std::string(clicks) +
             "\n move 140,100\n look\n click 140,100");
}

TEST_F(DraftshapesTest, AreTakenWhereTheyAreFilledOrHaveALine) {
    constexpr int kDiamond = 28112, kRibbon = 28201;
    const struct {
        int tool;
        const char *fill, *place;
        size_t selected;
    } cases[] = {{kDiamond, "red", "110,105", 0},  {kDiamond, "red", "200,150", 1},
                 {kDiamond, "none", "200,150", 0}, {kDiamond, "none", "150,125", 1},
                 {kRibbon, "red", "200,130", 1},   {kRibbon, "red", "105,105", 0}};
    for (const auto& [tool, fill, place, selected] : cases) {
        Play("new 400,300\n fill " + std::string(fill));
        Draw(tool);
        Play("key escape\n select none\n click " + std::string(place));
        EXPECT_EQ(Selected().size(), selected) << tool << " at " << place;
    }
}

TEST_F(DraftshapesTest, BlockArrowsHaveTheirArms) {
    const std::pair<int, const char*> cases[] = {
        {28100, "M0,24 L72,24 L72,0 L96,48 L72,96 L72,72 L0,72 L0,24 Z"},
        {28107, "M48,24 L84,24 L84,0 L96,48 L84,96 L84,72 L48,72 L48,72 L12,72 L12,96 L0,48 L12,0 L12,24 "
                "L48,24 L48,24 Z"},
        {28109,
         "M48,60 L12,60 L12,72 L0,48 L12,24 L12,36 L48,36 L48,36 L48,9 L32,9 L64,0 L96,9 L80,9 L80,36 L80,60 "
         "L80,87 L96,87 L64,96 L32,87 L48,87 L48,60 L48,60 Z"},
    };
    for (const auto& [tool, outline] : cases) {
        Play("new 120,120");
        Draw(tool, "96,96 0,0");
        EXPECT_EQ(Outline(), outline);
    }
}

TEST_F(DraftshapesTest, AClickMakesNothingAndFeedbackLeavesNoTrace) {
    const std::vector<uint32_t> empty = ViewPixels();
    AddAct("look", [&] { EXPECT_FALSE(ViewPixels() == empty); });
    Play("tool 28112\nclick 50,50\ndown 100,100\nmove 400,400\nlook\nmove 150,150\nup\nundo");
    Play("tool 21302\nclick 100,100\nmove 400,300\nclick 200,100\nmove 500,500\nlook\nclick 150,80\nundo");
    EXPECT_TRUE(Objects().empty());
    EXPECT_TRUE(ViewPixels() == empty);
}

TEST_F(DraftshapesTest, ArrowHandlesReshapeAllArmsWithinTheirRange) {
    Draw(28100);
    const Report before = MakeReport();
    Play("double 150,150\ndrag 250,125 200,140\ndrag 200,100 220,20\nkey escape");
    const std::string reshaped = "M100,140 L220,140 L220,100 L300,150 L220,200 L220,160 L100,160 L100,140 Z";
    EXPECT_EQ(Outline(), reshaped);
    Play("undo\nundo\nundo\nundo");
    EXPECT_EQ(MakeReport().pages, before.pages);
    EXPECT_TRUE(host->IsObjectShown(Objects()[0]));
    Play("redo\nredo\nredo\nredo\nsave arrow.orvane\nopen " + Written("arrow.orvane"));
    EXPECT_EQ(Outline(), reshaped);

    Play("new");
    Draw(28104, "0,0 320,320");
    Play("double 160,160\ndrag 200,290 170,260\nkey escape");
    for (const char* neck :
         {"170,260", "150,260", "60,170", "60,150", "150,60", "170,60", "260,150", "260,170"})
        EXPECT_THAT(Outline(), HasSubstr(neck));
}

TEST_F(DraftshapesTest, AShapeWithoutHandlesSaysThatItHasNoPoints) {
    Draw(28117);
    EXPECT_THAT(FailureOf("menu \"Edit Points\""), HasSubstr("Could not edit the points"));
}

TEST_F(DraftshapesTest, AnArcIsDrawnWithAllOfItsInterior) {
    Play("fill #ff0000\ntool 21302\nclick 100,100\nclick 250,140\nclick 180,90");
    EXPECT_EQ(PixelAt(153, 190), 0xFF0000u); // far below its bounds
}

TEST_F(DraftshapesTest, ACalloutTakesTextAndPointsFromTheSideThatFacesItsTip) {
    Play("tool 28110\ndrag 100,100 260,260\ntype \"Hello\"\nkey escape");
    ASSERT_EQ(Objects().size(), 2u);
    EXPECT_EQ(MakeReport().pages[0].objects[1].text, "Hello");
    EXPECT_NEAR(BoundsOf(Objects()[1]).left, 105, 0.01);
    WrapBoundsParams area{Objects()[0], {}, 0};
    application.Send(kToolCodeDraftshapes, kMsgGetTextArea, &area);
    EXPECT_EQ(area.bounds.bottom, 215 << 16);

    Play("double 153,245\ndrag 140,260 400,160\nkey escape");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{100, 100, 400, 220}));
    EXPECT_THAT(
        Outline(),
        testing::MatchesRegex(
            "M400,160 L260,174\\.[0-9]+ L260,220 L100,220 L100,100 L260,100 L260,145\\.[0-9]+ L400,160 Z"));
}

TEST_F(DraftshapesTest, ACalloutWithoutWordsLeavesNoTextBehind) {
    Play("tool 28110\ndrag 100,100 260,260\nkey escape\nundo");
    EXPECT_TRUE(Objects().empty());
}

TEST_F(DraftshapesTest, TheBubblesOfACloudLeadToItsHandle) {
    Draw(28106, "100,100 200,200");
    Play("double 115,187\ndrag 110,200 350,300\nkey escape");
    EXPECT_EQ(BoundsOf(Objects()[0]).bottom, 300);
    EXPECT_NEAR(BoundsOf(Objects()[0]).right, 353, 0.01);
}

TEST_F(DraftshapesTest, AShapeWithoutWidthKeepsItsFractions) {
    Draw(28100, "100,100 100,200");
    const std::vector<uint8_t> before = RecordOf(Objects()[0]);
    Play("double 100,180\ndrag 100,100 150,100\nkey escape");
    EXPECT_EQ(RecordOf(Objects()[0]), before);
}

TEST_F(DraftshapesTest, CirclesAndArcsGoThroughTheirPoints) {
    const struct {
        const char* tool;
        const char* clicks;
        SceneBounds bounds;
    } cases[] = {
        {"Circle 3", "230,240\nclick 160,230\nclick 200,150", {150, 150, 250, 250}},
        {"Circle 3", "100,200\nclick 300,200\nclick 150,200", {100, 100, 300, 300}},
        {"Circle Radius", "200,200\nclick 230,240", {150, 150, 250, 250}},
        {"Arc 3", "230,240\nclick 160,230\nclick 200,150", {150, 150, 250, 240}},
        {"Arc 3", "230,240\nclick 160,230\nclick 200,250", {160, 230, 230, 250}},
        {"Arc Radius", "200,200\nclick 240,170\nclick 200,400", {200, 170, 250, 250}},
    };
    for (const auto& [tool, clicks, bounds] : cases) {
        Play(std::string("tool \"") + tool + "\"\nclick " + clicks);
        EXPECT_EQ(BoundsOf(Selected().at(0)), bounds) << tool << " " << clicks;
    }
    EXPECT_THAT(FailureOf("tool \"Circle Radius\"\nclick 50,50\nrest 900\nclick 50,50"),
                HasSubstr("create the object"));
    EXPECT_EQ(Objects().size(), std::size(cases));
}

TEST_F(DraftshapesTest, AWrittenTemplateGivesItsOutlineAgain) {
    Play("curve 100,100 180,60 260,140 100,100\nline 120,200 300,200\nselect all");
    const std::filesystem::path folder = std::filesystem::current_path();
    std::filesystem::current_path(Written(""));
    Play("menu \"Easy Shape Template\"");
    std::filesystem::current_path(folder);
    std::ifstream file(Written("TEMPLATE.TXT"));
    std::vector<int32_t> values;
    for (std::string line; std::getline(file, line);) {
        EXPECT_TRUE(line.ends_with("L,\r"));
        values.push_back(std::stoi(line));
    }
    ASSERT_EQ(size_t(values.at(0)), 4 * (values.size() - 1));
    const auto shape = BuildShape({{}, {{kChunkOutline, {values.begin() + 1, values.end()}}}});
    ASSERT_EQ(shape.value().Contours().size(), 2u);
    FixedRect frame;
    host->GetObjectPlacedBounds(kSelection, &frame);
    for (size_t i = 0; i < 2; ++i) {
        const Block<PointList> original = host->GetObjectPoints(Selected()[i], false);
        const std::vector<ZVFixedPoint> points = shape->PointsIn(shape->Contours()[i], frame);
        EXPECT_TRUE(std::ranges::equal(points, std::span(original->points, size_t(original->count)),
                                       [](ZVFixedPoint a, ZVFixedPoint b) { return IsNear(a, b, 255); }));
        host->DisposeBlock(original);
    }
}

TEST_F(DraftshapesTest, RecordsAreCheckedBeforeTheyAreReadOrSwapped) {
    Draw(28201);
    const std::vector<uint8_t> record = RecordOf(Objects()[0]);
    const size_t doubles = 16 * (1 + TechShapeRecord::Read(record).value().entries.size());
    std::vector<uint8_t> foreign = record;
    for (size_t at = 0, width; at < foreign.size(); at += width)
        std::reverse(&foreign[at], &foreign[at] + (width = at < doubles ? 8 : 4));
    std::vector<uint8_t> cut(foreign.begin(), foreign.end() - 4), unchanged = cut;
    SwapTechShapeRecord(cut);
    EXPECT_EQ(cut, unchanged);
    SwapTechShapeRecord(foreign);
    EXPECT_EQ(foreign, record);
    for (const size_t count : {0, 8, 24}) { // of contours, entries, and the first contour's points
        std::vector<uint8_t> damaged = record;
        const double many = 5000;
        std::memcpy(&damaged[count], &many, sizeof many);
        EXPECT_FALSE(TechShapeRecord::Read(damaged)) << count;
    }
}

} // namespace
} // namespace draftshapes
