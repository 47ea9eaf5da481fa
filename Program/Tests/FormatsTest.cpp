// Files of all formats, with all modules: what they do to the document that is worked on.
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <filesystem>
#include <gmock/gmock.h>

namespace {
struct AllFormats : SceneTest {
    AllFormats() { application.LoadModulesOf(MODULE_FOLDER); }

    // Those that can be written too, and some that others have written.
    std::vector<std::string> FilesToRead() {
        std::vector<std::string> files{"Samples/plan.dxf", "Samples/poster.pdf", "Samples/harbour.eps",
                                       "Samples/sunset.psd", "Samples/letter.orvane"};
        for (const auto& entry : std::filesystem::directory_iterator("TOOLPROJ/IMPORT/Testing/Drawings"))
            files.push_back(entry.path());
        for (const FileFormatRecord& format : ExportFormats()) {
            const std::string name = std::string("drawing.") + format.extension;
            const auto isRead = [&](const FileFormatRecord& each) { return FitsName(each, name); };
            if (!std::ranges::any_of(ReadFormats(), isRead)) continue;
            if (FailureOf("save " + name).empty()) files.push_back(name); // icons have a size of their own
        }
        return files;
    }
};
} // namespace

TEST_F(AllFormats, LeaveADocumentThatCanBeDrawnOnWithoutStepsOfTheirOwnToUndo) {
    // The uppermost layer is hidden and the last page shows.
    Play("new 200,150\n fill red\n oval 20,20 120,100\n layer new\n rectangle 50,50 90,90\n layer hide\n "
         "page new\n rectangle 9,9 99,99\n layer new\n layer 3\n select 50,9");
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const std::vector<ObjectRef> selected = Selected();
    const std::vector<std::string> files = FilesToRead();
    EXPECT_GT(files.size(), 20u);
    EXPECT_EQ(Selected(), selected) << "writing turns the pages";
    EXPECT_EQ(pages.GetCurrentLayer().value, 3);

    for (const std::string& file : files) {
        SCOPED_TRACE(file);
        Play("open " + file);
        EXPECT_EQ(MakeReport().undo, "");
        const auto opened = MakeReport().pages;
        Play("rectangle 5,5 20,20\n undo");
        EXPECT_EQ(MakeReport().pages, opened);

        Play("new 200,150\n line 1,1 9,9");
        const auto before = MakeReport().pages;
        Play("place " + file);
        EXPECT_EQ(MakeReport().undo, "Undo Place");
        EXPECT_EQ(pages.GetCurrentLayer().value, 1);
        const std::vector<ObjectRef> placed = Selected();
        Play("rectangle 5,5 20,20\n undo\n undo");
        EXPECT_EQ(MakeReport().pages, before);
        EXPECT_EQ(Selected().size(), 1u) << "the line";
        Play("redo");
        EXPECT_EQ(Selected(), placed);
    }
}

TEST_F(AllFormats, TheRulersOfAPlacedDrawingGoWithIt) {
    const DocumentRecord& document = *hostGlobals->currentDocument;
    const Fixed before = document.measuringUnit;
    Play("place Samples/plan.dxf One=cm. equals=10");
    const Fixed centimetre = document.measuringUnit;
    EXPECT_NE(centimetre, before);
    Play("undo");
    EXPECT_EQ(document.measuringUnit, before);
    Play("redo");
    EXPECT_EQ(document.measuringUnit, centimetre);
}

TEST_F(AllFormats, WhatIsNotPrintedIsOnTheScreenAndInPicturesAlone) {
    Play("new 200,100\n menu \"Palettes > Object Specs\"\n fill #ff0000\n rectangle 10,10 50,50\n "
         "in Specs tab Trap; 251=yes; press Apply\n oval 60,10 100,50\n select all\n menu Group\n "
         "rectangle 110,10 150,50\n in Specs 251=yes; press Apply\n select none");
    for (const auto& [file, isThere] :
         {std::pair("part.pdf", false), {"part.eps", false}, {"part.ai", false}, {"part.png", true}}) {
        SCOPED_TRACE(file);
        Play("document 1\n save " + std::string(file) + "\n document open " + file);
        for (const double x : {30, 130}) EXPECT_EQ(PixelAt(x, 30) == 0xff0000, isThere) << x;
        EXPECT_EQ(PixelAt(80, 30), 0xff0000u);
        Play("document close");
    }
}
