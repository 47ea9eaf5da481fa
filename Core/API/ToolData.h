// Tool data that distorts an object, as an envelope does.
//
// AttachToolData has the owner map the points of all Bezier paths in the object (kMsgMapObjectPoints, once
// for each contour). The object shows the mapped points, and is moved and resized like any other. The host
// keeps the points as they were at first, and maps those whenever data is attached again; what is written
// to the data in place has no effect until then. After RemoveToolData the mapped points are the object's own.
#pragma once

#include "Core/API/Types.h"

constexpr int32_t kInfoToolDataSize = 0x800000; // for GetObjectInfo
