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
constexpr int32_t kColorEqualization = 16550;
enum Item { kGraph = 100, kSaturate = 102, kDesaturate = 103, kNormalize = 104, kLoad = 1001, kSave = 1002 };

class ColorEqualization : public FilterTest {
protected:
    std::vector<Plane> Change(const std::vector<Plane>& planes, ImageMode mode,
                              const FilterSettings& settings) {
        return Filter(kColorEqualization, {mode, 1, int32_t(planes[0].size()), planes}, settings).planes;
    }
    // The recorded value of a point.
    double Point(size_t number) const { return recorded.at(2 * number + 1).value; }

    static FilterSettings AllAt(const char* value) {
        FilterSettings settings;
        for (int hue = 0; hue < 360; hue += 30)
            settings.emplace_back("saturation-at-" + std::to_string(hue), value);
        return settings;
    }
    const std::vector<Plane> colors = {{255, 10, 77, 200}, {0, 20, 77, 100}, {0, 30, 77, 100}};
};
} // namespace

TEST_F(ColorEqualization, ChangesTheSaturationByTheHue) {
    EXPECT_EQ(Change(colors, kRgbMode, {}), colors);
    EXPECT_EQ(Change(colors, kRgbMode, AllAt("-100")), std::vector<Plane>(3, {127, 20, 77, 150}));
    const std::vector<Plane> full = Change(colors, kRgbMode, AllAt("100"));
    EXPECT_EQ(full[0], Plane({254, 0, 77, 255}));
    EXPECT_EQ(full[2], Plane({0, 40, 77, 45}));

    // Greens alone: from saturation 85 to 209 of 255.
    const std::vector<Plane> green =
        Change({{100, 200}, {200, 100}, {100, 100}}, kRgbMode, {{"saturation-at-120", "50"}});
    EXPECT_LT(green[0][0], 70);
    EXPECT_GT(green[1][0], 230);
    EXPECT_EQ(green[0][1], 200);
    EXPECT_EQ(green[1][1], 100);

    std::vector<Plane> cmyk = colors;
    cmyk.push_back({1, 2, 3, 4});
    EXPECT_EQ(Change(cmyk, kCmykMode, AllAt("-100"))[3], Plane({1, 2, 3, 4}));
}

TEST_F(ColorEqualization, LabGreysBlackAndWhiteHaveNoHue) {
    const std::vector<Plane> lab = {{0, 255, 100, 100}, {150, 150, 128, 168}, {128, 128, 128, 128}};
    const std::vector<Plane> changed = Change(lab, kLabMode, AllAt("10"));
    EXPECT_EQ(changed[0], lab[0]);
    EXPECT_EQ(changed[1][0], 150);
    EXPECT_EQ(changed[1][1], 150);
    EXPECT_EQ(changed[1][2], 128);
    EXPECT_GT(changed[1][3], 168);
}

TEST_F(ColorEqualization, PointsAreDraggedAndMovedTogether) {
    FilterWithDialog(kColorEqualization, Picture::Noise(kRgbMode, 5, 5), [](HWND dialog) {
        const HWND graph = GetDlgItem(dialog, kGraph);
        RECT area;
        GetClientRect(graph, &area);
        const auto at = [&](int hue) { return POINT{1 + (area.right - 2) * hue / 360 + 1, area.bottom / 2}; };
        const auto drag = [&](int hue, LONG to) {
            const POINT start = at(hue);
            EXPECT_TRUE(person::Drag(graph, {start, {start.x, to}}));
        };
        person::Click(dialog, kSaturate);
        person::Click(dialog, kSaturate);
        drag(13, -50);              // the first
        drag(17, area.bottom + 50); // the second
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "equalization.png").c_str()));
    });
    EXPECT_EQ(Point(0), 100);
    EXPECT_EQ(Point(12), 100);
    EXPECT_EQ(Point(1), -100);
    EXPECT_EQ(Point(2), 10);
}

TEST_F(ColorEqualization, SettingsAreSavedAndLoaded) {
    const std::string path = testing::TempDir() + "colors.EQU";
    const auto answer = [&] { State<FileChoices>().answers.push_back({{path}}); };
    const Picture picture = Picture::Noise(kRgbMode, 4, 4);
    answer();
    FilterWithDialog(kColorEqualization, picture, [](HWND dialog) { person::Click(dialog, kSave); });
    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    ASSERT_EQ(bytes.size(), 54u);
    EXPECT_EQ(bytes.substr(0, 10), std::string("\0\1\0\0\0\0\0\x1e\0\0", 10));
    EXPECT_EQ(bytes.substr(50), std::string("\1\x68\0\0", 4));

    bytes[5] = 50; // of the first point alone, which is the last one too
    bytes[9] = 77;
    std::ofstream(path, std::ios::binary) << bytes;
    answer();
    const Picture changed =
        FilterWithDialog(kColorEqualization, picture, [](HWND dialog) { person::Click(dialog, kLoad); });
    EXPECT_EQ(Point(1), 77);
    EXPECT_EQ(Point(12), 50);
    played = recorded;
    EXPECT_EQ(Filter(kColorEqualization, picture).planes, changed.planes);
    played = {};

    for (const auto& [place, value] : {std::pair(1, 2), std::pair(51, 105), std::pair(9, 101)}) {
        std::string damaged = bytes;
        damaged[size_t(place)] = char(value);
        std::ofstream(path, std::ios::binary) << damaged;
        answer();
        FilterWithDialog(kColorEqualization, picture, [](HWND dialog) {
            const size_t alerts = ShownAlerts().size();
            person::Click(dialog, kLoad);
            EXPECT_EQ(ShownAlerts().size(), alerts + 1);
        });
        EXPECT_EQ(Point(1), 0) << place;
    }
}
