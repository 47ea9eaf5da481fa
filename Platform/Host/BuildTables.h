#pragma once

#include "Platform/Host/Ground/Tables.h"

// Puts the host's own procedures into every table and the first values into the globals.
void BuildTables();
