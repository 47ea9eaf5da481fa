// The open documents and the tools, as a person works with them: the front door of the command line, of
// scenes and of the menus.
#pragma once

#include "Core/API/Tools.h"

#include <vector>

class FloatInPicture;

// What EndTrackers does, and paint mode ends.
void LeaveEditing();

// Before a file is written: what EndTrackers does, and until the result goes, pixels that float lie in the
// picture.
[[nodiscard]] FloatInPicture FinishForSaving();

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
