// What the module records for undo. The host keeps the states of objects; links and the editor need entries.
#pragma once

#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/pathtext/Module/Texts.h"
#include "TOOLPROJ/pathtext/Objects/State.h"

#include <functional>
#include <memory>

namespace pathtext {

// A change that can be undone. Before it ends, the texts that wait for a layout get it, and the edited object
// gets its text.
class [[nodiscard]] CurveChange {
public:
    explicit CurveChange(TextId undoText = kNoText);
    ~CurveChange();

private:
    UndoGroup group;
};

bool IsUndoRunning();

// The action is told whether it undoes; what it puts back of an editor is named apart, for its attributes.
// Nothing is recorded while the module changes objects for itself.
void RecordUndoEntry(std::function<void(bool undoes)> action, std::shared_ptr<const Caret> caret = nullptr);

// Before an object changes; and before a text does, which may flow to and from the rest of its chain.
void RecordObjectStateUndo(ObjectRef object);
void RecordChainStateUndo(ObjectRef object);

// The same for the edited text, with its caret.
void RecordEditStateUndo();

// After editing has begun, and before it ends.
void RecordEditBegin();
void RecordEditEnd();

// Puts links of one kind in place of others; each is the list of its members.
using Members = std::vector<ObjectRef>;
enum class LinkKind { kPath, kChain };
void Relink(LinkKind kind, const std::vector<Members>& before, const std::vector<Members>& after);

} // namespace pathtext
