// The palette: it shows one object, or what the next one will get.
#pragma once

#include "TOOLPROJ/Extrude/Module.h"

namespace extrude {
constexpr int32_t kWindowStateId = 5;

enum PaletteItem : int32_t {
    kApplyItem = 3,
    kStepsLabel = 107,
    kToolbarItem = 108,
    kExpandItem = 109,
    kStyleItem = 110,
    kAngleItem = 111,
    kStylePictureItem = 114,
    kAngleLabel = 115,
    kDegreeSign = 116,
    kPreviewItem = 127,
    kLightDepthItem = 128,
    kIntensityItem = 130,
    kAmbientItem = 131,
    kLightColorItem = 132,
    kStepsItem = 1115,
    kFirstLightItem = 1116, // x, y, z
    kFirstAngleItem = 1120, // the same
};

void OpenExtrudePalette(int16_t left, int16_t top, bool shows, bool expands);

// Finds the object to be shown. After a notification about documents an edited one isn't looked for.
void RefreshExtrudePalette(bool isFromNotification);
void ShowObjectInPalette(ObjectRef object);

// These do nothing while the palette is closed. The first shows the current parameters.
void SetPaletteControls();
void ShowStyleFields(bool areFromRecord);
void ShowLightFields();
void RedrawLightingPreview();
void ShowRotationAngles(const Matrix4& orientation);
void UpdatePaletteEnabling();
} // namespace extrude
