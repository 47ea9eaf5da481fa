#include "Platform/Host/Ground/Mathematics/PointLists.h"

#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <algorithm>

Block<PointList> NewPointList(const std::vector<ZVFixedPoint>& points) {
    const int32_t count = int32_t(points.size());
    const Block<PointList> list = AllocateBlock(int64_t(PointListSize(count)), kMovable);
    if (!list) return {};
    list->reserved = 0;
    list->count = count;
    std::copy(points.begin(), points.end(), list->points);
    return list;
}
