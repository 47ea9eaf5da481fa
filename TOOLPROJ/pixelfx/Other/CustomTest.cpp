#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>
#include <fstream>

namespace {
constexpr int32_t kCustom = 16500;
enum { kFirstCell = 105, kMiddle = 117, kScale = 130, kOffset = 131, kLoad = 1001, kSave = 1002 };
class Custom : public FilterTest {};
} // namespace

TEST_F(Custom, SumsUpTheWeighedNeighbours) {
    const Picture noise = Picture::Noise(kGrayMode, 12, 17);
    const Picture result =
        Filter(kCustom, noise, {{"cell-1", "3"}, {"cell-25", "-2"}, {"scale", "7"}, {"offset", "100"}});
    const auto at = [&](int row, int column) {
        return int(noise.planes[0][size_t(std::clamp(row, 0, 11) * 17 + std::clamp(column, 0, 16))]);
    };
    for (int row = 0; row < 12; ++row)
        for (int column = 0; column < 17; ++column) {
            const int sides =
                at(row - 1, column) + at(row + 1, column) + at(row, column - 1) + at(row, column + 1);
            const int sum =
                at(row, column) - 5 * sides + 3 * at(row - 2, column - 2) - 2 * at(row + 2, column + 2);
            ASSERT_EQ(result.planes[0][size_t(row * 17 + column)], std::clamp(100 + sum / 7, 0, 255));
        }
    EXPECT_EQ(Filter(kCustom, noise, {{"scale", "0"}}).planes, noise.planes);
}

TEST_F(Custom, AnEmptyFieldIsNoValue) {
    FilterWithDialog(kCustom, {kGrayMode, 1, 1, {{100}}}, [](HWND dialog) {
        for (const int field : {kScale, kOffset, kMiddle}) EXPECT_TRUE(person::TypeInto(dialog, field, ""));
    });
    constexpr size_t kFirstEntered = 27;
    ASSERT_EQ(recorded.size(), 52u);
    EXPECT_EQ(recorded[0].value, 1);
    EXPECT_EQ(recorded[1].value, 0);
    EXPECT_EQ(recorded[2 + kMiddle - kFirstCell].value, 0);
    EXPECT_EQ(recorded[kFirstEntered + kMiddle - kFirstCell].value, 0);
    EXPECT_EQ(recorded[kFirstEntered + kMiddle - kFirstCell + 1].value, 1);
}

TEST_F(Custom, KernelsAreSavedAndLoaded) {
    const std::string path = testing::TempDir() + "kernel.ACF";
    const Picture gray{kGrayMode, 1, 1, {{100}}};
    State<FileChoices>().answers.push_back({{path}});
    FilterWithDialog(kCustom, gray, [](HWND dialog) {
        EXPECT_TRUE(person::TypeInto(dialog, kMiddle, "-300"));
        EXPECT_TRUE(person::TypeInto(dialog, kOffset, ""));
        EXPECT_TRUE(person::Click(dialog, kSave));
    });
    std::string bytes;
    {
        std::ifstream file(path, std::ios::binary);
        bytes.assign(std::istreambuf_iterator<char>(file), {});
    }
    ASSERT_EQ(bytes.size(), 54u);
    EXPECT_EQ(bytes.substr(24, 2), "\xfe\xd4");
    EXPECT_EQ(bytes.substr(50), std::string("\0\1\0\0", 4));

    const auto load = [&](const std::string& contents) {
        std::ofstream(path, std::ios::binary) << contents;
        State<FileChoices>().answers.push_back({{path}});
        FilterWithDialog(kCustom, gray, [](HWND dialog) {
            EXPECT_TRUE(person::TypeInto(dialog, kMiddle, "7"));
            EXPECT_TRUE(person::Click(dialog, kLoad));
        });
        return recorded[2 + kMiddle - kFirstCell].value;
    };
    EXPECT_EQ(load(bytes), -300);
    bytes[51] = 0; // a scale of 0
    EXPECT_EQ(load(bytes), 7);
}
