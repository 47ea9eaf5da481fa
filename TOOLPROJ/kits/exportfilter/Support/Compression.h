#pragma once

#include <string>

// Makes the bytes a zlib stream, at the fastest level. When that fails they stay as they are.
bool CompressPdfStream(std::string& bytes);
