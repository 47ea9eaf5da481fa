// File specifications, folders, host files and the file dialogs.
#pragma once

#include "Core/API/Types.h"

struct FileProcs {};

struct FileGlobals {};
