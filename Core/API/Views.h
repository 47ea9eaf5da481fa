// Document windows and the procedures that draw in them.
#pragma once

#include "Core/API/Types.h"

struct ViewProcs {};

struct ViewGlobals {};
