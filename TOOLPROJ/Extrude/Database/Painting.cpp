// Faces are drawn from the back to the front, each over those before it.
#include "TOOLPROJ/Extrude/Database/ObjectDB.h"

#include <algorithm>
#include <cmath>

namespace extrude {
// Until the user stops it.
template <class Draw>
static void DrawEach(Canvas& canvas, const std::vector<const DBPolygon*>& faces, Draw draw) {
    constexpr size_t kBetweenQuestions = 30;
    for (size_t i = 0; i < faces.size(); ++i) {
        if (i % kBetweenQuestions == 0 && canvas.IsInterrupted()) return;
        draw(*faces[i]);
    }
}

std::vector<const DBPolygon*> CObjectDB::SortedByDepth(std::span<const DBPolygon> some) const {
    std::vector<std::pair<double, const DBPolygon*>> depths;
    for (const DBPolygon& polygon : some) depths.emplace_back(MaxZOf(polygon), &polygon);
    std::ranges::sort(depths);
    std::vector<const DBPolygon*> sorted;
    for (const auto& [depth, polygon] : depths) sorted.push_back(polygon);
    return sorted;
}

void CObjectDB::PrepareFlatShading() {
    flatMinimum = HUGE_VAL;
    flatMaximum = -HUGE_VAL;
    for (const DBPolygon& polygon : polygons) {
        flatMinimum = std::min(flatMinimum, FlatValueOf(light, polygon.normal));
        flatMaximum = std::max(flatMaximum, FlatValueOf(light, polygon.normal));
    }
}

void CObjectDB::Shade(Canvas& canvas, const DBPolygon& polygon) const {
    canvas.SetFillColor(
        material.isFlat ? ShadeFlat(material, FlatValueOf(light, polygon.normal), flatMaximum, flatMinimum)
                        : ShadePolygon(material, light, polygon.normal));
}

void CObjectDB::DrawCurrentDisjointPolygon(Canvas& canvas, const DBPolygon& polygon) const {
    constexpr size_t kMostOfSmall = 5;
    const bool hasContours = polygon.surface != kSides && polygon.count >= kMostOfSmall;
    canvas.DrawHostPolygon(Canvas::kFill, PointsOf(polygon, polygon.count <= kMostOfSmall),
                           hasContours ? contourLengths : std::span<const int32_t>());
}

void CObjectDB::DrawCurrentNormalPolygon(Canvas& canvas, const DBPolygon& polygon) const {
    canvas.DrawHostPolygon(record.flags & kPathOutlined ? Canvas::kFrame : Canvas::kFrameAndFill,
                           PointsOf(polygon, true), {});
}

void CExtrudedObjectDB::RenderTheObject(Canvas& canvas) const {
    const bool isClosed = record.surfaceCount == kSidesAndCaps; // else both sides of each face are seen
    const auto draw = [&](const DBPolygon& polygon) {
        if (isClosed && (!polygon.isVisible || polygon.isHidden)) return;
        Shade(canvas, polygon);
        DrawCurrentDisjointPolygon(canvas, polygon);
    };
    const std::span<const DBPolygon> all(polygons);
    const std::vector<const DBPolygon*> caps = SortedByDepth(all.subspan(profileSize - 1));
    if (isClosed) draw(*caps.front());
    DrawEach(canvas, SortedByDepth(all.first(profileSize - 1)), draw);
    if (isClosed) draw(*caps.back());
}

void CSurfaceRevObjectDB::RenderTheObject(Canvas& canvas) const {
    DrawEach(canvas, SortedByDepth(polygons), [&](const DBPolygon& polygon) {
        if (!polygon.isVisible) return;
        Shade(canvas, polygon);
        if (record.revolution.isFullCircle)
            DrawCurrentNormalPolygon(canvas, polygon);
        else
            DrawCurrentDisjointPolygon(canvas, polygon);
    });
}

void CPolyLine3DDB::RenderTheObject(Canvas& canvas) const {
    if (polygons.front().isVisible) DrawCurrentNormalPolygon(canvas, polygons.front());
}
} // namespace extrude
