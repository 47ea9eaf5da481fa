#include "TOOLPROJ/Gradient/Drawing/ByteMap.h"

#include <gtest/gtest.h>
#include <random>

namespace {

// Shapes that cross each other and the map's edges. A painter for each writes it out at once.
TEST(MapPainterTest, LeavingOutWhatIsCoveredChangesNoPixel) {
    std::mt19937 random(7);
    ByteMap together(60, 40), oneByOne(60, 40);
    for (int round = 0; round < 60; ++round) {
        {
            MapPainter painter(together);
            for (int shape = 0; shape < 9; ++shape) {
                int32_t n[10];
                for (int32_t& number : n) number = int32_t(random() % 90) - 15;
                const auto value = uint8_t(random() % 4);
                MapPainter alone(oneByOne);
                for (MapPainter* each : {&painter, &alone}) {
                    if (shape % 3 == 0) each->FillBox(n[0], n[1], n[2], n[3], value);
                    if (shape % 3 == 1) each->FillEllipse(n[0], n[1], n[2], n[3], value);
                    if (shape % 3 == 2)
                        each->FillPolygon(
                            {{{n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]}, {n[6], n[7]}, {n[8], n[9]}}}, value);
                }
            }
        }
        ASSERT_EQ(together.bytes, oneByOne.bytes) << round;
    }
}

TEST(MapPainterTest, APolygonThatBeginsAboveTheMapIsTheSameInIt) {
    std::mt19937 random(3);
    for (int round = 0; round < 50; ++round) {
        PixelContour polygon(5);
        for (POINT& point : polygon) point = {int32_t(random() % 90) - 15, int32_t(random() % 1000)};
        ByteMap whole(60, 1000), part(60, 40);
        MapPainter(whole).FillPolygon({polygon}, 1);
        {
            MapPainter painter(part);
            painter.SetRasterOrigin(0, -600);
            painter.FillPolygon({polygon}, 1);
        }
        for (int32_t y = 0; y < part.height; ++y)
            ASSERT_TRUE(std::equal(part.Row(y), part.Row(y) + 60, whole.Row(y + 600))) << round << ' ' << y;
    }
}

TEST(MapPainterTest, AnEllipseHasEveryRow) {
    for (int32_t width = 2; width < 40; ++width)
        for (int32_t height = 4; height < 40; height += 3) {
            ByteMap map(100, 100);
            MapPainter(map).FillEllipse(30, 30, 30 + height, 30 + width, 1);
            for (int32_t y = 30; y < 30 + height; ++y)
                ASSERT_GT(std::count(map.Row(y), map.Row(y + 1), 1), 0) << width << ' ' << height;
        }
}

} // namespace
