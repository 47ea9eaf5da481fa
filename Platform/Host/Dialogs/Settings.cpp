#include "Platform/Host/Dialogs/Settings.h"

#include "Platform/Host/State.h"

#include <algorithm>
#include <strings.h>

namespace {
struct Known {
    std::string name;
    int32_t item;

    bool operator==(const Known&) const = default;
    bool IsCalled(const std::string& given) const {
        return strcasecmp(name.c_str(), given.c_str()) == 0 || (item && std::to_string(item) == given);
    }
};

struct Given {
    Settings settings;
    std::vector<Known> known;
};
} // namespace

void GiveSettings(const Settings& settings) {
    State<Given>().settings = settings;
}

const std::string* TakeSetting(const std::string& name, int32_t item) {
    Given& given = State<Given>();
    const Known known{name, item};
    if (std::ranges::find(given.known, known) == given.known.end()) given.known.push_back(known);
    const auto found = std::ranges::find_if(
        given.settings, [&](const auto& setting) { return known.IsCalled(setting.first); });
    return found == given.settings.end() ? nullptr : &found->second;
}

Settings UnknownSettings() {
    const Given& given = State<Given>();
    Settings unknown = given.settings;
    std::erase_if(unknown, [&given](const auto& setting) {
        return std::ranges::any_of(given.known,
                                   [&](const Known& known) { return known.IsCalled(setting.first); });
    });
    return unknown;
}

std::vector<std::string> KnownSettings() {
    std::vector<std::string> names;
    for (const auto& [name, item] : State<Given>().known) {
        const bool isTaken = name.empty() || std::ranges::find(names, name) != names.end();
        names.push_back(isTaken ? std::to_string(item) : name);
    }
    return names;
}
