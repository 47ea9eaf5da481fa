// Pages, their layers, and what lies on them.
//
// Layers are numbered from 1 through the document, and a LayerRef is that number: removing a layer renumbers
// those after it. A layer lies on one page, or is shared by several. Everything counts from 1 here, in
// drawing order: the last layer of a page and the last object of a layer are on top.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Types.h"

// Where an object lies. A record with only the layer set stands for the top of that layer.
struct ObjectPlace {
    LayerRef layer;
    int32_t position; // from 1; 0 for the top
    ObjectRef object;
};
static_assert(sizeof(ObjectPlace) == 12);

// Kinds of page, for the operations that count by kind.
constexpr int32_t kOrdinaryPages = 1;
constexpr int32_t kSharedPages = 2; // whose layers other pages show: masters, the background of slides
constexpr int32_t kAllPages = 4;
constexpr int32_t kSlides = 20;

constexpr int16_t kPageSingle = 1;
constexpr int16_t kPageLeft = 2;
constexpr int16_t kPageRight = 3;

// What a slide does when it is shown.
struct PageSettings {
    int16_t transition;
    int16_t speed;
    int16_t direction;
    int16_t flags;
    int32_t duration; // hundredths of a second
    LayerRef layer;
};

// The "KTR ZV Page Suite", version 1. A page of 0 is the current one.
struct PageSuite {
    int32_t (*CountPages)();
    PageRef (*GetNthPage)(int32_t number);

    // 0 after the last page.
    PageRef (*GetNextPage)(PageRef page);

    // New objects, layers, grids and guides go to the current page.
    PageRef (*GetCurrentPage)();
    Status (*SetCurrentPage)(PageRef page);

    // Adds a page with one layer after the page of that number, 0 for the front; 0 when it fails.
    PageRef (*InsertPage)(int32_t after);

    // Deletes the page with the layers that lie on it alone. The last page of a document stays.
    Status (*DeletePage)(PageRef page);

    // The pages of a kind.
    int32_t (*CountPageEntries)(int32_t kind);
    PageRef (*GetPageEntry)(int32_t kind, int32_t index);
    int32_t (*GetPageEntryIndex)(int32_t kind, PageRef page); // 0 when the page isn't of the kind

    // The name has 127 characters at most and may be empty.
    void (*GetPageName)(PageRef page, char* name);
    Status (*SetPageName)(PageRef page, const char* name);

    // The page's rectangle in document coordinates, and the zero point of its rulers.
    void (*GetPageFrame)(PageRef page, FixedRect* frame);
    void (*GetPageRulerOrigin)(PageRef page, Fixed* horizontal, Fixed* vertical);

    bool (*IsPageEditable)(PageRef page);
    bool (*IsSharedPage)(PageRef page);
    bool (*IsFacingPage)(PageRef page); // lies in a spread
    int16_t (*GetPageSide)(PageRef page);

    // How long a frame or slide is shown, in hundredths of a second.
    int32_t (*GetPageFrameDelay)(PageRef page);
    Status (*SetPageFrameDelay)(PageRef page, int32_t delay);
    void (*GetPageSettings)(PageRef page, PageSettings* settings);
    Status (*SetPageSettings)(PageRef page, const PageSettings* settings);

    // Layers of a page, guide and grid layers included.
    int32_t (*CountPageLayers)(PageRef page);
    LayerRef (*GetNthPageLayer)(PageRef page, int32_t index);
    int32_t (*CountDocumentLayers)();
    LayerRef (*GetNthDocumentLayer)(int32_t index);

    // Makes a layer on the page; the position is from 1, and one after the last adds it on top. 0 when it
    // fails.
    LayerRef (*NewPageLayer)(PageRef page, int32_t position);

    // Shows a layer that exists already on another page too.
    Status (*InsertPageLayer)(PageRef page, LayerRef layer, int32_t position);

    // Takes a layer off a page; one that no page shows any more is deleted with its objects.
    Status (*RemovePageLayer)(PageRef page, LayerRef layer);

    // New objects go to the top of the current layer.
    LayerRef (*GetCurrentLayer)();
    Status (*SetCurrentLayer)(LayerRef layer);

    // The name has 127 characters at most and may be empty.
    void (*GetLayerName)(LayerRef layer, char* name);
    Status (*SetLayerName)(LayerRef layer, const char* name);

    // The colour in which a layer's objects are outlined while they are edited. 0 when it has none of its
    // own.
    bool (*GetLayerColor)(LayerRef layer, ColorSpec* color);
    Status (*SetLayerColor)(LayerRef layer, const ColorSpec* color); // null for none

    // A protected layer takes no new objects and its own can't be changed.
    bool (*IsLayerLocked)(LayerRef layer);
    Status (*SetLayerLocked)(LayerRef layer, bool isLocked);

    // Neither locked nor invisible on the current page.
    bool (*IsLayerEditable)(LayerRef layer);

    bool (*IsGridLayer)(LayerRef layer);
    bool (*IsGuideLayer)(LayerRef layer);
    bool (*IsSharedLayer)(LayerRef layer);
    Status (*SetLayerShared)(LayerRef layer, bool isShared);

    // What holds for a layer on one page.
    bool (*IsLayerOnPage)(PageRef page, LayerRef layer);
    bool (*IsLayerVisibleOnPage)(PageRef page, LayerRef layer);
    Status (*SetLayerVisibleOnPage)(PageRef page, LayerRef layer, bool isVisible);
    bool (*IsLayerPrintableOnPage)(PageRef page, LayerRef layer);
    Status (*SetLayerPrintableOnPage)(PageRef page, LayerRef layer, bool isPrintable);
    bool (*IsLayerDimmedOnPage)(PageRef page, LayerRef layer);
    Status (*SetLayerDimmedOnPage)(PageRef page, LayerRef layer, bool isDimmed);

    // The objects that lie directly on a layer; a group counts as one.
    int32_t (*CountLayerObjects)(LayerRef layer);
    ObjectRef (*GetNthLayerObject)(LayerRef layer, int32_t index);

    // The layer of an object or of the group that holds it, 0 when it isn't in the document.
    LayerRef (*GetObjectLayer)(ObjectRef object);

    // Moves an object to the top of another layer.
    Status (*MoveObjectToLayer)(ObjectRef object, LayerRef layer);

    // Finds an object, or the group that holds it, on a page; 0 when it lies elsewhere.
    bool (*FindObjectPlace)(PageRef page, ObjectRef object, ObjectPlace* place);

    // Put an object at a place of the drawing order, and take it out without deleting it.
    Status (*InsertObjectAtPlace)(const ObjectPlace* place, ObjectRef object);
    Status (*TakeObjectFromPlace)(const ObjectPlace* place);
};

// The guides and grid of a page, in the "KTR ZV Guide Suite", version 1.
struct GuideSuite {
    bool (*HasPageGrid)(PageRef page);

    // Makes the grid or guide layer of the page, which must be the current one. 0 when it fails.
    LayerRef (*NewPageGrid)(PageRef page);
    LayerRef (*NewPageGuides)(PageRef page);
    bool (*HasPageGuides)(PageRef page);

    Status (*SetPageGrid)(PageRef page, const struct PageGrid* grid);

    // Adds a guide: kind 1 is horizontal, 2 vertical. Answers its index from 1, 0 when it fails.
    int32_t (*AddPageGuide)(PageRef page, int32_t kind, Fixed position);
    Status (*SetGuidesLocked)(PageRef page, bool isLocked);
    Status (*SetGuidesSnap)(PageRef page, bool snaps);
};

struct PageGrid {
    bool isVisible;
    Fixed spacingH, spacingV;
    double divisionsH, divisionsV;
    int32_t snapsH, snapsV;
    int32_t style;
};

struct LayerProcs {};

struct LayerGlobals {};
