#include "TOOLPROJ/HTML/Links/AreaPaths.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {
bool AreWithin(Fixed a, Fixed b, int64_t distance) {
    return std::abs(int64_t(a) - b) <= distance;
}

bool Coincide(ZVFixedPoint a, ZVFixedPoint b, int64_t distance = 0xff) {
    return AreWithin(a.v, b.v, distance) && AreWithin(a.h, b.h, distance);
}

void AddLineTo(AreaPath& path, ZVFixedPoint to) {
    const ZVFixedPoint from = path.back();
    if (!Coincide(from, to)) path.insert(path.end(), {from, from, to, to});
}

bool IsDegenerate(const AreaPath& path) {
    const auto areSame = [&](size_t first, std::initializer_list<size_t> others) {
        return std::ranges::all_of(others, [&](size_t i) { return Coincide(path[first], path[i], 0); });
    };
    return path.size() == 8 && areSame(0, {1, 6, 7}) && areSame(2, {3, 4, 5});
}

bool IsAxisRectangle(const std::vector<ZVFixedPoint>& lines) {
    const auto keeps = [&](size_t line, Fixed ZVFixedPoint::*axis) {
        return AreWithin(lines[2 * line].*axis, lines[2 * line + 1].*axis, kFixedOne - 1);
    };
    const auto alternates = [&](Fixed ZVFixedPoint::*first, Fixed ZVFixedPoint::*second) {
        return keeps(0, first) && keeps(2, first) && keeps(1, second) && keeps(3, second);
    };
    return lines.size() == 8 &&
           (alternates(&ZVFixedPoint::h, &ZVFixedPoint::v) || alternates(&ZVFixedPoint::v, &ZVFixedPoint::h));
}

int64_t Rounded(Fixed value) {
    return (int64_t(value) + kFixedOne / 2) >> 16;
}

std::string PairText(Fixed h, Fixed v) {
    return std::to_string(Rounded(h)) + ',' + std::to_string(Rounded(v));
}
} // namespace

AreaPath RectanglePath(const FixedRect& rect) {
    const ZVFixedPoint a{rect.top, rect.left}, b{rect.top, rect.right}, c{rect.bottom, rect.right},
        d{rect.bottom, rect.left};
    return {a, a, b, b, b, b, c, c, c, c, d, d, d, d, a, a};
}

FixedRect GetPathBounds(const AreaPath& path) {
    if (path.empty()) return {};
    const auto [top, bottom] = std::ranges::minmax(path, {}, &ZVFixedPoint::v);
    const auto [left, right] = std::ranges::minmax(path, {}, &ZVFixedPoint::h);
    return {top.v, left.h, bottom.v, right.h};
}

bool ClosePath(AreaPath& path) {
    if (path.size() <= 3) return false;
    AddLineTo(path, path.front());
    path.back() = path.front();
    return true;
}

AreaPath JoinContours(std::vector<AreaPath> contours) {
    AreaPath joined, starts;
    for (AreaPath& contour : contours) {
        if (!ClosePath(contour)) continue;
        if (!joined.empty()) {
            AddLineTo(joined, contour.front());
            contour.front() = joined.back();
        }
        starts.push_back(contour.front());
        joined.insert(joined.end(), contour.begin(), contour.end());
    }
    for (size_t i = starts.size(); i > 1; --i) AddLineTo(joined, starts[i - 2]);
    return joined;
}

AreaPath MergePieceContours(std::vector<AreaPath> contours) {
    std::erase_if(contours, IsDegenerate);
    return JoinContours(std::move(contours));
}

AreaPath WidenLine(AreaPath path, Fixed reach) {
    if (path.empty()) return path;
    const ZVFixedPoint a = path.front();
    const auto distance = [&](ZVFixedPoint p) { return std::hypot(double(p.v) - a.v, double(p.h) - a.h); };
    const ZVFixedPoint b = *std::ranges::max_element(path, {}, distance);
    const double length = distance(b);
    if (length == 0) return path;
    const double down = (double(b.v) - a.v) / length, right = (double(b.h) - a.h) / length;
    if (std::ranges::any_of(path, [&](ZVFixedPoint p) {
            return std::abs((double(p.v) - a.v) * right - (double(p.h) - a.h) * down) > reach;
        }))
        return path;

    const auto v = Fixed(right * reach), h = Fixed(-down * reach);
    const ZVFixedPoint corners[] = {
        {a.v + v, a.h + h}, {b.v + v, b.h + h}, {b.v - v, b.h - h}, {a.v - v, a.h - h}};
    AreaPath band;
    for (size_t i = 0; i < std::size(corners); ++i) {
        const ZVFixedPoint from = corners[i], to = corners[(i + 1) % std::size(corners)];
        band.insert(band.end(), {from, from, to, to});
    }
    return band;
}

std::optional<AreaShape> AreaCoordinates(const std::vector<ZVFixedPoint>& lines) {
    if (lines.empty()) return {};
    if (IsAxisRectangle(lines)) {
        const auto [top, left, bottom, right] = GetPathBounds({lines[0], lines[4]});
        if (Rounded(left) == Rounded(right) || Rounded(top) == Rounded(bottom)) return {};
        return AreaShape{"rect", PairText(left, top) + ',' + PairText(right, bottom)};
    }
    AreaShape area{"poly", PairText(lines[0].h, lines[0].v)};
    for (size_t i = 1; i < lines.size(); i += 2) area.coords += ',' + PairText(lines[i].h, lines[i].v);
    return area;
}
