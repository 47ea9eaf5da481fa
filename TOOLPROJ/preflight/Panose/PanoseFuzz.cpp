// Takes the data for the file of known fonts, looks each up and compares it with the first.
#include "TOOLPROJ/preflight/Panose/Panose.h"

#include <sstream>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    std::istringstream file(std::string(reinterpret_cast<const char*>(data), length));
    const std::vector<KnownFont> fonts = ReadKnownFonts(file);
    for (const KnownFont& font : fonts)
        PanoseDistance(fonts[0].panose, LookupPanose(fonts, font.name).value_or(font.panose));
    return 0;
}
