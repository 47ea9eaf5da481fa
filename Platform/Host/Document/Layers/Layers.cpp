#include "Platform/Host/Document/Layers/Layers.h"

#include "Platform/Host/Document/Layers/LayerUndo.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>

Layer* AddLayer(Document& document) {
    document.layers.push_back(std::make_unique<Layer>());
    document.layers.back()->document = &document;
    NumberLayers(document);
    return document.layers.back().get();
}

void NumberLayers(Document& document) {
    int32_t number = 0;
    for (const auto& layer : document.layers) layer->number = {++number};
    document.record.layerCount = int16_t(number);
    document.record.currentLayer = document.currentLayer ? document.currentLayer->number : LayerRef{};
}

static void AddLayersOf(const Page& page, std::vector<Layer*>& layers) {
    for (const PageLayer& shown : page.layers)
        if (!shown.layer->isGuides && !shown.layer->isGrid && !std::ranges::count(layers, shown.layer))
            layers.push_back(shown.layer);
}

std::vector<Layer*> LayersOfPage() {
    std::vector<Layer*> layers;
    if (const Page* const page = FindPage({})) AddLayersOf(*page, layers);
    return layers;
}

std::vector<Layer*> LayersOfAllPages() {
    std::vector<Layer*> layers;
    if (const Document* const document = CurrentDocument())
        for (const auto& page : document->pages) AddLayersOf(*page, layers);
    return layers;
}

static std::u16string InSmallLetters(const std::string& name) {
    std::u16string letters = FromUTF8(name);
    std::ranges::transform(letters, letters.begin(), ToSmall);
    return letters;
}

std::vector<Layer*> LayersCalled(const std::string& name, const std::vector<Layer*>& among) {
    std::vector<Layer*> called;
    const auto take = [&](auto isMeant) {
        if (called.empty()) std::ranges::copy_if(among, std::back_inserter(called), isMeant);
    };
    take([&](const Layer* layer) { return InSmallLetters(layer->name) == InSmallLetters(name); });
    take([&](const Layer* layer) { return std::to_string(layer->number.value) == name; });
    return called;
}

bool MayDraw() {
    const LayerRef layer = GetCurrentLayer();
    if (IsLayerEditable(layer)) return true;
    ShowAlert(IsLayerLocked(layer) ? "The layer is locked." : "The layer is hidden.", "OK", "", "");
    return false;
}

void DisposeObjectsOf(const Layer& layer) {
    while (const Object* object = layer.objects.At(layer.objects.Count() - 1))
        DisposeObject(object->reference);
}

static PageLayer* FindOnPage(PageRef page, LayerRef layer) {
    Page* found = FindPage(page);
    if (!found) return nullptr;
    const auto shown = std::ranges::find(found->layers, FindLayer(layer), &PageLayer::layer);
    return shown == found->layers.end() ? nullptr : &*shown;
}

int32_t CountPageLayers(PageRef reference) {
    const Page* page = FindPage(reference);
    return page ? int32_t(page->layers.size()) : 0;
}

LayerRef GetNthPageLayer(PageRef reference, int32_t index) {
    const Page* page = FindPage(reference);
    return page && size_t(index) - 1 < page->layers.size() ? page->layers[size_t(index) - 1].layer->number
                                                           : LayerRef{};
}

static int32_t CountDocumentLayers() {
    const Document* document = CurrentDocument();
    return document ? int32_t(document->layers.size()) : 0;
}

static LayerRef GetNthDocumentLayer(int32_t index) {
    return FindLayer({index}) ? LayerRef{index} : LayerRef{};
}

static Status PutOnPage(Page& page, Layer& layer, int32_t position) {
    if (std::ranges::find(page.layers, &layer, &PageLayer::layer) != page.layers.end()) return kBadParameter;
    const size_t index = std::min(size_t(std::max(position, 1)) - 1, page.layers.size());
    page.layers.insert(page.layers.begin() + ptrdiff_t(index), {&layer});
    Document& document = *page.document;
    if (!document.currentLayer && document.currentPage == &page) SetCurrentLayer(document, layer);
    NoteDocumentChange();
    return kNoError;
}

LayerRef NewPageLayer(PageRef reference, int32_t position) {
    Page* page = FindPage(reference);
    if (!page) return {};
    Layer* layer = AddLayer(*page->document);
    PutOnPage(*page, *layer, position);
    if (IsChangeOpen()) RecordNewLayer(*page, *layer);
    return layer->number;
}

static Status InsertPageLayer(PageRef pageReference, LayerRef layerReference, int32_t position) {
    Page* page = FindPage(pageReference);
    Layer* layer = FindLayer(layerReference);
    if (!page || !layer) return kBadParameter;
    layer->isShared = true;
    return PutOnPage(*page, *layer, position);
}

static void DeleteLayer(Document& document, Layer& layer) {
    TellFollowers(&Follower::LayerGone, layer);
    DisposeObjectsOf(layer);
    if (document.currentLayer == &layer) {
        document.currentLayer = nullptr;
        ChooseUsableLayer(document);
    }
    std::erase_if(document.layers, [&](const auto& each) { return each.get() == &layer; });
    NumberLayers(document);
}

Status RemovePageLayer(PageRef pageReference, LayerRef layerReference) {
    Page* page = FindPage(pageReference);
    Layer* layer = FindLayer(layerReference);
    if (!page || !layer || !FindOnPage(pageReference, layerReference)) return kBadParameter;
    Document& document = *page->document;
    std::erase_if(page->layers, [&](const PageLayer& shown) { return shown.layer == layer; });
    const bool isShown = std::ranges::any_of(document.pages, [&](const auto& each) {
        return std::ranges::find(each->layers, layer, &PageLayer::layer) != each->layers.end();
    });
    if (!isShown) DeleteLayer(document, *layer);
    NoteDocumentChange();
    RedrawDocument();
    return kNoError;
}

LayerRef GetCurrentLayer() {
    const Document* document = CurrentDocument();
    return document && document->currentLayer ? document->currentLayer->number : LayerRef{};
}

static Status SetCurrentLayerRef(LayerRef reference) {
    Layer* layer = FindLayer(reference);
    if (!layer) return kBadParameter;
    SetCurrentLayer(*layer->document, *layer);
    return kNoError;
}

static void GetLayerName(LayerRef reference, char* name) {
    const Layer* layer = FindLayer(reference);
    GiveName(layer ? layer->name : "", name, kLongestName);
}

Status SetLayerName(LayerRef reference, const char* name) {
    Layer* layer = FindLayer(reference);
    if (!layer) return kBadParameter;
    layer->name = FromHostText(name);
    NoteDocumentChange();
    return kNoError;
}

namespace {
bool GetLayerColor(LayerRef reference, ColorSpec* color) {
    const Layer* layer = FindLayer(reference);
    if (!layer || !layer->color) return false;
    *color = *layer->color;
    return true;
}

Status SetLayerColor(LayerRef reference, const ColorSpec* color) {
    Layer* layer = FindLayer(reference);
    if (!layer) return kBadParameter;
    layer->color = color ? std::optional(*color) : std::nullopt;
    NoteDocumentChange();
    return kNoError;
}

// The yes/no properties of a layer, and of a layer on one page.
template <bool LayerState::*kFlag> bool Is(LayerRef reference) {
    const Layer* layer = FindLayer(reference);
    return layer && layer->*kFlag;
}
template <bool LayerState::*kFlag> Status Set(LayerRef reference, bool value) {
    Layer* layer = FindLayer(reference);
    if (!layer) return kBadParameter;
    layer->*kFlag = value;
    NoteDocumentChange();
    return kNoError;
}
template <bool PageLayer::*kFlag> bool IsOnPage(PageRef page, LayerRef layer) {
    const PageLayer* shown = FindOnPage(page, layer);
    return shown && shown->*kFlag;
}
template <bool PageLayer::*kFlag> Status SetOnPage(PageRef page, LayerRef layer, bool value) {
    PageLayer* shown = FindOnPage(page, layer);
    if (!shown) return kBadParameter;
    if (shown->*kFlag == value) return kNoError;
    shown->*kFlag = value;
    NoteDocumentChange();
    RedrawDocument();
    return kNoError;
}
} // namespace

bool IsLayerEditable(LayerRef reference) {
    return FindLayer(reference) && !Is<&Layer::isLocked>(reference) &&
           IsOnPage<&PageLayer::isVisible>({}, reference);
}

static bool IsLayerOnPage(PageRef page, LayerRef layer) {
    return FindOnPage(page, layer);
}

Status SetCurrentLayer(LayerRef layer) {
    return SetCurrentLayerRef(layer);
}

bool IsLayerLocked(LayerRef layer) {
    return Is<&Layer::isLocked>(layer);
}

bool IsGridLayer(LayerRef layer) {
    return Is<&Layer::isGrid>(layer);
}

bool IsGuideLayer(LayerRef layer) {
    return Is<&Layer::isGuides>(layer);
}

bool IsLayerPrintableOnPage(PageRef page, LayerRef layer) {
    return IsOnPage<&PageLayer::isPrintable>(page, layer);
}

Status SetLayerPrintableOnPage(PageRef page, LayerRef layer, bool isPrintable) {
    return SetOnPage<&PageLayer::isPrintable>(page, layer, isPrintable);
}

Status SetLayerLocked(LayerRef layer, bool isLocked) {
    return Set<&Layer::isLocked>(layer, isLocked);
}

bool IsLayerVisibleOnPage(PageRef page, LayerRef layer) {
    return IsOnPage<&PageLayer::isVisible>(page, layer);
}

Status SetLayerVisibleOnPage(PageRef page, LayerRef layer, bool isVisible) {
    return SetOnPage<&PageLayer::isVisible>(page, layer, isVisible);
}

void DeselectObjectsOf(const Layer& layer) {
    std::vector<ObjectRef> objects = SelectedObjects();
    if (std::erase_if(objects, [&](ObjectRef object) { return LayerOf(*FindObject(object)) == &layer; }))
        SelectObjects(objects);
}

void BuildLayersOfPages(PageSuite& suite) {
    suite.CountPageLayers = CountPageLayers;
    suite.GetNthPageLayer = GetNthPageLayer;
    suite.CountDocumentLayers = CountDocumentLayers;
    suite.GetNthDocumentLayer = GetNthDocumentLayer;
    suite.NewPageLayer = NewPageLayer;
    suite.InsertPageLayer = InsertPageLayer;
    suite.RemovePageLayer = RemovePageLayer;
    suite.GetCurrentLayer = GetCurrentLayer;
    suite.SetCurrentLayer = SetCurrentLayer;
    suite.GetLayerName = GetLayerName;
    suite.SetLayerName = SetLayerName;
    suite.GetLayerColor = GetLayerColor;
    suite.SetLayerColor = SetLayerColor;
    suite.IsLayerLocked = IsLayerLocked;
    suite.SetLayerLocked = SetLayerLocked;
    suite.IsLayerEditable = IsLayerEditable;
    suite.IsGridLayer = IsGridLayer;
    suite.IsGuideLayer = IsGuideLayer;
    suite.IsSharedLayer = Is<&Layer::isShared>;
    suite.SetLayerShared = Set<&Layer::isShared>;
    suite.IsLayerOnPage = IsLayerOnPage;
    suite.IsLayerVisibleOnPage = IsLayerVisibleOnPage;
    suite.SetLayerVisibleOnPage = SetLayerVisibleOnPage;
    suite.IsLayerPrintableOnPage = IsLayerPrintableOnPage;
    suite.SetLayerPrintableOnPage = SetLayerPrintableOnPage;
    suite.IsLayerDimmedOnPage = IsOnPage<&PageLayer::isDimmed>;
    suite.SetLayerDimmedOnPage = SetOnPage<&PageLayer::isDimmed>;
}

void BuildLayers(HostProcs&) {
    auto& suite = HostSuite<PageSuite>("KTR ZV Page Suite", 1);
    BuildPages(suite);
    BuildLayersOfPages(suite);
    BuildPlaces(suite);
    hostGlobals->hostServices->pages = &suite;
    BuildGuides();
}
