#include "Platform/Host/Document/Text/MenuChanges.h"

#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {
constexpr size_t kAlignmentOffset = 16; // in the attributes
constexpr uint32_t kAllLocked = 0x80;

ParagraphFormat FormatIn(const ApplyTextStyleParams& change) {
    ParagraphFormat format{};
    std::memcpy(&format.justification,
                reinterpret_cast<const uint8_t*>(&change.attributes) + kAlignmentOffset,
                sizeof format.justification);
    return format;
}
} // namespace

ApplyTextStyleParams AlignmentChange(int16_t justification) {
    ApplyTextStyleParams change{kNoObject, kGiveAlignment, {}};
    std::memcpy(reinterpret_cast<uint8_t*>(&change.attributes) + kAlignmentOffset, &justification,
                sizeof justification);
    return change;
}

void ChangeStyle(TextStyle& style, const ApplyTextStyleParams& change) {
    const auto isFree = [&](uint32_t lock) { return !(style.flags & (lock | kAllLocked)); };
    const auto& given = change.attributes;
    const TextStyle former = style;
    if (change.kind == kGiveFont && isFree(kTextFontLocked)) style.font = given.font;
    if (change.kind == kAddFace && isFree(kTextStyleLocked))
        style.face = given.style ? style.face | given.style : 0;
    if (change.kind == kRemoveFace && isFree(kTextStyleLocked)) style.face &= ~given.style;
    if (change.kind == kChangeSizeBy && isFree(kTextSizeLocked))
        style.size = int16_t(std::clamp(style.size + given.size, 1, INT16_MAX));
    // What is given directly no longer follows the type style.
    if (style.typeStyle) style.typeStyleMask &= ~CompareTextStyles(&former, &style);
}

void ChangeSelected(TextRecord& text, const ApplyTextStyleParams& change) {
    if (change.kind == kGiveAlignment) {
        const ParagraphFormat format = FormatIn(change);
        ApplyParagraphFormat(&text, kParaJustification, &format);
        return;
    }
    ChangeStyles(text, [&](TextStyle& style) { ChangeStyle(style, change); });
}

void ChangeNewTexts(const ApplyTextStyleParams& change) {
    if (change.kind == kGiveAlignment) {
        const ParagraphFormat format = FormatIn(change);
        return SetDefaultParagraphFormat(&format, kParaJustification);
    }
    TextStyle style;
    GetCurrentTextStyle(&style);
    ChangeStyle(style, change);
    const uint8_t former = std::exchange(hostGlobals->styleKeepBits, uint8_t(0)); // all faces are given
    SetDefaultTextStyle(&style, kCharFont | kCharSize | kApplyFace);
    hostGlobals->styleKeepBits = former;
}
