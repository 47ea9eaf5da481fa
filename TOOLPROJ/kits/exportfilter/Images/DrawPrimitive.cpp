#include "TOOLPROJ/kits/exportfilter/Images/DrawPrimitive.h"

#include "Core/API/ZVTOOL.h"

#include <map>
#include <unordered_set>
#include <utility>
#include <zlib.h>

namespace {
constexpr size_t kColorTableSize = size_t(3) * 256;

// The filter's two numbers.
std::map<DrawPrimitive::Identity, std::pair<int32_t, int32_t>> sharedImages;

int32_t PlanesOf(int32_t mode) {
    return mode == kRgb48Mode    ? 3
           : mode == kGray16Mode ? 1
                                 : std::max(1, host->GetModeChannelCount(ImageMode(mode)));
}

int32_t SampleBytes(int32_t mode) {
    return mode == kGray16Mode || mode == kRgb48Mode ? 2 : 1;
}

// Calls back with each row, its samples side by side.
template <class Visit> void ForEachPackedRow(const PSPixelMap& map, Visit visit) {
    const ptrdiff_t width = map.bounds.right - map.bounds.left;
    const ptrdiff_t planes = PlanesOf(map.imageMode), sample = SampleBytes(map.imageMode);
    const bool isBitmap = map.imageMode == kBitmapMode;
    const bool isPacked =
        isBitmap || (map.colBytes == planes * sample && (planes == 1 || map.planeBytes == sample));
    const auto length = size_t(isBitmap ? (width + 7) / 8 : width * planes * sample);
    std::string gathered;
    for (ptrdiff_t y = 0; width > 0 && y < map.bounds.bottom - map.bounds.top; ++y) {
        const char* const row = reinterpret_cast<const char*>(map.baseAddr) + y * map.rowBytes;
        gathered.clear();
        for (ptrdiff_t x = 0; !isPacked && x < width; ++x)
            for (ptrdiff_t plane = 0; plane < planes; ++plane)
                gathered.append(row + x * map.colBytes + plane * map.planeBytes, size_t(sample));
        visit(isPacked ? std::string_view(row, length) : gathered);
    }
}

uint32_t Checksum(const void* bytes, size_t count, uint32_t before = 0) {
    return uint32_t(crc32_z(before, static_cast<const Bytef*>(bytes), count));
}

uint32_t Checksum(const PSPixelMap& map) {
    uint32_t sum = 0;
    ForEachPackedRow(map, [&](std::string_view row) { sum = Checksum(row.data(), row.size(), sum); });
    return sum;
}
} // namespace

void DrawPrimitive::FillDrawPrimitive(const PSPixelMap& image, int32_t imageLeft, int32_t imageTop,
                                      int16_t mode, const uint8_t* table, const PSPixelMap* mask) {
    left = imageLeft;
    top = imageTop;
    width = image.bounds.right - image.bounds.left;
    height = image.bounds.bottom - image.bounds.top;
    transferMode = mode;
    colorTable = table;
    imageBlock = image;
    imageBlock.bounds = {0, 0, height, width};
    if (mask) secondBlock = *mask;
    FindEarlierImage({image.imageMode, width, height, Checksum(image),
                      table ? Checksum(table, kColorTableSize) : 0, mask ? Checksum(*mask) : 0});
}

void ImagePrimitive::FillImagePrimitive(std::string_view data, const PixelRect& place) {
    constexpr int32_t kNoPixels = -1;
    imageData = data;
    left = place.left;
    top = place.top;
    width = place.right - place.left;
    height = place.bottom - place.top;
    FindEarlierImage({kNoPixels, width, height, Checksum(data.data(), data.size()), 0, 0});
}

void DrawPrimitive::FindEarlierImage(const Identity& wanted) {
    identity = wanted;
    const auto found = sharedImages.find(identity);
    isShared = found != sharedImages.end();
    if (isShared) std::tie(filterMode, filterValue2) = found->second;
}

void DrawPrimitive::StorePrimitiveSharedEntry() {
    sharedImages[identity] = {filterMode, filterValue2};
    isShared = true;
}

void DrawPrimitive::SetPrimitiveMode(int32_t mode, int32_t value2) {
    filterMode = mode;
    filterValue2 = value2;
    if (isShared) StorePrimitiveSharedEntry();
}

void ForgetSharedImages() {
    sharedImages.clear();
}

void DrawPrimitive::Adopt(std::string pixels, ImageMode mode) {
    ownPixels = std::move(pixels);
    converted = true;
    imageBlock.imageMode = mode;
    imageBlock.planeBytes = SampleBytes(mode);
    imageBlock.colBytes = PlanesOf(mode) * SampleBytes(mode);
    const int32_t rows = imageBlock.bounds.bottom;
    imageBlock.rowBytes = rows > 0 ? int32_t(ownPixels.size() / size_t(rows)) : 0;
    imageBlock.baseAddr = reinterpret_cast<uint8_t*>(ownPixels.data());
}

void DrawPrimitive::MakePrimitiveContiguous() {
    if (converted) return;
    std::string pixels;
    ForEachPackedRow(imageBlock, [&](std::string_view row) {
        if (pixels.empty()) pixels.reserve(row.size() * size_t(imageBlock.bounds.bottom));
        pixels += row;
    });
    Adopt(std::move(pixels), ImageMode(imageBlock.imageMode));
}

bool DrawPrimitive::CoercePrimitiveKind(ImageMode mode) {
    if (imageBlock.imageMode == mode) {
        MakePrimitiveContiguous();
        return true;
    }
    if (mode != kRgbMode || !imageBlock.baseAddr) return false;
    const int32_t columns = imageBlock.bounds.right;
    std::string pixels(size_t(columns) * size_t(imageBlock.bounds.bottom) * 3, 0);
    const PSPixelMap rgb{
        1, imageBlock.bounds, kRgbMode, columns * 3, 3, 1, reinterpret_cast<uint8_t*>(pixels.data())};
    if (host->ConvertPixelMap(&imageBlock, &rgb, colorTable) != kNoError) return false;
    Adopt(std::move(pixels), kRgbMode);
    return true;
}

bool DrawPrimitive::InvertPrimitiveData() {
    for (char& byte : ownPixels) byte = char(~byte);
    return converted;
}

std::string DrawPrimitive::TakePixels() {
    if (converted) imageBlock.baseAddr = nullptr;
    return std::exchange(ownPixels, {});
}

bool DrawPrimitive::CountImageColors() {
    constexpr size_t kMostColors = 256;
    if (!CoercePrimitiveKind(kRgbMode)) return false;
    std::unordered_set<std::string_view> colors;
    for (size_t i = 0; i < ownPixels.size() && colors.size() <= kMostColors; i += 3)
        if (const std::string_view color(&ownPixels[i], 3);
            i == 0 || color != std::string_view(&ownPixels[i - 3], 3))
            colors.insert(color);
    return colors.size() <= kMostColors;
}
