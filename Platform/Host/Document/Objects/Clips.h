// Clips that belong to their objects and go where those go, as their masks do. Modules may also name any
// other object for a clip path (SetClipPathObject).
#pragma once

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Model.h"

// From the coordinates of an object's clip path, whichever it has, to the page's.
std::optional<Matrix> PlacedClipMatrix(const Object& object);

// What the object's clip path, if it has one, leaves of these bounds.
std::optional<FixedRect> WithinClip(const Object& object, const FixedRect& bounds);

// The same with those of the groups around it, too.
std::optional<FixedRect> WithinClips(const Object& object, const FixedRect& bounds);

// Clips an object by a copy of the path, which lies on the page as the matrix says.
void ClipBy(Object& object, const Object& path, const std::optional<Matrix>& placed);

// Files that are read bring clip paths along as unseen objects beside what they clip. Each object gets its
// own clip instead, so that nobody meets a shape that can't be seen.
void TakeInClips(const Document& document);

// Takes an object's clip away. A path that belonged to it is answered, and lies nowhere now.
ObjectRef ReleaseClip(Object& object);
