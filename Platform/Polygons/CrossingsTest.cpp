#include "Platform/Polygons/Crossings.h"

#include <gtest/gtest.h>
#include <random>

using namespace ClipperLib;

namespace {
Path RandomCorners(int count, int size) {
    std::mt19937 random(3);
    Path corners;
    for (int i = 0; i < count; ++i) corners.emplace_back(random() % size, random() % size);
    return corners;
}

double AreaOf(const Paths& polygons) {
    Paths simple;
    SimplifyPolygons(polygons, simple, pftEvenOdd);
    double area = 0;
    for (const Path& polygon : simple) area += Area(polygon);
    return area;
}
} // namespace

TEST(Crossings, AreCountedUntilThereAreTooMany) {
    const Path star{{50, 0}, {79, 90}, {2, 35}, {98, 35}, {21, 90}}, aside{{200, 0}, {300, 0}, {300, 99}};
    EXPECT_EQ(std::floor(polygons::CrossingsOf({star, aside})), 5);
    EXPECT_FALSE(polygons::AreTangled({RandomCorners(500, 10'000)}));
    EXPECT_TRUE(polygons::AreTangled({RandomCorners(50'000, 10'000)}));
}

TEST(Crossings, AScribbleIsNoClip) {
    const Path frame{{0, 0}, {90, 0}, {90, 90}, {0, 90}}, hole{{30, 30}, {60, 30}, {60, 60}, {30, 60}};
    EXPECT_EQ(polygons::ClipOf({frame, hole}, pftEvenOdd).size(), 2u);
    const Paths scribble{RandomCorners(600, 10'000)};
    EXPECT_EQ(polygons::ClipOf(scribble, pftEvenOdd), Paths{polygons::BoxAround(scribble)});
}

TEST(Crossings, APolygonWithinABoxCoversWhatItCoversThere) {
    const Path tangle = RandomCorners(60, 10'000),
               box{{2000, 3000}, {7000, 3000}, {7000, 8000}, {2000, 8000}};
    Clipper clipper;
    clipper.AddPath(tangle, ptSubject, true);
    clipper.AddPath(box, ptClip, true);
    Paths exact;
    clipper.Execute(ctIntersection, exact);
    const Paths within = polygons::WithinBox({tangle, {{0, 0}, {9, 0}, {9, 9}}}, polygons::BoxAround({box}));
    ASSERT_EQ(within.size(), 1u);
    EXPECT_NEAR(AreaOf(within), AreaOf(exact), 0.001 * AreaOf(exact));
}
