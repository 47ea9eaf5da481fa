// Seeds: PFA, PFB and PFM files, and the table 'name' of TrueType fonts.
#include "TOOLPROJ/HTML/Fonts/FontFileNames.h"

#include <cstdint>
#include <sstream>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string bytes(reinterpret_cast<const char*>(data), size);
    std::istringstream program(bytes), metrics(bytes);
    FindTrueTypeName(bytes, 1);
    ReadType1FamilyName(program);
    ReadPfmNames(metrics);
    return 0;
}
