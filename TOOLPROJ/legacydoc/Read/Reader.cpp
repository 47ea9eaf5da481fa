#include "TOOLPROJ/legacydoc/Read/Reader.h"

bool Reader::NeedTool(OwnerCode code) {
    if (host->FindToolIndex(code) >= 0) return true;
    if (!std::ranges::count(missingToolCodes, code)) missingToolCodes.push_back(code);
    return false;
}

void Reader::SendMissingToolCodes() const {
    const int16_t checker = host->FindToolIndex(FourCC("chck"));
    CheckObjectListParams params{missingToolCodes.data(), int32_t(missingToolCodes.size())};
    if (checker >= 0 && params.count > 0) host->CallTool(checker, nullptr, kMsgCheckObjectList, &params);
}

ColorSpec ToColor(RGBColor rgb) {
    ColorSpec color;
    host->MakeColorFromRGB(rgb, &color);
    return color;
}

int16_t FontNumberOf(const std::string& name) {
    constexpr int16_t kUsualFont = 1;
    DocumentFont font{};
    PutCountedText(name, font.name);
    int16_t number = host->GetFontNumber(font.name);
    if (!number && !name.empty()) number = host->AddMissingFont(&font);
    return number ? number : kUsualFont;
}

Fixed Scale72of75(Fixed value) {
    return host->MultiplyFixed(value, host->MakeFixedRatio(72, 75));
}

FixedRect Scale72of75(const FixedRect& rect) {
    return {Scale72of75(rect.top), Scale72of75(rect.left), Scale72of75(rect.bottom), Scale72of75(rect.right)};
}
