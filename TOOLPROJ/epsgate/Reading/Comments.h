// What the comments at the head of a file declare.
#pragma once

#include "TOOLPROJ/epsgate/Objects/Record.h"
#include "TOOLPROJ/epsgate/Reading/EpsfFile.h"

using EpsfFontList = std::vector<std::string>;

struct EpsfComments {
    EpsfHeaderInfo info{};
    bool hasBoundingBox = false;
    std::vector<EpsfColorEntry> colorEntries;
    EpsfFontList fonts;
};

EpsfComments ReadEpsfComments(const EpsfFile& file);
