// The list of words that are replaced while they are typed. The host keeps it among its preferences.
#pragma once

#include "Core/API/Preferences.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>

constexpr Status kReplacementExists = 1;

std::optional<std::string> LookupReplacement(const std::string& word);
// A word of more than 31 characters is refused; one that equals its replacement isn't added, without an
// error.
Status AddReplacement(const std::string& word, const std::string& replacement);
// A correction that the user chose for a word of a text. The signs that both have around them don't belong to
// it.
void LearnCorrection(std::string_view word, std::string_view correction);
bool DeleteReplacement(const std::string& word);

int32_t CountReplacements();
// The word and its replacement; rows count from 1.
std::optional<std::pair<std::string, std::string>> ReplacementAt(int32_t row);

void CreateReplacementList();
void DisposeReplacementList();
void MeasureReplacementList(PrefDataSize& request);
void WriteReplacementList(PrefData& request);
void ReadReplacementList(PrefData& request);
