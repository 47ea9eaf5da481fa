// For who reads a drawing only to make a picture of it; see ReadingSuite.
#pragma once

#include "Core/API/ReadingSuite.h"

class [[nodiscard]] ReadingForPicture {
public:
    explicit ReadingForPicture(int32_t page);
    ~ReadingForPicture();
    ReadingForPicture(const ReadingForPicture&) = delete;
    ReadingForPicture& operator=(const ReadingForPicture&) = delete;
};

void BuildReadingSuite();
