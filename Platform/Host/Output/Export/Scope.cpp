#include "Platform/Host/Output/Export/Scope.h"

#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/Export/WebFormats.h"

#include <algorithm>
#include <sstream>
#include <strings.h>

namespace {
constexpr char kAll[] = "all", kAllThatShow[] = "all that show";

// What the modules' formats have built. The usual scope comes first; it is the page where a file holds one.
constexpr struct {
    OwnerCode module;
    const char* scopes;
    const char* usualLayers;
    bool takesLayers; // is told them, else writes what the host shows
} kOffers[] = {
    {FourCC("gear"), "page, selection", kAllThatShow, true}, // pictures
    {FourCC("psdx"), "page, selection", kAllThatShow, true},
    {FourCC("EGIN"), "page, selection", kAllThatShow, true},
    {FourCC("DXFF"), "page, selection", kAll, true},
    {FourCC("MYEX"), "page, selection", kAllThatShow, false},
    {FourCC("zv35"), "document, selection", kAll, true},
    {FourCC(" PDF"), "document, page", kAllThatShow, false},
    {FourCC("HTML"), "document, page", kAllThatShow, false},
};

const auto* OfferOf(const FileFormatRecord& format) {
    const auto* const offer =
        std::ranges::find(kOffers, format.owner, [](const auto& each) { return each.module; });
    const bool hasPagesAsFrames = std::string_view(format.displayName).starts_with("GIF Animated");
    return offer == std::end(kOffers) || hasPagesAsFrames ? nullptr : offer;
}

std::string LayerList(const std::vector<Layer*>& layers) {
    std::string list;
    for (const Layer* const layer : layers)
        list += (list.empty() ? "" : ", ") +
                (layer->name.empty() ? std::to_string(layer->number.value) : layer->name);
    return list;
}

// The place is "page" or "document".
std::vector<int32_t> LayersOf(const std::string& names, const std::string& place, std::string& problem) {
    const std::vector<Layer*> all = place == "page" ? LayersOfPage() : LayersOfAllPages();
    std::vector<int32_t> layers{0};
    std::istringstream stream(names);
    for (std::string name; std::getline(stream >> std::ws, name, ',');) {
        const std::vector<Layer*> called = LayersCalled(name, all);
        if (called.empty())
            problem = "The " + place + " has no layer \"" + name + "\"; there are: " + LayerList(all) + ".";
        for (const Layer* const layer : called)
            if (!std::count(layers.begin() + 1, layers.end(), layer->number.value))
                layers.push_back(layer->number.value);
    }
    layers[0] = int32_t(layers.size()) - 1;
    return layers;
}
} // namespace

bool HoldsAllPages(const std::string& path) {
    std::string problem;
    const FileFormatRecord* const format = ChooseExportFormat(path, problem);
    if (!format) return false;
    const auto* const offer = OfferOf(*format);
    return !offer || std::string_view(offer->scopes).starts_with("document");
}

ExportScope GivenScope(const std::string& path, std::string& problem) {
    const FileFormatRecord* const format = ChooseExportFormat(path, problem);
    if (!format) return {};
    problem.clear();
    const auto* const offer = OfferOf(*format);
    if (!offer) return {};
    const std::string scopes = offer->scopes, usual = scopes.substr(0, scopes.find(','));
    const std::string* const scope = TakeSetting({"scope", 0, scopes, usual});
    const std::string* const names = TakeSetting({"layers", 0, "names or numbers", offer->usualLayers});
    if (scope && names) problem = "Either scope or layers says what is written, not both.";
    if (names) {
        ExportScope listed(offer->takesLayers ? kExportLayers : kExportPage);
        listed.layers = LayersOf(FromHostText(*names), usual, problem);
        return listed;
    }
    // What isn't offered is refused with the other wrong settings.
    const auto isWanted = [&](const char* name) {
        return scope && strcasecmp(scope->c_str(), name) == 0 && scopes.find(name) != std::string::npos;
    };
    if (isWanted("page") && usual != "page") return kExportCurrentPage;
    if (!isWanted("selection")) return {};
    if (CountMembers(kSelection) == 0) problem = "Nothing is selected.";
    return kExportSelection;
}

ExportedPart::ExportedPart(const ExportScope& scope) {
    State<RenderDefaults>().isSelection = scope.code == kExportSelection;
    if (scope.layers.empty()) return;
    for (const auto& page : CurrentDocument()->pages)
        for (PageLayer& shown : page->layers) {
            before.push_back({page->reference, shown.layer, shown.isVisible});
            const int32_t number = shown.layer->number.value;
            shown.isVisible = std::count(scope.layers.begin() + 1, scope.layers.end(), number) > 0;
        }
}

ExportedPart::~ExportedPart() {
    State<RenderDefaults>().isSelection = false;
    for (const auto& [page, layer, isVisible] : before)
        if (Page* const found = FindPage(page))
            for (PageLayer& shown : found->layers)
                if (shown.layer == layer) shown.isVisible = isVisible;
}
