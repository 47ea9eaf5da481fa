// The menu bar, and the switches in it.
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>

namespace {
struct Commands : SceneTest {
    using SceneTest::SceneTest;

    // The items of a menu as it opens, with "+" before a checked one and "-" before a dimmed one.
    static std::vector<std::string> Shown(const std::string& menu) {
        UpdateMenu(FindMenuAt(menu));
        std::vector<std::string> items;
        for (const MenuRef item : FindMenu(FindMenuAt(menu))->items) {
            const MenuItem& shown = *FindMenu(item);
            items.push_back((shown.isEnabled ? "" : "-") + std::string(shown.isChecked ? "+" : "") +
                            shown.PlainText());
        }
        return items;
    }
};
} // namespace

TEST_F(Commands, TheEditMenuNamesWhatItUndoes) {
    const auto firstTwo = [] {
        std::vector<std::string> items = Shown("Edit");
        items.resize(2);
        return items;
    };
    using Texts = std::vector<std::string>;
    EXPECT_EQ(firstTwo(), (Texts{"-Undo", "-Redo"}));
    Play("rectangle 10,10 50,50");
    EXPECT_EQ(firstTwo(), (Texts{"Undo Draw", "-Redo"}));
    Play("answer press \"Undo Draw\"\n menu Edit");
    EXPECT_TRUE(Objects().empty());
    EXPECT_EQ(firstTwo(), (Texts{"-Undo", "Redo Draw"}));
    Play("menu \"Edit > Redo\"");
    EXPECT_EQ(Objects().size(), 1u);
    EXPECT_EQ(FailureOf("menu redo"), "Edit > Redo is dimmed.");
}

TEST_F(Commands, ChecksTellWhatIsChosen) {
    Play("menu \"Document > Units > Picas\"\n menu \"Keep Tools Chosen\"");
    EXPECT_EQ(Shown("Document > Units"),
              (std::vector<std::string>{"Inches", "Points", "Centimeters", "+Picas", "Feet", "Millimeters"}));
    EXPECT_EQ(std::ranges::count(Shown("Edit"), "+Keep Tools Chosen"), 1);
}

TEST_F(Commands, AListInAMenuKeepsTheItemsThatStay) {
    static std::vector<std::string> names;
    names = {"Tom & Ann", "b"};
    std::string chosen;
    ListInMenu("Window", [&] {
        std::vector<ListedItem> items;
        for (const std::string& name : names)
            items.push_back({name, name == chosen, [&chosen, name] { chosen = name; }});
        return items;
    });
    UpdateMenu(FindMenuAt("Window"));
    const MenuRef kept = FindMenuAt("Window > Tom & Ann");
    names = {"a", "Tom & Ann"};
    EXPECT_TRUE(ChooseMenuCommand(kept));
    EXPECT_EQ(chosen, "Tom & Ann");
    EXPECT_EQ(Shown("Window"), (std::vector<std::string>{"a", "+Tom & Ann"}));
}

TEST_F(Commands, WhatIsThisExplainsInsteadOfActing) {
    Play("rectangle 10,10 50,50\n menu \"What Is This?\"\n menu \"Edit > Delete\"");
    EXPECT_EQ(StatusLineText(1), "Edit > Delete");
    Play("tool Polygon\n click 100,100\n click 150,100\n double 150,150");
    EXPECT_EQ(StatusLineText(1), "add a point to a polygon");
    Play("menu \"What Is This?\"\n tool Arrow\n menu \"Edit > Delete\"");
    EXPECT_TRUE(Objects().empty());
}

TEST_F(Commands, TheWindowAloneShowsOutlinesDraftsAndQuickDrawing) {
    constexpr uint32_t kWhite = 0xffffff, kRed = 0xff0000;
    Play("new 100,100\n fill red\n pen none\n oval 20,20 80,80\n select none");
    const std::vector<uint32_t> finished = ViewPixels();
    const struct {
        const char* command;
        uint32_t middle, corner;
    } kSketches[] = {{"Outlines", kWhite, kWhite}, {"Draft", kRed, kRed}, {"Quick Drawing", kWhite, kWhite}};
    for (const auto& [command, middle, corner] : kSketches) {
        Play(std::string("menu \"") + command + "\"");
        EXPECT_EQ(PixelAt(50, 50), middle) << command;
        EXPECT_EQ(PixelAt(22, 22), corner) << command;
        EXPECT_FALSE(ViewPixels() == finished) << command;
    }
    Play("menu \"Quick Drawing\"");
    EXPECT_TRUE(ViewPixels() == finished);
}

TEST_F(Commands, SketchesShowWhatAClipLeaves) {
    Play("new 400,300\n pen none\n rectangle 20,20 380,280\n select none\n oval 120,80 280,220\n"
         " select all\n menu \"Clip with Path\"\n select none");
    for (const std::string command : {"Outlines", "Draft", "Quick Drawing"}) {
        Play("menu \"" + command + "\"");
        EXPECT_NE(PixelAt(200, 80), 0xffffffu) << command;
    }
}
