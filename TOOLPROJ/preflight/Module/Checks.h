// The two checks of a document, and what they share.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <functional>

constexpr OwnerCode kToolCodePreflight = FourCC("chck");

// False when the user gives up.
bool RunFontCheck();
// Of the document; or the codes that a reader hands over, loaded or not.
void CheckUnloadedTools();
void CheckUnloadedTools(const CheckObjectListParams& list);

// Each that lies on a page, members after their groups.
void ForEachPlacedObject(const std::function<void(ObjectRef)>& visit);
// Makes the document current again after a dialog that was accepted, and tells the other modules.
bool RunCheckDialog(int16_t dialogId, DialogProc procedure, void* data, int32_t title);
