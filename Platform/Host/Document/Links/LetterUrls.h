// The URLs of linked letters. A style names its URL by a number, and the links module keeps them with the
// document; so they have to come along with letters that are copied into another one.
#pragma once

#include "Core/API/TextRecords.h"

#include <string>
#include <vector>

// Empty without the links module.
std::vector<std::string> LetterUrlsOf(ObjectRef object);
std::string LetterUrlOf(const TextStyle& style);

// Enters them in the current document.
void KeepLetterUrls(const std::vector<std::string>& urls);
