// Paint mode and dialogs in scenes.
#include "Core/API/PaintSession.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <filesystem>
#include <gmock/gmock.h>

namespace {
std::vector<std::string> heard;

uint8_t Brush(ListenerRef, void*, uint32_t message, void* params) {
    if (message == kMsgPaintToolActivate) heard.push_back("on");
    if (message == kMsgPaintToolDeactivate) heard.push_back("off");
    if (message != kMsgPaintBegin) return 0;
    const DocumentRef document = static_cast<PaintBegin*>(params)->document;
    StrokePoint point{};
    const auto note = [&] {
        heard.push_back(ReportedNumber(point.h) + "," + ReportedNumber(point.v) + " " +
                        ReportedNumber(point.pressure));
    };
    for (bool isFirst = true; host->IsMouseStillDown(); isFirst = false)
        if (GetPointerPosition(document, &point) && isFirst) note();
    note();
    heard.push_back("red " + std::to_string(host->GetImageDocInfo(document)->channels[0].paintValue));
    return 1;
}

struct Painting : SceneTest {
    Painting() : SceneTest({"rasterio", "pixelfx"}) {
        Play("new 120,80\n oval 10,10 110,70\n fill #808080\n save small.png resolution=72\n new 200,150\n "
             "place small.png 40,30");
    }
};
} // namespace

TEST_F(Painting, APaintToolGetsThePenInPixelsOfTheImage) {
    host->NewPaintTool(0, FourCC("brsh"), 5, Brush, sizeof(ToolHeader));
    heard.clear();
    Play("tool 5\n down 50,40 0.25\n up 70.5,60 1\n pen #c80000\n click 45,35\n tool arrow");
    EXPECT_THAT(heard, testing::ElementsAre("on", "10,10 0.25", "30.5,30 1", "red 0", "5,5 0", "5,5 0",
                                            "red 200", "off"));
}

TEST_F(Painting, ABrushTakesTheSelectionToItsPicture) {
    host->NewPaintTool(0, FourCC("brsh"), 5, Brush, sizeof(ToolHeader));
    Play("new 300,100\n place small.png 10,10\n place small.png 150,10\n tool 5\n click 30,30");
    EXPECT_THAT(SelectedObjects(), testing::ElementsAre(Objects()[0]));
    Play("menu \"Leave Paint Mode\"\n select all\n menu Group\n oval 5,92 9,96\n tool 5\n click 30,30");
    EXPECT_THAT(SelectedObjects(), testing::ElementsAre(Objects()[0])) << "the group";
}

TEST_F(Painting, AnswersReachTheItemsOfDialogs) {
    Play("menu \"Paint Mode\"");
    const std::vector<uint32_t> before = ViewPixels();
    Play("answer Radius=9 Cancel\n menu \"Gaussian Blur\"");
    EXPECT_TRUE(ViewPixels() == before);
    Play("answer Radius=2; picture dialog.png\n menu \"Gaussian Blur\"");
    const std::vector<uint32_t> slight = ViewPixels();
    EXPECT_FALSE(slight == before);
    EXPECT_TRUE(std::filesystem::exists(Written("dialog.png")));
    Play("undo\n answer Radius=9\n menu \"Gaussian Blur\"");
    EXPECT_FALSE(ViewPixels() == slight);
    EXPECT_EQ(FailureOf("answer Radius=900\n menu \"Gaussian Blur\""),
              "Radius can't be \"900\": it takes 0.1 to 250.");
    EXPECT_THAT(FailureOf("answer Size=9\n menu \"Gaussian Blur\""),
                testing::HasSubstr("there are: 100, Radius (101), Preview"));
}

TEST_F(Painting, ThePreviewOfAFilterIsSeenInTheDocument) {
    Play("menu \"Paint Mode\"\n answer Radius=9 Preview=yes; rest 1000; picture blurred.png document; "
         "Radius=3; rest 1000; picture less.png document; "
         "Preview=no; picture sharp.png document; press Cancel\n menu \"Gaussian Blur\"");
    Play("open sharp.png");
    const std::vector<uint32_t> sharp = ViewPixels();
    Play("open blurred.png");
    const std::vector<uint32_t> blurred = ViewPixels();
    EXPECT_FALSE(blurred == sharp);
    Play("open less.png");
    EXPECT_FALSE(ViewPixels() == sharp) << "while the field is still being edited";
    EXPECT_FALSE(ViewPixels() == blurred);
}

TEST_F(Painting, APictureChangesItsModeAndBack) {
    EXPECT_EQ(FailureOf("menu \"Gaussian Blur\""),
              "Filter > Blur > Gaussian Blur... is dimmed; it works on a picture in Paint Mode.");
    Play("menu \"Paint Mode\"\n menu \"Image > Mode > Palette\"");
    const std::vector<uint32_t> before = ViewPixels();
    EXPECT_EQ(FailureOf("menu \"Gaussian Blur\""),
              "Filter > Blur > Gaussian Blur... is dimmed; Image > Mode > RGB makes the picture one that it "
              "works on.");
    const ObjectRef picture = Objects().front();
    for (const auto& [name, mode] :
         {std::pair{"RGB", kRgbMode}, {"Gray", kGrayMode}, {"Bitmap", kBitmapMode}}) {
        Play(std::string("menu \"Image > Mode > ") + name + '"');
        EXPECT_EQ(PaintContentsOf(picture)->image->mode, mode);
        const std::vector<uint32_t> changed = ViewPixels();
        if (mode != kBitmapMode) Play("answer Radius=5\n menu \"Gaussian Blur\"\n undo");
        Play("undo");
        EXPECT_TRUE(ViewPixels() == before) << name;
        Play("redo");
        EXPECT_TRUE(ViewPixels() == changed) << name;
        Play("undo");
    }
    Play("menu \"Image > Mode > RGB\"\n menu \"Image > Mode > Palette\"");
    EXPECT_TRUE(ViewPixels() == before) << "the palette holds all its colours";
}

TEST_F(Painting, AClickReachesWhatLiesInTheFrameOfAGroup) {
    Play("menu \"Paint Mode\"\n answer click 60,335; press Smooth; press Cancel\n menu \"Curves...\"");
}

TEST_F(Painting, APictureThatIsHiddenOrNotMeantStaysAsItIs) {
    const ObjectRef seen = Objects().front();
    const auto modeOf = [](ObjectRef picture) { return PaintContentsOf(picture)->image->mode; };
    Play("layer new\n place small.png 40,30");
    const ObjectRef hidden = Objects().back();
    Play("layer hide\n select none\n menu \"Mode > Gray\"");
    EXPECT_EQ(modeOf(seen), kGrayMode);
    EXPECT_EQ(modeOf(hidden), kRgbMode);

    Play("undo\n layer show\n rectangle 1,1 9,9\n select 5,5 60,50\n menu \"Object > Group\"");
    Play("menu \"Mode > Gray\"");
    EXPECT_EQ(modeOf(hidden), kGrayMode) << "the one in the group";
    EXPECT_EQ(modeOf(seen), kRgbMode);
}

TEST_F(Painting, CloudsHaveTheChosenColorsInASelectedPicture) {
    Play("select 100,70\n menu \"Paint Mode\"\n pen #d02010\n fill #d02010\n menu Clouds");
    const std::vector<uint32_t> clouds = ViewPixels();
    Play("undo\n menu \"Fill...\"");
    EXPECT_TRUE(ViewPixels() == clouds);
}

TEST_F(Painting, ACancelledFilterOpensWithTheSettingsBefore) {
    Play("menu \"Paint Mode\"\n answer Radius=1\n menu Median");
    const std::vector<uint32_t> accepted = ViewPixels();
    Play("undo\n answer Radius=5; press Cancel\n menu Median\n menu Median");
    EXPECT_TRUE(ViewPixels() == accepted);
}

TEST_F(Painting, PastedPixelsAreInAnExportedPicture) {
    Play("open small.png");
    const std::vector<uint32_t> before = ViewPixels();
    Play("select all\n menu \"Paint Mode\"\n menu \"Select All\"\n menu \"Edit > Copy\"\n menu \"Edit > "
         "Paste\"\n "
         "menu Invert\n answer exported.png\n menu \"Export Image > PNG\"\n save saved.png\n open saved.png");
    const std::vector<uint32_t> saved = ViewPixels();
    EXPECT_FALSE(saved == before);
    Play("open exported.png");
    EXPECT_TRUE(ViewPixels() == saved);
}

TEST_F(Painting, AgainRepeatsAFilterWithoutAsking) {
    Play("menu \"Paint Mode\"\n answer Radius=3\n menu \"Gaussian Blur\"\n undo");
    const std::vector<uint32_t> before = ViewPixels();
    Play("redo");
    const std::vector<uint32_t> blurred = ViewPixels();
    Play("undo\n answer Radius=9 Cancel\n menu \"Gaussian Blur\"");
    EXPECT_TRUE(ViewPixels() == before);
    Play("menu Again");
    EXPECT_TRUE(ViewPixels() == blurred);
}
