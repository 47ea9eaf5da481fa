#include "TOOLPROJ/rasterio/Import/Placement.h"

#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/GifMoments.h"
#include "TOOLPROJ/rasterio/Import/ImageRange.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {
constexpr int32_t kDamagedPicturesText = 239, kOKText = 5010;

const ImageDocSuite& Images() {
    return *hostGlobals->hostServices->imageDocs;
}

// Files tell whole dots a metre, and a picture of 72 dots an inch is to fill a page of as many points as it
// has pixels.
double MeantResolution(Fixed resolution) {
    constexpr double kMetersInInch = 0.0254;
    const double dots = double(resolution) / kFixedOne, perMeter = dots * 2834 / 72;
    const double whole = std::round(perMeter * kMetersInInch);
    return std::abs(whole / kMetersInInch - perMeter) < 1 ? whole : dots;
}

// In points: by the resolution, or a point for each pixel without one. An image too large for the document's
// coordinates is made smaller.
FixedRect PlacedBounds(const ImportRequest& request) {
    constexpr double kFarthest = 32767;
    const ImageDoc& image = *request.imageDoc;
    const auto points = [](int32_t pixels, Fixed resolution) {
        return resolution ? pixels * 72 / MeantResolution(resolution) : pixels;
    };
    const double width = points(image.width, image.hResolution);
    const double height = points(image.height, image.vResolution);
    const double scale = std::min({1.0, (kFarthest - double(request.left) / kFixedOne) / width,
                                   (kFarthest - double(request.top) / kFixedOne) / height});
    return {request.top, request.left, request.top + Fixed(height * scale * kFixedOne),
            request.left + Fixed(width * scale * kFixedOne)};
}

Status MakeProxy(const PaintProxySuite& proxies, ImportRequest& request, const PlaceRequest& choice,
                 PaintProxyRef& proxy) {
    Status status = proxies.NewPaintProxy(&proxy);
    if (status != kNoError) return status;
    const ImageDoc& image = *request.imageDoc;
    const PaintProxyInfo info{
        request.fileSpec, choice.fileNumber,  choice.fileCount,  image.height,    image.width,
        image.depth,      image.channelCount, image.vResolution, choice.fileKind, true};
    proxies.SetPaintProxyInfo(proxy, &info);
    ImageRef smaller;
    status = proxies.MakePaintProxyImage(proxy, request.imageDoc, &smaller);
    if (status != kNoError) return status;
    Images().DisposeImageDoc(request.imageDoc);
    request.imageDoc = smaller;
    return kNoError;
}

Status AttachTransparencyMask(ImportRequest& request, ObjectRef object) {
    const AcquiredSuite<ObjectTransparencySuite> transparency("KTR ZV Object Transparency Suite");
    if (!transparency) return transparency.status;
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const int32_t height = channels.GetChannelHeight(request.maskChannel);
    const int32_t width = channels.GetChannelWidth(request.maskChannel);
    ImageRef mask;
    Status status = Images().NewImageDoc(kGrayMode, height, width, false, &mask);
    if (status != kNoError) return status;
    Images().SetImageDocHResolution(mask, request.imageDoc->hResolution);
    Images().SetImageDocVResolution(mask, request.imageDoc->vResolution);
    std::swap(mask->channels[0].channel, request.maskChannel);
    status = transparency->SetObjectTransparencyMask(object, mask);
    if (status != kNoError) Images().DisposeImageDoc(mask);
    return status;
}

Status Place(ImportRequest& request, const PlaceRequest& choice, ObjectRef& object) {
    const AcquiredSuite<PaintObjectSuite> objects("KTR ZV Paint Object Suite");
    if (!objects) return objects.status;
    const AcquiredSuite<PaintProxySuite> proxies("KTR ZV Paint Proxy Suite");
    if (!proxies) return proxies.status;

    const FixedRect bounds = PlacedBounds(request);
    PaintProxyRef proxy;
    if (choice.makes)
        if (const Status status = MakeProxy(*proxies, request, choice, proxy)) return status;
    Status status = objects->NewPaintObjectWithImage(&bounds, request.imageDoc, &object);
    if (status == kNoError && proxy) status = proxies->AttachPaintProxy(proxy, object, choice.fileKind);
    if (status == kNoError && request.maskChannel) status = AttachTransparencyMask(request, object);
    return status;
}
} // namespace

Status PlaceImageAsPaintObject(ImportRequest& request, const PlaceRequest& proxy, ObjectRef& object) {
    object = kNoObject;
    const Status status = Place(request, proxy, object);
    if (status != kNoError && object == kNoObject) Images().DisposeImageDoc(request.imageDoc);
    request.imageDoc = nullptr;
    DisposeMask(request);
    return status;
}

// Acquired pictures make a stack; those of a file that is opened or placed have a page each.
static Status BeginNextPage() {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const PageRef page = pages.InsertPage(pages.CountPages());
    return page ? pages.SetCurrentPage(page) : Status(kOutOfMemory);
}

static void DisposeRead(ImportRequest& request) {
    Images().DisposeImageDoc(request.imageDoc);
    request.imageDoc = nullptr;
    DisposeMask(request);
}

// Of one picture, which takes no other along.
static bool IsDamage(Status status) {
    return status == kDamagedFile || status == kErrBadImageFormat || status == kFileCutOff ||
           status == kNoSuchImage || status == kUnsupportedImage || status == kErrUnsupportedBitDepth ||
           status == kErrUnsupportedCompression || status == kErrIconKind;
}

Status PlaceFile(ImportRequest& request, const PlaceRequest& proxy, std::vector<ObjectRef>& placed) {
    if (const Status status = GetImageRange(request)) return status;
    const int32_t first = request.firstImage;
    const bool areSeveral = request.lastImage > first;
    const bool havePages = request.kind != ImportKind::Acquire && areSeveral;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const PageRef front = pages.GetCurrentPage();
    std::optional<GifMoments> moments;
    if (havePages && ImportRow(request.formatIndex)->libraryFormat == kImagingGif) {
        moments.emplace();
        request.firstImage = 1; // what is seen began there
    }
    Status damage = kNoError;
    const size_t placedBefore = placed.size(); // of other files
    for (request.currentImage = request.firstImage; request.currentImage <= request.lastImage;
         ++request.currentImage) {
        Status status = havePages && request.currentImage > first ? BeginNextPage() : Status(kNoError);
        if (status != kNoError) return status;
        status = ReadImage(request);
        if (areSeveral && IsDamage(status)) {
            damage = status;
            continue;
        }
        if (status == kNoError && moments) status = moments->Complete(request);
        ObjectRef object = kNoObject;
        if (status != kNoError || request.currentImage < first)
            DisposeRead(request);
        else
            status = PlaceImageAsPaintObject(request, proxy, object);
        if (status != kNoError) return status;
        if (object != kNoObject) placed.push_back(object);
    }
    if (placed.size() == placedBefore) return damage;
    if (damage != kNoError) host->ShowNotice(LoadResString(kDamagedPicturesText), LoadResString(kOKText));
    return havePages ? pages.SetCurrentPage(front) : Status(kNoError);
}
