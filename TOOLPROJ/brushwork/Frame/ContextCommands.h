// The commands of the context menus for the selection, the view and the clipboard.
#pragma once

#include "Core/API/PaintSession.h"

constexpr OwnerCode kFilterModuleCode = FourCC("filt");
constexpr int32_t kFillFilterId = 16040;

void RunContextCommand(int32_t command);

bool CanMakeNewImage(const ImageDocInfo& info);
Status NewImageFromSelection();
