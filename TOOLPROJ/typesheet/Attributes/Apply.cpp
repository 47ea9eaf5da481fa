#include "TOOLPROJ/typesheet/Attributes/Apply.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/typesheet/Attributes/Conversions.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Attributes/Orientation.h"
#include "TOOLPROJ/typesheet/Attributes/Targets.h"
#include "TOOLPROJ/typesheet/NamedChange.h"
#include "TOOLPROJ/typesheet/Styles/Styles.h"

namespace {
constexpr uint32_t kFaceChange = 0x6000000 | kApplyFace;
constexpr uint32_t kFlagsChange = kApplyFlags | kApplySetFlags | kApplyClearFlags;
constexpr uint32_t kWholeParagraphStyle = ~1u;

uint32_t ToApplyForm(uint32_t mask) {
    return (mask & kCharShared) | (mask & kCharFaces ? kFaceChange : 0) |
           (mask & (kCharCase | kCharLocks) ? kFlagsChange : 0) |
           (mask & kCharFrame ? kApplyFrameColor | kApplyFrameLine : 0);
}

uint32_t FlagsOf(uint32_t mask) {
    return (mask & kCharCase ? kCaseFlags : 0) | (mask & kCharLocks) >> kLockShift;
}

template <class Record>
uint32_t WriteChanged(std::span<const Conversion<Record>> conversions, const TypeAttributes& attributes,
                      Record& record) {
    uint32_t mask = 0;
    for (const auto& conversion : conversions) {
        if (!attributes.IsChanged(conversion.bits)) continue;
        conversion.write(attributes, record);
        mask |= conversion.mask;
    }
    return mask;
}

void DefineParagraphs(TypeAttributes attributes, StyleDefinition& change) {
    const bool choosesStyle = attributes.styleChanged & kParagraphSide;
    const auto* const style = choosesStyle ? RecordOf(attributes.paragraphStyle) : nullptr;
    if (style) change.format = style->format;
    if (attributes.IsChanged(bit::kLeftIndent)) attributes.SetChanged(bit::kFirstIndent); // it moves along
    change.paragraphMask = WriteChanged(ParagraphConversions(), attributes, change.format);
    if (choosesStyle) change.paragraphMask |= kParaStyle;
    if (!style) return;
    change.format.styleMask = ~host->CompareParagraphFormats(&change.format, &style->format);
    change.format.style = attributes.paragraphStyle;
    change.paragraphMask = kWholeParagraphStyle;
}

void DefineCharacters(const TypeAttributes& attributes, StyleDefinition& change) {
    const bool choosesStyle = attributes.styleChanged & kTypeSide;
    const auto* const style = choosesStyle ? RecordOf(attributes.typeStyle) : nullptr;
    if (style) change.style = style->style;
    uint32_t& mask = change.characterMask = WriteChanged(CharacterConversions(), attributes, change.style);
    if (!change.style.font) mask &= ~kCharFont;
    if (!attributes.fill) mask &= ~kCharFill;
    if (!attributes.frameColor || !attributes.frameLineStyle) mask &= ~kCharFrame;
    change.style.applied = !style;
    if (choosesStyle) mask |= kCharTypeStyle;
    if (!style) return;
    change.style.typeStyleMask = ~DiffTextStyles(change.style, style->style);
    change.style.typeStyle = attributes.typeStyle;
    mask = (kCharShared & ~kCharFill) | kCharFaces | kCharCase | kCharLocks;
    if (style->flags & kNamedStyleSetsFill) mask |= kCharFill;
    if (style->flags & kNamedStyleSetsFrame) mask |= kCharFrame;
}

// Without a size of its own it comes with the size 0.
void AddBaselineReset(StyleDefinition& change) {
    change.style.baselineShift = -1;
    if (!(change.characterMask & kCharSize)) change.style.SetSize(0);
    change.characterMask |= kApplyBaselineReset | kCharSize;
}

bool IsRefused(const TypeAttributes& attributes) {
    if (SelectionHasText() && host->IsObjectLocked(kSelection)) {
        host->ShowAlert(LoadResString(kHostTextSelectionLocked), LoadResString(kHostTextOK), "", "");
        return true;
    }
    if (attributes.IsChanged(bit::kFont) && !FontNumberOf(attributes.fontName)) {
        host->ReportError(kBadParameter, LoadResString(kTextApplyingFont), LoadResString(kTextUnknownFont));
        return true;
    }
    return false;
}
} // namespace

ApplyMask::ApplyMask(uint32_t characterMask)
    : mask(ToApplyForm(characterMask)),
      keptFaces(hostGlobals->styleKeepBits, uint8_t(~(characterMask >> kFaceShift))),
      keptFlags(hostGlobals->flagsKeepBits, ~FlagsOf(characterMask)) {}

StyleDefinition DefineChanges(const TypeAttributes& attributes) {
    StyleDefinition change{};
    DefineParagraphs(attributes, change);
    DefineCharacters(attributes, change);
    return change;
}

void ApplyTypeAttributes(const TypeAttributes& attributes) {
    StyleDefinition change = DefineChanges(attributes);
    const ApplyMask characters(change.characterMask);
    change.characterMask = characters.mask;
    if (attributes.IsChanged(bit::kBaselineReset)) AddBaselineReset(change);

    const int32_t update = host->BeginTextUpdate();
    if (EditedText()) {
        ApplyToEditedText(change);
    } else if (SelectionHasText()) {
        ApplyToSelectedObjects(change);
        if (hostGlobals->doubleByteSystem && attributes.IsChanged(bit::kVertical) &&
            attributes.verticalText < kMixed)
            OrientSelectedTexts(attributes.verticalText);
    } else {
        ApplyToEditorOrDefaults(change);
    }
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
    host->EndTextUpdate(update);
}

void ApplyTypeOptions(TypeAttributes attributes, bool focusesDocument) {
    if (typeModule.applyingTypeOptions || !host->HasActiveDocument() || IsRefused(attributes)) return;
    const ReplacedValue applying(typeModule.applyingTypeOptions, true);
    MakeNamedChange(kTextUndoTypeOptions, [&] {
        const bool hasHandles = !EditedText();
        if (hasHandles) host->ToggleSelectionHighlight();
        ApplyTypeAttributes(attributes);
        if (hasHandles) host->ToggleSelectionHighlight();
        if (focusesDocument) SetFocus(host->GetMainWindow());
    });
    host->RefreshAfterEdit();
}

void ApplyCurrentAttributes() {
    ApplyTypeOptions(GetCurrentTypeAttributes(), true);
    TextRecord* const text = EditedText();
    if (hostGlobals->doubleByteSystem && text && text->selectionStart == text->selectionEnd)
        host->NormalizeDoubleByteText(text);
}
