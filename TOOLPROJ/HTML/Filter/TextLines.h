// What a browser can't know of a text's lines.
#pragma once

#include "TOOLPROJ/HTML/Filter/DrawnRun.h"

#include <set>

int32_t CountDropCapCharacters(const DrawnRun& run); // for the first run of a paragraph

std::set<int32_t> FindLinesWithTabs(ObjectRef text);

// Of the letters from a line to the end of its paragraph. All are 0 when that isn't known.
struct LetterSizes {
    Fixed least, most, mostOnLine;
};
LetterSizes FindLetterSizes(const TextLineLayout& line);

// Whether each line needs a place of its own, from the first: a text with tabs, drop capitals or, where a
// table has no other way, margins that are slanted or keep away from something.
bool IsLineByLine(ObjectRef text, bool inTable);

// Lines end where the host ends them, but a browser has to break those of justified and hyphenated paragraphs
// itself.
bool IsBrokenByBrowser(const ParagraphFormat& paragraph);
bool HasLinesToBreak(const ParagraphTable* paragraphs);

// For the first run of a line: whether the line stands elsewhere than its paragraph's format says, since a
// shape or a picture has pushed it.
bool IsPushedAside(const DrawnRun& run, bool beginsParagraph);
