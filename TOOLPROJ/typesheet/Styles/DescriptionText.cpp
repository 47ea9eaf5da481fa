#include "TOOLPROJ/typesheet/Styles/DescriptionText.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr size_t kLongestSegment = 1000, kLongestText = 25000;
}

void DescriptionText::AppendRaw(std::string_view part) {
    if (text.size() + part.size() < kLongestText) text += part;
}

void DescriptionText::AppendSpace() {
    AppendRaw(" ");
    segmentStart = text.size();
}

void DescriptionText::AppendText(std::string_view part) {
    if (part == " ") return AppendSpace();
    while (!part.empty()) {
        const size_t used = text.size() - segmentStart,
                     room = kLongestSegment - std::min(used, kLongestSegment);
        if (part.size() <= room) return AppendRaw(part);
        if (room == 0 && part.starts_with(';')) {
            AppendRaw(";");
            return AppendSpace();
        }
        const size_t blank = part.substr(0, room).rfind(' ');
        const size_t cut = blank != std::string_view::npos ? blank + 1 : used == 0 ? room : 0;
        AppendRaw(part.substr(0, cut));
        AppendSpace();
        part.remove_prefix(cut);
    }
}

void DescriptionText::AppendResource(int number) {
    AppendText(LoadResString(number).GetResString());
}

void DescriptionText::AppendFixedNumber(double number) {
    constexpr int32_t kFourDecimals = 10000;
    PascalString digits;
    const double asInPages = std::round(number * 100) / 100; // 80 percent of a size is kept as 80.0003
    host->FixedToPascalString(host->ConvertDoubleToFixed(asInPages), digits, kFourDecimals);
    AppendText({reinterpret_cast<const char*>(digits + 1), digits[0]});
}
