#include "TOOLPROJ/typesheet/Attributes/Conversions.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi/NamedFonts.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {
using Attributes = TypeAttributes;
using Format = ParagraphFormat;

constexpr Fixed kHundred = 100 * kFixedOne;

double ToDouble(Fixed value) {
    return host->ConvertFixedToDouble(value);
}
Fixed ToFixed(double value) {
    return host->ConvertDoubleToFixed(value);
}

template <class Record, auto attribute, auto field>
constexpr Conversion<Record> Length(uint32_t mask, AttributeBits bits) {
    return {mask, bits, [](Attributes& a, const Record& r) { a.*attribute = ToDouble(r.*field); },
            [](const Attributes& a, Record& r) { r.*field = ToFixed(a.*attribute); }};
}

template <class Record, auto attribute, auto field, auto flag>
constexpr Conversion<Record> Flag(uint32_t mask, AttributeBits bits) {
    return {mask, bits, [](Attributes& a, const Record& r) { a.*attribute = (r.*field & flag) != 0; },
            [](const Attributes& a, Record& r) {
                r.*field = decltype(flag)(a.*attribute ? r.*field | flag : r.*field & ~flag);
            }};
}

// Characters

template <auto attribute, uint8_t face> constexpr Conversion<TextStyle> Face(AttributeBits bits) {
    return Flag<TextStyle, attribute, &TextStyle::face, face>(uint32_t(face) << kFaceShift, bits);
}

template <auto attribute, uint32_t flag> constexpr Conversion<TextStyle> Lock(AttributeBits bits) {
    return Flag<TextStyle, attribute, &TextStyle::flags, flag>(flag << kLockShift, bits);
}

void GetFontNameForTypeAttributes(Attributes& attributes, const TextStyle& style) {
    PascalString name;
    host->GetRequestedFontName(style.font, name);
    const std::string face = gdi::FaceOfName({name + 1, name + 1 + name[0]}); // whatever letters it has
    attributes.fontName[face.copy(attributes.fontName, sizeof attributes.fontName - 1)] = 0;
}

// Of several flags the last counts.
constexpr struct {
    uint32_t flag;
    CaseKind kind;
} kCases[] = {{kTextSmallCaps, kCaseSmallCaps},
              {kTextAllCaps, kCaseUpper},
              {kTextAllLower, kCaseLower},
              {kTextTitleCase, kCaseTitle}};

void ReadCase(Attributes& attributes, const TextStyle& style) {
    attributes.caseKind = kCaseNormal;
    for (const auto& [flag, kind] : kCases)
        if (style.flags & flag) attributes.caseKind = kind;
}

void WriteCase(const Attributes& attributes, TextStyle& style) {
    style.flags &= ~kCaseFlags;
    for (const auto& [flag, kind] : kCases)
        if (attributes.caseKind == kind) style.flags |= flag;
}

// The host takes a ratio with a 0 in it for 1.
double PercentOf(uint16_t numerator, uint16_t denominator) {
    if (!numerator || !denominator) return 100;
    return 100 * ToDouble(host->MakeFixedRatio(int16_t(numerator), int16_t(denominator)));
}

void WriteRatio(double percent, uint16_t& numerator, uint16_t& denominator) {
    int16_t above, below;
    host->ConvertFixedToRatio(ToFixed(percent / 100), &above, &below);
    numerator = uint16_t(above);
    denominator = uint16_t(below);
}

void ReadScale(Attributes& attributes, const TextStyle& style) {
    attributes.horizontalScale = PercentOf(style.scaleH, style.scaleHDenominator);
    attributes.verticalScale = PercentOf(style.scaleV, style.scaleVDenominator);
}

// Of a mixed selection only the one scale is known that the user has given.
void WriteScale(const Attributes& attributes, TextStyle& style) {
    const auto known = [&](AttributeBits bits, double percent) {
        return attributes.IsValid(bits) || attributes.IsChanged(bits) ? percent : 100;
    };
    WriteRatio(known(bit::kScaleH, attributes.horizontalScale), style.scaleH, style.scaleHDenominator);
    WriteRatio(known(bit::kScaleV, attributes.verticalScale), style.scaleV, style.scaleVDenominator);
}

constexpr Conversion<TextStyle> kCharacterConversions[] = {
    {kCharFont, bit::kFont, GetFontNameForTypeAttributes,
     [](const Attributes& a, TextStyle& s) {
         if (const int16_t font = FontNumberOf(a.fontName)) s.font = font;
     }},
    {kCharSize, bit::kSize, [](Attributes& a, const TextStyle& s) { a.size = ToDouble(s.Size()); },
     [](const Attributes& a, TextStyle& s) { s.SetSize(ToFixed(a.size)); }},
    Face<&Attributes::bold, kFaceBold>(bit::kBold),
    Face<&Attributes::italic, kFaceItalic>(bit::kItalic),
    Face<&Attributes::underline, kFaceUnderline>(bit::kUnderline),
    Face<&Attributes::outline, kFaceOutline>(bit::kOutline),
    Face<&Attributes::shadow, kFaceShadow>(bit::kShadow),
    Face<&Attributes::strikeout, kFaceStrikeout>(bit::kStrikeout),
    {kCharCase, bit::kCase, ReadCase, WriteCase},
    Lock<&Attributes::fontLocked, kTextFontLocked>(bit::kFontLock),
    Lock<&Attributes::sizeLocked, kTextSizeLocked>(bit::kSizeLock),
    Lock<&Attributes::styleLocked, kTextStyleLocked>(bit::kStyleLock),
    Length<TextStyle, &Attributes::baselineShift, &TextStyle::baselineShift>(kCharBaseline, bit::kBaseline),
    Length<TextStyle, &Attributes::kerning, &TextStyle::kerning>(kCharKerning, bit::kKerning),
    {kCharScale, bit::kScale, ReadScale, WriteScale},
    {kCharFill, bit::kFill, [](Attributes& a, const TextStyle& s) { a.fill = s.fill; },
     [](const Attributes& a, TextStyle& s) {
         if (a.fill) s.fill = a.fill;
     }},
    {kCharFrame, bit::kFrame,
     [](Attributes& a, const TextStyle& s) {
         a.frameColor = s.frameColor;
         a.frameLineStyle = s.frameLineStyle;
     },
     [](const Attributes& a, TextStyle& s) {
         if (!a.frameColor || !a.frameLineStyle) return;
         s.frameColor = a.frameColor;
         s.frameLineStyle = a.frameLineStyle;
     }},
};

// Paragraphs

// The host keeps what is left to 100 percent.
template <auto attribute, auto field>
constexpr Conversion<Format> Remainder(uint32_t mask, AttributeBits bits) {
    return {mask, bits, [](Attributes& a, const Format& f) { a.*attribute = 100 - ToDouble(f.*field); },
            [](const Attributes& a, Format& f) { f.*field = ToFixed(100 - a.*attribute); }};
}

// Two decimals are what the user gave: 110 percent come back from the host as 109.999.
template <auto attribute, auto field, int index>
constexpr Conversion<Format> Spacing(uint32_t firstMask, AttributeBits bits) {
    return {firstMask << index, bits,
            [](Attributes& a, const Format& f) {
                a.*attribute = std::round(100 * (100 + 100 * ToDouble((f.*field)[index]))) / 100;
            },
            [](const Attributes& a, Format& f) {
                (f.*field)[index] = Fixed((int64_t(ToFixed(a.*attribute)) - kHundred) / 100);
            }};
}

template <auto attribute, auto field> constexpr Conversion<Format> Count(uint32_t mask, AttributeBits bits) {
    return {mask, bits, [](Attributes& a, const Format& f) { a.*attribute = f.*field; },
            [](const Attributes& a, Format& f) { f.*field = a.*attribute; }};
}

template <auto control, auto lines, auto field>
constexpr Conversion<Format> LineRule(uint32_t mask, AttributeBits bits) {
    return {mask, bits,
            [](Attributes& a, const Format& f) {
                a.*control = f.*field > 0;
                a.*lines = std::max<int16_t>(f.*field, 0);
            },
            [](const Attributes& a, Format& f) { f.*field = a.*control ? a.*lines : int16_t(0); }};
}

template <auto attribute, uint32_t flag>
constexpr Conversion<Format> Rule(uint32_t mask, AttributeBits bits) {
    return Flag<Format, attribute, &Format::flags, flag>(mask, bits);
}

constexpr int16_t kAlignments[] = {kAlignLeft, kAlignCenter, kAlignRight, kAlignFull};

void ReadJustification(Attributes& attributes, const Format& format) {
    const int16_t* const found = std::ranges::find(kAlignments, format.justification);
    if (found != std::end(kAlignments))
        attributes.justification = int32_t(found - kAlignments) + kJustifyLeft;
}

void WriteJustification(const Attributes& attributes, Format& format) {
    format.justification =
        kAlignments[std::clamp<int32_t>(attributes.justification, kJustifyLeft, kJustifyFull) - 1];
}

void ReadLeading(Attributes& attributes, const Format& format) {
    if (format.scaledLeading > 0 || format.fixedLeading <= 0) {
        const Fixed scale = format.scaledLeading > 0 ? format.scaledLeading : kFixedOne;
        attributes.leadingMode = kLeadingPercent;
        attributes.leading = std::round(ToDouble(scale) * 1000) / 10;
        return;
    }
    attributes.leadingMode = kLeadingPoints;
    attributes.leading = ToDouble(format.fixedLeading);
    attributes.leadingExtra = ToDouble(format.scaledLeading);
}

void WriteLeading(const Attributes& attributes, Format& format) {
    const bool isPercent = attributes.leadingMode == kLeadingPercent;
    format.fixedLeading = isPercent ? 0 : ToFixed(attributes.leading);
    format.scaledLeading = isPercent ? ToFixed(attributes.leading) / 100 : ToFixed(attributes.leadingExtra);
}

void ReadDropCaps(Attributes& attributes, const Format& format) {
    attributes.dropCapLines = format.dropCaps ? format.dropCapLines : int16_t(0);
    attributes.dropCapChars = format.dropCaps ? format.dropCapCharacters : int16_t(0);
}

void WriteDropCaps(const Attributes& attributes, Format& format) {
    const bool isOn = attributes.dropCapLines && attributes.dropCapChars;
    format.dropCaps = isOn ? -1 : 0;
    format.dropCapLines = isOn ? attributes.dropCapLines : int16_t(0);
    format.dropCapCharacters = isOn ? attributes.dropCapChars : int16_t(0);
}

constexpr Conversion<Format> kParagraphConversions[] = {
    {kParaJustification, bit::kJustification, ReadJustification, WriteJustification},
    {kParaLeading, bit::kLeading, ReadLeading, WriteLeading},
    Remainder<&Attributes::minLineWidth, &Format::minLineWidth>(kParaMinLineWidth, bit::kMinLineWidth),
    Remainder<&Attributes::lastLineJustify, &Format::lastLine>(kParaLastLine, bit::kLastLine),
    Length<Format, &Attributes::spaceBefore, &Format::spaceBefore>(kParaSpaceBefore, bit::kSpaceBefore),
    Length<Format, &Attributes::spaceAfter, &Format::spaceAfter>(kParaSpaceAfter, bit::kSpaceAfter),
    Length<Format, &Attributes::leftIndent, &Format::leftIndent>(kParaLeftIndent, bit::kLeftIndent),
    Length<Format, &Attributes::rightIndent, &Format::rightIndent>(kParaRightIndent, bit::kRightIndent),
    {kParaFirstIndent, bit::kFirstIndent,
     [](Attributes& a, const Format& f) {
         a.firstLineIndent = ToDouble(f.firstIndent) - ToDouble(f.leftIndent);
     },
     [](const Attributes& a, Format& f) {
         f.firstIndent = std::max(ToFixed(a.firstLineIndent + a.leftIndent), 0);
     }},
    Length<Format, &Attributes::wrapMargin, &Format::wrapMargin>(kParaWrapMargin, bit::kWrapMargin),
    {kParaDropCaps, bit::kDropCaps, ReadDropCaps, WriteDropCaps},
    Rule<&Attributes::hyphenate, kParagraphHyphenate>(kParaHyphenate, bit::kHyphenate),
    Rule<&Attributes::hyphenSkipCaps, kParagraphSkipCaps>(kParaSkipCaps, bit::kSkipCaps),
    Count<&Attributes::hyphenMinAfterStart, &Format::hyphenAfterStart>(kParaHyphenNumbers, bit::kAfterStart),
    Count<&Attributes::hyphenMinBeforeEnd, &Format::hyphenBeforeEnd>(kParaHyphenNumbers << 1,
                                                                     bit::kBeforeEnd),
    Count<&Attributes::hyphenMinWord, &Format::hyphenWord>(kParaHyphenNumbers << 2, bit::kMinWord),
    Count<&Attributes::hyphenMaxLines, &Format::hyphenLines>(kParaHyphenNumbers << 3, bit::kMaxLines),
    Spacing<&Attributes::minLetterSpacing, &Format::letterSpacing, 0>(kParaLetterSpacing, bit::kMinLetter),
    Spacing<&Attributes::desiredLetterSpacing, &Format::letterSpacing, 1>(kParaLetterSpacing,
                                                                          bit::kDesiredLetter),
    Spacing<&Attributes::maxLetterSpacing, &Format::letterSpacing, 2>(kParaLetterSpacing, bit::kMaxLetter),
    Spacing<&Attributes::minWordSpacing, &Format::wordSpacing, 0>(kParaWordSpacing, bit::kMinWordSpace),
    Spacing<&Attributes::desiredWordSpacing, &Format::wordSpacing, 1>(kParaWordSpacing,
                                                                      bit::kDesiredWordSpace),
    Spacing<&Attributes::maxWordSpacing, &Format::wordSpacing, 2>(kParaWordSpacing, bit::kMaxWordSpace),
    LineRule<&Attributes::widowControl, &Attributes::widowLines, &Format::widowLines>(kParaWidows,
                                                                                      bit::kWidows),
    LineRule<&Attributes::orphanControl, &Attributes::orphanLines, &Format::orphanLines>(kParaOrphans,
                                                                                         bit::kOrphans),
    Rule<&Attributes::keepTogether, kParagraphKeepTogether>(kParaKeepTogether, bit::kKeepTogether),
    Rule<&Attributes::keepWithNext, kParagraphKeepWithNext>(kParaKeepWithNext, bit::kKeepWithNext),
};
} // namespace

std::span<const Conversion<TextStyle>> CharacterConversions() {
    return kCharacterConversions;
}

std::span<const Conversion<ParagraphFormat>> ParagraphConversions() {
    return kParagraphConversions;
}

int16_t FontNumberOf(const char* name) {
    char counted[sizeof(PascalString)] = {};
    std::memcpy(counted, name, strnlen(name, sizeof counted - 1));
    host->ConvertToPascalString(counted);
    return host->GetFontNumber(reinterpret_cast<const uint8_t*>(counted));
}

void MarkCharChanged(TypeAttributes& attributes, uint32_t mask, bool onlyValid) {
    for (const auto& conversion : kCharacterConversions)
        if (mask & conversion.mask && (!onlyValid || attributes.IsValid(conversion.bits)))
            attributes.SetChanged(conversion.bits);
}

void MarkParaChanged(TypeAttributes& attributes, uint32_t mask) {
    for (const auto& conversion : kParagraphConversions)
        if (mask & conversion.mask) attributes.SetChanged(conversion.bits);
}
