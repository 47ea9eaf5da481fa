// Which colours the user picks.
#pragma once

#include "Core/API/Colors.h"

#include <functional>

// The next time a colour is asked for, this one is picked; otherwise the user leaves the choice as it is.
void AnswerNextColor(const ColorSpec& color);

// Called when a colour is asked for and no answer waits; it may give one.
void SetColorAnswerer(std::function<void()> answerer);
