// The paragraphs that the ruler shows and changes: the selected ones of the edited text, or all of the one
// text object that is selected.
#pragma once

#include "TOOLPROJ/typesheet/Ruler/Tabs.h"

#include <optional>

// Their numbers also count their pictures, cursors and help texts.
enum Indent : int32_t { kNoIndent, kFirstLineIndent, kLeftIndent, kRightIndent };

struct ParagraphRuler {
    // Of the first paragraph. The right one is measured from the right edge, the others from the left.
    Fixed indents[4];
    bool isMixed[4];
    std::vector<Tabs> tabs; // of each paragraph

    bool operator==(const ParagraphRuler&) const = default;
};

// -1 when there is none.
ObjectRef FindRulerTextObject();
std::optional<ParagraphRuler> ReadParagraphRuler();

// Tells the user when it, or its layer, is locked.
bool MayChangeRulerText();

// The text is the edited one while this stands, and stays so; afterwards it is laid out and everybody is
// told. The changes below are made meanwhile, inside an open change.
class RulerTextEdit {
public:
    RulerTextEdit();
    RulerTextEdit(const RulerTextEdit&) = delete;
    ~RulerTextEdit();
};

void ApplyIndent(Indent which, Fixed value);

// The tabs are those of ReadParagraphRuler, and numbers count from 1.
struct StopNumber {
    size_t paragraph = 0;
    int32_t number = 0; // 0 for none

    const TabStop& In(const std::vector<Tabs>& tabs) const {
        return tabs[paragraph].stops[size_t(number - 1)];
    }
};

// Answers where it stands in the last paragraph. Of several paragraphs, each gives up a stop in its place.
StopNumber AddTabStop(std::vector<Tabs> tabs, const TabStop& stop);

// In all paragraphs; one that hadn't the stop gains it. Without `changed` it is removed.
void ChangeTabStopInParagraphs(std::vector<Tabs> tabs, StopNumber which, std::optional<TabStop> changed);

// Of the first paragraph, and of the others that have the same tabs.
void SetDefaultTabInterval(std::vector<Tabs> tabs, Fixed interval);

void ApplyTabs(const std::vector<Tabs>& tabs);
