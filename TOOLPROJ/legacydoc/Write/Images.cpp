// Paint objects, as bitmaps of 1, 8 or 24 bits a pixel.
//
// The file has no images that are turned, clipped or transparent. These are written as they look on the page,
// with what lies under them.
#include "Core/API/Drawing.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/legacydoc/Format/Rows.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

#include <algorithm>
#include <cmath>

namespace {
struct PixelSize {
    int32_t width, height;
};

// 0 for the modes that aren't written.
int16_t BitsOf(ImageMode mode) {
    switch (mode) {
    case kBitmapMode:
        return 1;
    case kGrayMode:
    case kIndexedMode:
    case kMultichannelMode:
    case kDuotoneMode:
        return 8;
    case kRgbMode:
    case kCmykMode:
    case kLabMode:
        return 24;
    default:
        return 0;
    }
}

// Null for grey levels.
const uint8_t* PaletteOf(ImageRef image) {
    return image->mode == kIndexedMode || image->mode == kDuotoneMode
               ? hostGlobals->hostServices->imageDocs->GetImageDocPalette(image)
               : nullptr;
}

// The data of an image up to its rows, which lie from the bottom up.
FieldWriter MakeHeader(PixelSize size, int16_t bits, const uint8_t* palette) {
    const auto colors = int16_t(bits <= 8 ? 1 << bits : 0);
    FieldWriter header;
    header(int32_t(kBitmapColorsOffset + 4 * colors), int16_t(RowBytes(size.width, bits, 4)), int16_t(0),
           colors)
        .At(kBitmapHeaderOffset);
    header(kBitmapHeaderSize, size.width, size.height, int16_t(1), bits).At(kBitmapColorsOffset);
    for (int32_t i = 0; i < colors; ++i) {
        for (int32_t plane = 2; plane >= 0; --plane)
            header(palette ? palette[plane * kPaletteEntries + i] : uint8_t(i * 255 / (colors - 1)));
        header.Skip(1);
    }
    return header;
}

// Adds an image whose rows `fill` makes: told where the top one goes, and the way to the next.
template <class Fill>
void AddImage(Writer& writer, const FixedRect& bounds, PixelSize size, int16_t bits, const uint8_t* palette,
              Fill fill) {
    ObjectRecord record = writer.InitObjectRecord(bounds, kTypePaint);
    record.fillPattern = 0;
    const FieldWriter header = MakeHeader(size, bits, palette);
    const int64_t rowBytes = RowBytes(size.width, bits, 4), rowsSize = rowBytes * size.height;
    uint8_t* data = nullptr;
    if (!writer.Check(
            writer.state.ReserveObjectData(record, int64_t(header.Written().size()) + rowsSize, data)))
        return;
    uint8_t* const rows = std::ranges::copy(header.Written(), data).out;
    std::fill_n(rows, rowsSize, 0);
    if (writer.Check(fill(rows + rowsSize - rowBytes, int32_t(-rowBytes)))) writer.AddObject(record);
}

// Row by row to blue, green and red.
Status FillChannelImage(ImageRef image, uint8_t* topRow, int32_t rowStep) {
    const HostServices& services = *hostGlobals->hostServices;
    const int32_t width = image->width, step = host->GetModeChannelCount(image->mode);
    std::vector<uint8_t> row(size_t(width) * size_t(step));
    for (int32_t y = 0; y < image->height; ++y) {
        const PixelRect area{y, 0, y + 1, width};
        for (int32_t i = 0; i < step; ++i)
            if (const Status status = services.channels->ReadChannelRect(image->channels[i].channel, &area,
                                                                         &row[size_t(i)], 0, step))
                return status;
        const PSPixelMap source{1, area, image->mode, width * step, step, 1, row.data()};
        const PSPixelMap target{1, area, kRgbMode, rowStep, 3, -1, topRow + ptrdiff_t(y) * rowStep + 2};
        if (const Status status = host->ConvertPixelMap(&source, &target, nullptr)) return status;
    }
    return kNoError;
}

Status ReadImageRows(ImageRef image, int16_t bits, uint8_t* topRow, int32_t rowStep) {
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const PixelRect all{0, 0, image->height, image->width};
    if (bits == 1) return channels.ReadChannelBits(image->channels[0].channel, &all, topRow, rowStep, 0);
    if (image->mode == kCmykMode || image->mode == kLabMode) return FillChannelImage(image, topRow, rowStep);
    const int32_t step = bits / 8;
    Status status = kNoError;
    for (int32_t i = 0; i < step && !status; ++i)
        status =
            channels.ReadChannelRect(image->channels[i].channel, &all, topRow + step - 1 - i, rowStep, step);
    return status;
}

ImageRef ImageOf(ObjectRef object) {
    const AcquiredSuite<PaintObjectSuite> paint("KTR ZV Paint Object Suite");
    return paint ? paint->GetPaintObjectImage(object) : ImageRef();
}

bool IsUpright(ObjectRef object) {
    Matrix matrix;
    if (!host->GetObjectMatrix(object, &matrix)) return true;
    return matrix.m[0] > 0 && matrix.m[4] > 0 && matrix.m[1] == 0 && matrix.m[3] == 0;
}

// Whether the pixels alone, spread over the object's bounds, are what it shows.
bool ShowsItsPixels(ObjectRef object, const ImageDoc& image) {
    const bool isWhole = image.area.right == image.area.left;
    return isWhole && !(image.flags & kImageHasMask) && IsUpright(object) && !IsClipped(object) &&
           !IsTransparent(object);
}

double AreaOf(const FixedRect& bounds) {
    return (double(bounds.right) - bounds.left) / kFixedOne * (double(bounds.bottom) - bounds.top) /
           kFixedOne;
}

// Pixels a point, those of the finest image in it; 0 without any.
double FinenessOf(ObjectRef object) {
    double finest = 0;
    if (host->GetObjectKind(object) == kObjKindGroup)
        for (int32_t i = 0, count = host->CountMembers(object); i < count; ++i)
            finest = std::max(finest, FinenessOf(host->GetMember(object, i)));
    const ImageRef image = host->IsRasterObject(object) ? ImageOf(object) : ImageRef();
    if (!image) return finest;
    FixedRect frame;
    Matrix matrix;
    host->GetObjectLocalBounds(object, &frame);
    host->GetObjectMatrix(object, &matrix);
    const auto side = [&](int i) { return double(matrix.m[i]) / kFixedOne; };
    const double area = AreaOf(frame) * std::abs(side(0) * side(4) - side(1) * side(3));
    return area > 0 ? std::sqrt(double(image->width) * image->height / area) : 1;
}

FixedRect DrawnBounds(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectDrawnBounds(object, &bounds);
    return bounds;
}

bool DoMeet(const FixedRect& a, const FixedRect& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

// Onto white paper, in the order in which the file has them.
Status DrawObjects(const std::vector<ObjectRef>& objects, const FixedRect& bounds, const PSPixelMap& pixels) {
    constexpr int32_t kSmoothest = 4;
    Owned<OffscreenRef, &HostProcs::DisposeOffscreen> offscreen;
    if (const Status status = host->NewOffscreenForPixels(&pixels, offscreen.Receive())) return status;
    host->SetOffscreenAntialiasing(offscreen.Get(), kSmoothest);
    const Status status = host->BeginOffscreenDrawing();
    const OnExit end([] { host->EndOffscreenDrawing(0); });
    if (status) return status;
    if (!host->LockOffscreen(offscreen.Get())) return kOutOfMemory;
    const OnExit unlock([&] { host->UnlockOffscreen(offscreen.Get()); });
    const auto scale = [](int32_t count, Fixed from, Fixed to) {
        return host->ConvertDoubleToFixed(count / ((double(to) - from) / kFixedOne));
    };
    const ViewDrawProcs& view = *hostGlobals->currentView->drawProcs;
    view.SetViewScale(scale(pixels.bounds.right, bounds.left, bounds.right),
                      scale(pixels.bounds.bottom, bounds.top, bounds.bottom));
    view.SetViewOrigin({bounds.top, bounds.left});
    for (const ObjectRef object : objects)
        if (DoMeet(DrawnBounds(object), bounds)) host->DrawObject(object);
    return kNoError;
}
} // namespace

bool ConvertPaintImage(Writer& writer, ObjectRef object) {
    const ImageRef image = ImageOf(object);
    if (!image) return false;
    if (!ShowsItsPixels(object, *image)) {
        WriteAsPicture(writer, object);
        return true;
    }
    const int16_t bits = BitsOf(image->mode);
    if (!bits) return true;
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    AddImage(writer, bounds, {image->width, image->height}, bits, PaletteOf(image),
             [&](uint8_t* topRow, int32_t rowStep) { return ReadImageRows(image, bits, topRow, rowStep); });
    return true;
}

bool IsFaded(ObjectRef object) {
    const AcquiredSuite<ObjectTransparencySuite> images("KTR ZV Object Transparency Suite");
    const AcquiredSuite<ObjectAttributeSuite> masks("KTR ZV ObjectAttribute Suite");
    return (images && images->GetObjectTransparencyMask(object)) ||
           (masks && masks->GetMaskObject(object) != kNoObject);
}

bool IsTransparent(ObjectRef object) {
    ObjectTransparency transparency{255, 1};
    host->GetObjectTransparency(object, &transparency);
    return transparency.opacity != 255 || transparency.transferMode > 1 || IsFaded(object);
}

bool LiesOverOthers(const Writer& writer, ObjectRef object) {
    const FixedRect bounds = DrawnBounds(object);
    return std::ranges::any_of(writer.shownObjects,
                               [&](ObjectRef other) { return DoMeet(DrawnBounds(other), bounds); });
}

bool HoldsImages(ObjectRef object) {
    return FinenessOf(object) > 0;
}

void WriteAsPicture(Writer& writer, ObjectRef object) {
    constexpr double kMostPixels = 1 << 26, kLongestSide = 30000, kUsualFineness = 150 / 72.0;
    FixedRect bounds;
    // An image ends with its pixels; shapes have lines around them.
    (host->IsRasterObject(object) ? host->GetObjectPlacedBounds : host->GetObjectDrawnBounds)(object,
                                                                                              &bounds);
    const double wanted = HoldsImages(object) ? FinenessOf(object) : kUsualFineness;
    const double fineness = std::min(wanted, std::sqrt(kMostPixels / std::max(AreaOf(bounds), 1.0)));
    const auto pixels = [&](Fixed from, Fixed to) {
        return int32_t(std::clamp(std::round((double(to) - from) / kFixedOne * fineness), 1.0, kLongestSide));
    };
    const PixelSize size{pixels(bounds.left, bounds.right), pixels(bounds.top, bounds.bottom)};
    std::vector<ObjectRef> objects = writer.shownObjects;
    objects.push_back(object);
    AddImage(writer, bounds, size, 24, nullptr, [&](uint8_t* topRow, int32_t rowStep) {
        for (int32_t y = 0; y < size.height; ++y)
            std::fill_n(topRow + ptrdiff_t(y) * rowStep, 3 * size.width, 0xFF);
        const PSPixelMap map{1, {0, 0, size.height, size.width}, kRgbMode, rowStep, 3, -1, topRow + 2};
        return DrawObjects(objects, bounds, map);
    });
}
