#pragma once

#include "Core/API/Types.h"

// What kind of object it is, in words: "Rectangle", "Group of 3 objects". Room for 256 characters; empty when
// a tool owns the object and doesn't say.
void FormatObjectKindName(ObjectRef object, char* name);

// Whether the pattern stands somewhere in the text, or is all of it with `sameLength`. Never an empty one.
bool MatchText(const char* pattern, const char* text, bool keepCase, bool sameLength);
