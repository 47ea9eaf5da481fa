#include "TOOLPROJ/Knife/Tool/Paints.h"

#include "Core/API/GradientSuite.h"
#include "Core/API/ObjectHeirs.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

namespace knife {

namespace {

constexpr int16_t kOfFill = 0, kOfPen = 1;

ObjectRef MaskOf(ObjectRef object) {
    return hostGlobals->hostServices->attributes->GetMaskObject(object);
}

// The same boxes, scaled to the source's present size and measured from the piece's corner.
BoxGeometry MapBoxGeometry(const FixedRect& source, const BoxGeometry& geometry, const FixedRect& piece) {
    const Fixed scaleV = host->DivideFixed(source.bottom - source.top, geometry.objectExtent.v);
    const Fixed scaleH = host->DivideFixed(source.right - source.left, geometry.objectExtent.h);
    const auto scaled = [&](ZVFixedPoint size) {
        return ZVFixedPoint{host->MultiplyFixed(size.v, scaleV), host->MultiplyFixed(size.h, scaleH)};
    };
    const auto moved = [&](ZVFixedPoint offset) {
        const ZVFixedPoint now = scaled(offset);
        return ZVFixedPoint{now.v + (source.top - piece.top), now.h + (source.left - piece.left)};
    };
    return {moved(geometry.offset),
            {piece.bottom - piece.top, piece.right - piece.left},
            scaled(geometry.boxExtent),
            moved(geometry.secondOffset),
            scaled(geometry.secondExtent)};
}

void PassOnBoxes(ObjectRef source, ObjectRef piece) {
    FixedRect sourceBounds, pieceBounds;
    host->GetObjectFillBounds(source, &sourceBounds);
    host->GetObjectFillBounds(piece, &pieceBounds);
    for (const auto& [get, set] : {std::pair{host->GetFillBoxGeometry, host->SetFillBoxGeometry},
                                   std::pair{host->GetPenBoxGeometry, host->SetPenBoxGeometry}})
        if (BoxGeometry geometry; get(source, &geometry)) {
            geometry = MapBoxGeometry(sourceBounds, geometry, pieceBounds);
            set(piece, &geometry);
        }
}

// The source's matrix went into the piece's points, so it goes into the matrices of fill and pen as well.
void PassOnPaintMatrices(ObjectRef source, ObjectRef piece, const std::optional<Matrix>& axes) {
    Matrix back;
    const bool isTransformed = host->GetObjectMatrix(source, &back);
    host->InvertMatrix(&back);
    for (const int16_t which : {kOfPen, kOfFill}) {
        Matrix paint;
        if (!host->GetPaintMatrix(source, which, &paint) && !isTransformed) continue;
        host->ConcatMatrix(&paint, &back);
        if (axes) {
            const Matrix first = std::exchange(paint, *axes);
            host->ConcatMatrix(&paint, &first);
        }
        host->SetPaintMatrix(piece, which, &paint);
    }
}

Status PassOnMask(ObjectRef source, ObjectRef piece) {
    if (MaskOf(source) == kNoObject) return kNoError;
    OwnedObject mask(host->DuplicateObject(MaskOf(source)));
    if (!mask) return kOutOfMemory;
    const Status status = hostGlobals->hostServices->attributes->AttachMaskObject(piece, mask.Get());
    if (status == kNoError) (void)mask.Release();
    return status;
}

} // namespace

bool HasPaintThatTurns(ObjectRef object) {
    const auto isLaidOut = [](AttributeRef paint) { return paint && host->GetFillKind(paint) != kFillColor; };
    return isLaidOut(host->GetObjectFill(object)) || isLaidOut(host->GetObjectPen(object)) ||
           MaskOf(object) != kNoObject;
}

Status PassOnPaints(ObjectRef source, ObjectRef piece, const PieceSpace& space) {
    host->CopyObjectAttributes(source, piece);
    if (!space.kept) PassOnPaintMatrices(source, piece, space.axes);
    PassOnBoxes(source, piece);
    return PassOnMask(source, piece);
}

void PassOnBelongings(ObjectRef source, const std::vector<ObjectRef>& pieces) {
    const AcquiredSuite<HeirSuite> heirs(HeirSuite::kName);
    heirs->PassOnBelongings(source, pieces.data(), int32_t(pieces.size()));
}

void PassOnGradient(ObjectRef source, ObjectRef piece) {
    const AttributeRef fill = host->GetObjectFill(source);
    if (!fill || host->GetFillKind(fill) != kToolCodeGradient) return;
    const AcquiredSuite<GradientSuite> gradients(GradientSuite::kName, GradientSuite::kVersion);
    if (gradients) gradients->CopyGradientFill(fill, source, piece);
}

} // namespace knife
