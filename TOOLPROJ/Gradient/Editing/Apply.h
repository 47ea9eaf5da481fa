// Gradients on objects: reading them for editing, and giving them back as undoable changes.
#pragma once

#include "TOOLPROJ/Gradient/Records/Description.h"

#include <functional>

// kNoObject unless exactly one is selected.
ObjectRef OnlySelectedObject();
void SelectAlone(ObjectRef object);

// The object's gradient fill, or its pen when that is what colours go to; else the other of the two.
std::optional<GradientDescription> DescribeObjectColors(ObjectRef object);

// An undoable change of an object's colours or transparency, with which the editor keeps up.
Status ChangeGradient(ObjectRef object, bool isColor, const std::function<Status()>& work);

// Takes the object's transparency away.
void RemoveTransparency(ObjectRef object);

// See GradientSuite.
Status GetDefaultGradientRecord(ObjectRef object, GradientDescription* description, bool ofMask);
Status ApplyGradient(ObjectRef object, GradientDescription* description);
void CopyGradientFill(AttributeRef fill, ObjectRef source, ObjectRef newObject);
