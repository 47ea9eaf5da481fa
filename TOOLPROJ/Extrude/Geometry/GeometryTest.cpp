#include "TOOLPROJ/Extrude/Geometry/Outlines.h"
#include "TOOLPROJ/Extrude/Geometry/ViewTransforms.h"
#include "TOOLPROJ/Extrude/Shading/Shading.h"

#include <gtest/gtest.h>

namespace extrude {
namespace {
TEST(Matrices, AnglesComeBack) {
    for (const Vec3 angles : {Vec3{12, 13, 2}, Vec3{-170, 80, 95}, Vec3{30, 90, 0}}) {
        const Vec3 found = MatrixToEuler(EulerDegreesToMatrix(angles));
        const Vec3 apart = Vec3{Degrees(found.x), Degrees(found.y), Degrees(found.z)} - angles;
        EXPECT_LT(Dot3(apart, apart), 1e-12) << angles.x;
    }
}

TEST(Matrices, ZIsTurnedOntoAnyDirection) {
    for (const Vec3 direction : {Vec3{3, -4, 12}, Vec3{0, 0, 5}, Vec3{0, 0, -5}}) {
        const Vec3 apart = TransformPoint3D({0, 0, 1}, AlignZMatrix(direction)) - UnitVector(direction);
        EXPECT_LT(Dot3(apart, apart), 1e-20) << direction.z;
    }
}

TEST(ViewTransforms, NoPartOfALargeSolidIsBehindTheEye) {
    CViewTransforms view;
    view.size = {6000, 400, 120};
    view.orientation = RotationMatrixDegrees({0, 90, 0});
    ResetView(view);
    for (const double end : {-1, 1}) EXPECT_GT(view.ProjectPoint({end, 1, 0}).y, 0) << end;
}

TEST(Outlines, AreClosedAndClockwise) {
    constexpr Fixed u = 10 * kFixedOne;
    const struct {
        Contour points;
        size_t closed;
    } cases[] = {{{{0, 0}, {u, u}}, 5},
                 {{{0, 0}, {u, u}, {u, u}}, 9},
                 {{{0, 0}, {u, 0}, {u, u}}, 7},
                 {{{0, 0}, {u, 0}, {u, u}, {0, 0}}, 4}};
    for (auto [points, closed] : cases) {
        ASSERT_EQ(CloseContour(points), kNoError);
        EXPECT_EQ(points.size(), closed);
        EXPECT_EQ(points.back().v, points.front().v);
        EXPECT_TRUE(closed != 4 || points[1].h == u);
    }
}

TEST(Outlines, OnlyHolesRunTheOtherWay) {
    const auto square = [](Fixed from, Fixed to) {
        return Contour{{from, from}, {to, from}, {to, to}, {from, to}, {from, from}};
    };
    Contours contours{square(20, 80), square(0, 100), square(40, 60), square(200, 300)};
    ASSERT_EQ(CloseContours(contours), kNoError);
    for (size_t i = 0; i < contours.size(); ++i) EXPECT_EQ(IsTurnPositive(contours[i]), i != 0) << i;
}

TEST(Colors, NoChannelRunsOverIntoAnother) {
    for (int level = 0; level <= 255; ++level) {
        PackedColor packed;
        Pack({false, {level / 255.0, 1, 0, 0}}, packed);
        Pack({true, {level / 255.0, 1, 0, 1 - level / 255.0}}, packed);
        const Color inks = Unpack(packed);
        ASSERT_TRUE(inks.isCMYK);
        ASSERT_EQ(LevelOf(inks.channels[0]), std::min(level, 254));
        ASSERT_EQ(LevelOf(inks.channels[2]), 0);
        ASSERT_EQ(LevelOf(inks.channels[3]), std::min(255 - level, 254));
        ASSERT_EQ(LevelOf(GetChannel(packed.numbers[0], 1)), level);
    }
}

TEST(Shading, InksLookLikeTheSameLights) {
    constexpr Color kInks[] = {{true, {0, 0, 0, 0}}, {true, {0.8, 0.2, 0, 0}}, {true, {0, 0, 0, 0.6}}};
    LightSource light{{}, {0, 0, 7}, {}};
    for (const Color& inks : kInks)
        for (const double facing : {1.0, 0.5, -1.0}) {
            LightingParameters process, lights;
            Pack(inks, process.color);
            Pack(LightsOf(inks), lights.color);
            const Color found = ShadePolygon(process, light, {0, 0, facing});
            ASSERT_TRUE(found.isCMYK);
            for (size_t i = 0; i < 3; ++i)
                EXPECT_NEAR(LightsOf(found).channels[i],
                            ShadePolygon(lights, light, {0, 0, facing}).channels[i], 0.01);
        }
}

TEST(Shading, WhiteInWhiteLight) {
    for (const auto& [facing, level] : {std::pair{1.0, 255}, {0.5, 190}, {-1.0, 114}})
        EXPECT_EQ(LevelOf(ShadePolygon({}, {{}, {0, 0, 7}, {}}, {0, 0, facing}).channels[1]), level)
            << facing;
}
} // namespace
} // namespace extrude
