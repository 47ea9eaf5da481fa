#include "Platform/Imaging/Magick.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <string>
#include <unistd.h>

namespace {
Quantum FromByte(uint8_t value) {
    return Quantum(value * 257u);
}

OwnedInfo InfoFor(const PictureOut& picture, int32_t format) {
    OwnedInfo info = NewImageInfo(MagickNameOf(format));
    const WORD bits = picture.header.biBitCount;
    // Without it pictures that happen to have few colours or only greys would change their mode.
    info->type = picture.hasOpacity ? TrueColorMatteType
                 : bits == 1        ? BilevelType
                 : bits == 24       ? TrueColorType
                 : picture.IsGrey() ? GrayscaleType
                                    : PaletteType;
    const double dotsPerInch = PixelsPerInch(picture.header.biXPelsPerMeter);
    if (dotsPerInch >= 1) // CALS files get it from here
        MAGICK(CloneString)(&info->density, std::to_string(std::lround(dotsPerInch)).c_str());
    if (format == kImagingCals && bits != 1) throw ImagingError{kImagingUnsupportedBits};
    return info;
}

PixelPacket ToPixel(uint8_t blue, uint8_t green, uint8_t red) {
    return {.blue = FromByte(blue), .green = FromByte(green), .red = FromByte(red), .opacity = OpaqueOpacity};
}
PixelPacket ToPixel(const RGBQUAD& color) {
    return ToPixel(color.rgbBlue, color.rgbGreen, color.rgbRed);
}

uint8_t IndexAt(const PictureOut& picture, const uint8_t* row, size_t x) {
    return picture.header.biBitCount == 1 ? row[x / 8] >> (7 - x % 8) & 1 : row[x];
}

void FillRow(const PictureOut& picture, const uint8_t* row, Image* image, PixelPacket* pixels) {
    const unsigned long width = image->columns;
    if (picture.header.biBitCount == 24) {
        for (unsigned long x = 0; x < width; ++x, row += 3) pixels[x] = ToPixel(row[0], row[1], row[2]);
        return;
    }
    IndexPacket* indexes = MAGICK(AccessMutableIndexes)(image); // null without a palette
    const int flip = picture.WhiteIsFirst();
    for (unsigned long x = 0; x < width; ++x) {
        const uint8_t index = IndexAt(picture, row, x);
        pixels[x] = ToPixel(picture.colors[index]);
        if (indexes) indexes[x] = IndexPacket(index ^ flip);
    }
}

// GIF files, the only ones that come here with opacity, know no half-transparent pixels: one that is mostly
// opaque is laid on white.
void SetOpacity(PixelPacket& pixel, uint8_t opacity) {
    const auto onWhite = [opacity](Quantum part) {
        return Quantum(MaxRGB - (MaxRGB - part) * uint32_t(opacity) / 255);
    };
    pixel = {.blue = onWhite(pixel.blue),
             .green = onWhite(pixel.green),
             .red = onWhite(pixel.red),
             .opacity = Quantum(opacity < 128 ? TransparentOpacity : OpaqueOpacity)};
}

OwnedImage MakeImage(const ImageInfo* info, const PictureOut& picture) {
    const WORD bits = picture.header.biBitCount;
    if (bits != 1 && bits != 8 && bits != 24) throw ImagingError{kImagingUnsupportedBits};
    OwnedImage image(MAGICK(AllocateImage)(info));
    image->columns = (unsigned long)picture.header.biWidth;
    image->rows = (unsigned long)picture.header.biHeight;
    image->depth = 8;
    image->units = PixelsPerInchResolution;
    image->x_resolution = PixelsPerInch(picture.header.biXPelsPerMeter);
    image->y_resolution = PixelsPerInch(picture.header.biYPelsPerMeter);
    // With opacity the palette is made anew, since one of its colours has to be free.
    if (bits <= 8 && !picture.hasOpacity) {
        if (!MAGICK(AllocateImageColormap)(image.get(), 1ul << bits)) throw ImagingError{kImagingNoMemory};
        for (unsigned long i = 0; i < image->colors; ++i) {
            // Several writers take the first of two colours for black without looking.
            image->colormap[i] = ToPixel(picture.colors[picture.WhiteIsFirst() ? 1 - i : i]);
        }
    }
    image->matte = picture.hasOpacity;
    std::vector<uint8_t> row(picture.RowBytes()), opacity(picture.hasOpacity ? image->columns : 0);
    for (long y = 0; y < long(image->rows); ++y) {
        picture.Take(row, int32_t(y), picture.hasOpacity ? opacity.data() : nullptr);
        PixelPacket* pixels = MAGICK(SetImagePixels)(image.get(), 0, y, image->columns, 1);
        if (!pixels) throw ImagingError{kImagingNoMemory};
        FillRow(picture, row.data(), image.get(), pixels);
        for (size_t x = 0; x < opacity.size(); ++x) SetOpacity(pixels[x], opacity[x]);
        if (!MAGICK(SyncImagePixels)(image.get())) throw ImagingError{kImagingNoMemory};
    }
    return image;
}
} // namespace

void WriteWithMagick(const PictureOut& picture, int32_t format, int32_t file) {
    const OwnedInfo info = InfoFor(picture, format);
    const OwnedImage image = MakeImage(info.get(), picture);
    std::snprintf(image->magick, sizeof image->magick, "%s", info->magick);

    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> stream(fdopen(dup(file), "wb"), std::fclose);
    if (!stream) throw ImagingError{kImagingNoMemory};
    info->file = stream.get(); // stays open
    if (!MAGICK(WriteImage)(info.get(), image.get()))
        throw ImagingError{std::ferror(stream.get()) ? kImagingDiskFull : kImagingUnsupportedBits};
    if (std::fflush(stream.get()) != 0) throw ImagingError{kImagingDiskFull};
}

void WriteBytes(int32_t file, FileBytes bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) throw ImagingError{kImagingDiskFull};
        bytes = bytes.subspan(size_t(written));
    }
}
