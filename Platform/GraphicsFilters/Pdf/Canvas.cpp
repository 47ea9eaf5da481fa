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

void Canvas::Write(Item& item) {
    std::visit(Overloaded{[&](Shape& shape) { writer.Draw(shape.path, shape.style); },
                          [&](Clip& clip) { writer.PushClip(std::move(clip.path)); },
                          [&](Group& group) { writer.PushGroup(group.transparency); },
                          [&](End) { writer.Pop(); }, [&](const auto& other) { writer.Draw(other); }},
               item);
}

void Canvas::Flush() {
    std::optional<Entry> entry = std::exchange(filled, std::nullopt);
    if (!entry) return;
    if (entry->opacity < 1) writer.PushGroup({entry->opacity});
    Write(entry->item);
    if (entry->opacity < 1) writer.Pop();
}

void Canvas::Add(Item item, float opacity) {
    if (!tiles.empty()) return tiles.back().entries.push_back({std::move(item), opacity});
    Shape* const shape = std::get_if<Shape>(&item);
    Shape* const before = filled ? &std::get<Shape>(filled->item) : nullptr;
    if (std::get_if<End>(&item) && std::exchange(filledClip, std::nullopt)) return;
    if (shape && before && !before->style.pen && !shape->style.fill && opacity == filled->opacity &&
        shape->path == before->path) {
        before->style.pen = shape->style.pen;
        return Flush();
    }
    Flush();
    if (std::optional<Path> clip = std::exchange(filledClip, std::nullopt)) writer.PushClip(std::move(*clip));
    freshClip.reset();
    if (const Clip* const clip = std::get_if<Clip>(&item)) freshClip = clip->path;
    if (shape) {
        filled = {std::move(item), opacity};
        return;
    }
    if (opacity < 1) writer.PushGroup({opacity});
    Write(item);
    if (opacity < 1) writer.Pop();
}

bool Canvas::FillFreshClip(Paint paint, float opacity) {
    if (!freshClip || !tiles.empty()) return false;
    writer.Pop();
    filledClip = std::exchange(freshClip, std::nullopt);
    filled = {Shape{*filledClip, {.fill = std::move(paint)}}, opacity};
    return true;
}

void Canvas::EndTile() {
    if (tiles.empty()) return;
    const auto [tiling, entries] = std::move(tiles.back());
    tiles.pop_back();
    for (auto row = int64_t(tiling.firstRow); row <= int64_t(tiling.lastRow); ++row)
        for (auto column = int64_t(tiling.firstColumn); column <= int64_t(tiling.lastColumn); ++column)
            for (const Entry& entry : entries)
                Add(Moved(entry.item, tiling.across * double(column) + tiling.down * double(row)),
                    entry.opacity);
}

Box Canvas::VisibleArea() const {
    if (tiles.empty()) return writer.VisibleArea();
    return std::get<Clip>(tiles.back().entries.front().item).path.Bounds(); // a tile begins with its cell
}

} // namespace filters
