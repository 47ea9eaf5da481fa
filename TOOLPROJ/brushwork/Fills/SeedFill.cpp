#include "TOOLPROJ/brushwork/Fills/SeedFill.h"

#include "TOOLPROJ/brushwork/Frame/Painting.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"

#include <cstdlib>

namespace {
constexpr uint8_t kEdgeValue = 96;

WIDE_LOOPS void AddDistances(size_t count, const uint8_t* pixels, int32_t from,
                             uint16_t* __restrict distances) {
    for (size_t i = 0; i < count; ++i) distances[i] = uint16_t(distances[i] + std::abs(pixels[i] - from));
}

WIDE_LOOPS void JudgeDistances(size_t count, const uint16_t* distances, int32_t most,
                               uint8_t* __restrict states) {
    for (size_t i = 0; i < count; ++i) states[i] = distances[i] > most ? Region::kTooFar : Region::kOpen;
}

// The clicked colour is laid over white for each pixel, since a faint one tells its colour but roughly.
WIDE_LOOPS void AddSeenDistances(size_t count, const uint8_t* pixels, const uint8_t* opacities, int32_t from,
                                 uint16_t* __restrict distances) {
    for (size_t i = 0; i < count; ++i) {
        const int32_t opacity = opacities[i], slack = opacity < kFull;
        const int32_t shown = std::abs(pixels[i] - (kFull - opacity + Over255(opacity * from))) - slack;
        const int32_t distance = Quotient(std::max(shown, 0) * kFull, std::max(opacity, 1));
        distances[i] = uint16_t(distances[i] + std::min<int32_t>(distance, kFull));
    }
}

WIDE_LOOPS void StatesToMask(size_t count, uint8_t* states, uint8_t fillValue) {
    for (size_t i = 0; i < count; ++i)
        states[i] = states[i] == Region::kFilled ? fillValue : states[i] == Region::kEdge ? kEdgeValue : 0;
}

struct ColorJudge {
    const ComparedChannels& compared;
    std::vector<uint8_t> start; // the transparency comes last
    int32_t threshold;
    bool comparesOpacity;

    Status operator()(const PixelRect& rect, uint8_t* states) const {
        const size_t count = size_t(Area(rect));
        std::vector<uint8_t> opacities, pixels(count);
        std::vector<uint16_t> distances(count);
        if (const Status status = ReadOpacities(compared, rect, opacities)) return status;
        for (size_t i = 0; i < compared.channels.size(); ++i) {
            if (const Status status = ReadLevels(compared.channels[i], rect, pixels.data())) return status;
            if (compared.channels[i].isOverWhite)
                AddSeenDistances(count, pixels.data(), opacities.data(), start[i], distances.data());
            else
                AddDistances(count, pixels.data(), start[i], distances.data());
        }
        if (comparesOpacity) AddDistances(count, opacities.data(), start.back(), distances.data());
        JudgeDistances(count, distances.data(), threshold, states);
        for (size_t i = 0; i < opacities.size(); ++i)
            if (opacities[i] == 0) states[i] = Region::kBlocked;
        return kNoError;
    }
};

// Around a click where nothing is seen.
struct ClearJudge {
    ChannelRef transparency;

    Status operator()(const PixelRect& rect, uint8_t* states) const {
        const Status status = ReadPixels(transparency, rect, {states, Width(rect)});
        for (uint8_t& state : std::span(states, size_t(Area(rect))))
            state = state > kHardlySeen ? Region::kTooFar : Region::kOpen;
        return status;
    }
};

Status ReadStart(const SeedFill& fill, std::vector<uint8_t>& start) {
    const PixelRect pixel{fill.y, fill.x, fill.y + 1, fill.x + 1};
    std::vector<uint8_t> opacity;
    if (const Status status = ReadOpacities(fill.compared, pixel, opacity)) return status;
    for (const ComparedChannel& compared : fill.compared.channels) {
        uint8_t level;
        if (const Status status = ReadLevels(compared, pixel, &level)) return status;
        start.push_back(compared.isOverWhite ? uint8_t(WithoutWhite(level, opacity[0])) : level);
    }
    start.insert(start.end(), opacity.begin(), opacity.end());
    return kNoError;
}
} // namespace

Region::Region(const PixelRect& bounds, Judge judge, bool marksEdges)
    : bounds(bounds), judge(std::move(judge)), marksEdges(marksEdges),
      bands(size_t(bounds.bottom / kTileSide + 1)) {}

PixelRect Region::BandRect(size_t band) const {
    const int32_t top = int32_t(band) * kTileSide;
    return Intersection(bounds, PixelRect{top, bounds.left, top + kTileSide, bounds.right});
}

// Gives the states of a row, from the left edge of the bounds.
Status Region::Reach(int32_t row, uint8_t** states) {
    std::vector<uint8_t>& band = bands[size_t(row / kTileSide)];
    const PixelRect rect = BandRect(size_t(row / kTileSide));
    if (band.empty()) {
        band.resize(size_t(Area(rect)));
        if (const Status status = judge(rect, band.data())) return status;
    }
    *states = &band[size_t(row - rect.top) * size_t(Width(rect))];
    return kNoError;
}

void Region::Push(int32_t row, int32_t left, int32_t right, int32_t direction) {
    if (left <= right && row + direction >= bounds.top && row + direction < bounds.bottom)
        pending.push_back({int16_t(row), int16_t(left), int16_t(right), int16_t(direction)});
}

void Region::MeetEdge(uint8_t* states, int32_t row, int32_t column) {
    if (!marksEdges || column < 0 || column >= Width(bounds) || states[column] != kTooFar) return;
    states[column] = kEdge;
    reached = Union(reached, {row, column, row + 1, column + 1});
}

// Columns count from the left edge of the bounds here.
void Region::Scan(const FillSegment& segment, uint8_t* states) {
    const int32_t row = segment.row + segment.direction, width = Width(bounds);
    for (int32_t x = segment.left; x <= segment.right; ++x) {
        if (states[x] != kOpen) {
            MeetEdge(states, row, x);
            continue;
        }
        int32_t left = x;
        while (left > 0 && states[left - 1] == kOpen) --left;
        x = int32_t(std::find_if(states + x, states + width, [](uint8_t state) { return state != kOpen; }) -
                    states);
        std::fill(states + left, states + x, kFilled);
        reached = Union(reached, {row, left, row + 1, x});
        MeetEdge(states, row, left - 1);
        MeetEdge(states, row, x);
        Push(row, left, x - 1, segment.direction);
        // What overhangs the run that it came from may lead back.
        Push(row, left, segment.left - 1, -segment.direction);
        Push(row, segment.right + 1, x - 1, -segment.direction);
    }
}

Status Region::Spread(int32_t x, int32_t y) {
    uint8_t* states = nullptr;
    if (const Status status = Reach(y, &states)) return status;
    const int32_t column = x - bounds.left;
    if (states[column] != kOpen) return kNoError;
    Push(y, column, column, 1);
    Push(y + 1, column, column, -1);
    while (!pending.empty()) {
        const FillSegment segment = pending.back();
        pending.pop_back();
        if (const Status status = Reach(segment.row + segment.direction, &states)) return status;
        Scan(segment, states);
    }
    return kNoError;
}

Status Region::Write(ChannelRef destination, uint8_t fillValue, PixelRect* marked) {
    *marked = IsEmpty(reached) ? PixelRect{} : Moved(reached, 0, bounds.left);
    for (size_t band = 0; band < bands.size(); ++band) {
        const PixelRect whole = BandRect(band), rect = Intersection(whole, *marked);
        if (bands[band].empty() || IsEmpty(rect)) continue;
        StatesToMask(bands[band].size(), bands[band].data(), fillValue);
        const Rows mask =
            Rows{bands[band].data(), Width(whole)}.At(rect.top - whole.top, rect.left - whole.left);
        if (const Status status = WritePixels(destination, rect, mask)) return status;
        bands[band] = {};
    }
    return kNoError;
}

Status SeedFillRegion(const SeedFill& fill, ChannelRef destination, PixelRect* marked) {
    *marked = {};
    const ComparedChannels& compared = fill.compared;
    std::vector<uint8_t> start;
    if (const Status status = ReadStart(fill, start)) return status;
    const bool isClear = compared.transparency && start.back() == 0;
    if (isClear && !compared.isTransparencyEdited) return kNoError;
    const bool comparesOpacity =
        compared.isTransparencyEdited && (fill.isBoundByOpacity || compared.channels.empty());
    const int32_t threshold = fill.tolerance * int32_t(compared.channels.size() + comparesOpacity);
    const Region::Judge judge = isClear ? Region::Judge(ClearJudge{compared.transparency})
                                        : ColorJudge{compared, start, threshold, comparesOpacity};
    Region region(fill.bounds, judge, fill.antiAlias);
    const Status status = region.Spread(fill.x, fill.y);
    return status ? status : region.Write(destination, fill.fillValue, marked);
}
