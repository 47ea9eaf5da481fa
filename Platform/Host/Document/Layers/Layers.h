// Making and removing pages and layers; nobody is told.
#pragma once

#include "Core/API/Layers.h"
#include "Platform/Host/Document/Objects/Model.h"

class AbsentPage;

constexpr size_t kLongestName = 127; // of a page or a layer, for modules

// A page with one empty layer, at a place of the document's pages from 0.
Page* AddPage(Document& document, size_t index);

// A page without layers that isn't among the document's pages yet.
std::unique_ptr<Page> NewEmptyPage(Document& document);

// A layer that no page shows yet, after all others.
Layer* AddLayer(Document& document);

// Numbers the layers and brings the document's record up to date.
void NumberLayers(Document& document);

// Those of the current page, or of all pages, that hold objects, and not guides or a grid; the lowest first.
std::vector<Layer*> LayersOfPage();
std::vector<Layer*> LayersOfAllPages();

// The ones among them that a person means by a number or a name, which is in UTF-8.
std::vector<Layer*> LayersCalled(const std::string& name, const std::vector<Layer*>& among = LayersOfPage());

// Whether the current layer takes new objects; the user is told when it is locked or hidden.
bool MayDraw();

// The chosen layer stays if the page shows it and it takes new objects; else it is the topmost that does.
void ChooseUsableLayer(Document& document);

void DisposeObjectsOf(const Layer& layer);

// Once it is locked or hidden, since its objects can't be reached any more.
void DeselectObjectsOf(const Layer& layer);

// Turns to a page that has the object, unless the current one does.
void ShowPageOf(ObjectRef object);

// While one lives, pages are turned in passing, as to write them. The page, layer and objects that one works
// on stay chosen.
class [[nodiscard]] PassingPages {
public:
    PassingPages();
    PassingPages(const PassingPages&) = delete;
    PassingPages& operator=(const PassingPages&) = delete;
    ~PassingPages();

private:
    const PageRef page;
    const LayerRef layer;
};

// While one lives, the document has only the page in front, as for a file of that page alone. Nothing is
// deleted, so that texts which go on there from other pages stay as they are.
class [[nodiscard]] FrontPageAlone {
public:
    FrontPageAlone();
    FrontPageAlone(const FrontPageAlone&) = delete;
    FrontPageAlone& operator=(const FrontPageAlone&) = delete;
    ~FrontPageAlone();

private:
    Document& document;
    const bool wasModified;
    std::vector<std::unique_ptr<AbsentPage>> others;
};

// Operations that modules get too: Core/API/Layers.h tells what they do.
int32_t CountPageLayers(PageRef page);
LayerRef GetNthPageLayer(PageRef page, int32_t index);
LayerRef NewPageLayer(PageRef page, int32_t position);
Status RemovePageLayer(PageRef page, LayerRef layer);
LayerRef GetCurrentLayer();
Status SetCurrentLayer(LayerRef layer);
bool IsLayerEditable(LayerRef layer);
bool IsLayerLocked(LayerRef layer);
bool IsGridLayer(LayerRef layer);
bool IsGuideLayer(LayerRef layer);
bool IsLayerPrintableOnPage(PageRef page, LayerRef layer);
Status SetLayerPrintableOnPage(PageRef page, LayerRef layer, bool isPrintable);
PageRef GetCurrentPage();
Status SetCurrentPage(PageRef page);
LayerRef GetObjectLayer(ObjectRef object);
bool FindObjectPlace(PageRef page, ObjectRef object, ObjectPlace* place);
Status InsertObjectAtPlace(const ObjectPlace* place, ObjectRef object);
Status SetLayerName(LayerRef layer, const char* name);
Status SetLayerLocked(LayerRef layer, bool isLocked);
bool IsLayerVisibleOnPage(PageRef page, LayerRef layer);
Status SetLayerVisibleOnPage(PageRef page, LayerRef layer, bool isVisible);

void BuildPages(PageSuite& suite);
void BuildLayersOfPages(PageSuite& suite);
void BuildPlaces(PageSuite& suite);
void BuildGuides();
void BuildPageTurns(DocumentProcs& procs);
