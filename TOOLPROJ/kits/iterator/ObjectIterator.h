// Walks the objects of a page, layer by layer and each from the bottom up. A group is one object.
//
//     CPageIterator iterator(page, true, true);
//     ObjectRef object;
//     for (IteratorPosition position; iterator.Next(&object, &position);) ...
#pragma once

#include "Core/API/Types.h"

struct IteratorPosition {
    LayerRef layer;
    int32_t objectIndex = 0; // from 1
    int32_t reserved = 0;
};

class CDocIterator {
public:
    virtual ~CDocIterator() = default;

    virtual void Reset() = 0;
    virtual void GetPosition(IteratorPosition* result) const { *result = position; }
    // The walk goes on behind that object. -1 when its layer isn't among those walked.
    virtual int32_t SetPosition(const IteratorPosition& next) = 0;
    // 0 when the walk is over; the results stay as they are then.
    virtual int32_t Next(ObjectRef* object, IteratorPosition* place) = 0;
    // Begin drawing on the layer of the latest object, unless that is done; and end it.
    virtual void EnterLayer() = 0;
    virtual void LeaveLayer() = 0;

protected:
    IteratorPosition position;
};

// Leaves out hidden layers, helper objects, and what lies wholly on the facing page. With `printableTest`
// also layers and objects that aren't printed.
class CPageIterator : public CDocIterator {
public:
    CPageIterator(PageRef page, bool printableTest, bool skipGridAndGuideLayers);

    void Reset() override;
    int32_t SetPosition(const IteratorPosition& next) override;
    int32_t Next(ObjectRef* object, IteratorPosition* place) override;
    void EnterLayer() override;
    void LeaveLayer() override;

private:
    static constexpr LayerRef kNoLayer{-1};

    bool IsAdmitted(LayerRef layer) const;
    bool FindLayerFrom(int32_t first);
    bool IsClipped(ObjectRef object) const;

    PageRef page;
    int32_t layerCount;
    LayerRef currentLayer;
    int32_t objectCount = 0;
    int32_t layerIndex = 0;
    int32_t objectIndex = 0; // of the latest one
    LayerRef activeLayer = kNoLayer;
    bool printableTest, skipGridAndGuideLayers, clipToPage;
    FixedRect pageRect{};
};
