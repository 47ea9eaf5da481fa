// What undo keeps of texts. It is exchanged with what they are, so one record serves undo and redo.
#pragma once

#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <memory>

class KeptText : public UndoRecord {
public:
    KeptText();
    ~KeptText() override;
    void Undo() final { Exchange(); }
    void Redo() final { Exchange(); }

    // The record has joined the document's.
    virtual void Join() {}

    ListenerRef entry; // for a module that asked for the record

private:
    virtual void ExchangeTexts() = 0;
    void Exchange();

    EditingPlace editing; // where the caret was
};

// A text with the other frames of its chain, whatever happens to it until the next record.
std::unique_ptr<KeptText> KeepWholeText(ObjectRef object);

// The selected letters of the edited text alone, for a change that puts others in their place. Whatever the
// text's length, thousands of those take little time and memory. Null where the whole text must be kept: in a
// chain, and before the first change.
std::unique_ptr<KeptText> KeepSelectedLetters();
