// Hatches and patterns. The host has no fills of these kinds, so they are drawn: lines or a picture, clipped.
#include "Platform/GraphicsFilters/Cgm/Reader.h"
#include "Platform/GraphicsFilters/Support/Rasters.h"

namespace filters::cgm {
namespace {
void DrawHatch(Reader& reader, const Box& area) {
    constexpr double kDiagonal = std::numbers::sqrt2 / 2, kLinesOnPage = 100;
    constexpr Point kDirections[] = {{1, 0}, {0, 1}, {kDiagonal, -kDiagonal}, {kDiagonal, kDiagonal}};
    constexpr unsigned kDirectionsOfIndex[] = {0b0001, 0b0010, 0b0100, 0b1000, 0b0011, 0b1100};
    const unsigned chosen =
        kDirectionsOfIndex[(uint32_t(reader.state.hatchIndex) - 1) % std::size(kDirectionsOfIndex)];
    const double spacing = reader.LongerSide() / kLinesOnPage;
    const Point centre{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    const double reach = Point{area.Width(), area.Height()}.Length() / 2;
    Path lines;
    for (size_t i = 0; i < std::size(kDirections); ++i) {
        if (!(chosen >> i & 1)) continue;
        const Point along = kDirections[i], across{-along.y, along.x};
        const double middle = centre.Along(across); // lines lie alike in all shapes
        for (auto line = int(std::ceil((middle - reach) / spacing)); line * spacing <= middle + reach;
             ++line) {
            const Point on = centre + across * (line * spacing - middle);
            lines.MoveTo(on - along * reach);
            lines.LineTo(on + along * reach);
        }
    }
    reader.writer.Draw(lines, {.pen = Pen{reader.Resolved(reader.state.fillColour), spacing / 10}});
}

// A pixel for each cell, or fewer when they are very small.
void DrawPattern(Reader& reader, const Box& area, const Cells& cells) {
    constexpr double kMostPixels = 2000, kFarthestCell = 1e9;
    const State& state = reader.state;
    const Point size = state.patternSize
                           ? Point{reader.Points(state.patternSize->x), reader.Points(state.patternSize->y)}
                           : Point{double(cells.columns), double(cells.rows)};
    const Point cell{std::max(size.x / cells.columns, area.Width() / kMostPixels),
                     std::max(size.y / cells.rows, area.Height() / kMostPixels)};
    const Point origin =
        reader.OnPage(state.fillReference.value_or(state.extent ? state.extent->first : Point()));
    const Point first{std::floor((area.left - origin.x) / cell.x),
                      std::floor((area.top - origin.y) / cell.y)};
    if (!(first.Length() < kFarthestCell && cell.Length() < kFarthestCell)) return;
    const Point corner = origin + Point{first.x * cell.x, first.y * cell.y};
    const auto count = [](double length, double step) {
        return int32_t(std::clamp(std::ceil(length / step), 1.0, kMostPixels + 1));
    };
    const int32_t columns = count(area.right - corner.x, cell.x),
                  rows = count(area.bottom - corner.y, cell.y);
    const auto wrapped = [](double index, int64_t period) {
        return (int64_t(index) % period + period) % period;
    };
    reader.writer.Draw(WithSharpPixels(
        {columns,
         rows,
         24,
         {},
         corner,
         corner + Point{columns * cell.x, 0},
         corner + Point{0, rows * cell.y},
         [&](int32_t row, uint8_t* pixels) {
             const auto* colours = &cells.colours[size_t(wrapped(first.y + row, cells.rows) * cells.columns)];
             for (int32_t column = 0; column < columns; ++column)
                 pixels = std::ranges::copy(colours[wrapped(first.x + column, cells.columns)], pixels).out;
         }}));
}
} // namespace

void DrawTexture(Reader& reader, const Path& outline) {
    const State& state = reader.state;
    const auto pattern = state.patterns.find(state.patternIndex);
    const bool hasPattern = state.interiorStyle == kInteriorPattern && pattern != state.patterns.end();
    if (!hasPattern && state.interiorStyle != kInteriorHatch) return;
    reader.writer.PushClip(outline);
    const Box area = reader.writer.VisibleArea();
    if (area.Width() > 0 && area.Height() > 0)
        hasPattern ? DrawPattern(reader, area, pattern->second) : DrawHatch(reader, area);
    reader.writer.Pop();
}

} // namespace filters::cgm
