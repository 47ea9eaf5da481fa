#include "TOOLPROJ/rasterio/FileBytes.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <vector>

Status CopyFileBytes(HostFile* from, int32_t start, int32_t count, HostFile* to, int32_t place) {
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    Status status = files.SeekHostFile(from, kFromStart, start, nullptr);
    if (status == kNoError) status = files.SeekHostFile(to, kFromStart, place, nullptr);
    std::vector<uint8_t> bytes(65536);
    while (status == kNoError && count > 0) {
        int32_t part = std::min(count, int32_t(bytes.size()));
        count -= part;
        status = files.ReadHostFile(from, &part, bytes.data());
        if (status == kNoError) status = files.WriteHostFile(to, &part, bytes.data());
    }
    return status;
}
