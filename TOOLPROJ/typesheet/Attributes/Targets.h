// What takes a change of attributes. Character masks are of kApply... here, and the keep bits are in force.
#pragma once

#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"

#include <functional>

void ApplyToEditedText(const StyleDefinition& change);
void ApplyToSelectedObjects(const StyleDefinition& change);
bool ApplyToEditor(const StyleDefinition& change); // of another module; false when none takes it
void ApplyToEditorOrDefaults(const StyleDefinition& change);

// What finds no room in a chain of frames lies in a last one, which stands nowhere. Answers it when it
// follows the frame of this extension and has letters, else 0.
ObjectRef OverflowBehind(TextExtension* extension);

// In a record of its own with all letters selected, since editing would put an overflow on the page.
void ChangeFrame(ObjectRef frame, const std::function<void(TextRecord&)>& change);

// While text flows from frame to frame, the edited one's selection stays on its letters.
void KeepSelectedLetters(const std::function<void()>& work);

// After a change of the edited text: lays it out, keeps its selection when text flows to other frames, and
// brings its object up to date.
void LayOutEditedText();

// The kind of ApplyPending... and kMsgApplyTextStyle that takes HostGlobals.pendingTextStyle.
constexpr int16_t kApplyPendingStyle = 64;

// Lays out an object's text and those that it flows into, changing nothing.
void RefreshChangedTextObject(ObjectRef object);
