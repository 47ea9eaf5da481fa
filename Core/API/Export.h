// Registering file formats; the export and import requests.
#pragma once

#include "Core/API/Types.h"

struct ExportProcs {};

struct ExportGlobals {};
