#include "Platform/Host/Ground/Menus/Menus.h"

#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Testing/TestModule.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <gtest/gtest.h>

namespace {
class MenusTest : public testing::Test {
protected:
    static std::string Text(MenuRef item) {
        char text[100];
        host->GetMenuItemText(item, text, sizeof text);
        return text;
    }
    Application application;
};
} // namespace

TEST_F(MenusTest, AModulesCommandIsBroughtUpToDateAndRun) {
    application.LoadModules({MODULE_FOLDER "/FirstTestModule.ZVT"});
    EXPECT_FALSE(ChooseMenuCommand("Count")) << "the module dims it until it is asked for a second time";
    EXPECT_TRUE(ChooseMenuCommand("Count"));
    EXPECT_EQ(application.Send(kFirstModule, kMsgCountCommands), 1);
    EXPECT_FALSE(ChooseMenuCommand(kFirstModule, 99));

    char again[100];
    ASSERT_TRUE(GetAgainText(again, sizeof again));
    EXPECT_STREQ(again, "Again: Count");
    EXPECT_EQ(RepeatLastCommand(), kNoError);
    EXPECT_EQ(application.Send(kFirstModule, kMsgCountCommands), 2);
}

TEST_F(MenusTest, AKeyChoosesAModulesCommand) {
    application.LoadModules({MODULE_FOLDER "/FirstTestModule.ZVT"});
    ChooseMenuCommand("Count"); // which only wakes it
    const ACCEL key{FVIRTKEY | FCONTROL, 'U', 1};
    const HACCEL accelerators = CreateAcceleratorTableA(&key, 1);
    host->AttachAccelerators(kFirstModule, hostGlobals->mainWindow, accelerators);
    SetFocus(hostGlobals->mainWindow);
    person::PressKey('U');
    EXPECT_EQ(application.Send(kFirstModule, kMsgCountCommands), 0);
    person::PressKey('U', person::kControl);
    EXPECT_EQ(application.Send(kFirstModule, kMsgCountCommands), 1);
    DropMenuCommandsOf(kFirstModule);
    person::PressKey('U', person::kControl);
    EXPECT_EQ(application.Send(kFirstModule, kMsgCountCommands), 1);
}

TEST_F(MenusTest, ADimmedSubmenuKeepsItsCommands) {
    application.LoadModules({MODULE_FOLDER "/FirstTestModule.ZVT"});
    // A menu as it comes from resources: without a name, around a submenu that the module owns.
    const MenuRef loaded = host->LoadNamedMenu(""), submenu = CreateMenuItem("&More", kFirstModule, 99);
    InsertMenuItem(loaded, submenu, 0);
    InsertMenuItem(submenu, CreateMenuItem("&Again", kFirstModule, 1), 0);
    ASSERT_TRUE(AddCommandToMenu(1232, loaded));
    const MenuRef again = FindMenuItem(submenu, 1);
    EXPECT_EQ(MenuPath(again), "Select > More > Again");
    EXPECT_FALSE(ChooseMenuCommand(again)) << "the module dims whatever it is asked for first";
    EXPECT_TRUE(ChooseMenuCommand(again));
    DropMenuCommandsOf(kFirstModule);
    EXPECT_FALSE(FindMenu(submenu));
}

TEST_F(MenusTest, ItemsMoveAndGoWithTheirMenu) {
    const MenuRef menu = host->LoadNamedMenu("Channels");
    const MenuRef last = CreateMenuItem("Last", 0, 3);
    InsertMenuItem(menu, last, 0);
    InsertMenuItem(menu, CreateMenuItem("First", 0, 1), 1);
    InsertMenuItem(menu, CreateMenuItem("-", 0, 0), 2);
    EXPECT_EQ(host->CountMenuItems(menu), 3);
    EXPECT_EQ(Text(GetMenuItem(menu, 1)), "First");
    EXPECT_EQ(FindMenuItem(menu, 3), last);
    EXPECT_NE(InsertMenuItem(menu, menu, 0), kNoError);
    InsertMenuItem(menu, last, 1);
    EXPECT_EQ(host->CountMenuItems(menu), 3);
    EXPECT_EQ(GetMenuItem(menu, 1), last);
    const MenuRef first = GetMenuItem(menu, 2);
    host->RemoveMenuItem(menu, 2);
    EXPECT_FALSE(FindMenu(first));
    DisposeMenu(menu);
    EXPECT_FALSE(FindMenu(last));
    EXPECT_FALSE(AddCommandToMenu(77, last));
}

TEST_F(MenusTest, APersonChoosesFromAMenuThatPopsUp) {
    const MenuRef menu = host->LoadMenuResource(hostGlobals->hostInstance, 5318, 0);
    ASSERT_TRUE(menu);
    const MenuRef below = CreateMenuItem("More", 0, 0);
    const MenuRef plain = CreateMenuItem("Without a command", 0, 0);
    InsertMenuItem(below, plain, 0);
    InsertMenuItem(menu, below, 0);

    const ShortPoint point{10, 10};
    EXPECT_EQ(PopUpMenuAt(menu, &point), MenuRef()) << "nobody chooses";
    const auto choose = [&](int command) {
        person::SetReaction([command](HWND) { return person::ChooseMenuItem(command); });
        const MenuRef chosen = PopUpMenuAt(menu, &point);
        person::SetReaction({});
        return Text(chosen);
    };
    EXPECT_EQ(choose(2), Text(FindMenuItem(menu, 2)));
    EXPECT_EQ(choose(0x8000 + plain.value), "Without a command");
}
