#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "Platform/Windows/User/Testing/Screen.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
constexpr int32_t kHistogram = 16800;
enum Item {
    kGraph = 200,
    kChannels = 201,
    kMean = 203,
    kMedian = 207,
    kPixels = 209,
    kLevel = 211,
    kCount = 213,
    kPercentile = 215,
};

std::string Text(HWND dialog, int32_t item) {
    char text[64];
    host->GetDialogItemText(dialog, item, text, sizeof text);
    return text;
}

class Histogram : public FilterTest {};
} // namespace

// With an opacity of 51 over white, 100 is 224.
TEST_F(Histogram, CountsThePixelsThatAreSeenInTheirOwnColors) {
    FilterWithDialog(kHistogram, {kGrayMode, 1, 4, {{100, 224, 255, 255}, {255, 51, 0, 0}}}, [](HWND dialog) {
        EXPECT_EQ(Text(dialog, kMean), "100.00");
        EXPECT_EQ(Text(dialog, kPixels), "2");
    });
}

TEST_F(Histogram, TellsOfLevelsAndLeavesTheImage) {
    const Picture rgb{kRgbMode, 1, 4, {{0, 0, 0, 100}, {10, 10, 10, 10}, {255, 255, 255, 255}}};
    bool hasOpened = false;
    const Picture after = FilterWithDialog(kHistogram, rgb, [&](HWND dialog) {
        hasOpened = true;
        char name[20];
        const MenuRef channels = host->GetDialogItemMenu(dialog, kChannels);
        EXPECT_EQ(host->CountMenuItems(channels), 4);
        host->GetMenuItemText(host->GetMenuItem(channels, 1), name, sizeof name);
        EXPECT_STREQ(name, "Gray");

        EXPECT_TRUE(person::ChooseRow(dialog, kChannels, 1));
        EXPECT_EQ(Text(dialog, kMean), "25.00");
        EXPECT_EQ(Text(dialog, kPixels), "4");
        EXPECT_EQ(Text(dialog, kMedian), " 0.00");
        EXPECT_TRUE(person::ChooseRow(dialog, kChannels, 2));
        EXPECT_EQ(Text(dialog, kMedian), "10.00");
        EXPECT_TRUE(person::ChooseRow(dialog, kChannels, 1));

        const HWND graph = host->GetDialogItemWindow(dialog, kGraph);
        RECT bounds;
        GetClientRect(graph, &bounds);
        person::MoveMouse(graph, {2, 20});
        EXPECT_EQ(Text(dialog, kLevel), "0");
        EXPECT_EQ(Text(dialog, kCount), "3");
        EXPECT_EQ(Text(dialog, kPercentile), "75.00 %");
        person::MoveMouse(graph, {bounds.right - 3, 20});
        EXPECT_EQ(Text(dialog, kLevel), "255");
        EXPECT_EQ(Text(dialog, kPercentile), "100.00 %");
        person::Drag(graph, {{2, 20}, {bounds.right / 2, 20}});
    });
    EXPECT_TRUE(hasOpened);
    EXPECT_EQ(status, kUserCanceled);
    EXPECT_EQ(after.planes, rgb.planes);
}

TEST_F(Histogram, HasNoGrayValueOfSomeColorsAlone) {
    editedChannels = {1, 2};
    FilterWithDialog(kHistogram, {kRgbMode, 1, 2, {{9, 9}, {10, 10}, {20, 20}}}, [](HWND dialog) {
        EXPECT_EQ(host->CountMenuItems(host->GetDialogItemMenu(dialog, kChannels)), 2);
        EXPECT_EQ(Text(dialog, kMean), "10.00");
        EXPECT_TRUE(person::ChooseRow(dialog, kChannels, 1));
        EXPECT_EQ(Text(dialog, kMean), "20.00");
    });
}
