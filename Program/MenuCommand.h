#pragma once

#include "Program/Names.h"

// Opens a file and chooses a command with all its objects selected; false when it can't be used on them.
bool ChooseOn(const std::string& path, const NamedCommand& command);
