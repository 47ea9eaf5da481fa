// A path text as documents hold it: the record, the path with its matrix, and the fonts by name.
//
//     length of the record | record | path [matrix, inner trailer] | font entries | trailer
//
// An older stream ends after the path. All of it may come damaged.
#pragma once

#include "Core/API/Links.h"
#include "Core/API/ObjectMessages.h"

namespace pathtext {

void WriteCurveObjectData(ObjectDataParams& params);

// An object whose stream is damaged stays without data, and is no path text.
void ReadCurveObjectData(const ObjectDataParams& params);
void DrawCurveObjectData(const ObjectDataParams& params);
void SwapCurveObjectData(const SwapDataParams& params);

// Texts that were read without their path get a hidden one from their stream.
void OnObjectLinkRead(const ObjectLinkReadParams& params);
void EndPendingPaths();

} // namespace pathtext
