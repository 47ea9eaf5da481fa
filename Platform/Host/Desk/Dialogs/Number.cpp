#include "Platform/Host/Desk/Dialogs/Number.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Strings/Strings.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Modules.h"

std::string FormatNumber(double number, int decimals) {
    constexpr int kMostDecimals = 4;
    std::string result = WriteNumber(number, decimals < 0 ? kMostDecimals : decimals);
    if (decimals < 0) result.erase(result.find_last_not_of('0') + 1);
    if (result.back() == hostGlobals->decimalSeparator) result.pop_back();
    return result == "-0" ? "0" : result;
}

void TellRange(double minimum, double maximum) {
    constexpr UINT kTexts[] = {8501, 8502, 8503}; // around the two limits
    char texts[3][254] = {};
    for (int i = 0; i < 3; ++i) LoadStringA(hostGlobals->hostInstance, kTexts[i], texts[i], sizeof texts[i]);
    const std::string message =
        texts[0] + FormatNumber(minimum, -1) + texts[1] + FormatNumber(maximum, -1) + texts[2];
    ShowAlert(message.c_str(), "OK", "", "");
}
