// The text rulers of documents: the bar with its horizontal scale, and on double-byte systems the vertical
// ruler. They lie inside the document window's own rulers, are made when first shown, and go with the window.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

struct RulerWindows {
    HWND barWindow, verticalWindow;
    bool barShown = false, verticalShown = false;
    bool barSuspended = false, verticalSuspended = false;
    int32_t selectedMarker = 0;
};

// Of the current document; null when it never showed a ruler.
RulerWindows* GetRulerWindows();

void InstallTextRulers();
void DestroyTextRulers();
void RunRulerCommand(int32_t command);
void UpdateRulerMenuItem(MenuRef item, int32_t command);

// The messages about rulers and about the document's data; 0 for others.
int32_t TakeRulerMessage(uint32_t message, void* params);

int32_t SelectedMarker();
void SelectRulerMarker(int32_t marker);

// The kind of stop that a click adds, in all documents.
int16_t& NewTabKind();

// The windows' dialog procedures.
intptr_t RulerBarProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
intptr_t VerticalRulerProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Redraws the current document's strips when what they show has changed.
void RefreshRulers(bool force);
