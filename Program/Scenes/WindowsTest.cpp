// Acts in a palette, which the test makes of plain windows.
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"

namespace {
enum Item { kWidth = 10, kApply, kWell, kTabs, kTint };
int presses;
POINT pressedAt;
ZVFixedPoint droppedAt;

LRESULT Palette(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && LOWORD(wParam) == kApply) ++presses;
    if (message == WM_COMMAND && LOWORD(wParam) == kWidth) EnableWindow(GetDlgItem(window, kTint), true);
    if (message == WM_LBUTTONDOWN) {
        pressedAt = {int16_t(LOWORD(lParam)), int16_t(HIWORD(lParam))};
        while (host->IsMouseStillDown()) host->GetMouseDocumentPosition(&droppedAt, false);
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

class Palettes : public SceneTest {
protected:
    Palettes() {
        WNDCLASSA windowClass{};
        windowClass.lpfnWndProc = Palette;
        windowClass.lpszClassName = "TestPalette";
        RegisterClassA(&windowClass);
        palette = CreateWindowExA(0, "TestPalette", "Line Inks", WS_POPUP | WS_CAPTION | WS_VISIBLE, 700, 50,
                                  200, 220, hostGlobals->mainWindow, {}, {}, nullptr);
        Add("Static", "&Width:", 0, 0);
        Add("Edit", "1", kWidth, 30);
        Add("Button", "&Apply", kApply, 60);
        Add("TestPalette", "", kWell, 90);
        Add("SysTabControl32", "", kTabs, 120);
        Add("Static", "&Tint:", 0, 150);
        Add("Edit", "1", kTint, 180);
        EnableWindow(GetDlgItem(palette, kTint), false);
        for (const char* name : {"Plain", "Neon"}) {
            TCITEMA tab{};
            tab.mask = TCIF_TEXT;
            tab.pszText = const_cast<char*>(name);
            SendDlgItemMessageA(palette, kTabs, TCM_INSERTITEM, 9, reinterpret_cast<LPARAM>(&tab));
        }
        presses = 0;
    }
    void Add(const char* kind, const char* text, int item, int top) {
        CreateWindowExA(0, kind, text, WS_CHILD | WS_VISIBLE, 10, top, 150, 26, palette, HMENU(DWORD(item)),
                        {}, nullptr);
    }

    HWND palette;
};
} // namespace

TEST_F(Palettes, ItemsAreWorkedByLabel) {
    Play("in inks Width=2.5 Apply tab Neon; press 11");
    char text[8];
    GetWindowTextA(GetDlgItem(palette, kWidth), text, sizeof text);
    EXPECT_STREQ(text, "2.5");
    EXPECT_EQ(presses, 2);
    EXPECT_EQ(SendDlgItemMessageA(palette, kTabs, TCM_GETCURSEL, 0, 0), 1);
    EnableWindow(GetDlgItem(palette, kApply), false);
    EXPECT_EQ(FailureOf("in inks Apply"), "\"Apply\" is dimmed: something else in the window wakes it, and "
                                          "\"picture FILE.png\" shows what there is.");
}

TEST_F(Palettes, OneValueMayWakeTheItemOfTheOneBefore) {
    EXPECT_TRUE(FailureOf("in inks Tint=5").starts_with("\"Tint\" is dimmed: "));
    Play("in inks Tint=5 Width=2");
    char text[8];
    GetWindowTextA(GetDlgItem(palette, kTint), text, sizeof text);
    EXPECT_STREQ(text, "5");
}

TEST_F(Palettes, ADragGoesFromAnItemOntoThePage) {
    for (const char* start : {"12 5,7", "15,97"}) {
        pressedAt = {};
        droppedAt = {};
        Play(std::string("in \"Line Inks\" drag ") + start + " page 120,340");
        EXPECT_TRUE(pressedAt.x == 5 && pressedAt.y == 7) << start;
        EXPECT_TRUE(droppedAt.h == 120 * kFixedOne && droppedAt.v == 340 * kFixedOne) << start;
    }
}

TEST_F(Palettes, TheyAreSizedAndClosed) {
    Play("in inks size 300,250");
    RECT area;
    GetClientRect(palette, &area);
    EXPECT_TRUE(area.right == 300 && area.bottom == 250);
    EXPECT_EQ(FailureOf("in inks close"), "The window can't be closed by hand.");
    SetWindowLongA(palette, GWL_STYLE, GetWindowLongA(palette, GWL_STYLE) | WS_SYSMENU);
    Play("in inks close");
    EXPECT_FALSE(IsWindow(palette));
}

TEST_F(Palettes, ADocumentClosesWithItsWindow) {
    Play("rectangle 10,10 50,50\n in document close\n oval 10,10 50,50");
    EXPECT_EQ(Objects().size(), 1u) << "in a new document";
    EXPECT_EQ(host->CountDocuments(), 1);
    Play("document new 100,100\n in document close\n select 30,10\n key delete");
    EXPECT_TRUE(Objects().empty()) << "the keys go to the document behind it";
    EXPECT_EQ(FailureOf("in Orvane close"), "The application ends with the scene.");
}
