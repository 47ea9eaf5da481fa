// The records of pixels and their colours, which the interpreter and the TIFF importers read alike.
#pragma once

#include "TOOLPROJ/IMPORT/Objects/CellArray.h"
#include "TOOLPROJ/IMPORT/Records/Record.h"

#include <memory>

namespace import {

// With a negative depth a record holds the address of its pixels in their place.
struct Cells {
    CCellArrayAtt att;
    const uint8_t* pixels;
};
Cells CellsOfArray(const Record& cellArray);

// The image of a cell array with its pixels, and the empty one that a tiled cell array begins.
std::unique_ptr<CImageCellArray> ReadWholeImage(const Record& cellArray, const CoordMapping& mapping,
                                                const ColorTable& colors);
std::unique_ptr<CImageCellArray> BeginTiledImage(const Record& gdp, const CoordMapping& mapping,
                                                 const ColorTable& colors);

void SetColorTable(const Record& record, ColorTable& colors);

} // namespace import
