#include "TOOLPROJ/psdx/Paths.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/strings/DoubleByte.h"
#include "TOOLPROJ/psdx/Reading/Input.h"

#include <algorithm>
#include <cmath>

namespace {
bool PsdPathNameEquals(const PsdPath& path, const std::string& name) {
    return hostGlobals->doubleByteSystem ? CompareMbcsStrings(path.name.c_str(), name.c_str()) == 0
                                         : path.name == name;
}

PsdKnot KnotAt(const uint8_t* record, ZVFixedPoint size) {
    const auto points = [&](size_t offset, int64_t side) {
        return Fixed(std::clamp<int64_t>(BigEndian<int32_t>(record + offset) * side / (1 << 24), -INT32_MAX,
                                         INT32_MAX));
    };
    const auto point = [&](size_t offset) {
        return ZVFixedPoint{points(offset, size.v), points(offset + 4, size.h)};
    };
    return {point(2), point(10), point(18)};
}

template <class T> OwnedBlock<T> BlockOf(const std::vector<T>& items) {
    OwnedBlock<T> block;
    if (block.Allocate(int64_t(items.size() * sizeof(T))) == kNoError)
        std::ranges::copy(items, static_cast<T*>(block));
    return block;
}

Fixed FractionOf(Fixed value, Fixed from, Fixed to) {
    if (from == to) return -1;
    const double fraction = (double(value) - from) * (1 << 24) / (double(to) - from);
    return Fixed(std::clamp<double>(std::round(fraction), -0x10000000, 0x0FFFFFFF));
}

PsdSubpath SubpathOf(std::span<const ZVFixedPoint> points) {
    PsdSubpath subpath;
    if (points.size() < 4) return subpath;
    for (size_t i = 0; i + 4 <= points.size(); i += 4)
        subpath.knots.push_back({points[i ? i - 2 : 1], points[i], points[i + 1]});
    const ZVFixedPoint last = points.back(), beforeLast = points[points.size() - 2];
    subpath.closed = last.v == points[0].v && last.h == points[0].h;
    if (subpath.closed)
        subpath.knots[0].before = beforeLast;
    else
        subpath.knots.push_back({beforeLast, last, last});
    return subpath;
}
} // namespace

PsdPath* PsdPathList::FindClippingPath() {
    const auto found = std::ranges::find_if(
        paths, [&](const PsdPath& path) { return PsdPathNameEquals(path, clippingPathName); });
    return found == paths.end() ? nullptr : &*found;
}

void ParsePsdPathResource(std::span<const uint8_t> data, const std::string& name, ZVFixedPoint size,
                          PsdPathList& list) {
    const size_t count = data.size() / kPathRecordSize;
    if (count < 3) return;
    const auto record = [&](size_t index) { return data.data() + index * kPathRecordSize; };
    const auto selector = [&](size_t index) {
        return index < count ? BigEndian<int16_t>(record(index)) : -1;
    };
    PsdPath path;
    path.name = name;
    size_t at = 0;
    while (selector(at) >= kFillRuleRecord && selector(at) <= kInitialFillRecord) ++at;
    while (selector(at) == kClosedSubpath || selector(at) == kOpenSubpath) {
        const size_t knots = std::min<size_t>(BigEndian<uint16_t>(record(at) + 2), count - at - 1);
        ++at;
        // Open subpaths too go back to their first knot.
        for (size_t i = 0; i < knots; ++i) {
            const PsdKnot from = KnotAt(record(at + i), size),
                          to = KnotAt(record(at + (i + 1) % knots), size);
            path.points.insert(path.points.end(), {from.anchor, from.after, to.before, to.anchor});
        }
        path.subpathSizes.push_back(int32_t(4 * knots));
        at += knots;
    }
    if (!path.points.empty()) list.paths.push_back(std::move(path));
}

bool MakePsdPathObject(PsdPath& path, bool withPen) {
    const OwnedBlock<ZVFixedPoint> points = BlockOf(path.points);
    const OwnedBlock<int32_t> sizes = BlockOf(path.subpathSizes);
    if (!points || !sizes || path.subpathSizes.size() > INT16_MAX) return false;
    const PathDescription description{0, int16_t(path.subpathSizes.size()), sizes.Get(), points.Get(),
                                      int32_t(path.points.size())};
    constexpr PenRecord kThinPen{4096, 4096, 0, 0, 0, 2, 0, 0};
    const OwnedAttribute ink(host->NewFill(kFillColor, &hostGlobals->standardColor, sizeof(ColorSpec), ""));
    const OwnedAttribute line(withPen ? host->NewPlainLineStyle(&kThinPen) : AttributeRef{});
    // The colour is the outline's: a filled path would hide the picture that it belongs to.
    return host->NewPathObject(&description, {}, ink.Get(), line.Get(), &path.hostObject) == kNoError;
}

void AppendPsdPathToGroup(const PsdPath& path, ObjectRef group) {
    if (path.hostObject != kNoObject)
        hostGlobals->hostServices->groups->InsertGroupMember(group, path.hostObject, -1);
}

bool PlacePsdPathObject(const PsdPath& path) {
    return path.hostObject == kNoObject || host->InsertObject(path.hostObject) != -1;
}

void ConvertHostPath(PsdPath& path, ObjectRef object, const FixedRect& rectangle) {
    if (object == kNoObject) return;
    const OwnedObject copy(host->MakePathCopy(object));
    PathDescription description{};
    if (host->GetObjectOutline(copy ? copy.Get() : object, true, &description) != kNoError) return;
    const OwnedBlock<ZVFixedPoint> points(description.points);
    const OwnedBlock<int32_t> sizes(description.pointCounts);
    std::span<ZVFixedPoint> rest(static_cast<ZVFixedPoint*>(points), size_t(description.pointCount));
    for (ZVFixedPoint& point : rest)
        point = {FractionOf(point.v, rectangle.top, rectangle.bottom),
                 FractionOf(point.h, rectangle.left, rectangle.right)};
    path.subpaths.clear();
    for (int32_t i = 0; i < description.pathCount; ++i) {
        path.subpaths.push_back(SubpathOf(rest.first(size_t(sizes[i]))));
        rest = rest.subspan(size_t(sizes[i]));
    }
}

size_t CountPathKnotPoints(const PsdPath& path) {
    size_t knots = 0;
    for (const PsdSubpath& subpath : path.subpaths) knots += subpath.knots.size();
    return 3 * knots;
}
