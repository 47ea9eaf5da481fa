// Pages as TIFF pictures at the end of other files.
#include "Core/API/Files.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

namespace {
struct Field {
    uint16_t tag, type;
    uint32_t count, value;
};
constexpr uint16_t kShort = 3, kLong = 4, kRational = 5;

// Little-endian, as this machine is: the header, the pixels in one strip, the fields. Places count from the
// header.
std::vector<uint8_t> MakeTiff(Surface& picture, double dotsPerInch) {
    const uint32_t rows = uint32_t(picture.Height()), columns = uint32_t(picture.Width());
    const uint32_t strip = 8, bits = strip + rows * columns * 3, resolution = bits + 6 + (bits & 1),
                   fields = resolution + 8;
    constexpr size_t kFieldsBytes = 2 + 12 * sizeof(Field) + 4;
    std::vector<uint8_t> file(size_t(fields) + kFieldsBytes);
    const auto put = [&](uint32_t place, const auto& value) {
        std::memcpy(&file[place], &value, sizeof value);
    };
    put(0, uint32_t(42 << 16 | 'I' << 8 | 'I'));
    put(4, fields);
    uint8_t* pixel = &file[strip];
    for (uint32_t y = 0; y < rows; ++y)
        for (const uint32_t color : std::span(picture.Row(int(y)), columns))
            for (const int shift : {16, 8, 0}) *pixel++ = uint8_t(color >> shift);
    for (uint32_t i = 0; i < 3; ++i) put(bits + 2 * i, uint16_t(8));
    constexpr uint32_t kUnits = 1000;
    put(resolution, uint32_t(std::lround(dotsPerInch * kUnits)));
    put(resolution + 4, kUnits);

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

// What an exporter gets of the page.
void DrawWhatIsWritten(const Page& page) {
    const OwnDrawing written(Purpose::Exporter().Picture());
    if (State<RenderDefaults>().isSelection) return DrawSelection(0);
    DrawPage(page, [&](ObjectRef object) {
        if (IsLayerPrintableOnPage(page.reference, GetObjectLayer(object))) DrawObject(object);
    });
}

Status RenderPreviewToFile(const FixedRect* area, HostFile* file) {
    const Document* document = CurrentDocument();
    if (!document) return kNothingToShow;
    constexpr double kMostPixels =
        4096; // on a side; fewer than points only where a page is larger than any paper
    const double longest = ToPoints(std::max(area->right - area->left, area->bottom - area->top));
    const double scale = std::min(1.0, kMostPixels / std::max(longest, 1.0));
    const std::shared_ptr<Surface> picture =
        Picture(*area, scale, 0xffffff, [&] { DrawWhatIsWritten(*document->currentPage); });
    const std::vector<uint8_t> tiff = MakeTiff(*picture, 72 * scale);
    int32_t count = int32_t(tiff.size());
    const Status status = SeekHostFile(file, kFromEnd, 0, nullptr);
    return status == kNoError ? WriteHostFile(file, &count, tiff.data()) : status;
}
} // namespace

void BuildPreviewFiles(ImageProcs& procs) {
    procs.RenderPreviewToFile = RenderPreviewToFile;
}
