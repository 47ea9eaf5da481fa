// The module's two ways beyond itself: suites, and calls of other modules.
#pragma once

#include "Core/API/Channels.h"
#include "Core/API/GradientSuite.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "Core/API/ZVTOOL.h"

// Acquired at the first call and kept for the module's life. One that can't be had is null, and is asked for
// again at the next call.
class CSuite {
public:
    static constexpr int32_t kAll = -1;

    // The flags have a bit for each suite, in the order below. False when the host has no suites.
    bool AcquireSuiteSet(int32_t flags);
    void ReleaseSuiteSet(int32_t flags);

    const ObjectSuite* objectSuite = nullptr;
    const PaintObjectSuite* paintObjectSuite = nullptr;
    const ChannelSuite* channelSuite = nullptr;
    const ImageDocSuite* imageDocSuite = nullptr;
    const ObjectAttributeSuite* objectAttributeSuite = nullptr;
    const GroupSuite* groupSuite = nullptr;
    const GradientSuite* gradientSuite = nullptr;
    const PageSuite* pageSuite = nullptr;
    const DocumentSuite* documentSuite = nullptr;
    const StatusSuite* statusSuite = nullptr;
    const UndoSuite* undoSuite = nullptr;
    const SelectionSuite* selectionSuite = nullptr;
    const ViewDrawSuite* viewDrawSuite = nullptr;
    const FileSystemSuite* fileSystemSuite = nullptr;
    const PaintProxySuite* paintProxySuite = nullptr;
    const ObjectTransparencySuite* objectTransparencySuite = nullptr;
    const GuideSuite* guideSuite = nullptr;

private:
    template <class Visit> void ForEachSuite(int32_t flags, Visit visit);

    const BasicSuite* basicSuite = nullptr;
};
extern CSuite suites;

constexpr OwnerCode kToolCodeImport = FourCC("ioft");
constexpr OwnerCode kToolCodeRasterio = FourCC("gear");
constexpr OwnerCode kToolCodeChecker = FourCC("chck");
constexpr OwnerCode kToolCodeTextFlow = FourCC("TexU");
constexpr OwnerCode kToolCodeTextOnPath = FourCC("ZvTe");

// All answer -1 when the other module isn't loaded.
struct CToolGate {
    static int32_t FindToolByCode(OwnerCode code) { return host->FindToolIndex(code); }
    static bool IsLoaded(OwnerCode code) { return FindToolByCode(code) != -1; }

    static int32_t CallToolByCodeAux(OwnerCode code, void* auxData, uint32_t message, void* params);
    static int32_t CallToolByCode(OwnerCode code, uint32_t message, void* params) {
        return CallToolByCodeAux(code, nullptr, message, params);
    }
};
