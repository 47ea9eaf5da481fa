#pragma once

#include <optional>
#include <string>

// A question is answered by the setting of its name, which is its text up to the first comma.
std::string SettingOfQuestion(const std::string& prompt);

// What the user types, within limits. Nothing when he cancels, or after he was told that it won't do.
std::optional<double> AskForNumber(const char* prompt, const char* offer, int least, int most);
