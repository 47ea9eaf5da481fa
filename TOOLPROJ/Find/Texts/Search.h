// The way of a search through its texts, which it keeps from one command to the next.
#pragma once

#include "TOOLPROJ/Find/Texts/Matching.h"

#include <vector>

// Whether a text on a path is being edited.
bool IsPathTextActive();

struct TextSearch {
    // Of the edited text, or else the selected objects, or else the document.
    void ResetSearch();
    // The next match of the pattern, or without one of the attributes; it lies in the current candidate, and
    // the search goes on behind it. At the end the user is told so.
    std::optional<Range> SearchText(const std::string& pattern);
    ObjectRef CurrentCandidate() const;
    // Ends the editing that showing a match began.
    void LeaveFoundText(bool pathText);

    std::vector<ObjectRef> candidates;
    size_t candidateIndex = 0;
    int32_t textPos = -1;
    bool matchShown = false; // the search works inside the edited text

private:
    std::optional<Range> SearchObjectText(ObjectRef object, const std::string& pattern) const;
    std::optional<Range> NextAttributeRun(ObjectRef object) const;
};
