#include "TOOLPROJ/rasterio/Export/CmykTiff.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/Export/ByteWriter.h"
#include "TOOLPROJ/rasterio/Export/FileRows.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <algorithm>

namespace {
constexpr uint32_t kByte = 1, kShort = 3, kLong = 4, kRational = 5;
constexpr uint32_t kFields = 16;
constexpr uint32_t kBitsPlace = 8 + 2 + kFields * 12 + 4;
constexpr uint32_t kResolutionPlace = kBitsPlace + 8;
constexpr uint32_t kPixelsPlace = kResolutionPlace + 16;

// A short value stands at the beginning of its four bytes.
constexpr uint32_t Short(int32_t value) {
    return uint32_t(value) << 16;
}

std::vector<uint8_t> Header(const ImageDoc& image) {
    const struct {
        uint32_t tag, type, count, value;
    } fields[kFields] = {
        {254, kLong, 1, 0},
        {256, kShort, 1, Short(image.width)},
        {257, kShort, 1, Short(image.height)},
        {258, kShort, 4, kBitsPlace},
        {259, kShort, 1, Short(1)}, // not compressed
        {262, kShort, 1, Short(5)}, // separated inks
        {273, kLong, 1, kPixelsPlace},
        {277, kShort, 1, Short(4)},
        {278, kShort, 1, Short(image.height)}, // all rows in one strip
        {279, kLong, 1, uint32_t(image.width) * uint32_t(image.height) * 4},
        {282, kRational, 1, kResolutionPlace},
        {283, kRational, 1, kResolutionPlace + 8},
        {284, kShort, 1, Short(1)},  // the inks of a pixel lie together
        {296, kShort, 1, Short(2)},  // dots an inch
        {332, kShort, 1, Short(1)},  // the inks are CMYK
        {336, kByte, 2, 0x00FF0000}, // from 0 to 255
    };
    ByteWriter out(true);
    out.Short('M' << 8 | 'M');
    out.Short(42);
    out.Long(8);
    out.Short(kFields);
    for (const auto& field : fields) {
        out.Short(field.tag);
        out.Short(field.type);
        out.Long(field.count);
        out.Long(field.value);
    }
    out.Long(0); // no other picture
    for (int i = 0; i < 4; ++i) out.Short(8);
    for (const Fixed resolution : {image.hResolution, image.vResolution}) {
        out.Long(uint32_t(std::max(resolution / kFixedOne, 1)) * 10000);
        out.Long(10000);
    }
    return out.bytes;
}

Status Write(HostFile* file, const std::vector<uint8_t>& bytes) {
    int32_t count = int32_t(bytes.size());
    return hostGlobals->hostServices->files->WriteHostFile(file, &count, bytes.data());
}
} // namespace

Status WriteCmykTiff(const ExportRequest& request, HostFile* file) {
    const ImageDoc& image = *request.image;
    if (const Status status = Write(file, Header(image))) return status;
    FileRows fileRows(request);
    const int32_t rowBytes = image.width * 4;
    const int32_t bandRows = std::max(65536 / rowBytes, 1);
    std::vector<uint8_t> band;
    for (int32_t top = 0; top < image.height; top += bandRows) {
        const int32_t rows = std::min(bandRows, image.height - top);
        request.progress->UpdateProgress(top + rows, image.height);
        if (pollForCancel && request.progress->IsProgressCancelled()) return kUserCanceled;
        band.resize(size_t(rows) * size_t(rowBytes));
        for (int32_t i = 0; i < rows; ++i)
            if (const Status status = fileRows.Read(top + i, &band[size_t(i) * size_t(rowBytes)], nullptr))
                return status;
        for (uint8_t& ink : band) ink = uint8_t(~ink); // in the file 0 is no ink
        if (const Status status = Write(file, band)) return status;
    }
    return kNoError;
}
