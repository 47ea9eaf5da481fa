// What the whole module shares: its data block and the host's suites.
#pragma once

#include "Core/API/Brushes.h"
#include "Core/API/Channels.h"
#include "Core/API/Drawing.h"
#include "Core/API/PaintObjects.h"
#include "Core/API/PaintSession.h"
#include "Core/API/PixelOps.h"
#include "Core/API/ToolRequests.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <new>

constexpr OwnerCode kPaintModuleCode = FourCC("pain");
constexpr Status kNotAvailable = -1;

struct PaintModuleData {
    // Only stored with the brushes, and restored.
    int16_t paletteWasVisible;
    int32_t reserved1, reserved2;

    int32_t brushCount;
    ListenerRef targetTool; // the eyedropper that some clicks and keys are forwarded to, if there is one
    Block<ListenerRef> toolList;
    int32_t toolCount;
    PrefResourceRef settingsEntry;

    // The Brushes palette, 0 while it is closed, and what the chosen tool has put into it.
    HWND palette;
    int16_t currentBrush; // from 1, 0 for none
    MenuRef popupMenu;
    int16_t popupValue; // the item; -1 when the tool's own doesn't suit the image
    char sliderName[64];
    int16_t sliderValue; // 1 to 100, 0 for no slider

    PaintCursor paintCursorKind;
    int16_t cursorOverride; // 0, or the kind that stands in for a brush outline that can't be shown

    BrushRef brushes[];
};

// The block moves when the list of brushes changes its length.
inline PaintModuleData& ModuleData() {
    return *static_cast<PaintModuleData*>(host->GetToolData(toolIndex));
}

struct AcquiredSession : AcquiredSuite<PaintSessionSuite> {
    AcquiredSession() : AcquiredSuite("KTR ZV PESession Suite") {}
};
struct AcquiredUtils : AcquiredSuite<PaintUtilsSuite> {
    AcquiredUtils() : AcquiredSuite("ZV Paint Utils Suite") {}
};
struct AcquiredBrushes : AcquiredSuite<BrushSuite> {
    AcquiredBrushes() : AcquiredSuite("ZV Brush Suite") {}
};

// The description of the document that is being painted; null outside paint mode.
inline ImageDocInfo* EditedImageInfo() {
    const DocumentRef document = host->GetPaintEditDocument();
    return document ? host->GetImageDocInfo(document) : nullptr;
}

inline bool HasPixelSelection() {
    const AcquiredSession session;
    const DocumentRef document = host->GetPaintEditDocument();
    return session && document && session->HasSelection(document);
}

// Runs work that takes memory of its own, and turns the want of it into a status.
template <class Work> Status WithMemory(Work work) {
    try {
        return work();
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}
