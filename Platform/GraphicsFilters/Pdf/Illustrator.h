#pragma once

#include <string>
#include <string_view>

namespace filters {

// What an Illustrator file needs before it, when it names the usual procedures and doesn't have them; empty
// for other files. Ghostscript then says on a line of its own what is passed over, after kLeftOut.
std::string IllustratorProlog(std::string_view file);

constexpr std::string_view kLeftOut = "Left out: ";

} // namespace filters
