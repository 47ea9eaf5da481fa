// The user's side of the edited text. While a text is edited, whoever began that, a tracker of the host's own
// runs: it takes the keys, the clipboard's commands, colours and the input method, and draws the caret.
#pragma once

#include "Core/API/Input.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Layout.h"

#include <string>

constexpr OwnerCode kSpeller = FourCC("SPEL");

void StartTextEditor();
void StopTextEditor();

// Ends the editing as the user does: a text that is left without characters goes.
void FinishTyping();

// Undo ends the editing; when the text tool is chosen it goes on afterwards, with the selection and the
// chosen style of that time.
void ResumeEditingLater(const EditingPlace& place);

// The parts of the editor. They work on the edited text, which must be there.

// One step of the Edit menu, after which the text is laid out and stored in its object.
void ChangeEditedText(const std::string& name, const std::function<void(TextRecord&)>& change);

// The same for the look of what is selected, or typed next. The latter changes nothing of the text yet. With
// a whole text that includes what finds no room for it.
void StyleEditedText(const std::string& name, const std::function<void(TextRecord&)>& change);

// Selects between the place where the selection began and a position, or puts the caret there.
void MoveCaret(int32_t position, bool extends);
int32_t CaretPosition(); // the end of the selection that moves

// The same for a position of a line. That may be its end, which is also the start of the next line: the caret
// stays in the line where it was put.
void MoveCaretInLine(const TextLayout& layout, size_t line, int32_t position, bool extends);
size_t LineOfCaret(const TextLayout& layout);

// Whether a return ends a frame of a chain, and the line behind it lies in that frame no more.
bool EndsBelowFrame();

// Also blanks and signs lie between words. `isBefore` when the letter that was pointed at ends at the
// position.
void SelectWordAt(int32_t position, bool isBefore);
// To the start of a word, or an end of the text.
int32_t WordStep(const TextRecord& text, int32_t position, int direction);

// The caret has moved into the next frame with its characters; undo takes them with those typed before.
void GoOnTypingIn(ObjectRef frame);

// What is typed next is a step of undo of its own.
void EndTypingRun();

// Stores the edited text after more was typed. Smart lines that end at it follow, as a part of the last
// change.
void StoreMoreTyped();

bool TakeTextKey(const TrackerKey& key);
void TellSpeller(int32_t kind, uint8_t character, int16_t modifiers);

bool TakeComposition(uint32_t message, void* params);
std::pair<int32_t, int32_t> ComposedRange(); // empty while nothing is composed
void EndComposition();

// The speller shows its corrections when a misspelled word lies at a point of the page; false otherwise.
bool OfferCorrections(ZVFixedPoint point);

// Whether a point of the page lies on the edited text.
bool IsOnEditedText(ZVFixedPoint point);

// The caret or the highlight, inverted, and the line below what is composed.
void DrawTextSelection();
ZVFixedPoint SelectionCentre();

// Waves below the misspelled words of a text that was just drawn; in the document's window alone.
void DrawSpellingMarks(ObjectRef text);
