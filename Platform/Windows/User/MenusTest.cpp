#include "Platform/Windows/User/Testing/TestWindow.h"

using testing::ElementsAre;

namespace {
enum { kOpen = 201, kSave, kGif, kJpeg, kHelp };

std::vector<int> Commands(TestWindow& window) {
    std::vector<int> commands;
    for (const MSG& message : window.messages)
        if (message.message == WM_COMMAND) commands.push_back(int(message.wParam));
    window.messages.clear();
    return commands;
}
} // namespace

TEST(Menus, FromResources) {
    for (const int number : {200, 201}) { // both forms of such resources
        const HMENU menu = LoadMenuA(TestModule(), MAKEINTRESOURCEA(WORD(number)));
        ASSERT_EQ(GetMenuItemCount(menu), 2);
        const HMENU file = GetSubMenu(menu, 0);
        EXPECT_EQ(GetMenuItemID(file, 0), UINT(kOpen));
        EXPECT_EQ(GetMenuItemID(menu, 0), UINT(-1));
        char text[30];
        EXPECT_EQ(GetMenuStringA(menu, kOpen, text, sizeof text, MF_BYCOMMAND), 15);
        EXPECT_STREQ(text, "&Open...\tCtrl+O");
        EXPECT_EQ(GetMenuState(menu, kSave, MF_BYCOMMAND) & MF_GRAYED, UINT(MF_GRAYED));
        EXPECT_EQ(GetMenuState(file, 2, MF_BYPOSITION), UINT(MF_SEPARATOR));
        EXPECT_EQ(GetMenuState(menu, kJpeg, MF_BYCOMMAND), UINT(MF_CHECKED)) << "two menus below";
        DestroyMenu(menu);
        EXPECT_EQ(GetMenuItemCount(file), -1);
    }
    EXPECT_FALSE(LoadMenuA(TestModule(), MAKEINTRESOURCEA(999)));
}

TEST(Menus, ItemsAreChanged) {
    const HMENU menu = CreatePopupMenu();
    for (const int command : {1, 2, 3}) AppendMenuA(menu, MF_STRING, uintptr_t(command), "Item");
    EXPECT_EQ(CheckMenuItem(menu, 2, MF_BYCOMMAND | MF_CHECKED), 0u);
    EXPECT_EQ(CheckMenuItem(menu, 2, MF_BYCOMMAND), DWORD(MF_CHECKED));
    EXPECT_EQ(CheckMenuItem(menu, 9, MF_BYCOMMAND), DWORD(-1));

    AppendMenuA(menu, MF_STRING, 4, "Last");
    // An item becomes the program's to draw and keeps its text's address.
    char text[20];
    MENUITEMINFOA info{sizeof info, MIIM_TYPE | MIIM_DATA, 0, 0, 0, {}, {}, {}, 0, text, sizeof text};
    EXPECT_TRUE(GetMenuItemInfoA(menu, 4, FALSE, &info));
    EXPECT_STREQ(text, "Last");
    info.fType |= MFT_OWNERDRAW;
    info.dwItemData = 77;
    EXPECT_TRUE(SetMenuItemInfoA(menu, 4, FALSE, &info));
    EXPECT_TRUE(GetMenuItemInfoA(menu, 3, TRUE, &info));
    EXPECT_EQ(info.fType, UINT(MFT_OWNERDRAW));
    EXPECT_EQ(info.dwItemData, 77u);
    info.dwTypeData = reinterpret_cast<char*>(uintptr_t(5)); // a number of the program's
    EXPECT_TRUE(SetMenuItemInfoA(menu, 4, FALSE, &info));
    DestroyMenu(menu);
}

TEST(Menus, PersonChooses) {
    TestWindow window;
    const HMENU menu = LoadMenuA(TestModule(), MAKEINTRESOURCEA(200)), file = GetSubMenu(menu, 0);
    const auto track = [&](UINT flags, std::function<bool()> act) {
        person::SetReaction([&](HWND) { return act(); });
        const BOOL result = TrackPopupMenuEx(file, flags, 150, 150, window, nullptr);
        person::SetReaction({});
        MSG message;
        while (PeekMessageA(&message, {}, 0, 0, PM_REMOVE)) DispatchMessageA(&message);
        return result;
    };
    EXPECT_EQ(track(TPM_RETURNCMD, [] { return person::ChooseMenuItem(kJpeg); }), kJpeg);
    EXPECT_THAT(Commands(window), ElementsAre());
    EXPECT_TRUE(track(0, [] { return person::ChooseMenuItem(kOpen); }));
    EXPECT_THAT(Commands(window), ElementsAre(kOpen));
    EXPECT_TRUE(track(0, [] { return person::ChooseMenuItem(kSave); })) << "greyed";
    EXPECT_THAT(Commands(window), ElementsAre());
    track(0, [] { return person::PressKey(VK_DOWN) && person::PressKey(VK_RETURN); });
    EXPECT_THAT(Commands(window), ElementsAre(kOpen));
    track(0, [] { return person::TypeText("aj"); });
    EXPECT_THAT(Commands(window), ElementsAre(kJpeg));
    track(0, [&] { return person::ClickAt(window, {2, 2}); });
    EXPECT_THAT(Commands(window), ElementsAre()) << "a click elsewhere leaves the menu";
    EXPECT_TRUE(IsWindow(window));
    DestroyMenu(menu);
}

TEST(Menus, DrawnByTheOwner) {
    TestWindow window;
    const HMENU menu = CreatePopupMenu();
    AppendMenuA(menu, MF_OWNERDRAW, 5, "data");
    std::vector<std::string> asked;
    window.handler = [&](const MSG& message, LRESULT&) {
        if (message.message == WM_MEASUREITEM) {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(message.lParam);
            item.itemWidth = 100;
            item.itemHeight = 40;
        } else if (message.message == WM_DRAWITEM) {
            const auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(message.lParam);
            EXPECT_EQ(message.wParam, 0u) << "a menu's";
            EXPECT_EQ(item.rcItem.bottom, 40);
            EXPECT_EQ(GetCurrentObject(item.hDC, OBJ_FONT), GetStockObject(DEFAULT_GUI_FONT));
            asked.push_back(reinterpret_cast<const char*>(item.itemData));
        }
        return false;
    };
    person::SetReaction([&](HWND open) {
        RECT area;
        GetClientRect(open, &area);
        EXPECT_EQ(area.bottom, 40);
        return false;
    });
    EXPECT_TRUE(TrackPopupMenuEx(menu, 0, 0, 0, window, nullptr));
    person::SetReaction({});
    EXPECT_THAT(asked, ElementsAre("data"));
    DestroyMenu(menu);
}

TEST(Menus, MenuBar) {
    TestWindow window(WS_OVERLAPPED | WS_VISIBLE, {100, 100, 400, 300}, {},
                      LoadMenuA(TestModule(), MAKEINTRESOURCEA(200)));
    EXPECT_TRUE(person::ChooseMenuItem(kGif));
    EXPECT_THAT(Commands(window), ElementsAre(kGif));
    EXPECT_TRUE(person::ChooseMenuItem(kHelp));
    EXPECT_THAT(Commands(window), ElementsAre(kHelp));
    EXPECT_FALSE(person::ChooseMenuItem(kSave));
    EXPECT_FALSE(person::ChooseMenuItem(999));
}

TEST(Menus, Shortcuts) {
    TestWindow window(WS_OVERLAPPED | WS_VISIBLE, {100, 100, 400, 300}, {},
                      LoadMenuA(TestModule(), MAKEINTRESOURCEA(200)));
    const HACCEL table = LoadAcceleratorsA(TestModule(), MAKEINTRESOURCEA(200));
    window.handler = [&](const MSG& message, LRESULT&) {
        return TranslateAcceleratorA(window, table, &message) != 0;
    };
    person::PressKey('O', person::kControl);
    EXPECT_THAT(Commands(window), ElementsAre(kOpen | 0x10000));
    person::PressKey('O', person::kControl | person::kShift);
    person::PressKey('S', person::kControl);
    EXPECT_THAT(Commands(window), ElementsAre()) << "other keys, and a greyed item";
    person::TypeText("?");
    EXPECT_THAT(Commands(window), ElementsAre(kHelp | 0x10000));
}
