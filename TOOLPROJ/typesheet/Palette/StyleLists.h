// The entries of pop-ups that offer styles. Each is a prefix that tells the kind, and the name; a type style
// and a paragraph style of one name share an entry.
#pragma once

#include "TOOLPROJ/typesheet/Styles/Styles.h"

// Plus signs, which no name has, mark the entry of a style that the attributes depart from.
bool ContainsPlus(const std::string& entry);
std::string WithoutMark(std::string entry);
bool IsValidStyleName(const std::string& name);

// `sides` is kTypeSide, kParagraphSide or kBothSides.
std::string EntryOf(int16_t sides, const std::string& name);
int16_t ClassifyStyleEntry(const std::string& entry); // 0 when it names no style
std::string NameInEntry(const std::string& entry);    // all of one that names no style

// None for a kind of which there is no style of the entry's name.
struct StylePair {
    TypeStyleRef type;
    ParagraphStyleRef paragraph;
};
StylePair StyleFromEntry(const std::string& entry);

// The styles of the sides by name, whatever its case. The choice stays where its entry does, else it is the
// first.
void FillStylePopUp(HWND dialog, int32_t item, int16_t sides, bool withNone);

std::vector<std::string> EntriesOf(HWND dialog, int32_t item);
void SetEntries(HWND dialog, int32_t item, const std::vector<std::string>& entries);
std::string GetPopUpText(HWND dialog, int32_t item); // of the chosen entry; empty without one

// False, and the choice stays, when there is no such entry.
bool SelectEntryByText(HWND dialog, int32_t item, const std::string& entry);
bool SelectEntryByName(HWND dialog, int32_t item, const std::string& name);
