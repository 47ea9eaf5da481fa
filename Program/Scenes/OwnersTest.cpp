// What the arrow tells the modules that own objects and links. The test answers in a module's place.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
constexpr OwnerCode kOwner = FourCC("ownr");
std::vector<uint32_t> heard; // a message that comes again and again stands once
std::function<int32_t(uint32_t message, void* params)> answer;

class Owners : public SceneTest {
protected:
    Owners() {
        AddModule(kOwner, [](ToolCall* call) {
            if (heard.empty() || heard.back() != call->message) heard.push_back(call->message);
            return answer ? answer(call->message, call->params) : 0;
        });
        Play("rectangle 100,100 200,150");
        object = Objects()[0];
        answer = nullptr;
        heard.clear();
    }
    ~Owners() override { answer = nullptr; }

    void Own() {
        host->SetObjectKind(kObjKindTool, object);
        host->SetObjectInfo(object, int32_t(kOwner), kInfoOwner);
    }
    static std::vector<uint32_t> HeardOf(std::initializer_list<uint32_t> wanted) {
        std::vector<uint32_t> messages = std::exchange(heard, {});
        std::erase_if(messages, [&](uint32_t message) { return !std::ranges::count(wanted, message); });
        return messages;
    }

    ObjectRef object;
};
} // namespace

TEST_F(Owners, ALinkFollowsADragAndMayCorrectItsEnd) {
    host->NewObjectLink(1, &object, kOwner, 0x477, nullptr, 0);
    answer = [](uint32_t message, void* params) {
        if (message == kMsgObjectChangeEnd)
            host->OffsetFixedRect(static_cast<LinkMessageParams*>(params)->bounds, kFixedOne, 0);
        return 0;
    };
    Play("drag 150,120 190,140");
    EXPECT_THAT(std::exchange(heard, {}),
                ElementsAre(kMsgObjectChangeBegin, kMsgObjectChangeTrack, kMsgObjectChangeEnd,
                            kMsgLinkedObjectOperation, kMsgUpdatePalette));
    EXPECT_EQ(BoundsOf(object), (SceneBounds{141, 120, 241, 170}));
    Play("drag 241,170 300,200");
    EXPECT_THAT(heard, ElementsAre(kMsgObjectReshapeBegin, kMsgObjectReshapeTrack, kMsgObjectReshapeEnd,
                                   kMsgLinkedObjectOperation, kMsgUpdatePalette));
}

TEST_F(Owners, AnOwnerTakesPartInAResizeAndEditsItsObject) {
    Own();
    Play("drag 200,150 260,190");
    EXPECT_THAT(HeardOf({kMsgHitTestHandle, kMsgTrackHandle, kMsgDragObjectHandle, kMsgPrepareObjectResize,
                         kMsgResizeObject}),
                ElementsAre(kMsgHitTestHandle, kMsgDragObjectHandle, kMsgPrepareObjectResize,
                            kMsgResizeObject, kMsgPrepareObjectResize));
    EXPECT_EQ(BoundsOf(object), (SceneBounds{100, 100, 260, 190}));
    Play("double 150,120");
    EXPECT_THAT(HeardOf({kMsgArrowClickObject, kMsgEditObject}),
                ElementsAre(kMsgArrowClickObject, kMsgEditObject));
}

TEST_F(Owners, AnOwnerDragsItsOwnHandleAndAddsToTheContextMenu) {
    constexpr int16_t kHandle = 301;
    Own();
    std::vector<int32_t> done;
    answer = [&](uint32_t message, void* params) -> int32_t {
        if (message == kMsgTrackHandle) done.push_back(static_cast<HandleParams*>(params)->handle);
        if (message == kMsgRunMenuCommand) done.push_back(static_cast<MenuCommand*>(params)->command);
        if (message == kMsgAddObjectMenuItems)
            host->InsertMenuItem(static_cast<ObjectMenu*>(params)->menu,
                                 host->CreateMenuItem("&Hide Path", kOwner, 7), 0);
        return message == kMsgHitTestHandle ? kHandle : 0;
    };
    Play("drag 150,120 190,140\n context 150,120 \"Hide Path\"");
    EXPECT_THAT(done, ElementsAre(kHandle, 7));
    EXPECT_EQ(BoundsOf(object), (SceneBounds{100, 100, 200, 150}));
    Play("menu \"Object > Lock\"");
    EXPECT_THAT(FailureOf("context 150,120 \"Hide Path\""), testing::HasSubstr("There is no item"));
}

TEST_F(Owners, AnEditModeDragsNodesWithTheirControlsAndMayConstrainThem) {
    ASSERT_TRUE(host->BeginEditMode(
        [](ListenerRef tracker, void* auxData, uint32_t message, void* params) -> uint8_t {
            if (message != kMsgEditConstrainDrag)
                return host->DefaultEditHandling(tracker, auxData, message, params);
            static_cast<EditPointDrag*>(params)->point->v = 300 * kFixedOne;
            return 1;
        }));
    const EditPathRef path = host->NewEditPath();
    const int across[] = {10, 30, 50, 70, 70, 90, 110, 130};
    ASSERT_TRUE(host->SetPathPointCount(path, std::size(across)));
    ZVFixedPoint* const points = host->GetPathPoints(path, nullptr);
    std::ranges::transform(across, points, [](int h) {
        return ZVFixedPoint{300 * kFixedOne, h * kFixedOne};
    });
    Play("drag 70,300 75,350");
    std::vector<int> moved;
    for (size_t i = 0; i < std::size(across); ++i) {
        moved.push_back(points[i].h / kFixedOne);
        EXPECT_EQ(points[i].v, 300 * kFixedOne);
    }
    EXPECT_THAT(moved, ElementsAre(10, 30, 55, 75, 75, 95, 110, 130));
    Play("double 300,300");
    EXPECT_FALSE(host->GetPathPoints(path, nullptr));
}
