#include "Platform/Imaging/GifFrames.h"
#include "Platform/Imaging/Magick.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>

OwnedInfo NewImageInfo(const char* magickName) {
    // Ends with the module that carries it. Signals are the program's own business.
    static const struct Library {
        Library() { MAGICK(InitializeMagickEx)(nullptr, MAGICK_OPT_NO_SIGNAL_HANDER, nullptr); }
        ~Library() { MAGICK(DestroyMagick)(); }
    } library;
    OwnedInfo info(MAGICK(CloneImageInfo)(nullptr));
    std::snprintf(info->magick, sizeof info->magick, "%s", magickName);
    std::snprintf(info->filename, sizeof info->filename, "%s:", magickName);
    return info;
}

void MagickErrors::Throw(int32_t otherwise) const {
    // Only damaged files have too many pixels for PixelLimit.
    const bool hasManyPixels = exception.reason && std::strstr(exception.reason, "pixel");
    throw ImagingError{AreOf(ResourceLimitError) && !hasManyPixels ? kImagingNoMemory : otherwise};
}

namespace {
uint8_t ToByte(Quantum quantum) {
    return uint8_t((quantum + 128u - (quantum >> 8)) >> 8);
}

LONG PixelsPerMeter(double resolution, ResolutionType units) {
    if (units == PixelsPerInchResolution) return LONG(std::lround(resolution / 0.0254));
    if (units == PixelsPerCentimeterResolution) return LONG(std::lround(resolution * 100));
    return 0;
}

class MagickPicture : public PictureSource {
public:
    explicit MagickPicture(OwnedImage read, bool isOutOfOrder = false)
        : image(std::move(read)), isOutOfOrder(isOutOfOrder) {
        SetSize(int64_t(image->columns), int64_t(image->rows));
        header.biXPelsPerMeter = PixelsPerMeter(image->x_resolution, image->units);
        header.biYPelsPerMeter = PixelsPerMeter(image->y_resolution, image->units);
        header.biBitCount = Depth();
        if (header.biBitCount <= 8) ReadColors();
        row.resize((size_t(header.biWidth) * header.biBitCount + 7) / 8);
        if (image->matte && header.biBitCount != 32) opacity.resize(image->columns);
    }
    uint8_t* Opacity() override { return opacity.empty() ? nullptr : opacity.data(); }

    uint8_t* Row(int32_t number) override {
        if (isOutOfOrder && (number == 1 || number == 2)) number = 3 - number;
        const PixelPacket* pixels =
            MAGICK(AcquireImagePixels)(image.get(), 0, number, image->columns, 1, errors);
        if (!pixels) errors.Throw(kImagingDamaged);
        const IndexPacket* indexes = MAGICK(AccessImmutableIndexes)(image.get());
        for (size_t x = 0; x < opacity.size(); ++x) opacity[x] = uint8_t(255 - ToByte(pixels[x].opacity));
        switch (header.biBitCount) {
        case 1:
            PackBits([&](size_t x) { return isBlackAndWhite ? pixels[x].green == 0 : indexes[x] & 1; });
            break;
        case 8:
            isGreyRamp ? CopyGreys(pixels) : CopyIndexes(indexes);
            break;
        case 24:
            CopyColors(pixels);
            break;
        case 32:
            CopyInks(pixels);
            break;
        }
        return row.data();
    }

private:
    WORD Depth() {
        if (image->colorspace == CMYKColorspace) return 32;
        if (image->colorspace != RGBColorspace && image->colorspace != GRAYColorspace)
            MAGICK(TransformColorspace)(image.get(), RGBColorspace);
        isBlackAndWhite = image->storage_class == PseudoClass
                              ? image->colors > 2 && MAGICK(IsMonochromeImage)(image.get(), errors)
                              : image->is_monochrome;
        if (isBlackAndWhite) return 1;
        if (image->storage_class != PseudoClass) return image->is_grayscale ? 8 : 24;
        return image->colors <= 2 ? 1 : image->colors > 256 && !IsRamp() ? 24 : 8;
    }

    // Grey pictures of any depth have a palette that is an even ramp; they stay grey pictures.
    bool IsRamp() const {
        const double last = double(image->colors) - 1;
        for (unsigned long i = 0; i < image->colors; ++i) {
            const PixelPacket& color = image->colormap[i];
            if (color.red != color.green || color.red != color.blue ||
                std::abs(double(color.red) - MaxRGBDouble * double(i) / last) > 1)
                return false;
        }
        return image->colors > 2;
    }

    void ReadColors() {
        isGreyRamp = header.biBitCount == 8 && (image->storage_class != PseudoClass || IsRamp());
        if (isGreyRamp) return SetGreys(8);
        if (isBlackAndWhite) return SetGreys(1, true);
        header.biClrUsed = DWORD(image->colors);
        for (unsigned long i = 0; i < image->colors; ++i) {
            const PixelPacket& color = image->colormap[i];
            colors[i] = {ToByte(color.blue), ToByte(color.green), ToByte(color.red), 0};
        }
    }

    template <class IsSet> void PackBits(const IsSet& isSet) {
        std::ranges::fill(row, uint8_t(0));
        for (size_t x = 0; x < image->columns; ++x) row[x / 8] |= uint8_t(isSet(x) << (7 - x % 8));
    }
    void CopyIndexes(const IndexPacket* indexes) { std::copy_n(indexes, image->columns, row.begin()); }
    void CopyGreys(const PixelPacket* pixels) {
        std::transform(pixels, pixels + image->columns, row.begin(),
                       [](const PixelPacket& pixel) { return ToByte(pixel.green); });
    }
    void CopyColors(const PixelPacket* pixels) {
        uint8_t* to = row.data();
        for (unsigned long x = 0; x < image->columns; ++x, to += 3) {
            to[0] = ToByte(pixels[x].blue);
            to[1] = ToByte(pixels[x].green);
            to[2] = ToByte(pixels[x].red);
        }
    }
    // GraphicsMagick keeps cyan, magenta, yellow and black in these fields, 0 for no ink.
    void CopyInks(const PixelPacket* pixels) {
        uint8_t* to = row.data();
        for (unsigned long x = 0; x < image->columns; ++x, to += 4) {
            to[0] = ToByte(pixels[x].red);
            to[1] = ToByte(pixels[x].green);
            to[2] = ToByte(pixels[x].blue);
            to[3] = ToByte(pixels[x].opacity);
        }
    }

    OwnedImage image;
    const bool isOutOfOrder; // see GifFrames
    MagickErrors errors;
    std::vector<uint8_t> row, opacity;
    bool isGreyRamp = false;
    bool isBlackAndWhite = false; // whatever way it is stored
};

// While a file is read: the most pixels that one of its size can hold, so that a damaged one doesn't ask for
// all memory. Faxes may have a bit for an empty row.
class PixelLimit {
public:
    PixelLimit(size_t fileSize, std::string_view magickName) {
        const bool mayBeFax = magickName == "CALS" || magickName == "TIFF";
        const int64_t mostInByte = mayBeFax ? 8 * 65535 : 4096;
        MAGICK(SetMagickResourceLimit)(PixelsResource, int64_t(fileSize) * mostInByte);
    }
    ~PixelLimit() { MAGICK(SetMagickResourceLimit)(PixelsResource, INT64_MAX); }
    PixelLimit(const PixelLimit&) = delete;
    PixelLimit& operator=(const PixelLimit&) = delete;
};
} // namespace

using Reader = Image* (*)(const ImageInfo*, const void*, size_t, ExceptionInfo*);

// GraphicsMagick gives what it could read of a damaged file, with a warning.
static OwnedImage Read(Reader read, FileBytes bytes, const char* magickName, const ImageInfo& info) {
    const PixelLimit limit(bytes.size(), magickName);
    MagickErrors errors;
    OwnedImage image(read(&info, bytes.data(), bytes.size(), errors));
    if (!image || errors.AreOf(CorruptImageWarning) || errors.AreOf(CorruptImageError))
        errors.Throw(kImagingDamaged);
    return image;
}

static OwnedImage ReadPage(Reader read, FileBytes bytes, const char* magickName, int32_t page) {
    const OwnedInfo info = NewImageInfo(magickName);
    if (std::string_view(magickName) == "TIFF") page = TiffDirectoryOf(bytes, page);
    info->subimage = (unsigned long)(page - 1);
    info->subrange = 1;
    return Read(read, bytes, magickName, *info);
}

static int OrientationOf(const Image& image, FileBytes bytes, std::string_view magickName) {
    if (magickName == "TIFF") return image.orientation;
    if (magickName != "TGA") return 1;
    // Older ones of GraphicsMagick put the rows in order themselves and don't tell which end came first.
    return image.orientation != UndefinedOrientation ? image.orientation : TargaOrientation(bytes);
}

std::unique_ptr<PictureSource> ReadWithMagick(FileBytes bytes, const char* magickName, int32_t page) {
    OwnedImage image = ReadPage(MAGICK(BlobToImage), bytes, magickName, page);
    const int orientation = OrientationOf(*image, bytes, magickName);
    auto picture = std::make_unique<MagickPicture>(std::move(image));
    picture->orientation = orientation;
    return picture;
}

std::unique_ptr<PictureSource> ReadGif(FileBytes bytes, int32_t frame) {
    const GifFrames::Single single = GifFrames(bytes, frame).Frame(frame);
    return std::make_unique<MagickPicture>(ReadPage(MAGICK(BlobToImage), single.file, "GIF", 1),
                                           single.isOutOfOrder);
}

BITMAPINFOHEADER ReadHeaderWithMagick(FileBytes bytes, const char* magickName, int32_t page) {
    const OwnedImage image = ReadPage(MAGICK(PingBlob), bytes, magickName, page);
    BITMAPINFOHEADER header{};
    header.biSize = sizeof header;
    header.biWidth = LONG(image->columns);
    header.biHeight = LONG(image->rows);
    if (OrientationOf(*image, bytes, magickName) >= LeftTopOrientation)
        std::swap(header.biWidth, header.biHeight);
    return header;
}

int32_t CountPagesWithMagick(FileBytes bytes, const char* magickName) {
    const OwnedInfo info = NewImageInfo(magickName);
    return int32_t(MAGICK(GetImageListLength)(Read(MAGICK(PingBlob), bytes, magickName, *info).get()));
}
