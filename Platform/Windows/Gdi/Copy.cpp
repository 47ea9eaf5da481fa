#include "Platform/Windows/Gdi/Copy.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Scan.h"
#include <algorithm>
#include <cstring>

namespace gdi {

namespace {

// Turns the values of one picture into those of another.
class Converter {
public:
    Converter(const DeviceContext& dc, const PixelSource& source) : source(source), target(*dc.Target()) {
        const bool targetIsMonochrome = dc.now.bitmap && dc.now.bitmap->IsMonochrome();
        toMonochrome = targetIsMonochrome && !source.monochrome;
        keeps = targetIsMonochrome == source.monochrome && source.pixels->IsLike(target);
        zero = dc.Resolve(dc.now.textColor);
        one = dc.Resolve(dc.now.backColor);
    }

    bool KeepsValues() const { return keeps; }

    Rgb ColorOf(uint32_t value) const {
        return !source.monochrome ? source.pixels->RgbAt(value) : value ? one : zero;
    }

    uint32_t ValueOf(Rgb rgb) {
        if (toMonochrome) return rgb == source.background;
        if (rgb != lastColor) {
            lastColor = rgb;
            lastValue = target.ValueOf(rgb);
        }
        return lastValue;
    }

private:
    const PixelSource& source;
    const Pixels& target;
    bool toMonochrome, keeps;
    Rgb zero, one;
    Rgb lastColor = ~0u;
    uint32_t lastValue = 0;
};

struct Span {
    int first, end;
    friend bool operator==(Span, Span) = default;
};

// Which pixels of the source go into each pixel of the target, along one axis.
class Axis {
public:
    Axis(int64_t to, int64_t toEnd, int64_t from, int64_t fromEnd)
        : start(std::min(to, toEnd)), size(std::abs(toEnd - to)), from(std::min(from, fromEnd)),
          sizeFrom(std::abs(fromEnd - from)), mirrored((toEnd < to) != (fromEnd < from)) {}

    Span At(int position) const {
        const int64_t i = mirrored ? start + size - 1 - position : position - start;
        const int64_t first = i * sizeFrom / size, end = (i + 1) * sizeFrom / size;
        return {int(from + first), int(from + std::max(end, first + 1))};
    }

    // The part of the target inside the limits for which the source has pixels.
    Span Covered(int low, int high, int sourceSize) const {
        Span covered{int(std::max<int64_t>(low, start)), int(std::min<int64_t>(high, start + size))};
        const auto isOutside = [&](int position) {
            const Span span = At(position);
            return span.first < 0 || span.end > sourceSize;
        };
        while (covered.first < covered.end && isOutside(covered.first)) covered.first++;
        while (covered.first < covered.end && isOutside(covered.end - 1)) covered.end--;
        return covered;
    }

    bool Shrinks() const { return sizeFrom > size; }
    bool IsOneToOne() const { return sizeFrom == size && !mirrored; }

private:
    int64_t start, size, from, sizeFrom;
    bool mirrored;
};

// Pixels that fall together into one.
struct Merged {
    uint32_t red = 0, green = 0, blue = 0, count = 0;
    Rgb all = 0xFFFFFF, any = 0;

    void Add(Rgb rgb) {
        red += rgb >> 16;
        green += rgb >> 8 & 0xFF;
        blue += rgb & 0xFF;
        count++;
        all &= rgb;
        any |= rgb;
    }

    Rgb Result(int stretchMode) const {
        if (stretchMode == BLACKONWHITE) return all;
        if (stretchMode == WHITEONBLACK) return any;
        const uint32_t half = count / 2;
        return (red + half) / count << 16 | (green + half) / count << 8 | (blue + half) / count;
    }
};

// Gives rows of the source as the target will have them.
class Sampler {
public:
    Sampler(const DeviceContext& dc, const PixelSource& source, const Axis& columns, Span covered,
            bool shrinks)
        : pixels(*source.pixels), converter(dc, source), stretchMode(dc.now.stretchMode),
          merges(shrinks && stretchMode != COLORONCOLOR), isOneToOne(columns.IsOneToOne()) {
        for (int x = covered.first; x < covered.end; x++) spans.push_back(columns.At(x));
        left = std::min(spans.front().first, spans.back().first);
        row.resize(size_t(std::max(spans.front().end, spans.back().end) - left));
        values.resize(spans.size());
    }

    const uint32_t* Row(Span rows) {
        if (!(rows == lastRows)) {
            lastRows = rows;
            if (merges) {
                MergeRows(rows);
            } else {
                PickRow((rows.first + rows.end) / 2);
            }
        }
        return values.data();
    }

private:
    uint32_t* Read(int y) {
        pixels.Read(left, y, int(row.size()), row.data());
        return row.data() - left;
    }

    void PickRow(int y) {
        if (isOneToOne && converter.KeepsValues())
            return pixels.Read(left, y, int(values.size()), values.data());
        const uint32_t* from = Read(y);
        for (size_t i = 0; i < spans.size(); i++) {
            const uint32_t value = from[(spans[i].first + spans[i].end) / 2];
            values[i] = converter.KeepsValues() ? value : converter.ValueOf(converter.ColorOf(value));
        }
    }

    void MergeRows(Span rows) {
        std::vector<Merged> merged(spans.size());
        for (int y = rows.first; y < rows.end; y++) {
            const uint32_t* from = Read(y);
            for (size_t i = 0; i < spans.size(); i++) {
                for (int x = spans[i].first; x < spans[i].end; x++) merged[i].Add(converter.ColorOf(from[x]));
            }
        }
        for (size_t i = 0; i < spans.size(); i++)
            values[i] = converter.ValueOf(merged[i].Result(stretchMode));
    }

    const Pixels& pixels;
    Converter converter;
    int stretchMode;
    bool merges, isOneToOne;
    int left;
    Span lastRows{-1, -1};
    std::vector<Span> spans;
    std::vector<uint32_t> row, values;
};

// Combines runs of pixels with the target by an operation.
class Combiner {
public:
    Combiner(DeviceContext& dc, const PixelSource& source, DWORD code)
        : target(*dc.Target()), clip(dc.VisibleClip()), operation(uint8_t(code >> 16)),
          copies(code == SRCCOPY), missing(target.opaque & ~source.pixels->opaque), brush(dc, *dc.now.brush) {
    }

    // The source's values belong to the run's pixels from the left on.
    void Run(int y, int left, int right, const uint32_t* source) {
        clip.Cut(y, left, right, [&](int from, int to) {
            const int count = to - from;
            const uint32_t* pattern = operation.NeedsPattern() ? brush.Values(from, y, count) : nullptr;
            const uint32_t* values = source + (from - left);
            OpenRun pixels(target, from, y, count, room);
            if (copies) {
                std::transform(values, values + count, pixels.begin(),
                               [bits = missing](uint32_t value) { return value | bits; });
                return;
            }
            for (int i = 0; i < count; i++) {
                pixels[i] = operation(pattern ? pattern[i] : 0, values[i], pixels[i], target.opaque);
            }
        });
    }

private:
    const Pixels& target;
    const Clip& clip;
    RasterOperation operation;
    bool copies;
    uint32_t missing; // of an opaque value
    Ink brush;
    std::vector<uint32_t> room;
};

void CopyUpright(DeviceContext& dc, POINT topLeft, POINT bottomRight, const PixelSource& source,
                 DWORD operation) {
    const RECT& from = source.box;
    const Axis columns(topLeft.x, bottomRight.x, from.left, from.right);
    const Axis rows(topLeft.y, bottomRight.y, from.top, from.bottom);
    const RECT& visible = dc.VisibleClip().Box();
    const Span x = columns.Covered(visible.left, visible.right, source.pixels->width);
    const Span y = rows.Covered(visible.top, visible.bottom, source.pixels->height);
    if (x.first >= x.end) return;
    Sampler sampler(dc, source, columns, x, columns.Shrinks() || rows.Shrinks());
    Combiner combiner(dc, source, operation);
    for (int row = y.first; row < y.end; row++) combiner.Run(row, x.first, x.end, sampler.Row(rows.At(row)));
}

// Takes the nearest pixel of the source for each one inside a turned or slanted frame.
void CopyTurned(DeviceContext& dc, const Matrix& toTarget, const PixelSource& source, DWORD operation) {
    const RECT& r = source.box;
    Outline frame;
    for (const POINT corner :
         {POINT{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}) {
        frame.points.push_back(toTarget({double(corner.x), double(corner.y)}));
    }
    frame.EndFigure(true);
    const Matrix toSource = toTarget.Inverse();
    const RECT has =
        Intersection(source.pixels->Bounds(), {std::min(r.left, r.right), std::min(r.top, r.bottom),
                                               std::max(r.left, r.right), std::max(r.top, r.bottom)});
    if (IsEmpty(has)) return;
    Converter converter(dc, source);
    Combiner combiner(dc, source, operation);
    std::vector<uint32_t> values;
    ScanInside(frame, ALTERNATE, dc.VisibleClip().Box(), [&](int y, int left, int right) {
        values.resize(size_t(right - left));
        for (int x = left; x < right; x++) {
            // From one pixel's middle to the other's.
            const POINT from = Rounded(toSource({x + 0.5, y + 0.5}) - Vector{0.5, 0.5});
            const int column = std::clamp(from.x, has.left, has.right - 1);
            const int row = std::clamp(from.y, has.top, has.bottom - 1);
            uint32_t& value = values[size_t(x - left)];
            source.pixels->Read(column, row, 1, &value);
            if (!converter.KeepsValues()) value = converter.ValueOf(converter.ColorOf(value));
        }
        combiner.Run(y, left, right, values.data());
    });
}

} // namespace

void CopyPixels(DeviceContext& dc, const Matrix& toDevice, const PixelSource& source, DWORD operation) {
    const RECT& box = source.box;
    if (!dc.Target() || box.left == box.right || box.top == box.bottom) return;
    if (source.pixels->bits == dc.Target()->bits) {
        // What is read must not have been changed by what is written.
        Pixels copy = *source.pixels;
        std::vector<uint8_t> storage(size_t(std::abs(copy.stride) * copy.height));
        copy.stride = std::abs(copy.stride);
        copy.bits = storage.data();
        const int top = std::max(std::min(box.top, box.bottom), 0);
        const int bottom = std::min(std::max(box.top, box.bottom), copy.height);
        for (int y = top; y < bottom; y++)
            std::memcpy(copy.Row(y), source.pixels->Row(y), size_t(copy.stride));
        PixelSource safe = source;
        safe.pixels = &copy;
        CopyPixels(dc, toDevice, safe, operation);
        return;
    }
    const Matrix toTarget = toDevice * Matrix{1, 0, 0, 1, double(dc.origin.x), double(dc.origin.y)};
    if (!toTarget.IsUpright()) {
        CopyTurned(dc, toTarget, source, operation);
        return;
    }
    const POINT topLeft = Rounded(toTarget({double(box.left), double(box.top)}));
    const POINT bottomRight = Rounded(toTarget({double(box.right), double(box.bottom)}));
    if (topLeft.x != bottomRight.x && topLeft.y != bottomRight.y) {
        CopyUpright(dc, topLeft, bottomRight, source, operation);
    }
}

} // namespace gdi
