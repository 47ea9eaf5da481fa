// The objects that a person can get at, and moving those that are selected.
#pragma once

#include "Core/API/Objects.h"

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
