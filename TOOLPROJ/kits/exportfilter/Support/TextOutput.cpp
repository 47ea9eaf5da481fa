#include "TOOLPROJ/kits/exportfilter/Support/TextOutput.h"

#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"

#include <cstdio>
#include <utility>

namespace {
template <class Number> std::string Format(const char* format, Number value) {
    char text[80];
    if (std::snprintf(text, sizeof text, format, value) >= 0) return text;
    PushError(kErrorUnexpectedState, "sprintf");
    return "";
}
} // namespace

void TextOutput::WriteFormattedInt(long value, const char* format, bool endsLine) {
    WriteTextItem(Format(format, value), endsLine);
}

void TextOutput::WriteFormattedReal(double value, const char* format, bool endsLine) {
    std::string text = Format(format, value);
    if (text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.pop_back();
    }
    WriteTextItem(text, endsLine);
}

std::string TextOutput::TakeBytes() {
    lineStart = 0;
    return std::exchange(buffer, {});
}
