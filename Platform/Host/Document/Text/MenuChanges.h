// What the text menus change. It travels in the form of kMsgApplyTextStyle, since modules have texts too.
#pragma once

#include "Core/API/Attributes.h"
#include "Core/API/TextRecords.h"

// ApplyTextStyleParams.kind
constexpr int16_t kAddFace = 1;        // attributes.style; 0 takes all faces away
constexpr int16_t kGiveSize = 3;       // attributes.size, for texts that have one size
constexpr int16_t kGiveFont = 4;       // attributes.font
constexpr int16_t kGiveAlignment = 11; // see AlignmentIn
constexpr int16_t kChangeSizeBy = 16;  // points in attributes.size
constexpr int16_t kRemoveFace = 51;    // attributes.style

ApplyTextStyleParams AlignmentChange(int16_t justification);

// Letters with a lock keep what it guards.
void ChangeStyle(TextStyle& style, const ApplyTextStyleParams& change);

// The selected letters and paragraphs, or what is typed next. Nothing is laid out.
void ChangeSelected(TextRecord& text, const ApplyTextStyleParams& change);

// What new texts begin with.
void ChangeNewTexts(const ApplyTextStyleParams& change);
