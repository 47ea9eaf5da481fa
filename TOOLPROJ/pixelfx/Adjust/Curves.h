// The settings of the Curves filter, which its pixel work, its editor and its files share.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter curves;

struct CurvePoint {
    int16_t output, input; // levels
    friend constexpr bool operator==(const CurvePoint&, const CurvePoint&) = default;
};

constexpr int32_t kMostCurvePoints = 19;
constexpr int32_t kCurveChannels = 27;

enum CurvesMode : int16_t { kCurveMode, kPencilMode };

// The adjustment of one entry of the channel menu, as a curve and as a table drawn by hand; one of the two
// counts. The composed maps are followed by the composite's.
struct CurveChannel {
    int16_t pointCount;
    CurvePoint points[kMostCurvePoints]; // by rising input
    uint8_t curveMap[256], composedCurveMap[256];
    uint8_t pencilMap[256], composedPencilMap[256];
    int32_t modified; // since the curve was last turned into a table or back
};
static_assert(sizeof(CurveChannel) == 1108);

struct CurvesSettings {
    int16_t currentChannel; // the one that the dialog shows
    int16_t unused;
    CurveChannel channels[kCurveChannels];
    int16_t mode;
    int16_t percent; // the dialog counts in percent of ink instead of levels
    int16_t displayWord;
    int16_t cursorId; // the cursor last set over the graph
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
    int32_t compositeCount;
};
static_assert(sizeof(CurvesSettings) == 29948);

// Whether there are 2 to 19 points with levels of 0 to 255 and rising input.
bool IsCurve(int32_t count, const CurvePoint* points);

void SetCurve(CurveChannel& channel, int32_t count, const CurvePoint* points);
void SetDefaultCurves(CurvesSettings& settings, ImageMode mode);

// A smooth curve through the points, level outside them.
void BuildCurveMap(int32_t count, const CurvePoint* points, uint8_t (&map)[256]);

// A straight line between two points; nothing when they lie above each other.
void DrawMapSegment(CurvePoint from, CurvePoint to, uint8_t (&map)[256]);

bool CurvesDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data);

void SaveCurvesFile(FilterDialog& dialog);
bool LoadCurvesFile(FilterDialog& dialog);
