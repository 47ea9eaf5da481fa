#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"

#include <cmath>
#include <functional>
#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace {
class Mathematics : public testing::Test {
protected:
    Mathematics() { BuildTables(); }

    static Fixed F(double value) { return ConvertDoubleToFixed(value); }
    static ZVFixedPoint P(double h, double v) { return {F(v), F(h)}; }
    static void ExpectNear(ZVFixedPoint point, double h, double v, double tolerance = 0.001) {
        EXPECT_NEAR(point.h / 65536.0, h, tolerance);
        EXPECT_NEAR(point.v / 65536.0, v, tolerance);
    }
};
constexpr double kPi = 3.14159265358979;
} // namespace

TEST_F(Mathematics, FixedNumbersRoundAndNeverOverflow) {
    EXPECT_EQ(host->MultiplyFixed(F(1.5), F(-2.25)), F(-3.375));
    EXPECT_EQ(host->MultiplyFixed(F(30000), F(30000)), INT32_MAX);
    EXPECT_EQ(host->MultiplyFixed(INT32_MIN, INT32_MAX), INT32_MIN);
    EXPECT_EQ(DivideFixed(F(1), F(3)), 0x5555);
    EXPECT_EQ(DivideFixed(F(-2), F(3)), -0xAAAB);
    EXPECT_EQ(DivideFixed(INT32_MIN, -1), INT32_MAX);
    EXPECT_EQ(DivideFixed(5, 0), INT32_MAX);
    EXPECT_EQ(DivideFixed(-5, 0), INT32_MIN);
    EXPECT_EQ(DivideFixed(0, 0), 0);
    EXPECT_EQ(RoundFixed(F(2.5)), 3);
    EXPECT_EQ(RoundFixed(F(-2.5)), -2);
    EXPECT_EQ(RoundFixed(INT32_MAX), INT16_MAX);
    EXPECT_EQ(IntToFixed(40000), INT32_MAX);
    EXPECT_EQ(ConvertDoubleToFixed(1e300), INT32_MAX);
    EXPECT_EQ(ConvertDoubleToFixed(NAN), 0);
}

TEST_F(Mathematics, RatiosAreTheSimplestThatGiveTheValueBack) {
    const struct {
        double value;
        int numerator, denominator;
    } cases[] = {{1, 1, 1},      {0.5, 1, 2}, {1 / 3.0, 1, 3},     {-1.25, -5, 4},
                 {1.15, 23, 20}, {0, 0, 1},   {32767.5, 32767, 1}, {1 / 65536.0, 1, 32767}};
    for (const auto& expected : cases) {
        int16_t numerator, denominator;
        host->ConvertFixedToRatio(F(expected.value), &numerator, &denominator);
        EXPECT_EQ(numerator, expected.numerator) << expected.value;
        EXPECT_EQ(denominator, expected.denominator) << expected.value;
    }
    for (int32_t value = 1; value < 4 << 16; value += 97) {
        int16_t numerator, denominator;
        host->ConvertFixedToRatio(value, &numerator, &denominator);
        EXPECT_NEAR(host->MakeFixedRatio(numerator, denominator), value, 2);
    }
}

TEST_F(Mathematics, AnglesRunCounterclockwiseFromTheRight) {
    const ZVFixedPoint centre = P(100, 100);
    for (const int degrees : {0, 45, 90, 135, 180, 270, 315}) {
        const Fixed angle = F(degrees * kPi / 180);
        const ZVFixedPoint point =
            P(100 + 10 * std::cos(degrees * kPi / 180), 100 - 10 * std::sin(degrees * kPi / 180));
        EXPECT_NEAR(host->ComputePointsAngle(&centre, &point), angle, 8);
        EXPECT_NEAR(host->ComputeFixedDistance(&centre, &point), F(10), 2);

        ZVFixedPoint turned = P(110, 100);
        Matrix matrix;
        host->SetIdentityMatrix(&matrix);
        host->MakeRotationMatrix(&matrix, angle, &centre);
        TransformPoint(&turned, &matrix);
        ExpectNear(turned, point.h / 65536.0, point.v / 65536.0, 0.005);
    }
}

TEST_F(Mathematics, MatricesApplyWhatIsAddedLast) {
    Matrix matrix, scale;
    host->SetIdentityMatrix(&matrix);
    host->SetIdentityMatrix(&scale);
    const ZVFixedPoint origin{};
    host->ScaleMatrixAbout(&origin, F(2), F(4), &scale);
    host->TranslateMatrix(F(10), F(20), &matrix);
    host->ConcatMatrix(&matrix, &scale); // scales first, then moves

    ZVFixedPoint point = P(1, 1);
    TransformPoint(&point, &matrix);
    ExpectNear(point, 12, 24);
    host->InverseTransformPoint(&point, &matrix);
    ExpectNear(point, 1, 1);

    // Entries may be written directly; the next operation makes the inverse good again.
    host->SetIdentityMatrix(&scale);
    scale.m[1] = F(1);
    host->ConcatMatrix(&scale, &matrix);
    point = P(3, 5);
    TransformPoint(&point, &scale);
    ExpectNear(point, 16, 56);
    host->InvertMatrix(&scale);
    TransformPoint(&point, &scale);
    ExpectNear(point, 3, 5);

    FixedRect rect{F(0), F(0), F(10), F(20)};
    host->SetIdentityMatrix(&matrix);
    host->ScaleMatrixAbout(&origin, F(-1), F(1), &matrix);
    host->TransformFixedRect(&rect, &matrix);
    EXPECT_EQ(rect.left, F(-20));
    EXPECT_EQ(rect.right, 0);

    host->ScaleMatrixAbout(&origin, 0, F(1), &matrix); // flat: nothing leads back, and nothing breaks
    point = P(3, 5);
    host->InverseTransformPoint(&point, &matrix);
    ExpectNear(point, 0, 0);
}

TEST_F(Mathematics, RectanglesStayWithinTheirNumbers) {
    FixedRect rect{F(0), F(0), F(32000), F(32000)};
    OffsetFixedRect(&rect, F(1000), F(-10));
    EXPECT_EQ(rect.right, INT32_MAX);
    EXPECT_EQ(rect.top, F(-10));

    FixedRect inner{F(0), F(0), F(10), F(21)};
    const FixedRect outer{F(100), F(100), F(200), F(200)};
    host->CenterRect(&inner, &outer);
    EXPECT_EQ(inner.left, F(139.5));
    EXPECT_EQ(inner.bottom, F(155));

    ShortRect whole;
    const FixedRect odd{F(-0.5), F(0.5), F(1.49), F(40000)};
    FixedRectToRect(&odd, &whole);
    EXPECT_EQ(whole.top, 0);
    EXPECT_EQ(whole.left, 1);
    EXPECT_EQ(whole.bottom, 1);
    EXPECT_EQ(whole.right, INT16_MAX);
    uint16_t fractions[4];
    host->SplitFixedRect(&odd, &whole, fractions);
    EXPECT_EQ(whole.top, -1);
    EXPECT_EQ(fractions[0], 0x8000);
}

TEST_F(Mathematics, WalksAlongPolylinesFromEitherEnd) {
    const ZVFixedPoint corner[] = {P(0, 0), P(100, 0), P(100, 0), P(100, 50)};
    PolylineSearch search{};
    ZVFixedPoint point;
    const struct {
        double distance;
        int segment;
        double h, v;
    } steps[] = {{-10, 0, -10, 0}, {30, 0, 30, 0}, {120, 2, 100, 20}, {170, 2, 100, 70}, {30, 0, 30, 0}};
    for (const auto& step : steps) {
        EXPECT_EQ(host->PolylinePointAtDistance(corner, 4, F(step.distance), &point, &search), step.segment);
        ExpectNear(point, step.h, step.v);
    }
    search = {};
    EXPECT_EQ(host->PolylinePointAtDistanceFromEnd(corner, 4, F(20), &point, &search), 3);
    ExpectNear(point, 100, 30);
    EXPECT_EQ(host->PolylinePointAtDistanceFromEnd(corner, 4, F(60), &point, &search), 1);
    ExpectNear(point, 90, 0);

    const ZVFixedPoint beside = P(110, 40);
    Fixed distance, length;
    EXPECT_EQ(host->NearestPointOnPolyline(corner, 4, &beside, &point, &distance, &length), 2);
    ExpectNear(point, 100, 40);
    EXPECT_EQ(distance, F(140));
    EXPECT_EQ(length, F(150));
}

TEST_F(Mathematics, ParallelPolylinesKeepTheirDistance) {
    const std::vector<ZVFixedPoint> square = {P(0, 0), P(100, 0), P(100, 100), P(0, 100), P(0, 0)};
    const Block<PointList> inner = host->OffsetPolyline(square.data(), 5, F(10));
    ASSERT_EQ(inner->count, 5);
    ExpectNear(inner->points[0], 10, 10);
    ExpectNear(inner->points[2], 90, 90);
    EXPECT_TRUE(IsClosedPolyline(inner->points, inner->count));
    DisposeBlock(inner);

    const ZVFixedPoint back[] = {P(0, 0), P(100, 0), P(0, 1)};
    const Block<PointList> sharp = host->OffsetPolyline(back, 3, F(-10));
    ASSERT_EQ(sharp->count, 4);
    for (int i = 0; i < 4; ++i) EXPECT_LT(std::abs(sharp->points[i].h), F(111));
    DisposeBlock(sharp);
}

TEST_F(Mathematics, FindsWhatLiesInAndOnOutlines) {
    const std::vector<ZVFixedPoint> corners = {P(0, 0), P(100, 0), P(50, 50), P(100, 100), P(0, 100)};
    const Block<PointList> shape = AllocateBlock(PointListSize(5), kMovableZeroed);
    shape->count = 5;
    std::copy(corners.begin(), corners.end(), shape->points);
    const ZVFixedPoint inside = P(40, 50), notch = P(80, 50), outside = P(-1, 50);
    EXPECT_TRUE(host->PointInShape(&inside, shape));
    EXPECT_FALSE(host->PointInShape(&notch, shape));
    EXPECT_FALSE(host->PointInShape(&outside, shape));
    DisposeBlock(shape);

    const ZVFixedPoint across[] = {P(0, 10), P(1, 10)}, down[] = {P(30, 0), P(30, 5)};
    ZVFixedPoint crossing;
    EXPECT_TRUE(host->IntersectTwoLines(across, down, &crossing));
    ExpectNear(crossing, 30, 10);
    EXPECT_FALSE(host->IntersectTwoLines(across, across, &crossing));
}

TEST_F(Mathematics, CirclesCrossWhereTheyShould) {
    const auto cross = [](double distance) {
        const FixedRect first{F(-50), F(-50), F(50), F(50)},
            second{F(-50), F(distance - 50), F(50), F(distance + 50)};
        const Block<Shape> a = host->NewShapeFromRect(&first, 0, 0, 5),
                           b = host->NewShapeFromRect(&second, 0, 0, 5);
        const Block<ShapeCrossings> found = host->IntersectShapes(a, b);
        std::vector<ZVFixedPoint> points;
        for (int i = 0; i < found->count; ++i) points.push_back(found->crossings[i].point);
        for (const AnyBlock block : {AnyBlock(a), AnyBlock(b), AnyBlock(found)}) DisposeBlock(block);
        return points;
    };
    const std::vector<ZVFixedPoint> two = cross(60);
    ASSERT_EQ(two.size(), 2u);
    ExpectNear(two[0], 30, 40);
    ExpectNear(two[1], 30, -40);
    EXPECT_EQ(cross(100).size(), 1u);
    EXPECT_EQ(cross(101).size(), 0u);
    EXPECT_EQ(cross(0).size(), 0u);
}

TEST_F(Mathematics, CurvesAreFlatWithinTheirTolerance) {
    const FixedRect oval{F(0), F(0), F(100), F(200)};
    const Block<PointList> path = host->MakeArcCurvePoints(&oval, 0, F(360));
    for (const double tolerance : {5.0, 1.0, 0.01}) {
        const Block<PointList> lines = host->FlattenPoints(path->points, path->count, 0, tolerance);
        ASSERT_GE(lines->count, 8);
        for (int i = 0; i < lines->count; i += 2) {
            const double h = (lines->points[i].h / 2.0 + lines->points[i + 1].h / 2.0) / 65536 - 100;
            const double v = (lines->points[i].v / 2.0 + lines->points[i + 1].v / 2.0) / 65536 - 50;
            EXPECT_NEAR(std::hypot(h / 2, v), 50, tolerance + 0.05);
        }
        DisposeBlock(lines);
    }
    DisposeBlock(path);
}

TEST_F(Mathematics, StrokesBecomeSmoothPathsThroughTheirPoints) {
    const int count = 200;
    Block<PointList> stroke = AllocateBlock(PointListSize(count), kMovableZeroed);
    stroke->count = count;
    for (int i = 0; i < count; ++i) stroke->points[i] = P(i * 2, 60 * std::sin(i / 20.0));
    const std::vector<ZVFixedPoint> drawn(stroke->points, stroke->points + count);
    ASSERT_TRUE(host->FitCurveToPoints(&stroke));
    ASSERT_EQ(stroke->count % 4, 0);
    EXPECT_LT(stroke->count, 60);
    for (int i = 4; i < stroke->count; i += 4) {
        EXPECT_EQ(stroke->points[i].h, stroke->points[i - 1].h);
        EXPECT_EQ(stroke->points[i].v, stroke->points[i - 1].v);
    }
    const Block<PointList> lines = host->FlattenPoints(stroke->points, stroke->count, 0, 0.01);
    for (const ZVFixedPoint& point : drawn) {
        ZVFixedPoint nearest;
        host->NearestPointOnPolyline(lines->points, lines->count, &point, &nearest, nullptr, nullptr);
        EXPECT_LT(host->ComputeFixedDistance(&point, &nearest), F(1.05));
    }
    DisposeBlock(lines);

    stroke->count = 1; // a click
    ASSERT_TRUE(host->FitCurveToPoints(&stroke));
    EXPECT_EQ(stroke->count, 0);
    DisposeBlock(stroke);
}

TEST_F(Mathematics, ThinnedLinesStayWhereTheyWere) {
    const auto wave = [](int i) { return P(i * 2, 60 * std::sin(i / 20.0)); };
    const auto toAndFro = [](int i) { return P(i / 50.0, i % 2 * 300); };
    const struct {
        std::function<ZVFixedPoint(int)> at;
        int count, most;
    } cases[] = {{wave, 200, 80}, {wave, 2500, 1000}, {toAndFro, 2500, 2500}};
    for (const auto& [at, count, most] : cases) {
        Block<PointList> thinned = AllocateBlock(PointListSize(count), kMovableZeroed);
        thinned->count = count;
        for (int i = 0; i < count; ++i) thinned->points[i] = at(i);
        EXPECT_EQ(host->ReducePointList(&thinned, 1, -1, 0.7, 0.1), kNoError);
        EXPECT_LE(thinned->count, most);
        EXPECT_EQ(GetBlockSize(thinned), int32_t(PointListSize(thinned->count)));
        for (int i = 0; i < count; ++i) {
            const ZVFixedPoint point = at(i);
            ZVFixedPoint nearest;
            host->NearestPointOnPolyline(thinned->points, thinned->count, &point, &nearest, nullptr, nullptr);
            EXPECT_LT(host->ComputeFixedDistance(&point, &nearest), F(0.11));
        }
        DisposeBlock(thinned);
    }
}

TEST_F(Mathematics, PathsThroughFewPointsDontRunAway) {
    std::mt19937 random(1);
    for (int stroke = 0; stroke < 2000; ++stroke) {
        const int count = 3 + stroke % 10;
        Block<PointList> path = AllocateBlock(PointListSize(count), kMovableZeroed);
        path->count = count;
        double h = 0, v = 0, way = 0;
        for (int i = 0; i < count; ++i) {
            h += int(random() % 61) - 30;
            v += (int(random() % 61) - 30) / 30.0; // nearly on a line, to and fro
            path->points[i] = P(h, v);
            if (i > 0)
                way += host->ConvertFixedToDouble(
                    host->ComputeFixedDistance(&path->points[i - 1], &path->points[i]));
        }
        ASSERT_TRUE(host->FitCurveToPoints(&path));
        const Block<PointList> lines = host->FlattenPoints(path->points, path->count, 0, 0.1);
        double length = 0;
        for (int i = 0; i < lines->count; i += 2)
            length += host->ConvertFixedToDouble(
                host->ComputeFixedDistance(&lines->points[i], &lines->points[i + 1]));
        EXPECT_LE(length, 2 * way) << stroke;
        DisposeBlock(lines);
        DisposeBlock(path);
    }
}
