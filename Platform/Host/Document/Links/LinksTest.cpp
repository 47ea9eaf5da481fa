#include "Platform/Host/Document/Links/Links.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
// One module, which notes the messages that it gets.
struct Told {
    uint32_t message;
    ObjectRef object;
};
std::vector<Told> told;
FixedRect corrected, start, end;
std::vector<std::pair<FixedRect, FixedRect>> fitted;

class ObjectLinks : public OpenDocument {
protected:
    ObjectLinks() {
        told.clear();
        corrected = {};
        fitted.clear();
        AddModule(FourCC("TexU"), [](ToolCall* call) {
            const uint32_t message = call->message;
            void* const params = call->params;
            auto& change = *static_cast<LinkMessageParams*>(params);
            told.push_back({message, change.object});
            if (message == kMsgObjectChangeBegin) start = *change.bounds;
            if (message == kMsgObjectChangeEnd) {
                end = *change.bounds;
                if (corrected.bottom) *change.bounds = corrected;
            }
            if (message == kMsgResizeObject) {
                const auto& resize = *static_cast<ResizeObjectParams*>(params);
                FixedRect before;
                GetObjectLocalBounds(resize.object, &before);
                fitted.push_back({before, *resize.bounds});
            }
            return 1;
        });
    }
    static std::vector<uint32_t> Messages() {
        std::vector<uint32_t> messages;
        for (const Told& each : std::exchange(told, {})) messages.push_back(each.message);
        return messages;
    }
    const ObjectRef a = InsertShape(kObjKindRect, Rect(0, 0, 10, 10));
    const ObjectRef b = InsertShape(kObjKindRect, Rect(20, 20, 30, 30));
};
} // namespace

TEST_F(ObjectLinks, ReportTheChangesThatTheirOwnerAskedFor) {
    const ObjectRef both[2] = {a, b};
    const LinkRef link = NewObjectLink(2, both, FourCC("TexU"), 0x6000205, nullptr, 3);
    MoveObjectBy(a, kFixedOne, 0);
    EXPECT_THAT(Messages(), ElementsAre(kMsgObjectChangeBegin, kMsgObjectChangeEnd));
    MoveObjectBy(GroupOf({b}), kFixedOne, 0);
    EXPECT_THAT(Messages(), ElementsAre(kMsgObjectChangeBegin, kMsgObjectChangeEnd)) << "members count";
    host->DeactivateObjectLink(link);
    MoveObjectBy(a, kFixedOne, 0);
    EXPECT_TRUE(Messages().empty());
    host->ActivateObjectLink(link);
    EXPECT_EQ(FindObjectLink(b, FourCC("TexU"), 3), link);
    DisposeObject(b);
    EXPECT_THAT(Messages(), ElementsAre(kMsgLinkedObjectDisposed));
    EXPECT_EQ(CountObjectLinkMembers(link), 1);
    DisposeObject(a);
    EXPECT_EQ(CountObjectLinkMembers(link), 0);
}

TEST_F(ObjectLinks, OwnersMayCorrectAMove) {
    NewObjectLink(1, &a, FourCC("TexU"), 0x6000005, nullptr, 0);
    corrected = Rect(100, 200, 110, 210);
    MoveObjectBy(a, kFixedOne, 0);
    EXPECT_EQ(start, Rect(0, 0, 10, 10));
    EXPECT_EQ(end, Rect(0, 1, 10, 11));
    EXPECT_EQ(PlacedAt(a), corrected);
}

TEST_F(ObjectLinks, LearnOnceOfAMoveOfTheSelection) {
    const ObjectRef both[2] = {a, b};
    NewObjectLink(2, both, FourCC("TexU"), 0x6000405, nullptr, 0);
    AddToSelection(a);
    AddToSelection(b);
    MoveObjectBy(kSelection, 0, kFixedOne);
    ASSERT_EQ(told.size(), 3U);
    EXPECT_EQ(told[1].object, kSelection);
    EXPECT_EQ(told[2].message, kMsgLinkedObjectOperation);
    EXPECT_EQ(end, Rect(1, 0, 31, 30));
    EXPECT_EQ(PlacedAt(b), Rect(21, 20, 31, 30));
}

TEST_F(ObjectLinks, OwnersFitTheirDataToNewFrames) {
    const ObjectRef owned = MakeShape(kObjKindTool, Rect(0, 0, 10, 10));
    SetObjectInfo(owned, int32_t(FourCC("TexU")), kInfoOwner);
    const ObjectRef group = GroupOf({owned, b});
    InsertObject(group);
    MoveObjectBy(group, 5 * kFixedOne, 0);
    const FixedRect half = Rect(0, 5, 15, 20);
    FitObjectToRect(group, &half);
    ASSERT_EQ(fitted.size(), 2U);
    EXPECT_EQ(fitted[0].first, Rect(0, 0, 10, 10));
    EXPECT_EQ(fitted[0].second, Rect(0, 5, 10, 15));
    EXPECT_EQ(fitted[1].first, fitted[0].second);
    EXPECT_EQ(fitted[1].second, Rect(0, 5, 5, 10));
    EXPECT_EQ(PlacedAt(owned), Rect(0, 5, 5, 10));
}

TEST_F(ObjectLinks, KeepDataAndFollowAReplacement) {
    AnyBlock data;
    NewBlock(&data, 4);
    *static_cast<int32_t*>(static_cast<void*>(data)) = 77;
    const LinkRef link = NewObjectLink(1, &a, FourCC("none"), kLinkMessages, data, 0);
    DisposeBlock(data);
    EXPECT_EQ(ResizeObjectLinkData(link, 8), kNoError);
    EXPECT_EQ(static_cast<const int32_t*>(GetObjectLinkData(link))[0], 77);
    EXPECT_EQ(static_cast<const int32_t*>(GetObjectLinkData(link))[1], 0);
    host->TransferObjectLinks(a, b);
    EXPECT_EQ(GetObjectLinkMember(link, 0), b);
    EXPECT_EQ(CountObjectLinks(a), 0);
    EXPECT_EQ(GetNthObjectLink(b, 0), link);
}

TEST_F(ObjectLinks, ConnectorsAreCollectedOutwards) {
    const ObjectRef c = InsertShape(kObjKindRect, Rect(0, 0, 1, 1)),
                    d = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));
    const LinkTableRef table = host->NewConnectorLinkTable();
    const auto join = [&](ObjectRef from, ObjectRef to) {
        const ConnectorLinkEntry entry{1, 8, 1, 0, from, to, 0};
        return host->AddConnectorLink(&entry, table);
    };
    EXPECT_TRUE(join(b, a));
    EXPECT_TRUE(join(b, c));
    EXPECT_TRUE(join(d, c));
    EXPECT_FALSE(join(d, c));
    ObjectList* const list = NewObjectList();
    AddToObjectList(list, a);
    int32_t count;
    const auto collect = [&] {
        std::vector<std::pair<int, int>> reached;
        const Block<ConnectorLinkEntry> links = host->CollectConnectorLinks(list, table, &count);
        for (int32_t i = 0; i < count; ++i) {
            EXPECT_EQ(links[i].objectA, i == 0 ? a : links[i - 1].objectB);
            reached.push_back({links[i].objectB.value, links[i].generation});
        }
        DisposeBlock(links);
        return reached;
    };
    EXPECT_THAT(collect(), ElementsAre(std::pair(b.value, 1), std::pair(c.value, 2), std::pair(d.value, 3)));
    host->DetachConnectorLinks(c, table);
    EXPECT_THAT(collect(), ElementsAre(std::pair(b.value, 1)));
    EXPECT_FALSE(host->HasConnectorLinks(d, table));
    host->ReattachConnectorLinks(c, table);
    host->ExchangeLinkedObjects(table, b, d);
    EXPECT_THAT(collect(), ElementsAre(std::pair(d.value, 1), std::pair(c.value, 2), std::pair(b.value, 3)));
    host->ForgetConnectorLinks(d, table);
    EXPECT_TRUE(collect().empty());
    EXPECT_TRUE(host->HasConnectorLinks(c, table));
    DisposeObjectList(list);
}

TEST_F(ObjectLinks, ModulesMayForbidAChangeOfTheSelection) {
    AddToSelection(a);
    EXPECT_TRUE(CanPerformOnSelection("extrude"));
    const ListenerRef listener = NewListener();
    SetListenerHandler(listener, NewHandler([](ListenerRef, void*, uint32_t, void* params) {
                           const auto& question = *static_cast<MayChangeParams*>(params);
                           if (question.object == kSelection) *question.answer = 0;
                           return uint8_t(1);
                       }));
    SubscribeListener(kNotifyMayChangeObject, listener);
    EXPECT_FALSE(CanPerformOnSelection("extrude"));
}
