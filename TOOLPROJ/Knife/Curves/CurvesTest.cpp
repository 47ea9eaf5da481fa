#include "TOOLPROJ/Knife/Curves/ArcPair.h"

#include <gmock/gmock.h>

#include <span>

namespace knife {
namespace {

using testing::DoubleNear;
using testing::Pointwise;

TEST(KnifeRoots, AreFoundWithTheSignsBetweenThem) {
    const struct {
        ControlValues coefficients;
        std::vector<double> roots;
        std::vector<int> signs;
    } cases[] = {
        {{1, 1, 1, 1}, {}, {1}},
        {{-3, -1, 1, 3}, {0.5}, {-1, 1}},
        {{1, -1, -1, 1}, {0.2113, 0.7887}, {1, -1, 1}},
        {{3, -1, -1, 3}, {0.5, 0.5}, {1, -1, 1}},
        {{-1, 2, -2, 1}, {0.1727, 0.5, 0.8273}, {-1, 1, -1, 1}},
        {{-1e-6, 2e-6, -2e-6, 1e-6}, {0.1727, 0.5, 0.8273}, {-1, 1, -1, 1}}, // too flat for Newton
        {{0, 1, 1, 0}, {0, 1}, {-1, 1, -1}},
        {{0, 1, 2, 3}, {0}, {-1, 1}},
        {{0, 1, -3, 0}, {0, 0.25, 1}, {0, 1, -1, 0}},
        {{0, -1, 0, 3}, {0, 0.5}, {0, -1, 1}},
        {{3, 0, -1, 0}, {0.5, 1}, {1, -1, 0}},
        {{0, 1e-3, 2e-3 + 5e-15, 3e-3}, {0}, {-1, 1}},           // short and all but straight
        {{-80, -26.666666666666657, 0, 0}, {1, 1}, {-1, 1, -1}}, // level at its end, but for the rounding
    };
    for (const auto& [coefficients, roots, signs] : cases) {
        SCOPED_TRACE(testing::PrintToString(coefficients));
        const CubicRoots found = FindBernsteinCubicRoots(coefficients);
        EXPECT_THAT(std::span(found.roots).first(found.count), Pointwise(DoubleNear(1e-4), roots));
        for (int gap = 0; gap <= found.count; ++gap)
            if ((gap == 0 ? 0 : found.roots[gap - 1]) < (gap == found.count ? 1 : found.roots[gap])) {
                EXPECT_EQ(found.signs[gap], signs[gap]);
            }
    }
    EXPECT_TRUE(FindBernsteinCubicRoots({0, 0, 0, 0}).IsEverywhere());
}

TEST(KnifeArcs, EndAtExtremaAndInflections) {
    const struct {
        Cubic curve;
        std::vector<double> breaks;
        std::vector<ArcSigns> signs;
    } cases[] = {
        {StraightCubic({5, 1}, {2, 1}), {0, 1}, {{-1, 0, 0}}},
        {{{{0, 0}, {1, 1}, {2, 2}, {3, 3}}}, {0, 1}, {{1, 1, 0}}},
        {{{{0, 0}, {0, 1}, {1, 1}, {1, 0}}}, {0, 0.5, 1}, {{1, 1, -1}, {1, -1, -1}}},
        {{{{0, 0}, {1, 0}, {1, 1}, {2, 1}}}, {0, 0.5, 1}, {{1, 1, 1}, {1, 1, -1}}},
        {{{{0, 0}, {1, 1}, {0, 1}, {1, 0}}},
         {0, 0.5, 1},
         {{1, 1, 1}, {1, -1, 1}}}, // a cusp: three lists, one cut
    };
    for (const auto& [curve, breaks, signs] : cases) {
        const ArcSplit split = SplitIntoMonotoneArcs(curve);
        EXPECT_THAT(std::span(split.t).first(split.count + 1), Pointwise(DoubleNear(1e-12), breaks));
        EXPECT_TRUE(std::ranges::equal(std::span(split.signs).first(split.count), signs))
            << &curve - &cases[0].curve;
    }
}

Arc ArcOf(const Cubic& curve) {
    return SplitSegmentAt(curve, SplitIntoMonotoneArcs(curve), 0);
}

// The x of each meeting point, ascending.
std::vector<double> PlacesOf(const Intersections& found, const Arc& a, const Arc& b) {
    std::vector<double> places;
    for (int i = 0; i < found.count; ++i) {
        const Point point = Evaluate(a.p, found.tA[i]).point;
        EXPECT_LT(SumNorm(point - Evaluate(b.p, found.tB[i]).point), 1e-9);
        places.push_back(point.x);
    }
    std::ranges::sort(places);
    return places;
}

// The graph over 0 to 3 of the cubic with these Bernstein coefficients.
Cubic GraphOf(double a, double b, double c, double d) {
    return {{{0, a}, {1, b}, {2, c}, {3, d}}};
}

TEST(KnifeIntersections, OfEachConfigurationInEveryDirection) {
    const Cubic hollow = GraphOf(0, 1, 4, 9), line = StraightCubic({0, 0}, {4, 4});
    const struct {
        const char* name;
        Cubic a, b;
        std::vector<double> places;
        bool isScanned = false; // also by the scan alone
    } cases[] = {
        {"same line", line, line, {0, 4}},
        {"overlap", line, StraightCubic({2, 2}, {7, 7}), {2, 4}},
        {"overlap from a shared end", line, StraightCubic({0, 0}, {3, 3}), {0, 3}},
        {"end to end", line, StraightCubic({4, 4}, {7, 7}), {4}},
        {"cross", line, StraightCubic({0, 2}, {2, 0}), {1}},
        {"parallel", line, StraightCubic({0, 1}, {4, 5}), {}},
        {"chord", hollow, StraightCubic({0, 0}, {3, 9}), {0, 3}},
        {"rising and falling", hollow, GraphOf(9, 4, 1, 0), {1.5}, true},
        {"opposite turning", hollow, GraphOf(-2, 5, 6, 7), {0.4031, 2.4373}, true},
        {"same turning, once", hollow, GraphOf(1, 1.5, 3.5, 8), {1.5}, true},
        {"same turning, three times", hollow, GraphOf(-0.1, 1.2, 3.8, 9.1), {0.5180, 1.5, 2.4820}, true},
        {"touching at their starts", GraphOf(0, 0, 1, 5), GraphOf(0, 0, 2, 7), {0}},
        {"running together",
         hollow,
         Window{Evaluate(hollow, 0.25), Evaluate(hollow, 0.5)}.ControlPoints(),
         {0.75, 1.5},
         true},
    };
    for (const auto& each : cases)
        for (int variant = 0; variant < 16; ++variant) {
            SCOPED_TRACE(std::string(each.name) + ", variant " + std::to_string(variant));
            Cubic first = variant & 1 ? Reversed(each.a) : each.a,
                  second = variant & 2 ? Reversed(each.b) : each.b;
            if (variant & 4) std::swap(first, second);
            for (Cubic* curve : {&first, &second})
                for (Point& point : *curve) point.y *= variant & 8 ? -1 : 1;
            const Arc a = ArcOf(first), b = ArcOf(second);
            EXPECT_THAT(PlacesOf(IntersectCubicBeziers(a, b), a, b),
                        Pointwise(DoubleNear(1e-3), each.places));
            if (!each.isScanned) continue;
            Intersections found;
            ArcPair pair(a, b, 1e-12, found);
            RunSamplingScan(pair, Reading::kLeftToRight);
            std::vector<double> places = PlacesOf(found, a, b);
            // A crossing right on a station is approached from both sides.
            places.erase(
                std::unique(places.begin(), places.end(), [](double x, double y) { return y - x < 1e-8; }),
                places.end());
            EXPECT_THAT(places, Pointwise(DoubleNear(1e-3), each.places));
        }
}

} // namespace
} // namespace knife
