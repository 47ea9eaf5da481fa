#include "Platform/Windows/User/Testing/Screen.h"
#include "Platform/Windows/User/Testing/TestWindow.h"

#include <cstring>

using testing::ElementsAre;
using testing::IsEmpty;

static std::vector<POINT> points;
static void Note() {
    POINT point;
    GetCursorPos(&point);
    if (points.empty() || point.x != points.back().x || point.y != points.back().y) points.push_back(point);
}
static std::vector<LONG> Columns() {
    std::vector<LONG> columns;
    for (const POINT& point : points) columns.push_back(point.x);
    points.clear();
    return columns;
}

TEST(Input, ClicksComeAsMessages) {
    TestWindow window;
    const std::vector<UINT> wanted{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK,
                                   WM_RBUTTONDOWN, WM_RBUTTONUP, WM_CONTEXTMENU};
    EXPECT_TRUE(person::ClickAt(window, {5, 6}));
    const auto press = std::find_if(window.messages.begin(), window.messages.end(),
                                    [](const MSG& message) { return message.message == WM_LBUTTONDOWN; });
    ASSERT_NE(press, window.messages.end());
    EXPECT_EQ(press->lParam, MAKELPARAM(5, 6));
    EXPECT_EQ(press->wParam, WPARAM(MK_LBUTTON));
    EXPECT_THAT(window.Take(wanted), ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP));
    for (const bool isSecond : {false, true}) {
        person::QueuePress({window, 5, 6}, person::kLeftButton, isSecond);
        person::QueueRelease({window, 5, 6});
    }
    person::Work();
    EXPECT_THAT(window.Take(wanted),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP));
    person::ClickAt(window, {5, 6}, person::kRightButton);
    EXPECT_THAT(window.Take(wanted), ElementsAre(WM_RBUTTONDOWN, WM_RBUTTONUP, WM_CONTEXTMENU));
    EnableWindow(window, FALSE);
    EXPECT_FALSE(person::ClickAt(window, {5, 6}));
    EXPECT_THAT(window.Take(wanted), IsEmpty());
}

TEST(Input, LoopThatAsksForTheButtonSeesEachStep) {
    TestWindow window;
    window.handler = [](const MSG& message, LRESULT&) {
        if (message.message != WM_LBUTTONDOWN) return false;
        while (GetAsyncKeyState(VK_LBUTTON) < 0) Note();
        MSG pending;
        while (PeekMessageA(&pending, {}, WM_LBUTTONUP, WM_LBUTTONUP, PM_REMOVE | PM_NOYIELD)) {
        }
        return true;
    };
    person::Drag(window, {{1, 0}, {10, 0}, {20, 0}, {30, 0}});
    EXPECT_THAT(Columns(), ElementsAre(110, 120, 130));
    EXPECT_THAT(window.Take({WM_LBUTTONUP}), IsEmpty());
}

TEST(Input, LoopThatLooksThroughTheQueueSeesEachStep) {
    const TestWindow window;
    person::SetReaction({});
    person::MoveMouse(window, {0, 0});
    // Acts that nobody has waited for yet, as when a person goes on while the program works.
    int phase = 0;
    person::SetReaction([&](HWND) {
        return phase++ == 0 && person::Drag(window, {{5, 0}, {9, 0}}) && person::ClickAt(window, {40, 0});
    });
    bool clicked = false;
    for (int i = 0; i < 5000 && !clicked; i++) {
        Note();
        MSG message;
        while (!clicked &&
               PeekMessageA(&message, {}, WM_MOUSEFIRST, WM_MBUTTONDBLCLK, PM_REMOVE | PM_NOYIELD))
            clicked = message.message == WM_LBUTTONUP && LOWORD(uintptr_t(message.lParam)) == 40;
    }
    person::SetReaction({});
    EXPECT_TRUE(clicked);
    EXPECT_THAT(Columns(), ElementsAre(100, 105, 109, 140));
}

TEST(Input, ButtonIsReleasedWhenThePersonDoesNoMore) {
    const TestWindow window;
    int asked = 0;
    person::SetReaction([&](HWND) { return ++asked <= 2 && person::MoveMouse(window, {asked * 10, 0}); });
    keybd_event(VK_LBUTTON, 0, 0, 0);
    while (GetAsyncKeyState(VK_LBUTTON) < 0) Note();
    person::SetReaction({});
    EXPECT_THAT(Columns(), testing::Contains(120));
    EXPECT_EQ(asked, 3);
}

TEST(Input, KeysGoToTheFocus) {
    TestWindow window;
    std::string typed;
    window.handler = [&](const MSG& message, LRESULT&) {
        if (message.message == WM_CHAR) typed += char(message.wParam);
        return false;
    };
    EXPECT_TRUE(person::TypeText("Az 9%\xE9\n"));
    EXPECT_EQ(typed, "Az 9%\xE9\r");
    window.Take({});
    person::PressKey('C', person::kControl);
    EXPECT_EQ(typed.back(), 3);
    EXPECT_THAT(window.Take({WM_KEYDOWN, WM_CHAR, WM_KEYUP, WM_SYSKEYDOWN}),
                ElementsAre(WM_KEYDOWN, WM_KEYDOWN, WM_CHAR, WM_KEYUP, WM_KEYUP));
    person::PressKey('X', person::kAlt);
    EXPECT_THAT(window.Take({WM_KEYDOWN, WM_CHAR, WM_SYSKEYDOWN, WM_SYSCHAR}),
                ElementsAre(WM_SYSKEYDOWN, WM_SYSKEYDOWN, WM_SYSCHAR));
}

TEST(Input, CapsLockIsSwitchedByTheProgram) {
    const TestWindow window;
    person::PressKey(VK_CAPITAL);
    EXPECT_EQ(GetKeyState(VK_CAPITAL) & 15, 1);
    keybd_event(VK_CAPITAL, 0, KEYEVENTF_EXTENDEDKEY, 0);
    keybd_event(VK_CAPITAL, 0, KEYEVENTF_EXTENDEDKEY | KEYEVENTF_KEYUP, 0);
    MSG message;
    for (int i = 0; i < 4; i++) PeekMessageA(&message, {}, 0, 0, PM_REMOVE);
    EXPECT_EQ(GetKeyState(VK_CAPITAL) & 15, 0);
}

TEST(Input, MouseGoesToWhoCapturedIt) {
    TestWindow window;
    TestWindow child(WS_CHILD | WS_VISIBLE, {100, 100, 120, 120}, window);
    SetCapture(child);
    person::MoveMouse(window, {10, 10});
    EXPECT_EQ(child.messages.back().message, UINT(WM_MOUSEMOVE));
    EXPECT_EQ(child.messages.back().lParam, MAKELPARAM(-90, -90));
    ReleaseCapture();
    EXPECT_EQ(child.messages.back().message, UINT(WM_CAPTURECHANGED));
    window.Take({});
    person::MoveMouse(window, {105, 105});
    EXPECT_THAT(window.Take({WM_MOUSEMOVE, WM_SETCURSOR}), ElementsAre(WM_SETCURSOR))
        << "a child asks its parent for the cursor";
}

TEST(Input, ScrollBarsAtTheEdge) {
    TestWindow window(WS_POPUP | WS_VISIBLE | WS_VSCROLL);
    const SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS, 0, 99, 10, 0, 0};
    SetScrollInfo(window, SB_VERT, &info, TRUE);
    std::vector<std::pair<int, int>> codes;
    window.handler = [&](const MSG& message, LRESULT&) {
        if (message.message == WM_VSCROLL) codes.emplace_back(LOWORD(message.wParam), HIWORD(message.wParam));
        return false;
    };
    RECT client;
    GetClientRect(window, &client);
    EXPECT_EQ(client.right, 284);
    person::ClickAt(window, {290, 195});
    EXPECT_THAT(codes, ElementsAre(std::pair(SB_LINEDOWN, 0), std::pair(SB_ENDSCROLL, 0)));
    codes.clear();
    person::Drag(window, {{290, 20}, {290, 100}, {290, 500}});
    EXPECT_THAT(codes, ElementsAre(std::pair(SB_THUMBTRACK, 47), std::pair(SB_THUMBTRACK, 90),
                                   std::pair(SB_THUMBPOSITION, 90), std::pair(SB_ENDSCROLL, 0)));
    const SCROLLINFO small{sizeof info, SIF_RANGE | SIF_PAGE, 0, 5, 10, 0, 0};
    SetScrollInfo(window, SB_VERT, &small, TRUE);
    GetClientRect(window, &client);
    EXPECT_EQ(client.right, 300) << "nothing to scroll";
}

TEST(InputDeathTest, LoopWithoutAnEndIsReported) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    MSG message;
    EXPECT_DEATH(while (GetMessageA(&message, {}, 0, 0)){}, "The program waits for input that never comes.");
}
