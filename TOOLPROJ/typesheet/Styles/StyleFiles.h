// Type style files (*.STY): a header, then a text object in the host's saved form that uses every style.
#pragma once

#include "Platform/Windows/Types.h"

// Both ask for the file, and tell the user when they fail.
void WriteStyleFile(HWND owner);
void ReadStyleFile(HWND owner); // styles whose names the document has already stay as they are
