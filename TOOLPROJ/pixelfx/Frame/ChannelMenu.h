// The pop-up in which a dialog lists the filtered planes, with their composite first when there is one.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Dialog.h"

// Which entry of the menu, from 0, a plane has.
int32_t EntryOfPlane(const FilterRecord& record, int32_t plane);

// Fills the pop-up and shows the first entry; a single plane is named in the text item instead. The composite
// is named after its planes unless it has a name of its own.
void ShowChannelMenu(FilterDialog& dialog, int32_t popUpItem, int32_t textItem,
                     const char* compositeName = nullptr);

// The entry that a key stands for: Control and a digit, 0 for the first. -1 when there is none; otherwise the
// pop-up shows it.
int32_t ChooseChannelByKey(FilterDialog& dialog, int32_t popUpItem, const DialogKey& key);
