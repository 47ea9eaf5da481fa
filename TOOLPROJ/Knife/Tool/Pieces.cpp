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

bool IsClosed(const Point* first, int32_t count) {
    return AreJoined(first[0], first[count - 1]);
}

bool HasOpenPart(const BezierPathSet& path) {
    const Point* next = path.points.data();
    return std::ranges::any_of(path.counts, [&](int32_t count) { return !IsClosed(std::exchange(next, next + count), count); });
}

// Closed as a fill closes them.
BezierPathSet AreaOf(const BezierPathSet& path) {
    BezierPathSet area;
    const Point* next = path.points.data();
    for (const int32_t count : path.counts) {
        const Point first = next[0], last = next[count - 1];
        const bool isClosed = IsClosed(next, count);
        area.points.insert(area.points.end(), next, next + count);
        next += count;
        if (!isClosed) area.points.insert(area.points.end(), {last, last, first, first});
        area.counts.push_back(count + (isClosed ? 0 : 4));
    }
    return area;
}

Status AddCutPiece(BezierPathSet& path, ObjectRef source, const PieceSpace& space, const Place& place, bool draws,
                   std::vector<ObjectRef>& pieces) {
    const bool fills = !HasOpenPart(path);
    if (!fills && !host->GetObjectPen(source)) return kNoError;
    if (space.axes) TransformPiecePoints(path, *space.axes);
    OwnedObject made = BuildPieceObject(path, source);
    if (!made) return kOutOfMemory;
    const ObjectRef piece = made.Get();
    if (const auto& matrix = space.kept ? space.kept : space.axes)
        if (const Status status = host->SetObjectMatrix(piece, &*matrix)) return status;
    if (const Status status = PassOnPaints(source, piece, space)) return status;
    if (!fills) host->AssignObjectFill(piece, {});
    if (!draws) host->AssignObjectPen(piece, {});
    if (const Status status = AddAtPlace(std::move(made), place)) return status;
    if (fills && place.group == kNoObject) PassOnGradient(source, piece);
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

} // namespace

Status CutPathObject(ObjectRef object, const BezierPathSet& stroke, bool& wasCut) {
    if (stroke.subPathCount() == 0) return kNoError;
    const PieceSpace space = SpaceOfPieces(object);
    BezierPathSet outline, knife = stroke;
    if (const Status status = ReadOutline(object, !space.kept, outline))
        return status == kNoOutline ? kNoError : status;
    if (space.kept) TransformPiecePoints(knife, *space.kept);

    const bool hasArea = host->GetObjectFill(object) && HasOpenPart(outline);
    const Place place = PlaceOf(object);
    std::vector<ObjectRef> pieces;
    const auto cutAndAdd = [&](BezierPathSet path, bool draws) -> Status {
        Cut cut = CutOutline(std::move(path), knife);
        if (cut.pieces.empty()) return cut.code == kEngineOutOfMemory ? kOutOfMemory : Status{cut.code};
        for (BezierPathSet& piece : cut.pieces)
            if (const Status status = AddCutPiece(piece, object, space, place, draws, pieces)) return status;
        return kNoError;
    };
    BezierPathSet area = AreaOf(outline);
    if (const Status status = cutAndAdd(std::move(outline), true)) return status;
    if (hasArea)
        if (const Status status = cutAndAdd(std::move(area), false)) return status;
    if (pieces.empty()) return kNoError;
    PassOnBelongings(object, pieces);
    wasCut = true;
    return DeleteCutObject(object);
}

} // namespace knife
