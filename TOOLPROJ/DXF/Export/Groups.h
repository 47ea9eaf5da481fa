// The groups of the file that is written: a group code and its value.
//
// A failure ends the writing, and nobody needs to look whether there was one: entities are written straight
// through, also inside calls of the host.
#pragma once

#include "Core/API/Types.h"

#include <string_view>

void PutText(int32_t code, std::string_view text);
void PutInteger(int32_t code, int32_t value);
void PutReal(int32_t code, Fixed value);
void PutLength(int32_t code, Fixed points); // as inches
Fixed PageLengthToDxf(Fixed points);

// A point has three groups: 10, 20 and 30, all with `base` added.
void PutPagePoint(int32_t base, const ZVFixedPoint& point);
void PutOrigin();

// Writes what waits.
void FlushDxfStream();

bool HasFailed();
void Fail(Status status); // unless something else has failed before
