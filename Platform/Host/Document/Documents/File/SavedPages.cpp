// A document's settings, and its layers and pages without their objects.
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Documents/File/SavedDocument.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>

namespace {
constexpr size_t kMostLayers = INT16_MAX; // DocumentRecord.layerCount

// What of the record tells of the open document isn't saved.
DocumentRecord WithStateOf(const DocumentRecord& state, DocumentRecord record) {
    record.document = state.document;
    record.objectLimit = state.objectLimit;
    record.layerCount = state.layerCount;
    record.currentLayer = state.currentLayer;
    record.selectionState = state.selectionState;
    record.rulerPage = state.rulerPage;
    record.drawingFlag = state.drawingFlag;
    record.connectorCheck = state.connectorCheck;
    record.wasImported = state.wasImported;
    record.windowRect = state.windowRect;
    record.textFont = state.textFont; // a number that only the open document knows
    return record;
}

// Modules divide by the unit, copy names by their length and pick a grid by its index.
bool IsSound(const DocumentRecord& record) {
    const auto fits = [](const GridRecord& grid) { return grid.unitName[0] < sizeof grid.unitName; };
    return record.measuringUnit > 0 && record.unitName[0] < sizeof record.unitName && fits(record.grid) &&
           std::ranges::all_of(record.grids, fits) && size_t(record.gridIndex) < std::size(record.grids) &&
           std::ranges::count(record.unitLabel, 0) > 0;
}

void WriteLayer(const Layer& layer, ObjectWriter& writer) {
    writer.Text(layer.name);
    writer.Maybe(layer.color);
    for (const bool flag : {layer.isLocked, layer.isShared, layer.isGrid, layer.isGuides}) writer.Value(flag);
}

void ReadLayer(Layer& layer, ObjectReader& reader) {
    layer.name = FromHostText(reader.Text());
    layer.color = reader.Maybe<ColorSpec>();
    for (bool* flag : {&layer.isLocked, &layer.isShared, &layer.isGrid, &layer.isGuides})
        *flag = reader.Flag();
}

void WritePage(const Page& page, ObjectWriter& writer) {
    const PageGrid& grid = page.grid;
    writer.Text(page.name);
    for (const bool flag : {page.isShared, page.guidesSnap, grid.isVisible}) writer.Value(flag);
    writer.Value(page.rulerOrigin);
    writer.Value(page.settings);
    for (const int32_t value : {grid.spacingH, grid.spacingV, grid.snapsH, grid.snapsV, grid.style})
        writer.Value(value);
    for (const double value : {grid.divisionsH, grid.divisionsV}) writer.Value(value);
    writer.Count(page.guides.size());
    for (const Guide& guide : page.guides) writer.Value(guide);
    writer.Count(page.layers.size());
    for (const PageLayer& shown : page.layers) {
        writer.Value(shown.layer->number);
        for (const bool flag : {shown.isVisible, shown.isPrintable, shown.isDimmed}) writer.Value(flag);
    }
}

using Layers = std::vector<std::unique_ptr<Layer>>;

// Null for a number that names none; they count from 1.
template <class T> T* Numbered(const std::vector<std::unique_ptr<T>>& all, int32_t number) {
    return size_t(number) - 1 < all.size() ? all[size_t(number) - 1].get() : nullptr;
}

void ReadPage(Page& page, const Layers& layers, ObjectReader& reader) {
    PageGrid& grid = page.grid;
    page.name = FromHostText(reader.Text());
    for (bool* flag : {&page.isShared, &page.guidesSnap, &grid.isVisible}) *flag = reader.Flag();
    page.rulerOrigin = reader.Value<ZVFixedPoint>();
    page.settings = reader.Value<PageSettings>();
    for (int32_t* value : {&grid.spacingH, &grid.spacingV, &grid.snapsH, &grid.snapsV, &grid.style})
        *value = reader.Value<int32_t>();
    for (double* value : {&grid.divisionsH, &grid.divisionsV}) *value = reader.Value<double>();
    reader.Each([&] { page.guides.push_back(reader.Value<Guide>()); });
    std::set<const Layer*> seen;
    reader.Each([&] {
        PageLayer& shown = page.layers.emplace_back();
        shown.layer = Numbered(layers, reader.Value<int32_t>());
        for (bool* flag : {&shown.isVisible, &shown.isPrintable, &shown.isDimmed}) *flag = reader.Flag();
        if (!shown.layer || !seen.insert(shown.layer).second) reader.Fail();
    });
}

int32_t NumberOfPage(const Document& document, PageRef page) {
    for (size_t i = 0; i < document.pages.size(); ++i)
        if (document.pages[i]->reference == page) return int32_t(i + 1);
    return 0;
}
} // namespace

void WriteSettings(const Document& document, ObjectWriter& writer) {
    writer.Value(WithStateOf({}, document.record));
    writer.Value(document.kind);
    writer.Value(document.width);
    writer.Value(document.height);
    writer.Value(document.paperColor);
    writer.Value(document.hasFacingPages);
    writer.Maybe(document.axes);
    writer.Count(document.scales.size());
    for (const DrawingScale& scale : document.scales) writer.Value(scale);
    writer.Count(document.properties.size());
    for (const auto& [key, text] : document.properties) {
        writer.Value(key.first);
        writer.Value(key.second);
        writer.Text(text);
    }
}

void ReadSettings(Document& document, ObjectReader& reader) {
    const DocumentRecord record = WithStateOf(document.record, reader.Value<DocumentRecord>());
    const auto kind = reader.Value<int16_t>();
    const auto width = reader.Value<Fixed>(), height = reader.Value<Fixed>();
    if (!IsSound(record) || width <= 0 || height <= 0) reader.Fail();
    if (!reader.IsGood()) return;
    document.record = record;
    document.record.unitCode = CodeOfUnit(record.measuringUnit); // old files have that of inches
    document.kind = kind;
    SetSize(document, width, height);
    document.paperColor = reader.Value<ColorSpec>();
    document.hasFacingPages = reader.Flag();
    document.axes = reader.Maybe<Matrix>();
    reader.Each([&] {
        DrawingScale& scale = document.scales.emplace_back(reader.Value<DrawingScale>());
        scale.name[sizeof scale.name - 1] = 0;
    });
    reader.Each([&] {
        const auto set = reader.Value<int32_t>(), number = reader.Value<int32_t>();
        document.properties[{set, number}] = FromHostText(reader.Text());
    });
}

void WritePages(const Document& document, ObjectWriter& writer) {
    writer.Count(document.layers.size());
    for (const auto& layer : document.layers) WriteLayer(*layer, writer);
    writer.Count(document.pages.size());
    for (const auto& page : document.pages) WritePage(*page, writer);
    writer.Value(NumberOfPage(document, document.currentPage->reference));
    writer.Value(NumberOfPage(document, document.record.rulerPage));
    writer.Value(document.currentLayer ? document.currentLayer->number : LayerRef{});
}

// The document keeps its empty page unless all is well.
void ReadPages(Document& document, ObjectReader& reader) {
    Layers layers;
    reader.Each([&] {
        Layer& layer = *layers.emplace_back(std::make_unique<Layer>());
        layer.document = &document;
        ReadLayer(layer, reader);
    });
    std::vector<std::unique_ptr<Page>> pages;
    reader.Each([&] { ReadPage(*pages.emplace_back(NewEmptyPage(document)), layers, reader); });
    Page* const current = Numbered(pages, reader.Value<int32_t>());
    const Page* const rulerPage = Numbered(pages, reader.Value<int32_t>());
    Layer* const currentLayer = Numbered(layers, reader.Value<int32_t>());
    const auto isOrdinary = [](const auto& page) { return !page->isShared; };
    if (!current || pages[0]->isShared || !std::ranges::is_partitioned(pages, isOrdinary) ||
        layers.size() > kMostLayers)
        reader.Fail();
    if (!reader.IsGood()) return;
    document.pages = std::move(pages);
    document.layers = std::move(layers);
    document.currentPage = current;
    document.currentLayer = currentLayer;
    document.record.rulerPage = rulerPage ? rulerPage->reference : PageRef{};
    NumberLayers(document);
}
