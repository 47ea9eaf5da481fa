#include "TOOLPROJ/Extrude/Geometry/Outlines.h"

#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>
#include <cmath>

namespace extrude {
namespace {
constexpr size_t kMostPoints = 599;

bool IsSame(ZVFixedPoint a, ZVFixedPoint b) {
    return a.v == b.v && a.h == b.h;
}

ZVFixedPoint Moved(ZVFixedPoint point, int64_t down, int64_t right) {
    const auto add = [](int64_t sum) { return Fixed(std::clamp<int64_t>(sum, INT32_MIN, INT32_MAX)); };
    return {add(point.v + down), add(point.h + right)};
}

bool Encloses(const Contour& contour, ZVFixedPoint point) {
    bool isInside = false;
    for (size_t i = 1; i < contour.size(); ++i) {
        const ZVFixedPoint from = contour[i - 1], to = contour[i];
        if ((from.v > point.v) == (to.v > point.v)) continue;
        const double part = (double(point.v) - from.v) / (double(to.v) - from.v);
        isInside ^= point.h < from.h + part * (double(to.h) - from.h);
    }
    return isInside;
}

// Twice the area; positive when it runs clockwise.
double AreaOf(const Contour& contour) {
    double area = 0;
    for (size_t i = 1; i < contour.size(); ++i)
        area += double(contour[i - 1].h) * contour[i].v - double(contour[i].h) * contour[i - 1].v;
    return area;
}
} // namespace

bool IsOpen(const Contour& points) {
    return !points.empty() && !IsSame(points.front(), points.back());
}

bool HasTooManyPoints(const Contour& points) {
    return points.size() > kMostPoints;
}

void RemoveDuplicatePoints(Contour& points) {
    points.erase(std::unique(points.begin(), points.end(), IsSame), points.end());
}

void ReversePoints(Contour& points) {
    std::ranges::reverse(points);
}

// The angles on the left of the way add up to those of a polygon, or to two full turns more.
bool IsTurnPositive(const Contour& points) {
    const auto direction = [](ZVFixedPoint from, ZVFixedPoint to) {
        return Degrees(std::atan2(double(to.v) - from.v, double(to.h) - from.h));
    };
    const int64_t corners = std::ssize(points) - 1;
    int64_t sum = 0;
    for (int64_t i = 0; i < corners; ++i) {
        const ZVFixedPoint here = points[size_t(i)], before = points[size_t((i + corners - 1) % corners)];
        const double angle = direction(here, points[size_t(i + 1)]) - direction(here, before);
        sum += int64_t(angle < 0 ? angle + 360 : angle);
    }
    return sum > (corners - 2) * 180;
}

void MirrorPoints(bool isAxisVertical, Contour& points) {
    const FixedRect bounds = FixedPointBounds(points);
    for (auto& [v, h] : points) {
        if (isAxisVertical)
            h = Fixed(int64_t(bounds.left) + bounds.right - h);
        else
            v = Fixed(int64_t(bounds.top) + bounds.bottom - v);
    }
}

Status CloseContour(Contour& points) {
    if (points.empty()) return kNoOutline;
    if (points.size() == 2) {
        constexpr int64_t kSliver = 15;
        const ZVFixedPoint from = points[0], to = points[1];
        points = {from, to, Moved(to, kSliver, kSliver), Moved(from, kSliver, kSliver), from};
        return kNoError;
    }
    RemoveDuplicatePoints(points);
    if (HasTooManyPoints(points)) return kTooManyPoints;
    if (points.size() == 2) {
        const ZVFixedPoint from = points[0], to = points[1];
        const int64_t down = (int64_t(to.v) - from.v) / 3, right = (int64_t(to.h) - from.h) / 3;
        points = {from, Moved(from, down, right), Moved(to, -down, -right), to};
    }
    if (IsOpen(points)) {
        for (size_t i = points.size(); i-- > 0;) points.push_back(Moved(points[i], 1, 1));
        points.push_back(points.front());
    }
    if (!IsTurnPositive(points)) ReversePoints(points);
    return kNoError;
}

Status CloseContours(Contours& contours) {
    std::erase_if(contours, [](const Contour& contour) { return contour.empty(); });
    if (contours.empty()) return kNoOutline;
    if (const Status status = CloseContour(contours.front())) return status;
    if (contours.size() == 1) return kNoError;
    for (Contour& contour : contours) {
        RemoveDuplicatePoints(contour);
        if (IsOpen(contour)) contour.push_back(contour.front());
    }
    for (Contour& contour : contours) {
        const auto isAround = [&](const Contour& other) {
            return &other != &contour && Encloses(other, contour.front());
        };
        const bool isHole = std::ranges::count_if(contours, isAround) % 2 != 0;
        if ((AreaOf(contour) > 0) == isHole) ReversePoints(contour);
    }
    return kNoError;
}

void OrientLetters(Contours& letters) {
    double area = 0;
    for (const Contour& contour : letters) area += AreaOf(contour);
    if (area < 0) std::ranges::for_each(letters, ReversePoints);
}
} // namespace extrude
