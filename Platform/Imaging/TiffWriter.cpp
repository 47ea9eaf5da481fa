#include "Platform/Imaging/Samples.h"
#include "Platform/Imaging/Tiff.h"
#include "Platform/Imaging/Triples.h"

#include <algorithm>
#include <unistd.h>

namespace {
// The file from where its position was. It doesn't read what it has written.
struct FilePart {
    int32_t file;
    int64_t start = lseek(file, 0, SEEK_CUR);
    int64_t position = 0, end = 0;

    static FilePart& Of(thandle_t handle) { return *static_cast<FilePart*>(handle); }
};

constexpr TiffAccess kFileAccess{
    [](thandle_t, void*, tmsize_t) -> tmsize_t { return 0; },
    [](thandle_t handle, void* bytes, tmsize_t count) -> tmsize_t {
        FilePart& part = FilePart::Of(handle);
        if (lseek(part.file, part.start + part.position, SEEK_SET) < 0) return 0;
        try {
            WriteBytes(part.file, {static_cast<const uint8_t*>(bytes), size_t(count)});
        } catch (const ImagingError&) {
            return 0;
        }
        part.position += count;
        part.end = std::max(part.end, part.position);
        return count;
    },
    [](thandle_t handle, toff_t offset, int from) -> toff_t {
        FilePart& part = FilePart::Of(handle);
        const int64_t start = from == SEEK_CUR ? part.position : from == SEEK_END ? part.end : 0;
        return toff_t(part.position = start + int64_t(offset));
    },
    [](thandle_t handle) -> toff_t { return toff_t(FilePart::Of(handle).end); },
    [](thandle_t, void**, toff_t*) -> int { return 0; },
};

constexpr struct {
    int32_t option;
    uint16_t compression;
    bool needsBits; // a set for pictures of one bit a pixel
} kCompressions[] = {
    {kTiffPlain, COMPRESSION_NONE, false},      {kTiffRle, COMPRESSION_PACKBITS, false},
    {kTiffHuffman, COMPRESSION_CCITTRLE, true}, {kTiffGroup3, COMPRESSION_CCITTFAX3, true},
    {kTiffGroup4, COMPRESSION_CCITTFAX4, true}, {kTiffLzw, COMPRESSION_LZW, false},
};

uint16_t CompressionOf(int32_t option, bool hasBits) {
    for (const auto& each : kCompressions) {
        if (each.option != option) continue;
        if (each.needsBits && !hasBits) throw ImagingError{kImagingUnsupportedBits};
        return each.compression;
    }
    return COMPRESSION_NONE;
}

void WritePalette(const PictureOut& picture, TIFF* tiff) {
    uint16_t red[256], green[256], blue[256];
    for (size_t i = 0; i < 256; ++i) {
        red[i] = uint16_t(picture.colors[i].rgbRed * 257);
        green[i] = uint16_t(picture.colors[i].rgbGreen * 257);
        blue[i] = uint16_t(picture.colors[i].rgbBlue * 257);
    }
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_COLORMAP, red, green, blue);
}

uint16_t PhotometricOf(const PictureOut& picture, SamplesOut::Kind kind) {
    switch (kind) {
    case SamplesOut::kBlackAndWhite:
        return picture.WhiteIsFirst() ? PHOTOMETRIC_MINISWHITE : PHOTOMETRIC_MINISBLACK;
    case SamplesOut::kPalette:
        return PHOTOMETRIC_PALETTE;
    case SamplesOut::kGrey:
        return PHOTOMETRIC_MINISBLACK;
    default:
        return picture.header.biCompression == kImagingLab ? PHOTOMETRIC_CIELAB : PHOTOMETRIC_RGB;
    }
}

void Describe(const PictureOut& picture, const SamplesOut& samples, int32_t option, TIFF* tiff) {
    const BITMAPINFOHEADER& header = picture.header;
    const uint16_t compression = CompressionOf(option, samples.Bits() == 1);
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_IMAGEWIDTH, uint32_t(header.biWidth));
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_IMAGELENGTH, uint32_t(header.biHeight));
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_BITSPERSAMPLE, samples.Bits());
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_SAMPLESPERPIXEL, samples.Count());
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_PHOTOMETRIC, PhotometricOf(picture, samples.kind));
    LIBTIFF(TIFFSetField)(tiff, TIFFTAG_COMPRESSION, compression);
    if (compression == COMPRESSION_LZW && samples.kind >= SamplesOut::kGrey)
        LIBTIFF(TIFFSetField)(tiff, TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
    if (samples.kind == SamplesOut::kPalette) WritePalette(picture, tiff);
    if (picture.hasOpacity) {
        const uint16_t kind = EXTRASAMPLE_UNASSALPHA;
        LIBTIFF(TIFFSetField)(tiff, TIFFTAG_EXTRASAMPLES, 1, &kind);
    }
    if (header.biXPelsPerMeter > 0 && header.biYPelsPerMeter > 0) {
        LIBTIFF(TIFFSetField)(tiff, TIFFTAG_XRESOLUTION, PixelsPerInch(header.biXPelsPerMeter));
        LIBTIFF(TIFFSetField)(tiff, TIFFTAG_YRESOLUTION, PixelsPerInch(header.biYPelsPerMeter));
        LIBTIFF(TIFFSetField)(tiff, TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    }
    constexpr tmsize_t kStripBytes = 65536;
    const tmsize_t rows = kStripBytes / LIBTIFF(TIFFScanlineSize)(tiff);
    LIBTIFF(TIFFSetField)
    (tiff, TIFFTAG_ROWSPERSTRIP, uint32_t(std::clamp<tmsize_t>(rows, 1, header.biHeight)));
}

// Red and the lightness come first, and a and b have a sign.
void OrderColors(const PictureOut& picture, size_t step, uint8_t* row) {
    const size_t width = size_t(picture.header.biWidth);
    const uint8_t sign = picture.header.biCompression == kImagingLab ? 128 : 0;
    if (step == 3 && !sign) return ReverseTriples(row, width);
    for (size_t at = 0; at < width * step; at += step) {
        std::swap(row[at], row[at + 2]);
        row[at + 1] ^= sign, row[at + 2] ^= sign;
    }
}
} // namespace

void WriteTiff(const PictureOut& picture, int32_t option, int32_t file) {
    SamplesOut samples(picture);
    FilePart part{file};
    OwnedTiff tiff = OpenTiff("w", &part, kFileAccess);
    if (!tiff) throw ImagingError{kImagingDiskFull};
    Describe(picture, samples, option, tiff.get());
    for (int32_t y = 0; y < picture.header.biHeight; ++y) {
        uint8_t* const row = samples.Take(y);
        if (samples.kind == SamplesOut::kColors) OrderColors(picture, size_t(samples.Count()), row);
        if (LIBTIFF(TIFFWriteScanline)(tiff.get(), row, uint32_t(y), 0) != 1)
            throw ImagingError{kImagingDiskFull};
    }
    if (!LIBTIFF(TIFFFlush)(tiff.get())) throw ImagingError{kImagingDiskFull};
    tiff.reset();
    lseek(file, part.start + part.end, SEEK_SET);
}
