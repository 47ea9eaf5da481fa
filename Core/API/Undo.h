// Changes that can be undone.
#pragma once

#include "Core/API/Types.h"

struct UndoProcs {};

struct UndoGlobals {};
