#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <gmock/gmock.h>

static intptr_t Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
    switch (message) {
    case WM_INITDIALOG:
        CheckRadioButton(dialog, 11, 13, 12);
        SetDlgItemInt(dialog, 14, 600, FALSE);
        for (const char* name : {"RGB", "CMYK", "Grey", "Lab"}) {
            SendDlgItemMessageA(dialog, 18, CB_ADDSTRING, 0, LPARAM(name));
            SendDlgItemMessageA(dialog, 20, CB_ADDSTRING, 0, LPARAM(name));
            for (int i = 0; i < 3; i++) SendDlgItemMessageA(dialog, 21, LB_ADDSTRING, 0, LPARAM(name));
        }
        SendDlgItemMessageA(dialog, 18, CB_SETCURSEL, 1, 0);
        SendDlgItemMessageA(dialog, 21, LB_SETCURSEL, 2, 0);
        SetDlgItemTextA(dialog, 20, "Helvetica");
        SetDlgItemTextA(dialog, 22,
                        "Some lines of text that are longer than the field, so that they wrap.\r\nSecond.");
        SetScrollRange(GetDlgItem(dialog, 23), SB_CTL, 0, 100, FALSE);
        SetScrollPos(GetDlgItem(dialog, 23), SB_CTL, 40, FALSE);
        return TRUE;
    case WM_COMMAND:
        if (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL) EndDialog(dialog, LOWORD(wParam));
        return TRUE;
    default:
        return FALSE;
    }
}

TEST(Dialogs, AcceptedAsItOpens) {
    const HMODULE module = LoadLibraryA(MODULE_FOLDER "/WindowsTestModule.ZVT");
    person::SetReaction([](HWND dialog) {
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "Dialog.png").c_str()));
        return false;
    });
    EXPECT_EQ(DialogBoxParamA(module, MAKEINTRESOURCEA(100), {}, Procedure, 0), IDOK);
}
