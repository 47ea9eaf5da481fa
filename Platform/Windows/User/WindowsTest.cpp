#include "Platform/Windows/User/Testing/TestWindow.h"

#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/User/Sizing.h"

using testing::ElementsAre;
using testing::IsEmpty;

static constexpr COLORREF kRed = RGB(255, 0, 0), kBlue = RGB(0, 0, 255);

static void FillWindow(HWND window, const RECT& area, COLORREF color) {
    const HDC dc = GetDC(window);
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(dc, &area, brush);
    DeleteObject(brush);
    ReleaseDC(window, dc);
}

TEST(Windows, LifeInMessages) {
    const std::vector<UINT> life{WM_NCCREATE, WM_NCCALCSIZE, WM_CREATE,  WM_SIZE,
                                 WM_MOVE,     WM_SHOWWINDOW, WM_DESTROY, WM_NCDESTROY};
    TestWindow parent;
    std::vector<MSG> seen;
    {
        TestWindow child(WS_CHILD | WS_VISIBLE, {10, 20, 60, 80}, parent, HMENU(7));
        EXPECT_EQ(GetDlgItem(parent, 7), HWND(child));
        EXPECT_THAT(child.Take(life),
                    ElementsAre(WM_NCCREATE, WM_NCCALCSIZE, WM_CREATE, WM_SIZE, WM_MOVE, WM_SHOWWINDOW));
        DestroyWindow(child);
        EXPECT_THAT(child.Take(life), ElementsAre(WM_SHOWWINDOW, WM_DESTROY, WM_NCDESTROY));
        EXPECT_FALSE(IsWindow(child));
    }
    EXPECT_THAT(parent.Take({WM_PARENTNOTIFY}), ElementsAre(WM_PARENTNOTIFY, WM_PARENTNOTIFY));
}

TEST(Windows, RefusedCreationLeavesNothing) {
    TestWindow parent;
    const auto refuse = [](HWND, UINT message, WPARAM, LPARAM) -> LRESULT {
        return message == WM_CREATE ? -1 : 1;
    };
    WNDCLASSA info{};
    info.lpfnWndProc = refuse;
    info.lpszClassName = "Refusing";
    EXPECT_NE(RegisterClassA(&info), 0);
    EXPECT_EQ(RegisterClassA(&info), 0) << "the name is taken";
    EXPECT_FALSE(CreateWindowExA(0, "refusing", "", WS_CHILD, 0, 0, 9, 9, parent, {}, {}, nullptr));
    EXPECT_FALSE(GetWindow(parent, GW_CHILD));
}

// Whoever remembers a closed window, such as a dialog that was answered, must not take a new one for it.
TEST(Windows, ClosedOnesGiveTheirNumberToNoneThatComesSoon) {
    const auto openAndClose = [] {
        const HWND window = CreateWindowExA(0, "STATIC", "", WS_POPUP, 0, 0, 9, 9, {}, {}, {}, nullptr);
        EXPECT_TRUE(DestroyWindow(window));
        return window;
    };
    const HWND closed = openAndClose();
    for (int i = 0; i < 1000; ++i) ASSERT_NE(openAndClose(), closed) << i;
}

TEST(Windows, OrderAndRelations) {
    TestWindow parent;
    const TestWindow first(WS_CHILD | WS_VISIBLE, {}, parent), second(WS_CHILD, {}, parent),
        inner(WS_CHILD, {}, second);
    EXPECT_EQ(GetWindow(parent, GW_CHILD), HWND(first)) << "the first control is the foremost";
    EXPECT_EQ(GetWindow(first, GW_HWNDNEXT), HWND(second));
    BringWindowToTop(second);
    EXPECT_EQ(GetWindow(parent, GW_CHILD), HWND(second));
    EXPECT_TRUE(IsChild(parent, inner));
    EXPECT_FALSE(IsChild(first, inner));
    EXPECT_EQ(GetAncestor(inner, GA_ROOT), HWND(parent));

    const TestWindow palette(WS_POPUP | WS_VISIBLE, {}, inner), other;
    EXPECT_EQ(GetParent(palette), HWND(parent)) << "the owner is a top window";
    BringWindowToTop(parent);
    EXPECT_EQ(GetWindow(GetDesktopWindow(), GW_CHILD), HWND(palette)) << "it stays in front of its owner";
}

TEST(Windows, PlacesAndSizes) {
    const TestWindow parent(WS_POPUP | WS_CAPTION | WS_SYSMENU, {100, 50, 400, 300});
    const TestWindow child(WS_CHILD | WS_BORDER, {10, 20, 60, 80}, parent);
    RECT client, expected{0, 0, 294, 225};
    GetClientRect(parent, &client);
    EXPECT_TRUE(EqualRect(&client, &expected)) << client.right << " " << client.bottom;
    AdjustWindowRectEx(&client, WS_POPUP | WS_CAPTION | WS_SYSMENU, FALSE, 0);
    EXPECT_EQ(client.right - client.left, 300);
    EXPECT_EQ(client.bottom - client.top, 250);
    POINT point{0, 0};
    MapWindowPoints(child, {}, &point, 1);
    EXPECT_EQ(point.x, 100 + 3 + 10 + 1);
    EXPECT_EQ(point.y, 50 + 3 + 19 + 20 + 1);
}

TEST(Windows, SubclassingAndOwnBytes) {
    static WNDPROC before;
    static int asked;
    const TestWindow window;
    before = reinterpret_cast<WNDPROC>(GetWindowLongPtrA(window, GWLP_WNDPROC));
    const WNDPROC own = [](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message == WM_USER) return ++asked;
        return CallWindowProcA(before, w, message, wParam, lParam);
    };
    EXPECT_EQ(SetWindowLongPtrA(window, GWLP_WNDPROC, reinterpret_cast<intptr_t>(own)),
              reinterpret_cast<intptr_t>(before));
    EXPECT_EQ(SendMessageA(window, WM_USER, 0, 0), 1);
    EXPECT_EQ(TextOf(window), "Test");

    WNDCLASSA info{};
    info.lpfnWndProc = DefWindowProcA;
    info.cbWndExtra = 12;
    info.lpszClassName = "WithBytes";
    RegisterClassA(&info);
    const HWND bytes = CreateWindowExA(0, "WithBytes", "", WS_POPUP, 0, 0, 0, 0, {}, {}, {}, nullptr);
    EXPECT_EQ(SetWindowLongPtrA(bytes, 4, intptr_t(-2)), 0);
    EXPECT_EQ(GetWindowLongPtrA(bytes, 4), -2);
    EXPECT_EQ(GetWindowLongA(bytes, 8), -1);
    EXPECT_EQ(SetWindowLongA(bytes, 0, -7), 0);
    EXPECT_EQ(GetWindowLongA(bytes, 0), -7);
    SetWindowLongPtrA(bytes, 8, 1);
    EXPECT_EQ(GetWindowLongPtrA(bytes, 8), 0) << "past the end";
    SetPropA(bytes, "Owner", window);
    EXPECT_EQ(HWND(GetPropA(bytes, "Owner")), HWND(window));
    DestroyWindow(bytes);
}

TEST(WindowsPaint, OnlyWhatIsInvalidIsDrawn) {
    TestWindow window;
    UpdateWindow(window);
    FillWindow(window, {0, 0, 300, 200}, kBlue);
    window.handler = [&](const MSG& message, LRESULT&) {
        if (message.message != WM_PAINT) return false;
        PAINTSTRUCT paint;
        BeginPaint(window, &paint);
        const RECT expected{10, 10, 20, 30};
        EXPECT_TRUE(EqualRect(&paint.rcPaint, &expected));
        const RECT all{0, 0, 300, 200};
        FillRect(paint.hdc, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
        EndPaint(window, &paint);
        return true;
    };
    const RECT invalid{10, 10, 20, 30};
    InvalidateRect(window, &invalid, FALSE);
    EXPECT_EQ(PixelOf(window, 19, 29), 0u);
    EXPECT_EQ(PixelOf(window, 20, 29), kBlue);
    EXPECT_FALSE(GetUpdateRect(window, nullptr, FALSE));
}

TEST(WindowsPaint, AskedForUntilDrawnButNotForEver) {
    TestWindow window;
    UpdateWindow(window);
    window.Take({});
    window.handler = [](const MSG& message, LRESULT&) {
        return message.message == WM_PAINT;
    }; // never makes it valid
    InvalidateRect(window, nullptr, TRUE);
    MSG message;
    int count = 0;
    while (PeekMessageA(&message, {}, 0, 0, PM_REMOVE)) {
        DispatchMessageA(&message);
        count++;
    }
    EXPECT_EQ(count, 1);
}

TEST(WindowsPaint, ContextsShowWhatIsVisible) {
    const TestWindow window;
    const TestWindow child(WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, {10, 10, 50, 50}, window);
    const TestWindow behind(WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, {30, 30, 80, 80}, window);
    UpdateWindow(window);
    FillWindow(child, {0, 0, 100, 100}, kRed);
    EXPECT_EQ(PixelOf(window, 49, 49), kRed);
    EXPECT_NE(PixelOf(window, 50, 50), kRed) << "not outside";
    FillWindow(behind, {0, 0, 100, 100}, kBlue);
    EXPECT_EQ(PixelOf(window, 49, 49), kRed) << "not over what lies in front";
    EXPECT_EQ(PixelOf(window, 50, 49), kBlue);
    FillWindow(window, {0, 0, 300, 200}, 0);
    EXPECT_EQ(PixelOf(window, 49, 49), 0u) << "a parent without WS_CLIPCHILDREN draws over its children";

    // A context that is kept follows its window.
    const HDC dc = GetDC(child);
    MoveWindow(child, 100, 100, 40, 40, TRUE);
    MoveWindow(window, 0, 0, 500, 400, TRUE);
    UpdateWindow(window);
    SetPixelV(dc, 0, 0, kRed);
    EXPECT_EQ(PixelOf(window, 100, 100), kRed);
    ShowWindow(child, SW_HIDE);
    EXPECT_EQ(GetPixel(dc, 0, 0), CLR_INVALID);
    ReleaseDC(child, dc);
}

TEST(WindowsPaint, ParentIsDrawnUnderItsChildren) {
    const TestWindow window;
    const HWND label = window.Add("Static", "", SS_BLACKRECT, 1, {10, 10, 20, 20});
    EXPECT_EQ(PixelOf(window, 15, 15), 0u);
    InvalidateRect(window, nullptr, TRUE);
    EXPECT_EQ(PixelOf(window, 15, 15), 0u);
    MoveWindow(label, 50, 50, 10, 10, TRUE);
    EXPECT_EQ(PixelOf(window, 15, 15), GetSysColor(COLOR_BTNFACE));
    EXPECT_EQ(PixelOf(window, 55, 55), 0u);
}

TEST(WindowsMessages, QueueTakesByRange) {
    TestWindow window;
    MSG message;
    while (PeekMessageA(&message, {}, 0, 0, PM_REMOVE)) DispatchMessageA(&message);
    PostMessageA(window, WM_USER + 1, 1, 0);
    PostMessageA(window, WM_USER + 2, 2, 0);
    EXPECT_TRUE(PeekMessageA(&message, window, WM_USER + 2, WM_USER + 9, PM_NOREMOVE));
    EXPECT_TRUE(PeekMessageA(&message, {}, WM_USER + 2, WM_USER + 9, PM_REMOVE));
    EXPECT_EQ(message.wParam, 2u);
    EXPECT_FALSE(PeekMessageA(&message, {}, WM_USER + 2, WM_USER + 9, PM_REMOVE));
    PostQuitMessage(5);
    EXPECT_TRUE(GetMessageA(&message, {}, 0, 0));
    EXPECT_EQ(message.wParam, 1u);
    EXPECT_FALSE(GetMessageA(&message, {}, 0, 0));
    EXPECT_EQ(message.wParam, 5u);
}

TEST(WindowsMessages, TimersPassWithoutWaiting) {
    TestWindow window;
    const DWORD start = GetTickCount();
    SetTimer(window, 3, 60'000, nullptr);
    MSG message;
    do {
        GetMessageA(&message, {}, 0, 0);
        DispatchMessageA(&message);
    } while (message.message != WM_TIMER);
    EXPECT_EQ(message.wParam, 3u);
    EXPECT_GE(GetTickCount() - start, 60'000u);
    EXPECT_TRUE(KillTimer(window, 3));
    EXPECT_FALSE(KillTimer(window, 3));
}

TEST(WindowsFocus, GoesWithTheActiveWindow) {
    const TestWindow first;
    const HWND edit = first.Add("Edit", "", 0, 1, {0, 0, 50, 20});
    SetFocus(edit);
    EXPECT_EQ(GetActiveWindow(), HWND(first));
    {
        TestWindow second;
        EXPECT_EQ(GetFocus(), HWND(second));
        EXPECT_EQ(GetActiveWindow(), HWND(second));
        EnableWindow(first, FALSE);
        EXPECT_FALSE(SetFocus(edit)) << "in a disabled window";
        EnableWindow(first, TRUE);
    }
    EXPECT_EQ(GetActiveWindow(), HWND(first)) << "the next one when the active window ends";
    SetFocus(edit);
    ShowWindow(edit, SW_HIDE);
    EXPECT_EQ(GetFocus(), HWND(first));
}

TEST(Windows, ACaptionMovesAndAnEdgeSizes) {
    TestWindow window(WS_POPUP | WS_CAPTION | WS_THICKFRAME | WS_VISIBLE, {100, 50, 400, 300});
    window.handler = [](const MSG& message, LRESULT&) {
        if (message.message == WM_GETMINMAXINFO)
            reinterpret_cast<MINMAXINFO*>(message.lParam)->ptMinTrackSize = {200, 150};
        return false;
    };
    const struct {
        std::vector<POINT> way;
        RECT place;
    } kDrags[] = {{{{50, -10}, {20, 0}, {80, 10}}, {130, 70, 430, 320}},
                  {{{294, 100}, {344, 300}}, {130, 70, 480, 320}},
                  {{{-2, -20}, {9, 0}, {900, -30}}, {280, 60, 480, 320}}};
    for (const auto& [way, expected] : kDrags) {
        person::Drag(window, way);
        RECT place;
        GetWindowRect(window, &place);
        EXPECT_TRUE(EqualRect(&place, &expected))
            << place.left << ' ' << place.top << ' ' << place.right << ' ' << place.bottom;
    }
}
