// What a piece takes over from the object that it was cut from.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <optional>
#include <vector>

namespace knife {

// The points of pieces are those of the page, unless the pieces get one of these as their matrix.
struct PieceSpace {
    std::optional<Matrix> kept{}; // the source's own
    std::optional<Matrix> axes{}; // the document's drawing axes
};

// Whether anything but plain colours is laid out on an object, and would change without its matrix.
bool HasPaintThatTurns(ObjectRef object);

// All attributes, with fill and pen placed on the piece as they were on the source.
Status PassOnPaints(ObjectRef source, ObjectRef piece, const PieceSpace& space);

// Name, links and all else that isn't paint. The pieces lie in the document.
void PassOnBelongings(ObjectRef source, const std::vector<ObjectRef>& pieces);

// Lets a gradient fill run on across the piece, which lies in the document. Needs the Gradient module.
void PassOnGradient(ObjectRef source, ObjectRef piece);

} // namespace knife
