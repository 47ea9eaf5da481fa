// The text that is edited in the current view.
#pragma once

#include "Core/API/Links.h"
#include "Core/API/Text.h"
#include "Platform/Host/Document/Text/Records.h"

#include <functional>
#include <string>

// Makes a text object the edited one; one that was edited goes back into its object first. False when the
// object is no text or there is no memory.
bool EditText(ObjectRef object);

// Ends the editing; the text goes back into its object when `keeps`.
Status EndEditing(bool keeps);

// Writes the edited text into its object, and the editing goes on. False without memory.
bool StoreEditedText();

// Marks its frame for redraw, which may have outgrown the object.
void InvalidateEditedText();

// The edited text's object and selection, and the style that was chosen at the caret: now, and when the
// editing ended last.
struct EditingPlace {
    TextEditingState state{kNoObject, nullptr, 0, 0};
    std::shared_ptr<const TextStyle> chosenStyle;
};
EditingPlace EditingNow();
EditingPlace EditingLeft();

// Trackers finish what they began, and the editing of a text ends.
void EndTrackers();

// Ends the editing of a text that goes away with an object.
void EndEditingIn(const struct Object& object, bool keeps);

// While it stands, the edited text follows what happens to the frame of its object.
class EditedFrame {
public:
    EditedFrame();
    ~EditedFrame();
    EditedFrame(const EditedFrame&) = delete;

private:
    ObjectRef object;
    FixedRect before;
};

// The record that a module means: null stands for the edited text.
TextRecord* GivenOrEdited(TextRecord* text);

// The text of an object as it is now: the edited one, or a record of its own.
class CurrentText {
public:
    explicit CurrentText(ObjectRef object);
    explicit operator bool() const { return text; }
    TextRecord& operator*() const { return *text; }
    TextRecord* operator->() const { return text; }
    bool IsEdited() const { return text && !own; }

private:
    OwnedRecord own;
    TextRecord* text;
};

// Changes the whole text of an object, which is selected meanwhile, and lays it out.
void ChangeText(ObjectRef object, const std::function<void(TextRecord&)>& change);

// The same for the look of a text, which what finds no room in its frame has, too.
void StyleText(ObjectRef object, const std::function<void(TextRecord&)>& change);
void StyleOverflowBehind(ObjectRef frame, const std::function<void(TextRecord&)>& change);

// Changes each style of the selected characters, or that of what is typed next.
void ChangeStyles(TextRecord& text, const std::function<void(TextStyle&)>& change,
                  bool mayBeJapanese = false); // as for FontsKeepingLetters

// What the outlines of letters are drawn with: the selected ones, or all of an object. Those without a line
// get the usual one, or the ink wouldn't show. None takes the outlines away.
void SetLetterPen(TextRecord& text, AttributeRef ink);
void SetLetterPenOf(ObjectRef object, AttributeRef ink);

// Changes a text, and lays it out.
void ChangeAndLayOut(TextRecord& text, const std::function<void(TextRecord&)>& change);

// The edited text has grown and is to be laid out, at the latest when it is stored.
void LayOutLater();
void LayOutIfDue();

// A character in place of the selection, a Japanese one with its first byte as the higher; backspace and
// delete erase. Nothing is laid out.
void EnterKey(TextRecord& text, int32_t character);

// Letters of Unicode in place of the selection, in the style that is typed in and fonts that have them.
// Nothing is laid out.
void InsertLetters(TextRecord& text, std::u16string_view letters);
std::u16string LettersOf(const TextRecord& text);

// The frames that share an object's story, from the first; the object alone when it is in no chain.
std::vector<ObjectRef> ChainOf(ObjectRef frame);

// What follows a frame's text in its chain: that of the next frame that has any.
std::string TextBehind(const TextRecord& text);

// Operations that modules get too: Core/API/Text.h tells what they do.
Status DrawActiveText();
void LeaveTextEditing();
void SaveTextEditing(TextEditingState* state);
void RestoreTextEditing(const TextEditingState* state);
void DisposeTextRecord(TextRecord* text);

void BuildEditing(TextProcs& procs);
void BuildTextChanges(TextProcs& procs);
void BuildRelayout(TextProcs& procs);
void BuildTextPositions(TextProcs& procs);
void BuildTextObjects(TextProcs& procs);
void BuildTextBrackets(TextProcs& procs);
void BuildRepelling(LinkProcs& procs);
void BuildFollowing();
void BuildTextTool(TextProcs& procs);
void BuildTextFlow(TextProcs& procs);
void BuildTextDisplay(TextProcs& procs);
void BuildTextClipboard(TextProcs& procs);
void BuildTextStyles(TypeStyleProcs& procs);
void BuildNamedStyles(TypeStyleProcs& procs);
