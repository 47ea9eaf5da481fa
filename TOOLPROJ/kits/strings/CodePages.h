// Texts of files that come from other systems.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

constexpr uint32_t kMacintoshCodePage = 10000;

// In the machine's own code page; what that doesn't have becomes a question mark.
std::string FromCodePage(std::string_view text, uint32_t codePage);
