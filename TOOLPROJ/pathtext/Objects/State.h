// What the module keeps for each document.
#pragma once

#include "TOOLPROJ/pathtext/Layout/Geometry.h"
#include "TOOLPROJ/pathtext/Record/Record.h"

#include <map>
#include <optional>
#include <set>

namespace pathtext {

// A selection that runs through several members of a flow chain, in characters from the chain's start.
struct ChainSelection {
    int32_t globalStart, globalEnd;
};

// What undo puts back of an editor.
struct Caret {
    int32_t caretIndex = 0;    // with a selection, its fixed end
    int32_t selectionEnd = -1; // the end that moves; -1 without a selection
    std::optional<CurveStyleElement> typingStyle;
    std::optional<ChainSelection> chainSelection;
};

struct CurveEditState : Caret {
    ListenerRef tracker;
    bool caretHidden = true;
    bool inputActive = false; // an input method is composing
    uint8_t pendingLeadByte = 0;
    uint32_t blinkTime = 0;
    uint32_t undoRuns = 0;              // of the host's edit stamp, when the working copy was made
    std::optional<uint32_t> cameBackAt; // its count of records, when undo or redo led back into the editing
    bool wasUndone = false;             // by undo

    // What is inverted on the screen now, in points of the page.
    std::optional<Quad> caretQuad;
    std::vector<Quad> highlight;
};

struct CurveToolState {
    // While a text is edited. The object gets the text after every change.
    std::optional<CurveEditState> edit;
    ObjectRef editedObject = kNoObject;
    OwnedCurveText workingCopy;

    CurveSettings newTextDefaults{0, kDefaultPlacement, {}, 0, 0, 1, {}};
    ListenerRef placementTracker;
    ObjectRef menuObject = kNoObject; // whose context menu was filled last

    // How a text would lie if its handle were let go now.
    ObjectRef draggedObject = kNoObject;
    OwnedCurveText draggedCopy;

    // The stored paths of objects that were read, until their links tell whether they are needed.
    std::map<int32_t, std::vector<uint8_t>> pendingPaths;

    std::map<int32_t, bool> relayoutQueue; // objects, and whether they are measured anew
    std::set<int32_t> spellingQueue;
};

CurveToolState& ToolState();
void ForgetToolState();
void ForgetAllToolStates();

// For the host, which keeps what records name: adds the attributes of all records, also of those that undo
// keeps, and of what is typed next.
void CountAttributes(const AttributeCensus& census);
void CountAttributes(const Caret& caret, const AttributeCensus& census);

// Whether an object is the module's and holds a whole record.
bool IsPathText(ObjectRef object);
bool IsEdited(ObjectRef object);

// Of a path text: the working copy while it is edited.
CurveText TextOf(ObjectRef object);

// Between the page and the space of an object.
ZVFixedPoint ToObjectSpace(ObjectRef object, ZVFixedPoint point);
Quad OnPage(ObjectRef object, Quad quad);

// Calls back once, when the host has finished what it is doing.
void CallLater(void (*work)());

inline SelectionSuite& Selection() {
    return *hostGlobals->hostServices->selection;
}
inline PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

} // namespace pathtext
