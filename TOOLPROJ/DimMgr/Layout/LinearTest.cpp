#include "TOOLPROJ/DimMgr/Layout/Linear.h"

#include <gtest/gtest.h>

namespace measure {
namespace {
struct TextBeyondTheSpan {
    static constexpr double kGap = 4;
    Figure figure;

    TextBeyondTheSpan(double angle, int16_t display, int16_t lead) {
        Style style{};
        style.settings.textDisplay = display;
        style.settings.leadingCharacter = lead;
        style.settings.arrowsInside = 1;
        style.lettering.widthOf = [](const std::string& text) { return 0.5 * double(text.size()); };
        style.textGap = style.witnessGap = style.witnessExtension = kGap;
        style.leadCharacterLength = 9;
        const Point second = PointAt({}, angle, 100);
        figure = LayOutLinear({Point{}, second, PointAt(second, angle, 60) + PointAt({}, angle + 90, 40)},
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
};

TEST(LinearLayout, NoLineRunsThroughATextThatStandsAtItsLead) {
    for (const int16_t display : {kDimTextHorizontal, kDimTextAligned, kDimTextAbove, kDimTextBelow})
        for (const int16_t lead : {kDimLeadLeft, kDimLeadRight})
            for (int angle = 0; angle < 360; angle += 15) {
                SCOPED_TRACE(testing::Message() << display << ' ' << lead << ' ' << angle);
                const TextBeyondTheSpan text(angle, display, lead);
                EXPECT_FALSE(text.IsCrossed());
                EXPECT_LE(text.DistanceToBox(text.figure.points[linear::kAnchor]), 9.01);
            }
}
} // namespace
} // namespace measure
