#include "TOOLPROJ/typesheet/Styles/Changes.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/typesheet/Attributes/Conversions.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Styles/Following.h"
#include "TOOLPROJ/typesheet/Styles/StyleUndo.h"
#include "TOOLPROJ/typesheet/Texts.h"

namespace {
// What the selection doesn't agree on, and the user hasn't given, stays as it is in the record.
template <class Record>
void WriteKnown(std::span<const Conversion<Record>> conversions, const TypeAttributes& attributes,
                Record& record) {
    for (const auto& conversion : conversions)
        if (attributes.IsValid(conversion.bits) || attributes.IsChanged(conversion.bits))
            conversion.write(attributes, record);
}

ParagraphFormat UsualFormat() {
    ParagraphFormat format{};
    format.hyphenAfterStart = format.hyphenLines = 3;
    format.hyphenBeforeEnd = 2;
    format.hyphenWord = 6;
    format.dropCapLines = 2;
    format.dropCapCharacters = 1;
    format.minLineWidth = 100 * kFixedOne;
    format.scaledLeading = kFixedOne;
    format.letterSpacing[2] = format.wordSpacing[2] = kFixedOne / 2;
    return format;
}

ParagraphFormat BuildParagraphDefinition(TypeAttributes attributes, const ParagraphStyleRecord* base) {
    ParagraphFormat format = base ? base->format : UsualFormat();
    attributes.leadingExtra = 0;
    WriteKnown(ParagraphConversions(), attributes, format);
    return format;
}

TextStyle BuildCharDefinition(const TypeAttributes& attributes, const TypeStyleRecord* base) {
    TextStyle style{};
    style.font = 1;
    style.size = 12;
    style.scaleH = style.scaleV = style.scaleHDenominator = style.scaleVDenominator = 1;
    if (base) style = base->style;
    WriteKnown(CharacterConversions(), attributes, style);
    return style;
}

// `others` has the values that the attributes leave open.
void Define(TypeStyleRef style, const TypeAttributes& attributes, const StyleOptions& options,
            const TypeStyleRecord* others) {
    const OwnedAttribute usualFill(host->GetCurrentTextFill()),
        usualColor(host->GetDefaultTextColour(kTextFrame)), usualLine(host->GetCurrentLineStyle());
    const auto either = [](AttributeRef own, const OwnedAttribute& usual) { return own ? own : usual.Get(); };
    TextStyle looks = BuildCharDefinition(attributes, others);
    looks.fill = options.includeFill ? either(attributes.fill, usualFill) : AttributeRef{};
    looks.frameColor = either(attributes.frameColor, usualColor);
    looks.frameLineStyle = either(attributes.frameLineStyle, usualLine);
    if (!options.includeFrame || !looks.frameColor || !looks.frameLineStyle)
        looks.frameColor = looks.frameLineStyle = {};

    TypeStyleRecord& record = *RecordOf(style);
    AssignHeldStyle(record.style, looks);
    record.flags = (looks.fill ? kNamedStyleSetsFill : 0) | (looks.frameColor ? kNamedStyleSetsFrame : 0);
    record.basedOn = options.typeBasedOn;
    UpdateOwnMask(style);
}

void Define(ParagraphStyleRef style, const TypeAttributes& attributes, const StyleOptions& options,
            const ParagraphStyleRecord* others) {
    ParagraphStyleRecord& record = *RecordOf(style);
    record.format = BuildParagraphDefinition(attributes, others);
    record.basedOn = options.paragraphBasedOn;
    SetTabsOf(style, options.includeTabs ? GetStoredTabs() : std::span<const uint8_t>());
    UpdateOwnMask(style);
}

template <class Ref>
void Create(Ref style, Ref base, const TypeAttributes& attributes, const StyleOptions& options) {
    if (!style) return;
    *RecordOf(style) = {};
    options.name.copy(RecordOf(style)->name, kLongestStyleName);
    Define(style, attributes, options, RecordOf(base));
    RecordStyleUndo(std::vector{style}, kStylesMade);
}

// The style, then all that are based on it, each behind its base.
template <class Ref> std::vector<Ref> CollectDependents(Ref style) {
    std::vector<Ref> list{style};
    const std::vector<Ref> styles = StylesLike(style);
    for (size_t i = 0; i < list.size(); i++)
        for (const Ref other : styles)
            if (RecordOf(other)->basedOn == list[i] && other != style) list.push_back(other);
    return list;
}

void UpdateDependent(TypeStyleRef style) {
    TypeStyleRecord& record = *RecordOf(style);
    TextStyle looks = RecordOf(record.basedOn)->style;
    host->CopyTextAttributes(&looks, OwnMaskOf(style), &record.style);
    if (!(record.flags & kNamedStyleSetsFill)) looks.fill = {};
    if (!(record.flags & kNamedStyleSetsFrame)) looks.frameColor = looks.frameLineStyle = {};
    AssignHeldStyle(record.style, looks);
    UpdateOwnMask(style);
}

// A style has tabs only where it keeps them itself.
void UpdateDependent(ParagraphStyleRef style) {
    ParagraphStyleRecord& record = *RecordOf(style);
    ParagraphFormat format = RecordOf(record.basedOn)->format;
    host->CopyParagraphAttributes(OwnMaskOf(style) | kParaStyle | kParaTabs, &format, &record.format);
    record.format = format;
}

// Puts the style's present base in place of one that can't be; true when that would have closed a circle.
template <class Ref> bool CorrectBase(Ref style, Ref& base) {
    const bool isCircular = base != style && RecordOf(base) && IsInBaseChain(base, style);
    if (isCircular || base == style) base = RecordOf(style)->basedOn;
    return isCircular;
}

template <class Ref> void Replace(Ref style, const TypeAttributes& attributes, const StyleOptions& options) {
    const std::vector<Ref> changed = CollectDependents(style);
    RecordStyleUndo(changed, kStylesReplaced);
    Define(style, attributes, options, RecordOf(style));
    for (size_t i = 1; i < changed.size(); i++) UpdateDependent(changed[i]);
    RefreshTexts(changed);
    RefreshDefaults(changed);
}

template <class Ref> void Delete(Ref style) {
    std::vector<Ref> changed{style};
    for (const Ref other : StylesLike(style))
        if (RecordOf(other)->basedOn == style && other != style) changed.push_back(other);
    RecordStyleUndo(changed, kStyleDeleted);
    const Ref base = RecordOf(style)->basedOn;
    for (size_t i = 1; i < changed.size(); i++) {
        RecordOf(changed[i])->basedOn = base == changed[i] ? Ref{} : base;
        UpdateOwnMask(changed[i]);
    }
    RecordOf(style)->flags |= kNamedStyleDeleted;
    host->NoteDocumentChange();
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}
} // namespace

void CreateStyles(TypeAttributes attributes, const StyleOptions& given) {
    StyleOptions options = given;
    if (!options.includeColors) options.includeFill = options.includeFrame = false;
    // The type style is that of the text behind a drop capital.
    if (options.createTypeStyle && options.createParagraphStyle &&
        !(attributes.paragraphStyleInherited & kParaDropCaps) && attributes.bodySize != 0) {
        attributes.size = attributes.bodySize;
        attributes.SetValid(bit::kSize);
    }
    if (options.createParagraphStyle)
        Create(host->NewParagraphStyle(), options.paragraphBasedOn, attributes, options);
    if (options.createTypeStyle) Create(host->NewStyle(), options.typeBasedOn, attributes, options);
    host->NoteDocumentChange();
}

void ReplaceStyles(const TypeAttributes& attributes, const StyleOptions& given, TypeStyleRef typeStyle,
                   ParagraphStyleRef paragraphStyle) {
    StyleOptions options = given;
    bool isCircular = options.createParagraphStyle && CorrectBase(paragraphStyle, options.paragraphBasedOn);
    isCircular |= options.createTypeStyle && CorrectBase(typeStyle, options.typeBasedOn);
    if (isCircular) host->ShowNotice(LoadResString(kTextCircularStyles), LoadResString(kHostTextCancel));

    const UndoGroup group;
    if (options.createParagraphStyle) Replace(paragraphStyle, attributes, options);
    if (options.createTypeStyle) Replace(typeStyle, attributes, options);
    host->NoteDocumentChange();
}

void DeleteStyle(TypeStyleRef style) {
    Delete(style);
}

void DeleteStyle(ParagraphStyleRef style) {
    Delete(style);
}
