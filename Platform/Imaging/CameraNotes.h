// What a camera says of its picture (Exif), laid out as a TIFF file.
#pragma once

#include "Platform/Imaging/Bytes.h"

#include <algorithm>
#include <cmath>

// 0 for what isn't there.
struct CameraNotes {
    int orientation = 0;
    double across = 0, down = 0; // pixels a unit
    uint32_t unit = 2;

    explicit CameraNotes(FileBytes notes) {
        try {
            Read(ByteReader(notes));
        } catch (const ImagingError&) { // the picture itself may be whole
        }
    }

    LONG PixelsPerMeter(double count) const {
        constexpr double kMost = 1e6;
        const double perMeter = unit == 2 ? 1 / 0.0254 : unit == 3 ? 100 : 0;
        return LONG(std::lround(std::min(count * perMeter, kMost)));
    }

private:
    void Read(ByteReader start) {
        const ByteReader all = start;
        isBig = start.Take(4)[0] == 'M';
        ByteReader reader = At(all, Long(start));
        for (uint32_t fields = Word(reader); fields > 0; --fields)
            ReadField(ByteReader(reader.Take(12)), all);
    }

    void ReadField(ByteReader field, const ByteReader& all) {
        const uint32_t tag = Word(field);
        field.Take(6); // kind and count
        if (tag == 274) orientation = int(Word(field));
        if (tag == 282) across = Ratio(At(all, Long(field)));
        if (tag == 283) down = Ratio(At(all, Long(field)));
        if (tag == 296) unit = Word(field);
    }

    static ByteReader At(ByteReader reader, uint32_t place) {
        reader.Take(place);
        return reader;
    }
    uint32_t Word(ByteReader& from) const { return isBig ? from.BigShort() : from.LittleShort(); }
    uint32_t Long(ByteReader& from) const {
        const uint32_t first = Word(from), second = Word(from);
        return isBig ? first << 16 | second : second << 16 | first;
    }
    double Ratio(ByteReader from) const {
        const double whole = Long(from), parts = Long(from);
        return parts > 0 ? whole / parts : 0;
    }

    bool isBig = false;
};
