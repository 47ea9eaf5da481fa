// Finding out what attributes the selection has, and which of them it agrees on.
#pragma once

#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"

#include <span>

// From the edited text, the selected objects, another module's editor or the defaults for new text, whichever
// comes first. With `fromStyles`, from the styles that the record names as valid. Bits of styleValid are only
// ever set.
void GatherTypeAttributes(TypeAttributes& attributes, bool fromStyles);

// Whether there is text for which that would be: edited, in selected objects, or in another module's editor.
bool IsTextSelected();
bool SelectionHasText();

// The current attributes anew from the selection, with its tabs.
TypeAttributes& GatherCurrentAttributes();

// The tabs of the latest gathering under captureTabs, as the bytes of a TabSet; empty when there were none.
std::span<const uint8_t> GetStoredTabs();
bool TabsMatchStored(const TabSet* tabs);

// The height of the line where the selection begins. It leaves the line's proportion in leadingExtra.
double LeadingFromLine(TypeAttributes& attributes);
constexpr double kUsualLeading = 1.125; // times the size
