// The file's layers, as layers of one page or as slides.
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <cstring>

namespace {
// The layer at a position of the current page, which is made when it isn't there; 0 when that fails.
LayerRef ApplyLayerRecord(const LegacyDocState& state, int32_t number, int32_t position) {
    const LayerRecord record = state.GetLayer(number);
    const LayerRef layer = Pages().CountPageLayers({}) < position ? Pages().NewPageLayer({}, position)
                                                                  : Pages().GetNthPageLayer({}, position);
    Pages().SetLayerVisibleOnPage({}, layer, record.isVisible);
    Pages().SetLayerPrintableOnPage({}, layer, record.isVisible);
    Pages().SetLayerLocked(layer, false);
    Pages().SetLayerDimmedOnPage({}, layer, record.isDimmed);
    if (record.hasColor) {
        const ColorSpec color = ToColor(record.color);
        Pages().SetLayerColor(layer, &color);
    }
    Pages().SetLayerName(layer, state.Characters(CountedText(record.name)).c_str());
    return layer;
}

bool ConvertLayer(Reader& reader, int32_t number, int32_t position) {
    return Pages().SetCurrentLayer(ApplyLayerRecord(reader.state, number, position)) == kNoError &&
           ConvertLayerObjects(reader, number);
}

// Where the next of the file's layers goes. The document's grid and guides take no objects.
int32_t NextDrawingLayer(int32_t position) {
    for (LayerRef layer; (layer = Pages().GetNthPageLayer({}, ++position));)
        if (!Pages().IsGridLayer(layer) && !Pages().IsGuideLayer(layer)) break;
    return position;
}

void StoreShowSettings(const ShowSettings& show) {
    constexpr int32_t kOffset = 28;
    const int16_t values[] = {1, show.flags, show.time};
    const PrefResourceRef entry = host->GetPrefResource(FourCC("SlSh"), 0);
    if (entry && host->GetPrefResourceSize(entry) >= kOffset + int32_t(sizeof values))
        std::memcpy(static_cast<uint8_t*>(host->GetPrefResourcePtr(entry)) + kOffset, values, sizeof values);
}
} // namespace

bool ConvertByLayers(Reader& reader, int32_t layersBelow) {
    int32_t position = layersBelow;
    for (int32_t number = 1; number <= reader.state.layers.Count(); ++number) {
        position = NextDrawingLayer(position);
        if (!ConvertLayer(reader, number, position)) return false;
    }
    return true;
}

bool ConvertIntoSlides(Reader& reader, const std::optional<ShowSettings>& found) {
    const ShowSettings show = found.value_or(ShowSettings());
    const PageRef shared = Pages().GetPageEntry(kSharedPages, 1);
    int32_t slides = 0;
    for (int32_t number = 1; number <= reader.state.layers.Count(); ++number) {
        const bool isMaster = number == show.masterLayer && shared;
        PageRef page = isMaster ? shared : Pages().GetNthPage(++slides);
        if (!page) page = Pages().InsertPage(slides - 1);
        if (!page || Pages().SetCurrentPage(page)) return false;
        const PageSettings settings{1, 10, 0, show.flags, show.time * 100, Pages().GetNthPageLayer(page, 1)};
        Pages().SetPageSettings(page, &settings);
        if (!ConvertLayer(reader, number, 1)) return false;
        for (int32_t i = 1; shared && !isMaster && i <= Pages().CountPageLayers(shared); ++i)
            if (Pages().InsertPageLayer(page, Pages().GetNthPageLayer(shared, i), i)) break;
    }
    Pages().SetCurrentPage(Pages().GetNthPage(1));
    Pages().SetCurrentLayer(Pages().GetNthPageLayer({}, Pages().CountPageLayers({})));
    if (found) StoreShowSettings(show);
    return true;
}
