#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
constexpr int32_t kSolarize = 16400;
class Solarize : public FilterTest {};
} // namespace

TEST_F(Solarize, TurnsTheUpperHalfOver) {
    const Picture levels{kGrayMode, 1, 6, {{0, 127, 128, 200, 254, 255}}};
    EXPECT_EQ(Filter(kSolarize, levels).planes[0], Plane({0, 127, 127, 55, 1, 0}));
}

TEST_F(Solarize, TransparentPixelsStayWhite) {
    Picture picture{kRgbMode, 1, 2, {{255, 255}, {255, 10}, {255, 200}, {0, 255}}};
    const Picture changed = Filter(kSolarize, picture);
    EXPECT_EQ(changed.planes, (std::vector<Plane>{{255, 0}, {255, 10}, {255, 55}, {0, 255}}));
}
