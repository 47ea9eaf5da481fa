// Text objects, their styles, paragraphs, editing and layout.
#pragma once

#include "Core/API/Types.h"

struct TextProcs {};

struct TextGlobals {};
