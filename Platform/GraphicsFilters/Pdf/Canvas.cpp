#include "Platform/GraphicsFilters/Pdf/Canvas.h"

namespace filters {
namespace {
template <class... Cases> struct Overloaded : Cases... { using Cases::operator()...; };
template <class... Cases> Overloaded(Cases...) -> Overloaded<Cases...>;

Canvas::Item Moved(Canvas::Item item, Point by) {
    std::visit(Overloaded{[&](Canvas::Shape& shape) { shape.path.MoveBy(by); },
                          [&](Canvas::Clip& clip) { clip.path.MoveBy(by); },
                          [&](Text& text) { text.origin = text.origin + by; },
                          [&](Raster& raster) {
                              for (Point* corner : {&raster.corner, &raster.rowEnd, &raster.columnEnd})
                                  *corner = *corner + by;
                          },
                          [](auto&) {}},
               item);
    return item;
}
} // namespace

void Canvas::Flush() {
    if (const std::optional<Shape> shape = std::exchange(filled, std::nullopt))
        writer.Draw(shape->path, shape->style);
}

void Canvas::Add(Item item) {
    if (!tiles.empty()) return tiles.back().items.push_back(std::move(item));
    Shape* const shape = std::get_if<Shape>(&item);
    if (shape && filled && !shape->style.fill && shape->path == filled->path) {
        filled->style.pen = shape->style.pen;
        return Flush();
    }
    Flush();
    std::visit(Overloaded{[&](Shape& own) {
                              filled = std::move(own);
                              if (filled->style.pen) Flush();
                          },
                          [&](Clip& clip) { writer.PushClip(std::move(clip.path)); },
                          [&](Group) { writer.PushGroup(); }, [&](End) { writer.Pop(); },
                          [&](const auto& other) { writer.Draw(other); }},
               item);
}

void Canvas::EndTile() {
    constexpr double kMostRepeated = 200000, kFarthestCell = 1e9;
    if (tiles.empty()) return;
    const auto [tiling, items] = std::move(tiles.back());
    tiles.pop_back();
    const double count = (tiling.lastColumn - tiling.firstColumn + 1) *
                         (tiling.lastRow - tiling.firstRow + 1) * double(items.size());
    if (!(count > 0 && count + double(repeated) <= kMostRepeated) || tiling.lastRow < tiling.firstRow ||
        std::abs(tiling.firstRow) + std::abs(tiling.firstColumn) > kFarthestCell)
        return writer.session.NoteLoss("very fine patterns are left out");
    repeated += size_t(count);
    for (auto row = int64_t(tiling.firstRow); row <= int64_t(tiling.lastRow); ++row)
        for (auto column = int64_t(tiling.firstColumn); column <= int64_t(tiling.lastColumn); ++column)
            for (const Item& item : items)
                Add(Moved(item, tiling.across * double(column) + tiling.down * double(row)));
}

Box Canvas::VisibleArea() const {
    if (tiles.empty()) return writer.VisibleArea();
    return std::get<Clip>(tiles.back().items.front()).path.Bounds(); // a tile begins with its cell
}

} // namespace filters
