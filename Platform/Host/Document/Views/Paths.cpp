#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/OwnedFills.h"
#include "Platform/Host/Document/Views/View.h"

#include <algorithm>
#include <utility>

void ViewPath::Add(const Contour& contour) {
    isCurved = true;
    isClosed = contour.isClosed;
    counts.push_back(int32_t(contour.points.size()));
    points.insert(points.end(), contour.points.begin(), contour.points.end());
}

void ViewPath::AddPolygon(const std::vector<PathPoint>& polygon) {
    isClosed =
        polygon.size() > 2 && polygon.front().x == polygon.back().x && polygon.front().y == polygon.back().y;
    counts.push_back(int32_t(polygon.size()));
    points.insert(points.end(), polygon.begin(), polygon.end());
}

int32_t LowerPath(int32_t kind, const ViewPath& path) {
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    const auto draw = path.isCurved ? procs.DrawViewCurves : procs.DrawViewPolygons;
    return draw(kind, path.points.data(), path.counts.data(), int16_t(path.counts.size()));
}

// Who takes paths wants them as they are.
bool HasPlainPen() {
    return CurrentView().settings.pen.kind == kFillColor || CurrentView().takesPath || HasLinesAlone();
}

void FillWithPen(const ViewPath& path) {
    if (HasPlainPen())
        LowerPath(kDrawFillWithPen, path);
    else
        FillByOwner(path, true);
}

// The pen has its width on the page: an object's matrix moves the line alone.
ViewPath ShapeOfLine(ViewPath line, const ViewSettings& settings) {
    const Affine placed = settings.hasMatrix ? ToAffine(settings.matrix) : Affine();
    const std::optional<Affine> back = Inverse(placed);
    if (!back) return StrokeShape(line, settings);
    std::ranges::transform(line.points, line.points.begin(), placed);
    ViewPath shape = StrokeShape(line, settings);
    std::ranges::transform(shape.points, shape.points.begin(), *back);
    return shape;
}

void StrokeAsShape(const ViewPath& line) {
    ViewSettings& settings = CurrentView().settings;
    const ViewPath shape = ShapeOfLine(line, settings);
    const int32_t windingOfFill = std::exchange(settings.nonZeroWinding, 1); // it overlaps itself at corners
    FillWithPen(shape);
    CurrentView().settings.nonZeroWinding = windingOfFill;
}

int32_t ShownParts(int32_t kind) {
    const ViewSettings& settings = CurrentView().settings;
    const bool hasLine = kind & kDrawFrame && settings.lineStyle && settings.pen.visible;
    return hasLine && settings.transferMode == kDrawInverted ? kind & ~kDrawFill : kind;
}

void PaintPath(int32_t kind, const ViewPath& path) {
    kind = ShownParts(kind);
    if (!kind || path.points.empty()) return;
    if (kind & kDrawClip) {
        LowerPath(kDrawClip, path);
        return;
    }
    if (const auto& take = CurrentView().takesPath) return take(kind, path);
    if (HasLinesAlone()) return DrawLinesAlone(kind, path);
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    const ViewSettings& settings = CurrentView().settings;
    int32_t plain = 0;
    if (kind & kDrawFill && procs.PrepareViewFill(&settings.fill)) {
        if (settings.fill.kind == kFillColor)
            plain |= kDrawFill;
        else
            FillByOwner(path, false);
    }
    if (kind & kDrawFillWithPen && procs.PrepareViewPen(&settings.pen)) plain |= kDrawFillWithPen;

    const bool isFramed = kind & kDrawFrame && settings.lineStyle && procs.PrepareViewPen(&settings.pen);
    if (!isFramed) {
        if (plain) LowerPath(plain, path);
        return;
    }
    const bool hasEnds = settings.hasArrows && !path.isClosed && !procs.SkipsLineParts();
    const ViewPath line = hasEnds ? ShortenForLineEnds(path, settings) : path;
    const bool needsShape = procs.NeedsStrokeShape(path.isClosed) != 0;
    if (!hasEnds && !needsShape) {
        LowerPath(plain | kDrawFrame, path);
        return;
    }
    if (plain) LowerPath(plain, path);
    if (needsShape)
        StrokeAsShape(line);
    else
        LowerPath(kDrawFrame, line);
    if (hasEnds) DrawLineEnds(path, settings);
}
