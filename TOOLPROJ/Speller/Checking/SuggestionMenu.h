#pragma once

#include "Core/API/Types.h"

// Offers corrections in a pop-up menu when the word at a point of the view is misspelled; false when it
// isn't.
bool SuggestAtPoint(ShortPoint viewPoint);
