// One row, two rows or one column. All measures are pixels.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/transformpanel/Palette/Palette.h"

#include <utility>

namespace transform {
namespace {
constexpr SIZE kSizes[] = {{480, 45}, {360, 70}, {100, 280}};

// By layout. The wide set is for systems whose measureSystem is 1.
constexpr struct {
    Item item;
    POINT wide[3], standard[3];
} kPlaces[] = {
    {kProxy, {{4, 4}, {4, 4}, {28, 4}}, {{4, 4}, {4, 4}, {28, 4}}},
    {kChangeMarkX, {{51, 8}, {51, 8}, {5, 53}}, {{50, 9}, {50, 9}, {3, 53}}},
    {kChangeMarkY, {{51, 29}, {51, 29}, {5, 73}}, {{50, 30}, {50, 30}, {3, 73}}},
    {kFieldX, {{72, 3}, {72, 3}, {24, 50}}, {{70, 3}, {70, 3}, {23, 50}}},
    {kFieldY, {{72, 24}, {72, 24}, {24, 70}}, {{70, 24}, {70, 24}, {23, 70}}},
    {kLabelWidth, {{148, 6}, {148, 6}, {-8, 95}}, {{149, 6}, {149, 6}, {6, 95}}},
    {kLabelHeight, {{148, 27}, {148, 27}, {-8, 115}}, {{149, 27}, {149, 27}, {6, 115}}},
    {kFieldEndX, {{182, 3}, {182, 3}, {24, 95}}, {{167, 3}, {167, 3}, {23, 95}}},
    {kFieldWidth, {{182, 3}, {182, 3}, {24, 95}}, {{167, 3}, {167, 3}, {23, 95}}},
    {kFieldDistance, {{182, 3}, {182, 3}, {24, 95}}, {{167, 3}, {167, 3}, {23, 95}}},
    {kFieldEndY, {{182, 24}, {182, 24}, {24, 115}}, {{167, 24}, {167, 24}, {23, 115}}},
    {kFieldHeight, {{182, 24}, {182, 24}, {24, 115}}, {{167, 24}, {167, 24}, {23, 115}}},
    {kFieldAngle, {{182, 24}, {182, 24}, {24, 115}}, {{167, 24}, {167, 24}, {23, 115}}},
    {kModeMenu, {{265, 3}, {265, 3}, {55, 140}}, {{249, 3}, {249, 3}, {60, 140}}},
    {kProportionalToggle, {{265, 24}, {265, 24}, {28, 140}}, {{249, 24}, {249, 25}, {23, 140}}},
    {kLabelScaleH, {{289, 6}, {289, 6}, {6, 165}}, {{268, 6}, {268, 6}, {6, 165}}},
    {kLabelScaleV, {{289, 27}, {289, 27}, {6, 185}}, {{268, 27}, {268, 27}, {6, 185}}},
    {kFieldScaleH, {{305, 3}, {305, 3}, {24, 165}}, {{285, 3}, {285, 3}, {23, 165}}},
    {kFieldScaleV, {{305, 24}, {305, 24}, {24, 185}}, {{285, 24}, {285, 24}, {23, 185}}},
    {kSkewToggle, {{372, 24}, {160, 47}, {2, 235}}, {{360, 24}, {144, 47}, {4, 235}}},
    {kRotationToggle, {{372, 3}, {50, 47}, {2, 210}}, {{360, 3}, {47, 47}, {4, 210}}},
    {kFieldRotation, {{394, 3}, {72, 46}, {24, 210}}, {{385, 3}, {70, 46}, {23, 210}}},
    {kFieldSkew, {{394, 24}, {182, 46}, {24, 235}}, {{385, 24}, {165, 46}, {23, 235}}},
    {kLabelX, {{57, 6}, {57, 6}, {11, 50}}, {{53, 6}, {53, 6}, {6, 50}}},
    {kLabelY, {{57, 27}, {57, 27}, {11, 70}}, {{53, 27}, {53, 27}, {6, 70}}},
    {kDegreesOfRotation, {{446, 0}, {124, 43}, {73, 207}}, {{445, 0}, {130, 43}, {83, 207}}},
    {kDegreesOfSkew, {{446, 21}, {234, 43}, {73, 232}}, {{445, 21}, {227, 43}, {83, 232}}},
    {kDegreesOfAngle, {{227, 23}, {227, 23}, {82, 112}}, {{227, 23}, {227, 23}, {82, 112}}},
    {kPercentH, {{346, 6}, {346, 6}, {63, 165}}, {{345, 6}, {345, 6}, {83, 165}}},
    {kPercentV, {{346, 27}, {346, 27}, {63, 185}}, {{345, 27}, {345, 27}, {83, 185}}},
    {kGroupToggle, {{460, 4}, {265, 47}, {40, 260}}, {{460, 4}, {325, 47}, {45, 260}}},
};

// Of the items that have other room in the wide set than the template gives them.
constexpr std::pair<Item, int16_t> kWideWidths[] = {
    {kLabelWidth, 32}, {kLabelHeight, 32}, {kFieldScaleH, 38}, {kFieldScaleV, 38}, {kFieldRotation, 48},
    {kFieldSkew, 48},  {kFieldAngle, 44},  {kLabelX, 12},      {kLabelY, 12}};

Layout LayoutAfter(Layout layout, const PaletteSizeChange& change) {
    const auto [wider, higher] = change;
    const bool narrows = (wider < 0 && higher >= 0) || (wider <= 0 && higher > 0);
    const bool widens = (wider > 0 && higher <= 0) || (wider >= 0 && higher < 0);
    if (layout == kLayoutRow && narrows) return wider < -120 || higher > 25 ? kLayoutColumn : kLayoutTwoRows;
    if (layout == kLayoutTwoRows && (narrows || widens)) return narrows ? kLayoutColumn : kLayoutRow;
    if (layout == kLayoutColumn && widens) return wider > 260 || higher < -210 ? kLayoutRow : kLayoutTwoRows;
    return layout;
}
} // namespace

SIZE SizeOfLayout(Layout layout) {
    return kSizes[layout];
}

void LayoutTransformPalette(HWND dialog) {
    const Layout layout = toolData.layout;
    const bool isWide = hostGlobals->measureSystem == 1;
    host->SetDialogItemText(host->GetDialogWindow(dialog), 0,
                            LoadResString(layout == kLayoutColumn ? kTextShortTitle : kTextTitle));
    for (const auto& place : kPlaces) {
        const POINT corner = (isWide ? place.wide : place.standard)[layout];
        host->MoveDialogItem(dialog, place.item, corner.x, corner.y);
    }
    if (isWide)
        for (const auto& [item, width] : kWideWidths) {
            ShortRect bounds;
            host->GetDialogItemRect(dialog, item, &bounds);
            bounds.right = int16_t(bounds.left + width);
            host->SetDialogItemRect(dialog, item, &bounds);
        }
    host->InvalidateDialogItem(dialog, 0);
}

void SnapPaletteSize(PaletteSizeChange& change) {
    const SIZE before = kSizes[toolData.layout];
    toolData.layout = LayoutAfter(toolData.layout, change);
    change = {kSizes[toolData.layout].cx - before.cx, kSizes[toolData.layout].cy - before.cy};
}

} // namespace transform
