// The names by which people know the items of a window.
#pragma once

#include "Platform/Windows/Types.h"

#include <string>
#include <vector>

struct LabelledItem {
    HWND control;
    std::string name; // empty for one that is known by its number alone
};

// The items that are seen, also on the window's pages and panels. One is known by the text on it, or else by
// the label before it; the field after the check box "Dither" is "Dither value". A label names one item: of a
// slider and its field, the field.
std::vector<LabelledItem> LabelledItems(HWND window);

// Those that are seen, each before what lies in it.
std::vector<HWND> WindowsIn(HWND parent);

std::string ClassOf(HWND window);

// A window's text without access key, and without the dots or colon after it.
std::string TextOf(HWND window);
