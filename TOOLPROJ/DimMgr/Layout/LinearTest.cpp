#include "TOOLPROJ/DimMgr/Layout/Linear.h"

#include <gtest/gtest.h>

namespace measure {
namespace {
struct ObliqueDimension {
    static constexpr double kGap = 4;
    Figure figure;

    // The text is put so far along the line from the first point.
    ObliqueDimension(double angle, double length, double textAt, const DimSettings& settings) {
        Style style{};
        style.settings = settings;
        style.lettering.widthOf = [](const std::string& text) { return 0.5 * double(text.size()); };
        style.textGap = style.witnessGap = style.witnessExtension = kGap;
        style.leadCharacterLength = style.outsideLineLength = 9;
        figure = LayOutLinear(
            {Point{}, PointAt({}, angle, length), PointAt({}, angle, textAt) + PointAt({}, angle + 90, 40)},
            kDimOblique, style);
    }

    double DistanceToBox(Point point, double grownBy = 0) const {
        const Box box = figure.textFrameBox.Grown(grownBy);
        const Point upright = RotateAbout(point, box.Centre(), -figure.textAngle);
        return PointDistance(upright, {std::clamp(upright.v, box.top, box.bottom),
                                       std::clamp(upright.h, box.left, box.right)});
    }
    // Through the letters: lines may come as close to them as their gap.
    bool IsCrossed() const {
        for (const Line& line : figure.lines)
            for (double part = 0; part <= 1; part += 0.01)
                if (DistanceToBox(line.from + (line.to - line.from) * part, -kGap - 0.1) == 0) return true;
        return false;
    }
    int CountArrowheads() const {
        int count = 0;
        for (const Line& line : figure.lines)
            count += bool(line.arrows & kArrowAtStart) + bool(line.arrows & kArrowAtEnd);
        return count;
    }
};

TEST(LinearLayout, NoLineRunsThroughATextThatStandsAtItsLead) {
    for (const int16_t display : {kDimTextHorizontal, kDimTextAligned, kDimTextAbove, kDimTextBelow})
        for (const int16_t lead : {kDimLeadLeft, kDimLeadRight})
            for (int angle = 0; angle < 360; angle += 15) {
                SCOPED_TRACE(testing::Message() << display << ' ' << lead << ' ' << angle);
                DimSettings settings;
                settings.textDisplay = display;
                settings.leadingCharacter = lead;
                const ObliqueDimension text(angle, 100, 160, settings);
                EXPECT_FALSE(text.IsCrossed());
                EXPECT_LE(text.DistanceToBox(text.figure.points[linear::kAnchor]), 9.01);
            }
}

TEST(LinearLayout, AShortDimensionKeepsItsLinesAndArrowheadsBesideItsText) {
    for (const int16_t display : {kDimTextHorizontal, kDimTextAligned, kDimTextAbove, kDimTextBelow})
        for (const int16_t arrowsInside : {0, 1})
            for (const double length : {3, 10, 25, 40, 60})
                for (int angle = 0; angle < 360; angle += 15) {
                    SCOPED_TRACE(testing::Message()
                                 << display << ' ' << arrowsInside << ' ' << length << ' ' << angle);
                    DimSettings settings;
                    settings.textDisplay = display;
                    settings.arrowsInside = arrowsInside;
                    const ObliqueDimension dimension(angle, length, length / 2, settings);
                    EXPECT_EQ(dimension.CountArrowheads(), 2);
                    EXPECT_FALSE(dimension.IsCrossed());
                }
}
} // namespace
} // namespace measure
