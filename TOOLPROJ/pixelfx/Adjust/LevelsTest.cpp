#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <fstream>
#include <iterator>

namespace {
constexpr int32_t kLevels = 17000;
enum Item {
    kInputBlack = 300,
    kGamma = 301,
    kInputWhite = 302,
    kInputBar = 303,
    kOutputBlack = 310,
    kOutputWhite = 311,
    kOutputBar = 312,
    kChannelName = 317,
    kChannels = 330,
    kLoad = 1001,
    kSave = 1002,
    kAuto = 1003,
};

class Levels : public FilterTest {
protected:
    const std::string path = testing::TempDir() + "levels.ALV";
    void AnswerFile() { State<FileChoices>().answers.push_back({{path}}); }
    std::string ReadBytes() const {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void WriteBytes(const std::string& bytes) const {
        std::ofstream(path, std::ios::binary).write(bytes.data(), std::streamsize(bytes.size()));
    }
};

double Value(HWND dialog, int32_t item) {
    return host->GetDialogItemValue(dialog, item);
}
} // namespace

TEST_F(Levels, SpreadsTheInputOverTheOutput) {
    Picture all{kGrayMode, 1, 256, {Plane(256)}};
    for (size_t i = 0; i < 256; ++i) all.planes[0][i] = uint8_t(i);
    EXPECT_EQ(Filter(kLevels, all).planes, all.planes);

    const Picture some{kGrayMode, 1, 6, {{0, 64, 100, 101, 200, 255}}};
    struct Case {
        FilterSettings settings;
        Plane expected;
    };
    const Case cases[] = {
        {{{"black", "100"}, {"white", "100"}}, {0, 0, 0, 255, 255, 255}},
        {{{"output-black", "255"}, {"output-white", "0"}}, {255, 191, 155, 154, 55, 0}},
        {{{"gamma", "2"}}, {0, 127, 159, 160, 225, 255}},
        {{{"black", "100"}, {"white", "200"}, {"output-black", "10"}, {"output-white", "210"}},
         {10, 10, 10, 12, 210, 210}},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Filter(kLevels, some, tested.settings).planes[0], tested.expected)
            << tested.settings[0].first;
}

TEST_F(Levels, TheCompositeActsAfterEachColor) {
    const FilterSettings settings = {
        {"output-white", "0"}, {"output-black", "255"}, {"output-white-1", "100"}};
    const std::vector<Plane> white = {{255}, {255}, {255}};
    EXPECT_EQ(Filter(kLevels, {kRgbMode, 1, 1, white}, settings).planes,
              (std::vector<Plane>{{155}, {0}, {0}}));
    EXPECT_EQ(Filter(kLevels, {kLabMode, 1, 1, white}, settings).planes,
              (std::vector<Plane>{{0}, {100}, {255}}));
}

TEST_F(Levels, RecordedValuesGoByTheirPlace) {
    const Picture gray{kGrayMode, 1, 1, {{255}}};
    Filter(kLevels, gray, {{"gamma-4", "3"}, {"output-white", "77"}, {"white-26", "99"}});
    ASSERT_EQ(recorded.size(), 136u);
    played = recorded;
    played[3].type = FourCC("doub"); // of no use for the white level
    played[0].value = 1000;
    EXPECT_EQ(Filter(kLevels, gray).planes[0], Plane({77}));
    EXPECT_EQ(recorded[1 + 4 * 5].value, 3);
    EXPECT_EQ(recorded[1 + 26 * 5 + 2].value, 99);
    EXPECT_EQ(recorded[0].value, 26);
}

TEST_F(Levels, TheDialogEditsOneChannelAfterTheOther) {
    const Picture picture = Picture::Noise(kRgbMode, 40, 40);
    FilterWithDialog(kLevels, picture, [](HWND dialog) {
        char text[20];
        host->GetMenuItemText(host->GetMenuItem(host->GetDialogItemMenu(dialog, kChannels), 1), text, 20);
        EXPECT_STREQ(text, "RGB");
        person::TypeInto(dialog, kInputBlack, "10");
        person::ChooseRow(dialog, kChannels, 1);
        EXPECT_EQ(Value(dialog, kInputBlack), 0);
        person::TypeInto(dialog, kOutputWhite, "99");
        person::PressKey('3', person::kControl);
        EXPECT_EQ(Value(dialog, kChannels), 4);
        person::PressKey('7', person::kControl); // there is none
        EXPECT_EQ(Value(dialog, kChannels), 4);
        person::TypeInto(dialog, kGamma, "1.5");
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "levels.png").c_str()));
    });
    EXPECT_EQ(recorded[2].value, 10);
    EXPECT_EQ(recorded[1 + 1 * 5 + 4].value, 99);
    EXPECT_EQ(recorded[1 + 3 * 5].value, 1.5);
    Filter(kLevels, picture);
    EXPECT_EQ(recorded[2].value, 10) << "without the dialog the last settings count again";
}

TEST_F(Levels, OffersTheChannelsThatAreEdited) {
    const Picture rgb{kRgbMode, 1, 4, {{0, 50, 100, 200}, {0, 10, 20, 40}, {0, 100, 200, 250}}};
    const auto entries = [](HWND dialog) {
        std::vector<std::string> names;
        const MenuRef menu = host->GetDialogItemMenu(dialog, kChannels);
        for (int32_t i = 1; i <= host->CountMenuItems(menu); ++i) {
            char text[20];
            host->GetMenuItemText(host->GetMenuItem(menu, i), text, sizeof text);
            names.emplace_back(text);
        }
        return names;
    };
    editedChannels = {0, 2};
    Picture changed = FilterWithDialog(kLevels, rgb, [&](HWND dialog) {
        EXPECT_EQ(entries(dialog), (std::vector<std::string>{"RB", "Red", "Blue"}));
        person::PressKey('3', person::kControl); // there is none
        EXPECT_EQ(Value(dialog, kChannels), 1);
        person::TypeInto(dialog, kOutputWhite, "0");
        person::PressKey('2', person::kControl);
        person::Click(dialog, kAuto);
        EXPECT_EQ(Value(dialog, kInputWhite), 250) << "the blue's histogram";
        person::TypeInto(dialog, kInputWhite, "200");
        person::TypeInto(dialog, kGamma, "1");
    });
    EXPECT_EQ(changed.planes, (std::vector<Plane>{rgb.planes[0], rgb.planes[1], {0, 127, 255, 255}}));

    Picture withKept = rgb;
    withKept.planes.push_back({0, 100, 200, 255});
    withKept.keptSelections = 1;
    editedChannels = {0, 1, 2, 3};
    changed = FilterWithDialog(kLevels, withKept, [&](HWND dialog) {
        EXPECT_EQ(entries(dialog), (std::vector<std::string>{"RGB", "Red", "Green", "Blue", "Kept"}));
        person::TypeInto(dialog, kOutputWhite, "0");
        person::PressKey('4', person::kControl);
        person::TypeInto(dialog, kInputWhite, "200");
    });
    EXPECT_EQ(changed.planes[0], Plane(4)) << "the composite";
    EXPECT_EQ(changed.planes[3], Plane({0, 127, 255, 255})) << "goes through its own entry alone";

    editedChannels = {2};
    changed = FilterWithDialog(kLevels, rgb, [&](HWND dialog) {
        char text[20];
        host->GetDialogItemText(dialog, kChannelName, text, sizeof text);
        EXPECT_STREQ(text, "Blue");
        EXPECT_FALSE(IsWindowVisible(host->GetDialogItemWindow(dialog, kChannels)));
        person::TypeInto(dialog, kOutputWhite, "0");
    });
    EXPECT_EQ(changed.planes, (std::vector<Plane>{rgb.planes[0], rgb.planes[1], {0, 0, 0, 0}}));
}

TEST_F(Levels, EachChannelHasLimitsOfItsOwn) {
    FilterWithDialog(kLevels, Picture::Noise(kRgbMode, 9, 9), [&](HWND dialog) {
        person::TypeInto(dialog, kInputWhite, "50");
        person::ChooseRow(dialog, kChannels, 1);
        person::TypeInto(dialog, kInputBlack, "100");
        person::ChooseRow(dialog, kChannels, 0);
        EXPECT_TRUE(host->ValidateDialogEntries(dialog));
        person::TypeInto(dialog, kInputBlack, "49");
        EXPECT_FALSE(host->ValidateDialogEntries(dialog)) << "too near to white";
        person::PressKey('1', person::kControl);
        EXPECT_EQ(host->GetDialogItemValue(dialog, kChannels), 1) << "it isn't left before all is valid";
        person::ChooseRow(dialog, kChannels, 1);
        EXPECT_EQ(host->GetDialogItemValue(dialog, kChannels), 1);
        AnswerFile();
        person::Click(dialog, kSave);
        EXPECT_EQ(State<FileChoices>().answers.size(), 1u) << "no file is asked for before all is valid";
        State<FileChoices>().answers.clear();
        person::TypeInto(dialog, kInputBlack, "48");
        person::TypeInto(dialog, kGamma, "0.05");
        EXPECT_FALSE(host->ValidateDialogEntries(dialog));
        person::TypeInto(dialog, kGamma, "0.1");
    });
    EXPECT_EQ(recorded[1 + 1 * 5 + 1].value, 100);
}

TEST_F(Levels, MarkersAreDraggedAndKeepApart) {
    const Picture gray{kGrayMode, 1, 4, {{10, 20, 200, 200}}};
    FilterWithDialog(kLevels, gray, [](HWND dialog) {
        const HWND input = GetDlgItem(dialog, kInputBar), output = GetDlgItem(dialog, kOutputBar);
        RECT bar;
        GetClientRect(input, &bar);
        const auto at = [&](int level) { return POINT{2 + (bar.right - 4) * level / 255 + 1, 5}; };
        person::Drag(input, {at(255), at(200)});
        EXPECT_NEAR(Value(dialog, kInputWhite), 200, 1);
        person::Drag(input, {at(0), at(250)});
        EXPECT_EQ(Value(dialog, kInputBlack), Value(dialog, kInputWhite) - 2);
        person::Drag(output, {at(0), at(50)});
        EXPECT_NEAR(Value(dialog, kOutputBlack), 50, 1);
        person::Click(dialog, kAuto);
        EXPECT_EQ(Value(dialog, kInputBlack), 10);
        EXPECT_EQ(Value(dialog, kInputWhite), 200);
        EXPECT_EQ(Value(dialog, kOutputBlack), 0);
        EXPECT_NEAR(Value(dialog, kGamma), 4.11, 0.005); // the median lies at 21
        person::Drag(input, {at(20), at(0)});
        EXPECT_EQ(Value(dialog, kGamma), 9.99);
        person::Click(dialog, kAuto);
        person::Drag(input, {at(20), at(255)});
        EXPECT_EQ(Value(dialog, kGamma), 0.01);
        EXPECT_TRUE(host->ValidateDialogEntries(dialog)) << "a marker goes further than typing";
    });
}

TEST_F(Levels, SettingsAreSavedAndLoaded) {
    const Picture gray = Picture::Noise(kGrayMode, 4, 4);
    AnswerFile();
    FilterWithDialog(kLevels, gray, [](HWND dialog) { person::Click(dialog, kSave); });
    std::string bytes = ReadBytes();
    ASSERT_EQ(bytes.size(), 292u);
    const std::string record("\0\0\0\xff\0\0\0\xff\0\x64", 10);
    EXPECT_EQ(bytes.substr(0, 2), std::string("\0\2", 2));
    for (size_t i = 0; i < 29; ++i) EXPECT_EQ(bytes.substr(2 + 10 * i, 10), record) << i;

    bytes[3] = 30; // black
    for (const int gamma : {123, 1}) {
        bytes[11] = char(gamma);
        WriteBytes(bytes);
        AnswerFile();
        FilterWithDialog(kLevels, gray, [&](HWND dialog) {
            person::Click(dialog, kLoad);
            EXPECT_EQ(Value(dialog, kInputBlack), 30);
            EXPECT_EQ(Value(dialog, kGamma), gamma / 100.0);
        });
    }

    for (const size_t size : {size_t(291), size_t(0), bytes.size()}) {
        std::string damaged = bytes.substr(0, size);
        if (size == bytes.size()) damaged[3] = char(254);
        WriteBytes(damaged);
        AnswerFile();
        FilterWithDialog(kLevels, gray, [](HWND dialog) {
            const size_t alerts = ShownAlerts().size();
            person::Click(dialog, kLoad);
            EXPECT_EQ(ShownAlerts().size(), alerts + 1);
            EXPECT_EQ(Value(dialog, kInputBlack), 0);
        });
    }
}
