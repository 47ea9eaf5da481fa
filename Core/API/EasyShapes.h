// Easy shapes: objects of kind kObjKindTool that the module of technical shapes owns.
#pragma once

#include "Core/API/ObjectMessages.h"

constexpr OwnerCode kToolCodeDraftshapes = FourCC("Tech");

// Between these a shape that has an area for text draws that area alone. They nest.
constexpr uint32_t kMsgBeginTextAreaDrawing = kMsgWrapDrawBegin;
constexpr uint32_t kMsgEndTextAreaDrawing = kMsgWrapDrawEnd;

// WrapBoundsParams: the bounds of that area, before the matrix. They stay as they are when there is none.
constexpr uint32_t kMsgGetTextArea = 0xb00003b;
