#include "Platform/Host/Ground/Preferences/Settings.h"

#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <strings.h>

namespace {
constexpr struct {
    const char *key, *word;
} kWholeWords[] = {{"reso", "resolution"}, {"anti", "antialias"}, {"compres", "compression"}};

struct Given {
    Settings settings;
    std::vector<KnownSetting> known;
};

bool IsSame(const std::string& a, const std::string& b) {
    return strcasecmp(a.c_str(), b.c_str()) == 0;
}

bool IsCalled(const KnownSetting& setting, const std::string& given) {
    return IsSame(setting.name, given) ||
           (setting.item ? std::to_string(setting.item) == given : IsSame(setting.name, ScriptKeyOf(given)));
}
} // namespace

void GiveSettings(const Settings& settings) {
    State<Given>().settings = settings;
}

const Settings& GivenSettings() {
    return State<Given>().settings;
}

bool IsSettingGiven(const std::string& name) {
    return std::ranges::any_of(GivenSettings(), [&](const auto& given) { return IsSame(given.first, name); });
}

const std::string* TakeSetting(const KnownSetting& setting) {
    auto& [settings, known] = State<Given>();
    const auto isSame = [&](const KnownSetting& each) {
        return each.name == setting.name && each.item == setting.item;
    };
    const auto same = std::ranges::find_if(known, isSame);
    if (same == known.end())
        known.push_back(setting);
    else if (!setting.item && !setting.values.empty())
        same->values = setting.values; // a module knows its options better than the host, which came first
    const auto found =
        std::ranges::find_if(settings, [&](const auto& given) { return IsCalled(setting, given.first); });
    return found == settings.end() ? nullptr : &found->second;
}

Settings UnknownSettings() {
    Settings unknown = GivenSettings();
    std::erase_if(unknown, [](const auto& given) {
        return std::ranges::any_of(KnownSettings(),
                                   [&](const KnownSetting& known) { return IsCalled(known, given.first); });
    });
    return unknown;
}

const std::vector<KnownSetting>& KnownSettings() {
    return State<Given>().known;
}

std::vector<KnownSetting> ExchangeKnownSettings(std::vector<KnownSetting> known) {
    return std::exchange(State<Given>().known, std::move(known));
}

std::string NameToGive(const KnownSetting& setting) {
    if (!setting.item) {
        const auto whole =
            std::ranges::find(kWholeWords, setting.name, [](const auto& each) { return each.key; });
        return whole == std::end(kWholeWords) ? setting.name : whole->word;
    }
    const auto first = std::ranges::find(KnownSettings(), setting.name, &KnownSetting::name);
    return setting.name.empty() || first->item != setting.item ? std::to_string(setting.item) : setting.name;
}

std::string ScriptKeyOf(const std::string& name) {
    for (const auto& [key, word] : kWholeWords)
        if (IsSame(name, word)) return key;
    return name;
}
