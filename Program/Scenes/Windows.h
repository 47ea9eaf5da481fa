// Windows as a scene names them, and what is done in them. What can't be found or done is a Failure.
#pragma once

#include "Program/Scenes/Player.h"

// The view of the current document, and places in it.
HWND DocumentView();
person::Place InView(PathPoint onPage, double pressure = 0);
person::Place PointerInView();

void QueueClicks(const person::Place& place, int count, person::Button button);

// Presses at the first place, moves through the others as fast as a hand does, and lets go.
void QueueDrag(const std::vector<person::Place>& places);
void QueueWay(const person::Place& from, const person::Place& to);
void QueueKeys(const std::string& names);                      // "Control+Z"
void HoldKeys(Player& player, const Words& names, bool holds); // or lets them go

// By a part of its title, or else of the name of its class; "document" is the current document's.
HWND FindWindowOfName(const std::string& name);

// An item of a window or of its pages and panels, by label or number.
HWND FindItemOfName(HWND window, const std::string& name);

// The size of what is in the window.
void SizeWindow(HWND window, PathPoint size);

void DoInWindow(Player& player, HWND window, const Words& acts);
void SavePicture(HWND window, const std::string& path);
