#include "Platform/Windows/User/Testing/Screen.h"
#include "Platform/Windows/User/Testing/TestWindow.h"

using testing::ElementsAre;

static LRESULT Send(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return SendMessageA(window, message, wParam, lParam);
}

namespace {
class ToolBars : public testing::Test {
protected:
    ToolBars()
        : bar(window.Add("ToolbarWindow32", "",
                         CCS_NORESIZE | CCS_NOPARENTALIGN | CCS_NODIVIDER | TBSTYLE_FLAT, 9,
                         {0, 0, 300, 40})) {
        Send(bar, TB_SETBITMAPSIZE, 0, MAKELPARAM(16, 16));
        Send(bar, TB_SETBUTTONSIZE, 0, MAKELPARAM(18, 18));
        Send(bar, TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
        const TBADDBITMAP images{TestModule(), 60};
        EXPECT_EQ(Send(bar, TB_ADDBITMAP, 4, LPARAM(&images)), 0);
    }
    void Add(int command, int style, int image = 0, BYTE state = TBSTATE_ENABLED) const {
        const TBBUTTON button{image, command, state, BYTE(style), 0, nullptr};
        Send(bar, TB_ADDBUTTONS, 1, LPARAM(&button));
    }
    void Click(int command) const {
        RECT place;
        EXPECT_TRUE(Send(bar, TB_GETRECT, WPARAM(command), LPARAM(&place)));
        person::ClickAt(bar, {place.left + 8, place.top + 8});
    }
    std::vector<int> Commands() {
        std::vector<int> commands;
        for (const MSG& message : window.messages)
            if (message.message == WM_COMMAND) commands.push_back(int(message.wParam));
        window.messages.clear();
        return commands;
    }

    TestWindow window;
    HWND bar;
};
} // namespace

TEST_F(ToolBars, ButtonsCheckAndGroup) {
    Add(1, TBSTYLE_BUTTON);
    Add(2, TBSTYLE_CHECK);
    Add(0, TBSTYLE_SEP, 8);
    Add(3, TBSTYLE_CHECKGROUP);
    Add(4, TBSTYLE_CHECKGROUP);
    Add(5, TBSTYLE_BUTTON, 0, 0);
    for (const int command : {1, 2, 3, 4, 5}) Click(command);
    EXPECT_THAT(Commands(), ElementsAre(1, 2, 3, 4)) << "5 is disabled";
    EXPECT_TRUE(Send(bar, TB_ISBUTTONCHECKED, 2));
    EXPECT_FALSE(Send(bar, TB_ISBUTTONCHECKED, 3));
    EXPECT_TRUE(Send(bar, TB_ISBUTTONCHECKED, 4));
    Send(bar, TB_CHECKBUTTON, 3, TRUE);
    EXPECT_FALSE(Send(bar, TB_ISBUTTONCHECKED, 4));
    Click(2);
    EXPECT_FALSE(Send(bar, TB_ISBUTTONCHECKED, 2));
    EXPECT_EQ(Send(bar, TB_COMMANDTOINDEX, 3), 3);
    EXPECT_EQ(Send(bar, TB_COMMANDTOINDEX, 9), -1);
    EXPECT_EQ(Send(bar, TB_BUTTONCOUNT), 6);

    RECT place;
    Send(bar, TB_GETRECT, 3, LPARAM(&place));
    EXPECT_EQ(place.left, 18 + 18 + 8);
    EXPECT_EQ(place.bottom, 18);
}

TEST_F(ToolBars, RowsAndSizes) {
    for (int command = 1; command <= 9; command++)
        Add(command, TBSTYLE_BUTTON, 0, command == 7 ? TBSTATE_ENABLED | TBSTATE_WRAP : TBSTATE_ENABLED);
    RECT bounds;
    Send(bar, TB_SETROWS, MAKELPARAM(2, 0), LPARAM(&bounds));
    EXPECT_EQ(bounds.right, 7 * 18) << "there are two rows already";
    EXPECT_EQ(bounds.bottom, 2 * 18);
    Send(bar, TB_SETROWS, MAKELPARAM(9, 1), LPARAM(&bounds));
    EXPECT_EQ(bounds.right, 18);
    EXPECT_EQ(bounds.bottom, 9 * 18);

    TBBUTTONINFOA info{sizeof info, TBIF_SIZE | TBIF_TEXT | TBIF_IMAGE, 0, 2, 0, 0, 58,
                       0,           const_cast<char*>(" 0.00"),         0};
    EXPECT_TRUE(Send(bar, TB_SETBUTTONINFO, 4, LPARAM(&info)));
    char text[20];
    info = {sizeof info, TBIF_SIZE | TBIF_TEXT | TBIF_IMAGE, 0, 0, 0, 0, 0, 0, text, sizeof text};
    EXPECT_EQ(Send(bar, TB_GETBUTTONINFO, 4, LPARAM(&info)), 3);
    EXPECT_STREQ(text, " 0.00");
    EXPECT_EQ(info.cx, 58);
    EXPECT_EQ(info.iImage, 2);
    EXPECT_EQ(Send(bar, TB_GETBUTTONINFO, 99, LPARAM(&info)), -1);
}

TEST_F(ToolBars, DropDownArrowAsksTheOwner) {
    Add(7, TBSTYLE_DROPDOWN);
    LRESULT wish = TBDDRET_DEFAULT;
    int asked = 0;
    window.handler = [&](const MSG& message, LRESULT& answer) {
        if (message.message != WM_NOTIFY || reinterpret_cast<NMHDR*>(message.lParam)->code != TBN_DROPDOWN)
            return false;
        asked++;
        answer = wish;
        return true;
    };
    RECT place;
    Send(bar, TB_GETRECT, 7, LPARAM(&place));
    const POINT arrow{place.right - 4, 8};
    person::ClickAt(bar, arrow);
    EXPECT_THAT(Commands(), ElementsAre());
    wish = TBDDRET_TREATPRESSED;
    person::ClickAt(bar, arrow);
    EXPECT_THAT(Commands(), ElementsAre(7));
    EXPECT_EQ(asked, 2);
    Click(7);
    EXPECT_THAT(Commands(), ElementsAre(7));
    EXPECT_EQ(asked, 2) << "not for the button itself";
}

TEST_F(ToolBars, OwnerDrawsMore) {
    Add(7, TBSTYLE_CHECK, 0, TBSTATE_ENABLED | TBSTATE_CHECKED);
    window.handler = [&](const MSG& message, LRESULT& answer) {
        if (message.message != WM_NOTIFY) return false;
        const auto& draw = *reinterpret_cast<NMCUSTOMDRAW*>(message.lParam);
        if (draw.hdr.code != NM_CUSTOMDRAW) return false;
        answer = CDRF_NOTIFYITEMDRAW | CDRF_NOTIFYPOSTPAINT;
        if (draw.dwDrawStage != CDDS_ITEMPOSTPAINT) return true;
        EXPECT_EQ(draw.dwItemSpec, 7u);
        EXPECT_EQ(draw.uItemState, UINT(CDIS_CHECKED));
        FillRect(draw.hdc, &draw.rc, HBRUSH(GetStockObject(BLACK_BRUSH)));
        return true;
    };
    EXPECT_EQ(PixelOf(bar, 5, 5), 0u);
    EXPECT_EQ(PixelOf(bar, 19, 5), GetSysColor(COLOR_BTNFACE));
}

TEST(CommonControls, Tabs) {
    TestWindow window;
    const HWND tabs = window.Add("SysTabControl32", "", 0, 1, {0, 0, 250, 150});
    for (const char* text : {"Character", "Paragraph"}) {
        TCITEMA item{TCIF_TEXT, 0, 0, const_cast<char*>(text), 0, 0, 0};
        Send(tabs, TCM_INSERTITEM, 9, LPARAM(&item));
    }
    EXPECT_EQ(Send(tabs, TCM_GETCURSEL), 0);
    RECT place;
    Send(tabs, TCM_GETITEMRECT, 1, LPARAM(&place));
    person::ClickAt(tabs, {place.left + 5, place.top + 5});
    EXPECT_EQ(Send(tabs, TCM_GETCURSEL), 1);
    RECT page{0, 0, 250, 150};
    Send(tabs, TCM_ADJUSTRECT, 0, LPARAM(&page));
    EXPECT_GE(page.top, place.bottom);
    Send(tabs, TCM_ADJUSTRECT, 1, LPARAM(&page));
    EXPECT_EQ(page.right, 250);
    window.handler = [](const MSG& message, LRESULT& answer) {
        answer = TRUE;
        return message.message == WM_NOTIFY;
    };
    person::ClickAt(tabs, {10, 10});
    EXPECT_EQ(Send(tabs, TCM_GETCURSEL), 1) << "the owner kept the tab";
}

TEST(CommonControls, ToolTips) {
    TestWindow window;
    const HWND button = window.Add("Button", "B", 0, 1, {0, 0, 50, 20});
    const HWND tip =
        CreateWindowExA(0, "tooltips_class32", "", WS_POPUP, 0, 0, 0, 0, window, {}, {}, nullptr);
    char text[] = "What it does";
    TOOLINFOA tool{sizeof tool, TTF_IDISHWND, window, button.Number(), {}, {}, text, 0};
    EXPECT_TRUE(Send(tip, TTM_ADDTOOL, 0, LPARAM(&tool)));
    const HWND other = window.Add("Button", "C", 0, 2, {0, 30, 50, 50});
    const auto rest = [&] {
        person::MoveMouse(button, {5, 5});
        const MSG move{button, WM_MOUSEMOVE, 0, MAKELPARAM(5, 5), 0, {}};
        Send(tip, TTM_RELAYEVENT, 0, LPARAM(&move));
        EXPECT_FALSE(IsWindowVisible(tip)) << "the mouse only passes";
        person::Wait(600);
        EXPECT_TRUE(IsWindowVisible(tip));
    };
    rest();
    EXPECT_EQ(TextOf(tip), text);
    person::MoveMouse(other, {5, 5});
    EXPECT_FALSE(IsWindowVisible(tip));
    rest();
    const MSG press{button, WM_LBUTTONDOWN, 0, 0, 0, {}};
    Send(tip, TTM_RELAYEVENT, 0, LPARAM(&press));
    EXPECT_FALSE(IsWindowVisible(tip));
}
