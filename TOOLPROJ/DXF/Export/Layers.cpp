#include "Core/API/Layers.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

#include <cctype>

namespace {
constexpr size_t kLongestName = 31;

const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

int16_t ColorIndex(const ColorSpec& color) {
    RGBColor rgb;
    host->ColorToRGB(&color, &rgb);
    return RgbToDxfColor(rgb);
}
} // namespace

std::vector<LayerRef> DxfExportLayers() {
    const ExportFileParams& request = *dxfWriter.requestParams;
    std::vector<LayerRef> layers;
    if (request.scope == kExportLayers && request.layers) {
        for (int32_t i = 1; i <= request.layers[0]; ++i) layers.push_back({request.layers[i]});
    } else if (request.scope == kExportPage || request.scope == kExportSelection) {
        const PageRef page = Pages().GetCurrentPage();
        const int32_t count = request.scope == kExportPage ? Pages().CountPageLayers(page) : 1;
        for (int32_t i = 1; i <= count; ++i) layers.push_back(Pages().GetNthPageLayer(page, i));
    }
    return layers;
}

bool exportLayerTest(LayerRef layer) {
    const PageRef page = Pages().GetCurrentPage();
    return Pages().IsLayerOnPage(page, layer) && !Pages().IsGridLayer(layer) && !Pages().IsGuideLayer(layer);
}

static std::string PlainName(LayerRef layer) {
    char name[128] = "";
    Pages().GetLayerName(layer, name);
    std::string result;
    for (const char* c = name; *c && result.size() < kLongestName; ++c)
        if ((uint8_t(*c) < 128 && std::isalnum(uint8_t(*c))) || *c == '-' || *c == '_')
            result += char(std::toupper(uint8_t(*c)));
    return result.empty() ? "LAYER" + std::to_string(layer.value) : result;
}

std::string DxfLayerName(LayerRef layer) {
    std::string& name = dxfWriter.layerNames[layer.value];
    if (!name.empty()) return name;
    const std::string plain = name = PlainName(layer);
    for (int number = 2; !dxfWriter.usedLayerNames.insert(name).second; ++number) {
        const std::string ending = '-' + std::to_string(number);
        name = plain.substr(0, kLongestName - ending.size()) + ending;
    }
    return name;
}

int16_t DxfLayerColor(LayerRef layer) {
    ColorSpec color;
    if (!Pages().GetLayerColor(layer, &color)) return kDxfBlack;
    const int16_t index = ColorIndex(color);
    return index < 1 ? kDxfBlack : index;
}

void SetDxfLayerName(LayerRef layer) {
    dxfWriter.layerName = DxfLayerName(layer);
    ColorSpec own;
    dxfWriter.layerColorIndex.reset();
    if (Pages().GetLayerColor(layer, &own)) dxfWriter.layerColorIndex = DxfLayerColor(layer);
}

int16_t GetPenColorIndex(const ColorSpec& color) {
    return dxfWriter.layerColorIndex ? *dxfWriter.layerColorIndex : ColorIndex(color);
}
