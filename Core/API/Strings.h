// Texts: length-prefixed strings, numbers as text, double-byte characters.
#pragma once

#include "Core/API/Types.h"

struct StringProcs {};

struct StringGlobals {};
