// Commands of the menus, by the names that the command line gives them.
#pragma once

#include "Core/API/Types.h"

#include <string>

// Tells the user by a Failure when there is none of the name, or several.
MenuRef CommandOfName(const std::string& name);

// Opens a file and chooses a command with all its objects selected; false when it can't be used on them.
bool ChooseOn(const std::string& path, MenuRef command);
