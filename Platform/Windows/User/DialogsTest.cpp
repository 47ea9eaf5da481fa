#include "Platform/Windows/Gdi/Testing/Objects.h"
#include "Platform/Windows/User/Testing/TestWindow.h"

using testing::ElementsAre;

namespace {
enum {
    kGroup = 10,
    kScreen,
    kPrinter,
    kOther,
    kResolution,
    kPreview,
    kImpossible,
    kColorsLabel,
    kColors,
    kFontLabel,
    kFont,
    kList,
    kText,
    kLine = 24,
    kReset
};

std::vector<int> commands; // what the dialog was told, without notes of the focus

intptr_t Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG:
        commands.clear();
        SetWindowLongPtrA(dialog, DWLP_USER, lParam);
        for (const int id : {kScreen, kPrinter, kOther})
            SendDlgItemMessageA(dialog, id, BM_SETCHECK, id == kPrinter, 0);
        SendDlgItemMessageA(dialog, IDOK, BM_SETSTYLE, BS_PUSHBUTTON, 0); // like one that is made anew
        return TRUE;
    case WM_COMMAND:
        if (HIWORD(wParam) == BN_CLICKED) commands.push_back(LOWORD(wParam));
        if (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL) EndDialog(dialog, LOWORD(wParam));
        return TRUE;
    case WM_APP:
        SetWindowLongA(dialog, DWL_MSGRESULT, -5);
        return TRUE;
    case WM_CTLCOLORSTATIC:
        return intptr_t(GetSysColorBrush(COLOR_INFOBK).Number());
    default:
        return FALSE;
    }
}

// Opens the dialog of the resources, where the person does something.
intptr_t Open(const std::function<void(HWND)>& person, HWND owner = {}, int number = 100) {
    bool done = false;
    person::SetReaction([&](HWND dialog) {
        if (std::exchange(done, true)) return false;
        person(dialog);
        return true;
    });
    const intptr_t result =
        DialogBoxParamA(TestModule(), MAKEINTRESOURCEA(WORD(number)), owner, Procedure, 7);
    person::SetReaction({});
    return result;
}
int FocusId() {
    return GetDlgCtrlID(GetFocus());
}
} // namespace

TEST(Dialogs, AcceptedAsTheyOpenWhenNobodyAnswers) {
    EXPECT_EQ(DialogBoxParamA(TestModule(), MAKEINTRESOURCEA(100), {}, Procedure, 0), IDOK);
    EXPECT_EQ(DialogBoxParamA(TestModule(), MAKEINTRESOURCEA(999), {}, Procedure, 0), -1);
    EXPECT_FALSE(CreateDialogParamA(TestModule(), MAKEINTRESOURCEA(101), {}, Procedure, 0))
        << "an unknown control class";
}

TEST(Dialogs, TemplateMakesTheControls) {
    Open([](HWND dialog) {
        EXPECT_EQ(TextOf(dialog), "Export Options");
        EXPECT_EQ(TextOf(GetDlgItem(dialog, kGroup)), "Resolution");
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kImpossible)));
        EXPECT_EQ(GetWindowLongPtrA(dialog, DWLP_USER), 7);
        EXPECT_EQ(SendMessageA(dialog, WM_APP, 0, 0), -5);

        // The units come from the font, so that texts fit.
        RECT units{0, 0, 40, 80}, place;
        MapDialogRect(dialog, &units);
        GetWindowRect(GetDlgItem(dialog, kColorsLabel), &place);
        MapWindowPoints({}, dialog, reinterpret_cast<POINT*>(&place), 2);
        EXPECT_EQ(place.left, (140 * units.right + 20) / 40);
        EXPECT_EQ(place.top, (40 * units.bottom + 40) / 80);
        EXPECT_EQ(PixelOf(GetDlgItem(dialog, kColorsLabel), 0, 0), GetSysColor(COLOR_INFOBK));
    });
}

TEST(Dialogs, TabKeyGoesFromControlToControl) {
    Open([](HWND) {
        EXPECT_EQ(FocusId(), kPrinter) << "the chosen radio button stands for its group";
        std::vector<int> order;
        for (int i = 0; i < 8; i++) {
            person::PressKey(VK_TAB);
            order.push_back(FocusId());
        }
        EXPECT_THAT(order, ElementsAre(kResolution, kPreview, kColors, 1001, kList, kText, IDOK, IDCANCEL));
        person::PressKey(VK_TAB);
        EXPECT_EQ(FocusId(), kPrinter);
        person::PressKey(VK_TAB, person::kShift);
        EXPECT_EQ(FocusId(), IDCANCEL);
    });
}

TEST(Dialogs, ArrowKeysAndLettersChoose) {
    Open([](HWND dialog) {
        person::PressKey(VK_DOWN);
        EXPECT_TRUE(SendDlgItemMessageA(dialog, kOther, BM_GETCHECK, 0, 0));
        person::PressKey(VK_DOWN);
        EXPECT_TRUE(SendDlgItemMessageA(dialog, kScreen, BM_GETCHECK, 0, 0)) << "round the group";
        person::TypeText("p");
        EXPECT_TRUE(SendDlgItemMessageA(dialog, kPrinter, BM_GETCHECK, 0, 0));
        person::PressKey('C', person::kAlt);
        EXPECT_EQ(FocusId(), kColors) << "a label's letter goes to the control after it";
        person::PressKey('R', person::kAlt);
        EXPECT_EQ(FocusId(), kColors) << "a disabled button";
    });
}

TEST(Dialogs, ReturnPressesTheDefaultButtonAndEscapeCancels) {
    EXPECT_EQ(Open([](HWND dialog) {
                  EXPECT_TRUE(SendDlgItemMessageA(dialog, IDOK, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON)
                      << "one sees which it is";
                  person::PressKey(VK_RETURN);
              }),
              IDOK);
    EXPECT_EQ(Open([](HWND) { person::PressKey(VK_ESCAPE); }), IDCANCEL);
    EXPECT_EQ(Open([](HWND dialog) {
                  SetFocus(GetDlgItem(dialog, IDCANCEL));
                  person::PressKey(VK_RETURN);
              }),
              IDCANCEL)
        << "a button with the focus goes before";
    EXPECT_EQ(Open([](HWND dialog) { SendMessageA(dialog, WM_SYSCOMMAND, SC_CLOSE, 0); }), IDCANCEL);
    EXPECT_EQ(Open([](HWND dialog) { SendMessageA(dialog, DM_SETDEFID, IDCANCEL, 0); }), IDCANCEL);
}

TEST(Dialogs, OwnerWaits) {
    TestWindow owner;
    SetFocus(owner);
    Open(
        [&](HWND dialog) {
            EXPECT_FALSE(IsWindowEnabled(owner));
            EXPECT_FALSE(person::ClickAt(owner, {1, 1}));
            EXPECT_EQ(GetWindow(dialog, GW_OWNER), HWND(owner));
        },
        owner);
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_EQ(GetFocus(), HWND(owner));
}

TEST(Dialogs, OwnerWaitsForAllOfItsDialogs) {
    const TestWindow owner;
    Open(
        [&](HWND) {
            EXPECT_EQ(DialogBoxParamA(TestModule(), MAKEINTRESOURCEA(100), owner, Procedure, 0), IDOK);
            EXPECT_FALSE(IsWindowEnabled(owner));
        },
        owner);
    EXPECT_TRUE(IsWindowEnabled(owner));
}

TEST(Dialogs, OneCanOpenAnother) {
    const TestWindow owner;
    std::vector<std::string> asked;
    person::SetReaction([&](HWND dialog) {
        asked.push_back(TextOf(dialog));
        if (asked.size() == 1) {
            EXPECT_EQ(DialogBoxParamA(TestModule(), MAKEINTRESOURCEA(100), dialog, Procedure, 0), IDOK);
        }
        return false;
    });
    EXPECT_EQ(DialogBoxParamA(TestModule(), MAKEINTRESOURCEA(100), owner, Procedure, 0), IDOK);
    person::SetReaction({});
    EXPECT_THAT(asked, ElementsAre("Export Options", "Export Options"));
}

TEST(Dialogs, NothingIsLeftBehind) {
    Open([](HWND) {});
    const size_t objects = CountDrawingObjects();
    Open([](HWND) {});
    EXPECT_EQ(CountDrawingObjects(), objects);
}

TEST(Dialogs, PictureShowsTheWholeWindow) {
    const std::string path = testing::TempDir() + "Dialog.png";
    std::remove(path.c_str());
    Open([&](HWND dialog) {
        EXPECT_TRUE(SaveWindowPicture(dialog, path.c_str()));
        ShowWindow(dialog, SW_HIDE);
        EXPECT_FALSE(SaveWindowPicture(dialog, path.c_str()));
        ShowWindow(dialog, SW_SHOW);
    });
    EXPECT_EQ(std::remove(path.c_str()), 0);
}

TEST(DialogsDeathTest, OneThatCantBeLeftIsReported) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const DLGPROC stubborn = [](HWND, UINT, WPARAM, LPARAM) -> intptr_t { return FALSE; };
    EXPECT_DEATH(DialogBoxParamA(TestModule(), MAKEINTRESOURCEA(100), {}, stubborn, 0),
                 "The window \"Export Options\" stays open: nobody is there to answer it.");
}
