// The host's own menu commands, which stand in the menu bar (Ground/Menus) beside those of modules.
#pragma once

#include "Core/API/Types.h"

#include <string>
#include <vector>

// By its path, "Edit > Cut", or its letter with Control. False when there is no such command or it is dimmed.
bool ChooseHostCommand(const std::string& path);
bool ChooseHostCommandByKey(char letter);

// What the commands do with the selected objects (Clipboard.cpp, Arranging.cpp, Clipping.cpp,
// Converting.cpp).
void CopyObjects();
bool HasCopiedObjects();
void PasteObjects();
void DuplicateObjects();
void DeleteObjects(const char* name);
void GroupObjects(int16_t kind, const char* name); // as a group or a composite
std::vector<ObjectRef> GroupsToUngroup();          // of what is selected
void UngroupObjects();
void LockObjects(bool locks);
void StackObjects(bool inFront); // of the others in their layer, or behind them
void TurnObjects(Fixed degrees);
void ConvertObjectsToPaths();
void ConvertLetteringToText();
bool IsLetteringSelected();
void ClipWithPath(); // the others by the topmost path
bool IsPathSelected();
void ReleaseClips();
bool IsClippedSelected();

// On the command line a command changes a whole file: its pages turn with what lies on them.
struct WholeFiles {
    bool areChanged = false;
};

// The title, author and the like of the document, which the user is asked for (DocumentProperties.cpp).
void AskForProperties();

// Ends what trackers do; tells the user when the selected objects can't be changed.
bool MayArrange(const char* action);
std::vector<ObjectRef> SelectedFromTheBottom();
