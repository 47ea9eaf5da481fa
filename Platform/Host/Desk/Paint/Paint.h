#pragma once

#include "Core/API/Paint.h"

#include <string>

// Operations that modules get too: Core/API/Paint.h tells what they do.
Status CopySelection(Fixed resolution);
Status CutSelection();
Status PasteClipboard();
Status PasteIntoSelection(); // only what lies over the selection

// Takes the selected pixels away, as a change of this name.
Status ClearSelection(const std::string& name);

// Whoever copies something else forgets them, so that what was copied last is pasted.
bool HasCopiedPixels();
void ForgetCopiedPixels();
// A picture of them in the current document, over where they were copied from.
Status NewPictureOfCopiedPixels(ObjectRef* picture);
