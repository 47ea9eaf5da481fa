// The numbers of the module's strings.
#pragma once

#include <cstdint>

namespace measure {

enum TextId : int32_t {
    kTextStatus = 1000, // plus the tool's number
    kTextGroupName = 1018,
    kTextCentimetres = 1019,
    kTextUndoSettings = 1020,
    kTextRedoSettings = 1021,
    kTextLocked = 1022,
    kTextArea = 1995,
    kTextPerimeter = 1996,
    kTextNotAvailable = 1997,
    kTextSquare = 1998,
    kTextSettingsTitle = 2015,
    kTextStandardsTitle = 2016,
    kTextNewStandardTitle = 2017,
    kTextDeleteStandardTitle = 2018,
    kTextFirstStandard = 2100,
    kTextSeparator = 2105,
    kTextObjectType = 2106,
    kTextUnitLabel = 2109, // plus the entry of the units pop-up
    kTextUndoAdd = 2118,
    kTextRedoAdd = 2119,
    kTextOK = 10004, // the host's
    kTextClickFirstPoint = 20151,
    kTextClickSecondPoint,
    kTextClickNextPoint,
    kTextClickSide,
    kTextClickPoint,
    kTextClickLine,
    kTextClickFirstLine,
    kTextClickSecondLine,
    kTextClickOval,
    kTextClickObject,
    kTextAnchor,
    kTextHelp = 21500, // plus the tool's number
};

} // namespace measure
