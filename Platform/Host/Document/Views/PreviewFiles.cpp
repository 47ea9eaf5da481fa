// Pages as TIFF pictures at the end of other files.
#include "Core/API/Files.h"
#include "Core/API/HostServices.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Files/Files.h"

#include <cstring>

namespace {
struct Field {
    uint16_t tag, type;
    uint32_t count, value;
};
constexpr uint16_t kShort = 3, kLong = 4, kRational = 5;

// Little-endian, as this machine is: the header, the pixels in one strip, the fields. Places count from the
// header.
std::vector<uint8_t> MakeTiff(const PSPixelMap& picture) {
    const uint32_t rows = uint32_t(picture.bounds.bottom), columns = uint32_t(picture.bounds.right);
    const uint32_t strip = 8, bits = strip + rows * columns * 3, resolution = bits + 6 + (bits & 1),
                   fields = resolution + 8;
    constexpr size_t kFieldsBytes = 2 + 12 * sizeof(Field) + 4;
    std::vector<uint8_t> file(size_t(fields) + kFieldsBytes);
    const auto put = [&](uint32_t place, const auto& value) {
        std::memcpy(&file[place], &value, sizeof value);
    };
    put(0, uint32_t(42 << 16 | 'I' << 8 | 'I'));
    put(4, fields);
    const PSPixelMap pixels = {1, picture.bounds, kRgbMode, int32_t(columns * 3), 3, 1, &file[strip]};
    ConvertPixelMap(&picture, &pixels, nullptr);
    for (uint32_t i = 0; i < 3; ++i) put(bits + 2 * i, uint16_t(8));
    put(resolution, uint32_t(72));
    put(resolution + 4, uint32_t(1));

    const Field all[] = {{256, kLong, 1, columns},
                         {257, kLong, 1, rows},
                         {258, kShort, 3, bits},
                         {259, kShort, 1, 1}, // not compressed
                         {262, kShort, 1, 2}, // RGB
                         {273, kLong, 1, strip},
                         {277, kShort, 1, 3},
                         {278, kLong, 1, rows},
                         {279, kLong, 1, rows * columns * 3},
                         {282, kRational, 1, resolution},
                         {283, kRational, 1, resolution},
                         {296, kShort, 1, 2}}; // in dots per inch
    static_assert(2 + sizeof all + 4 == kFieldsBytes);
    put(fields, uint16_t(std::size(all)));
    for (uint32_t i = 0; i < std::size(all); ++i) put(fields + 2 + i * 12, all[i]);
    put(fields + 2 + uint32_t(std::size(all)) * 12, uint32_t(0));
    return file;
}

Status RenderPreviewToFile(const FixedRect* area, HostFile* file) {
    const Document* document = CurrentDocument();
    if (!document) return kNothingToShow;
    OffscreenRef offscreen;
    const Status status = NewOffscreen(area, 24, &offscreen);
    if (status != kNoError) return status;
    PSPixelMap picture;
    GetOffscreenPixelMap(offscreen, &picture);
    std::memset(picture.baseAddr - 2, 255, size_t(picture.rowBytes) * size_t(picture.bounds.bottom));
    LockOffscreen(offscreen);
    RendererRef renderer;
    Status result = CreateRenderer(&renderer, 3, 72);
    if (result == kNoError) {
        result = DrawPageArea(renderer, document->currentPage->reference, area, 0, 0);
        DisposeRenderer(renderer);
    }
    UnlockOffscreen(offscreen);
    if (result == kNoError) {
        const std::vector<uint8_t> tiff = MakeTiff(picture);
        int32_t count = int32_t(tiff.size());
        result = SeekHostFile(file, kFromEnd, 0, nullptr);
        if (result == kNoError) result = WriteHostFile(file, &count, tiff.data());
    }
    DisposeOffscreen(offscreen);
    return result;
}
} // namespace

void BuildPreviewFiles(ImageProcs& procs) {
    procs.RenderPreviewToFile = RenderPreviewToFile;
}
