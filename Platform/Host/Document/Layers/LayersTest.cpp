#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"

namespace {
class Layers : public OpenDocument {};
} // namespace

TEST_F(Layers, AreNumberedThroughTheDocument) {
    EXPECT_EQ(pages().CountPageLayers({}), 1);
    const LayerRef second = pages().NewPageLayer({}, 2), lowest = pages().NewPageLayer({}, 1);
    EXPECT_EQ(second.value, 2);
    EXPECT_EQ(lowest.value, 3) << "the number isn't the position on the page";
    EXPECT_EQ(pages().GetNthPageLayer({}, 1), lowest);
    pages().SetCurrentLayer(lowest);
    const ObjectRef object = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));

    EXPECT_EQ(pages().RemovePageLayer({}, second), kNoError);
    EXPECT_EQ(hostGlobals->currentDocument->layerCount, 2);
    EXPECT_EQ(pages().GetObjectLayer(object).value, 2) << "those after it move up";
    EXPECT_EQ(hostGlobals->currentDocument->currentLayer.value, 2);
    pages().RemovePageLayer({}, {2});
    EXPECT_EQ(FindObject(object), nullptr);
    EXPECT_EQ(pages().GetCurrentLayer().value, 1);
}

TEST_F(Layers, SharedOnesGoWithTheLastPageThatShowsThem) {
    const PageRef first = pages().GetCurrentPage(), next = pages().InsertPage(1);
    const LayerRef shared = pages().NewPageLayer(first, 2);
    const int32_t count = pages().CountDocumentLayers();
    EXPECT_EQ(pages().InsertPageLayer(next, shared, 1), kNoError);
    EXPECT_NE(pages().InsertPageLayer(next, shared, 1), kNoError) << "it is there already";
    pages().SetLayerVisibleOnPage(next, shared, false);
    EXPECT_TRUE(pages().IsLayerVisibleOnPage(first, shared));
    EXPECT_FALSE(pages().IsLayerVisibleOnPage(next, shared));
    pages().RemovePageLayer(first, shared);
    EXPECT_EQ(pages().CountDocumentLayers(), count);
    pages().DeletePage(next);
    EXPECT_EQ(pages().CountDocumentLayers(), count - 2) << "the page had one of its own too";
    EXPECT_NE(pages().DeletePage(first), kNoError) << "a document keeps its last page";
}

TEST_F(Layers, PagesAreInsertedFoundAndTurned) {
    const PageRef first = pages().GetCurrentPage(), third = pages().InsertPage(1),
                  second = pages().InsertPage(1);
    EXPECT_EQ(pages().CountPages(), 3);
    EXPECT_EQ(pages().GetNextPage(first), second);
    EXPECT_EQ(pages().GetPageEntryIndex(kAllPages, third), 3);
    EXPECT_EQ(pages().GetNthPage(3), third);
    EXPECT_FALSE(pages().GetNextPage(third));

    host->TurnToPage(second);
    const ObjectRef object = InsertShape(kObjKindOval, Rect(0, 0, 1, 1));
    ObjectPlace place;
    EXPECT_TRUE(pages().FindObjectPlace(second, object, &place));
    EXPECT_FALSE(pages().FindObjectPlace(first, object, &place));
    EXPECT_FALSE(host->IsObjectShown({}));
    EXPECT_TRUE(host->IsObjectShown(object));
    pages().SetCurrentPage(first);
    EXPECT_FALSE(host->IsObjectShown(object));
}

TEST_F(Layers, ObjectsAreTakenOutAndPutBackAtTheirPlaces) {
    ObjectRef objects[3];
    for (ObjectRef& object : objects) object = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));
    ObjectPlace place;
    ASSERT_TRUE(pages().FindObjectPlace({}, objects[1], &place));
    EXPECT_EQ(place.position, 2);
    pages().TakeObjectFromPlace(&place);
    EXPECT_EQ(host->GetObjectStackIndex(objects[1]), 0);
    EXPECT_FALSE(pages().GetObjectLayer(objects[1]));
    pages().InsertObjectAtPlace(&place, objects[1]);
    EXPECT_EQ(host->GetObjectStackIndex(objects[1]), 2);
    host->SetObjectStackIndex(objects[0], 32767);
    EXPECT_EQ(pages().GetNthLayerObject({1}, 3), objects[0]);
}

TEST_F(Layers, TheSlidesOfAPresentationShareAPage) {
    NewDocumentOfKind(kDocumentPresentation);
    const PageRef shared = pages().GetPageEntry(kSharedPages, 1);
    EXPECT_TRUE(shared);
    EXPECT_EQ(pages().CountPages(), 1);
    pages().InsertPage(1);
    EXPECT_EQ(pages().GetPageEntryIndex(kSharedPages, shared), 1);
    CloseDocument(documents().GetCurrentDocument());
    EXPECT_EQ(host->CountDocuments(), 1);
    EXPECT_EQ(documents().GetDocumentKind(), kDocumentIllustration);
}

TEST_F(Layers, TheCurrentPageIsDeletedByItsShortName) {
    const PageRef first = pages().GetCurrentPage(), second = pages().InsertPage(1);
    pages().SetCurrentPage(second);
    EXPECT_EQ(pages().DeletePage({}), kNoError);
    EXPECT_EQ(pages().GetCurrentPage(), first);
    EXPECT_EQ(pages().CountPages(), 1);
    EXPECT_EQ(pages().CountDocumentLayers(), 1);
}

TEST_F(Layers, ANewOneTakesObjectsWhenItIsTheOnlyOne) {
    pages().RemovePageLayer({}, pages().GetCurrentLayer());
    EXPECT_EQ(hostGlobals->currentDocument->currentLayer.value, 0);
    const LayerRef layer = pages().NewPageLayer({}, 1);
    EXPECT_EQ(pages().GetObjectLayer(InsertShape(kObjKindRect, Rect(0, 0, 1, 1))), layer);
}
