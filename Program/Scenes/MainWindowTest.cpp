// What a person sees around the document: the picture of the main window, and the report of what it says.
#include "Platform/Windows/User.h"
#include "Program/Names.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "Program/Scenes/Windows.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {
struct MainWindow : SceneTest {
    MainWindow() : SceneTest({"draftshapes", "rasterio"}) {}
};

RECT PlaceOf(HWND window) {
    RECT place;
    GetWindowRect(window, &place);
    return place;
}

HWND OpenPalette(const char* title) {
    return CreateWindowExA(0, "Static", title, WS_POPUP | WS_CAPTION | WS_VISIBLE, 0, 0, 200, 300,
                           hostGlobals->mainWindow, {}, {}, nullptr);
}
} // namespace

TEST_F(MainWindow, SaysWhatTheToolWaitsForAndDoes) {
    std::string during;
    AddAct("look", [&] {
        during = MakeReport().status[2];
        EXPECT_EQ(PixelAt(200, 170), 0xFFFFFFu) << "the page shows through the new circle";
    });
    Play("tool \"Circle Radius\"\n down 200,200\n move 272,200\n look\n up\n click 272,200");
    EXPECT_THAT(during, HasSubstr("Radius 1"));
    Play("tool \"Circle Radius\"");
    const auto status = MakeReport().status;
    EXPECT_EQ(status[0], "Circle Radius tool");
    AllTools();
    EXPECT_EQ(MakeReport().status, status);
    Play("tool Arrow");
    EXPECT_THAT(MakeReport().status, testing::ElementsAre("Arrow tool", "", ""));
}

TEST_F(MainWindow, CountsRefusalsThatOnlyBeep) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    EXPECT_EQ(MakeReport().beeps, 0);
    pages.SetLayerLocked(pages.GetCurrentLayer(), true);
    Play("tool Decision\n drag 100,100 200,200");
    EXPECT_EQ(MakeReport().beeps, 1);
}

TEST_F(MainWindow, NewWindowsCoverNeitherMenusNorEachOther) {
    Play("new 300,200");
    std::vector<HWND> windows{host->GetDocumentWindow()};
    Play("document new 250,220");
    windows.push_back(host->GetDocumentWindow());
    for (const char* title : {"One", "Two", "Three"}) {
        windows.push_back(OpenPalette(title));
        Play("rest 1");
    }
    POINT inside{};
    ClientToScreen(hostGlobals->mainWindow, &inside);
    for (const HWND window : windows) {
        const RECT place = PlaceOf(window);
        EXPECT_TRUE(place.left > inside.x && place.top > inside.y);
        for (const HWND other : windows) {
            const RECT taken = PlaceOf(other);
            RECT common;
            EXPECT_TRUE(window == other || !IntersectRect(&common, &place, &taken));
        }
    }
    // Where somebody puts one it stays.
    MoveWindow(windows.back(), 90, 90, 200, 300, true);
    Play("rest 1");
    EXPECT_EQ(PlaceOf(windows.back()).left, 90);
}

TEST_F(MainWindow, ItsPictureAloneHasThePointer) {
    Play("new 300,200\n tool Polygon\n move 100,80\n picture main.png Orvane\n picture view.png");
    POINT pointer{100, 80};
    ClientToScreen(DocumentView(), &pointer);
    const RECT frame = PlaceOf(hostGlobals->mainWindow);
    constexpr int kArm = 4; // of the cross
    Play("open main.png");
    EXPECT_EQ(PixelAt(pointer.x - frame.left + kArm, pointer.y - frame.top), 0u);
    EXPECT_EQ(PixelAt(pointer.x - frame.left + 5 * kArm, pointer.y - frame.top), 0xFFFFFFu);
    Play("open view.png");
    EXPECT_EQ(PixelAt(100 + kArm, 80), 0xFFFFFFu);
}
