#pragma once

#include "Core/API/Paint.h"

// Operations that modules get too: Core/API/Paint.h tells what they do.
Status CopySelection(Fixed resolution);
Status CutSelection();
Status PasteClipboard();
