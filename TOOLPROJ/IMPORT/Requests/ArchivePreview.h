#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace import {

// The preview of a CorelDRAW file that is an archive, as a device-independent bitmap; empty when there is
// none.
std::vector<uint8_t> ReadArchivePreview(const std::string& path);

} // namespace import
