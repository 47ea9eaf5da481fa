#include "TOOLPROJ/rasterio/Export/Collect.h"

#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

namespace {
struct Found {
    int32_t count = 0;
    ObjectRef only = kNoObject; // when there is one
};

void AddLayer(LayerRef layer, Found& found) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const int32_t count = pages.CountLayerObjects(layer);
    found.count += count;
    if (count == 1) found.only = pages.GetNthLayerObject(layer, 1);
}

Found FindObjects(int32_t scope, const int32_t* layers) {
    Found found;
    if (scope == kExportSelection) {
        found.count = host->CountMembers(kSelection);
        found.only = host->GetMember(kSelection, 0);
        return found;
    }
    if (scope == kExportLayers) {
        for (int32_t i = 1; layers && i <= layers[0]; ++i) AddLayer({layers[i]}, found);
        return found;
    }
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const PageRef page = pages.GetCurrentPage();
    for (int32_t i = 1; i <= pages.CountPageLayers(page); ++i) {
        const LayerRef layer = pages.GetNthPageLayer(page, i);
        if (pages.IsLayerVisibleOnPage(page, layer) && !pages.IsGridLayer(layer) &&
            !pages.IsGuideLayer(layer))
            AddLayer(layer, found);
    }
    return found;
}

int16_t RenderScopeOf(int32_t scope) {
    return scope == kExportSelection ? kRenderSelection
           : scope == kExportLayers  ? kRenderLayers
                                     : kRenderPage;
}

// The richest mode that the format takes.
ImageMode TargetMode(int32_t modes) {
    for (const ImageMode mode : {kRgbMode, kIndexedMode, kGrayMode})
        if (modes >> mode & 1) return mode;
    return kBitmapMode;
}

RenderRequest RequestFor(int32_t scope, const int32_t* layers, const ExportFormatRow& format) {
    RenderRequest request{};
    request.scope = RenderScopeOf(scope);
    request.layers = AnyBlock::At(layers);
    request.renderFlag = int32_t(format.options & kFormatRenderFlag);
    request.acceptedModes = int16_t(format.modes);
    request.targetMode = TargetMode(format.modes);
    return request;
}
} // namespace

Status RefuseNothingToExport() {
    host->ShowAlertWithHelp(LoadResString(10011), LoadResString(5010), "", "", 474);
    return kUserCanceled;
}

CollectedImage::~CollectedImage() {
    if (isOwned) hostGlobals->hostServices->imageDocs->DisposeImageDoc(image);
}

Status CollectedImage::CollectExportImage(int32_t scope, const int32_t* layers,
                                          const ExportFormatRow& format) {
    const Found found = FindObjects(scope, layers);
    if (found.count == 0) return RefuseNothingToExport();
    const RenderRequest request = RequestFor(scope, layers, format);
    if (found.count == 1 && TakePicture(found.only, request)) return kNoError;
    return Render(request);
}

// A picture that is alone keeps its pixels, also where the format wants another mode.
bool CollectedImage::TakePicture(ObjectRef object, const RenderRequest& request) {
    const AcquiredSuite<PaintObjectSuite> objects("KTR ZV Paint Object Suite");
    if (!objects || !objects->ShowsOwnPixels(object, &request)) return false;
    image = objects->GetPaintObjectImage(object);
    const AcquiredSuite<ObjectTransparencySuite> transparency("KTR ZV Object Transparency Suite");
    if (transparency) mask = transparency->GetObjectTransparencyMask(object);
    return true;
}

Status CollectedImage::Render(const RenderRequest& request) {
    const RenderOptions options{1, 1, 1, 0};
    int32_t resolution;
    const int32_t batch = host->BeginRenderBatch();
    const Status status = host->RenderToImageDoc(&request, &image, 1, &options, &resolution);
    if (batch) host->EndRenderBatch(batch);
    isOwned = status == kNoError;
    return status;
}
