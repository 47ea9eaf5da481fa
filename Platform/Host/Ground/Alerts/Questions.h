#pragma once

#include <optional>

// What the user types, within limits. Nothing when he cancels, or after he was told that it won't do.
std::optional<double> AskForNumber(const char* prompt, const char* offer, int least, int most);
