// Objects of a document, groups, selection, paths and owned objects.
#pragma once

#include "Core/API/Types.h"

struct ObjectProcs {};

struct ObjectGlobals {};
