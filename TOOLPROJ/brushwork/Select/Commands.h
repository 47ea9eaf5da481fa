// The module's commands in the host's menus.
#pragma once

#include "TOOLPROJ/brushwork/Select/SelectionChange.h"

Status InstallSelectionCommands();
void RunPaintCommand(int32_t command);
void UpdatePaintCommand(MenuRef item, int32_t command);
void ShowPaintCommandHelp(int32_t command);

// Grow takes in the pixels of the selection's colours that are connected to it, Similar all of them.
Status GrowSimilarSelection(const PaintContext& paint, bool similar);

// A new channel that holds the selection.
Status ChannelMaskFromSelection(const PaintContext& paint);
