#include "Platform/Windows/User/EditLines.h"
#include "Platform/Windows/User/NameFields.h"
#include "Platform/Windows/User/Testing/TestWindow.h"

using testing::ElementsAre;
using testing::IsEmpty;

static LRESULT Send(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return SendMessageA(window, message, wParam, lParam);
}
static LRESULT Send(HWND window, UINT message, WPARAM wParam, const char* text) {
    return SendMessageA(window, message, wParam, LPARAM(text));
}

TEST(Controls, ButtonsOfAllKinds) {
    TestWindow window;
    const HWND push = window.Add("Button", "Push", BS_PUSHBUTTON, 1, {0, 0, 80, 20});
    const HWND check = window.Add("Button", "Check", BS_AUTOCHECKBOX, 2, {0, 20, 80, 40});
    const HWND third = window.Add("Button", "Third", BS_AUTO3STATE, 3, {0, 40, 80, 60});
    const HWND manual = window.Add("Button", "Manual", BS_CHECKBOX, 4, {0, 60, 80, 80});
    window.Add("Button", "One", BS_AUTORADIOBUTTON | WS_GROUP, 5, {0, 80, 80, 100});
    window.Add("Button", "Two", BS_AUTORADIOBUTTON, 6, {0, 100, 80, 120});
    window.Add("Button", "Other", BS_AUTORADIOBUTTON | WS_GROUP, 7, {0, 120, 80, 140});

    EXPECT_TRUE(person::Click(window, 1));
    EXPECT_THAT(window.TakeCodes(1), ElementsAre(BN_CLICKED));
    person::Drag(push, {{5, 5}, {5, 50}});
    EXPECT_THAT(window.TakeCodes(1), IsEmpty()) << "released elsewhere";
    person::Click(window, 2);
    EXPECT_EQ(Send(check, BM_GETCHECK), BST_CHECKED);
    for (const int expected : {BST_CHECKED, BST_INDETERMINATE, BST_UNCHECKED}) {
        person::Click(window, 3);
        EXPECT_EQ(Send(third, BM_GETCHECK), expected);
    }
    person::Click(window, 4);
    EXPECT_EQ(Send(manual, BM_GETCHECK), BST_UNCHECKED);
    for (const int id : {7, 5, 6}) person::Click(window, id);
    EXPECT_EQ(Send(GetDlgItem(window, 5), BM_GETCHECK), BST_UNCHECKED);
    EXPECT_EQ(Send(GetDlgItem(window, 6), BM_GETCHECK), BST_CHECKED);
    EXPECT_EQ(Send(GetDlgItem(window, 7), BM_GETCHECK), BST_CHECKED) << "another group";
    SetFocus(check);
    person::PressKey(VK_SPACE);
    EXPECT_EQ(Send(check, BM_GETCHECK), BST_UNCHECKED);
}

TEST(Controls, DrawnByTheOwner) {
    TestWindow window;
    std::vector<std::pair<UINT, UINT>> asked;
    window.handler = [&](const MSG& message, LRESULT& answer) {
        if (message.message == WM_MEASUREITEM)
            reinterpret_cast<MEASUREITEMSTRUCT*>(message.lParam)->itemHeight = 30;
        if (message.message != WM_DRAWITEM) return false;
        const auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(message.lParam);
        asked.emplace_back(item.CtlType, item.itemID);
        FillRect(item.hDC, &item.rcItem, HBRUSH(GetStockObject(BLACK_BRUSH)));
        answer = TRUE;
        return true;
    };
    window.Add("Button", "", BS_OWNERDRAW, 1, {0, 0, 20, 20});
    window.Add("Static", "", SS_OWNERDRAW, 2, {30, 0, 50, 20});
    EXPECT_EQ(PixelOf(window, 10, 10), 0u);
    EXPECT_EQ(PixelOf(window, 40, 10), 0u);
    EXPECT_THAT(asked, ElementsAre(std::pair(ODT_BUTTON, 0), std::pair(ODT_STATIC, 0)));
}

TEST(Controls, EditTakesTyping) {
    TestWindow window;
    const HWND edit = window.Add("Edit", "old", ES_AUTOHSCROLL, 1, {0, 0, 100, 20});
    EXPECT_EQ(TextOf(edit), "old");
    person::TypeInto(window, 1, "Hello");
    EXPECT_EQ(TextOf(edit), "Hello");
    const std::vector<int> codes = window.TakeCodes(1);
    EXPECT_EQ(codes.front(), EN_SETFOCUS);
    EXPECT_EQ(std::count(codes.begin(), codes.end(), EN_CHANGE), 5);

    person::PressKey(VK_LEFT);
    person::PressKey(VK_LEFT, person::kShift);
    person::PressKey(VK_LEFT, person::kShift);
    EXPECT_EQ(Send(edit, EM_GETSEL), MAKELPARAM(2, 4));
    person::PressKey('X', person::kControl);
    EXPECT_EQ(TextOf(edit), "Heo");
    person::PressKey(VK_END);
    person::PressKey('V', person::kControl);
    EXPECT_EQ(TextOf(edit), "Heoll");
    Send(edit, EM_UNDO);
    EXPECT_EQ(TextOf(edit), "Heo");
    person::PressKey(VK_BACK);
    person::PressKey(VK_HOME);
    person::PressKey(VK_DELETE);
    EXPECT_EQ(TextOf(edit), "e");

    Send(edit, EM_LIMITTEXT, 3);
    person::TypeText("abcd");
    EXPECT_EQ(TextOf(edit), "abe");
    EXPECT_THAT(window.TakeCodes(1), testing::Contains(EN_MAXTEXT));
    const HWND fixed = window.Add("Edit", "old", ES_READONLY, 2, {0, 20, 100, 40});
    person::TypeInto(window, 2, "x");
    EXPECT_EQ(TextOf(fixed), "old");
}

TEST(Controls, EditShowsTheLettersOfEachCharacterSet) {
    TestWindow window;
    const HWND edit = window.Add("Edit", "", ES_AUTOHSCROLL, 1, {0, 0, 100, 20});
    for (const BYTE set : {RUSSIAN_CHARSET, VIETNAMESE_CHARSET, SHIFTJIS_CHARSET, ANSI_CHARSET}) {
        Send(edit, EM_USECHARSET, set);
        Send(edit, WM_SETTEXT, 0, "mmmm");
        int inked = 0;
        for (int x = 3; x < 30; x++) inked += (PixelOf(window, x, 8) & 0xFF) < 0x80;
        EXPECT_GT(inked, 4) << int(set);
    }
}

TEST(Controls, CopiedLettersStayWhatTheyAreInOtherFields) {
    TestWindow window;
    const HWND from = window.Add("Edit", "", ES_AUTOHSCROLL, 1, {0, 0, 100, 20});
    const HWND to = window.Add("Edit", "", ES_AUTOHSCROLL, 2, {0, 20, 100, 40});
    const HWND name = window.Add("Edit", "", ES_AUTOHSCROLL, 3, {0, 40, 100, 60});
    Send(name, EM_HOLDNAME, TRUE);
    Send(from, EM_USECHARSET, RUSSIAN_CHARSET);
    Send(from, WM_SETTEXT, 0, "\xCC\xE8\xF0");
    Send(from, EM_SETSEL, 0, -1);
    Send(from, WM_COPY);
    for (const HWND field : {to, name}) Send(field, WM_PASTE);
    LOGFONTA font{};
    GetObjectA(HGDIOBJ(uint32_t(Send(to, WM_GETFONT))), sizeof font, &font);
    EXPECT_EQ(font.lfCharSet, RUSSIAN_CHARSET);
    EXPECT_EQ(TextOf(to), "\xCC\xE8\xF0");
    EXPECT_EQ(TextOf(name), "Мир");
}

TEST(Controls, AClickFindsItsPlaceInAScrolledText) {
    TestWindow window;
    const HWND edit = window.Add("Edit", "", ES_AUTOHSCROLL, 1, {0, 0, 60, 20});
    person::TypeInto(window, 1, std::string(40, 'm') + "i");
    person::ClickAt(edit, {58, 10});
    EXPECT_EQ(Send(edit, EM_GETSEL), MAKELPARAM(41, 41));
}

TEST(Controls, EditWithLines) {
    TestWindow window;
    const HWND edit = window.Add("Edit", "", ES_MULTILINE | ES_AUTOHSCROLL, 1, {0, 0, 100, 60});
    SetWindowTextA(edit, "first\r\nsecond\r\n\r\nlast");
    SetFocus(edit);
    Send(edit, EM_SETSEL, 13, 13);
    person::PressKey(VK_DELETE);
    EXPECT_EQ(TextOf(edit), "first\r\nsecond\r\nlast") << "both characters of a line's end";
    person::PressKey(VK_RETURN);
    person::PressKey(VK_UP);
    person::TypeText("x");
    EXPECT_EQ(TextOf(edit), "first\r\nxsecond\r\n\r\nlast");

    const user::TextMeasure measure({});
    const std::vector<user::EditLine> lines = user::BreakIntoLines("first\r\nsecond\r\n\r\nlast", measure, 0);
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_EQ(lines[1].start, 7u);
    EXPECT_EQ(lines[1].length, 6u);
    EXPECT_EQ(user::LineAt(lines, 15), 2u);
    EXPECT_GT(user::BreakIntoLines("several words that wrap", measure, 60).size(), 1u);
}

TEST(Controls, ListBoxFindsAndSelects) {
    TestWindow window;
    const HWND list = window.Add("ListBox", "", LBS_NOTIFY | WS_VSCROLL, 1, {0, 0, 100, 40});
    for (const char* text : {"Apple", "apricot", "fig", "pear"}) Send(list, LB_ADDSTRING, 0, text);
    EXPECT_EQ(Send(list, LB_FINDSTRINGEXACT, WPARAM(-1), "FIG"), 2);
    EXPECT_EQ(Send(list, LB_FINDSTRING, 0, "ap"), 1);
    EXPECT_EQ(Send(list, LB_FINDSTRING, 1, "ap"), 0) << "goes on from the start";
    EXPECT_EQ(Send(list, LB_GETCURSEL), LB_ERR);
    EXPECT_TRUE(person::ChooseRow(window, 1, 3));
    EXPECT_EQ(Send(list, LB_GETCURSEL), 3);
    EXPECT_THAT(window.TakeCodes(1), testing::Contains(LBN_SELCHANGE));
    person::PressKey(VK_UP);
    char text[20];
    EXPECT_EQ(Send(list, LB_GETTEXT, WPARAM(Send(list, LB_GETCURSEL)), text), 3);
    EXPECT_STREQ(text, "fig");
    Send(list, LB_DELETESTRING, 0);
    EXPECT_EQ(Send(list, LB_GETCURSEL), 1);
    Send(list, LB_RESETCONTENT);
    EXPECT_EQ(Send(list, LB_GETCOUNT), 0);
    EXPECT_FALSE(person::ChooseRow(window, 1, 0));
}

TEST(Controls, ComboBoxDropsDown) {
    TestWindow window;
    const HWND combo = window.Add("ComboBox", "", CBS_DROPDOWNLIST | WS_VSCROLL, 1, {10, 10, 110, 110});
    for (const char* text : {"RGB", "CMYK", "Lab"}) Send(combo, CB_ADDSTRING, 0, text);
    RECT place;
    GetClientRect(combo, &place);
    EXPECT_LT(place.bottom, 30) << "the list isn't part of it";
    Send(combo, CB_SETCURSEL, 1);
    EXPECT_EQ(TextOf(combo), "CMYK");
    EXPECT_THAT(window.TakeCodes(1), IsEmpty()) << "the program knows what it does";

    EXPECT_TRUE(person::ChooseRow(window, 1, 2));
    EXPECT_THAT(window.TakeCodes(1),
                ElementsAre(CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE));
    EXPECT_EQ(TextOf(combo), "Lab");
    person::Click(window, 1);
    EXPECT_TRUE(Send(combo, CB_GETDROPPEDSTATE));
    person::PressKey(VK_UP);
    person::PressKey(VK_ESCAPE);
    EXPECT_THAT(window.TakeCodes(1), ElementsAre(CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP));
    EXPECT_EQ(Send(combo, CB_GETCURSEL), 2);
    person::TypeText("r");
    EXPECT_EQ(Send(combo, CB_GETCURSEL), 0);
    person::Click(window, 1);
    person::ClickAt(window, {200, 150});
    EXPECT_FALSE(Send(combo, CB_GETDROPPEDSTATE)) << "a click elsewhere closes it";
    Send(combo, CB_ADDSTRING, 0, "Longer than the box is wide");
    const int screenWidth = GetSystemMetrics(SM_CXSCREEN);
    SetWindowPos(window, {}, screenWidth - 115, 0, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    person::Click(window, 1); // the window goes with the list open
    GetWindowRect(GetCapture(), &place);
    EXPECT_GT(place.right - place.left, 120);
    EXPECT_LE(place.right, screenWidth);
}

TEST(Controls, ALongDropDownListIsScrolledAndItsSeparatorsArePassedBy) {
    TestWindow window;
    const HWND combo = window.Add("ComboBox", "", CBS_DROPDOWNLIST, 1, {10, 10, 110, 110});
    Send(combo, CB_ADDSTRING, 0, "Normal");
    Send(combo, CB_ADDSEPARATOR);
    for (int i = 0; i < 20; ++i) Send(combo, CB_ADDSTRING, 0, "Other");
    Send(combo, CB_SETCURSEL, 0);
    person::ChooseRow(window, 1, 1);
    EXPECT_TRUE(Send(combo, CB_GETDROPPEDSTATE)) << "a click on a separator does nothing";
    EXPECT_TRUE(GetWindowLongA(GetCapture(), GWL_STYLE) & WS_VSCROLL);
    person::PressKey(VK_DOWN);
    person::PressKey(VK_RETURN);
    EXPECT_EQ(Send(combo, CB_GETCURSEL), 2);
    person::PressKey(VK_UP);
    EXPECT_EQ(Send(combo, CB_GETCURSEL), 0);
}

TEST(Controls, ComboBoxWithEdit) {
    TestWindow window;
    const HWND combo = window.Add("ComboBox", "", CBS_DROPDOWN, 1, {10, 10, 110, 110});
    for (const char* text : {"10", "12", "14"}) Send(combo, CB_ADDSTRING, 0, text);
    EXPECT_TRUE(person::TypeInto(window, 1, "13"));
    EXPECT_EQ(TextOf(combo), "13");
    EXPECT_THAT(window.TakeCodes(1), testing::Contains(CBN_EDITCHANGE));
    person::PressKey(VK_DOWN);
    EXPECT_EQ(TextOf(combo), "10");
    EXPECT_THAT(window.TakeCodes(1), testing::Contains(CBN_SELCHANGE));
    Send(combo, CB_SETCURSEL, 1);
    SetWindowTextA(combo, "11");
    EXPECT_EQ(TextOf(combo), "11");
    EXPECT_THAT(window.TakeCodes(1), IsEmpty()) << "only a person edits";
}

TEST(Controls, ColorsAreTheParents) {
    TestWindow window;
    const HBRUSH brush = CreateSolidBrush(RGB(1, 2, 3));
    window.handler = [&](const MSG& message, LRESULT& answer) {
        answer = LRESULT(brush.Number());
        return message.message == WM_CTLCOLORSTATIC;
    };
    window.Add("Static", "", SS_LEFT, 1, {0, 0, 20, 20});
    EXPECT_EQ(PixelOf(window, 10, 10), RGB(1, 2, 3));
    DeleteObject(brush);
}

TEST(Controls, EndedByWhatTheyTell) {
    TestWindow window;
    const HWND push = window.Add("Button", "Close", BS_PUSHBUTTON, 1, {0, 0, 80, 20});
    window.handler = [&](const MSG& message, LRESULT&) {
        if (message.message == WM_COMMAND) DestroyWindow(window);
        return false;
    };
    person::Click(window, 1);
    EXPECT_FALSE(IsWindow(push));
}
