// What a drawing is read for.
#pragma once

#include "Core/API/Types.h"

struct ReadingSuite {
    static constexpr char kName[] = "KTR ZV Reading Suite"; // version 1
    static constexpr int32_t kNoPage = 0, kAllPages = -1;

    // The page, counted from 1, of which only a picture will be made. Its letters are to look as they do in
    // the file, and needn't be words that can be edited.
    int32_t (*GetPageForPicture)();
};
