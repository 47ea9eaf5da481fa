#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <fstream>
#include <gmock/gmock.h>
#include <iterator>

using testing::Each;

namespace {
constexpr int32_t kHueSaturation = 17100;
enum Item {
    kMaster = 100,
    kReds = 101,
    kRedsSwatch = 107,
    kHueSlider = 200,
    kHue = 201,
    kSaturation = 211,
    kLightness = 221,
    kColorize = 300,
    kLoad = 1001,
    kSave = 1002,
};

class HueSaturation : public FilterTest {
protected:
    std::vector<int> Change(std::vector<int> pixel, ImageMode mode, const FilterSettings& settings) {
        Picture picture{mode, 1, 1, {}};
        for (const int part : pixel) picture.planes.push_back({uint8_t(part)});
        picture = Filter(kHueSaturation, picture, settings);
        for (size_t i = 0; i < pixel.size(); ++i) pixel[i] = picture.planes[i][0];
        return pixel;
    }
};

double Value(HWND dialog, int32_t item) {
    return host->GetDialogItemValue(dialog, item);
}
} // namespace

TEST_F(HueSaturation, ChangesColors) {
    struct Case {
        std::vector<int> pixel;
        FilterSettings settings;
        std::vector<int> expected;
    };
    const Case cases[] = {
        {{255, 0, 0}, {{"hue", "120"}}, {0, 254, 0}},
        {{255, 0, 0}, {{"hue", "-120"}}, {0, 0, 254}},
        {{255, 0, 0}, {{"reds-hue", "60"}}, {254, 254, 0}},
        {{255, 0, 0}, {{"yellows-hue", "60"}}, {254, 0, 0}},
        {{255, 127, 0},
         {{"reds-hue", "60"}, {"yellows-hue", "60"}},
         {131, 254, 0}}, // hue 29 moves by 31 and 29
        {{200, 100, 50}, {{"saturation", "-100"}}, {125, 125, 125}},
        {{128, 128, 128}, {{"lightness", "20"}}, {179, 179, 179}},
        {{128, 128, 128}, {{"reds-lightness", "50"}, {"saturation", "90"}}, {128, 128, 128}},
        {{100, 100, 100}, {{"colorize", "yes"}, {"colorize-hue", "-120"}}, {0, 0, 200}},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Change(tested.pixel, kRgbMode, tested.settings), tested.expected)
            << tested.settings[0].first << ' ' << tested.settings[0].second;
    EXPECT_EQ(Change({255, 0, 0, 99}, kCmykMode, {{"hue", "120"}}), std::vector({0, 254, 0, 99}));
}

TEST_F(HueSaturation, ChangesLabColors) {
    EXPECT_EQ(Change({100, 128, 128}, kLabMode, {{"lightness", "20"}, {"hue", "90"}}),
              std::vector({151, 128, 128}));
    EXPECT_EQ(Change({100, 178, 128}, kLabMode, {{"saturation", "-100"}}), std::vector({100, 128, 128}));
    const std::vector<int> turned = Change({100, 178, 128}, kLabMode, {{"hue", "90"}});
    EXPECT_NEAR(turned[1], 128, 1);
    EXPECT_NEAR(turned[2], 178, 1);
}

TEST_F(HueSaturation, ChangesNothingByItself) {
    for (const ImageMode mode : {kRgbMode, kCmykMode, kLabMode}) {
        const Picture picture = Picture::Noise(mode, 10, 140);
        EXPECT_EQ(Filter(kHueSaturation, picture).planes, picture.planes) << mode;
    }
    const Picture hsl = Picture::Noise(kHslMode, 10, 140);
    EXPECT_EQ(Filter(kHueSaturation, hsl, {{"hue", "50"}}).planes, hsl.planes);
}

TEST_F(HueSaturation, TheDialogShowsEachRangeAndTheColorizeColor) {
    FilterWithDialog(kHueSaturation, Picture::Noise(kRgbMode, 9, 9), [](HWND dialog) {
        person::TypeInto(dialog, kHue, "90");
        EXPECT_EQ(Value(dialog, kHueSlider), 0.75);
        person::TypeInto(dialog, kSaturation, "-50");
        person::Click(dialog, kRedsSwatch);
        EXPECT_EQ(Value(dialog, kReds), 1);
        EXPECT_EQ(Value(dialog, kHue), 0);
        person::TypeInto(dialog, kHue, "30");
        EXPECT_EQ(Value(dialog, kHueSlider), 0.75);
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "hue.png").c_str()));
        person::Click(dialog, kColorize);
        EXPECT_FALSE(host->IsDialogItemEnabled(dialog, kMaster));
        EXPECT_EQ(Value(dialog, kSaturation), 100);
        person::TypeInto(dialog, kSaturation, "40");
        person::Click(dialog, kColorize);
        EXPECT_EQ(Value(dialog, kHue), 30);
        person::Click(dialog, kMaster);
        EXPECT_EQ(Value(dialog, kSaturation), -50) << "as it was typed";
    });
    ASSERT_EQ(recorded.size(), 26u);
    EXPECT_EQ(recorded[2].value, 90);
    EXPECT_EQ(recorded[3].value, -127);
    EXPECT_EQ(recorded[5].value, 30);
    EXPECT_EQ(recorded[24].value, 102);
}

TEST_F(HueSaturation, ARecordedHueFromALabPictureEndsAt60) {
    const Picture picture = Picture::Noise(kRgbMode, 9, 9);
    Filter(kHueSaturation, picture, {{"reds-hue", "90"}}); // as far as in Lab images
    played = recorded;
    FilterWithDialog(kHueSaturation, picture, [](HWND dialog) {
        person::Click(dialog, kReds);
        EXPECT_EQ(Value(dialog, kHue), 60);
        EXPECT_TRUE(host->ValidateDialogEntries(dialog));
    });
}

TEST_F(HueSaturation, SettingsAreSavedAndLoaded) {
    const std::string path = testing::TempDir() + "hue.AHU";
    const auto answer = [&] { State<FileChoices>().answers.push_back({{path}}); };
    const Picture picture = Picture::Noise(kLabMode, 4, 4);
    answer();
    FilterWithDialog(kHueSaturation, picture, [](HWND dialog) { person::Click(dialog, kSave); });
    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    ASSERT_EQ(bytes.size(), 52u);
    EXPECT_EQ(bytes[7], 99) << "the saturation of the colorize colour";
    EXPECT_THAT(bytes.substr(10), Each(0));

    bytes[7] = 100;
    bytes[11] = 50; // master hue
    bytes[15] = 50; // that of the yellows
    std::ofstream(path, std::ios::binary) << bytes;
    answer();
    FilterWithDialog(kHueSaturation, picture, [](HWND dialog) { person::Click(dialog, kLoad); });
    EXPECT_EQ(recorded[2].value, 90);
    EXPECT_EQ(recorded[8].value, 45);
    EXPECT_EQ(recorded[24].value, 255);

    bytes[11] = 101;
    std::ofstream(path, std::ios::binary) << bytes;
    answer();
    FilterWithDialog(kHueSaturation, picture, [](HWND dialog) {
        const size_t alerts = ShownAlerts().size();
        person::Click(dialog, kLoad);
        EXPECT_EQ(ShownAlerts().size(), alerts + 1);
        EXPECT_EQ(Value(dialog, kHue), 0);
    });
}
