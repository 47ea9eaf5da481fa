// Documents as the host's own code sees them: pages, layers and objects.
//
//     for (Layer* layer : CurrentDocument()->currentPage->layers)
//         for (Object& object : layer->objects)
//             Draw(object, PlacedMatrix(object));
//
// Reading is free for all. Whatever changes an object goes through the operations that modules use, too
// (Objects.h and its neighbours), since they tell who follows objects.
#pragma once

#include "Core/API/Attributes.h"
#include "Core/API/Documents.h"
#include "Core/API/Layers.h"
#include "Core/API/ObjectGeometry.h"
#include "Core/API/Objects.h"
#include "Platform/Host/Document/Objects/ObjectOrder.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct Document;
struct Layer;
struct Page;

// What another domain keeps with an object: a text, an image. It goes with the object.
struct ObjectContents {
    virtual ~ObjectContents() = default;
    virtual std::unique_ptr<ObjectContents> Copy() const = 0;
    // Whether their changes are recorded by themselves, so that those of the object leave them alone.
    virtual bool HasOwnChanges() const { return false; }
    // Memory, where it may be much.
    virtual size_t Size() const { return 0; }
};

// An optional value that takes no more room than a pointer while there is none.
template <class T> class Rare {
public:
    Rare() = default;
    Rare(const std::optional<T>& value) : kept(value ? std::make_unique<T>(*value) : nullptr) {}
    Rare(const Rare& other) : kept(other ? std::make_unique<T>(*other) : nullptr) {}
    Rare& operator=(Rare other) {
        kept = std::move(other.kept);
        return *this;
    }
    explicit operator bool() const { return kept != nullptr; }
    const T& operator*() const { return *kept; }
    const T* operator->() const { return kept.get(); }

private:
    std::unique_ptr<T> kept;
};

// What only few objects have.
struct ObjectExtras {
    std::optional<Matrix> matrix;
    Rare<Matrix> paintMatrices[2]; // of the fill and the pen
    Rare<BoxGeometry> paintBoxes[2];
    std::string name;
    ObjectTransparency transparency{255, 1};
    AttributeRef style;
    uint32_t styleMask = 0;
    ZVFixedPoint rotationOffset{0, 0};
    ObjectRef next = kNoObject; // see SetNextObject
    // Parts of this object, which lie in its coordinates: one whose fill makes it transparent, and a path
    // within which it is drawn.
    ObjectRef mask = kNoObject, clip = kNoObject;
    ObjectRef clipPath = kNoObject; // such a path that is an object like others
    bool isClipPath = false;        // of some object
    OwnerCode toolDataOwner = 0;
    std::vector<uint8_t> toolData;
    std::vector<LinkRef> links;
};

constexpr ObjectRef ObjectExtras::*kObjectParts[] = {&ObjectExtras::mask, &ObjectExtras::clip};

// What undo keeps of an object and puts back.
struct ObjectState {
    ObjectHeader header;
    Fixed values[2]; // kInfoFirst and kInfoSecond
    OwnerCode owner;
    Block<uint8_t> data;
    int32_t dataSize;
    std::unique_ptr<ObjectContents> contents;
    std::unique_ptr<ObjectExtras> extras;
};

struct Object : ObjectState {
    ObjectRef reference; // 0 while the place in the table is free
    int16_t locks;
    int16_t undoUses;            // steps that can bring it back
    uint32_t looks;              // rises whenever it is to be drawn anew
    bool isWithdrawn;            // deleted, and kept only for undo
    mutable bool boundsAreStale; // of a group whose members changed
    Document* document;
    Object* group;                        // that it is a member of
    ObjectOrder::Place place;             // in the group or its layer; in none while it lies nowhere
    ObjectOrder::Place selected;          // in the selection of its document
    std::unique_ptr<ObjectOrder> members; // of groups and composites

    bool IsSelected() const { return selected.Order(); }
};

struct LayerObjects : ObjectOrder {
    explicit LayerObjects(Layer* layer) : layer(layer) {}
    Layer* const layer;
};

// What undo keeps of a layer and of a page and puts back.
struct LayerState {
    std::string name;
    std::optional<ColorSpec> color;
    bool isLocked = false;
    bool isShared = false;
    bool isGrid = false;
    bool isGuides = false;
};

struct Layer : LayerState {
    LayerRef number; // changes when a layer before it goes
    Document* document;
    LayerObjects objects{this};
};

// A layer as one page shows it.
struct PageLayer {
    Layer* layer;
    bool isVisible = true;
    bool isPrintable = true;
    bool isDimmed = false;
};

struct Guide {
    int32_t kind; // 1 horizontal, 2 vertical
    Fixed position;
};

struct PageState {
    std::string name;
    bool isShared = false;
    ZVFixedPoint rulerOrigin{0, 0};
    PageSettings settings{};
    std::vector<PageLayer> layers; // the lowest first
    PageGrid grid{};
    std::vector<Guide> guides;
    bool guidesSnap = true;
};

struct Page : PageState {
    PageRef reference;
    Document* document;
};

struct DocResource {
    OwnerCode type;
    int32_t number;
    std::vector<uint8_t> data;
};

struct Document {
    DocumentRef reference;
    DocumentRecord record{};
    HWND window;      // null while it has none
    std::string name; // of its file, as people see it; empty for a new one
    int16_t kind = kDocumentIllustration;
    Fixed width, height;
    ColorSpec paperColor;
    bool hasFacingPages = false;
    bool isModified = false;
    bool notesChanges = true;                   // see ExchangeDocumentFlag
    int32_t updates = 1;                        // 0 while nothing is redrawn
    std::vector<FixedRect> dirtyAreas;          // to be redrawn; whoever redraws them empties this
    std::optional<Matrix> axes;                 // the drawing axes when they are turned or scaled
    std::vector<std::unique_ptr<Page>> pages;   // shared ones after the ordinary ones
    std::vector<std::unique_ptr<Layer>> layers; // by number
    Page* currentPage;
    Layer* currentLayer;
    ObjectOrder selection{&Object::selected}; // in the order in which they were selected
    std::map<int32_t, DocResource> resources;
    int32_t latestResource = 0;
    std::vector<DrawingScale> scales;
    std::vector<AttributeRef> styles; // for objects to follow, each with a use of the document's
    std::map<std::pair<int32_t, int32_t>, std::string> properties; // by set and number, in UTF-8
};

// Adds to what of a document is to be redrawn.
void MarkForRedraw(Document& document, const FixedRect& area);
void MarkForRedraw(const Object& object, bool withHandles);

// Null when no document is open.
Document* CurrentDocument();
const std::vector<std::unique_ptr<Document>>& OpenDocuments();

// These answer null for what doesn't exist; a page of 0 is the current one. kSelection is no object: see
// CurrentDocument()->selection.
Document* FindDocument(DocumentRef reference);
Page* FindPage(PageRef reference);
Layer* FindLayer(LayerRef reference);
Object* FindObject(ObjectRef reference);

// The layer on which an object or the group around it lies; null when it lies nowhere.
Layer* LayerOf(const Object& object);

// The kind without the mark of hidden objects.
int16_t PlainKind(const Object& object);

// Drawn at all: neither hidden nor shown by an editor instead.
bool IsDrawn(const Object& object);

// From an object's own coordinates to the page's, with the transformations of all groups around it. Empty
// when none applies.
std::optional<Matrix> PlacedMatrix(const Object& object);

// How far an object reaches has three answers.
//
// Its frame is what people see, drag and align, before the matrix or on the page. That of a line is put in
// order, and that of a group is worked out when members changed.
FixedRect LocalBounds(const Object& object);
FixedRect PlacedBounds(const Object& object);

// Nothing of it shows beyond its outer bounds, neither letters nor corners nor line ends. They are quick and
// generous: for whoever passes objects over, marks them for redraw or makes room to draw them.
FixedRect OuterBounds(const Object& object);

// What is painted of it, within its clips, is exact and takes as long as to draw it: for pictures and files
// that end where the object does. PaintedBounds in Views/PaintedBounds.h.

// The points of a polygon or Bezier path; null for other objects and damaged data.
const PointList* PointsIn(const Object& object);
