#include "TOOLPROJ/Extrude/Drawing/Render.h"

#include "TOOLPROJ/Extrude/Drawing/View.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Shading/HostColors.h"

namespace extrude {
namespace {
// In this mode of the view objects are stood in for by their rectangles, unless it is the shaded one.
constexpr int32_t kPlaceholderMode = 4, kShadedSubMode = 9;

void DrawPlaceholder(int32_t kind, const FixedRect& bounds) {
    const KeptViewState kept;
    UseThinPen();
    ViewProcedures().DrawViewRect(kind, &bounds);
}

// Between the smoothed edges of faces the paper would shine through, here and in whatever shows an exported
// file, so each face has a line of its own colour around it.
Fixed SeamWidth() {
    constexpr double kPixels = 1.5; // the thinnest line may lie half a pixel beside its edge
    constexpr double kExportedPoints = 0.4;
    const bool drawsPixels =
        ViewProcedures().DrawViewPolygons == hostGlobals->standardDrawProcs->DrawViewPolygons;
    return ToFixed(drawsPixels ? kPixels / ToPoints(std::max(ViewState().scaleH, 1)) : kExportedPoints);
}

void SetLinesOfFaces(ViewCanvas::Look look) {
    constexpr int32_t kBevelled = 2;
    ViewProcedures().ResetViewPen();
    UseThinPen();
    ViewState().lineJoin = kBevelled;
    if (look == ViewCanvas::kSeamless) ViewProcedures().SetViewPenSize(SeamWidth(), SeamWidth());
}

struct RankedPath {
    size_t number;
    double depth;
};

// The farthest first. A sort that keeps paths of equal depth in their order wouldn't do: where they overlap,
// all drawings show them as these exchanges leave them.
void RankPaths(std::vector<RankedPath>& paths) {
    for (size_t i = 0; i < paths.size(); ++i)
        for (size_t j = i + 1; j < paths.size(); ++j)
            if (paths[j].depth < paths[i].depth) std::swap(paths[i], paths[j]);
}

bool DrawExtrudedObject(ObjectRef object) {
    ExtrudedObjectRecord* header = RecordOf(object);
    if (!header) return false;
    if (const auto color = PlainFillOf(object)) header->material.color = FromHostColorAuto(*color);
    ResetView(header->view);
    const std::optional<Solid> solid = ReadSolid(BytesOf(object));
    return solid && RenderExtrudedRecord(*solid);
}
} // namespace

void ViewCanvas::SetFillColor(const Color& color) {
    const ColorSpec spec = ToHostColor(color);
    ViewProcedures().SetViewFill(kFillColor, &spec, sizeof spec, nullptr);
    if (look == kSeamless) ViewProcedures().SetViewPen(kFillColor, &spec, sizeof spec, nullptr);
}

void ViewCanvas::DrawHostPolygon(Manner manner, std::span<const ZVFixedPoint> points,
                                 std::span<const int32_t> lengths) {
    const int32_t kind = look == kOutlined ? kFrame : look == kSeamless ? manner | kFrame : manner;
    const auto count = int32_t(points.size());
    if (!lengths.empty())
        ViewProcedures().DrawViewPolyPolygon(kind, points.data(), lengths.data(), int16_t(lengths.size()));
    else if (count > INT16_MAX)
        ViewProcedures().DrawViewPolyPolygon(kind, points.data(), &count, 1);
    else
        ViewProcedures().DrawViewPolygon(kind, points.data(), int16_t(count));
}

bool ViewCanvas::IsInterrupted() {
    return host->IsDrawInterrupted();
}

bool RenderRecordPaths(const Solid& solid, bool isOutlined) {
    host->SpinWaitCursor();
    ExtrudedObjectRecord header = solid.header;
    MatchModel(header.light.color, header.material.color);
    // Several paths are ranked in a solid of one fixed size, so that stretching it doesn't change their
    // order. Building their faces a second time is faster than keeping those of thousands.
    ExtrudedObjectRecord ranking = header;
    ranking.view.size = {30000, 30000, 10000};
    std::vector<RankedPath> paths;
    for (size_t i = 0; i < solid.paths.size(); ++i) paths.push_back({i, 0});
    for (RankedPath& path : paths) {
        if (paths.size() == 1) break;
        const auto database = NewObjectDatabase(solid.paths[path.number], ranking);
        if (!database) return false;
        path.depth = database->GetObjMaxZInWorldCoords();
    }
    RankPaths(paths);

    const KeptViewState kept;
    const ViewCanvas::Look look = isOutlined ? ViewCanvas::kOutlined : ViewCanvas::kSeamless;
    SetLinesOfFaces(look);
    ViewCanvas canvas(look);
    for (const RankedPath& path : paths) {
        const auto database = NewObjectDatabase(solid.paths[path.number], header);
        if (!database) return false;
        database->RenderTheObject(canvas);
    }
    return !paths.empty();
}

bool RenderExtrudedRecord(const Solid& solid) {
    return RenderRecordPaths(solid, hostGlobals->currentView->outlineView != 0);
}

void DrawFillPass(ObjectRef object, const FixedRect& bounds) {
    if (ViewState().drawMode != kPlaceholderMode || ViewState().drawSubMode == kShadedSubMode)
        DrawExtrudedObject(object);
    else
        DrawPlaceholder(kDrawFill, bounds);
}

void DrawFramePass(const FixedRect& bounds) {
    if (ViewState().drawMode == kPlaceholderMode) DrawPlaceholder(kDrawFrame, bounds);
    if (hostGlobals->currentView->plainDrawing && !host->IsFrameSuppressed())
        DrawPlaceholder(kDrawFrame, bounds);
}
} // namespace extrude
