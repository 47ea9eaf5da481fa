// What the buttons Create and Delete do. `entry` is the one that the style panel shows.
#pragma once

#include "TOOLPROJ/typesheet/Styles/Changes.h"

#include <optional>

// Makes a style of what the palette shows, or replaces one. Answers the choices that were made; none when the
// dialog was cancelled.
std::optional<StyleOptions> CreateTypeStyle(const std::string& entry);

// Of the style's kinds, each is a change of its own. False when the dialog was cancelled.
bool DeleteTypeStyle(std::string entry);
