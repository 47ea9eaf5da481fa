#include "TOOLPROJ/brushwork/Fills/SeedFill.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"

#include <cstdlib>

namespace {
constexpr uint8_t kEdgeValue = 96;

Status ReadColor(std::span<const ChannelRef> channels, int32_t x, int32_t y, std::vector<uint8_t>& color) {
    color.resize(channels.size());
    for (size_t i = 0; i < channels.size(); ++i)
        if (const Status status = ReadPixels(channels[i], {y, x, y + 1, x + 1}, {&color[i], 1}))
            return status;
    return kNoError;
}

WIDE_LOOPS void AddDistances(size_t count, const uint8_t* pixels, int32_t from,
                             uint16_t* __restrict distances) {
    for (size_t i = 0; i < count; ++i) distances[i] = uint16_t(distances[i] + std::abs(pixels[i] - from));
}

WIDE_LOOPS void JudgeDistances(size_t count, const uint16_t* distances, int32_t most,
                               uint8_t* __restrict states) {
    for (size_t i = 0; i < count; ++i) states[i] = distances[i] > most ? Region::kTooFar : Region::kOpen;
}

WIDE_LOOPS void ClearPixelsOutsideRange(size_t count, const uint8_t* pixels, ChannelRange range,
                                        uint8_t* __restrict marks) {
    for (size_t i = 0; i < count; ++i)
        marks[i] = pixels[i] < range.low || pixels[i] > range.high ? 0 : marks[i];
}

WIDE_LOOPS void StatesToMask(size_t count, uint8_t* states, uint8_t fillValue) {
    for (size_t i = 0; i < count; ++i)
        states[i] = states[i] == Region::kFilled ? fillValue : states[i] == Region::kEdge ? kEdgeValue : 0;
}

struct ColorJudge {
    std::span<const ChannelRef> channels;
    std::span<const uint8_t> start;
    int32_t threshold;
    ChannelRef stopsWhereClear;

    Status operator()(const PixelRect& rect, uint8_t* states) const {
        const size_t count = size_t(Area(rect));
        std::vector<uint8_t> pixels(count);
        std::vector<uint16_t> distances(count);
        const auto read = [&](ChannelRef channel) {
            return ReadPixels(channel, rect, {pixels.data(), Width(rect)});
        };
        for (size_t i = 0; i < channels.size(); ++i) {
            if (const Status status = read(channels[i])) return status;
            AddDistances(count, pixels.data(), start[i], distances.data());
        }
        JudgeDistances(count, distances.data(), threshold, states);
        if (!stopsWhereClear) return kNoError;
        if (const Status status = read(stopsWhereClear)) return status;
        for (size_t i = 0; i < count; ++i)
            if (pixels[i] == 0) states[i] = Region::kBlocked;
        return kNoError;
    }
};

// 0 or 255 when the tiles of one value settle it, else kTileMixed.
int32_t JudgeTile(std::span<const ChannelRef> channels, const ChannelRanges& ranges, int32_t tile) {
    int32_t verdict = kFull;
    for (size_t i = 0; i < channels.size(); ++i) {
        const bool hasBytes = Channels().GetChannelDepth(channels[i]) == 8;
        const int32_t value = hasBytes ? Channels().GetChannelTileValue(channels[i], tile) : kTileMixed;
        if (value < 0)
            verdict = kTileMixed;
        else if (value < ranges[i].low || value > ranges[i].high)
            return 0;
    }
    return verdict;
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
    std::vector<uint8_t> start;
    if (const Status status = ReadColor(fill.channels, fill.x, fill.y, start)) return status;
    ColorJudge judge{fill.channels, start, fill.tolerance * int32_t(start.size()), {}};
    if (fill.firstIsTransparency) {
        const bool isClear = start[0] == 0;
        if (isClear && !fill.paintsTransparency) return kNoError;
        if (isClear)
            judge = {judge.channels.first(1), judge.start.first(1), 1, {}};
        else if (fill.paintsTransparency)
            judge.stopsWhereClear = fill.channels[0];
        else
            judge = {judge.channels.subspan(1), judge.start.subspan(1), judge.threshold - fill.tolerance, {}};
    }
    Region region(fill.bounds, judge, fill.antiAlias);
    const Status status = region.Spread(fill.x, fill.y);
    return status ? status : region.Write(destination, fill.fillValue, marked);
}

void WidenChannelRanges(ChannelRanges& ranges, int32_t tolerance) {
    for (ChannelRange& range : ranges) range = {range.low - tolerance, range.high + tolerance};
}

Status MarkPixelsInRanges(std::span<const ChannelRef> channels, const ChannelRanges& ranges,
                          const PixelRect& rect, uint8_t* marks) {
    std::vector<uint8_t> pixels(size_t(Area(rect)));
    std::fill_n(marks, pixels.size(), kFull);
    for (size_t i = 0; i < channels.size(); ++i) {
        if (const Status status = ReadPixels(channels[i], rect, {pixels.data(), Width(rect)})) return status;
        ClearPixelsOutsideRange(pixels.size(), pixels.data(), ranges[i], marks);
    }
    return kNoError;
}

Status SelectSimilarTiles(std::span<const ChannelRef> channels, const ChannelRanges& ranges,
                          ChannelRef destination) {
    Status status = kNoError;
    for (int32_t tile = 1; tile <= Channels().CountChannelTiles(destination) && !status; ++tile) {
        if (const int32_t value = JudgeTile(channels, ranges, tile); value != kTileMixed) {
            status = Channels().SetChannelTileValue(destination, tile, value);
            continue;
        }
        PixelRect rect;
        Channels().GetChannelTileOrigin(destination, tile, &rect);
        TileBuffer marks;
        status = MarkPixelsInRanges(channels, ranges, rect, marks.data());
        if (!status) status = WritePixels(destination, rect, {marks.data(), Width(rect)});
    }
    return status;
}

Status MarkPixelsWithinTolerance(int32_t x, int32_t y, std::span<const ChannelRef> channels,
                                 ChannelRef destination, int32_t tolerance) {
    std::vector<uint8_t> start;
    if (const Status status = ReadColor(channels, x, y, start)) return status;
    ChannelRanges ranges;
    for (const uint8_t value : start) ranges.push_back({value, value});
    WidenChannelRanges(ranges, tolerance);
    return SelectSimilarTiles(channels, ranges, destination);
}
