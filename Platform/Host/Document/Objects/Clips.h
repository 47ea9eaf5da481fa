// Clips that belong to their objects and go where those go, as their masks do. Modules may also name any
// other object for a clip path (SetClipPathObject).
#pragma once

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Model.h"

#include <vector>

// From the coordinates of an object's clip path, whichever it has, to the page's.
std::optional<Matrix> PlacedClipMatrix(const Object& object);

// Clips an object by a copy of the path, which lies on the page as the matrix says.
void ClipBy(Object& object, const Object& path, const std::optional<Matrix>& placed);

// What clips an object from outside is copied for it, so that both can go their own ways.
void OwnClip(Object& object);

// Takes an object's clip away. A path that belonged to it is answered, and lies nowhere now.
ObjectRef ReleaseClip(Object& object);

// A clip path that was copied along clips the copies.
void ClipByCopies(const std::vector<ObjectPair>& pairs);
