#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Desk/Dialogs/Tips.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Testing/TestModule.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <cstring>
#include <fstream>
#include <functional>
#include <gmock/gmock.h>
#include <sstream>

using testing::ElementsAre;

namespace {
enum Item {
    kNumber = 10,
    kSlider,
    kCheck,
    kFirst,
    kSecond,
    kPopUp,
    kCombo,
    kGrid,
    kCanvas,
    kText,
    kPlainButton
};

std::vector<std::string> events; // "hit 10", "changed 11" ...
std::function<uint8_t(HWND, int32_t, uint32_t, void*)> extra;

uint8_t Procedure(HWND dialog, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogItemHit) events.push_back("hit " + std::to_string(item));
    if (message == kMsgDialogItemChanged) events.push_back("changed " + std::to_string(item));
    if (message == kMsgDialogClose) events.push_back("close");
    if (extra && extra(dialog, item, message, data)) return 1;
    if (message != kMsgDialogInit) return 0;

    const HINSTANCE module = ModuleInstance(FindToolIndex(kFirstModule));
    EXPECT_EQ(*static_cast<int*>(GetDialogUserData(dialog)), 7);
    const DialogItemSpec number{kNumber, kItemNumber, 0, 100 * kFixedOne};
    AddNumberItem(dialog, &number);
    const DialogItemSpec text{kText, kItemText, 0, 5 * kFixedOne};
    AddNumberItem(dialog, &text);
    host->AddSliderItem(dialog, kSlider, 0, 1);
    AddCheckBoxItem(dialog, kCheck);
    host->AddRadioButtonItem(dialog, kFirst);
    host->AddRadioButtonItem(dialog, kSecond);
    host->GroupRadioButtons(dialog, kSecond, kFirst);
    host->AddPopUpMenuItem(dialog, kPopUp, module, 2, 4);
    host->AddComboBoxItem(dialog, kCombo, module, 5, 6, 1, 20);
    host->AddGridItem(dialog, kGrid, nullptr, 16, 16, 30);
    host->AddUserItem(dialog, kCanvas);
    EXPECT_FALSE(host->AddUserItem(dialog, 99));
    SetDialogItemValue(dialog, kNumber, 12);
    SetDialogItemValue(dialog, kSlider, 0.5);
    SetDialogItemValue(dialog, kPopUp, 2);
    SetDialogItemValue(dialog, kFirst, 1);
    EXPECT_THAT(events, ElementsAre()) << "what the module sets sends no messages";
    return 1;
}

class HostDialogs : public testing::Test {
protected:
    HostDialogs() {
        events.clear();
        extra = nullptr;
        application.LoadModules({MODULE_FOLDER "/FirstTestModule.ZVT"});
    }
    ~HostDialogs() override { person::SetReaction({}); }

    // Runs the test dialog; the person acts once, and then whatever is open is accepted.
    static int32_t Run(std::function<void(HWND)> act) {
        person::SetReaction([act, done = std::make_shared<bool>(false)](HWND dialog) {
            if (std::exchange(*done, true)) return false;
            act(dialog);
            return true;
        });
        int userData = 7;
        const DialogRecord record{ModuleInstance(FindToolIndex(kFirstModule)), 100, Procedure, &userData,
                                  "Test Dialog"};
        return RunModalDialog(&record);
    }
    Application application;
};
} // namespace

TEST_F(HostDialogs, APersonWorksWithTheItems) {
    const int32_t code = Run([](HWND dialog) {
        EXPECT_TRUE(person::TypeInto(dialog, kNumber, "42"));
        EXPECT_TRUE(person::Click(dialog, kCheck));
        EXPECT_TRUE(person::Click(dialog, kSecond));
        EXPECT_TRUE(person::ChooseRow(dialog, kPopUp, 2));
        EXPECT_TRUE(person::Click(dialog, kPlainButton));
        EXPECT_EQ(GetDialogItemValue(dialog, kNumber), 42);
        EXPECT_EQ(GetDialogItemValue(dialog, kCheck), 1);
        EXPECT_EQ(GetDialogItemValue(dialog, kFirst), 0);
        EXPECT_EQ(GetDialogItemValue(dialog, kSecond), 1);
        EXPECT_EQ(GetDialogItemValue(dialog, kPopUp), 3);
        char text[20];
        GetDialogItemText(dialog, kCheck, text, sizeof text);
        EXPECT_STREQ(text, "Preview") << "its tip is no part of it";
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "HostDialog.png").c_str()));
    });
    EXPECT_EQ(code, 1);
    EXPECT_EQ(events.front(), "changed 10");
    std::erase_if(events, [](const std::string& event) { return event.starts_with("changed"); });
    EXPECT_THAT(events, ElementsAre("hit 10", "hit 12", "hit 14", "hit 15", "hit 20", "hit 1", "close"));
}

TEST_F(HostDialogs, AnEntryOutOfRangeKeepsTheDialogOpen) {
    const int32_t code = Run([](HWND dialog) {
        person::TypeInto(dialog, kNumber, "101");
        person::Click(dialog, kOKItem);
        EXPECT_TRUE(IsWindow(dialog));
        EXPECT_EQ(ShownAlerts().size(), 1u);
        EXPECT_EQ(host->GetFocusControl(), GetDlgItem(dialog, kNumber));
        person::Click(dialog, kCancelItem);
    });
    EXPECT_EQ(code, 0);
    EXPECT_EQ(ShownAlerts()[0].message, "The value must be between 0 and 100.");
}

TEST_F(HostDialogs, ADimmedEntryIsNotChecked) {
    Run([](HWND dialog) {
        person::TypeInto(dialog, kNumber, "101");
        EXPECT_FALSE(ValidateDialogEntries(dialog));
        host->DisableDialogItem(dialog, kNumber);
        EXPECT_TRUE(ValidateDialogEntries(dialog)) << "nobody could mend it";
    });
}

TEST_F(HostDialogs, APopUpAnswersTheCellThatWasClicked) {
    static bool isTaken;
    const auto pick = [](std::function<void(HWND)> act) {
        person::SetReaction([act, done = std::make_shared<bool>(false)](HWND dialog) {
            if (std::exchange(*done, true)) return false;
            act(dialog);
            return true;
        });
        const auto procedure = [](HWND dialog, int32_t, uint32_t message, void*) {
            if (message == kMsgDialogInit)
                host->AddGridItem(
                    dialog, kGrid,
                    [](HWND, int32_t, uint32_t event, void*) {
                        return uint8_t(isTaken && event == kMsgDialogCellClick);
                    },
                    16, 16, 30);
            return uint8_t(message == kMsgDialogInit);
        };
        return host->RunPopupPicker(ModuleInstance(FindToolIndex(kFirstModule)), 100, 100, 100, procedure, 10,
                                    10, nullptr);
    };
    for (const bool taken : {false, true}) {
        isTaken = taken;
        EXPECT_EQ(pick([](HWND dialog) { person::ClickAt(GetDlgItem(dialog, kGrid), {20, 5}); }), 2);
    }
    EXPECT_EQ(pick([](HWND) {}), 0) << "it was left without a choice";
}

TEST_F(HostDialogs, TheModuleEndsADialogWithItsOwnCode) {
    extra = [](HWND dialog, int32_t item, uint32_t message, void*) {
        if (message == kMsgDialogItemHit && item == kCancelItem) host->EndDialog(dialog, kUserCanceled);
        return uint8_t(message == kMsgDialogItemHit);
    };
    EXPECT_EQ(Run([](HWND dialog) { person::Click(dialog, kCancelItem); }), -128);
}

TEST_F(HostDialogs, TheModuleDrawsAndTracksItsItem) {
    static std::vector<int> places;
    static int cells;
    places.clear();
    cells = 0;
    extra = [](HWND dialog, int32_t item, uint32_t message, void* data) {
        if (message == kMsgDialogDrawItem && item == kCanvas) {
            const auto& drawing = *static_cast<DialogDrawing*>(data);
            host->InvertRectangle(drawing.dc, &drawing.bounds);
        }
        if (message == kMsgDialogDrawCell) cells = std::max(cells, static_cast<DialogDrawing*>(data)->cell);
        if (message != kMsgDialogItemMouseDown) return uint8_t(0);
        EXPECT_EQ(static_cast<DialogMouse*>(data)->point.h, 5);
        while (IsMouseStillDown()) {
            ShortPoint point;
            host->GetMousePosition(&point);
            host->ConvertPointToItem(dialog, item, &point);
            places.push_back(point.h);
        }
        return uint8_t(1);
    };
    Run([](HWND dialog) {
        EXPECT_TRUE(person::Drag(GetDlgItem(dialog, kCanvas), {{5, 5}, {10, 5}, {20, 5}, {30, 5}}));
        EXPECT_TRUE(person::ClickAt(GetDlgItem(dialog, kGrid), {20, 20}));
        EXPECT_TRUE(person::Drag(GetDlgItem(dialog, kSlider), {{50, 5}, {100, 5}, {1000, 5}}));
        EXPECT_EQ(GetDialogItemValue(dialog, kSlider), 1);
        EXPECT_GT(GetDialogItemValue(dialog, kGrid), 2);
        UpdateWindow(dialog); // it is drawn when somebody looks
    });
    places.erase(std::unique(places.begin(), places.end()), places.end());
    EXPECT_THAT(places, ElementsAre(10, 20, 30));
    EXPECT_GT(cells, 10);
}

TEST_F(HostDialogs, TheModuleLearnsWhenTheMouseLeavesItsItem) {
    static std::vector<uint32_t> told;
    told.clear();
    extra = [](HWND, int32_t item, uint32_t message, void*) {
        const bool isAsked = message == kMsgDialogItemMouseEnter || message == kMsgDialogItemMouseLeave;
        if (isAsked && item == kCanvas) told.push_back(message);
        return uint8_t(isAsked);
    };
    Run([](HWND dialog) {
        SendMessageA(GetDlgItem(dialog, kCanvas), WM_MOUSEMOVE, 0, 0);
        SendMessageA(dialog, WM_MOUSEMOVE, 0, 0);
        SendMessageA(dialog, WM_MOUSEMOVE, 0, 0);
    });
    EXPECT_THAT(told, ElementsAre(kMsgDialogItemMouseEnter, kMsgDialogItemMouseLeave));
}

TEST_F(HostDialogs, ItemsTakeTheirValuesAsWords) {
    Run([](HWND dialog) {
        for (const auto& [item, word, value] : {std::tuple(kNumber, "33", 33.0),
                                                {kCheck, "yes", 1},
                                                {kPopUp, "three", 3},
                                                {kSlider, "0.25", 0.25}}) {
            EXPECT_EQ(GiveItemValue(GetDlgItem(dialog, item), "Item", word), "");
            EXPECT_EQ(GetDialogItemValue(dialog, item), value);
        }
        EXPECT_NE(GiveItemValue(GetDlgItem(dialog, kPopUp), "Item", "seven"), "");
    });
}

TEST_F(HostDialogs, ABoxIsPressedUntilItSaysWhatWasAsked) {
    Run([](HWND dialog) {
        const auto give = [&](int32_t item, const char* word) {
            events.clear();
            EXPECT_EQ(GiveItemValue(GetDlgItem(dialog, item), "Item", word), "");
            return events.size();
        };
        for (const int before : {0, 1, 2})
            for (const auto& [word, value] : {std::pair("yes", 1), {"no", 0}}) {
                SetDialogItemValue(dialog, kCheck, before);
                give(kCheck, word);
                EXPECT_EQ(GetDialogItemValue(dialog, kCheck), value) << "half set is 2; it was " << before;
            }
        EXPECT_NE(GiveItemValue(GetDlgItem(dialog, kCheck), "Item", "3"), "");
        host->AddButtonItem(dialog, kPlainButton);
        EXPECT_EQ(give(kPlainButton, "yes"), 1u);
        SetDialogItemValue(dialog, kPlainButton, 1); // it stands for something that is on now
        EXPECT_EQ(give(kPlainButton, "yes"), 0u);
        EXPECT_EQ(give(kPlainButton, "no"), 1u);
    });
}

TEST_F(HostDialogs, AListThatOffersWordsTakesAny) {
    Run([](HWND dialog) {
        const HWND list = GetDlgItem(dialog, kCombo);
        EXPECT_NE(GiveItemValue(list, "Size", "second"), "");
        host->AddComboBoxItem(dialog, kCombo, {}, 0, 0, 0, 0);
        host->AddDialogItemEntry(dialog, kCombo, "2nd");
        host->AddDialogItemEntry(dialog, kCombo, "2St");
        SetDialogItemText(dialog, kCombo, "2st");
        EXPECT_EQ(GiveItemValue(GetDlgItem(dialog, kCombo), "Word", "second"), "");
    });
}

TEST_F(HostDialogs, ATextShowsTheAmpersandsOfANameInIt) {
    Run([](HWND dialog) {
        constexpr int32_t kLabel = 99;
        CreateWindowExA(0, "Static", "", WS_CHILD | WS_VISIBLE, 10, 150, 60, 20, dialog, HMENU(kLabel), {},
                        nullptr);
        const auto pictureWith = [&](const char* text) {
            const std::string path = testing::TempDir() + "Label.png";
            SetDialogItemText(dialog, kLabel, text);
            EXPECT_TRUE(SaveWindowPicture(dialog, path.c_str()));
            std::ostringstream bytes;
            bytes << std::ifstream(path).rdbuf();
            return bytes.str();
        };
        EXPECT_NE(pictureWith("&"), pictureWith(""));
    });
}

TEST_F(HostDialogs, AnItemShowsItsTipWhereTheMouseRests) {
    std::string given;
    extra = [&](HWND, int32_t item, uint32_t message, void* data) {
        if (message != kMsgDialogGetItemTip || item != kCombo) return uint8_t(0);
        auto& tip = *static_cast<DialogItemTip*>(data);
        tip.text = AllocateBlock(int32_t(given.size()) + 1, 0);
        std::strcpy(static_cast<char*>(Block<char>(tip.text)), given.c_str());
        return tip.answered = 1;
    };
    Run([&](HWND dialog) {
        const auto tipOf = [dialog](int32_t item) {
            person::QueueMove({GetDlgItem(dialog, item), 5, 5}, 0);
            person::Work();
            EXPECT_EQ(ShownTip(), "");
            person::Wait(600);
            return ShownTip();
        };
        EXPECT_EQ(tipOf(kCheck), "one") << "the text that the template names";
        for (const char* text : {"now this", "now that"}) {
            given = text;
            EXPECT_EQ(tipOf(kCombo), text) << "what the dialog answers, also over the field in the item";
            EXPECT_EQ(tipOf(kPlainButton), "");
        }
        host->DisableDialogItem(dialog, kCheck);
        EXPECT_EQ(tipOf(kCheck), "one") << "what is dimmed tells what it would do";
        static ColorSpec color{};
        host->AddColorItem(dialog, kCanvas, &color);
        SetDialogItemText(dialog, kCanvas, "Harbour");
        EXPECT_EQ(tipOf(kCanvas), "Harbour") << "a colour's name";
    });
}

TEST_F(HostDialogs, SomeChangeTheirSizeAndComeBackWithIt) {
    const auto sizeOf = [](HWND window) {
        RECT area;
        GetClientRect(window, &area);
        return std::pair(area.right, area.bottom);
    };
    extra = [](HWND dialog, int32_t, uint32_t message, void* data) {
        if (message == kMsgGetPaletteInfo) {
            *static_cast<PaletteInfo*>(data) = {"", kFirstModule, 5, 1};
            return uint8_t(1);
        }
        if (message == kMsgDialogInit) {
            SetWindowLongA(dialog, GWL_STYLE, GetWindowLongA(dialog, GWL_STYLE) | WS_THICKFRAME);
            for (const auto& [word, limit] : {std::pair(12, 450), {16, 400}, {20, 600}, {24, 500}})
                host->SetWindowData(dialog, word, limit);
        }
        if (message == kMsgDialogClose) host->SaveWindowState(dialog, kFirstModule, 5, 0);
        return uint8_t(0);
    };
    Run([&](HWND dialog) {
        SetWindowSize(dialog, 9, 9999);
        EXPECT_EQ(sizeOf(dialog), std::pair(450, 500));
    });
    events.clear();
    Run([&](HWND dialog) { EXPECT_EQ(sizeOf(dialog), std::pair(450, 500)); });
}

TEST_F(HostDialogs, TheKeysBeginInTheFirstFieldOrElseOnOK) {
    Run([](HWND) { EXPECT_EQ(GetDlgCtrlID(GetFocus()), kNumber); });
    extra = [](HWND, int32_t, uint32_t message, void*) { return uint8_t(message == kMsgDialogInit); };
    Run([](HWND dialog) { EXPECT_EQ(GetFocus(), GetDlgItem(dialog, kOKItem)); });
}

TEST_F(HostDialogs, ADimmedItemLeavesTheKeysToAnother) {
    Run([](HWND dialog) {
        int32_t heard = 0;
        extra = [&](HWND, int32_t item, uint32_t message, void*) {
            if (message == kMsgDialogKeyDown) heard = item;
            return uint8_t(0);
        };
        host->DisableDialogItem(dialog, kNumber);
        person::PressKey(VK_MENU);
        EXPECT_EQ(heard, kText);
        extra = nullptr;
    });
}

TEST_F(HostDialogs, ASliderTakesKeys) {
    Run([](HWND dialog) {
        host->FocusDialogItem(dialog, kSlider);
        events.clear();
        for (const auto& [key, value] :
             {std::pair(VK_RIGHT, 0.51), {VK_END, 1.0}, {VK_LEFT, 0.99}, {VK_HOME, 0.0}}) {
            person::PressKey(key);
            EXPECT_DOUBLE_EQ(GetDialogItemValue(dialog, kSlider), value);
        }
        EXPECT_EQ(events.size(), 8u);
        EXPECT_EQ(events[0] + ", " + events[1], "changed 11, hit 11");
    });
}

TEST_F(HostDialogs, AGridScrollsNoFurtherThanItsLastLine) {
    Run([](HWND dialog) {
        host->SetDialogListScroll(dialog, kGrid, 30);
        RECT area;
        GetClientRect(GetDlgItem(dialog, kGrid), &area);
        ShortRect last;
        host->GetDialogListCellRect(dialog, kGrid, 30, &last);
        EXPECT_TRUE(last.bottom <= area.bottom && last.bottom + 16 > area.bottom) << last.bottom;
        host->SetDialogListCount(dialog, kGrid, 3);
        EXPECT_EQ(host->GetDialogListScroll(dialog, kGrid), 1);
    });
}
