// Each attribute between TypeAttributes and the host's records.
#pragma once

#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"

#include <algorithm>
#include <span>

template <class Record> struct Conversion {
    uint32_t mask; // kChar... or kPara...
    AttributeBits bits;
    void (*read)(TypeAttributes& attributes, const Record& record);
    void (*write)(const TypeAttributes& attributes, Record& record);
};
std::span<const Conversion<TextStyle>> CharacterConversions();
std::span<const Conversion<ParagraphFormat>> ParagraphConversions();

template <class Record>
bool IsWhollyValid(const TypeAttributes& attributes, std::span<const Conversion<Record>> conversions) {
    return std::ranges::all_of(conversions, [&](const auto& one) { return attributes.IsValid(one.bits); });
}

// In masks of kChar..., the faces lie in the top byte and the locks in the second.
constexpr int kFaceShift = 24, kLockShift = 8;
constexpr uint32_t kCharFaces =
    kCharBold | kCharItalic | kCharUnderline | kCharOutline | kCharShadow | kCharStrikeout;
constexpr uint32_t kCharLocks = kCharFontLock | kCharStyleLock | kCharSizeLock;
constexpr uint32_t kCaseFlags = kTextSmallCaps | kTextAllCaps | kTextAllLower | kTextTitleCase;
// What has the same bit in masks of kChar... and of kApply...
constexpr uint32_t kCharShared =
    kCharFont | kCharSize | kCharFill | kCharTypeStyle | kCharBaseline | kCharKerning | kCharScale;

// 0 for a font that is neither installed nor in the document.
int16_t FontNumberOf(const char* name);

// Sets the changed bits of what a mask names.
void MarkCharChanged(TypeAttributes& attributes, uint32_t mask, bool onlyValid);
void MarkParaChanged(TypeAttributes& attributes, uint32_t mask);
