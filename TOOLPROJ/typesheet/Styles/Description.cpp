#include "TOOLPROJ/typesheet/Styles/Description.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/typesheet/Attributes/Conversions.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Styles/DescriptionText.h"
#include "TOOLPROJ/typesheet/Styles/Styles.h"

#include <cmath>
#include <utility>

namespace {
// The words of Texts.rc. Labels that stand once are given by their number where they are used.
enum Word : int {
    kManyDifferent = 19302,
    kLeft = 19303,
    kRight = 19304,
    kCenter = 19305,
    kFull = 19306,
    kPercentageIs = 19308,
    kFixedIs = 19309,
    kPt = 19310,
    kOn = 19316,
    kOff = 19317,
    kLines = 19324,
    kChar = 19325,
    kChars = 19326,
    kNone = 19328,
    kSet = 19329,
    kLine = 19340,
    kMixedTabs = 19344,
    kTabsSet = 19345,
    kTabsNotSet = 19346,
    kFaceLabel = 19349,
    kFirstFace = 19350, // three for each face: some, on, off
    kPlain = 19368,
    kFirstCase = 19370,
    kNormal = 19374,
    kKerningLabel = 19376,
    kTight = 19377,
    kLoose = 19378,
    kNormalBaseline = 19380,
    kSubscript = 19381,
    kSuperscript = 19382,
    kPoint = 19383,
    kScaled = 19385,
    kUnscaled = 19386,
    kScaledX = 19387,
    kScaledY = 19388,
    kNoStyle = 19406,
    kManyStyles = 19407,
    kIs = 19408,
};

// Writes the items of one side: all, or those that are changed or not taken from the style.
class Items {
public:
    Items(DescriptionText& text, const TypeAttributes& attributes, bool all)
        : text(text), a(attributes), all(all) {}

    void DescribeCharacterAttributes() {
        inherited = a.typeStyleInherited;
        if (Begin(kCharFont, bit::kFont, 19347)) Font();
        if (Begin(kCharSize, bit::kSize, 19348)) Points(a.size);
        Faces();
        if (Begin(kCharCase, bit::kCase, 19369))
            Say(a.caseKind >= kCaseUpper && a.caseKind <= kCaseSmallCaps
                    ? kFirstCase + a.caseKind - kCaseUpper
                    : kNormal);
        if (BeginUnlabelled(kCharKerning, bit::kKerning, 19375, a.kerning != 0)) Kerning();
        if (BeginUnlabelled(kCharBaseline, bit::kBaseline, 19379, a.baselineShift != 0)) Baseline();
        if (BeginUnlabelled(kCharScale, bit::kScale, 19384,
                            a.horizontalScale != 100 || a.verticalScale != 100))
            Scale();
        if (BeginUnlabelled(kCharFill, bit::kFill, 19389)) Say(a.fill ? 19391 : 19390);
        if (BeginUnlabelled(kCharFrame, bit::kFrame, 19392))
            Say(a.frameColor || a.frameLineStyle ? 19394 : 19393);
        if (BeginUnlabelled(kCharFontLock, bit::kFontLock, 19395)) Say(a.fontLocked ? 19396 : 19397);
        if (BeginUnlabelled(kCharSizeLock, bit::kSizeLock, 19398)) Say(a.sizeLocked ? 19401 : 19402);
        if (BeginUnlabelled(kCharStyleLock, bit::kStyleLock, 19403)) Say(a.styleLocked ? 19404 : 19405);
    }

    void DescribeParagraphAttributes() {
        inherited = a.paragraphStyleInherited;
        constexpr Word kJustifications[] = {kLeft, kCenter, kRight, kFull};
        if (Begin(kParaJustification, bit::kJustification, 19301))
            Say(kJustifications[std::clamp<int32_t>(a.justification, kJustifyLeft, kJustifyFull) - 1]);
        if (Begin(kParaLeading, bit::kLeading, 19307)) Leading();
        if (Begin(kParaSpaceBefore, bit::kSpaceBefore, 19311)) Points(a.spaceBefore);
        if (Begin(kParaSpaceAfter, bit::kSpaceAfter, 19312)) Points(a.spaceAfter);
        if (Begin(kParaMinLineWidth, bit::kMinLineWidth, 19313)) Percent(a.minLineWidth);
        if (a.justification == kJustifyFull && Begin(kParaLastLine, bit::kLastLine, 19314))
            Percent(a.lastLineJustify);
        if (Begin(kParaHyphenate, bit::kHyphenate, 19315)) Switch(a.hyphenate);
        if (a.hyphenate) Hyphenation();
        if (Begin(kParaDropCaps, bit::kDropCaps, 19323)) DropCaps();
        if (Begin(kParaLeftIndent, bit::kLeftIndent, 19327)) Margin(a.leftIndent);
        if (Begin(kParaRightIndent, bit::kRightIndent, 19330)) Margin(a.rightIndent);
        if (Begin(kParaFirstIndent, bit::kFirstIndent, 19331)) Margin(a.firstLineIndent);
        if (Begin(kParaWrapMargin, bit::kWrapMargin, 19332)) Margin(a.wrapMargin);
        if (Begin(kParaLetterSpacing, bit::kMinLetter, 19333)) Percent(a.minLetterSpacing);
        if (Begin(kParaLetterSpacing << 1, bit::kDesiredLetter, 19334)) Percent(a.desiredLetterSpacing);
        if (Begin(kParaLetterSpacing << 2, bit::kMaxLetter, 19335)) Percent(a.maxLetterSpacing);
        if (Begin(kParaWordSpacing, bit::kMinWordSpace, 19336)) Percent(a.minWordSpacing);
        if (Begin(kParaWordSpacing << 1, bit::kDesiredWordSpace, 19337)) Percent(a.desiredWordSpacing);
        if (Begin(kParaWordSpacing << 2, bit::kMaxWordSpace, 19338)) Percent(a.maxWordSpacing);
        if (Begin(kParaWidows, bit::kWidows, 19339)) LineRule(a.widowControl, a.widowLines);
        if (Begin(kParaOrphans, bit::kOrphans, 19341)) LineRule(a.orphanControl, a.orphanLines);
        if (Begin(kParaKeepTogether, bit::kKeepTogether, 19342)) Switch(a.keepTogether);
        if (Begin(kParaKeepWithNext, bit::kKeepWithNext, 19343)) Switch(a.keepWithNext);
        if (!a.tabsSet && !all && inherited & kParaTabs) return;
        Separate();
        Say(!a.tabsValid && !all ? kMixedTabs : a.tabsSet ? kTabsSet : kTabsNotSet);
    }

private:
    void Say(int word) { text.AppendResource(word); }
    bool IsWanted(uint32_t mask, AttributeBits bits) const {
        return all || a.IsChanged(bits) || mask & ~inherited;
    }
    bool IsKnown(AttributeBits bits) const { return all || a.IsValid(bits); }

    void Separate() {
        if (!std::exchange(isFirst, false)) text.AppendText("; ");
    }

    // True when the item's value is to follow.
    bool Begin(uint32_t mask, AttributeBits bits, int label) {
        if (!IsWanted(mask, bits)) return false;
        Separate();
        Say(label);
        if (!IsKnown(bits)) Say(kManyDifferent);
        return IsKnown(bits);
    }

    bool BeginUnlabelled(uint32_t mask, AttributeBits bits, int whenMixed, bool isWorthTelling = true) {
        if (!IsWanted(mask, bits) || (!all && IsKnown(bits) && !isWorthTelling)) return false;
        Separate();
        if (!IsKnown(bits)) Say(whenMixed);
        return IsKnown(bits);
    }

    void Points(double points, Word unit = kPt) {
        text.AppendFixedNumber(points);
        Say(unit);
    }
    void Percent(double percent, const char* sign = "%") {
        text.AppendFixedNumber(percent);
        text.AppendText(sign);
    }
    void Switch(bool isOn) { Say(isOn ? kOn : kOff); }
    void Margin(double points) { Say(points != 0 ? kSet : kNone); }

    void Font() {
        const int16_t font = FontNumberOf(a.fontName);
        const bool isSubstituted = host->IsFontSubstituted(font);
        if (!isSubstituted && host->GetFontType(font) == kFontType1) text.AppendText("ATM-");
        if (!isSubstituted && host->GetFontType(font) == kFontTrueType) text.AppendText("TT-");
        text.AppendText(a.fontName);
        if (!isSubstituted) return;
        PascalString shown;
        host->GetFontName(font, shown);
        text.AppendText("*->");
        text.AppendText({reinterpret_cast<const char*>(shown + 1), shown[0]});
    }

    void Faces() {
        if (!IsWanted(kCharFaces, bit::kFaces)) return;
        Separate();
        Say(kFaceLabel);
        TextStyle style{};
        int some = kFirstFace;
        for (const auto& face : CharacterConversions()) {
            if (!(face.mask & kCharFaces)) continue;
            face.write(a, style);
            const bool isOn = style.face & face.mask >> kFaceShift;
            if (IsWanted(face.mask, face.bits) && (!a.IsValid(face.bits) || isOn || !all))
                Say(!a.IsValid(face.bits) ? some : isOn ? some + 1 : some + 2);
            some += 3;
        }
        if (all && a.IsValid(bit::kFaces) && !style.face) Say(kPlain);
    }

    void Kerning() {
        Say(kKerningLabel);
        Say(a.kerning == 0 ? kNormal : a.kerning < 0 ? kTight : kLoose);
        if (a.kerning != 0) Points(std::abs(a.kerning));
    }

    void Baseline() {
        Say(a.baselineShift == 0 ? kNormalBaseline : a.baselineShift < 0 ? kSuperscript : kSubscript);
        if (a.baselineShift != 0) Points(std::abs(a.baselineShift), a.baselineShift < 0 ? kPoint : kPt);
    }

    void Scale() {
        const auto scaled = [&](Word word, double percent, const char* sign) {
            if (percent == 100) return;
            Say(word);
            Percent(percent, sign);
        };
        if (a.horizontalScale != a.verticalScale) {
            scaled(kScaledX, a.horizontalScale, "% ");
            return scaled(kScaledY, a.verticalScale, "%");
        }
        if (a.horizontalScale == 100) Say(kUnscaled);
        scaled(kScaled, a.horizontalScale, "%");
    }

    void Leading() {
        const bool isPercent = a.leadingMode == kLeadingPercent;
        Say(isPercent ? kPercentageIs : kFixedIs);
        isPercent ? Percent(a.leading) : Points(a.leading);
    }

    void Hyphenation() {
        if (Begin(kParaSkipCaps, bit::kSkipCaps, 19318)) Switch(a.hyphenSkipCaps);
        if (Begin(kParaHyphenNumbers, bit::kAfterStart, 19319)) text.AppendInteger(a.hyphenMinAfterStart);
        if (Begin(kParaHyphenNumbers << 1, bit::kBeforeEnd, 19320)) text.AppendInteger(a.hyphenMinBeforeEnd);
        if (Begin(kParaHyphenNumbers << 2, bit::kMinWord, 19321)) text.AppendInteger(a.hyphenMinWord);
        if (Begin(kParaHyphenNumbers << 3, bit::kMaxLines, 19322)) text.AppendInteger(a.hyphenMaxLines);
    }

    void DropCaps() {
        if (!a.dropCapLines || !a.dropCapChars) return Say(kOff);
        text.AppendInteger(a.dropCapLines);
        Say(kLines);
        text.AppendInteger(a.dropCapChars);
        Say(a.dropCapChars == 1 ? kChar : kChars);
    }

    void LineRule(bool isOn, int16_t lines) {
        if (!isOn) return Say(kOff);
        text.AppendInteger(lines);
        Say(lines < 2 ? kLine : kLines);
    }

    DescriptionText& text;
    const TypeAttributes& a;
    const bool all;
    uint32_t inherited = 0;
    bool isFirst = true;
};

void DescribeSide(DescriptionText& text, const TypeAttributes& attributes, int16_t side, bool all) {
    Items items(text, attributes, all);
    side == kTypeSide ? items.DescribeCharacterAttributes() : items.DescribeParagraphAttributes();
}

// A style's attributes, with those that it defines itself as changed.
TypeAttributes AttributesOf(TypeStyleRef style) {
    TypeAttributes attributes;
    ChooseStyles(attributes, {}, style, false);
    MarkCharChanged(attributes, OwnMaskOf(style), false);
    return attributes;
}

TypeAttributes AttributesOf(ParagraphStyleRef style) {
    TypeAttributes attributes;
    attributes.styleValid = kParagraphSide;
    attributes.paragraphStyle = style;
    GatherTypeAttributes(attributes, true);
    MarkParaChanged(attributes, OwnMaskOf(style));
    attributes.tabsSet = TabsOf(style) != nullptr;
    if (!attributes.tabsSet) attributes.paragraphStyleInherited &= ~kParaTabs;
    return attributes;
}

template <class Ref> void DescribeStyle(DescriptionText& text, Ref style, int16_t side) {
    text.AppendText(NameToUTF8(NameOf(style)));
    text.AppendSpace();
    text.AppendResource(kIs);
    const Ref base = RecordOf(style)->basedOn;
    const bool hasBase = RecordOf(base);
    if (hasBase) {
        text.AppendText(NameToUTF8(NameOf(base)));
        text.AppendText(" + ");
    }
    DescribeSide(text, AttributesOf(style), side, !hasBase);
    if (hasBase) text.AppendSpace();
    text.AppendLineBreak();
}

template <class Ref>
std::string DescribeStyles(TypeAttributes attributes, Ref style, int16_t side, bool hasOwnAttributes) {
    DescriptionText text;
    if (IsLive(style) && attributes.styleValid & side) {
        if (hasOwnAttributes) {
            text.AppendText(NameToUTF8(NameOf(style)));
            text.AppendSpace();
            text.AppendText("+ ");
            DescribeSide(text, attributes, side, false);
            text.AppendLineBreak();
        }
        DescribeStyle(text, style, side);
        for (const Ref base : BasesOf(style))
            if (base != style) DescribeStyle(text, base, side);
    } else if ((attributes.styleValid | attributes.styleChanged) & side) {
        text.AppendResource(kNoStyle);
        text.AppendSpace();
        // What a selection doesn't agree on has no value to be told.
        const bool isUniform = side == kTypeSide ? IsWhollyValid(attributes, CharacterConversions())
                                                 : IsWhollyValid(attributes, ParagraphConversions());
        attributes.typeStyleInherited = attributes.paragraphStyleInherited = 0;
        DescribeSide(text, attributes, side, isUniform);
    } else {
        text.AppendResource(kManyStyles);
        text.AppendSpace();
    }
    text.AppendSpace();
    text.AppendSpace();
    return text.Text();
}
} // namespace

std::string DescribeTypeAttributes(TypeAttributes attributes) {
    if (attributes.showCharacterStyle) {
        MarkCharChanged(attributes, ~attributes.typeStyleInherited, true);
        return DescribeStyles(attributes, attributes.typeStyle, kTypeSide,
                              attributes.charChanged || attributes.typeStyleInherited != kDefinesAll);
    }
    MarkParaChanged(attributes, ~attributes.paragraphStyleInherited);
    return DescribeStyles(attributes, attributes.paragraphStyle, kParagraphSide,
                          attributes.HasParagraphChanges() ||
                              attributes.paragraphStyleInherited != kDefinesAll);
}
