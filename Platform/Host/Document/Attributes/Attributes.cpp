#include "Platform/Host/Document/Attributes/Attributes.h"

#include "Core/API/Undo.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <unordered_map>

namespace {
// The attributes that are there from the beginning, under references that never change.
constexpr AttributeRef kBlackFill{1}, kWhiteFill{2};
constexpr AttributeRef kProcessInks[4] = {{3}, {4}, {5}, {6}};
constexpr const char* kProcessNames[4] = {"Process Cyan", "Process Magenta", "Process Yellow",
                                          "Process Black"};

struct Attributes {
    std::vector<std::unique_ptr<Attribute>> all; // by reference, from 1
    std::vector<int32_t> unused;
    std::unordered_map<std::string, int32_t> plain; // plain colours and pens by their bytes

    Attributes();
};

// Attributes without anything but a small record of the host's own are shared: a drawing of very many objects
// has few colours. Empty for others.
std::string KeyOf(const Attribute& attribute) {
    const bool isPlain = attribute.kind == kFillColor && attribute.name.empty() && !attribute.dash &&
                         !attribute.style && attribute.startArrow.empty() && attribute.endArrow.empty();
    return isPlain ? std::string(attribute.data.begin(), attribute.data.end()) : std::string();
}

Attribute SolidFill(const ColorSpec& color, const char* name) {
    const auto* const bytes = reinterpret_cast<const uint8_t*>(&color);
    return {kFillColor, {bytes, bytes + sizeof(color)}, name, {}, {}, {}, {}, 1};
}

Attributes::Attributes() {
    ColorSpec color;
    for (const uint16_t level : {0, 0xFFFF}) {
        MakeGrayColor(level, &color);
        all.push_back(std::make_unique<Attribute>(SolidFill(color, "")));
    }
    for (int ink = 0; ink < 4; ++ink) {
        const auto amount = [&](int which) { return uint16_t(which == ink ? 0xFFFF : 0); };
        MakeCMYKColor({amount(0), amount(1), amount(2), amount(3)}, &color);
        all.push_back(std::make_unique<Attribute>(SolidFill(color, kProcessNames[ink])));
    }
}
} // namespace

void RetainAttribute(AttributeRef reference) {
    if (Attribute* attribute = FindAttribute(reference)) ++attribute->uses;
}

void ReleaseAttribute(AttributeRef reference) {
    Attribute* attribute = FindAttribute(reference);
    if (!attribute || --attribute->uses > 0) return;
    // A style is given up by ReleaseObjectStyle.
    if (attribute->style) return;
    Attributes& attributes = State<Attributes>();
    if (const auto shared = attributes.plain.find(KeyOf(*attribute));
        shared != attributes.plain.end() && shared->second == reference.value)
        attributes.plain.erase(shared);
    attributes.all[size_t(reference.value) - 1] = nullptr;
    attributes.unused.push_back(reference.value);
}

Attribute* FindAttribute(AttributeRef reference) {
    const auto& all = State<Attributes>().all;
    const size_t index = size_t(reference.value) - 1;
    return index < all.size() ? all[index].get() : nullptr;
}

AttributeRef AddAttribute(Attribute attribute) {
    Attributes& attributes = State<Attributes>();
    const std::string key = KeyOf(attribute);
    if (const auto known = attributes.plain.find(key); !key.empty() && known != attributes.plain.end())
        // Its record may have been written to since, and another may have taken its place.
        if (Attribute* shared = FindAttribute({known->second}); shared && KeyOf(*shared) == key) {
            ++shared->uses;
            return {known->second};
        }
    attribute.uses = 1;
    auto kept = std::make_unique<Attribute>(std::move(attribute));
    int32_t value;
    if (attributes.unused.empty()) {
        attributes.all.push_back(std::move(kept));
        value = int32_t(attributes.all.size());
    } else {
        value = attributes.unused.back();
        attributes.unused.pop_back();
        attributes.all[size_t(value) - 1] = std::move(kept);
    }
    if (!key.empty()) attributes.plain[key] = value;
    return {value};
}

void BuildAttributes(HostProcs& procs) {
    procs.RetainAttribute = RetainAttribute;
    procs.ReleaseAttribute = ReleaseAttribute;
    procs.KeepWhileNamed = KeepWhileNamed;
    BuildColors(procs);
    BuildFills(procs);
    BuildLineStyles(procs);

    HostGlobals& globals = *hostGlobals;
    procs.MakeGrayColor(0, &globals.standardColor);
    procs.MakeGrayColor(0xFFFF, &globals.whiteColorSpec);
    procs.MakeGrayColor(0xC000, &globals.shadeColor);
    globals.blackFill = kBlackFill;
    globals.processCyan = kProcessInks[0];
    globals.processMagenta = kProcessInks[1];
    globals.processYellow = kProcessInks[2];
    globals.processBlack = kProcessInks[3];
}
