// The formats that the module writes, each through a filter.
#pragma once

#include <cstdint>
#include <string>

constexpr int32_t kFormatIllustrator = 1;

struct FilterFormat {
    char shortName[5], displayName[32], pattern[8];
    const char* filterFile;
    int32_t id; // comes back as the row of a request
    const char* otherPatterns = "";
    bool hasPictures = true, hasFills = true;
};

constexpr FilterFormat kFilterFormats[] = {
    {"DRW", "Micrografx Draw DRW", "*.DRW", "emdrw2.flt", 4},
    {"AI", "Adobe Illustrator  AI", "*.AI", "emps_2.flt", kFormatIllustrator},
    {"WPG", "Word Perfect Graphics WPG", "*.WPG", "emwpg2.flt", 15},
    {"HGL", "HPGL", "*.HGL", "emhgl2.flt", 8, ";*.PLT;*.HPGL", false},
    {"IGS", "IGES IGS", "*.IGS", "emigs2.flt", 16, ";*.IGES", false, false},
};

// Of its filter, or empty when the host can't tell its folder.
std::string FilterPath(const FilterFormat& format);

inline const FilterFormat* FindFilterFormat(int32_t id) {
    for (const FilterFormat& format : kFilterFormats)
        if (format.id == id) return &format;
    return nullptr;
}
