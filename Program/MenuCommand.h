#pragma once

#include "Program/Names.h"

// With all objects of the document selected, which was read from there. False when the command can't be used
// on them.
bool ChooseOnAll(const std::string& path, const NamedCommand& command);
