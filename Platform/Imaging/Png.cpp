#include "Platform/Imaging/CameraNotes.h"
#include "Platform/Imaging/PngRows.h"
#include "Platform/Imaging/Samples.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include <png.h>

namespace {
// The codec would end the program. It has no resources of its own on the way out.
[[noreturn]] void EndWork(png_structp, png_const_charp) {
    throw ImagingError{kImagingDamaged};
}
void Ignore(png_structp, png_const_charp) {}

struct Decoder {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, EndWork, Ignore);
    png_infop info = png_create_info_struct(png);

    Decoder() = default;
    ~Decoder() { png_destroy_read_struct(&png, &info, nullptr); }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;
};

class PngPicture : public PictureOfSamples {
public:
    explicit PngPicture(FileBytes bytes) : reader(bytes), fileSize(bytes.size()) {
        png_set_read_fn(png, &reader, [](png_structp codec, png_bytep to, size_t count) {
            std::memcpy(to, static_cast<ByteReader*>(png_get_io_ptr(codec))->Take(count).data(), count);
        });
        // Only the resolution and a camera's notes are read of the further data. For a damaged length
        // gigabytes would be cleared.
        png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_AS_DEFAULT,
                                    reinterpret_cast<png_const_bytep>("pHYs\0eXIf"), 2);
        png_read_info(png, info);
        SetSize(png_get_image_width(png, info), png_get_image_height(png, info));
        ReadResolution();
        ReadOrientation();

        const int kind = png_get_color_type(png, info);
        if (png_get_bit_depth(png, info) > 8) header.biClrImportant = png_get_bit_depth(png, info);
        const bool hasPalette = kind == PNG_COLOR_TYPE_PALETTE;
        const bool isClear = png_get_valid(png, info, PNG_INFO_tRNS);
        if (hasPalette)
            ReadPalette(isClear);
        else
            AskForBytes(isClear);
        png_set_bgr(png);
        isInterlaced = png_set_interlace_handling(png) > 1;
        png_read_update_info(png, info);

        const int count = png_get_channels(png, info), bits = png_get_bit_depth(png, info);
        const bool hasOpacity = count == 2 || count == 4;
        header.biBitCount = WORD((count - hasOpacity) * bits);
        if (header.biBitCount <= 8 && !hasPalette) SetGreys(header.biBitCount);
        if (header.biBitCount == 24 || hasOpacity) DescribeSamples(count, hasOpacity);
        isPlain = header.biBitCount <= 8 && !hasOpacity;
        if (hasPalette && isClear) opacity.resize(size_t(header.biWidth));
    }

    uint8_t* Row(int32_t number) override {
        uint8_t* const samples = isInterlaced ? ReadAll() + size_t(number) * RowBytes() : ReadNext();
        if (!isPlain) return TakeSamples(samples);
        for (size_t x = 0; x < opacity.size(); ++x) opacity[x] = opacityOfColors[samples[x]];
        return samples;
    }

private:
    size_t RowBytes() const { return png_get_rowbytes(png, info); }

    uint8_t* ReadNext() {
        rows.resize(RowBytes());
        png_read_row(png, rows.data(), nullptr);
        return rows.data();
    }
    // The rows of an interlaced picture are complete at its end only.
    uint8_t* ReadAll() {
        if (!rows.empty()) return rows.data();
        constexpr size_t kMostPacked = 1032; // times smaller than the pixels is the best that can be
        if (RowBytes() * size_t(header.biHeight) / kMostPacked > fileSize)
            throw ImagingError{kImagingDamaged};
        rows.resize(RowBytes() * size_t(header.biHeight));
        std::vector<png_bytep> places;
        for (size_t at = 0; at < rows.size(); at += RowBytes()) places.push_back(&rows[at]);
        png_read_image(png, places.data());
        return rows.data();
    }

    void ReadResolution() {
        png_uint_32 x = 0, y = 0;
        int unit = 0;
        if (!png_get_pHYs(png, info, &x, &y, &unit) || unit != PNG_RESOLUTION_METER) return;
        header.biXPelsPerMeter = LONG(std::min<png_uint_32>(x, INT32_MAX));
        header.biYPelsPerMeter = LONG(std::min<png_uint_32>(y, INT32_MAX));
    }

    void ReadOrientation() {
        png_uint_32 count = 0;
        png_bytep notes = nullptr;
        if (png_get_eXIf_1(png, info, &count, &notes)) orientation = CameraNotes({notes, count}).orientation;
    }

    void ReadPalette(bool isClear) {
        png_colorp palette;
        int count = 0;
        png_get_PLTE(png, info, &palette, &count);
        for (int i = 0; i < count; ++i) colors[i] = {palette[i].blue, palette[i].green, palette[i].red, 0};
        header.biClrUsed = DWORD(count);
        if (!isClear) return;
        png_bytep levels = nullptr;
        int clearCount = 0;
        png_get_tRNS(png, info, &levels, &clearCount, nullptr);
        std::ranges::fill(opacityOfColors, uint8_t(255));
        std::copy_n(levels, clearCount, opacityOfColors);
        png_set_packing(png); // a byte for each pixel
    }

    void AskForBytes(bool isClear) {
        png_set_scale_16(png);
        if (png_get_bit_depth(png, info) != 1) png_set_expand_gray_1_2_4_to_8(png);
        if (isClear) png_set_tRNS_to_alpha(png);
    }

    Decoder decoder;
    png_structp png = decoder.png;
    png_infop info = decoder.info;
    ByteReader reader;
    size_t fileSize;
    std::vector<uint8_t> rows;
    uint8_t opacityOfColors[256];
    bool isInterlaced, isPlain;
};

struct Encoder {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, EndWork, Ignore);
    png_infop info = png_create_info_struct(png);

    Encoder() = default;
    ~Encoder() { png_destroy_write_struct(&png, &info); }
    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;
};

void PutRedFirst(uint8_t* row, size_t width, size_t step) {
    for (size_t x = 0; x < width; ++x, row += step) std::swap(row[0], row[2]);
}

void WritePalette(const PictureOut& picture, const Encoder& encoder) {
    png_color palette[256];
    const int count = 1 << picture.header.biBitCount;
    for (int i = 0; i < count; ++i) {
        const RGBQUAD& color = picture.colors[i];
        palette[i] = {color.rgbRed, color.rgbGreen, color.rgbBlue};
    }
    png_set_PLTE(encoder.png, encoder.info, palette, count);
}
} // namespace

std::unique_ptr<PictureSource> ReadPng(FileBytes bytes) {
    return std::make_unique<PngPicture>(bytes);
}

void WritePng(const PictureOut& picture, int32_t file) {
    constexpr int kColorTypes[] = {PNG_COLOR_TYPE_GRAY, PNG_COLOR_TYPE_PALETTE, PNG_COLOR_TYPE_GRAY,
                                   PNG_COLOR_TYPE_RGB}; // by the kind of samples
    const BITMAPINFOHEADER& header = picture.header;
    SamplesOut samples(picture);
    const Encoder encoder;
    png_set_write_fn(
        encoder.png, &file,
        [](png_structp codec, png_bytep bytes, size_t count) {
            WriteBytes(*static_cast<int32_t*>(png_get_io_ptr(codec)), {bytes, count});
        },
        nullptr);
    png_set_IHDR(encoder.png, encoder.info, png_uint_32(header.biWidth), png_uint_32(header.biHeight),
                 samples.Bits(), kColorTypes[samples.kind] | (picture.hasOpacity ? PNG_COLOR_MASK_ALPHA : 0),
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (samples.kind == SamplesOut::kPalette) WritePalette(picture, encoder);
    if (header.biXPelsPerMeter > 0 && header.biYPelsPerMeter > 0)
        png_set_pHYs(encoder.png, encoder.info, png_uint_32(header.biXPelsPerMeter),
                     png_uint_32(header.biYPelsPerMeter), PNG_RESOLUTION_METER);
    png_write_info(encoder.png, encoder.info);

    const auto writeChunk = [&](const char* name, FileBytes bytes) {
        png_write_chunk(encoder.png, reinterpret_cast<png_const_bytep>(name), bytes.data(), bytes.size());
    };
    const size_t width = size_t(header.biWidth),
                 step = samples.kind <= SamplesOut::kPalette ? 0 : size_t(samples.Count());
    PngRows rows(step ? width * step : picture.RowBytes(), size_t(header.biHeight), step,
                 [&](FileBytes bytes) { writeChunk("IDAT", bytes); });
    for (int32_t y = 0; y < header.biHeight; ++y) {
        uint8_t* const row = samples.Take(y);
        if (samples.kind == SamplesOut::kColors) PutRedFirst(row, width, step);
        if (samples.kind == SamplesOut::kBlackAndWhite && picture.WhiteIsFirst())
            std::transform(row, row + picture.RowBytes(), row, std::bit_not<uint8_t>());
        rows.Add(row);
    }
    rows.Finish();
    writeChunk("IEND", {});
}
