// The formats that the imaging library reads: its rows become those of the acquire record.
#include "TOOLPROJ/rasterio/Import/Readers.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "Platform/Imaging/Triples.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/Dib.h"
#include "TOOLPROJ/rasterio/Import/GifPosition.h"
#include "TOOLPROJ/rasterio/Import/Resolution.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <algorithm>
#include <vector>

namespace {
constexpr int32_t kDepthLostText = 235, kOKText = 5010;

struct LibraryReadContext {
    AcquireRecord& acquire;
    ImportRequest& request;
    int bits = 0;
    bool expandBits = false; // two colours that aren't black and white: a byte for each pixel
    bool invertBits = false; // black is the first colour
    std::vector<uint8_t> rows = {}, opacity = {}; // which wait until a row of tiles is full
    int32_t rowsDelivered = 0;
    bool losesDepth = false;
    Status failure = kNoError; // what a callback ended the reading with

    int32_t Fail(Status status) {
        failure = status;
        return status;
    }
};

Status DescribeSamples(const BITMAPINFOHEADER& header, const RGBQUAD* colors, LibraryReadContext& context) {
    AcquireRecord& acquire = context.acquire;
    const auto describe = [&](ImageMode mode, int16_t depth, int16_t planes) {
        acquire.imageMode = mode;
        acquire.depth = depth;
        acquire.planes = planes;
        acquire.loPlane = 0;
        acquire.hiPlane = int16_t(planes - 1);
        acquire.colBytes = planes;
        acquire.planeBytes = 1;
    };
    switch (header.biBitCount) {
    case 1:
        context.expandBits = !AreBlackAndWhite(colors);
        context.invertBits = !context.expandBits && colors[0].rgbRed == 0;
        if (!context.expandBits) {
            describe(kBitmapMode, 1, 1);
            return kNoError;
        }
        [[fallthrough]];
    case 2:
    case 4:
    case 8: {
        const int most = 1 << header.biBitCount;
        const int count = header.biClrUsed ? int(std::min<DWORD>(header.biClrUsed, DWORD(most))) : most;
        describe(TakeColors(colors, count, acquire) ? kGrayMode : kIndexedMode, 8, 1);
        return kNoError;
    }
    case 24:
        describe(header.biCompression == kImagingLab ? kLabMode : kRgbMode, 8, 3);
        std::swap(acquire.planeMap[0], acquire.planeMap[2]); // the rows begin with blue
        acquire.colBytes = 1;                                // and are split into planes first
        acquire.planeBytes = acquire.width;
        return kNoError;
    case 32:
        describe(kCmykMode, 8, 4);
        return kNoError;
    default:
        return kErrUnsupportedBitDepth;
    }
}

int32_t ReceiveImageHeader(void* data, const BITMAPINFOHEADER* header, const uint8_t* colorTable) {
    LibraryReadContext& context = *static_cast<LibraryReadContext*>(data);
    AcquireRecord& acquire = context.acquire;
    if (header->biWidth < 1 || header->biWidth > kMostImageSide || header->biHeight < 1 ||
        header->biHeight > kMostImageSide)
        return context.Fail(kUnsupportedImage);
    acquire.width = header->biWidth;
    acquire.height = header->biHeight;
    context.bits = header->biBitCount;
    context.losesDepth = header->biClrImportant > 8;
    const auto* colors = reinterpret_cast<const RGBQUAD*>(colorTable);
    if (const Status status = DescribeSamples(*header, colors, context)) return context.Fail(status);
    acquire.rowBytes =
        acquire.imageMode == kBitmapMode ? (acquire.width + 7) / 8 : acquire.width * acquire.planes;
    context.rows.resize(size_t(acquire.rowBytes) * kTileSide);
    return context.Fail(ChooseResolution(header->biXPelsPerMeter, header->biYPelsPerMeter, acquire.imageHRes,
                                         acquire.imageVRes));
}

bool ShowProgress(LibraryReadContext& context) {
    const ImportRequest& request = context.request;
    const int32_t done = context.acquire.height * (request.currentImage - 1) + context.rowsDelivered++;
    request.progress->UpdateProgress(done, context.acquire.height * request.imageCount);
    return !(pollForCancel && request.progress->IsProgressCancelled());
}

// As the image takes it.
void KeepRow(const uint8_t* row, uint8_t* kept, const LibraryReadContext& context) {
    const AcquireRecord& acquire = context.acquire;
    if (context.bits == 24) return SplitTriples(row, size_t(acquire.width), kept);
    if (context.bits < 8 && acquire.imageMode != kBitmapMode)
        return ExpandBitsToBytes(row, context.bits, {kept, size_t(acquire.width)});
    const bool isInverted = context.invertBits || context.bits == 32; // here 255 is no ink
    std::transform(row, row + acquire.rowBytes, kept,
                   [mask = uint8_t(isInverted ? 255 : 0)](uint8_t byte) { return uint8_t(byte ^ mask); });
}

int32_t ReceiveImageRow(void* data, uint8_t* row, int32_t number, uint8_t* opacity) {
    LibraryReadContext& context = *static_cast<LibraryReadContext*>(data);
    AcquireRecord& acquire = context.acquire;
    if (!ShowProgress(context)) return context.Fail(kUserCanceled);
    const int32_t place = number % kTileSide, count = place + 1;
    KeepRow(row, &context.rows[size_t(place) * size_t(acquire.rowBytes)], context);
    if (opacity) {
        context.opacity.resize(size_t(acquire.width) * kTileSide);
        std::copy_n(opacity, acquire.width, &context.opacity[size_t(place) * size_t(acquire.width)]);
    }
    if (count < kTileSide && number < acquire.height - 1) return context.Fail(kNoError);
    acquire.theRect = {number - place, 0, number + 1, acquire.width};
    acquire.data = context.rows.data();
    Status status = StoreAcquiredRect(acquire, context.request);
    if (status == kNoError && opacity)
        status = StoreOpacityRows(context.request, context.opacity.data(), number - place, count);
    return context.Fail(status);
}

Status StartLibraryRead(AcquireRecord& record, ImportRequest& request) {
    LibraryReadContext context{record, request};
    const int32_t file = hostGlobals->hostServices->files->GetHostFileHandle(request.file);
    const Status status = ReadLibraryError(ReadImageWithCallbacks(
        file, 0, request.currentImage, 0, ReceiveImageRow, ReceiveImageHeader, &context));
    const int32_t format = ImportRow(request.formatIndex)->libraryFormat;
    if (format == kImagingGif || format == kImagingTarga)
        record.imageHRes = record.imageVRes = ViewResolution();
    if (format == kImagingGif) TakeGifPosition(request);
    if (context.failure || status != kNoError) return context.failure ? context.failure : status;
    if (context.losesDepth && request.currentImage == request.firstImage)
        host->ShowNotice(LoadResString(kDepthLostText), LoadResString(kOKText));
    return kNoError;
}

// The library reads one plane only, and such a file would show nonsense.
Status PrepareImport(const FileSpec* file) {
    StreamRef stream;
    Status status = host->OpenInputFile(file, &stream);
    if (status != kNoError) return status;
    host->SetInputByteOrder(stream, kBigEndian);
    int16_t words[9] = {};
    for (int i = 0; i < 8 && status == kNoError; ++i) status = host->ReadStreamShort(stream, &words[i]);
    if (status == kNoError && words[1] == 9) status = host->ReadStreamShort(stream, &words[8]);
    host->CloseInputFile(stream);
    if (status != kNoError) return status;
    if (words[0] != 1 || words[1] < 8 || words[1] > 9) return kFailed;
    if (words[8] <= 1) return kNoError;
    host->ReportError(kFailed, LoadResString(8012), LoadResString(8013));
    return kUserCanceled;
}
} // namespace

Status ImportFormatEntry(AcquireRecord& record, ImportRequest& request) {
    if (ImportRow(request.formatIndex)->libraryFormat == kImagingGemImg)
        if (const Status status = PrepareImport(request.fileSpec)) return status;
    return StartLibraryRead(record, request);
}
