#include "TOOLPROJ/rasterio/Export/FileRows.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "Platform/Imaging/Triples.h"
#include "TOOLPROJ/kits/raster/Matte.h"

#include <algorithm>

namespace {
ImageMode FileModeOf(const ExportRequest& request) {
    const ImageMode own = request.image->mode;
    const int32_t modes = ExportRow(request.formatIndex)->modes;
    // The colours of a palette can't be laid on white.
    const bool losesMask = request.mask && !HoldsOpacity(request.libraryFormat);
    if (own == kIndexedMode && losesMask && modes >> kRgbMode & 1) return kRgbMode;
    if (own <= kRgbMode && modes >> own & 1) return own;
    if ((own == kCmykMode || own == kLabMode) && request.libraryFormat == kImagingTiff) return own;
    return modes >> kRgbMode & 1 ? kRgbMode : kBitmapMode;
}

// Thresholds that are spread evenly over squares of eight by eight pixels.
int32_t ThresholdAt(int32_t x, int32_t y) {
    int32_t threshold = 0;
    for (int32_t bit = 0; bit < 3; ++bit)
        threshold = threshold << 2 | ((x ^ y) >> bit & 1) << 1 | (y >> bit & 1);
    return threshold * 4 + 2;
}

// A row of one plane, each sample `step` bytes after the one before; of a bitmap image's colours eight pixels
// a byte.
Status ReadImageRow(ImageRef image, int32_t plane, int32_t row, uint8_t* samples, int32_t step) {
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const ChannelRef channel = hostGlobals->hostServices->imageDocs->GetImageDocChannel(image, plane);
    const PixelRect rect{row, 0, row + 1, image->width};
    return channels.GetChannelDepth(channel) == 1
               ? channels.ReadChannelBits(channel, &rect, samples, (image->width + 7) / 8, 0)
               : channels.ReadChannelRect(channel, &rect, samples, image->width * step, step);
}
} // namespace

FileRows::FileRows(const ExportRequest& request)
    : mode(FileModeOf(request)), request(request), image(*request.image),
      planes(host->GetModeChannelCount(image.mode)), ownMaskPlane(image.flags & kImageHasMask ? planes : -1),
      samples(size_t(image.width) * size_t(planes)), greys(size_t(image.width)), cover(size_t(image.width)) {}

Status FileRows::Read(int32_t number, uint8_t* row, uint8_t* opacity) {
    Status status = ReadColors(number, row);
    if (status != kNoError) return status;
    const bool isBare = TakesOffWhite();
    if (isBare && (request.mask || !opacity)) LayOnWhite(row);
    // By its own mask the image lies on white already.
    if (!(request.mask || (opacity && HasOpacity()))) return kNoError;
    if ((status = ReadCover(number)) != kNoError) return status;
    if (opacity) std::copy(cover.begin(), cover.end(), opacity);
    if (request.mask) {
        if (!opacity) LayOnWhite(row);
    } else if (!isBare && (mode == kGrayMode || mode == kRgbMode || mode == kLabMode)) {
        const int32_t samplesInPixel = host->GetModeChannelCount(mode);
        UnmatteRows(1, image.width, samplesInPixel, row, 0, opacity, 0, row, 0);
    }
    return kNoError;
}

Status FileRows::ReadOpacity(int32_t number, uint8_t* opacity) {
    const Status status = ReadCover(number);
    std::copy(cover.begin(), cover.end(), opacity);
    return status;
}

// The white that inks and Lab colours lie over has 255 in each plane, which as a colour isn't white: it is
// taken off before they become RGB.
bool FileRows::TakesOffWhite() const {
    return ownMaskPlane >= 0 && mode == kRgbMode && (image.mode == kCmykMode || image.mode == kLabMode);
}

Status FileRows::ReadColors(int32_t number, uint8_t* row) {
    const bool isKept = mode == image.mode;
    uint8_t* const first = isKept ? row : samples.data();
    const bool isReversed = isKept && mode != kCmykMode; // in files blue comes first
    const bool isJoinedHere = isKept && planes == 3;     // which is faster than reading every third byte
    for (int32_t plane = 0; plane < planes; ++plane) {
        const ptrdiff_t place = isReversed ? planes - 1 - plane : plane;
        uint8_t* const to = isJoinedHere ? samples.data() + place * image.width : first + place;
        if (const Status status = ReadImageRow(request.image, plane, number, to, isJoinedHere ? 1 : planes))
            return status;
    }
    if (isJoinedHere) JoinTriples(samples.data(), size_t(image.width), row);
    if (isKept) return kNoError;
    if (TakesOffWhite()) {
        const Status status = ReadImageRow(request.image, ownMaskPlane, number, cover.data(), 1);
        if (status != kNoError) return status;
        UnmatteRows(1, image.width, planes, samples.data(), 0, cover.data(), 0, samples.data(), 0);
    }
    if (mode == kBitmapMode) return ConvertToBits(number, row);
    ConvertToRgb(row);
    return kNoError;
}

// The mask of an object may be of another size than its picture.
Status FileRows::ReadCover(int32_t number) {
    if (!request.mask) return ReadImageRow(request.image, ownMaskPlane, number, cover.data(), 1);
    const int64_t height = request.mask->height, width = request.mask->width;
    maskRow.resize(size_t(width));
    const int32_t row = int32_t(number * height / image.height);
    const Status status = ReadImageRow(request.mask, 0, row, maskRow.data(), 1);
    for (int64_t x = 0; x < image.width; ++x) cover[size_t(x)] = maskRow[size_t(x * width / image.width)];
    return status;
}

void FileRows::ConvertToRgb(uint8_t* row) {
    const int32_t width = image.width;
    const PixelRect bounds{0, 0, 1, width};
    const PSPixelMap from{1, bounds, image.mode, width * planes, planes, 1, samples.data()};
    const PSPixelMap to{1, bounds, kRgbMode, width * 3, 3, -1, row + 2};
    host->ConvertPixelMap(&from, &to, image.palette);
}

// Greys are laid on white before they become dots, so that soft shadows stay soft.
Status FileRows::ConvertToBits(int32_t number, uint8_t* row) {
    const PixelRect bounds{0, 0, 1, image.width};
    const PSPixelMap from{1, bounds, image.mode, image.width * planes, planes, 1, samples.data()};
    const PSPixelMap to{1, bounds, kGrayMode, image.width, 1, 1, greys.data()};
    host->ConvertPixelMap(&from, &to, image.palette);
    if (request.mask) {
        if (const Status status = ReadCover(number)) return status;
        MatteRows(1, image.width, 1, greys.data(), 0, cover.data(), 0, greys.data(), 0);
    }
    std::fill_n(row, (image.width + 7) / 8, uint8_t(0));
    for (int32_t x = 0; x < image.width; ++x)
        row[x / 8] |= uint8_t((greys[size_t(x)] < ThresholdAt(x, number)) << (7 - x % 8));
    return kNoError;
}

// Palette entries have no mixtures and stay.
void FileRows::LayOnWhite(uint8_t* row) const {
    if (mode == kBitmapMode) {
        if (image.mode != kBitmapMode) return; // its greys lie on white
        for (size_t x = 0; x < cover.size(); ++x)
            if (cover[x] < 128) row[x / 8] &= uint8_t(~(0x80 >> x % 8));
    } else if (mode != kIndexedMode) {
        const int32_t samplesInPixel = host->GetModeChannelCount(mode);
        MatteRows(1, image.width, samplesInPixel, row, 0, cover.data(), 0, row, 0);
    }
}

RGBQUAD FileRows::ColorOf(int32_t value) const {
    const uint8_t* palette = mode == kIndexedMode ? image.palette : Block<uint8_t>();
    const uint8_t grey = uint8_t(value);
    return palette ? RGBQUAD{palette[512 + value], palette[256 + value], palette[value], 0}
                   : RGBQUAD{grey, grey, grey, 0};
}
