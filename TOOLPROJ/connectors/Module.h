// What all of the module shares.
#pragma once

#include "Core/API/Connectors.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/drafting/Points.h"

namespace connectors {

using namespace drafting;

enum TrackingMode : int16_t {
    kIdle = 0,
    kPlacing = 50,    // linked objects follow a drag
    kCommitting = 51, // they are put where they stay
};

// From installation to removal.
struct ConnectorModuleState {
    TrackingMode trackingMode;
    HandlerRef moduleHandler;
    ListenerRef linkWatcher; // keeps the handler, and hears of links and documents that go
    ListenerRef relinkListener;
};
ConnectorModuleState& ModuleState();

enum TextId : int32_t {
    kTextManagerHelp = 1001,
    kTextAttachAction = 1002,
    kTextFirstStatus = 1003,
    kTextSmartLines = 1009,
    kTextRotatedDocument = 1010,
    kTextUndoReshape = 1011, // each with the text for redo behind it
    kTextUndoSettings = 1013,
    kTextManagerTitle = 1500,
    kTextFirstType = 1510,
    kTextLastType = 1514,
    kTextLength = 1520,
    kTextAngle = 1521,
    kTextDegrees = 1523,
    kTextSmartLine = 1524,
    kTextFirstToolName = 1530,
    kTextOK = 10004,
};

} // namespace connectors
