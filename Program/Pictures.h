// The pictures of the current document, and the filters that change them.
#pragma once

#include "Core/API/FilterParameters.h"
#include "Core/API/Tools.h"

#include <string>
#include <vector>

// A Failure when no module has it.
PluginRef FilterOfName(const std::string& name);

// What can be set, and as the user reads it: "radius = 0.1 to 250".
std::vector<FilterParameterInfo> SettingsOf(PluginRef filter);
std::vector<std::string> DescribeSettings(PluginRef filter);
std::string NoteOnSettings(PluginRef filter); // a sentence on their names, if there is one to say

// A Failure when the setting doesn't take the value.
void CheckValue(PluginRef filter, const FilterParameterInfo& setting, const std::string& value);

// Few filters work on pictures with a palette, or in black and white: those get a mode that the filter works
// on, and the user is told.
void GiveSuitableMode(PluginRef filter, ObjectRef picture, const std::string& path);

// Of all paint objects; a Failure that names the file when there is none.
std::vector<ObjectRef> PicturesOf(const std::string& path);
