// Links between objects, URLs and comments.
#pragma once

#include "Core/API/Types.h"

struct LinkProcs {};

struct LinkGlobals {};
