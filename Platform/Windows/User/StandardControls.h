// The procedures of the controls' window classes.
#pragma once

#include "Platform/Windows/Types.h"

namespace user {

using WindowProcedure = LRESULT(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
WindowProcedure ButtonProcedure, StaticProcedure, EditProcedure, ListBoxProcedure, ComboBoxProcedure,
    ToolBarProcedure, TabProcedure, ToolTipProcedure;

// The mouse is over a window: the tip of any other goes.
void LeaveToolTip(HWND over);

} // namespace user
