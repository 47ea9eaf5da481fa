#pragma once

#include "Core/API/Types.h"

#include <functional>
#include <string>

// Work that is undone as one, "Undo Move" for the name "Move". The second keeps the selected objects first.
void Change(const std::string& name, const std::function<void()>& work);
void ChangeObjects(const std::string& name, int16_t operation, const std::function<void()>& work);
