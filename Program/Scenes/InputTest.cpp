// What tools, trackers and owners get when a scene is played.
#include "Core/API/Drawing.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <cstring>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
std::vector<std::string> heard;
std::function<uint8_t(const ToolPointer&)> onPress;

std::string At(ZVFixedPoint point) {
    return ReportedNumber(point.h / 65536.0) + "," + ReportedNumber(point.v / 65536.0);
}

uint8_t Tracker(ListenerRef tracker, void*, uint32_t message, void* params) {
    if (message == kMsgTrackerMouseDown)
        heard.push_back("tracker down " + At(static_cast<TrackerPoint*>(params)->point));
    if (message == kMsgTrackerAdjustCursor)
        heard.push_back("tracker over " + At(static_cast<TrackerPoint*>(params)->point));
    if (message == kMsgTrackerDoubleClick) heard.push_back("tracker double");
    if (message == kMsgTrackerKey)
        heard.push_back("tracker key " + std::to_string(static_cast<TrackerKey*>(params)->character));
    if (message == kMsgTrackerEnd) {
        heard.push_back("tracker end");
        host->StopTracker(tracker);
    }
    return message != kMsgTrackerToolChanged;
}

uint8_t Tool(ListenerRef, void*, uint32_t message, void* params) {
    const auto* pointer = static_cast<ToolPointer*>(params);
    const auto* key = static_cast<ToolKey*>(params);
    switch (message) {
    case kMsgGetToolStatusText:
        std::strcpy(static_cast<ToolStatusText*>(params)->text, "Probe tool");
        return 1;
    case kMsgToolMouseDown:
        if (onPress) return onPress(*pointer);
        heard.push_back("down " + At({pointer->v, pointer->h}) + " " + std::to_string(pointer->modifiers));
        return 1;
    case kMsgToolAdjustCursor:
        if (!onPress) heard.push_back("over " + At(pointer->point));
        return 1;
    case kMsgToolDoubleClick:
        heard.push_back("double " + At(pointer->point));
        return 1;
    case kMsgToolKey:
        heard.push_back("key " + std::to_string(key->character) + " " + std::to_string(key->modifiers));
        return 1;
    case kMsgToolDeselect:
        heard.push_back("left");
        return 1;
    default:
        return 0;
    }
}

ZVFixedPoint Pointer() {
    ZVFixedPoint point;
    host->GetMouseDocumentPosition(&point, false);
    return point;
}

class Input : public SceneTest {
protected:
    Input() {
        host->AddToolboxTool(0, FourCC("prob"), FourCC("utl2"), 77, 0, Tool);
        Play("tool probe");
        heard.clear();
        onPress = nullptr;
    }
};
} // namespace

TEST_F(Input, EachEventArrivesInOrderAndWithItsPlace) {
    Play("click 100.25,700\n hold shift\n click -20,30\n key left\n release shift\n double 5,6\n type "
         "\"aé\"\n key escape\n tool arrow");
    EXPECT_THAT(heard, ElementsAre("over 100.25,700", "down 100.25,700 0", "over -20,30", "down -20,30 512",
                                   "key 28 512", "over 5,6", "down 5,6 0", "double 5,6", "key 97 0",
                                   "key 233 0", "key 27 0", "left"));
}

TEST_F(Input, PlacesArePointsOfThePageAtEveryZoom) {
    Play("answer 250\n menu Zoom\n click 100.1,33");
    EXPECT_EQ(heard.back(), "down 100.1,33 0");
}

TEST_F(Input, ATrackerThatAPressStartsGetsThatPressAndWhatFollows) {
    onPress = [](const ToolPointer&) {
        if (heard.empty()) host->StartTracker(host->NewTracker(Tracker, 0));
        return uint8_t(0);
    };
    Play("click 10,20\n double 30,40\n key delete\n tool arrow");
    EXPECT_THAT(heard, ElementsAre("tracker down 10,20", "tracker over 30,40", "tracker down 30,40",
                                   "tracker double", "tracker key 127", "tracker end", "left"));
}

TEST_F(Input, ALoopThatSamplesByTheClockSeesEveryCornerAndTheSameEachTime) {
    onPress = [](const ToolPointer&) {
        for (DWORD last = GetTickCount(); host->IsMouseStillDown();)
            if (GetTickCount() - last >= 83) {
                last = GetTickCount();
                heard.push_back(At(Pointer()));
            }
        return uint8_t(1);
    };
    Play("drag 10,10 113,57 20,200 300,200");
    const std::vector<std::string> first = std::exchange(heard, {});
    EXPECT_THAT(first, testing::IsSupersetOf({"113,57", "20,200"}));
    EXPECT_GT(first.size(), 10u);
    Play("drag 10,10 113,57 20,200 300,200");
    EXPECT_EQ(heard, first);
}

TEST_F(Input, KeysAndRestsReachALoopInTheMiddleOfADrag) {
    double shifted = 0;
    onPress = [&](const ToolPointer&) {
        for (double last = host->GetTimeSeconds(); host->IsMouseStillDown(); last = host->GetTimeSeconds())
            if (host->GetModifierKeys() == kConstrainKey) shifted += host->GetTimeSeconds() - last;
        heard.push_back(At(Pointer()));
        return uint8_t(1);
    };
    Play("down 10,10\n rest 300\n hold shift\n rest 500\n release shift\n up 50,60");
    EXPECT_NEAR(shifted, 0.5, 0.002);
    EXPECT_THAT(heard, ElementsAre("50,60"));
    EXPECT_EQ(FailureOf("down 10,10\n undo"), "The button is still down; `up` comes first.");
}

TEST_F(Input, ALoopThatPeeksForClicksTakesThemFromTheNextLines) {
    onPress = [](const ToolPointer&) {
        for (int clicks = 0; clicks < 2;) {
            const ZVFixedPoint point = Pointer();
            MSG message;
            while (PeekMessageA(&message, {}, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE))
                if (message.message == WM_LBUTTONDOWN) {
                    heard.push_back(At(point));
                    ++clicks;
                    break;
                }
        }
        return uint8_t(1);
    };
    Play("click 1,1\n click 20,30\n # the last\n click 40,50\n rectangle 0,0 5,5");
    EXPECT_THAT(heard, ElementsAre("20,30", "40,50"));
    EXPECT_EQ(Objects().size(), 1u);
    EXPECT_EQ(FailureOf("click 1,1\n click 20,30\n undo"), "The tool still waits for a click.");
    EXPECT_EQ(FailureOf("click 1,1"), "The scene ends while the tool waits for a click.");
}

TEST_F(Input, FeedbackInInvertingModeShowsAndVanishes) {
    onPress = [](const ToolPointer& press) {
        const ViewRecord& view = *hostGlobals->currentView;
        view.objectProcs->BeginViewDrawing();
        view.drawProcs->SetViewMode(kDrawInverted);
        ZVFixedPoint end = press.point;
        view.drawProcs->DrawViewLine(press.point, end);
        while (host->IsMouseStillDown()) {
            view.drawProcs->DrawViewLine(press.point, end);
            end = Pointer();
            view.drawProcs->DrawViewLine(press.point, end);
        }
        view.drawProcs->DrawViewLine(press.point, end);
        view.drawProcs->ResetViewDrawing();
        view.objectProcs->EndViewDrawing();
        return uint8_t(1);
    };
    Play("oval 50,50 200,150\n fill #e04020");
    const std::vector<uint32_t> before = ViewPixels();
    AddAct("look", [] { EXPECT_EQ(PixelAt(120, 100), 0xe04020u ^ 0xffffff); });
    Play("down 20,100\n move 180,40\n move 250,100\n look\n up");
    EXPECT_TRUE(ViewPixels() == before);
}
