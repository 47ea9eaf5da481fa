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

// Whether selected objects have text. Without any, attributes are those of new texts: who has just drawn a
// path chooses the size of the words that come onto it.
bool SelectionHasText();

// The current attributes anew from the selection, with its tabs.
TypeAttributes& GatherCurrentAttributes();

// Whether the document or the caret's place has changed since. Selections of objects are told of at once.
bool AreAttributesOutdated();

// The tabs of the latest gathering under captureTabs, as the bytes of a TabSet; empty when there were none.
std::span<const uint8_t> GetStoredTabs();
bool TabsMatchStored(const TabSet* tabs);

// The height of the line where the selection begins. It leaves the line's proportion in leadingExtra.
double LeadingFromLine(TypeAttributes& attributes);
constexpr double kUsualLeading = 1.125; // times the size
