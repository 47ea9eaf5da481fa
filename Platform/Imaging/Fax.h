// Pictures in black and white whose rows are the codes of a fax, under several headers.
#pragma once

#include "Platform/Imaging/Picture.h"

struct FaxPage {
    enum Coding : uint16_t { kPlainBits = 1, kGroup3 = 3, kGroup4 = 4 };

    uint32_t width = 0, height = 0;
    Coding coding = kGroup4;
    bool hasTwoDimensions = false; // Group 3 only
    bool isLowestBitFirst = false;
    double across = 0, down = 0; // dots per inch
};

// Throws when the page can't be that large.
std::unique_ptr<PictureSource> ReadFaxPage(const FaxPage& page, FileBytes codes);
