#include "TOOLPROJ/HTML/Table/Regions.h"

#include <algorithm>
#include <utility>

namespace {
Rectangles Cluster(const Rectangles& rectangles) {
    Rectangles clusters;
    std::vector<bool> isUsed(rectangles.size());
    for (size_t first = 0; first < rectangles.size(); ++first) {
        if (isUsed[first]) continue;
        FixedRect all = rectangles[first];
        for (bool mayReachMore = true; std::exchange(mayReachMore, false);) {
            bool hasMissed = false;
            for (size_t i = first + 1; i < rectangles.size(); ++i) {
                const FixedRect& each = rectangles[i];
                if (isUsed[i]) continue;
                if (!RectsOverlap(all, each)) {
                    hasMissed = true;
                    continue;
                }
                all = {std::min(all.top, each.top), std::min(all.left, each.left),
                       std::max(all.bottom, each.bottom), std::max(all.right, each.right)};
                isUsed[i] = true;
                mayReachMore |= hasMissed;
            }
        }
        clusters.push_back(all);
    }
    return clusters;
}

// Of the two ways to split what lies around the hole, the one with the shorter cuts.
void AddPiecesAround(const FixedRect& region, const FixedRect& element, Rectangles& pieces) {
    const auto [top, left, bottom, right] = region;
    const FixedRect hole{std::max(top, element.top), std::max(left, element.left),
                         std::min(bottom, element.bottom), std::min(right, element.right)};
    const int64_t beside = (left < hole.left) + (right > hole.right);
    const int64_t aboveAndBelow = (top < hole.top) + (bottom > hole.bottom);
    const int64_t down = beside * (int64_t(bottom) - top) + aboveAndBelow * (int64_t(hole.right) - hole.left);
    const int64_t across =
        aboveAndBelow * (int64_t(right) - left) + beside * (int64_t(hole.bottom) - hole.top);
    const Rectangles downFirst{{top, left, bottom, hole.left},
                               {top, hole.right, bottom, right},
                               {top, hole.left, hole.top, hole.right},
                               {hole.bottom, hole.left, bottom, hole.right}};
    const Rectangles acrossFirst{{top, left, hole.top, right},
                                 {hole.bottom, left, bottom, right},
                                 {hole.top, left, hole.bottom, hole.left},
                                 {hole.top, hole.right, hole.bottom, right}};
    for (const FixedRect& piece : down < across ? downFirst : acrossFirst)
        if (piece.top < piece.bottom && piece.left < piece.right) pieces.push_back(piece);
}
} // namespace

void BuildPictureRegions(const Rectangles& overlapping, const Rectangles& elements, Rectangles& regions) {
    for (const FixedRect& cluster : Cluster(overlapping)) regions.push_back(cluster);
    // A cluster's empty corners may hold other regions.
    for (size_t before = 0; before != regions.size();) {
        before = regions.size();
        regions = Cluster(regions);
    }
    for (const FixedRect& element : elements)
        for (const FixedRect& region : std::exchange(regions, {}))
            RectsOverlap(region, element) ? AddPiecesAround(region, element, regions)
                                          : regions.push_back(region);
}

void KeepCoveringRegions(Rectangles& regions, const Rectangles& objects) {
    std::erase_if(regions, [&](const FixedRect& region) {
        return std::ranges::none_of(objects,
                                    [&](const FixedRect& each) { return RectsOverlap(region, each); });
    });
}
