#include "Platform/Host/Document/Views/DrawnPaths.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/SmoothClips.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <iterator>
#include <optional>

namespace {
DrawnLine LineOf(const ViewSettings& settings, AttributeRef style) {
    return {style, settings.penWidth, settings.lineCap, settings.lineJoin, settings.hasDash};
}

// As the line style gave it that was chosen last.
struct ChosenLine : DrawnLine {};

void NoteLineStyle(AttributeRef lineStyle) {
    standardDrawProcs.SetDrawLineStyle(lineStyle);
    State<ChosenLine>() = {LineOf(CurrentView().settings, lineStyle)};
}

bool IsSame(PathPoint a, PathPoint b) {
    return a.x == b.x && a.y == b.y;
}

bool IsSamePath(const ViewPath& a, const ViewPath& b) {
    return a.counts == b.counts && std::ranges::equal(a.points, b.points, IsSame);
}

// A straight one, in which no fill shows.
bool IsMereLine(const ViewPath& path) {
    return std::ranges::all_of(path.points, [&](PathPoint point) {
        return IsSame(point, path.points.front()) || IsSame(point, path.points.back());
    });
}

std::optional<DrawnPath> PathAsDrawn(int32_t kind, const ViewPath& path) {
    const ViewSettings& settings = CurrentView().settings;
    const ViewInk none{};
    const bool isFramed = kind & kDrawFrame && settings.lineStyle && settings.pen.visible;
    const ViewInk& fill = kind & kDrawFillWithPen ? settings.pen : kind & kDrawFill ? settings.fill : none;
    const bool isFilled = fill.visible && !IsMereLine(path);
    if (!isFramed && !isFilled) return {};

    const DrawnLine chosen = State<ChosenLine>();
    DrawnPath drawn{(isFramed ? kDrawFrame : 0) | (isFilled ? kDrawFill : 0),
                    path,
                    isFilled ? fill : none,
                    isFramed ? settings.pen : none,
                    LineOf(settings, chosen.style),
                    false};
    drawn.hasStyledLine = drawn.line == chosen;
    if (settings.hasMatrix) // the drawing's own
        std::ranges::transform(path.points, drawn.path.points.begin(), ToAffine(settings.matrix));
    return drawn;
}

bool Cross(PathPoint a, PathPoint b, PathPoint c, PathPoint d) {
    const auto side = [](PathPoint from, PathPoint to, PathPoint point) {
        return (to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x);
    };
    return side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;
}

// Whether a line runs through the inside of an area, not only along its edge.
bool RunsThrough(const Outline& line, const Outline& area) {
    constexpr double kFlatness = 0.25, kBesideEdge = 0.01;
    std::vector<std::vector<PathPoint>> edges;
    for (const Contour& contour : area) edges.push_back(Flatten(contour, kFlatness));
    for (const Contour& contour : line) {
        const std::vector<PathPoint> points = Flatten(contour, kFlatness);
        for (size_t i = 1; i < points.size(); ++i) {
            const PathPoint from = points[i - 1], to = points[i],
                            middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
            double distance = HUGE_VAL;
            for (const std::vector<PathPoint>& edge : edges)
                for (size_t k = 0; k < edge.size(); ++k) {
                    const PathPoint start = edge[k], end = edge[(k + 1) % edge.size()];
                    if (Cross(from, to, start, end)) return true;
                    distance = std::min(distance, DistanceToLine(middle, start, end));
                }
            if (distance > kBesideEdge && IsWithin(middle, area)) return true;
        }
    }
    return false;
}

bool IsSameInk(const ViewInk& a, const ViewInk& b) {
    return a.attribute == b.attribute && a.kind == b.kind &&
           std::memcmp(&a.color, &b.color, sizeof a.color) == 0;
}

bool HasSameLine(const DrawnPath& a, const DrawnPath& b) {
    return a.kind & b.kind & kDrawFrame && a.line == b.line && IsSameInk(a.pen, b.pen);
}

bool Touch(const DrawnPath& a, const DrawnPath& b) {
    const Fixed reach = Add(a.line.width, b.line.width);
    const FixedRect one = BoundsOf(a.path), other = BoundsOf(b.path);
    return one.top <= Add(other.bottom, reach) && other.top <= Add(one.bottom, reach) &&
           one.left <= Add(other.right, reach) && other.left <= Add(one.right, reach);
}

// Modules fill all their shapes first, and frame them afterwards. A frame joins its fill where that changes
// nothing: what was drawn between them has to leave the line alone. The edge of another area may lie on it
// when that is framed alike.
void JoinFramesToFills(std::vector<DrawnPath>& paths) {
    for (size_t i = 1; i < paths.size(); ++i) {
        if (paths[i].kind != kDrawFrame) continue;
        const DrawnPath frame = paths[i];
        const auto isItsFill = [&](const DrawnPath& path) {
            return path.kind == kDrawFill && IsSamePath(path.path, frame.path);
        };
        const auto wouldHideIt = [&](const DrawnPath& path) {
            const auto isItsFrame = [&](const DrawnPath& other) {
                return HasSameLine(other, frame) && IsSamePath(other.path, path.path);
            };
            if (!Touch(path, frame)) return false;
            return std::ranges::none_of(paths, isItsFrame) ||
                   (path.kind & kDrawFill && RunsThrough(PartsOf(frame.path), PartsOf(path.path)));
        };
        const auto before = std::make_reverse_iterator(paths.begin() + std::ptrdiff_t(i));
        const auto fill = std::find_if(before, paths.rend(), isItsFill);
        if (fill == paths.rend() || std::any_of(before, fill, wouldHideIt)) continue;
        const ViewInk ink = fill->fill;
        *fill = frame;
        fill->kind = kDrawFrameAndFill;
        fill->fill = ink;
        paths.erase(paths.begin() + std::ptrdiff_t(i--));
    }
}
} // namespace

std::vector<DrawnPath> DrawnPathsOf(ObjectRef object) {
    std::vector<DrawnPath> paths;
    View& view = CurrentView();
    const OwnDrawing taken(view.purpose.Picture());
    view.drawProcs.SetDrawLineStyle = NoteLineStyle;
    view.takesPath = [&](int32_t kind, const ViewPath& path) {
        if (const auto drawn = PathAsDrawn(kind, path)) paths.push_back(*drawn);
    };
    view.capturesLetters = true;
    ObjectDrawState state;
    view.objectProcs.BeginObjectDrawing(object, &state);
    view.settings.hasMatrix = 0;
    DrawObjectWithFlags(kDrawFrameAndFill, object);
    view.objectProcs.EndObjectDrawing(kDrawFrameAndFill, object, &state);
    JoinFramesToFills(paths);
    return paths;
}

Outline PartsOf(const ViewPath& path) {
    Outline parts;
    auto point = path.points.begin();
    for (const int32_t count : path.counts) {
        std::vector<PathPoint>& points = parts.emplace_back().points;
        if (path.isCurved) points.assign(point, point + count);
        for (int32_t i = 1; i < count && !path.isCurved; ++i)
            points.insert(points.end(), {point[i - 1], point[i - 1], point[i], point[i]});
        point += count;
    }
    return parts;
}
