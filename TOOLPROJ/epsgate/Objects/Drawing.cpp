#include "TOOLPROJ/epsgate/Objects/Drawing.h"

#include "TOOLPROJ/epsgate/Reading/Previews.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {
constexpr int32_t kPrinting = 1, kPrintingImages = 2, kCollectingFonts = 5; // GetOutputMode
constexpr int32_t kPostScriptLanguage = 5, kPreviewAndPostScript = 2;
constexpr int32_t kRectangleMode = 4, kFramedRectangle = 2, kFilledRectangle = 9; // drawMode and drawSubMode

const ViewDrawProcs& Procs() {
    return *hostGlobals->currentView->drawProcs;
}

bool IsPostScriptOutput() {
    return host->GetOutputMode() == kPrinting && Procs().ViewPrinterLanguage() == kPostScriptLanguage;
}

// Only the pen is reset: the box turns with its object.
void DrawPlaceholder(const EpsfRecord& record, const FixedRect& rect, bool reset) {
    if (reset && !hostGlobals->quickDrawing) Procs().ResetViewPen();
    Procs().DrawViewRect(kDrawFrame, &rect);
    if (record.GetEpsfPreview()) return;
    Procs().DrawViewLine({rect.top, rect.left}, {rect.bottom, rect.right});
    Procs().DrawViewLine({rect.bottom, rect.left}, {rect.top, rect.right});
}

// Their components have five bits, in the upper part of a byte, so the brightest one isn't white yet.
std::vector<uint8_t> ToFullBytes(const PSPixelMap& map) {
    std::vector<uint8_t> pixels(map.baseAddr, map.baseAddr + ptrdiff_t(map.rowBytes) * map.bounds.bottom);
    for (uint8_t& component : pixels) component |= component >> 5;
    return pixels;
}

// False when there is none.
bool DrawPreview(const EpsfRecord& record, const FixedRect& rect) {
    const auto preview = record.GetEpsfPreview();
    if (!preview) return false;
    PSPixelMap shown = preview->pixels;
    PlanarPalette colors = StandardPalette();
    std::optional<ReplacedValue<uint8_t>> lastPixel;
    if (preview->palette) {
        std::copy_n(preview->palette, colors.size(), colors.begin());
        // What is stored there is the palette's first colour.
        if (shown.imageMode == kIndexedMode && (shown.bounds.bottom > 1 || shown.bounds.right > 1))
            lastPixel.emplace(*preview->palette, preview->palette[-1]);
    }
    std::vector<uint8_t> pixels;
    if (shown.imageMode == kRgbMode) {
        pixels = ToFullBytes(shown);
        shown.baseAddr = pixels.data();
    }
    const uint8_t* const palette = colors.data();
    OwnedBlock<uint8_t> plates;
    const int32_t columns = shown.bounds.right, plane = shown.bounds.bottom * columns;
    if (preview->palette && host->GetOutputMode() == kPrintingImages &&
        hostGlobals->currentView->settings->outputFlags & kPrintsSeparations &&
        plates.Allocate(int64_t(plane) * 4) == kNoError) {
        const PSPixelMap whole = shown;
        shown = {1, shown.bounds, kCmykMode, columns, 1, plane, plates};
        host->ConvertPixelMap(&whole, &shown, palette);
    }
    Procs().DrawViewImageInRect(&shown, &rect, shown.imageMode == kIndexedMode ? palette : nullptr, nullptr);
    return true;
}

void MarkDocumentFonts(const EpsfRecord& record) {
    for (const KnownFont& font : record.KnownFonts()) host->RegisterDocumentFont(0, font.number, font.style);
}

void DrawEpsfObject(const EpsfRecord& record, const FixedRect& rect) {
    if (!DrawPreview(record, rect)) DrawPlaceholder(record, rect, true);
}

void DrawHostRectangle(int32_t subMode, const FixedRect& rect) {
    if (subMode == kFramedRectangle) {
        Procs().SetDrawFill(hostGlobals->blackFill);
        Procs().DrawViewRect(kDrawFrame, &rect);
    } else if (subMode == kFilledRectangle) {
        Procs().ResetViewDrawing();
        Procs().DrawViewRect(kDrawFill, &rect);
    }
}
} // namespace

void DrawFramePass(const DrawObjectParams& request) {
    const bool isOutline = hostGlobals->currentView->outlineView;
    if (!hostGlobals->draftDrawing && !isOutline && !hostGlobals->quickDrawing) return;
    if (const ObjectLock<> lock(request.object); lock)
        DrawPlaceholder(GetEpsfRecord(request.object), request.bounds, !isOutline);
}

void DrawFillPass(const DrawObjectParams& request) {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    const FixedRect& rect = request.bounds;
    if (settings.drawMode == kRectangleMode) return DrawHostRectangle(settings.drawSubMode, rect);
    const ObjectLock<> lock(request.object);
    if (!lock) return;
    const EpsfRecord record = GetEpsfRecord(request.object);
    if (IsPostScriptOutput()) {
        WriteEpsfPostScript(record, rect);
    } else if (Procs().ViewOutputKind() == kPreviewAndPostScript) {
        DrawPreview(record, rect);
        WriteEpsfPostScript(record, rect);
    } else if (host->GetOutputMode() == kCollectingFonts) {
        MarkDocumentFonts(record);
    } else if (hostGlobals->draftDrawing) {
        Procs().DrawViewRect(kDrawFill, &rect);
    } else {
        DrawEpsfObject(record, rect);
    }
}

void DrawFromStream(const ObjectDataParams& request) {
    void* const data = host->LockObjectStreamRange(request.stream, 0, uint32_t(request.size), 1);
    if (!data) return;
    const OnExit unlock([&] { host->UnlockObjectStreamRange(request.stream, data); });
    const EpsfRecord record(data, request.size);
    if (!record.IsOurs()) return;
    if (host->GetOutputMode() == kCollectingFonts) return MarkDocumentFonts(record);
    if (IsPostScriptOutput() || Procs().ViewOutputKind() == kPreviewAndPostScript)
        WriteEpsfPostScript(record, request.area);
    if (!IsPostScriptOutput() && !DrawPreview(record, request.area))
        Procs().DrawViewRect(kDrawFrame, &request.area);
}
