// Corrections while the user types.
#pragma once

#include "Core/API/Text.h"
#include "Core/API/TextEvents.h"

// A key is about to be entered into the host's edited text.
void TextKeyTyped(TextKeyParams& params, const TextKeyEvent& event);

// For the texts of other modules; see SpellerSuite.
int16_t AutoCorrectWord(char* word, char* out);

void RunAutoCorrectDialog();
