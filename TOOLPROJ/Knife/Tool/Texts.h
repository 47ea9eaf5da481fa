// The numbers of the module's strings.
#pragma once

#include <cstdint>

namespace knife {

enum TextId : int32_t {
    kNoText = 0,
    kTextOK = 10004, // the host's
    kTextHelp = 17501,
    kTextAction = 17502,
    kTextOptionsTitle = 17503,
    kTextUndo = 17509,
    kTextRedo = 17510,
    kTextStatus = 17511,
    kTextSmartLines = 17512,
    kTextImages = 17513,
    kTextTexts = 17514,
    kTextMacros = 17515,
    kTextPaintMode = 17516,
    kTextNothingSelected = 17517,
    kTextDimensions = 17518,
    kTextEditSession = 17519,
    kTextLocked = 17520,
    kTextTangled = 17521,
};

} // namespace knife
