#include "Platform/Host/Document/Views/QuickDraw.h"

#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/View.h"

#include <array>
#include <optional>
#include <vector>

namespace {
enum Operation : uint16_t {
    kSetClip = 0x01,
    kLine = 0x20,
    kFrameRect = 0x30,
    kPaintOval = 0x51,
    kEnd = 0xFF
};

// With the bytes that follow each. Those that have no name here draw nothing.
constexpr struct {
    uint16_t operation;
    size_t size;
} kSizes[] = {{0x00, 0}, {0x11, 2}, {0x1E, 0}, {kLine, 8}, {kFrameRect, 8}, {kPaintOval, 8}, {0x0C00, 24}};

// Big-endian words; past the end they are 0.
class Words {
public:
    explicit Words(std::span<const uint8_t> bytes) : bytes(bytes) {}

    int16_t Next() {
        if (bytes.size() < 2) return 0;
        const auto word = int16_t(bytes[0] << 8 | bytes[1]);
        bytes = bytes.subspan(2);
        return word;
    }
    bool Skip(size_t size) {
        if (size > bytes.size()) return false;
        bytes = bytes.subspan(size);
        return true;
    }
    std::array<int16_t, 4> Peek() const {
        Words ahead = *this;
        return {ahead.Next(), ahead.Next(), ahead.Next(), ahead.Next()};
    }
    bool IsAtEnd() const { return bytes.size() < 2; }

private:
    std::span<const uint8_t> bytes;
};

struct Drawn {
    uint16_t operation;
    std::array<int16_t, 4> sides; // top, left, bottom, right
};

std::optional<std::vector<Drawn>> ReadShapes(Words words) {
    std::vector<Drawn> shapes;
    while (!words.IsAtEnd()) {
        const auto operation = uint16_t(words.Next());
        if (operation == kEnd) return shapes;
        // A clip begins with its own size.
        size_t size = operation == kSetClip ? uint16_t(words.Peek()[0]) : SIZE_MAX;
        for (const auto& known : kSizes)
            if (known.operation == operation) size = known.size;
        shapes.push_back({operation, words.Peek()});
        if (!words.Skip(size)) return std::nullopt;
    }
    return std::nullopt;
}
} // namespace

bool DrawQuickDrawPicture(std::span<const uint8_t> picture, const FixedRect& bounds) {
    Words words(picture);
    words.Next(); // its size
    const std::array<int16_t, 4> frame = words.Peek();
    const double height = frame[2] - frame[0], width = frame[3] - frame[1];
    if (!words.Skip(sizeof frame) || height <= 0 || width <= 0) return false;
    const std::optional<std::vector<Drawn>> shapes = ReadShapes(words);
    if (!shapes) return false;

    const auto down = [&](int16_t v) {
        return bounds.top + ToFixed((v - frame[0]) / height * ToPoints(bounds.bottom - bounds.top));
    };
    const auto across = [&](int16_t h) {
        return bounds.left + ToFixed((h - frame[1]) / width * ToPoints(bounds.right - bounds.left));
    };
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    ColorSpec black;
    MakeColorFromRGB({0, 0, 0}, &black);
    procs.ResetViewPen();
    procs.SetViewFill(kFillColor, &black, sizeof black, nullptr);
    for (const auto& [operation, sides] : *shapes) {
        const FixedRect rect{down(sides[0]), across(sides[1]), down(sides[2]), across(sides[3])};
        if (operation == kLine) procs.DrawViewLine({rect.top, rect.left}, {rect.bottom, rect.right});
        if (operation == kFrameRect) procs.DrawViewRect(kDrawFrame, &rect);
        if (operation == kPaintOval) procs.DrawViewOval(kDrawFill, &rect);
    }
    return true;
}
