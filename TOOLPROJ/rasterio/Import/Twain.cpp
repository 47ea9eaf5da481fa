// Pictures from a scanner.
#include "TOOLPROJ/rasterio/Import/Readers.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/Dib.h"
#include "TOOLPROJ/rasterio/Import/Paths.h"

namespace {
Fixed PixelsPerInch(LONG perMeter) {
    return Fixed(perMeter * 0.0254 * kFixedOne);
}

Status DeliverDib(const BITMAPINFOHEADER& header, AcquireRecord& record, ImportRequest& request) {
    if (!HasDibBits(header)) return kErrUnsupportedBitDepth;
    if (header.biCompression != BI_RGB) return kErrUnsupportedCompression;
    if (header.biWidth < 1 || header.biWidth > kMostImageSide) return kUnsupportedImage;
    const Dib picture(header, reinterpret_cast<const uint8_t*>(&header) + header.biSize);
    if (DescribeDib(picture, record)) record.imageMode = kGrayMode;
    if (header.biXPelsPerMeter > 0 || header.biYPelsPerMeter > 0) {
        record.imageHRes = PixelsPerInch(header.biXPelsPerMeter);
        record.imageVRes = PixelsPerInch(header.biYPelsPerMeter);
    }
    const bool isWhiteFirst = picture.colors[0].rgbRed == 255;
    return StoreDibRows(picture, !isWhiteFirst, record, request);
}

Status GetDib(LibraryImage image, BITMAPINFOHEADER** dib) {
    constexpr DWORD kLibraryCompression = 500;
    Status status = ReadLibraryError(GetImageDib(image, dib));
    if (status != kNoError || (*dib)->biCompression != kLibraryCompression) return status;
    status = ReadLibraryError(ConvertImageDib(image));
    return status == kNoError ? ReadLibraryError(GetImageDib(image, dib)) : status;
}
} // namespace

Status TwainSelectSourceEntry() {
    const int32_t errors = SelectTwainSource(hostGlobals->mainWindow);
    return errors <= 0 ? Status(kNoError) : ReadLibraryError(errors);
}

Status TwainAcquireEntry(AcquireRecord& record, ImportRequest& request) {
    constexpr int32_t kProductName = 17;
    SetTwainApplicationName(kProductName, "Orvane");
    LibraryImage image;
    Status status = ReadLibraryError(AcquireTwainImage(host->GetActiveHostWindow(), 1, &image));
    if (status != kNoError) return status;
    BITMAPINFOHEADER* dib;
    status = GetDib(image, &dib);
    if (status == kNoError) status = DeliverDib(*dib, record, request);
    FreeLibraryImage(image);
    return status;
}
