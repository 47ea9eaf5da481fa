// What shows in the middle of a drag, and that nothing of it is left behind.
#include "Platform/Host/Document/Objects/Objects.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {
struct Drags : SceneTest {
    Drags() {
        Play("new 300,200");
        AddAct("look", [this] { halfway = ViewPixels(); });
    }

    // Dark pixels of the view within points of the page; one pixel is a point.
    static size_t InkIn(const std::vector<uint32_t>& pixels, int left, int top, int right, int bottom) {
        size_t ink = 0;
        for (int y = top; y < bottom; ++y)
            ink += size_t(std::count(&pixels[size_t(y) * 300 + size_t(left)],
                                     &pixels[size_t(y) * 300 + size_t(right)], 0u));
        return ink;
    }

    std::vector<uint32_t> halfway;
};
} // namespace

TEST_F(Drags, ShowWhereThingsGo) {
    constexpr struct {
        const char* what;
        const char* before;
        const char* drag;
        int left, top, right, bottom; // where the lines show and nothing else
    } cases[] = {
        {"a shape", "rectangle 20,20 80,60", "down 50,40\n move 170,130", 130, 105, 210, 155},
        {"after a single step", "rectangle 20,20 80,60", "down 50,40\n move 56,40", 84, 30, 90, 50},
        {"all that is selected", "rectangle 20,20 80,60\n oval 20,70 80,90\n select all",
         "down 50,40\n move 170,100", 130, 125, 210, 155},
        {"a turned shape", "rectangle 20,20 80,60\n answer 45\n menu Turn...", "down 50,40\n move 170,130",
         130, 95, 210, 165},
        {"a group", "rectangle 20,20 80,60\n oval 20,70 80,90\n select all\n menu \"Object > Group\"",
         "down 50,40\n move 170,100", 130, 125, 210, 155},
        {"what a clip leaves of a shape",
         "rectangle 20,20 160,150\n oval 30,30 60,60\n select all\n menu \"Clip with Path\"",
         "down 45,45\n move 205,45", 185, 25, 225, 65},
        {"a corner", "oval 20,20 80,60", "down 80,60\n move 200,150", 100, 100, 210, 155},
        {"the end of a line", "line 20,20 80,60", "down 80,60\n move 200,30", 100, 15, 205, 35},
        {"a point of a path", "polygon 20,20 80,20 50,60 20,20\n double 50,40", "down 50,60\n move 150,150",
         100, 100, 155, 155},
        {"selecting", "select none", "down 10,10\n move 200,150", 100, 145, 205, 155},
        {"a new text", "tool TEXT", "down 10,10\n move 200,150", 100, 145, 205, 155},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        Play(std::string("new 300,200\n fill white\n ") + test.before);
        EXPECT_EQ(InkIn(ViewPixels(), test.left, test.top, test.right, test.bottom), 0u);
        Play(std::string(test.drag) + "\n look\n up\n key escape\n tool Arrow");
        EXPECT_GT(InkIn(halfway, test.left, test.top, test.right, test.bottom), 5u);

        const std::vector<uint32_t> after = ViewPixels();
        RedrawActiveDocument();
        EXPECT_TRUE(ViewPixels() == after) << "something is left of the drag";
    }
}

TEST_F(Drags, ThatChangeNothingLeaveNoStep) {
    Play("rectangle 20,20 80,60\n fill red\n undo");
    const auto expectSteps = [](const char* undo, const char* redo) {
        EXPECT_EQ(MakeReport().undo, undo);
        EXPECT_EQ(MakeReport().redo, redo);
    };
    const std::string undo = MakeReport().undo, redo = MakeReport().redo;
    EXPECT_NE(redo, "");
    Play("down 50,40\n move 100,100\n move 50,40\n up");
    expectSteps(undo.c_str(), redo.c_str());
    Play("down 80,60\n move 100,100\n move 80,60\n up");
    expectSteps(undo.c_str(), redo.c_str());
    Play("drag 50,40 100,100");
    expectSteps("Undo Move", "");
}

TEST_F(Drags, EscapeGivesThemUp) {
    Play("rectangle 20,20 80,60\n line 100,20 150,60\n select 50,40 125,40");
    const auto before = MakeReport();
    for (const char* press : {"down 50,40", "down 80,60", "down 150,60"}) {
        SCOPED_TRACE(press);
        Play(std::string(press) + "\n move 130,150\n key escape\n move 140,160\n up");
        EXPECT_EQ(MakeReport().pages, before.pages);
        EXPECT_EQ(MakeReport().undo, before.undo);
        EXPECT_EQ(Selected().size(), 2u);
    }
}

namespace {
struct DragsOfTools : SceneTest {
    DragsOfTools()
        : SceneTest({"rasterio", "Knife", "connectors", "draftshapes", "Gradient", "textkit", "pathtext",
                     "brushwork"}) {
        Play("new 300,200\n rectangle 20,20 80,60\n fill red");
    }
    static constexpr const char* kRest = "\n move 130,100\n key escape\n move 190,130\n up\n tool Arrow";
};
} // namespace

TEST_F(DragsOfTools, AreGivenUpByEscape) {
    Play("tool TEXT\n click 100,150\n type typed");
    Play(std::string("tool \"Knife tool\"\n down 10,30") + kRest);
    const auto before = MakeReport();
    EXPECT_EQ(before.pages[0].objects.size(), 2u) << "the press ends the typing, which stays";
    for (const char* tool : {"\"Knife tool\"", "\"Smart Lines: Basic\"", "\"Right Block Arrow\"",
                             "\"Vector Gradient\"", "\"Text Object tool\"", "TEXT", "Arrow"}) {
        SCOPED_TRACE(tool);
        Play("select 50,40\n tool " + std::string(tool) + "\n down 10,30" + kRest);
        EXPECT_EQ(MakeReport().pages, before.pages);
        EXPECT_EQ(MakeReport().undo, before.undo);
    }
    Play("tool \"Knife tool\"\n down 10,30\n move 130,100\n key escape\n up\n drag 10,40 190,40");
    EXPECT_EQ(MakeReport().undo, "Undo Knife Tool") << "the tool stays for another try";
}

TEST_F(DragsOfTools, AreGivenUpWithoutLeavingThePicture) {
    Play("save small.png resolution=72\n place small.png 100,100\n pen blue\n tool Paintbrush");
    Play("click 105,105");
    const std::vector<uint32_t> before = ViewPixels();
    Play("down 110,110\n move 130,130\n key escape\n move 150,130\n up");
    EXPECT_TRUE(ViewPixels() == before);
    Play("drag 110,110 130,130");
    EXPECT_FALSE(ViewPixels() == before);
}

TEST_F(Drags, HandlesOfObjectsThatLieOnEachOtherShow) {
    Play("rectangle 50,50 150,150\n select none\n oval 50,50 150,150\n select all");
    EXPECT_EQ(PixelAt(48, 48), 0u);
    EXPECT_EQ(PixelAt(148, 148), 0u);
}
