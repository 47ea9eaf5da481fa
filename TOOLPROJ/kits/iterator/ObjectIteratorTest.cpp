#include "TOOLPROJ/kits/iterator/ObjectIterator.h"

#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"

#include <vector>

namespace {
using Objects = std::vector<ObjectRef>;

struct PageIterator : OpenDocument {
    static ObjectRef Add(uint32_t flags = 0, const FixedRect& frame = Rect(10, 10, 20, 20)) {
        const ObjectRef object = InsertShape(kObjKindRect, frame);
        host->SetObjectFlags(object, flags);
        return object;
    }
    LayerRef AddLayer() const {
        const LayerRef layer = pages().NewPageLayer(page, pages().CountPageLayers(page) + 1);
        pages().SetCurrentLayer(layer);
        return layer;
    }
    static Objects Rest(CDocIterator&& iterator) {
        Objects objects;
        ObjectRef object;
        for (IteratorPosition position; iterator.Next(&object, &position);) objects.push_back(object);
        return objects;
    }

    const PageRef page = pages().GetCurrentPage();
};

TEST_F(PageIterator, PassesOverWhatIsHiddenAndOnRequestWhatIsNotPrinted) {
    const ObjectRef first = Add(), unprinted = Add(kObjectNotPrinted);
    Add(kObjectHelper);
    AddLayer();
    const LayerRef hidden = AddLayer();
    Add();
    const LayerRef sketch = AddLayer();
    const ObjectRef sketched = Add();
    AddLayer();
    const ObjectRef last = Add();
    pages().SetLayerVisibleOnPage(page, hidden, false);
    pages().SetLayerPrintableOnPage(page, sketch, false);
    EXPECT_EQ(Rest(CPageIterator(page, false, false)), (Objects{first, unprinted, sketched, last}));
    EXPECT_EQ(Rest(CPageIterator(page, true, true)), (Objects{first, last}));
}

TEST_F(PageIterator, GoesOnBehindAPositionAndStaysOverUntilItIsReset) {
    const ObjectRef first = Add();
    const LayerRef top = AddLayer();
    Add();
    const ObjectRef last = Add();
    CPageIterator iterator(page, true, true);
    EXPECT_EQ(iterator.SetPosition({top, 1, 0}), 0);
    EXPECT_EQ(iterator.SetPosition({LayerRef{99}, 1, 0}), -1);
    ObjectRef object;
    IteratorPosition position;
    for (const int32_t answer : {1, 0, 0}) EXPECT_EQ(iterator.Next(&object, &position), answer);
    EXPECT_EQ(object, last);
    iterator.Reset();
    iterator.Next(&object, &position);
    EXPECT_EQ(object, first);
}

TEST_F(PageIterator, LeavesOutWhatLiesOnTheFacingPageUnlessItsLayerIsShared) {
    hostGlobals->hostServices->documents->HasFacingPages = [] { return true; };
    hostGlobals->hostServices->pages->IsFacingPage = [](PageRef) { return true; };
    const ObjectRef touching = Add(0, Rect(10, -20, 20, 0));
    Add(0, Rect(10, -20, 20, -1));
    pages().SetLayerShared(AddLayer(), true);
    const ObjectRef shared = Add(0, Rect(10, -20, 20, -1));
    EXPECT_EQ(Rest(CPageIterator(page, true, true)), (Objects{touching, shared}));
}
} // namespace
