// The words of a scene's line, and the values that they stand for. What isn't one is a Failure.
#pragma once

#include "Core/API/ObjectGeometry.h"
#include "Platform/Host/Desk/Dialogs/Colors.h"
#include "Platform/Host/Ground/HostText.h"
#include "Program/Program.h"

#include <optional>

// Stands between acts within one line, for a semicolon or the comma at the end of a word.
inline const std::string kThen = "\1";

// Double quotes hold words together; inside them \" \\ \n and \t are what they are in C.
Words SplitWords(const std::string& line);

double NumberOf(const std::string& word, double least, double most);
PathPoint PlaceOf(const std::string& word); // "X,Y"
std::vector<PathPoint> PlacesOf(const Words& words, size_t first = 0);

// "#rrggbb", a name, "cmyk(...)" or "ink(...)"; nothing for "none".
std::optional<PickedColor> ColorOf(const std::string& word);

int KeyOf(const std::string& name); // a virtual key

// Names and values.
Settings ToHostText(Settings settings);

// The letters that are to be drawn or typed; one that no font has is a Failure.
std::u16string LettersOf(const std::string& word);

// A label as it is compared: in small letters, without access key, shortcut, and the dots or colon after it.
std::string Plain(const std::string& label);

std::string Listed(const std::vector<std::string>& names); // "a, b, c", or "none"
