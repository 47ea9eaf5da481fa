// The formats that the module writes, each through a filter.
#pragma once

#include <cstdint>

constexpr int32_t kFormatIllustrator = 1;

struct FilterFormat {
    char shortName[5], displayName[32], pattern[8];
    const char* filterFile;
    int32_t id; // comes back as the row of a request
};

constexpr FilterFormat kFilterFormats[] = {
    {"DRW", "Micrografx Draw DRW", "*.DRW", "emdrw2.flt", 4},
    {"AI", "Adobe Illustrator  AI", "*.AI", "emps_2.flt", kFormatIllustrator},
    {"WPG", "Word Perfect Graphics WPG", "*.WPG", "emwpg2.flt", 15},
    {"HGL", "HPGL", "*.HGL", "emhgl2.flt", 8},
    {"IGS", "IGES IGS", "*.IGS", "emigs2.flt", 16},
};

inline const FilterFormat* FindFilterFormat(int32_t id) {
    for (const FilterFormat& format : kFilterFormats)
        if (format.id == id) return &format;
    return nullptr;
}
