#include "TOOLPROJ/kits/texts/FontParts.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>

bool HasOtherLetters(const std::string& text) {
    const auto isPlain = [](char character) { return uint8_t(character) < 0x80; };
    return !std::ranges::all_of(text, isPlain) && IsUTF8(text);
}

std::string CorrectionInFont(const std::string& correction, int16_t font) {
    return host->GetFontCharacterSet(font) == ANSI_CHARSET ? correction : NameToUTF8(correction);
}

std::vector<FontPart> PartsInFonts(const std::string& text, int16_t font) {
    if (!HasOtherLetters(text)) return {{text, font}};
    std::vector<FontPart> parts;
    const auto add = [](const char* characters, int32_t length, int16_t font, void* parts) {
        static_cast<std::vector<FontPart>*>(parts)->push_back({{characters, size_t(length)}, font});
    };
    const std::u16string letters = FromUTF8(text);
    host->ForEachFontRun(letters.data(), int32_t(letters.size()), font, add, &parts);
    return parts;
}

void ReplaceByLetters(TextRecord& text, const std::string& replacement) {
    constexpr uint32_t kWholeStyle = kCharFont | kCharSize | kCharFill | kCharTypeStyle | kCharBaseline |
                                     kCharKerning | kCharScale | kApplyFace | kApplyFlags | kApplyFrameColor |
                                     kApplyFrameLine;
    TextStyle style;
    const int32_t length = text.selectionEnd - text.selectionStart;
    host->GetTextStyleAt(&text, text.selectionStart + 1, &style);
    host->SetTextSelection(text.selectionStart, text.selectionStart, &text);
    const ReplacedValue wholeFace(hostGlobals->styleKeepBits, 0);
    const ReplacedValue allFlags(hostGlobals->flagsKeepBits, 0);
    for (const FontPart& part : PartsInFonts(replacement, style.font)) {
        style.font = part.font;
        host->InsertStyledText(text.selectionEnd, part.characters.data(), int32_t(part.characters.size()),
                               &style, kWholeStyle, &text);
    }
    // Only now, so that a replaced paragraph leaves its format to the new one.
    host->SetTextSelection(text.selectionEnd, text.selectionEnd + length, &text);
    host->DeleteSelectedText(&text);
}
