// A check's way through its texts, from one misspelled word to the next.
#pragma once

#include "TOOLPROJ/Speller/Checking/Scanner.h"

#include <optional>
#include <vector>

// Whether the current tool has selected text of its own.
bool CurrentToolHasText();

class SpellCheck {
public:
    // Without objects the current tool's text is checked.
    explicit SpellCheck(std::vector<ObjectRef> objects) : checkObjects(std::move(objects)) {}
    static SpellCheck OfEditedSelection();
    static SpellCheck OfSelectedText(ObjectRef object);

    // From the word that was found last on; false at the end. Only with `shows` are its page and place shown.
    bool FindNextMisspelling(bool shows);
    void SkipWord() { position = word.start + word.length; }
    // Tells the user when the text can't be changed.
    void ReplaceWord(const std::string& replacement);

    ObjectRef CurrentObject() const { return checkObjects.empty() ? kNoObject : checkObjects[checkIndex]; }

    std::vector<ObjectRef> checkObjects;
    bool isInSelection = false;
    Word word{};
    std::string context; // the text that the word lies in

private:
    bool CheckTextObject(ObjectRef object);
    bool CheckToolText(ObjectRef object);
    bool ScanTextForMisspelling(std::string_view text, const PairTest& hasPairs, bool ignoresCase);
    void ReplaceInEditedText(const std::string& replacement);
    void ReplaceInToolObject(ObjectRef object, const std::string& replacement);
    void FollowSelection();
    void LeaveObject();

    size_t checkIndex = 0;
    int32_t position = 0;
    std::optional<int32_t> selectedEnd; // within the current object, or beyond it; none without a selection
};
