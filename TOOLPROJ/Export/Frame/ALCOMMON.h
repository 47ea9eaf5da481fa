// What all of the module uses: its checks, the host's tables, the wait cursor.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/Files.h"
#include "Core/API/Layers.h"
#include "Core/API/ZVTOOL.h"

#include <string>

constexpr OwnerCode kToolCodeExport = FourCC("MYEX");

// Reports a broken assumption under the name of a part of the module; the work goes on.
struct Checker {
    const char* source;

    bool operator()(bool holds, const char* text, int32_t line = __builtin_LINE()) const {
        if (!holds) host->ReportAssertion(text, (std::string("Toolproj\\Export\\") + source).c_str(), line);
        return holds;
    }
};

inline ViewSettings& gCurrentPort() {
    return *hostGlobals->currentView->settings;
}
inline ViewDrawProcs& gCurrentProcs() {
    return *hostGlobals->currentView->drawProcs;
}
inline ObjectDrawProcs& gUtilProcs() {
    return *hostGlobals->currentView->objectProcs;
}
inline const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}
inline const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}
inline const DocumentSuite& Documents() {
    return *hostGlobals->hostServices->documents;
}

constexpr double ToPoints(Fixed value) {
    return double(value) / kFixedOne;
}

struct WaitCursor {
    WaitCursor() { host->BeginWaitCursor(); }
    WaitCursor(const WaitCursor&) = delete;
    ~WaitCursor() { host->EndWaitCursor(); }
};
