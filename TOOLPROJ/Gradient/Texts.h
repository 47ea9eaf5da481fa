// The numbers of the module's texts.
#pragma once

#include "Core/API/ZVTOOL.h"

enum TextId : int32_t {
    kTextGradient = 2,
    kTextFirstKind = 10,
    kTextLastKind = 14,
    kTextGradientFills = 19001,
    kTextUntitled = 19003,
    kTextVectorToolHelp = 19005,
    kTextVectorTool = 19101,
    kTextTransparencyTools = 19102,
    kTextDirectionalTool = 19103,
    kTextRadialTool = 19104,
    kTextRectangularTool = 19105,
    kTextEllipticalTool = 19106,
    kTextSpiralTool = 19107,
    kTextUndoTransparency = 19201,
    kTextRedoTransparency = 19202,
    kTextUndoGradient = 19203,
    kTextRedoGradient = 19204,
    kTextGeneratingGradient = 19205,
    kTextGeneratingTransparency = 19206,
    kTextUndoEnterSession = 19207,
    kTextRedoEnterSession = 19208,
    kTextToolDoesNotApply = 19210,

    // The host's.
    kTextOK = 10004,
    kTextCannotChange = 10040,
};

inline void ShowFailure(TextId text) {
    host->ShowAlert(LoadResString(text), LoadResString(kTextOK), "", "");
}
