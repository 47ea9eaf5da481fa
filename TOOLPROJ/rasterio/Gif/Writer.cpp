#include "TOOLPROJ/rasterio/Gif/Writer.h"

#include "TOOLPROJ/rasterio/Export/ByteWriter.h"
#include "TOOLPROJ/rasterio/Gif/Passes.h"

#include <bit>

namespace {
constexpr size_t kLongestSubBlock = 255;
constexpr uint8_t kTerminator = 0;

int32_t CountIndexBits(int32_t colorCount) {
    return int32_t(std::bit_width(uint32_t(std::max(colorCount, 2) - 1)));
}

void WriteTable(ByteWriter& file, const Palette& table, uint8_t flags) {
    for (size_t i = 0; i < CountGifTableEntries(flags); ++i) file.Bytes(i < table.size() ? table[i] : Rgb{});
}

void WriteGifLoopExtension(ByteWriter& file, uint16_t loopCount) {
    constexpr std::string_view kIdentifier = "NETSCAPE2.0";
    constexpr uint8_t kLoopBlockSize = 3, kLoopBlock = 1;
    file.Bytes({{kGifExtension, kGifApplication, uint8_t(kIdentifier.size())}});
    file.Text(kIdentifier);
    file.Bytes({{kLoopBlockSize, kLoopBlock}});
    file.Short(loopCount);
    file.Byte(kTerminator);
}

void WriteGifControlExtension(ByteWriter& file, const GifControlBlock& control) {
    constexpr uint8_t kBlockSize = 4;
    file.Bytes({{kGifExtension, kGifControl, kBlockSize, control.flags}});
    file.Short(control.delay);
    file.Byte(control.transparentIndex);
    file.Byte(kTerminator);
}

void WriteGifImageBlock(ByteWriter& file, const GifImageBlock& image) {
    if (image.control) WriteGifControlExtension(file, *image.control);
    file.Byte(kGifImageDescriptor);
    for (const int32_t value : {image.left, image.top, image.width, image.height})
        file.Short(uint32_t(value));
    file.Byte(image.flags);
    WriteTable(file, image.localTable, image.flags);
    file.Byte(uint32_t(image.codeSize));
    for (size_t at = 0; at < image.data.size(); at += kLongestSubBlock) {
        const size_t length = std::min(kLongestSubBlock, image.data.size() - at);
        file.Byte(uint32_t(length));
        file.Bytes({&image.data[at], length});
    }
    file.Byte(kTerminator);
}
} // namespace

uint8_t TableFlagsFor(int32_t colorCount) {
    return uint8_t(kGifHasTable | (CountIndexBits(colorCount) - 1));
}

int32_t CodeSizeFor(int32_t colorCount) {
    return std::max(CountIndexBits(colorCount), 2);
}

GifScreen InitGifScreen(int32_t width, int32_t height, const Palette* table, int32_t colorCount) {
    const uint8_t flags = kGifEightBitColors | (table ? TableFlagsFor(colorCount) : 0);
    return {width, height, flags, table ? *table : Palette(), {}, {}};
}

GifImageBlock InitGifImage(const ImageDoc& image, std::vector<uint8_t> codes, int32_t colorCount,
                           bool isInterlaced) {
    const uint8_t flags = isInterlaced ? kGifInterlaced : 0;
    return {0, 0, image.width, image.height, flags, CodeSizeFor(colorCount), std::move(codes), {}, {}};
}

GifControlBlock InitGifControlExtension(uint16_t delay, uint8_t disposal, uint16_t transparentIndex) {
    const uint8_t flags = disposal | (transparentIndex != kNoTransparentIndex ? kGifHasTransparentIndex : 0);
    return {flags, delay, uint8_t(transparentIndex)};
}

std::vector<uint8_t> WriteGifFile(const GifScreen& screen) {
    constexpr uint8_t kBackground = 0, kSquarePixels = 0;
    const bool isOfLaterVersion = std::ranges::any_of(screen.images, [](const GifImageBlock& image) {
        return image.control || image.flags & kGifInterlaced;
    });
    ByteWriter file(false);
    file.Text(isOfLaterVersion ? "GIF89a" : "GIF87a");
    file.Short(uint32_t(screen.width));
    file.Short(uint32_t(screen.height));
    file.Bytes({{screen.flags, kBackground, kSquarePixels}});
    WriteTable(file, screen.globalTable, screen.flags);
    if (screen.loopCount) WriteGifLoopExtension(file, *screen.loopCount);
    for (const GifImageBlock& image : screen.images) WriteGifImageBlock(file, image);
    file.Byte(kGifTrailer);
    return std::move(file.bytes);
}
