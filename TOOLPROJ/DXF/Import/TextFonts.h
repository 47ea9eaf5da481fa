// Which of the document's fonts a text gets.
#pragma once

#include <cstdint>
#include <string>

// By the name of its style, and that of the font which a comment of this program asks for.
int16_t ResolveDxfTextFont(const std::string& style, const std::string& asked);
