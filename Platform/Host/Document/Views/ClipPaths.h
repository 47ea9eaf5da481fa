// Drawing objects within the paths that clip them.
#pragma once

#include "Core/API/Objects.h"

#include <functional>
#include <vector>

// Of what is drawn only what lies within the object's clip path is seen, if it has one.
void DrawWithinClipPath(ObjectRef object, const std::function<void()>& draw);

// Draws objects that may be members of groups, without the rest of those but within their clip paths.
void DrawOutOfGroups(const std::vector<ObjectRef>& objects);
