// CALS raster files: a header of text lines, and then the codes of a fax.
#include "Platform/Imaging/Fax.h"

#include <cstdio>
#include <string>

std::unique_ptr<PictureSource> ReadCals(FileBytes bytes) {
    constexpr size_t kHeaderBytes = 2048, kLineBytes = 128;
    if (bytes.size() <= kHeaderBytes) throw ImagingError{kImagingDamaged};
    FaxPage page;
    uint32_t dotsPerInch = 0;
    bool isUpright = true;
    for (size_t at = 0; at < kHeaderBytes; at += kLineBytes) {
        const std::string line(reinterpret_cast<const char*>(&bytes[at]), kLineBytes);
        std::sscanf(line.c_str(), "rpelcnt: %u,%u", &page.width, &page.height);
        std::sscanf(line.c_str(), "rdensty: %u", &dotsPerInch);
        if (line.starts_with("rorient:")) isUpright = line.find("000,270") != std::string::npos;
    }
    page.across = page.down = dotsPerInch;
    return isUpright ? ReadFaxPage(page, bytes.subspan(kHeaderBytes)) : nullptr;
}
