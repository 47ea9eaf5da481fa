#include "TOOLPROJ/Find/Texts/Matching.h"

#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"

#include <algorithm>
#include <cmath>

std::string ApplyEscapes(std::string_view text, uint8_t characterSet) {
    constexpr std::string_view kCodes = "^ptlh", kCharacters = "^\r\t\3\x1f";
    std::string plain;
    for (size_t at = 0; at < text.size(); ++at) {
        const size_t code = text[at] == '^' && at + 1 < text.size() ? kCodes.find(text[at + 1]) : kCodes.npos;
        plain += code == kCodes.npos ? text[at] : kCharacters[code];
        if (code != kCodes.npos)
            ++at;
        else if (gdi::IsLeadByte(text[at], characterSet) && at + 1 < text.size())
            plain += text[++at]; // which may be a ^
    }
    return plain;
}

bool IsInAllSets(std::string_view text) {
    return std::ranges::all_of(text, [](char character) { return uint8_t(character) < 0x80; });
}

int32_t MatchInText(std::string_view text, int32_t start, std::string_view pattern,
                    const TextFindSettings& settings, const std::function<bool(size_t at)>& isLetter) {
    const auto isSame = [&](char a, char b) { return settings.matchCase ? a == b : Lower(a) == Lower(b); };
    const auto isInWord = [&](size_t at) {
        return at < text.size() && (text[at] == '\b' || IsDigit(text[at]) || isLetter(at));
    };
    for (auto at = size_t(std::max(start, 0)); at + pattern.size() <= text.size(); ++at) {
        if (!std::ranges::equal(pattern, text.substr(at, pattern.size()), isSame)) continue;
        if (!settings.wholeWord || !(isInWord(at - 1) || isInWord(at + pattern.size()))) return int32_t(at);
    }
    return -1;
}

// Whatever letters it has.
static std::string FaceOf(int16_t font) {
    PascalString name;
    host->GetRequestedFontName(font, name);
    return gdi::FaceOfName({name + 1, name + 1 + name[0]});
}

// Sizes are shown, and typed, with two decimals.
static bool HasSize(const TextStyle& style, double size) {
    constexpr double kUnseen = 0.005;
    return std::abs(host->ConvertFixedToDouble(style.Size()) - size) < kUnseen;
}

bool RunHasAttributes(const TextStyle& style, const TextFindSettings& settings) {
    return settings.HasFindAttributes() &&
           (!settings.findFont || settings.findFont == style.font ||
            FaceOf(settings.findFont) == FaceOf(style.font)) &&
           (settings.findSize == 0 || HasSize(style, settings.findSize)) &&
           (!settings.findStyle || settings.findStyle == style.face);
}

std::optional<Range> FindRunInObject(const TextObjectInfo& text, int32_t after,
                                     const TextFindSettings& settings) {
    std::optional<Range> found;
    for (int16_t i = 0; text.runs && i < text.runs->runCount; ++i) {
        const TextRun& run = text.runs->runs[i];
        const bool matches = RunHasAttributes(text.styles[run.style], settings);
        if (found && !matches) return Range{found->start, run.start};
        if (!found && matches && run.start > after && run.start < text.length)
            found = {run.start, text.length};
    }
    return found;
}
