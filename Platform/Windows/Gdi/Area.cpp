#include "Platform/Windows/Gdi/Area.h"
#include <algorithm>
#include <cairo.h>
#include <utility>

namespace gdi {

// Areas end where coordinates do, so that sizes and moves of theirs stay in 32 bits.
constexpr int kLimit = 1 << 27;

static cairo_rectangle_int_t FromRect(const RECT& r) {
    const auto cut = [](int value) { return std::clamp(value, -kLimit, kLimit); };
    return {cut(r.left), cut(r.top), std::max(0, cut(r.right) - cut(r.left)),
            std::max(0, cut(r.bottom) - cut(r.top))};
}

static RECT ToRect(const cairo_rectangle_int_t& r) {
    return {r.x, r.y, r.x + r.width, r.y + r.height};
}

RECT Intersection(const RECT& a, const RECT& b) {
    const RECT common{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                      std::min(a.bottom, b.bottom)};
    return IsEmpty(common) ? RECT{} : common;
}

RECT Moved(const RECT& r, int dx, int dy) {
    return {r.left + dx, r.top + dy, r.right + dx, r.bottom + dy};
}

static int Sum(int64_t a, int64_t b) {
    return int(std::clamp<int64_t>(a + b, INT32_MIN, INT32_MAX));
}

RECT BoxAt(int x, int y, int width, int height) {
    return {x, y, Sum(x, width), Sum(y, height)};
}

RECT Flipped(const RECT& box, int pictureHeight) {
    return {box.left, Sum(pictureHeight, -int64_t(box.bottom)), box.right,
            Sum(pictureHeight, -int64_t(box.top))};
}

Area::Area() : region(cairo_region_create()) {}

Area::Area(const RECT& rectangle) {
    const cairo_rectangle_int_t r = FromRect(rectangle);
    region = cairo_region_create_rectangle(&r);
}

Area::Area(const std::vector<RECT>& rectangles) {
    std::vector<cairo_rectangle_int_t> converted(rectangles.size());
    std::transform(rectangles.begin(), rectangles.end(), converted.begin(), FromRect);
    region = cairo_region_create_rectangles(converted.data(), int(converted.size()));
}

Area::Area(const Area& other) : region(cairo_region_copy(other.region)) {}
Area::Area(Area&& other) noexcept : region(std::exchange(other.region, nullptr)) {}

Area& Area::operator=(Area other) noexcept {
    std::swap(region, other.region);
    return *this;
}

Area::~Area() {
    cairo_region_destroy(region);
}

void Area::Combine(const Area& other, int mode) {
    switch (mode) {
    case RGN_AND:
        cairo_region_intersect(region, other.region);
        break;
    case RGN_OR:
        cairo_region_union(region, other.region);
        break;
    case RGN_XOR:
        cairo_region_xor(region, other.region);
        break;
    case RGN_DIFF:
        cairo_region_subtract(region, other.region);
        break;
    default:
        *this = other;
    }
}

void Area::Move(int dx, int dy) {
    cairo_region_translate(region, std::clamp(dx, -kLimit, kLimit), std::clamp(dy, -kLimit, kLimit));
}

bool Area::Empty() const {
    return cairo_region_is_empty(region);
}

RECT Area::Box() const {
    cairo_rectangle_int_t box;
    cairo_region_get_extents(region, &box);
    return Empty() ? RECT{} : ToRect(box);
}

int Area::Complexity() const {
    return Empty() ? NULLREGION : cairo_region_num_rectangles(region) == 1 ? SIMPLEREGION : COMPLEXREGION;
}

bool Area::Holds(int x, int y) const {
    return cairo_region_contains_point(region, x, y);
}

bool Area::Meets(const RECT& rectangle) const {
    const cairo_rectangle_int_t r = FromRect(rectangle);
    return cairo_region_contains_rectangle(region, &r) != CAIRO_REGION_OVERLAP_OUT;
}

bool operator==(const Area& a, const Area& b) {
    return cairo_region_equal(a.region, b.region);
}

std::vector<RECT> Area::Rectangles() const {
    std::vector<RECT> all(size_t(cairo_region_num_rectangles(region)));
    for (size_t i = 0; i < all.size(); i++) {
        cairo_rectangle_int_t r;
        cairo_region_get_rectangle(region, int(i), &r);
        all[i] = ToRect(r);
    }
    return all;
}

std::string DataOf(const Area& area) {
    const std::vector<RECT> rectangles = area.Rectangles();
    const DWORD size = DWORD(rectangles.size() * sizeof(RECT));
    const RGNDATAHEADER header{sizeof header, RDH_RECTANGLES, DWORD(rectangles.size()), size, area.Box()};
    std::string data(reinterpret_cast<const char*>(&header), sizeof header);
    return data.append(reinterpret_cast<const char*>(rectangles.data()), size);
}

} // namespace gdi
