#include "TOOLPROJ/rasterio/Import/GifMoments.h"

#include "TOOLPROJ/rasterio/Gif/Rows.h"

#include <algorithm>

namespace {
constexpr int16_t kOpacity = 3; // the channel behind red, green and blue

const ImageDocSuite& Images() {
    return *hostGlobals->hostServices->imageDocs;
}
const ChannelSuite& Channels() {
    return *hostGlobals->hostServices->channels;
}

// Some files have frames that reach beyond the picture that they name.
PixelRect ScreenOf(const ImportRequest& request) {
    PixelRect screen{0, 0, request.screenHeight, request.screenWidth};
    for (const GifFrame& frame : request.frames) {
        if (uint16_t(frame.top) > screen.bottom || uint16_t(frame.left) > screen.right)
            continue; // never seen
        screen.bottom = std::max(screen.bottom, uint16_t(frame.top) + uint16_t(frame.height));
        screen.right = std::max(screen.right, uint16_t(frame.left) + uint16_t(frame.width));
    }
    return {0, 0, std::min(screen.bottom, kMostImageSide), std::min(screen.right, kMostImageSide)};
}

PixelRect PlaceOf(const ImportRequest& request) {
    const int32_t top = request.top / kFixedOne, left = request.left / kFixedOne;
    return {top, left, top + request.imageDoc->height, left + request.imageDoc->width};
}

// The channel is the caller's then; there is none when all of the image is opaque.
Status TakeOpacity(ImageDoc& image, ChannelRef& opacity) {
    opacity = std::exchange(image.channels[kOpacity].channel, {});
    image.channelCount = kOpacity;
    std::vector<uint8_t> row(size_t(image.width));
    for (int32_t y = 0; y < image.height; ++y) {
        const PixelRect rect{y, 0, y + 1, image.width};
        if (const Status status = Channels().ReadChannelRect(opacity, &rect, row.data(), image.width, 1))
            return status;
        if (std::ranges::any_of(row, [](uint8_t value) { return value != 255; })) return kNoError;
    }
    Channels().DisposeChannel(std::exchange(opacity, {}));
    return kNoError;
}
} // namespace

Status GifMoments::Begin(const ImportRequest& request) {
    const PixelRect screen = ScreenOf(request);
    if (const Status status =
            Images().NewImageDoc(kRgbMode, screen.bottom, screen.right, false, seen.Place()))
        return status;
    seen->hResolution = request.imageDoc->hResolution;
    seen->vResolution = request.imageDoc->vResolution;
    seen->displayResolution = request.imageDoc->displayResolution;
    const Status status =
        Channels().NewChannel(screen.bottom, screen.right, 8, &seen->channels[kOpacity].channel);
    if (status == kNoError) seen->channelCount = kOpacity + 1;
    return status;
}

Status GifMoments::RemoveFrameBefore() {
    if (flags & kFrameRestoresPrevious) seen = std::move(former);
    if (!(flags & kFrameRestoresBackground)) return kNoError;
    return Channels().FillChannelRect(seen->channels[kOpacity].channel, &latest, 0);
}

Status GifMoments::Draw(const ImportRequest& request, const PixelRect& place) {
    const ImageRef frame = request.imageDoc;
    std::vector<Rgb> row(size_t(frame->width)), below(row.size());
    std::vector<uint8_t> opacity(row.size(), 255), opacityBelow(row.size());
    const auto transfer = [&](auto operation, int32_t y, std::vector<Rgb>& colors,
                              std::vector<uint8_t>& mask) {
        const PixelRect rect{place.top + y, place.left, place.top + y + 1, place.right};
        Status status = operation(seen->channels[kOpacity].channel, &rect, mask.data(), frame->width, 1);
        for (int16_t i = 0; i < kOpacity && status == kNoError; ++i)
            status = operation(seen->channels[i].channel, &rect, &colors[0][size_t(i)], 3 * frame->width, 3);
        return status;
    };
    for (int32_t y = 0; y < frame->height; ++y) {
        Status status = RenderImagePlanes(frame, y, row);
        if (request.maskChannel && status == kNoError) {
            const PixelRect rect{y, 0, y + 1, frame->width};
            status = Channels().ReadChannelRect(request.maskChannel, &rect, opacity.data(), frame->width, 1);
            if (status == kNoError) status = transfer(Channels().ReadChannelRect, y, below, opacityBelow);
            for (size_t x = 0; x < row.size(); ++x)
                if (opacity[x] == 0) row[x] = below[x], opacity[x] = opacityBelow[x];
        }
        if (status == kNoError) status = transfer(Channels().WriteChannelRect, y, row, opacity);
        if (status != kNoError) return status;
    }
    return kNoError;
}

Status GifMoments::Complete(ImportRequest& request) {
    const PixelRect place = PlaceOf(request);
    const size_t index = size_t(request.currentImage - 1);
    const bool isFirst = !seen;
    Status status = isFirst ? Begin(request) : RemoveFrameBefore();
    if (status != kNoError) return status;
    flags = index < request.frames.size() ? request.frames[index].controlFlags : uint8_t(0);
    latest = place;
    if (flags & kFrameRestoresPrevious) {
        OwnedImage copy;
        status = Images().DuplicateImageDoc(seen.Get(), copy.Place());
        former = std::move(copy);
    }
    if (status == kNoError) status = Draw(request, place);
    if (status != kNoError) return status;

    const bool isWhole =
        place.top == 0 && place.left == 0 && place.bottom >= seen->height && place.right >= seen->width;
    if (isWhole && (isFirst || !request.maskChannel)) return kNoError; // with the colours of its palette
    OwnedImage whole;
    status = Images().DuplicateImageDoc(seen.Get(), whole.Place());
    if (status != kNoError) return status;
    Images().DisposeImageDoc(request.imageDoc);
    DisposeMask(request);
    request.imageDoc = whole.Release();
    request.left = request.top = 0;
    return TakeOpacity(*request.imageDoc, request.maskChannel);
}
