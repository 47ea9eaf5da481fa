// The structuring comments of PostScript files.
#pragma once

#include <string_view>

namespace filters {

// What follows a comment, such as "%%BoundingBox:", on its line; empty when no line begins with it.
std::string_view CommentOf(std::string_view file, std::string_view name);

// The drawing alone, of a file that has its plates behind it, each in a PostScript program of its own.
std::string_view WithoutPlates(std::string_view file);

// Whether the pages are to be turned, so that their text runs across.
bool IsLandscape(std::string_view file);

} // namespace filters
