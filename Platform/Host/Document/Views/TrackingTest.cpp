#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "Platform/Windows/User/Testing/Screen.h"

namespace {
class TrackingTest : public OpenDocument {
protected:
    // Where the pointer counts as being when it is at a point, in whole points.
    ShortPoint PointerAt(double v, double h) {
        const ShortPoint place = DocumentToViewPoint({ConvertDoubleToFixed(v), ConvertDoubleToFixed(h)});
        person::MoveMouse(DrawingView(*CurrentDocument()), {place.h, place.v});
        ZVFixedPoint found;
        host->GetMouseDocumentPosition(&found, false);
        return {RoundFixed(found.v), RoundFixed(found.h)};
    }
};
} // namespace

TEST_F(TrackingTest, ThePointerKeepsInLineWithWhereTheDragBegan) {
    const ZVFixedPoint origin{100 * kFixedOne, 100 * kFixedOne};
    SetTrackingOrigin(&origin);
    person::QueueKey(VK_SHIFT, true);
    person::Work();
    const struct {
        int32_t constraint;
        int16_t v, h, foundV, foundH;
    } cases[] = {{0, 110, 150, 110, 150}, {3, 110, 150, 100, 150}, {3, 40, 110, 40, 100},
                 {3, 145, 50, 150, 50},   {2, 110, 150, 150, 150}, {2, 90, 150, 50, 150}};
    for (const auto& test : cases) {
        hostGlobals->dragConstraint = test.constraint;
        const ShortPoint found = PointerAt(test.v, test.h);
        EXPECT_EQ(found.v, test.foundV) << test.constraint;
        EXPECT_EQ(found.h, test.foundH) << test.constraint;
    }
    person::QueueKey(VK_SHIFT, false);
    person::Work();
}

TEST_F(TrackingTest, GuidesAndGridDrawThePointer) {
    const PageRef page = GetCurrentPage();
    hostGlobals->hostServices->guides->NewPageGuides(page);
    hostGlobals->hostServices->guides->AddPageGuide(page, 1, 50 * kFixedOne);
    EXPECT_EQ(PointerAt(52, 52).v, 50);
    EXPECT_EQ(PointerAt(52, 52).h, 52);
    hostGlobals->hostServices->guides->SetGuidesSnap(page, false);
    EXPECT_EQ(PointerAt(52, 52).v, 52);

    hostGlobals->hostServices->guides->NewPageGrid(page);
    PageGrid grid{true, 72 * kFixedOne, 72 * kFixedOne, 4, 4, 1, 0, 0};
    hostGlobals->hostServices->guides->SetPageGrid(page, &grid);
    EXPECT_EQ(PointerAt(52, 52).h, 54);
    EXPECT_EQ(PointerAt(52, 52).v, 52);
    grid.isVisible = false;
    hostGlobals->hostServices->guides->SetPageGrid(page, &grid);
    EXPECT_EQ(PointerAt(52, 52).h, 52);
}
