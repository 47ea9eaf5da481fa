// TIFF pictures in strips, their samples together: the usual ones. Tiles, separate planes and unusual colours
// are left to GraphicsMagick.
#include "Platform/Imaging/Bytes.h"
#include "Platform/Imaging/Samples.h"
#include "Platform/Imaging/Tiff.h"
#include "Platform/Imaging/Triples.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>
#include <unordered_set>

OwnedTiff OpenTiff(const char* mode, void* file, const TiffAccess& access) {
    constexpr tmsize_t kMostMemory = 1 << 30; // damaged files ask for more
    const auto ignore = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };
    const std::unique_ptr<TIFFOpenOptions, void (*)(TIFFOpenOptions*)> options(
        LIBTIFF(TIFFOpenOptionsAlloc)(), LIBTIFF(TIFFOpenOptionsFree));
    LIBTIFF(TIFFOpenOptionsSetMaxSingleMemAlloc)(options.get(), kMostMemory);
    LIBTIFF(TIFFOpenOptionsSetErrorHandlerExtR)(options.get(), access.warn ? access.warn : ignore, file);
    LIBTIFF(TIFFOpenOptionsSetWarningHandlerExtR)(options.get(), access.warn ? access.warn : ignore, file);
    return OwnedTiff(LIBTIFF(TIFFClientOpenExt)(
        "", mode, file, access.read, access.write, access.seek, [](thandle_t) { return 0; }, access.size,
        access.map, [](thandle_t, void*, toff_t) {}, options.get()));
}

namespace {
struct FileInMemory {
    FileBytes bytes;
    uint64_t position = 0;
    bool isCut = false;      // libtiff makes up for what is missing: a fax gets white rows, a palette greys
    bool hasBadLine = false; // of a fax; libtiff reads on
    bool lacksExtraSamplesTag = false;

    static FileInMemory& Of(thandle_t handle) { return *static_cast<FileInMemory*>(handle); }
};

constexpr TiffAccess kMemoryAccess{
    [](thandle_t handle, void* to, tmsize_t count) -> tmsize_t {
        FileInMemory& file = FileInMemory::Of(handle);
        if (count < 0 || file.position >= file.bytes.size()) return 0;
        const size_t taken = std::min(size_t(count), file.bytes.size() - size_t(file.position));
        std::memcpy(to, file.bytes.data() + file.position, taken);
        file.position += taken;
        return tmsize_t(taken);
    },
    [](thandle_t, void*, tmsize_t) -> tmsize_t { return 0; },
    [](thandle_t handle, toff_t offset, int from) -> toff_t {
        FileInMemory& file = FileInMemory::Of(handle);
        const uint64_t start = from == SEEK_CUR ? file.position : from == SEEK_END ? file.bytes.size() : 0;
        return file.position = start + offset;
    },
    [](thandle_t handle) -> toff_t { return FileInMemory::Of(handle).bytes.size(); },
    [](thandle_t handle, void** start, toff_t* size) -> int {
        const FileBytes bytes = FileInMemory::Of(handle).bytes;
        *start = const_cast<uint8_t*>(bytes.data()); // libtiff doesn't write there
        *size = bytes.size();
        return 1;
    },
    [](TIFF*, void* file, const char*, const char* format, va_list values) -> int {
        const std::string_view text = format;
        FileInMemory& read = FileInMemory::Of(file);
        if (text.starts_with("IO error during reading of") &&
            va_arg(values, const char*) == std::string_view("ColorMap"))
            read.isCut = true;
        if (text.starts_with("Premature EOF")) read.isCut = true;
        for (const char* bad : {"Bad code word", "Uncompressed data", "%s at line"})
            if (text.starts_with(bad)) read.hasBadLine = true;
        if (text.starts_with("Sum of Photometric type-related")) read.lacksExtraSamplesTag = true;
        return 1;
    },
};

constexpr int kMostSamples = 64; // with the extra channels that some programs store

struct Layout {
    uint16_t bits = 1, samples = 1, photometric = PHOTOMETRIC_MINISBLACK;
    uint16_t compression = COMPRESSION_NONE;
    int colors = 1; // samples that aren't opacity or the like
    uint16_t extra = 0;
    bool hasOpacity = false, isMultiplied = false;

    explicit Layout(TIFF* tiff) {
        const uint16_t* kinds = nullptr;
        LIBTIFF(TIFFGetFieldDefaulted)(tiff, TIFFTAG_BITSPERSAMPLE, &bits);
        LIBTIFF(TIFFGetFieldDefaulted)(tiff, TIFFTAG_SAMPLESPERPIXEL, &samples);
        LIBTIFF(TIFFGetFieldDefaulted)(tiff, TIFFTAG_COMPRESSION, &compression);
        LIBTIFF(TIFFGetField)(tiff, TIFFTAG_PHOTOMETRIC, &photometric);
        LIBTIFF(TIFFGetFieldDefaulted)(tiff, TIFFTAG_EXTRASAMPLES, &extra, &kinds);
        colors = int(samples) - int(extra);
        isMultiplied = extra > 0 && kinds[0] == EXTRASAMPLE_ASSOCALPHA;
        hasOpacity = isMultiplied || (extra > 0 && kinds[0] == EXTRASAMPLE_UNASSALPHA);
    }

    bool IsPacked() const { return bits < 8; }
    bool IsGrey() const {
        return photometric == PHOTOMETRIC_MINISBLACK || photometric == PHOTOMETRIC_MINISWHITE;
    }
    bool IsLab() const { return photometric == PHOTOMETRIC_CIELAB || photometric == PHOTOMETRIC_ICCLAB; }

    bool IsUsual(TIFF* tiff) const {
        uint16_t format = SAMPLEFORMAT_UINT, planes = PLANARCONFIG_CONTIG, inks = INKSET_CMYK;
        LIBTIFF(TIFFGetFieldDefaulted)(tiff, TIFFTAG_SAMPLEFORMAT, &format);
        LIBTIFF(TIFFGetFieldDefaulted)(tiff, TIFFTAG_PLANARCONFIG, &planes);
        LIBTIFF(TIFFGetFieldDefaulted)(tiff, TIFFTAG_INKSET, &inks);
        if (LIBTIFF(TIFFIsTiled)(tiff) || (planes != PLANARCONFIG_CONTIG && samples > 1) ||
            format != SAMPLEFORMAT_UINT || !LIBTIFF(TIFFIsCODECConfigured)(compression))
            return false;
        const bool areBytes = (bits == 8 || bits == 16) && samples <= kMostSamples;
        switch (photometric) {
        case PHOTOMETRIC_MINISBLACK:
        case PHOTOMETRIC_MINISWHITE:
            return colors == 1 && (areBytes || (samples == 1 && (bits == 1 || bits == 2 || bits == 4)));
        case PHOTOMETRIC_PALETTE:
            return samples == 1 && (bits == 1 || bits == 2 || bits == 4 || bits == 8);
        case PHOTOMETRIC_RGB:
            return colors == 3 && areBytes;
        case PHOTOMETRIC_YCBCR:
            return samples == 3 && colors == 3 && bits == 8 && compression == COMPRESSION_JPEG;
        case PHOTOMETRIC_CIELAB:
        case PHOTOMETRIC_ICCLAB:
            return colors == 3 && areBytes;
        case PHOTOMETRIC_SEPARATED:
            return colors == 4 && areBytes && inks == INKSET_CMYK;
        default:
            return false;
        }
    }
};

uint8_t HighByte(uint16_t sample) {
    return uint8_t((sample + 128u - (sample >> 8)) >> 8);
}

class TiffPicture : public PictureOfSamples {
public:
    TiffPicture(FileBytes bytes, int32_t page)
        : file{bytes}, tiff(OpenTiff("r", &file, kMemoryAccess)), layout(Open(page)) {}

    // False for pictures that GraphicsMagick is to read.
    bool Begin() {
        if (!layout.IsUsual(tiff.get())) return false;
        uint32_t width = 0, height = 0;
        LIBTIFF(TIFFGetField)(tiff.get(), TIFFTAG_IMAGEWIDTH, &width);
        LIBTIFF(TIFFGetField)(tiff.get(), TIFFTAG_IMAGELENGTH, &height);
        SetSize(width, height);
        uint16_t turn = ORIENTATION_TOPLEFT;
        LIBTIFF(TIFFGetField)(tiff.get(), TIFFTAG_ORIENTATION, &turn);
        orientation = turn;
        if (file.lacksExtraSamplesTag && layout.photometric == PHOTOMETRIC_RGB && layout.samples == 4)
            layout.hasOpacity = true;
        header.biXPelsPerMeter = PixelsPerMeter(TIFFTAG_XRESOLUTION);
        header.biYPelsPerMeter = PixelsPerMeter(TIFFTAG_YRESOLUTION);
        if (layout.photometric == PHOTOMETRIC_YCBCR)
            LIBTIFF(TIFFSetField)(tiff.get(), TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);

        header.biBitCount = WORD(layout.IsPacked() ? layout.bits : layout.colors * 8);
        if (layout.IsLab()) header.biCompression = kImagingLab;
        if (layout.bits > 8) header.biClrImportant = layout.bits;
        if (layout.IsGrey()) DescribeGreys();
        if (layout.photometric == PHOTOMETRIC_PALETTE) ReadPalette();
        if (!layout.IsPacked()) DescribeSamples(layout.samples, layout.hasOpacity);

        const size_t bits = size_t(width) * layout.samples * layout.bits;
        const tmsize_t lineBytes = LIBTIFF(TIFFScanlineSize)(tiff.get());
        if (lineBytes <= 0 || size_t(lineBytes) < (bits + 7) / 8) throw ImagingError{kImagingDamaged};
        line.resize(size_t(lineBytes));
        return true;
    }

    uint8_t* Row(int32_t number) override {
        if (LIBTIFF(TIFFReadScanline)(tiff.get(), line.data(), uint32_t(number), 0) != 1 || file.isCut)
            throw ImagingError{kImagingDamaged};
        // In Group 4 each row rests on the one before. Group 3 finds back at the next.
        if (file.hasBadLine && layout.compression == COMPRESSION_CCITTFAX4)
            throw ImagingError{kImagingDamaged};
        if (layout.IsPacked()) return greyFactor ? ExpandGreys() : line.data();
        if (layout.bits == 16) KeepHighBytes();
        if (layout.photometric == PHOTOMETRIC_MINISWHITE) InvertGreys();
        if (layout.photometric == PHOTOMETRIC_CIELAB) OffsetColors();
        if (layout.isMultiplied) DivideByOpacity();
        if (layout.colors == 3 && !isRedFirst) ExchangeEnds();
        return TakeSamples(line.data());
    }

    bool GiveRedFirst() override { return isRedFirst = true; }
    bool IsLab() const { return layout.IsLab(); }

private:
    Layout Open(int32_t page) {
        if (!tiff) throw ImagingError{kImagingDamaged};
        const int32_t number = TiffDirectoryOf(file.bytes, page);
        if (number == 1) return Layout(tiff.get());
        file.lacksExtraSamplesTag = file.isCut = false; // that was the first one
        if (number > UINT16_MAX || !LIBTIFF(TIFFSetDirectory)(tiff.get(), tdir_t(number - 1)))
            throw ImagingError{kImagingDamaged};
        return Layout(tiff.get());
    }

    LONG PixelsPerMeter(uint32_t tag) const {
        float resolution = 0;
        uint16_t unit = RESUNIT_INCH;
        LIBTIFF(TIFFGetField)(tiff.get(), tag, &resolution);
        LIBTIFF(TIFFGetFieldDefaulted)(tiff.get(), TIFFTAG_RESOLUTIONUNIT, &unit);
        const double perMeter = unit == RESUNIT_INCH ? 1 / 0.0254 : unit == RESUNIT_CENTIMETER ? 100 : 0;
        const double pixels = double(resolution) * perMeter;
        return pixels >= 0 && pixels < INT32_MAX ? LONG(std::lround(pixels)) : 0;
    }

    // Greys of two and four bits become bytes, so that the picture is a grey one.
    void DescribeGreys() {
        if (layout.bits == 2 || layout.bits == 4) {
            greyFactor = layout.bits == 2 ? 85 : 17;
            greys.resize(size_t(header.biWidth));
        }
        const bool isPacked = layout.bits == 1;
        SetGreys(isPacked ? 1 : 8, isPacked && layout.photometric == PHOTOMETRIC_MINISWHITE);
    }
    uint8_t* ExpandGreys() {
        const size_t bits = layout.bits, inByte = 8 / bits;
        const int last = (1 << bits) - 1, flip = layout.photometric == PHOTOMETRIC_MINISWHITE ? last : 0;
        for (size_t x = 0; x < greys.size(); ++x)
            greys[x] =
                uint8_t(((line[x / inByte] >> (8 - bits * (x % inByte + 1)) & last) ^ flip) * greyFactor);
        return greys.data();
    }

    void ReadPalette() {
        uint16_t *red, *green, *blue;
        if (!LIBTIFF(TIFFGetField)(tiff.get(), TIFFTAG_COLORMAP, &red, &green, &blue))
            throw ImagingError{kImagingDamaged};
        header.biClrUsed = 1u << layout.bits;
        const size_t count = header.biClrUsed;
        // Some programs store bytes.
        const auto isByte = [](uint16_t level) { return level < 256; };
        const bool areBytes = std::all_of(red, red + count, isByte) &&
                              std::all_of(green, green + count, isByte) &&
                              std::all_of(blue, blue + count, isByte);
        const auto level = [=](uint16_t value) { return areBytes ? uint8_t(value) : HighByte(value); };
        for (size_t i = 0; i < count; ++i) colors[i] = {level(blue[i]), level(green[i]), level(red[i]), 0};
    }

    void KeepHighBytes() {
        for (size_t i = 0; i < line.size() / 2; ++i) {
            uint16_t sample;
            std::memcpy(&sample, &line[i * 2], 2);
            line[i] = layout.IsLab() ? uint8_t(sample >> 8) : HighByte(sample);
        }
    }

    // The colour samples of each pixel, at the start of the line.
    template <class Change> void ChangePixels(const Change& change) {
        const size_t step = layout.samples, end = size_t(header.biWidth) * step;
        for (size_t at = 0; at < end; at += step) change(&line[at]);
    }
    void InvertGreys() {
        ChangePixels([](uint8_t* pixel) { *pixel = uint8_t(~*pixel); });
    }
    // Red and blue, or the lightness and b.
    void ExchangeEnds() {
        if (layout.samples == 3) return ReverseTriples(line.data(), size_t(header.biWidth));
        ChangePixels([](uint8_t* pixel) { std::swap(pixel[0], pixel[2]); });
    }
    // a and b are stored with a sign.
    void OffsetColors() {
        ChangePixels([](uint8_t* pixel) { pixel[1] ^= 128, pixel[2] ^= 128; });
    }
    void DivideByOpacity() {
        ChangePixels([this](uint8_t* pixel) {
            const int opaque = pixel[layout.colors];
            for (int i = 0; opaque > 0 && opaque < 255 && i < layout.colors; ++i)
                pixel[i] = uint8_t(std::min((pixel[i] * 255 + opaque / 2) / opaque, 255));
        });
    }

    FileInMemory file;
    OwnedTiff tiff;
    Layout layout;
    std::vector<uint8_t> line, greys;
    int greyFactor = 0;
    bool isRedFirst = false;
};

// By the lowest tag of all, which comes first.
bool IsCopyOrMask(uint64_t tag, uint64_t kind) {
    return tag == TIFFTAG_OSUBFILETYPE
               ? kind == OFILETYPE_REDUCEDIMAGE
               : tag == TIFFTAG_SUBFILETYPE && kind & (FILETYPE_REDUCEDIMAGE | FILETYPE_MASK);
}

// The numbers of the directories that are pages, from 1: no smaller copies and masks, unless there is nothing
// else. One that lies beyond the end of a cut file is there, so that reading it tells.
std::vector<int32_t> PagesOf(FileBytes bytes) {
    const auto valueAt = [&](uint64_t place, size_t size) {
        ByteReader reader(bytes);
        reader.Take(place);
        const FileBytes taken = reader.Take(size);
        uint64_t value = 0;
        for (size_t i = 0; i < size; ++i) value = value << 8 | taken[bytes[0] == 'M' ? i : size - 1 - i];
        return value;
    };
    const bool isBig = valueAt(2, 2) == TIFF_VERSION_BIG;
    const size_t placeBytes = isBig ? 8 : 4, countBytes = isBig ? 8 : 2, entryBytes = isBig ? 20 : 12;
    std::vector<int32_t> pages, others;
    std::unordered_set<uint64_t> found; // some files lead back to an earlier one
    for (uint64_t place = valueAt(placeBytes, placeBytes); place != 0 && found.insert(place).second;) {
        const uint64_t entries = place + countBytes;
        uint64_t next = 0;
        bool isPage = true;
        try {
            const size_t kindBytes = valueAt(entries + 2, 2) == TIFF_SHORT ? 2 : 4;
            isPage =
                !IsCopyOrMask(valueAt(entries, 2), valueAt(entries + entryBytes - placeBytes, kindBytes));
            next = valueAt(entries + valueAt(place, countBytes) * entryBytes, placeBytes);
        } catch (const ImagingError&) { // nothing follows
        }
        (isPage ? pages : others).push_back(int32_t(found.size()));
        place = next;
    }
    return pages.empty() ? others : pages;
}
} // namespace

std::unique_ptr<PictureSource> ReadTiff(FileBytes bytes, int32_t page) {
    auto picture = std::make_unique<TiffPicture>(bytes, page);
    if (picture->Begin()) return picture;
    if (picture->IsLab()) throw ImagingError{kImagingUnsupportedBits}; // it would show wrong colours
    return nullptr;
}

int32_t CountTiffPages(FileBytes bytes) {
    return int32_t(PagesOf(bytes).size());
}

int32_t TiffDirectoryOf(FileBytes bytes, int32_t page) {
    const std::vector<int32_t> pages = PagesOf(bytes);
    if (page < 1 || size_t(page) > pages.size()) throw ImagingError{kImagingNoPage};
    return pages[size_t(page - 1)];
}
