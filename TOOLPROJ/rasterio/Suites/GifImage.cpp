#include "TOOLPROJ/rasterio/Suites/Suites.h"

#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Gif/Reader.h"
#include "TOOLPROJ/rasterio/Import/Placement.h"

#include <algorithm>

namespace {
const ImageDocSuite& Images() {
    return *hostGlobals->hostServices->imageDocs;
}

Status NewGifImage(Block<GifImage>* image, int16_t screenWidth, int16_t screenHeight, GifFrameKind kind) {
    *image = nullptr;
    OwnedBlock<GifFrame> frames;
    Status status = frames.Allocate(0);
    if (status == kNoError) status = host->NewBlock(image, sizeof(GifImage));
    if (status == kNoError) **image = {screenWidth, screenHeight, kind, 0, frames.Release()};
    return status;
}

Status InsertGifFrame(Block<GifImage> image, uint32_t position, const GifFrame* frame) {
    if (!image || frame->kind != image->frameKind) return kFailed;
    const GifFrame copy = *frame; // it may lie in the block that moves
    const uint32_t count = uint32_t(image->frameCount), index = std::min(position - 1, count);
    if (const Status status = host->ResizeBlock(&image->frames, int64_t(sizeof copy) * (count + 1)))
        return status;
    GifFrame* const frames = image->frames;
    std::copy_backward(frames + index, frames + count, frames + count + 1);
    frames[index] = copy;
    ++image->frameCount;
    return kNoError;
}

GifFrame* FindFrame(Block<GifImage> image, int32_t index) {
    return image && index >= 1 && index <= image->frameCount ? &image->frames[index - 1] : nullptr;
}

Status GetGifFrame(Block<GifImage> image, int32_t index, GifFrame* frame) {
    const GifFrame* found = FindFrame(image, index);
    if (!found || !frame) return kFailed;
    *frame = *found;
    return kNoError;
}

void DetachGifFrame(Block<GifImage> image, int32_t index) {
    if (GifFrame* frame = FindFrame(image, index)) frame->kind = kGifFrameNone;
}

void DisposePixels(const GifFrame& frame, bool disposesObjects) {
    if (frame.kind == kGifFrameImage && frame.image) Images().DisposeImageDoc(frame.image);
    if (frame.kind == kGifFrameRecording && frame.recording)
        host->DisposeBlock(host->CloseRecording(frame.recording));
    if (frame.kind == kGifFrameObject && disposesObjects && frame.object.value > 0)
        host->DisposeObject(frame.object);
}

Status DisposeGifImage(Block<GifImage> image, int32_t disposeObjects) {
    if (!image) return kNoError;
    for (int32_t i = 0; i < image->frameCount; ++i) DisposePixels(image->frames[i], disposeObjects);
    host->DisposeBlock(image->frames);
    host->DisposeBlock(image);
    return kNoError;
}

// The import has made the mask already.
void ApplyGifTransparency(const GifFrame& frame, int32_t options, ImportRequest& import) {
    if (!(options & kGifMakeMask)) DisposeMask(import);
    const Block<uint8_t> palette = import.imageDoc->palette;
    if (options & kGifWhitenTransparent && frame.controlFlags & kFrameHasTransparency && palette)
        for (int32_t plane = 0; plane < 3; ++plane) palette[plane * 256 + frame.transparentIndex] = 255;
}

Status MakeGifFrameRecording(ImageRef image, RecordingRef& recording) {
    recording = host->NewRecording();
    if (!recording) return kOutOfMemory;
    if (const Status status = host->StartRecording(recording)) return status;
    const FixedRect bounds{0, 0, image->height * kFixedOne, image->width * kFixedOne};
    host->DrawImageInRect(image, &bounds);
    return host->EndRecording(recording);
}

// What the frame holds after a failure goes with the GifImage.
Status LoadGifFrameImage(ImportRequest& import, int32_t options, GifFrame& frame) {
    if (const Status status = ReadImage(import))
        return status == kErrBadImageFormat ? kErrBadFileData : status;
    const OnExit free([&] {
        DisposeMask(import);
        if (import.imageDoc) Images().DisposeImageDoc(import.imageDoc);
    });
    ApplyGifTransparency(frame, options, import);
    switch (frame.kind) {
    case kGifFrameImage:
        frame.image = std::exchange(import.imageDoc, nullptr);
        return kNoError;
    case kGifFrameRecording:
        return MakeGifFrameRecording(import.imageDoc, frame.recording);
    case kGifFrameObject:
        return PlaceImageAsPaintObject(import, {}, frame.object);
    default:
        return kFailed;
    }
}

Status LoadGifFrameImages(FileSpec* file, const GifReadRequest& request, const GifStructure& structure,
                          Block<GifImage> image) {
    const int32_t count = int32_t(structure.frames.size());
    ImportRequest import{
        .kind = ImportKind::ForModule, .formatIndex = FindImportRowByFormat(kImagingGif), .fileSpec = file};
    import.firstImage = std::max(request.firstImage, 1);
    import.lastImage = request.firstImage == 0 ? count : std::clamp(request.lastImage, 0, count);
    import.imageCount = import.lastImage - import.firstImage + 1;
    for (import.currentImage = import.firstImage; import.currentImage <= import.lastImage;
         ++import.currentImage) {
        GifFrame frame = structure.frames[size_t(import.currentImage - 1)];
        frame.kind = request.frameKind;
        Status status = InsertGifFrame(image, 0, &frame);
        if (status == kNoError && frame.kind != kGifFrameNone)
            status = LoadGifFrameImage(import, request.options, *FindFrame(image, image->frameCount));
        if (status != kNoError) return status;
    }
    return kNoError;
}

Status ReadGifImage(FileSpec* file, const GifReadRequest* request, Block<GifImage>* image) {
    *image = nullptr;
    GifStructure structure;
    structure.checksCodes = request->frameKind != kGifFrameNone;
    Status status = ReadGifStructure(file, structure);
    if (status == kNoError)
        status = NewGifImage(image, structure.screenWidth, structure.screenHeight, request->frameKind);
    if (status == kNoError) status = LoadGifFrameImages(file, *request, structure, *image);
    if (status != kNoError) DisposeGifImage(std::exchange(*image, nullptr), true);
    return status;
}

Status ReadGifFileHeader(const FileSpec* file, int32_t* imageCount) {
    GifStructure structure;
    const Status status = ReadGifStructure(file, structure);
    if (status == kNoError) *imageCount = int32_t(structure.frames.size());
    return status;
}

template <auto field> auto GetField(Block<GifImage> image) {
    return (image ? *image : GifImage{}).*field;
}

constexpr GifImageSuite kSuite{
    .IsGifFile = IsGifFile,
    .ReadGifFileHeader = ReadGifFileHeader,
    .ReadGifImage = ReadGifImage,
    .GifSuiteUnused = [] { return -1; },
    .NewGifImage = NewGifImage,
    .InsertGifFrame = InsertGifFrame,
    .CountGifFrames = GetField<&GifImage::frameCount>,
    .GetGifFrame = GetGifFrame,
    .DetachGifFrame = DetachGifFrame,
    .DisposeGifImage = DisposeGifImage,
    .GetGifScreenWidth = GetField<&GifImage::screenWidth>,
    .GetGifScreenHeight = GetField<&GifImage::screenHeight>,
    .GetGifFrameKind = GetField<&GifImage::frameKind>,
};
} // namespace

Status AddGifImageSuite() {
    return host->AddSuite(kToolCodeRasterio, kGifImageSuite, 1, &kSuite, sizeof kSuite);
}

Status RestoreGifImageSuite() {
    return host->ReplaceSuite(kToolCodeRasterio, kGifImageSuite, 1, &kSuite, sizeof kSuite);
}
