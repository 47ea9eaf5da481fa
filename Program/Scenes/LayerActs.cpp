// The layers of the current page.
#include "Platform/Host/Desk/Commands/LayerCommands.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Program/Scenes/Player.h"

#include <algorithm>

namespace {
std::string Described(const Layer* layer) {
    const std::string number = std::to_string(layer->number.value);
    return layer->name.empty() ? number : layer->name + " (" + number + ")";
}

Words DescribedAll(const std::vector<Layer*>& layers) {
    Words names;
    std::ranges::transform(layers, std::back_inserter(names), Described);
    return names;
}

void Choose(const std::string& name) {
    const std::vector<Layer*> called = LayersCalled(FromHostText(name));
    if (called.size() > 1)
        throw Failure("Several layers are called \"" + name + "\": " + Listed(DescribedAll(called)) + ".");
    if (called.empty())
        throw Failure("The page has no layer \"" + name +
                      "\"; there are: " + Listed(DescribedAll(LayersOfPage())) + ".");
    ChooseLayer(*called.front());
}

constexpr struct {
    const char* name;
    void (*run)();
} kOfTheChosen[] = {
    {"lock", [] { LockLayer(true); }},
    {"unlock", [] { LockLayer(false); }},
    {"hide", [] { ShowLayer(false); }},
    {"show", [] { ShowLayer(true); }},
    {"delete", DeleteLayer},
};

void OfLayers(Player&, const Words& words) {
    const std::string name = words.size() > 1 ? ToHostText(words[1]) : "";
    if (words[0] == "new") return MakeLayer(name);
    if (words[0] == "name" && words.size() > 1) return NameLayer(name);
    if (words.size() > 1)
        throw Failure("It is: layer new [NAME], layer name NAME, layer NUMBER, or layer NAME in quotes.");
    if (LayersOfPage().empty()) throw Failure("The page has no layer.");
    const auto* const act =
        std::ranges::find(kOfTheChosen, words[0], [](const auto& each) { return each.name; });
    act == std::end(kOfTheChosen) ? Choose(words[0]) : act->run();
}
} // namespace

Acts LayerActs() {
    return {{"layer", "new [NAME], NUMBER, NAME, name NAME, lock, unlock, hide, show or delete", 1, 2,
             Act::kAtRest, OfLayers}};
}
