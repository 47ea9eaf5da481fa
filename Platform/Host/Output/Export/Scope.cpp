#include "Platform/Host/Output/Export/Scope.h"

#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Output/Export/WebFormats.h"

#include <algorithm>
#include <sstream>
#include <strings.h>

namespace {
constexpr char kShown[] = "all that show";

// What the modules' formats have built. The usual scope comes first; it is the page where a file holds one.
constexpr struct {
    OwnerCode module;
    const char* scopes;
    const char* layers; // that a file gets when none are named; null where none can be
} kOffers[] = {
    {FourCC("gear"), "page, selection", kShown}, // pictures
    {FourCC("psdx"), "page, selection", kShown},      {FourCC("EGIN"), "page, selection", kShown},
    {FourCC("DXFF"), "page, selection", "all"},       {FourCC("MYEX"), "page, selection", nullptr},
    {FourCC("zv35"), "document, selection", nullptr}, {FourCC(" PDF"), "document, page", nullptr},
    {FourCC("HTML"), "document, page", nullptr},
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

std::vector<int32_t> LayersOf(const std::string& names, std::string& problem) {
    std::vector<int32_t> layers{0};
    std::istringstream stream(names);
    for (std::string name; std::getline(stream >> std::ws, name, ',');) {
        const std::vector<Layer*> called = LayersCalled(name);
        if (called.empty())
            problem = "The page has no layer \"" + name + "\"; there are: " + LayerList(LayersOfPage()) + ".";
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
    const std::string* const names =
        offer->layers ? TakeSetting({"layers", 0, "names or numbers", offer->layers}) : nullptr;
    if (scope && names) problem = "Either scope or layers says what is written, not both.";
    if (names) {
        ExportScope listed(kExportLayers);
        listed.layers = LayersOf(*names, problem);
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
