// The dialogs that make and change a brush. kUserCanceled when the user does.
#pragma once

#include "Core/API/Brushes.h"

Status RunNewBrushDialog(BrushRef* brush);
// A computed brush is replaced by a new one.
Status EditBrush(BrushRef* brush);
