#include "TOOLPROJ/Knife/Testing/RandomCuts.h"

#include <gmock/gmock.h>

namespace knife {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

std::vector<double> SortedAreas(const std::vector<BezierPathSet>& pieces) {
    std::vector<double> areas;
    for (const BezierPathSet& piece : pieces) areas.push_back(AreaOf(piece));
    std::ranges::sort(areas);
    return areas;
}

TEST(KnifeEngine, NamesWhatIsWrongWithItsInput) {
    const BezierPathSet good = Square(0, 0, 10);
    const auto codeWith = [&](auto damage) {
        std::vector paths{good, good};
        damage(paths.back());
        EXPECT_EQ(IntersectPaths(paths).code, SplitPaths(paths).code);
        return SplitPaths(paths).code;
    };
    EXPECT_EQ(codeWith([](BezierPathSet& path) { path.ids.clear(); }), kPathWithoutId);
    EXPECT_EQ(codeWith([](BezierPathSet& path) { path.counts = {16, 0}; }), kEmptySubPath);
    EXPECT_EQ(codeWith([](BezierPathSet& path) { path.counts = {6}; }), kBadPointCount);
    EXPECT_EQ(codeWith([](BezierPathSet& path) { path.counts = {20}; }), kBadPointCount);
    EXPECT_EQ(codeWith([](BezierPathSet& path) { path.points[4].x += 0.001; }), kSegmentsApart);
    EXPECT_EQ(codeWith([](BezierPathSet& path) { path.points[1].x = NAN; }), kInternalFailure);
    EXPECT_EQ(codeWith([](BezierPathSet& path) { path.points[1].x = 1e200; }), kInternalFailure);
    EXPECT_EQ(SplitPaths({}).code, kNoPaths);
    EXPECT_EQ(IntersectPaths(std::array{good}).code, kSinglePath);
    EXPECT_EQ(SplitPaths(std::array{Polyline({{1, 1}, {1, 1}})}).code, kEmptyResult);
}

TEST(KnifeEngine, IntersectsAreas) {
    const BezierPathSet square = Square(0, 0, 10);
    const struct {
        const char* name;
        std::vector<BezierPathSet> paths;
        size_t subPaths;
        double area;
    } cases[] = {
        {"apart", {square, Square(20, 0, 10)}, 0, 0},
        {"side by side", {square, Square(10, 0, 10)}, 0, 0},
        {"overlapping", {square, Square(6, 7, 10)}, 1, 12},
        {"the same", {square, square}, 1, 100},
        {"inside", {square, Square(2, 2, 3)}, 1, 9},
        {"three", {square, Square(5, 0, 10), Square(0, 5, 10)}, 1, 25},
        {"with a hole", {square + Square(4, 4, 2), Square(1, 1, 8)}, 2, 60},
        {"open, closed by a line", {square, Polyline({{-10, 0}, {10, 0}, {10, 20}})}, 1, 100},
        {"a line through it", {square, Polyline({{-5, 5}, {15, 5}})}, 1, 0},
        {"figure of eight", {Polygon({{0, 0}, {10, 10}, {10, 0}, {0, 10}}), Square(-1, -1, 12)}, 2, 50},
    };
    for (const auto& [name, paths, subPaths, area] : cases) {
        SCOPED_TRACE(name);
        const EngineResult result = IntersectPaths(paths);
        ASSERT_EQ(result.code, subPaths == 0 ? kEmptyResult : kEngineDone);
        if (subPaths == 0) continue;
        EXPECT_EQ(result.paths.at(0).counts.size(), subPaths);
        EXPECT_EQ(result.paths[0].ids.size(), paths.size());
        EXPECT_NEAR(AreaOf(result.paths[0]), area, 1e-9);
    }
}

TEST(KnifeEngine, SplitGivesClosedPiecesAndThenChainsWithTheirIds) {
    const auto idsOf = [](const std::vector<BezierPathSet>& paths) {
        std::string ids;
        for (const BezierPathSet& piece : SplitPaths(paths).paths) {
            for (const int32_t id : piece.ids) ids += std::to_string(id);
            ids += ' ';
        }
        return ids;
    };
    const BezierPathSet across = Polyline({{-9, 4}, {-5, 4}, {-5, 4}, {-2, 4}, {15, 4}}, 7);
    EXPECT_EQ(idsOf({Square(0, 0, 10), across}), "1 1 7 7 ");
    EXPECT_EQ(idsOf({Polyline({{0, 0}, {0, 9}}), across}), "1 1 7 7 ");
    EXPECT_EQ(idsOf({Square(0, 0, 10), Square(5, 5, 10, 2)}), "1 12 2 ");
}

TEST(KnifeCut, PiecesOfAwkwardShapes) {
    const BezierPathSet square = Square(0, 0, 10), across = Polyline({{-5, 1}, {35, 1}});
    const auto diamond = [](double x) { return Polygon({{x, 4}, {x + 1, 5}, {x, 6}, {x - 1, 5}}); };
    // A square that is run round twice at its middle, which is outside therefore.
    const BezierPathSet crossed =
        Polygon({{0, 0}, {8, 0}, {8, 8}, {2, 8}, {2, 2}, {10, 2}, {10, 10}, {0, 10}});
    const struct {
        const char* name;
        BezierPathSet shape, stroke;
        std::vector<double> areas;
    } cases[] = {
        {"through corners", square, Polyline({{-5, -5}, {15, 15}}), {50, 50}},
        {"along a side and in", square, Polyline({{-5, 0}, {4, 0}, {4, 15}}), {40, 60}},
        {"a hole stays in its piece", square + Square(4, 4, 2), across, {10, 86}},
        {"through the hole", square + Square(4, 4, 2), Polyline({{5, -5}, {5, 15}}), {48, 48}},
        {"holes level with each other", square + diamond(2) + diamond(5) + diamond(8), across, {10, 84}},
        {"parts level with each other", diamond(-2) + diamond(-5) + square, across, {2, 2, 10, 90}},
        {"an island in a crossing", crossed + Square(4, 4, 2), across, {4, 8, 52}},
        {"a loop cuts out", square, Polyline({{2, 4}, {7, 4}, {7, 7}, {4, 7}, {4, 2}}), {9, 91}},
        {"a stroke that closes", square, Square(5, 5, 10), {25, 75}},
        {"a stroke round it", square, Polyline({{-5, -5}, {15, -5}, {15, 15}, {-5, 15}}), {}},
        {"a stroke that grazes it", square, Polyline({{5, -5}, {15, 5}}), {}},
        {"a stroke past it", square, Polyline({{8, -5}, {15, 2}}), {}},
    };
    for (const auto& [name, shape, stroke, areas] : cases) {
        SCOPED_TRACE(name);
        const Cut cut = CutOutline(shape, stroke);
        EXPECT_EQ(cut.code, kEngineDone);
        EXPECT_THAT(SortedAreas(cut.pieces), Pointwise(DoubleNear(1e-9), areas));
    }
}

// Like the rings of a pond, all of which touch at one point: each pair seems to meet a second time close by.
TEST(KnifeCut, RingsThatTouchAtOnePoint) {
    BezierPathSet rings = Oval({300, 320}, 20, 20);
    double area = AreaOf(rings);
    for (int i = 2; i <= 6; ++i) {
        const BezierPathSet ring = Oval({300, 300 + 20.0 * i}, 20 * i, 20 * i);
        rings = rings + ring;
        area = AreaOf(ring) - area;
    }
    for (const double y : {310, 333, 400}) {
        const Cut cut = CutOutline(rings, Polyline({{0, y}, {600, y + 7}}));
        EXPECT_EQ(cut.attempts, 1);
        const std::vector<double> areas = SortedAreas(cut.pieces);
        EXPECT_NEAR(std::accumulate(areas.begin(), areas.end(), 0.0), area, 1e-6);
    }
}

// Turned and then held in a document's units, touching outlines are a hair apart or cross twice.
TEST(KnifeCut, CirclesInARowOnALineAtEachAngle) {
    for (int turn = 0; turn < 60; ++turn) {
        BezierPathSet shape = Square(0, 0, 240);
        for (const double x : {40, 120, 200}) shape = shape + Oval({x, 0}, 40, 40);
        Turn(shape, turn / 60.0 + 0.003);
        for (Point& point : shape.points)
            point = Point{std::round(point.x * 65536), std::round(point.y * 65536)} / 65536;
        const Cut cut = CutOutline(shape, Polyline({Heading(turn / 7.0) * -400, Heading(turn / 7.0) * 400}));
        EXPECT_EQ(cut.attempts, 1) << turn;
        double area = 0;
        for (const BezierPathSet& piece : cut.pieces) area += AreaOf(piece);
        EXPECT_NEAR(area, 240.0 * 240, 0.01) << turn; // what the circles take from it they add beside it
    }
}

TEST(KnifeCut, OpenPathsLoseNothing) {
    const auto lengths = [](const BezierPathSet& stroke) {
        std::vector<long> found;
        for (const BezierPathSet& piece : CutOutline(Polyline({{0, 0}, {10, 0}}), stroke).pieces)
            found.push_back(std::lround(LengthOf(piece, 1)));
        return found;
    };
    EXPECT_THAT(lengths(Polyline({{3, -5}, {3, 5}})), ElementsAre(3, 7));
    EXPECT_THAT(lengths(Square(2, -1, 5)), ElementsAre(2, 5, 3));
    // Along its end and on from there.
    EXPECT_THAT(lengths(Polyline({{6, 0}, {10, 0}, {10, 7}})), ElementsAre(10));
}

TEST(KnifeCut, CurvesStayCurves) {
    const Cut cut = CutOutline(Oval({0, 0}, 30, 20), Polyline({{10, -50}, {10, 50}}));
    ASSERT_EQ(cut.pieces.size(), 2u);
    EXPECT_EQ(cut.pieces[0].points.size() + cut.pieces[1].points.size(), 4u * (6 + 2));
    EXPECT_NEAR(AreaOf(cut.pieces[0]) + AreaOf(cut.pieces[1]), AreaOf(Oval({0, 0}, 30, 20)), 1e-9);
}

// The stroke levels out and bends back on its way, and the oval is cut beside its uppermost point.
TEST(KnifeCut, PiecesHaveNoPointsThatNobodySet) {
    BezierPathSet stroke = Polyline({{-60, 3}, {60, -3}}), arch = Polyline({{0, 0}, {10, 0}, {0, 0}});
    stroke.points[1] = {0, 90};
    stroke.points[2] = {0, -90};
    const Cut cut = CutOutline(Oval({0, 0}, 30, 20), stroke);
    ASSERT_EQ(cut.pieces.size(), 2u);
    EXPECT_EQ(cut.pieces[0].points.size() + cut.pieces[1].points.size(), 4u * (6 + 2));
    EXPECT_NEAR(AreaOf(cut.pieces[0]) + AreaOf(cut.pieces[1]), AreaOf(Oval({0, 0}, 30, 20)), 1e-9);

    arch.points[1] = {0, 10};
    arch.points[2] = {10, 10};
    for (const BezierPathSet& piece : CutOutline(arch, Polyline({{8, -5}, {8, 15}})).pieces)
        EXPECT_LE(piece.points.size(), 4u * 3);
}

TEST(KnifeCut, ACutCanBeMadeAgain) {
    constexpr double kUnits = 65536; // as a document holds the pieces
    RandomCuts cases(1);
    for (int i = 0; i < 100; ++i) {
        const RandomCut next = cases.Next();
        for (BezierPathSet& piece : CutOutline(next.shape, next.stroke).pieces) {
            for (Point& point : piece.points)
                point = {std::round(point.x * kUnits) / kUnits, std::round(point.y * kUnits) / kUnits};
            EXPECT_EQ(CutOutline(piece, next.stroke).code, kEngineDone) << "case " << i;
        }
    }
}

// The benchmark does the same for many more.
TEST(KnifeCut, RandomPiecesAgreeWithClipperAtAnySize) {
    constexpr double kScales[] = {1, 1, 1e-4, 50};
    RandomCuts cases(1);
    int moved = 0, refused = 0;
    for (int i = 0; i < 400; ++i) {
        const RandomCut next = cases.Next();
        const auto scaled = [](BezierPathSet path, double scale) {
            for (Point& point : path.points) point = point * scale;
            return path;
        };
        const double scale = kScales[i % std::size(kScales)];
        Cut cut = CutOutline(scaled(next.shape, scale), scaled(next.stroke, scale));
        for (BezierPathSet& piece : cut.pieces) piece = scaled(piece, 1 / scale);
        moved += cut.attempts > 1;
        if (cut.code != kEngineDone)
            ++refused;
        else
            EXPECT_EQ(CheckPieces(next, cut.pieces), "") << "case " << i;
    }
    EXPECT_EQ(moved, 0) << "the engine gives up more often than it did";
    EXPECT_EQ(refused, 0);
}

} // namespace
} // namespace knife
