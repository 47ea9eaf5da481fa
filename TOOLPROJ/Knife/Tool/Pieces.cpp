#include "TOOLPROJ/Knife/Tool/Pieces.h"

#include "Core/API/Drawing.h"
#include "TOOLPROJ/Knife/Engine/Cut.h"
#include "TOOLPROJ/Knife/Tool/Paints.h"
#include "TOOLPROJ/Knife/Tool/Places.h"

#include <numeric>

namespace knife {

namespace {

constexpr Status kNoOutline = -1;

Status ReadOutline(ObjectRef object, bool isPlaced, BezierPathSet& outline) {
    HostPathRecord record{};
    if (const Status status = host->GetObjectPathRecord(object, isPlaced, &record)) return status;
    const OwnedBlock<int32_t> counts(record.pointCounts);
    const OwnedBlock<PathPoint> points(record.points);
    outline.counts.assign(&counts[0], &counts[0] + std::max<int16_t>(record.pathCount, 0));
    outline.points.assign(&points[0], &points[0] + record.pointCount);
    // The record can't count all the sub-paths that an object may have.
    return std::reduce(outline.counts.begin(), outline.counts.end()) == record.pointCount ? kNoError
                                                                                          : kBadParameter;
}

// Takes points of the page to where they lie before a matrix.
void TransformPiecePoints(BezierPathSet& path, Matrix matrix) {
    host->InvertMatrix(&matrix);
    for (Point& point : path.points) {
        ZVFixedPoint fixed{host->ConvertDoubleToFixed(point.y), host->ConvertDoubleToFixed(point.x)};
        host->TransformPoint(&fixed, &matrix);
        host->FixedPointsToDoubles(&fixed, &point, 1);
    }
}

OwnedObject BuildPieceObject(BezierPathSet& piece, ObjectRef source) {
    // The host finds the sub-paths again where the points jump.
    if (piece.subPathCount() > INT16_MAX) piece.counts = {static_cast<int32_t>(piece.points.size())};
    host->BeginShapeRecording();
    const ViewDrawProcs& draw = *hostGlobals->currentView->drawProcs;
    draw.ResetViewDrawing();
    draw.SetDrawPen(host->GetObjectPen(source));
    draw.SetDrawFill(host->GetObjectFill(source));
    draw.SetDrawLineStyle(host->GetObjectLineStyle(source));
    draw.DrawBezierPath(kDrawFrameAndFill, piece.points.data(), piece.counts.data(),
                        static_cast<int16_t>(piece.subPathCount()));
    return OwnedObject(host->EndShapeRecording());
}

// What one sees of an object, or of its piece.
struct Paints {
    bool fill, pen;
    bool AreAny() const { return fill || pen; }
};

Paints PaintsOf(ObjectRef object) {
    return {host->IsAttributeVisible(host->GetObjectFill(object)),
            host->IsAttributeVisible(host->GetObjectPen(object))};
}

struct Layer {
    BezierPathSet path;
    Paints paints;
    std::vector<BezierPathSet> pieces{};
};

Status AddCutPiece(BezierPathSet& path, ObjectRef source, const Layer& layer, const PieceSpace& space,
                   const Place& place, std::vector<ObjectRef>& pieces) {
    // Edges that lie on each other enclose nothing, and come as open pieces of a closed path.
    const bool isLooseEdge = HasOpenSubPath(path) && !HasOpenSubPath(layer.path);
    const Paints whole = PaintsOf(source),
                 paints{.fill = layer.paints.fill && !isLooseEdge, .pen = layer.paints.pen};
    if (whole.AreAny() && !paints.AreAny()) return kNoError;
    if (space.axes) TransformPiecePoints(path, *space.axes);
    OwnedObject made = BuildPieceObject(path, source);
    if (!made) return kOutOfMemory;
    const ObjectRef piece = made.Get();
    if (const auto& matrix = space.kept ? space.kept : space.axes)
        if (const Status status = host->SetObjectMatrix(piece, &*matrix)) return status;
    if (const Status status = PassOnPaints(source, piece, space)) return status;
    if (whole.fill && !paints.fill) host->AssignObjectFill(piece, {});
    if (whole.pen && !paints.pen) host->AssignObjectPen(piece, {});
    if (constexpr LineStyleDescription kPlain{}; isLooseEdge)
        host->SetObjectLineStylePart(piece, kLineStyleArrows, &kPlain);
    if (const Status status = AddAtPlace(std::move(made), place)) return status;
    if (paints.fill && place.group == kNoObject) PassOnGradient(source, piece);
    host->InvalidateObject(piece, true);
    pieces.push_back(piece);
    return kNoError;
}

PieceSpace SpaceOfPieces(ObjectRef object) {
    Matrix matrix;
    const ObjectRef group = host->GetEnclosingGroup(object);
    const bool isInTurnedGroup = group != kNoObject && host->GetObjectMatrix(group, &matrix);
    if (host->GetObjectMatrix(object, &matrix) && (isInTurnedGroup || HasPaintThatTurns(object)))
        return {.kept = matrix};
    uint8_t hasAxes = 0;
    host->GetDrawingAxesMatrix(&hasAxes, &matrix);
    return hasAxes ? PieceSpace{.axes = matrix} : PieceSpace{};
}

bool IsStraight(const BezierPathSet& path) {
    const Point from = path.points.front();
    const auto distance = [&](Point point) { return VectorLength(point - from); };
    const Point way = *std::ranges::max_element(path.points, {}, distance) - from;
    const double unseen = 0.001 * VectorLength(way);
    return std::ranges::all_of(path.points,
                               [&](Point point) { return std::abs(Cross(point - from, way)) <= unseen; });
}

// The fill of an open path reaches beyond its line, and a stroke may cut one without the other.
std::vector<Layer> LayersOf(BezierPathSet outline, Paints paints) {
    if (!HasOpenSubPath(outline) || !paints.fill) return {{std::move(outline), paints}};
    std::vector<Layer> layers;
    if (!IsStraight(outline)) layers.push_back({ClosedUp(outline), {.fill = true, .pen = false}});
    if (paints.pen) layers.insert(layers.begin(), {std::move(outline), {.fill = false, .pen = true}});
    return layers;
}

} // namespace

Status CutPathObject(ObjectRef object, const BezierPathSet& stroke, bool& wasCut) {
    if (stroke.subPathCount() == 0) return kNoError;
    const PieceSpace space = SpaceOfPieces(object);
    BezierPathSet outline, knife = stroke;
    if (const Status status = ReadOutline(object, !space.kept, outline))
        return status == kNoOutline ? kNoError : status;
    if (space.kept) TransformPiecePoints(knife, *space.kept);

    std::vector<Layer> layers = LayersOf(std::move(outline), PaintsOf(object));
    bool isMissed = true;
    for (Layer& layer : layers) {
        Cut cut = CutOutline(layer.path, knife);
        if (cut.code != kEngineDone) return cut.code == kEngineOutOfMemory ? kOutOfMemory : Status{cut.code};
        isMissed &= cut.pieces.empty();
        layer.pieces = std::move(cut.pieces);
    }
    if (isMissed) return kNoError;

    const Place place = PlaceOf(object);
    std::vector<ObjectRef> pieces;
    for (Layer& layer : layers) {
        if (layer.pieces.empty()) layer.pieces.push_back(layer.path);
        for (BezierPathSet& piece : layer.pieces)
            if (const Status status = AddCutPiece(piece, object, layer, space, place, pieces)) return status;
    }
    if (pieces.empty()) return kNoError; // nothing of it was ever seen
    PassOnBelongings(object, pieces);
    wasCut = true;
    return DeleteCutObject(object);
}

} // namespace knife
