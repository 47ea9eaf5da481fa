#include "Platform/Host/Ground/Alerts/Questions.h"

#include "Platform/Host/Ground/Tables.h"

#include <cstdio>
#include <cstdlib>
#include <string>

std::optional<double> AskForNumber(const char* prompt, const char* offer, int least, int most) {
    char text[32];
    std::snprintf(text, sizeof text, "%s", offer);
    if (!host->AskForText(prompt, "OK", "Cancel", text, sizeof text, "")) return {};
    char* end = nullptr;
    const double number = std::strtod(text, &end);
    if (end != text && !*end && number >= least && number <= most) return number;
    const std::string range = std::to_string(least) + " and " + std::to_string(most);
    host->ShowAlert(("The value must be between " + range + ".").c_str(), "OK", "", "");
    return {};
}
