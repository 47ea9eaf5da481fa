// What a person does with the current document, beside the menus: the front door of the command line, of
// scenes and of the arrow.
#pragma once

#include "Core/API/Tools.h"
#include "Platform/Host/Desk/Dialogs/Colors.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Selection.h"

#include <optional>
#include <string>
#include <vector>

// Those that lie directly on the layers of the current page, or of all pages; the lowest first.
std::vector<ObjectRef> PageObjects();
std::vector<ObjectRef> DocumentObjects();
std::vector<ObjectRef> SelectableObjects(); // of the page: shown, and on layers that aren't locked

// Whether what the pointer has found can be selected: an object, and on no locked layer.
bool IsWithinReach(ObjectRef object);

void MoveSelected(Fixed horizontal, Fixed vertical);

// How far an arrow key (kKeyLeft and its like) moves things.
ZVFixedPoint NudgeOf(int16_t key);

// What EndTrackers does, and paint mode ends.
void LeaveEditing();

// The same before a file is written; pixels that float are put down.
void FinishForSaving();

// Opens the document's window at the size of its page, in front of the others and with the keys going there.
void ShowDocument();
void SizeDocument(int width, int height); // pixels

// The open documents, the oldest first.
std::vector<DocumentRef> DocumentsByAge();

// What is edited in another one ends; palettes show what is selected here.
void GoToDocument(DocumentRef document);

void CloseFrontDocument(); // the one behind it is in front then

// As a click in the toolbox does: trackers that don't go on with this tool end.
void ChooseTool(ListenerRef tool);

// New objects, which are selected then. A shape is a line, rectangle or oval through two points, a polygon,
// or a Bezier path with four points for each segment.
void DrawShape(int16_t kind, const std::vector<ZVFixedPoint>& points);
void DrawText(ZVFixedPoint topLeft, std::u16string_view text);

enum class ColorsFor { kSelected, kToCome };

// False when it goes elsewhere: to who edits something, and in paint mode to the foreground (the pen) or the
// background (the fill). A text's letters get the fill, and keep theirs when it is none.
bool ChoosePaint(bool isPen, const std::optional<PickedColor>& color, ColorsFor whom);

// Line ends go by their place in LineEndNames; without one they stay as they are.
void ChooseLine(Fixed width, std::optional<size_t> ends, ColorsFor whom);

// The box behind the letters of the selected texts; false when there are none.
bool ChooseTextBox(const std::optional<PickedColor>& color);

// What an input method does: each stage stands in place of the one before, and the last one stays. All are in
// one font. False when no text is edited.
bool ComposeText(const std::vector<std::u16string>& stages);
