// The sections that hold the drawing: the blocks of its groups, then its entities.
#include "Core/API/Layers.h"
#include "Core/API/Objects.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

namespace {
const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

// The view draws into the writer for as long as it lives.
class DrawingWalk {
public:
    DrawingWalk() {
        hostGlobals->currentView->objectProcs->BeginViewDrawing();
        catcher.emplace();
        dxfWriter.coloredPlaces.clear();
        dxfWriter.coloredLines.clear();
    }
    ~DrawingWalk() {
        catcher.reset();
        hostGlobals->currentView->objectProcs->EndViewDrawing();
    }
    DrawingWalk(const DrawingWalk&) = delete;

private:
    std::optional<DxfCatcher> catcher;
};

void WriteObjectsOf(LayerRef layer, void (*write)(ObjectRef)) {
    SetDxfLayerName(layer);
    const int32_t count = Pages().CountLayerObjects(layer);
    for (int32_t i = 1; i <= count && !HasFailed(); ++i) write(Pages().GetNthLayerObject(layer, i));
}
} // namespace

void WriteDxfSectionStart(const char* name) {
    PutText(0, "SECTION");
    PutText(2, name);
}
void WriteDxfSectionEnd() {
    PutText(0, "ENDSEC");
}

void WriteDxfBlocksSection() {
    const DrawingWalk walk;
    WriteDxfSectionStart("BLOCKS");
    const bool isSelection = dxfWriter.requestParams->scope == kExportSelection;
    const PageRef page = Pages().GetCurrentPage();
    for (int32_t i = 1; i <= Pages().CountPageLayers(page) && !HasFailed(); ++i) {
        const LayerRef layer = Pages().GetNthPageLayer(page, i);
        if (!exportLayerTest(layer)) continue;
        if (isSelection) {
            SetDxfLayerName(layer);
            WriteGroupBlock(kSelection);
            break;
        }
        WriteObjectsOf(layer, WriteBlockIfGroup);
    }
    WriteDxfSectionEnd();
}

void WriteDxfEntitiesSection() {
    const DrawingWalk walk;
    WriteDxfSectionStart("ENTITIES");
    if (dxfWriter.requestParams->scope == kExportSelection) {
        SetDxfLayerName(Pages().GetCurrentLayer());
        DrawDxfObject(kSelection);
    } else {
        for (const LayerRef layer : DxfExportLayers())
            if (exportLayerTest(layer)) WriteObjectsOf(layer, DrawDxfObject);
    }
    WriteDxfSectionEnd();
}
