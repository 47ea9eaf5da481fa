// Finds the entries of folders in whatever case they are asked for.
#pragma once

#include <string>

// The entry that is called so in another case, or the name itself. The folder is empty or ends with a slash.
std::string NameAsWritten(const std::string& folder, const std::string& name);
