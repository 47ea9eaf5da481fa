// Spelling while typing. A misspelled word has styles with kTextMisspelled; without a speller nothing is
// marked.
#pragma once

#include "TOOLPROJ/pathtext/Objects/State.h"

namespace pathtext {

// Changes whenever the speller's word lists do.
uint32_t GetSpellStamp();

// The word that holds a character, or only its part up to there. It may begin and end in other members of the
// chain, so that its start is negative.
struct Word {
    int32_t start;
    std::string bytes;
};
Word GatherWord(ObjectRef object, int32_t index, bool isWhole);

// Marks or clears the word at an index.
void CheckSpellingAt(ObjectRef object, int32_t index);

// These are for the edited text, if there is one.
void CheckSpellingAtCaret(uint8_t typed);
void CheckSpellingAfterDeletion();
void RecheckAfterCaretMove(int32_t formerCaret);

// Whether the speller knows the marked word at an index by now; and checking all marked words later.
bool RecheckSpelling(ObjectRef object, int32_t index);
void QueueSpellingRefresh(ObjectRef object);

} // namespace pathtext
