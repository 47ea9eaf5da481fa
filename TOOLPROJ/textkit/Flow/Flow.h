// Moving characters between the frames of a chain.
#pragma once

#include "TOOLPROJ/textkit/Chains/Chains.h"

namespace textkit {

// Fills the frames anew after something has changed in those from `first` to `last`. It goes on beyond them
// only as long as seams move.
void Reflow(ObjectRef first, ObjectRef last);

// The same after the host has laid out a frame's record: kMsgLayoutLinkedText.
void LayoutLinkedText(TextRecord& text);

// How many of a text's lines end within an extent, with their drop capitals; and how many characters stay in
// its frame, when the rules of its paragraphs are kept too.
int32_t LinesThatFit(TextRecord& text, int16_t extent);
int32_t FitLines(TextRecord& text, int16_t extent);

// Whether a cut there parts the lines of the first paragraph, though they are to be kept together.
bool CutsFirstParagraph(TextRecord& text, int32_t length);

// These move text whether it fits or not, and answer false without memory; nothing has moved then.

// All of a frame's characters go to the start of another one.
bool MoveTextOn(ObjectRef frame, ObjectRef next);

// A frame takes `carried` characters from those before it, or gives them back when negative; then from those
// after it until it holds `length`.
bool ReflowChainTo(ObjectRef frame, int32_t length, int32_t carried);

// Puts a blank and a return before a chain's story, if it has one, so that it stays a paragraph with its own
// format when it comes to follow another.
bool SeparateStory(const Chain& chain);

} // namespace textkit
