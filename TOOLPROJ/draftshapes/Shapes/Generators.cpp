#include "TOOLPROJ/draftshapes/Shapes/Generators.h"

namespace draftshapes {

namespace {

// One coordinate goes to scale * x + offset.
struct Fit {
    double scale, offset;
};
struct Placing {
    Fit v, h;
    DoublePoint operator()(DoublePoint point) const {
        return {v.scale * point.v + v.offset, h.scale * point.h + h.offset};
    }
};
constexpr Fit kWhole{1, 0}, kFirstHalf{0.5, 0}, kSecondHalf{0.5, 0.5}, kMiddleHalf{0.5, 0.25};
constexpr Fit kNearEnd{0.375, 0}, kFarEnd{0.375, 0.625};
constexpr Fit kSecondHalfMirrored{-0.5, 1}, kNearEndMirrored{-0.375, 0.375};

int32_t SymmetryOf(const TemplateData& source) {
    return source.Value(kChunkSymmetry, 0) & kMirrorsBothWays;
}

// Whether the first arm of a block arrow points along the line at which the others are mirrored.
bool HasThreeArms(int32_t symmetry, Direction first) {
    return symmetry == (IsVertical(first) ? kMirrorsHorizontally : kMirrorsVertically);
}

Direction NextDirection(int32_t symmetry, Direction direction) {
    if (symmetry == kMirrorsBothWays) return Direction(direction % 4 + 1);
    if (symmetry == kMirrorsVertically) return direction == kUp || direction == kRight ? kDown : kUp;
    return direction == kLeft || direction == kUp ? kRight : kLeft;
}

Placing PlaceOfArm(int32_t symmetry, Direction first, Direction direction) {
    const bool pointsOn = direction == kDown || direction == kRight;
    Fit along = pointsOn ? kSecondHalf : kFirstHalf, across = kWhole;
    const Fit end = pointsOn ? kFarEnd : kNearEnd;
    if (symmetry == 0) {
        along = kWhole;
    } else if (symmetry == kMirrorsBothWays) {
        along = end;
        across = kMiddleHalf;
    } else if (direction == first && HasThreeArms(symmetry, first)) {
        across = kMiddleHalf;
    } else if (HasThreeArms(symmetry, first)) {
        along = end;
        across = {2.0 / 3, first == kLeft || first == kUp ? 1.0 / 3 : 0};
    }
    return IsVertical(direction) ? Placing{along, across} : Placing{across, along};
}

TechShapeRecord BuildBlockArrow(const TemplateData& source) {
    static constexpr DoublePoint kArms[4][7] = {
        {{0, 0.75}, {0.75, 0.75}, {0.75, 1}, {1, 0.5}, {0.75, 0}, {0.75, 0.25}, {0, 0.25}},
        {{0.75, 1}, {0.75, 0.25}, {1, 0.25}, {0.5, 0}, {0, 0.25}, {0.25, 0.25}, {0.25, 1}},
        {{1, 0.25}, {0.25, 0.25}, {0.25, 0}, {0, 0.5}, {0.25, 1}, {0.25, 0.75}, {1, 0.75}},
        {{0.25, 0}, {0.25, 0.75}, {0, 0.75}, {0.5, 1}, {1, 0.75}, {0.75, 0.75}, {0.75, 0}},
    };
    const std::vector<Direction> directions = ArmDirections(source);
    std::vector<DoublePoint> corners, points;
    for (const Direction direction : directions)
        std::ranges::transform(kArms[direction - kDown], std::back_inserter(corners),
                               PlaceOfArm(SymmetryOf(source), directions.front(), direction));
    for (size_t i = 0; i < corners.size(); ++i) {
        const DoublePoint from = corners[i], to = corners[(i + 1) % corners.size()];
        points.insert(points.end(), {from, from, to, to});
    }
    TechShapeRecord shape{{}, source};
    shape.AddContour(points, 0);
    return shape;
}

std::vector<Placing> CopiesFor(int32_t symmetry) {
    if (symmetry == kMirrorsVertically) return {{kFirstHalf, kWhole}, {kSecondHalfMirrored, kWhole}};
    if (symmetry == kMirrorsHorizontally) return {{kWhole, kFirstHalf}, {kWhole, kSecondHalfMirrored}};
    if (symmetry == 0) return {{kWhole, kWhole}};
    return {{kMiddleHalf, kFarEnd},
            {kFarEnd, kMiddleHalf},
            {kMiddleHalf, kNearEndMirrored},
            {kNearEndMirrored, kMiddleHalf}};
}

// For each contour: how many follow, its number of points, and the points in 16.16.
std::vector<std::vector<DoublePoint>> ReadContours(std::span<const int32_t> values) {
    std::vector<std::vector<DoublePoint>> contours;
    for (bool isLast = false; !isLast;) {
        if (values.size() < 2 || size_t(values[1]) > (values.size() - 2) / 2) return {};
        isLast = values[0] == 0;
        std::vector<DoublePoint>& points = contours.emplace_back(size_t(values[1]));
        for (size_t i = 0; i < points.size(); ++i)
            points[i] = FixedPairToDoublePoint({values[2 + 2 * i], values[3 + 2 * i]});
        values = values.subspan(2 + 2 * points.size());
    }
    return contours;
}

std::optional<TechShapeRecord> BuildOutline(const TemplateData& source) {
    const auto contours = ReadContours(source.Values(kChunkOutline));
    if (contours.empty()) return {};
    const std::vector<Placing> copies = CopiesFor(SymmetryOf(source));
    TechShapeRecord shape{{}, source};
    auto left = int32_t(copies.size() * contours.size());
    for (const Placing& copy : copies)
        for (std::vector<DoublePoint> points : contours) {
            std::ranges::transform(points, points.begin(), copy);
            shape.AddContour(points, --left);
        }
    return shape;
}

} // namespace

std::vector<Direction> ArmDirections(const TemplateData& source) {
    const int32_t symmetry = SymmetryOf(source);
    const auto first = Direction(std::clamp<int32_t>(source.Value(kChunkDirection, kRight), kDown, kRight));
    const size_t arms = symmetry == 0                   ? 1
                        : symmetry == kMirrorsBothWays  ? 4
                        : HasThreeArms(symmetry, first) ? 3
                                                        : 2;
    std::vector<Direction> directions{first};
    while (directions.size() < arms) directions.push_back(NextDirection(symmetry, directions.back()));
    return directions;
}

std::optional<TechShapeRecord> BuildShape(const TemplateData& source) {
    return source.trailer.templateCode >> 8 == kGroupBlockArrows ? BuildBlockArrow(source)
                                                                 : BuildOutline(source);
}

} // namespace draftshapes
