// The grid and the guides of pages.
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>

namespace {
Layer* FindSpecial(PageRef reference, bool Layer::*kind) {
    const Page* page = FindPage(reference);
    if (!page) return nullptr;
    const auto found =
        std::ranges::find_if(page->layers, [&](const PageLayer& shown) { return shown.layer->*kind; });
    return found == page->layers.end() ? nullptr : found->layer;
}

// A page has one of each; a second call answers the first.
LayerRef NewSpecial(PageRef page, bool Layer::*kind, const char* name) {
    if (const Layer* known = FindSpecial(page, kind)) return known->number;
    const LayerRef made = NewPageLayer(page, CountPageLayers(page) + 1);
    if (Layer* layer = FindLayer(made)) {
        layer->*kind = true;
        layer->name = name;
        SetLayerPrintableOnPage(page, made, false);
    }
    return made;
}

bool HasPageGrid(PageRef page) {
    return FindSpecial(page, &Layer::isGrid);
}

LayerRef NewPageGrid(PageRef page) {
    return NewSpecial(page, &Layer::isGrid, "Grid");
}

bool HasPageGuides(PageRef page) {
    return FindSpecial(page, &Layer::isGuides);
}

LayerRef NewPageGuides(PageRef page) {
    return NewSpecial(page, &Layer::isGuides, "Guides");
}

Status SetPageGrid(PageRef reference, const PageGrid* grid) {
    Page* page = FindPage(reference);
    if (!page || !HasPageGrid(reference)) return kBadParameter;
    page->grid = *grid;
    RedrawDocument();
    return kNoError;
}

int32_t AddPageGuide(PageRef reference, int32_t kind, Fixed position) {
    Page* page = FindPage(reference);
    if (!page || !HasPageGuides(reference) || (kind != 1 && kind != 2)) return 0;
    page->guides.push_back({kind, position});
    RedrawDocument();
    return int32_t(page->guides.size());
}

Status SetGuidesLocked(PageRef page, bool isLocked) {
    Layer* layer = FindSpecial(page, &Layer::isGuides);
    if (!layer) return kBadParameter;
    layer->isLocked = isLocked;
    return kNoError;
}

Status SetGuidesSnap(PageRef reference, bool snaps) {
    Page* page = FindPage(reference);
    if (!page) return kBadParameter;
    page->guidesSnap = snaps;
    return kNoError;
}
} // namespace

void BuildGuides() {
    auto& suite = HostSuite<GuideSuite>("KTR ZV Guide Suite", 1);
    suite.HasPageGrid = HasPageGrid;
    suite.NewPageGrid = NewPageGrid;
    suite.NewPageGuides = NewPageGuides;
    suite.HasPageGuides = HasPageGuides;
    suite.SetPageGrid = SetPageGrid;
    suite.AddPageGuide = AddPageGuide;
    suite.SetGuidesLocked = SetGuidesLocked;
    suite.SetGuidesSnap = SetGuidesSnap;
    hostGlobals->hostServices->guides = &suite;
}
