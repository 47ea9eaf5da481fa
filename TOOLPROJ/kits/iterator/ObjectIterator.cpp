#include "TOOLPROJ/kits/iterator/ObjectIterator.h"

#include "Core/API/Drawing.h"
#include "Core/API/HostServices.h"
#include "Core/API/ZVTOOL.h"

#include <algorithm>

namespace {
constexpr int32_t kWalkOver = 0x0fffffff;

const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

// What touches an edge is inside.
bool IsOutside(Fixed first, Fixed second, Fixed low, Fixed high) {
    return std::max(first, second) < low || std::min(first, second) > high;
}
} // namespace

CPageIterator::CPageIterator(PageRef page, bool printableTest, bool skipGridAndGuideLayers)
    : page(page), layerCount(Pages().CountPageLayers(page)), printableTest(printableTest),
      skipGridAndGuideLayers(skipGridAndGuideLayers),
      clipToPage(hostGlobals->hostServices->documents->HasFacingPages() && Pages().IsFacingPage(page)) {
    Pages().GetPageFrame(page, &pageRect);
    CPageIterator::Reset();
}

bool CPageIterator::IsAdmitted(LayerRef layer) const {
    if (!Pages().IsLayerVisibleOnPage(page, layer)) return false;
    if (printableTest && !Pages().IsLayerPrintableOnPage(page, layer)) return false;
    if (skipGridAndGuideLayers && (Pages().IsGridLayer(layer) || Pages().IsGuideLayer(layer))) return false;
    return Pages().CountLayerObjects(layer) > 0;
}

bool CPageIterator::FindLayerFrom(int32_t first) {
    for (layerIndex = first; layerIndex <= layerCount; ++layerIndex) {
        currentLayer = Pages().GetNthPageLayer(page, layerIndex);
        if (!IsAdmitted(currentLayer)) continue;
        objectCount = Pages().CountLayerObjects(currentLayer);
        objectIndex = 0;
        return true;
    }
    layerIndex = layerCount + 1;
    objectCount = 0;
    objectIndex = kWalkOver;
    return false;
}

bool CPageIterator::IsClipped(ObjectRef object) const {
    if (!clipToPage || Pages().IsSharedLayer(currentLayer)) return false;
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    return IsOutside(bounds.top, bounds.bottom, pageRect.top, pageRect.bottom) ||
           IsOutside(bounds.left, bounds.right, pageRect.left, pageRect.right);
}

void CPageIterator::Reset() {
    FindLayerFrom(1);
    position = {};
}

int32_t CPageIterator::SetPosition(const IteratorPosition& next) {
    position = next;
    for (int32_t index = 1; index <= layerCount; ++index) {
        if (Pages().GetNthPageLayer(page, index) != next.layer) continue;
        currentLayer = next.layer;
        layerIndex = index;
        objectCount = Pages().CountLayerObjects(currentLayer);
        objectIndex = next.objectIndex;
        return 0;
    }
    return -1;
}

int32_t CPageIterator::Next(ObjectRef* object, IteratorPosition* place) {
    const uint32_t passedOver = kObjectHelper | (printableTest ? kObjectNotPrinted : 0);
    while (objectIndex < objectCount || FindLayerFrom(layerIndex + 1)) {
        const ObjectRef next = Pages().GetNthLayerObject(currentLayer, ++objectIndex);
        const ObjectHeader* const header = host->GetObjectHeader(next);
        if (!header || header->flags & passedOver) continue;
        position = {currentLayer, objectIndex, 0};
        if (IsClipped(next)) continue;
        *object = next;
        *place = position;
        return 1;
    }
    return 0;
}

void CPageIterator::EnterLayer() {
    if (activeLayer == currentLayer) return;
    LeaveLayer();
    hostGlobals->currentView->objectProcs->BeginLayerDrawing(page, currentLayer);
    activeLayer = currentLayer;
}

void CPageIterator::LeaveLayer() {
    if (activeLayer.value > 0) hostGlobals->currentView->objectProcs->EndLayerDrawing(page, activeLayer);
    activeLayer = kNoLayer;
}
