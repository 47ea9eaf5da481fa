// Finding the connected pixels that belong with a clicked one.
#pragma once

#include "TOOLPROJ/brushwork/Fills/ComparedColors.h"

#include <functional>
#include <vector>

// A region that spreads from seeds to the left, right, up and down. Pixels are judged in bands of rows, each
// when the region first reaches it.
class Region {
public:
    enum State : uint8_t {
        kOpen,    // may be filled
        kTooFar,  // by its colour; where the region meets it, it becomes an edge
        kBlocked, // and never an edge
        kFilled,
        kEdge,
    };
    // Writes one of the first three for each pixel of a rectangle, row after row.
    using Judge = std::function<Status(const PixelRect& rect, uint8_t* states)>;

    Region(const PixelRect& bounds, Judge judge, bool marksEdges);

    Status Spread(int32_t x, int32_t y);
    // Into a channel that is all 0. `marked` is the rectangle around what was written.
    Status Write(ChannelRef destination, uint8_t fillValue, PixelRect* marked);

private:
    // A run of filled pixels, whose neighbours in the next row of a direction are still to be looked at.
    struct FillSegment {
        int16_t row, left, right, direction;
    };

    PixelRect BandRect(size_t band) const;
    Status Reach(int32_t row, uint8_t** states);
    void Scan(const FillSegment& segment, uint8_t* states);
    void MeetEdge(uint8_t* states, int32_t row, int32_t column);
    void Push(int32_t row, int32_t left, int32_t right, int32_t direction);

    const PixelRect bounds;
    const Judge judge;
    const bool marksEdges;
    std::vector<std::vector<uint8_t>> bands; // empty until reached
    std::vector<FillSegment> pending;
    PixelRect reached{};
};

struct SeedFill {
    PixelRect bounds;
    int32_t x, y;
    ComparedChannels compared;
    bool isBoundByOpacity; // as by a colour, when the transparency is edited, too
    int32_t tolerance;     // of the mean difference in a channel
    bool antiAlias;
    uint8_t fillValue;
};
// The connected pixels whose differences from the clicked one add up to no more than the tolerance allows.
Status SeedFillRegion(const SeedFill& fill, ChannelRef destination, PixelRect* marked);
