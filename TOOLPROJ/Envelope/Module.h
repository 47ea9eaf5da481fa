// What all of the module shares.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/Envelope/Mesh/Mesh.h"

namespace envelope {

constexpr OwnerCode kToolCodeEnvelope = FourCC("Enve");

// Stored with the preferences.
struct EnvelopeSettings {
    EnvelopeStyle style = kStyleTemplate;
    int16_t templateNumber = 1;
    int16_t unused = 0;
    int32_t rows = 1, columns = 2; // of the style Warp
};
static_assert(sizeof(EnvelopeSettings) == 16);

// From installation to removal.
struct EnvelopeModuleData {
    HWND palette; // 0 while it is closed
    EnvelopeSettings settings;
};
inline EnvelopeModuleData moduleData;

enum TextId : int32_t {
    kTextOK = 10004,
    kTextUnavailable = 10040,
    kTextTitle = 21001,
    kTextFirstStyle = 21002,
    kTextLastStyle = 21008,
    kTextMenuCommand = 21010,
    kTextMenuHelp = 21011,
    kTextTypeName = 21012,
    kTextAction = 21013,
    kTextImage = 21020,
    kTextNotAllowed = 21021,
    kTextNeedsPaths = 21022,
    kTextDirectSelect = 21023,
    kTextClippingPath = 21024,
    kTextExtruded = 21025,
    kTextNoTemplates = 21026,
    kTextNoTemplateSelected = 21027,
    kTextNothingSelected = 21028,
    kTextNotCreated = 21029,
    kTextInvalidTemplate = 21030,
    kTextArrowheads = 21031,
    kTextSelectEnveloped = 21032,
    kTextCannotRetrieve = 21033,
    kTextCannotAdd = 21034,
    kTextUndoEditCurve = 21040, // each is followed by its text for redo
    kTextUndoEnter = 21042,
    kTextUndoExit = 21044,
    kTextUndoEnvelope = 21046,
    kTextPaletteItem = 30059,
};

// Tells why something isn't done; answers false.
inline bool Refuse(TextId why) {
    host->ShowAlert(LoadResString(why), LoadResString(kTextOK), "", "");
    return false;
}

} // namespace envelope
