// Putting colours on pixels: brushes, raster operations and smooth edges.
#pragma once

#include "Platform/Windows/Gdi/DeviceContext.h"

namespace gdi {

// How pattern, source and destination make the new pixel, bit by bit: an operation's third byte has the
// result for each of the eight cases.
class RasterOperation {
public:
    explicit RasterOperation(uint8_t code) : code(code) {
        for (int i = 0; i < 8; i++) results[i] = code >> i & 1 ? ~0u : 0;
    }
    // A mode of SetROP2, whose pen is the pattern here.
    static RasterOperation OfPen(int rop2);

    uint32_t operator()(uint32_t pattern, uint32_t source, uint32_t destination) const {
        const auto choose = [](uint32_t bits, uint32_t one, uint32_t zero) {
            return zero ^ (bits & (one ^ zero));
        };
        const auto bySource = [&](const uint32_t* r) {
            return choose(source, choose(destination, r[3], r[2]), choose(destination, r[1], r[0]));
        };
        return choose(pattern, bySource(results + 4), bySource(results));
    }

    // The same for values of which some bits are an opacity. A pixel keeps it when all of its colour counts,
    // as when it is inverted, and else becomes opaque.
    uint32_t operator()(uint32_t pattern, uint32_t source, uint32_t destination, uint32_t opaque) const {
        const uint32_t value = (*this)(pattern, source, destination);
        if (!opaque) return value;
        const uint32_t counts = (*this)(pattern, source, 0) ^ (*this)(pattern, source, ~0u);
        return (value & ~opaque) | ((counts | opaque) == ~0u ? destination & opaque : opaque);
    }

    bool NeedsPattern() const { return (code >> 4) != (code & 15); }
    bool NeedsSource() const { return (code >> 2 & 0x33) != (code & 0x33); }

private:
    uint8_t code;
    uint32_t results[8];
};

// A brush as the pixel values that it gives a context's target.
class Ink {
public:
    Ink(const DeviceContext& dc, const Brush& brush);

    bool IsNone() const { return none; }
    bool IsSolid() const { return !pattern; }
    uint32_t Value() const { return value; }
    // The values of a run in the target, and, when the background shows through, which pixels are painted at
    // all (else null). They last until the next call.
    const uint32_t* Values(int x, int y, int count);
    const uint8_t* Painted() const { return seeThrough ? painted.data() : nullptr; }

private:
    void ReadRow(int patternY);

    bool none = false, seeThrough = false;
    uint32_t value = 0;
    const Pixels* pattern = nullptr;
    const Pixels* target;
    bool twoColors = false; // the pattern has one bit a pixel, which chooses one of these
    uint32_t twoValues[2];
    POINT origin;
    int rowRead = -1;
    std::vector<uint32_t> row, values;
    std::vector<uint8_t> painted;
};

// Draws runs of pixels, given in device coordinates, inside the clip.
class Painter {
public:
    Painter(DeviceContext& dc, const Brush& brush, int rop2);
    Painter(DeviceContext& dc, const Brush& brush) : Painter(dc, brush, dc.now.rop2) {}

    bool DrawsNothing() const { return !target || ink.IsNone(); }
    RECT Bounds() const { return Moved(clip.Box(), -origin.x, -origin.y); }
    void operator()(int y, int left, int right);

private:
    void Paint(int y, int left, int right);

    const Pixels* target;
    const Clip& clip;
    POINT origin;
    Ink ink;
    RasterOperation operation;
    uint32_t keep = 0, flip = 0; // for a solid brush: new = (old & keep) ^ flip
    std::vector<uint32_t> room;
};

// Fills figures, given in device coordinates.
void Fill(DeviceContext& dc, const Outline& outline, int fillMode, const Brush& brush);

// Draws a device rectangle.
void FillBox(Painter& painter, const RECT& box);

} // namespace gdi
