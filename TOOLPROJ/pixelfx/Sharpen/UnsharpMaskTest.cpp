#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>

namespace {
constexpr int32_t kGaussianBlur = 16020, kUnsharpMask = 16330;
class UnsharpMask : public FilterTest {};
} // namespace

TEST_F(UnsharpMask, PushesWhatIsBrighterThanItsBlur) {
    const Picture noise = Picture::Noise(kRgbMode, 30, 40);
    const Picture blurred = Filter(kGaussianBlur, noise, {{"radius", "2"}});
    struct Case {
        const char *amount, *threshold;
        int thirtySeconds, level;
    };
    for (const Case& tested : {Case{"100", "0", 32, 0}, {"500", "30", 160, 30}, {"1", "0", 0, 0}}) {
        const Picture sharp =
            Filter(kUnsharpMask, noise,
                   {{"radius", "2"}, {"amount", tested.amount}, {"threshold", tested.threshold}});
        for (size_t plane = 0; plane < 3; ++plane)
            for (size_t i = 0; i < noise.planes[plane].size(); ++i) {
                const int pixel = noise.planes[plane][i], difference = pixel - blurred.planes[plane][i];
                const int pushed = std::min(255, pixel + difference * tested.thirtySeconds / 32);
                ASSERT_EQ(sharp.planes[plane][i], difference > tested.level ? pushed : pixel);
            }
    }
}

TEST_F(UnsharpMask, SlidersReachTheEndsOfTheirValues) {
    const Picture gray{kGrayMode, 1, 1, {{100}}};
    FilterWithDialog(kUnsharpMask, gray, [](HWND dialog) {
        for (const int slider : {100, 102, 104})
            EXPECT_TRUE(person::Drag(GetDlgItem(dialog, slider), {{50, 5}, {1000, 5}}));
    });
    ASSERT_EQ(recorded.size(), 3u);
    EXPECT_EQ(recorded[0].value, 2500);
    EXPECT_EQ(recorded[1].value, 500);
    EXPECT_EQ(recorded[2].value, 255);
}
