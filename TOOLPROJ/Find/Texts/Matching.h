// What a search text and attributes match.
#pragma once

#include "TOOLPROJ/Find/Records.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

struct Range {
    int32_t start, end;
};

// ^p ends a paragraph, ^l a line; ^t is a tab, ^h a soft hyphen and ^^ the caret itself.
std::string ApplyEscapes(std::string_view text, uint8_t characterSet);

// Whether the bytes are the same letters in every character set.
bool IsInAllSets(std::string_view text);

// The first match from a position on, -1 for none. Only unaccented letters have two cases. Whole words have
// no letter or digit beside them.
int32_t MatchInText(std::string_view text, int32_t start, std::string_view pattern,
                    const TextFindSettings& settings, const std::function<bool(size_t at)>& isLetter);

// The face must be the same, not only have the bits.
bool RunHasAttributes(const TextStyle& style, const TextFindSettings& settings);
// The first stretch of runs with the attributes that begins after a position.
std::optional<Range> FindRunInObject(const TextObjectInfo& text, int32_t after,
                                     const TextFindSettings& settings);
