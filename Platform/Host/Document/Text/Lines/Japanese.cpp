#include "Platform/Host/Document/Text/Lines/Japanese.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"

#include <array>
#include <string_view>

namespace {

constexpr std::u16string_view kSmallKana = u"ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ";
constexpr std::u16string_view kStops = u"、。，．";
constexpr std::u16string_view kOtherEnds = u"・：；？！゛゜ヽヾゝゞ々ー";
constexpr std::u16string_view kOpening = u"‘“（〔［｛〈《「『【";
constexpr std::u16string_view kClosing = u"’”）〕］｝〉》」』】";
constexpr std::u16string_view kDashes = u"ー―‐～〜∥‖｜…‥－＝：；";

// All of those are among the first signs and kana of the character set.
constexpr unsigned kFirst = 0x8140, kEnd = 0x8397;

std::array<uint8_t, kEnd - kFirst> MakeTraits() {
    constexpr struct {
        std::u16string_view letters;
        uint8_t traits;
    } kRules[] = {
        {kSmallKana, kNeverBeginsLine | kIsSmallKana},
        {kStops, kNeverBeginsLine | kIsStop},
        {kOtherEnds, kNeverBeginsLine},
        {kOpening, kNeverEndsLine | kTurnsWithLine},
        {kClosing, kNeverBeginsLine | kTurnsWithLine},
        {kDashes, kTurnsWithLine},
    };
    std::array<uint8_t, kEnd - kFirst> traits{};
    for (unsigned code = kFirst; code < kEnd; code++)
        for (const auto& rule : kRules)
            if (rule.letters.find(gdi::DecodeCode(code, SHIFTJIS_CHARSET)) != std::u16string_view::npos)
                traits[code - kFirst] |= rule.traits;
    return traits;
}

} // namespace

uint8_t JapaneseTraits(char first, char second) {
    static const std::array<uint8_t, kEnd - kFirst> traits = MakeTraits();
    const unsigned code = unsigned(uint8_t(first)) << 8 | uint8_t(second);
    return code >= kFirst && code < kEnd ? traits[code - kFirst] : uint8_t(0);
}
