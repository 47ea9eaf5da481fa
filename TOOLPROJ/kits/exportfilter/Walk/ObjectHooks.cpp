// Layers, objects, runs of text and images on their way to the filter.
#include "TOOLPROJ/kits/exportfilter/Images/DrawPrimitive.h"
#include "TOOLPROJ/kits/exportfilter/Walk/WalkState.h"

#include <algorithm>

namespace {
LayerInfoRecord DescribeLayer(PageRef page, LayerRef layer) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    LayerInfoRecord record{};
    pages.GetLayerName(layer, record.title);
    record.isDimmed = pages.IsLayerDimmedOnPage(page, layer);
    record.isVisible = pages.IsLayerVisibleOnPage(page, layer);
    record.isEditable = !pages.IsLayerLocked(layer);
    record.isPrinted = pages.IsLayerPrintableOnPage(page, layer);
    record.isMaster = pages.IsSharedLayer(layer);
    record.isGrid = pages.IsGridLayer(layer);
    record.isGuide = pages.IsGuideLayer(layer);
    record.hasColor = pages.GetLayerColor(layer, &record.color);
    return record;
}

int32_t BeginLayerHook(PageRef page, LayerRef layer) {
    if (walk.port->writeStructure) {
        const LayerInfoRecord record = DescribeLayer(page, layer);
        walk.filter->LayerInfo(&record);
    }
    return walk.hookTable.Saved(BeginLayerHook)(page, layer);
}

int32_t EndLayerHook(PageRef page, LayerRef layer) {
    if (walk.port->writeStructure) walk.filter->LayerInfo(nullptr);
    return walk.hookTable.Saved(EndLayerHook)(page, layer);
}

ObjectInfoRecord AnnounceObject(ObjectRef object, bool isEnd) {
    const int16_t kind = host->GetObjectKind(object);
    const ObjectInfoRecord record{
        object, kind, kind == kObjKindTool ? OwnerCode(host->GetObjectInfo(object, kInfoOwner)) : 0};
    if (walk.port->writeStructure) walk.filter->ObjectInfo(record, isEnd);
    return record;
}

// The host's own pair runs for every object: the end puts back the state that the begin has kept.
int32_t BeginObjectHook(ObjectRef object, ObjectDrawState* state) {
    const bool isSkipped = HasUserCanceled() || walk.filter->DrawObject(AnnounceObject(object, false));
    const int32_t kind = walk.hookTable.Saved(BeginObjectHook)(object, state);
    return isSkipped ? 0 : kind;
}

int32_t EndObjectHook(int32_t kind, ObjectRef object, ObjectDrawState* state) {
    if (!walk.isCanceled) walk.filter->DrawObjectVariant(AnnounceObject(object, true));
    return walk.hookTable.Saved(EndObjectHook)(kind, object, state);
}

int32_t LineItemHook(int16_t length, const char* text, const TextRunLayout* run, const TextLineLayout* line,
                     int32_t asText) {
    walk.leading = host->ConvertFixedToDouble(line->height);
    if (asText && walk.filter->DrawLineItem({text, size_t(length)}, *run, *line)) return 0;
    return walk.hookTable.Saved(LineItemHook)(length, text, run, line, asText);
}

// Large things that are transparent take the longest by far, and come in many parts.
void ShowProgress(const DrawPrimitive& image) {
    const FixedRect page = GetPageBox(false);
    const double scale = walk.pageScale / kFixedOne,
                 pixels = double(page.bottom - page.top) * scale * (double(page.right - page.left) * scale);
    walk.pictured += double(image.width) * image.height;
    walk.filter->ShowDrawnPart(std::min(walk.pictured / std::max(pixels, 1.0), 1.0));
}

int32_t ImageHook(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left,
                  const uint8_t* colorTable, const PSPixelMap* mask, int16_t mode) {
    DrawPrimitive primitive;
    primitive.FillDrawPrimitive(*image, left, top, mode, colorTable, mask);
    if (primitive.width < 1 || primitive.height < 1) return 0;
    ShowProgress(primitive);
    return walk.filter->DrawImage(primitive) ? 0 : 1;
}

// An image with pixels of its own size; what is turned or transparent comes in those of the view.
int32_t FramedImageHook(const PSPixelMap* image, const FixedRect* frame, const uint8_t* colorTable,
                        const PSPixelMap* mask) {
    if (mask || hostGlobals->currentView->settings->hasMatrix)
        return walk.hookTable.Saved(FramedImageHook)(image, frame, colorTable, mask);
    const PixelRect place{host->DocumentToWindowY(frame->top), host->DocumentToWindowX(frame->left),
                          host->DocumentToWindowY(frame->bottom), host->DocumentToWindowX(frame->right)};
    DrawPrimitive primitive;
    primitive.FillDrawPrimitive(*image, place.left, place.top, 1, colorTable, nullptr);
    primitive.width = place.right - place.left;
    primitive.height = place.bottom - place.top;
    if (primitive.width < 1 || primitive.height < 1) return 0;
    return walk.filter->DrawImage(primitive) ? 0 : 1;
}
} // namespace

void InstallFramedImageHook(HookTable& table) {
    table.InstallHook(hostGlobals->currentView->drawProcs->DrawViewImageInRect, FramedImageHook);
}

void InstallObjectHooks(HookTable& table) {
    ObjectDrawProcs& objects = *hostGlobals->currentView->objectProcs;
    table.InstallHook(objects.BeginLayerDrawing, BeginLayerHook);
    table.InstallHook(objects.EndLayerDrawing, EndLayerHook);
    table.InstallHook(objects.BeginObjectDrawing, BeginObjectHook);
    table.InstallHook(objects.EndObjectDrawing, EndObjectHook);
    ViewDrawProcs& drawing = *hostGlobals->currentView->drawProcs;
    table.InstallHook(drawing.DrawTextRun, LineItemHook);
    table.InstallHook(drawing.DrawViewImage, ImageHook);
}
