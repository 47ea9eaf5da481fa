#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>

namespace {
constexpr int32_t kEmboss = 16420;
class Emboss : public FilterTest {};
} // namespace

TEST_F(Emboss, LightsTheEdgesThatFaceTheLight) {
    constexpr size_t kSide = 20;
    Picture square{kGrayMode, kSide, kSide, {Plane(kSide * kSide, 50)}};
    for (size_t row = 5; row < 15; ++row) std::fill_n(&square.planes[0][row * kSide + 5], 10, uint8_t(150));
    const struct {
        const char* angle;
        size_t lit, dark; // edges of the square, as places in the plane
    } cases[] = {
        {"0", 10 * kSide + 14, 10 * kSide + 5},
        {"90", 5 * kSide + 10, 14 * kSide + 10},
        {"180", 10 * kSide + 5, 10 * kSide + 14},
    };
    for (const auto& each : cases) {
        const Plane relief = Filter(kEmboss, square, {{"angle", each.angle}}).planes[0];
        EXPECT_EQ(relief[each.lit], 128 + 100) << each.angle;
        EXPECT_EQ(relief[each.dark], 128 - 100) << each.angle;
        EXPECT_EQ(relief[0], 128);
        EXPECT_EQ(relief[10 * kSide + 10], 128);
    }
}

TEST_F(Emboss, TheDialHoldsTheLight) {
    enum { kAngle = 103, kHeight = 105, kDial = 107 };
    FilterWithDialog(kEmboss, Picture::Noise(kGrayMode, 5, 5), [](HWND dialog) {
        const HWND dial = host->GetDialogItemWindow(dialog, kDial);
        RECT bounds;
        GetClientRect(dial, &bounds);
        const LONG middle = bounds.right / 2, radius = middle - 3;
        // From the right to the top; a height of 32 lies on the rim, and 0 not quite in the middle.
        const auto drag = [&](double from, double to) {
            const auto place = [=](double height) { return LONG((height + 7) / 39 * radius); };
            person::TypeInto(dialog, kAngle, "0");
            person::Drag(dial, {{middle + place(from), middle}, {middle, middle - place(to)}});
            EXPECT_NEAR(host->GetDialogItemValue(dialog, kAngle), 90, 2);
            return host->GetDialogItemValue(dialog, kHeight);
        };
        person::TypeInto(dialog, kHeight, "16");
        EXPECT_EQ(drag(28, 4), 16) << "beside the handle";
        for (const double height : {2, 16, 32}) {
            person::TypeInto(dialog, kHeight, std::to_string(int(height)).c_str());
            EXPECT_NEAR(drag(height, 10), 10, 1) << height;
        }
    });
}
