#pragma once

#include <string>

// A name that the user gave, as the text of a menu item: there "&" marks an access key, and is written twice
// to be seen.
inline std::string MenuTextOfName(std::string name) {
    for (size_t at = 0; (at = name.find('&', at)) != std::string::npos; at += 2) name.insert(at, 1, '&');
    return name;
}
