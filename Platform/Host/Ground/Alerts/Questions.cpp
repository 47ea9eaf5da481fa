#include "Platform/Host/Ground/Alerts/Questions.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Settings.h"

#include <cstdio>
#include <cstdlib>
#include <string>

std::string SettingOfQuestion(const std::string& prompt) {
    return prompt.substr(0, prompt.find_first_of(",:?"));
}

std::optional<double> AskForNumber(const char* prompt, const char* offer, int least, int most) {
    const std::string range = std::to_string(least) + " to " + std::to_string(most);
    TakeSetting({SettingOfQuestion(prompt), 0, range, offer}); // so that people learn of the range
    char text[32];
    std::snprintf(text, sizeof text, "%s", offer);
    if (!AskForText(prompt, "OK", "Cancel", text, sizeof text, "")) return {};
    char* end = nullptr;
    const double number = std::strtod(text, &end);
    if (end != text && !*end && number >= least && number <= most) return number;
    ShowAlert((SettingOfQuestion(prompt) + " can't be \"" + text + "\": it takes " + range + ".").c_str(),
              "OK", "", "");
    return {};
}
