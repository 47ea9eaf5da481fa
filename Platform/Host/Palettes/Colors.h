// Which colours the user picks.
#pragma once

#include "Core/API/Colors.h"

// The next time a colour is asked for, this one is picked; otherwise the user leaves the choice as it is.
void AnswerNextColor(const ColorSpec& color);
