// The document's named styles: type styles for characters, paragraph styles for paragraphs and their tabs.
//
// A style that is based on another keeps all values, and in its mask which of them it defines itself. A
// deleted style stays in the host's list, marked, while undo can bring it back. Styles from a file may be
// based on each other in a circle.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

constexpr uint32_t kDefinesAll = ~0u; // the mask of a style without a base
constexpr size_t kLongestStyleName = sizeof(TypeStyleRecord::name) - 1;

// Null for none. The host's records stay in place as long as their styles exist.
TypeStyleRecord* RecordOf(TypeStyleRef style);
ParagraphStyleRecord* RecordOf(ParagraphStyleRef style);

// Null when the style has none.
const TabSet* TabsOf(ParagraphStyleRef style);
// The bytes of a TabSet, or none.
void SetTabsOf(ParagraphStyleRef style, std::span<const uint8_t> tabs);

// Those that aren't deleted, in the document's order.
std::vector<TypeStyleRef> TypeStyles();
std::vector<ParagraphStyleRef> ParagraphStyles();
inline auto StylesLike(TypeStyleRef) {
    return TypeStyles();
}
inline auto StylesLike(ParagraphStyleRef) {
    return ParagraphStyles();
}

template <class Ref> bool IsLive(Ref style) {
    return RecordOf(style) && !(RecordOf(style)->flags & kNamedStyleDeleted);
}

template <class Ref> std::string NameOf(Ref style) {
    const char* const name = RecordOf(style)->name;
    return {name, std::find(name, name + kLongestStyleName, 0)};
}

TypeStyleRef FindTypeStyleByName(const std::string& name);
ParagraphStyleRef FindParagraphStyleByName(const std::string& name);

// The style's base, the base of that and so on, each once.
template <class Ref> std::vector<Ref> BasesOf(Ref style) {
    std::vector<Ref> bases;
    for (Ref base = RecordOf(style)->basedOn; RecordOf(base) && !std::ranges::count(bases, base);
         base = RecordOf(base)->basedOn)
        bases.push_back(base);
    return bases;
}

template <class Ref> bool IsInBaseChain(Ref start, Ref style) {
    return std::ranges::count(BasesOf(start), style);
}

// The mask of what a style defines itself, and working it out anew against its base.
uint32_t& OwnMaskOf(TypeStyleRef style);
uint32_t& OwnMaskOf(ParagraphStyleRef style);
void UpdateOwnMask(TypeStyleRef style);
void UpdateOwnMask(ParagraphStyleRef style);

// As kChar...
uint32_t DiffTextStyles(const TextStyle& first, const TextStyle& second);

// Calls back for the fill, the frame colour and the frame line.
void ForEachAttribute(const TextStyle& style, void (*visit)(AttributeRef));
// For a style that holds references of its attributes.
void AssignHeldStyle(TextStyle& held, const TextStyle& style);

// Takes a style out of the host's list for good.
void DisposeStyle(TypeStyleRef style);
void DisposeStyle(ParagraphStyleRef style);

// Puts styles, of which either may be none, into the record to be shown and applied. With `both` a missing
// one is chosen to be none.
void ChooseStyles(TypeAttributes& attributes, ParagraphStyleRef paragraphStyle, TypeStyleRef typeStyle,
                  bool both);

// Whether the stored tabs are others than those of the record's paragraph style.
bool TabsDifferFromStyle(const TypeAttributes& attributes);
