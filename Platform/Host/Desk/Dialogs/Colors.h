// Which colours the user picks.
#pragma once

#include "Core/API/Colors.h"

#include <functional>
#include <string>

struct PickedColor {
    ColorSpec color{};
    std::string ink; // the name of a spot colour
};

// The next time a colour is asked for, this one is picked; otherwise the user leaves the choice as it is.
void AnswerNextColor(const PickedColor& color);

// Called when a colour is asked for and no answer waits; it may give one.
void SetColorAnswerer(std::function<void()> answerer);

// The ink of the colour that was picked last, for those whom RunColorPopup gives the colour alone.
const std::string& PickedInk();
