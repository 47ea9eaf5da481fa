#include "Platform/Host/Ground/Settings.h"

#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <strings.h>

namespace {
constexpr struct {
    const char *key, *word;
} kWholeWords[] = {
    {"reso", "resolution"}, {"anti", "antialias"}, {"imgm", "mode"}, {"compres", "compression"}};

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

std::optional<double> NumberIn(const std::string& text) {
    char* end = nullptr;
    const double number = std::strtod(text.c_str(), &end);
    return end == text.c_str() ? std::nullopt : std::optional(number);
}

bool Fits(const std::string& alternative, const std::string& value) {
    const size_t to = alternative.find(" to ");
    const std::optional<double> number = NumberIn(value), first = NumberIn(alternative);
    if (to == std::string::npos || !first) // of several numbers the nearest may serve
        return IsSame(alternative, value) || (first && number);
    const bool isWhole = value.find_first_of(",%") == std::string::npos; // "1,200" isn't 1, nor "50%" 50
    return number && isWhole && *number >= *first &&
           *number <= NumberIn(alternative.substr(to + 4)).value_or(*first);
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
        *same = setting; // a module knows its options better than the host, which came first
    const auto found =
        std::ranges::find_if(settings, [&](const auto& given) { return IsCalled(setting, given.first); });
    return found == settings.end() ? nullptr : &found->second;
}

std::string WhyUnfit(const KnownSetting& setting, const std::string& value) {
    constexpr char kComma[] = ", ";
    const std::string& values = setting.values;
    const bool isRange = NumberIn(values) && values.find(" to ") != std::string::npos;
    if ((values.find(kComma) == std::string::npos && !isRange) || values.find(" or ") != std::string::npos)
        return "";
    for (size_t start = 0; start < values.size();) {
        const size_t end = std::min(values.find(kComma, start), values.size());
        if (Fits(values.substr(start, end - start), value)) return "";
        start = end + 2;
    }
    return NameToGive(setting) + " can't be \"" + value + "\": it takes " + values + ".";
}

std::string WhySettingsAreUnfit() {
    for (const KnownSetting& setting : KnownSettings())
        for (const auto& [name, value] : GivenSettings())
            if (!setting.item && IsCalled(setting, name))
                if (const std::string why = WhyUnfit(setting, value); !why.empty()) return why;
    return "";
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
    const bool isOther = first != KnownSettings().end() && first->item != setting.item;
    return setting.name.empty() || isOther ? std::to_string(setting.item) : setting.name;
}

std::string ScriptKeyOf(const std::string& name) {
    for (const auto& [key, word] : kWholeWords)
        if (IsSame(name, word)) return key;
    return name;
}
