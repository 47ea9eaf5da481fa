// What the libraries leave out or don't tell of, from the records of the files themselves.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace filters {

// A WordPerfect drawing, for which libwpg needs no end.
bool IsCutShort(std::span<const uint8_t> wpg);

// libwpg leaves out the last piece of each curve in WordPerfect drawings of the first version. In these they
// have one more, which stays where the curve ends.
std::vector<uint8_t> WithWholeCurves(std::span<const uint8_t> wpg);

// libcdr reads no texts of Corel Exchange files.
bool HasExchangeTexts(std::span<const uint8_t> cmx);

} // namespace filters
