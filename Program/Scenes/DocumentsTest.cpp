// Several documents, their layers, and what of them is written.
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <utility>

using testing::HasSubstr;

namespace {
class DocumentsTest : public SceneTest {
protected:
    DocumentsTest() : SceneTest({"rasterio"}) {}

    static void ExpectPageSize(double width, double height) {
        Fixed pageWidth, pageHeight;
        hostGlobals->hostServices->documents->GetDocumentSize(&pageWidth, &pageHeight);
        EXPECT_NEAR(pageWidth / double(kFixedOne), width, 3);
        EXPECT_NEAR(pageHeight / double(kFixedOne), height, 3);
    }
    std::string Read(const std::string& name) const {
        std::ifstream file(Written(name), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
};
} // namespace

TEST_F(DocumentsTest, EachHasItsOwnObjectsAndUndo) {
    Play(R"(new 300,200
            rectangle 10,10 50,50
            document new 200,100
            oval 20,20 80,80
            menu Copy
            document 1
            menu Paste)");
    EXPECT_EQ(Objects().size(), 2u);
    Play("undo\n undo");
    EXPECT_EQ(Objects().size(), 0u);
    EXPECT_EQ(UndoText(), "");
    Play("menu \"Window > 2 Untitled\"");
    EXPECT_EQ(Objects().size(), 1u);
    EXPECT_EQ(UndoText(), "Undo Draw");
    EXPECT_NE(FailureOf("document 3"), "");
    Play("document close\n redo");
    ExpectPageSize(300, 200);
    EXPECT_EQ(Objects().size(), 1u);
    Play("document close");
    EXPECT_EQ(FailureOf("document close"), "No document is open.");
}

TEST_F(DocumentsTest, WhatIsPastedFromALargerPageComesIntoSight) {
    const std::string copy = "new 600,800\n rectangle 400,700 440,720\n oval 460,700 500,740\n select all\n "
                             "menu Copy\n document new ";
    Play(copy + "240,160\n menu Paste");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{70, 60, 110, 80}));
    EXPECT_EQ(BoundsOf(Objects()[1]), (SceneBounds{130, 60, 170, 100}));
    Play("undo\n redo");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{70, 60, 110, 80}));
    Play(copy + "600,705\n menu Paste");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{400, 700, 440, 720})); // one sees some of it
}

TEST_F(DocumentsTest, WhoPlacesADocumentIsToldOfPagesThatStayOut) {
    Play("new 300,200\n rectangle 10,10 50,50\n save one.orvane\n page new\n save two.orvane\n"
         "new 300,200\n place one.orvane");
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
    Play("place two.orvane");
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message, "Of its 2 pages only the one that was in front is placed.");
}

TEST_F(DocumentsTest, TheLinesOfAPlacedDrawingAreAsLargeAsTheRest) {
    Play("new 100,100\npen black 20\nline 0,0 100,100\nsave line.orvane\nnew 100,100\nplace " +
         Written("line.orvane") + " 0,0 20,20\nselect none");
    EXPECT_EQ(PixelAt(10, 10), 0u);
    EXPECT_EQ(PixelAt(15, 5), 0xffffffu);
}

TEST_F(DocumentsTest, APlacedDrawingFillsItsRectangleWithWhatItsClipsLeave) {
    Play("new 300,200\npen none\nfill red\nrectangle 0,0 300,200\nfill white\nrectangle 200,100 220,120\n"
         "select all\nmenu \"Clip with Path\"\nsave cut.orvane");
    const std::pair<const char*, uint32_t> cases[] = {{"40,40 80,80", 0xff0000}, {"40,40", 0xffffff}};
    for (const auto& [places, further] : cases) {
        SCOPED_TRACE(places);
        Play("new 300,200\nplace " + Written("cut.orvane") + " " + places + "\nselect none");
        EXPECT_EQ(PixelAt(42, 42), 0xff0000u);
        EXPECT_EQ(PixelAt(38, 42), 0xffffffu);
        EXPECT_EQ(PixelAt(78, 78), further);
    }
}

TEST_F(DocumentsTest, WhatIsDoneWithALayerIsUndoneAsOne) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (const char* act :
         {"layer new Roof", "layer name \"Old doors\"", "layer lock", "layer hide", "layer delete"}) {
        SCOPED_TRACE(act);
        Play(R"(new 300,200
                layer name Walls
                rectangle 10,10 50,50
                layer new Doors
                oval 10,10 50,50
                line 10,10 50,50)");
        const auto before = MakeReport().pages;
        const LayerRef chosen = pages.GetCurrentLayer();
        Play(act);
        const auto after = MakeReport().pages;
        EXPECT_NE(after, before);
        Play("undo");
        EXPECT_EQ(MakeReport().pages, before);
        EXPECT_EQ(pages.GetCurrentLayer(), chosen);
        Play("redo");
        EXPECT_EQ(MakeReport().pages, after);
    }
    EXPECT_EQ(FailureOf("layer delete"), "A page keeps its last layer.");
}

TEST_F(DocumentsTest, AnyPageIsDeletedAndComesBackWithItsLayers) {
    for (const char* page : {"page 1", "page 2", "page 3"}) {
        SCOPED_TRACE(page);
        Play(R"(new 300,200
                rectangle 10,10 50,50
                page new
                page name Middle
                oval 10,10 50,50
                layer new Doors
                oval 60,10 90,50
                page new
                line 10,10 50,50)");
        Play(page);
        const auto before = MakeReport().pages;
        const std::vector<uint32_t> pixels = ViewPixels();
        Play("page delete");
        const auto after = MakeReport().pages;
        EXPECT_EQ(after.size(), 2u);
        Play("undo");
        EXPECT_EQ(MakeReport().pages, before);
        EXPECT_TRUE(ViewPixels() == pixels);
        Play("redo");
        EXPECT_EQ(MakeReport().pages, after);
        Play("save a.orvane\n open a.orvane");
        EXPECT_EQ(MakeReport().pages.size(), 2u);
    }
    Play("page delete\n layer lock");
    EXPECT_EQ(FailureOf("page delete"), "A document keeps its last page.");
    Play("page new\n layer lock");
    EXPECT_EQ(FailureOf("page delete"), "A layer of the page is locked.");
}

TEST_F(DocumentsTest, PagesAreTurnedWithoutASpurAndUndoTurnsToTheOneThatItChanges) {
    Play("new 300,200\n layer new\n rectangle 10,10 50,50\n page new\n oval 10,10 50,50\n select all\n page "
         "1");
    EXPECT_TRUE(Selected().empty());
    EXPECT_EQ(MakeReport().undo, "Undo Draw");
    const auto whole = MakeReport().pages;
    Play("undo");
    EXPECT_TRUE(Objects().empty()) << "the second page shows";
    Play("page 1\n page 2\n page 1\n redo");
    EXPECT_EQ(MakeReport().pages, whole);
    EXPECT_EQ(Selected(), Objects()) << "the oval";
    Play("undo\n undo");
    EXPECT_EQ(Objects().size(), 1u) << "the first page shows";
    Play("page name Harbour\n undo");
    EXPECT_EQ(MakeReport().redo, "Redo Name Page");
}

TEST_F(DocumentsTest, APageTakesNewObjectsOnALayerThatShows) {
    Play("new 300,200\n layer new\n layer hide\n page new\n page 1\n rectangle 10,10 50,50");
    EXPECT_EQ(Objects().size(), 1u);
}

TEST_F(DocumentsTest, LockedAndHiddenLayersTakeNothing) {
    Play("new 300,200\n oval 10,10 50,50\n menu Copy\n layer new Top");
    for (const auto& [act, why] :
         {std::pair("lock", "The layer is locked."), {"hide", "The layer is hidden."}}) {
        Play(std::string("layer 2\n layer ") + act);
        for (const char* drawing :
             {"rectangle 1,1 9,9", "text 1,1 a", "place Samples/lake.jpg", "menu Paste"})
            EXPECT_EQ(FailureOf(drawing), why) << drawing;
        Play("undo\n layer 1\n click 20,20");
        EXPECT_EQ(Selected().size(), 1u) << "others go on";
    }
    EXPECT_EQ(Objects().size(), 1u);
    EXPECT_THAT(FailureOf("layer Walls"), HasSubstr("there are: 1, Top (2)"));
}

TEST_F(DocumentsTest, NothingStaysSelectedOnALayerThatUndoOrRedoLocksOrHides) {
    for (const std::string act : {"unlock", "show"}) {
        Play("new 300,200\n rectangle 10,10 50,50\n layer " + std::string(act == "show" ? "hide" : "lock") +
             "\n layer " + act + "\n select 10,10\n undo");
        EXPECT_TRUE(Selected().empty()) << act;
        Play("undo\n select 10,10\n redo");
        EXPECT_TRUE(Selected().empty()) << act;
    }
}

TEST_F(DocumentsTest, ObjectsGoInFrontOfTheOthersAndBehindThem) {
    Play("new 300,200\n rectangle 10,10 50,50\n oval 20,20 60,60\n line 5,5 90,90\n select 50,11 25,55");
    const std::vector<ObjectRef> before = Objects();
    Play("menu \"Bring to Front\"");
    EXPECT_EQ(Objects(), (std::vector{before[2], before[0], before[1]}));
    Play("undo");
    EXPECT_EQ(Objects(), before);
    EXPECT_EQ(Selected().size(), 2u) << "all the while";
    Play("select 80,80\n menu \"Send to Back\"");
    EXPECT_EQ(Objects(), (std::vector{before[2], before[0], before[1]}));
}

TEST_F(DocumentsTest, APartCanBeWrittenAlone) {
    const std::string drawing = R"(new 300,200
        rectangle 40,40 160,120
        layer new Doors
        oval 100,60 260,100
        layer hide
        select 50,40
        )";
    const struct {
        const char* setting;
        double width, height;
    } cases[] = {{"scope=selection", 120, 80},
                 {"layers=doors", 160, 40},
                 {"layers=1,Doors", 220, 80},
                 {"scope=page", 300, 200}};
    for (const auto& [setting, width, height] : cases) {
        SCOPED_TRACE(setting);
        Play(drawing + "save part.png " + setting + "\n open part.png");
        ExpectPageSize(width, height);
    }
    EXPECT_EQ(FailureOf(drawing + "select none\n save part.png scope=selection"), "Nothing is selected.");
    EXPECT_EQ(FailureOf(drawing + "save part.png layers=Walls"),
              "The page has no layer \"Walls\"; there are: 1, Doors.");
    EXPECT_EQ(FailureOf(drawing + "save part.orvane scope=page"), "There is no setting \"scope\" here.");
}

// The dialog makes a picture of another kind, whose name somebody else's file has.
TEST_F(DocumentsTest, AFileThatNobodyNamedIsReplacedOnlyAfterAQuestion) {
    const std::string exported = "open Samples/lake.jpg\n answer Format=JPEG; press Export\n ";
    std::ofstream(Written("photo.jpg")) << "notes";
    EXPECT_NE(FailureOf(exported + "answer Cancel\n save photo.gif"), "");
    EXPECT_THAT(FailureOf(exported + "save photo.gif"), HasSubstr("photo.jpg is there already"));
    Play(exported + "answer other.jpg\n save photo.gif");
    EXPECT_THAT(Read("other.jpg"), HasSubstr("JFIF"));
    EXPECT_EQ(Read("photo.jpg"), "notes");
    for (const char* const yes : {"answer Yes\n save photo.gif", "save photo.gif replace=yes"}) {
        std::ofstream(Written("photo.jpg")) << "notes";
        Play(exported + yes);
        EXPECT_THAT(Read("photo.jpg"), HasSubstr("JFIF"));
    }
    Play("save photo.jpg");
}

TEST_F(DocumentsTest, AnyPageCanBeWrittenWhileOneStaysInFront) {
    Play("new 99,99\n rectangle 9,9 50,50\n save first.png\n page new\n oval 9,9 90,90\n"
         "save page.png page=1\n save front.png");
    EXPECT_TRUE(Read("page.png") == Read("first.png"));
    EXPECT_FALSE(Read("front.png") == Read("first.png"));
}

TEST_F(DocumentsTest, WhatIsDrawnBesideASmallerPictureOfAScanIsWritten) {
    const std::string make = "gm convert -size 60x90 xc:red -size 30x50 xc:green " + Written("scan.tif");
    ASSERT_EQ(std::system(make.c_str()), 0);
    Play("open " + Written("scan.tif") +
         "\n page 2\n rectangle 9,9 20,20\n save on.bmp\n rectangle 35,60 50,80\n save beside.bmp");
    EXPECT_LT(Read("on.bmp").size(), Read("beside.bmp").size());
}

TEST_F(DocumentsTest, APlacedDrawingBringsItsUnitToAnEmptyDocument) {
    Play("new 300,200\n menu \"Document > Units > Millimeters\"\n line 50,100 220,100\n save part.orvane\n"
         "new 300,200\n place part.orvane");
    const auto unit = [] {
        const uint8_t* const name = hostGlobals->currentDocument->grid.unitName;
        return std::string(name + 1, name + 1 + name[0]);
    };
    EXPECT_EQ(unit(), "mm.");
    Play("undo");
    EXPECT_EQ(unit(), "\"");
    Play("oval 9,9 50,50\n place part.orvane");
    EXPECT_EQ(unit(), "\"");
}

TEST_F(DocumentsTest, SaysWhenAPictureGetsFewerPixelsThanWereAskedFor) {
    Play("new 1000,9\n rectangle 0,0 1000,9\n save full.png resolution=2160\n save wide.png width=30000");
    EXPECT_THAT(MakeReport().alerts, testing::IsEmpty());
    Play("save cut.png resolution=2400");
    EXPECT_THAT(MakeReport().alerts, testing::ElementsAre(HasSubstr("this one is 30000 wide")));
}

TEST_F(DocumentsTest, ASceneThatFailsWritesNothing) {
    EXPECT_THAT(FailureOf("open Samples/lake.jpg\n answer Plotter\n save failed.jpg"),
                HasSubstr("There is no item \"Plotter\""));
    EXPECT_FALSE(std::filesystem::exists(Written("failed.jpg")));
}
