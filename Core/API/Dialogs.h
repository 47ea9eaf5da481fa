// Modal dialogs, their items, number fields, sliders and other controls.
#pragma once

#include "Core/API/Types.h"

struct DialogProcs {};

struct DialogGlobals {};
