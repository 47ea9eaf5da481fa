// The stored data of text objects.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <cstring>

// Where the StoredTextLayout lies in a text object's data. It may be unaligned: copy it out to read it.
inline void* GetTextRecordData(ObjectRef object) {
    auto* data = static_cast<uint8_t*>(host->GetObjectData(object));
    int32_t size = 0;
    if (!data || host->GetObjectDataSize(object, &size) != kNoError ||
        size < int32_t(sizeof(StoredTextHeader)))
        return nullptr;
    StoredTextHeader header;
    std::memcpy(&header, data, sizeof header);
    const int64_t offset = header.tag != kStoredTextTag
                               ? 0
                               : int64_t(sizeof header) + header.textLength + header.textLength % 2 +
                                     header.runsSize + header.linesSize + header.stylesSize;
    return offset >= 0 && offset + int64_t(sizeof(StoredTextLayout)) <= size ? data + offset : nullptr;
}
