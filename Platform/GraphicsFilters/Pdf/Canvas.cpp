#include "Platform/GraphicsFilters/Pdf/Canvas.h"

#include "Platform/GraphicsFilters/Pdf/Images.h"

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

bool IsCut(const Box& bounds, const std::vector<Path>& clips) {
    return std::ranges::any_of(clips, [&](const Path& clip) {
        return clip.contours.size() != 1 || !clip.contours[0].IsUprightRectangle() ||
               !clip.Bounds().Holds(bounds);
    });
}

bool IsSame(const Path& path, const Path& other) {
    constexpr double kUnseen = 0.01; // points
    return path.contours.size() == 1 && other.contours.size() == 1 &&
           std::ranges::equal(path.contours[0].points, other.contours[0].points,
                              [](Point a, Point b) { return (a - b).Length() < kUnseen; });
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
    EndLine();
    FlushShape();
}

void Canvas::FlushShape() {
    std::optional<Entry> entry = std::exchange(filled, std::nullopt);
    if (!entry) return;
    if (entry->opacity < 1) writer.PushGroup({entry->opacity});
    Write(entry->item);
    if (entry->opacity < 1) writer.Pop();
}

void Canvas::Add(const Line& line, float opacity) {
    if (open && open->opacity == opacity && !IsCut(line.Bounds(), open->clips) && open->line.Join(line))
        return;
    EndLine();
    if (tiles.empty() && !filledClip && !writer.IsCut(line.Bounds())) {
        open = OpenLine{line, opacity};
        return;
    }
    Add(line.TextOf(writer.faces), opacity);
}

void Canvas::EndLine() {
    const std::optional<OpenLine> ended = std::exchange(open, std::nullopt);
    if (!ended) return;
    Put(ended->line.TextOf(writer.faces), ended->opacity);
    for (const Path& clip : ended->clips) Put(Clip{clip}, 1);
}

// Whether the line can stay open over an item, which is written before it or not at all.
bool Canvas::PassesLine(const Item& item) {
    const auto passes = [&](const Box& bounds) {
        return bounds.Within(open->line.Bounds()).IsEmpty() && !IsCut(bounds, open->clips);
    };
    return std::visit(Overloaded{[&](const Shape& shape) {
                                     const double pen = shape.style.pen ? shape.style.pen->width / 2 : 0;
                                     return passes(shape.path.Bounds().Widened(pen));
                                 },
                                 [&](const Raster& raster) {
                                     Box bounds;
                                     for (const Point corner :
                                          {raster.corner, raster.rowEnd, raster.columnEnd,
                                           raster.rowEnd + raster.columnEnd - raster.corner})
                                         bounds.Include(corner);
                                     return passes(bounds);
                                 },
                                 [&](End) { return bracketsClip.empty() || bracketsClip.back(); },
                                 [](const auto&) { return false; }},
                      item);
}

void Canvas::Add(Item item, float opacity) {
    if (Raster* const raster = std::get_if<Raster>(&item); raster && ink) GiveColour(*raster, *ink);
    if (!tiles.empty()) return tiles.back().entries.push_back({std::move(item), opacity});
    if (open) {
        if (Clip* const clip = std::get_if<Clip>(&item)) return open->clips.push_back(std::move(clip->path));
        if (std::get_if<End>(&item) && !open->clips.empty()) return open->clips.pop_back();
        if (!PassesLine(item)) EndLine();
    }
    Put(std::move(item), opacity);
}

void Canvas::Put(Item item, float opacity) {
    if (std::get_if<Clip>(&item) || std::get_if<Group>(&item))
        bracketsClip.push_back(std::get_if<Clip>(&item));
    if (std::get_if<End>(&item) && !bracketsClip.empty()) bracketsClip.pop_back();
    Shape* const shape = std::get_if<Shape>(&item);
    Shape* const before = filled ? &std::get<Shape>(filled->item) : nullptr;
    if (std::get_if<End>(&item) && std::exchange(filledClip, std::nullopt)) return;
    if (shape && before && !before->style.pen && !shape->style.fill && opacity == filled->opacity &&
        shape->path == before->path) {
        before->style.pen = shape->style.pen;
        return FlushShape();
    }
    FlushShape();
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
    if (!FreshClip()) return false;
    writer.Pop();
    filledClip = std::exchange(freshClip, std::nullopt);
    filled = {Shape{*filledClip, {.fill = std::move(paint)}}, opacity};
    return true;
}

// A pattern of plain shapes: each lies in all cells before the next one is drawn. False when it holds more.
bool Canvas::AddJoined(const Tile& tile) {
    const Path& cell = std::get<Clip>(tile.entries.front().item).path;
    const auto isCell = [&](const Entry& entry) { // some programs have it twice
        const Clip* const clip = std::get_if<Clip>(&entry.item);
        return clip && IsSame(clip->path, cell);
    };
    const auto isPlain = [](const Entry& entry) {
        const Shape* const shape = std::get_if<Shape>(&entry.item);
        return shape && !shape->style.pen && shape->style.fill && !shape->style.fill->gradient;
    };
    const auto first = std::ranges::find_if_not(tile.entries, isCell);
    const auto last = std::find_if_not(first, tile.entries.end(), isPlain);
    if (last - first + 2 * (first - tile.entries.begin()) != std::ssize(tile.entries)) return false;
    const Box area = VisibleArea();
    std::vector<std::vector<Path>> joined; // the parts of each shape
    for (auto entry = first; entry != last; ++entry) {
        const Shape& shape = std::get<Shape>(entry->item);
        joined.push_back(tile.tiling.Joined(shape.path, shape.style.fillsAllItWindsRound, cell, area));
    }
    if (std::ranges::all_of(joined, &std::vector<Path>::empty)) return false;
    for (auto entry = first; entry != last; ++entry) {
        std::vector<Path>& parts = joined[size_t(entry - first)];
        for (Path& part : parts)
            Add(Shape{std::move(part), std::get<Shape>(entry->item).style}, entry->opacity);
        if (!parts.empty()) continue;
        tile.tiling.ForEach([&](Point by) {
            Add(Moved(Clip{cell}, by));
            Add(Moved(entry->item, by), entry->opacity);
            Add(End());
        });
    }
    return true;
}

void Canvas::EndTile() {
    if (tiles.empty()) return;
    EndLine();
    const Tile tile = std::move(tiles.back());
    tiles.pop_back();
    if (AddJoined(tile)) return;
    tile.tiling.ForEach([&](Point by) {
        for (const Entry& entry : tile.entries) Add(Moved(entry.item, by), entry.opacity);
    });
}

Box Canvas::VisibleArea() {
    EndLine();
    if (tiles.empty()) return writer.VisibleArea();
    return std::get<Clip>(tiles.back().entries.front().item).path.Bounds(); // a tile begins with its cell
}

} // namespace filters
