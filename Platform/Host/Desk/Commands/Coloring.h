// Choosing colours and lines for what is selected, or for the shapes to come.
#pragma once

#include "Platform/Host/Desk/Dialogs/Colors.h"

#include <optional>

enum class ColorsFor { kSelected, kToCome };

enum class Outcome {
    kDone,
    kRefused,      // and the user was told why
    kTaken,        // by who edits something, or by paint mode
    kNothingThere, // nothing selected can have it
};

// In paint mode the pen is the foreground and the fill the background. A text's letters get the fill, and
// keep theirs when it is none.
Outcome ChoosePaint(bool isPen, const std::optional<PickedColor>& color, ColorsFor whom);

// Line ends go by their place in LineEndNames; without one they stay as they are.
Outcome ChooseLine(Fixed width, std::optional<size_t> ends, ColorsFor whom);

// The box behind the letters of the selected texts.
Outcome ChooseTextBox(const std::optional<PickedColor>& color);
