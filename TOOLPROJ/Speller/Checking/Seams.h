// Texts that flow through linked frames: words and sentences go on from one frame into the next.
#pragma once

#include "TOOLPROJ/Speller/Checking/Scanner.h"

// Of the nearest frame before this one that has any; empty for the first.
std::string_view CharactersBefore(ObjectRef frame);

// How much of the story stands in the frames before this one.
int32_t LengthBefore(ObjectRef frame);

// The nearest frame behind this one that has any.
ObjectRef FrameBehind(ObjectRef frame);

// Whether the word is only a part of a correct one, whose other part stands in another frame.
bool IsPartOfCorrectWord(const Word& word, ObjectRef frame);
