#include "Platform/Windows/User.h"
#include "TOOLPROJ/brushwork/Testing/BrushworkTest.h"

#include <fstream>
#include <iterator>

namespace {
struct Brushes : BrushworkTest {
    Brushes() {
        Open(kGrayMode,
             [](int, int row, int column) { return row < 20 && column < 20 && row < column ? 0 : 255; });
        Play("menu \"Palettes > Brushes\"\ntool Marker");
    }

    static std::string Command(const std::string& name) { return "in Brushes 103=\"" + name + "\"\n"; }

    std::string Saved() {
        std::remove(Written("saved.abr").c_str());
        Play("answer saved.abr\n" + Command("Save Brushes..."));
        std::ifstream file(Written("saved.abr"), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // How many pixels a click blackens.
    int Dab() {
        const auto before = std::ranges::count(Plane(), 0);
        Play("click 100,75");
        const auto after = std::ranges::count(Plane(), 0);
        Play("undo");
        return int(after - before);
    }
};

TEST_F(Brushes, AreMadeChangedAndDefinedFromPixels) {
    Play("answer 112=40 114=100\n" + Command("New Brush..."));
    EXPECT_NEAR(Dab(), 1257, 80);
    Play("answer Roundness=50 Angle=30\n" + Command("Brush Options..."));
    EXPECT_NEAR(Dab(), 628, 70);
    SelectRectangle("0,0 20,20");
    Play(Command("Define Brush") + "menu \"Select None\"\ntool Marker\ncontext 5,5 \"Last Brush\"");
    EXPECT_EQ(Dab(), 190);
}

TEST_F(Brushes, ComeBackFromTheirFile) {
    const std::string standard = Saved();
    SelectRectangle("0,0 20,20");
    Play(Command("Define Brush") + "answer own.abr\n" + Command("Save Brushes..."));
    const std::string own = Saved();
    Play(Command("Reset Brushes..."));
    EXPECT_EQ(Saved(), standard);
    Play("answer own.abr\n" + Command("Load Brushes..."));
    EXPECT_EQ(Saved(), own);
    Play("answer own.abr\n" + Command("Append Brushes..."));
    EXPECT_EQ(Saved().size(), 2 * own.size() - 4);
}

TEST_F(Brushes, StayAsTheyAreAfterADamagedFile) {
    const std::string whole = Saved();
    for (const std::string& damaged :
         {std::string(), whole.substr(0, whole.size() - 9), "\x01\x02" + whole.substr(2),
          whole.substr(0, 2) + "\xff\xff" + whole.substr(4), whole.substr(0, 30) + std::string(400, '\xee')})
        for (const char* command : {"Load Brushes...", "Append Brushes..."}) {
            std::ofstream(Written("bad.abr"), std::ios::binary) << damaged;
            EXPECT_NE(FailureOf("answer bad.abr\n" + Command(command)), "") << damaged.size();
            EXPECT_EQ(Saved(), whole);
        }
}

TEST_F(Brushes, AreChosenInThePaletteThePickerAndTheContextMenu) {
    Play("in Brushes click 100 10,10");
    EXPECT_EQ(Dab(), 1);
    Play("context 5,5 \"Next Brush\"");
    const int second = Dab();
    EXPECT_NEAR(second, 38, 8);
    Play("answer click 82,20\nmenu \"Pick a Brush\"");
    EXPECT_NEAR(Dab(), 133, 16);
    Play("menu \"Pick a Brush\"\ntool Paintbrush\ntool Marker");
    EXPECT_NEAR(Dab(), 133, 16) << "each tool keeps its own";
    Play("hold alt\nmenu \"Pick a Brush\"\nrelease alt"); // Escape leaves it all the same
}

TEST_F(Brushes, AreChosenForAToolBeforeItsFirstStroke) {
    Play("menu \"Leave Paint Mode\"\ntool Paintbrush\ntool Marker\nin Brushes click 100 10,10");
    EXPECT_EQ(Dab(), 1);
    Play("menu \"Leave Paint Mode\"\nin Brushes 107=50\nclick 100,75");
    EXPECT_NEAR(Plane().At(75, 100), 128, 1);
}

TEST_F(Brushes, ThePickerBecomesThePaletteWhenItIsDraggedOff) {
    Play("menu \"Palettes > Brushes\"");
    EXPECT_NE(FailureOf("in Brushes 107=50"), "");
    Play("answer drag 20,20 400,300\nmenu \"Pick a Brush\"");
    RECT place;
    GetWindowRect(host->FindPaletteWindow(FourCC("pain"), 0), &place);
    POINT pointer;
    GetCursorPos(&pointer);
    EXPECT_EQ(place.left, pointer.x);
    EXPECT_EQ(place.top, pointer.y);
    Play("in Brushes 107=50");
}

TEST_F(Brushes, EntriesOfTheirPaletteThatAreDimmedCannotBeChosen) {
    Play("tool Smudge");
    EXPECT_EQ(FailureOf("in Brushes Mode=Color"), "\"Color\" is dimmed.");
    EXPECT_EQ(FailureOf(Command("Define Brush")), "\"Define Brush\" is dimmed.");
    Play("in Brushes Mode=Normal\n" + Command("Delete Brush") + "tool Marker\nin Brushes Mode=Darken");
}

TEST_F(Brushes, DialogsRefuseNumbersThatWereEmptied) {
    Play("tool Marquee\ndrag 20,20 90,90\ntool Lasso");
    for (const std::string& asked :
         {"112=\"\"; press OK\n" + Command("New Brush..."), std::string("100=\"\"; press OK\noptions"),
          std::string("10=\"\"; press OK\nmenu Expand...")})
        EXPECT_EQ(FailureOf("answer " + asked).find("The value must be between"), 0u) << asked;
}

TEST_F(Brushes, TheirOutlineFollowsThePointerAndLeavesNoTrace) {
    const std::vector<uint32_t> plain = ViewPixels();
    Play("answer 112=60\n" + Command("New Brush...") +
         "context 5,5 \"Brush Size Pointer\"\nrest 50\nmove 100,75");
    EXPECT_TRUE(ViewPixels() != plain);
    Play("tool Pencil");
    EXPECT_TRUE(ViewPixels() == plain) << "this tool shows none";
    Play("tool Paintbrush\nrest 50\nmove 120,80\ncontext 5,5 \"Standard Pointer\"");
    EXPECT_TRUE(ViewPixels() == plain);
}
TEST_F(Brushes, TheirOutlineIsThePointerAlsoWhereItRests) {
    const HCURSOR arrow = LoadCursorA({}, IDC_ARROW);
    for (const char* const tool : {"Paintbrush", "Marker", "Airbrush"}) {
        Play("tool " + std::string(tool) +
             "\ncontext 5,5 \"Brush Size Pointer\"\nin Brushes click 100 140,10");
        for (int i = 0; i < 3; ++i) {
            Play("rest 50\nmove 100,75");
            EXPECT_FALSE(GetCursor() == arrow) << tool << ' ' << i;
        }
        const HCURSOR large = GetCursor();
        Play("in Brushes click 100 70,10\nrest 50\nmove 100,75");
        EXPECT_FALSE(GetCursor() == large) << "another brush";
    }
}

TEST_F(Brushes, TheirPaletteFollowsEachChangeOfItsSize) {
    const HWND grid = GetDlgItem(host->FindPaletteWindow(FourCC("pain"), 0), 100);
    const auto height = [&] {
        RECT area;
        GetClientRect(grid, &area);
        return area.bottom;
    };
    const auto before = height();
    RECT palette;
    GetClientRect(host->FindPaletteWindow(FourCC("pain"), 0), &palette);
    const auto sized = [&](int more) {
        Play("size Brushes " + std::to_string(palette.right) + ',' + std::to_string(palette.bottom + more));
        return height();
    };
    EXPECT_EQ(sized(150), before + 150);
    EXPECT_EQ(sized(0), before);
}
} // namespace
