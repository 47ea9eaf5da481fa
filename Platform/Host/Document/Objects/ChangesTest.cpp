#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
class ObjectChanges : public OpenDocument {
protected:
    static std::vector<int32_t> OnLayer() {
        std::vector<int32_t> objects;
        for (const Object& object : CurrentDocument()->currentLayer->objects)
            objects.push_back(object.reference.value);
        return objects;
    }
};
} // namespace

TEST_F(ObjectChanges, DeletedObjectsComeBackToTheirPlaces) {
    const ObjectRef a = InsertShape(kObjKindRect, Rect(0, 0, 1, 1)),
                    b = InsertShape(kObjKindOval, Rect(0, 0, 2, 2)),
                    c = InsertShape(kObjKindRect, Rect(0, 0, 3, 3)),
                    d = InsertShape(kObjKindRect, Rect(0, 0, 4, 4));
    BeginUndoableChange();
    DeleteObject(c);
    DeleteObject(a);
    DeleteObject(b);
    EndUndoableChange(kNoError);
    EXPECT_THAT(OnLayer(), ElementsAre(d.value));
    Undo();
    EXPECT_THAT(OnLayer(), ElementsAre(a.value, b.value, c.value, d.value));
    Redo();
    EXPECT_THAT(OnLayer(), ElementsAre(d.value));
    ForgetUndo();
    EXPECT_EQ(FindObject(a), nullptr) << "nothing can bring it back any more";
}

TEST_F(ObjectChanges, ASelectionDeletedTogetherKeepsItsOrder) {
    std::vector<ObjectRef> objects;
    for (int i = 0; i < 5; ++i) objects.push_back(InsertShape(kObjKindRect, Rect(i, i, i + 1, i + 1)));
    const std::vector<int32_t> before = OnLayer();
    // Selected from the top down.
    for (const int i : {4, 2, 1}) AddToSelection(objects[size_t(i)]);
    ApplyObjectOperation(kOperationDelete, nullptr);
    for (const int i : {4, 2, 1}) DisposeObject(objects[size_t(i)]);
    EXPECT_THAT(OnLayer(), ElementsAre(objects[0].value, objects[3].value));
    EXPECT_EQ(CountMembers(kSelection), 0);
    Undo();
    EXPECT_EQ(OnLayer(), before);
}

TEST_F(ObjectChanges, NewObjectsGoAndComeBack) {
    const ObjectRef object = InsertShape(kObjKindRect, Rect(1, 2, 3, 4));
    EXPECT_TRUE(RecordObjectCreation(object));
    Undo();
    EXPECT_TRUE(OnLayer().empty());
    EXPECT_TRUE(FindObject(object));
    Redo();
    EXPECT_THAT(OnLayer(), ElementsAre(object.value));
    // Another change takes the place of one that was undone; the object goes with it.
    Undo();
    InsertShape(kObjKindOval, Rect(0, 0, 1, 1));
    RecordObjectCreation({OnLayer().back()});
    EXPECT_EQ(FindObject(object), nullptr);
}

TEST_F(ObjectChanges, UndoPutsBackShapeMatrixAndAttributesOfWholeGroups) {
    const ObjectRef member = MakeShape(kObjKindRect, Rect(0, 0, 10, 20));
    const ObjectRef group = GroupOf({member, MakeShape(kObjKindRect, Rect(0, 30, 10, 40))});
    InsertObject(group);
    const AttributeRef fill = GetObjectFill(member);
    AddToSelection(group);
    ApplyObjectOperation(kOperationTransform, nullptr);
    const ZVFixedPoint centre{5 * kFixedOne, 5 * kFixedOne};
    RotateObject(group, 45 * kFixedOne, &centre);
    MoveObjectBy(group, 7 * kFixedOne, 0);
    ColorSpec red;
    MakeColorFromRGB({0xFFFF, 0, 0}, &red);
    SetObjectFill(member, kFillColor, &red, sizeof(red), "");
    const FixedRect changed = PlacedAt(group);
    Undo();
    EXPECT_EQ(PlacedAt(group), Rect(0, 0, 10, 40));
    EXPECT_EQ(PlacedAt(member), Rect(0, 0, 10, 20));
    EXPECT_EQ(GetObjectFill(member), fill);
    Redo();
    EXPECT_EQ(PlacedAt(group), changed);
    EXPECT_FALSE(GetObjectFill(member) == fill);
}

TEST_F(ObjectChanges, WalksMayDeleteWhatTheyMeet) {
    const ObjectRef group =
        GroupOf({MakeShape(kObjKindRect, Rect(0, 0, 1, 1)), MakeShape(kObjKindRect, Rect(0, 0, 1, 1))});
    InsertObject(group);
    InsertShape(kObjKindOval, Rect(0, 0, 1, 1));
    int visits = 0;
    ForEachObject(
        [](ObjectRef object, void* count) {
            ++*static_cast<int*>(count);
            DisposeObject(object);
            return 0;
        },
        &visits, 0);
    EXPECT_EQ(visits, 2) << "members went with their group";
    EXPECT_TRUE(OnLayer().empty());
}

TEST_F(ObjectChanges, LockedDataStaysInPlace) {
    const ObjectRef object = MakeShape(kObjKindTool, Rect(0, 0, 1, 1));
    const int32_t words[2] = {1, 2};
    EXPECT_EQ(SetObjectPrivateData(object, words, sizeof(words)), 0);
    const void* const data = host->LockObject(object);
    EXPECT_LT(host->ResizeObjectData(object, 100), 0);
    EXPECT_EQ(SetObjectPrivateData(object, &words[1], sizeof(int32_t)), kBadParameter);
    EXPECT_EQ(GetObjectData(object), data);
    host->UnlockObject(object);
    EXPECT_EQ(host->ResizeObjectData(object, 100), 0);
    EXPECT_EQ(static_cast<const int32_t*>(GetObjectData(object))[1], 2);
    EXPECT_EQ(static_cast<const int32_t*>(GetObjectData(object))[2], 0);
    DisposeObject(object);
}

TEST_F(ObjectChanges, AGroupCantHoldItself) {
    const ObjectRef inner = NewGroupObject(), outer = GroupOf({inner});
    EXPECT_NE(groups().InsertGroupMember(inner, outer, -1), kNoError);
    EXPECT_NE(groups().InsertGroupMember(inner, inner, -1), kNoError);
    ObjectRef left;
    groups().CollapseGroup(outer, &left);
    EXPECT_EQ(left, inner);
    groups().CollapseGroup(inner, &left);
    EXPECT_EQ(left, kNoObject);
}

TEST_F(ObjectChanges, AStepOfAModuleKeepsAnObjectThatTheHostGivesUp) {
    const ObjectRef object = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));
    static ObjectRef needed;
    needed = object;
    UndoRef step;
    NewUndoStep(
        &step,
        [](UndoRef, UndoAction action, void* params) {
            if (action != kStepRefersTo) return 0;
            auto& query = *static_cast<UndoQuery*>(params);
            query.answer = query.object == needed;
            return 0;
        },
        0, 0);
    CommitUndoStep(step, kNoError);
    RecordObjectCreation(object);
    Undo();
    const ObjectRef other = InsertShape(kObjKindOval, Rect(0, 0, 1, 1));
    RecordObjectCreation(other);
    EXPECT_TRUE(FindObject(object));
    ForgetUndo();
    DisposeObject(object);
    EXPECT_FALSE(FindObject(object));
}
