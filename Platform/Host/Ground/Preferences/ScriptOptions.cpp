#include "Platform/Host/Ground/Preferences/ScriptOptions.h"

#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <sstream>
#include <strings.h>
#include <vector>

namespace {
struct Format {
    std::string extension;
    std::string record; // a ScriptOptions
};
struct Formats {
    std::vector<Format> all;
};

int32_t GetPlaybackMode() {
    constexpr int32_t kPlaying = 2;
    return State<Formats>().all.empty() ? 0 : kPlaying;
}

int32_t FindScriptOptions(int32_t, const ScriptOptionKey* key) {
    const auto& formats = State<Formats>().all;
    for (const char* extension : {key->extension, ""})
        for (size_t i = 0; i < formats.size(); ++i)
            if (strcasecmp(formats[i].extension.c_str(), extension) == 0) return int32_t(i) + 1;
    return 0;
}

const ScriptOptions* GetScriptOptions(int32_t, int32_t index) {
    const auto& formats = State<Formats>().all;
    if (index < 1 || size_t(index) > formats.size()) return nullptr;
    return reinterpret_cast<const ScriptOptions*>(formats[size_t(index - 1)].record.c_str());
}

bool GetOptionValue(const char* key, const char* options, char* value, int32_t size) {
    const std::string found = OptionValue(options, key);
    // So that the user is told which keys there are, also of those that no module has described.
    if (std::ranges::count(KnownSettings(), key, &KnownSetting::name) == 0)
        TakeSetting(KnownSetting{key, 0, "a value for scripts", found});
    if (found.empty() || size <= 0) return false;
    value[found.copy(value, size_t(size - 1))] = 0;
    return true;
}

// Some formats put blanks between their options: "a=1 b=2".
std::string WithCommas(std::string options) {
    bool isInValue = false;
    for (size_t i = 0; i < options.size(); ++i) {
        const size_t next = options[i] == ' ' ? options.find_first_of(" ,=", i + 1) : options.npos;
        if (isInValue && next != options.npos && options[next] == '=') options[i] = ',';
        if (options[i] == '=' || options[i] == ',') isInValue = options[i] == '=';
    }
    return options;
}
} // namespace

bool HasBlanksBetweenOptions(const std::string& options) {
    return WithCommas(options) != options;
}

std::string OptionValue(const std::string& options, const std::string& key) {
    const std::string wanted = key + '=';
    std::istringstream list(WithCommas(options));
    for (std::string option; std::getline(list >> std::ws, option, ',');)
        if (strncasecmp(option.c_str(), wanted.c_str(), wanted.size()) == 0)
            return option.substr(wanted.size());
    return "";
}

void SetScriptOptions(const std::string& extension, const std::string& options) {
    State<Formats>().all.push_back({extension, char(options.empty()) + options});
}

void ForgetScriptOptions() {
    State<Formats>().all.clear();
}

std::string ScriptOptionsOf(const std::string& extension) {
    ScriptOptionKey key{8, {}};
    extension.copy(key.extension, sizeof key.extension - 1);
    const ScriptOptions* options =
        GetScriptOptions(kPlaybackScript, FindScriptOptions(kPlaybackScript, &key));
    return options && !options->hasNone ? options->text : "";
}

void BuildScriptOptions(HostProcs& procs) {
    procs.GetPlaybackMode = GetPlaybackMode;
    procs.IsDialogSuppressed = [] { return GetPlaybackMode() != kPlaybackOff; };
    procs.FindScriptOptions = FindScriptOptions;
    procs.GetScriptOptions = GetScriptOptions;
    procs.DescribeOption = [](const char* key, const char* values, const char* usual) {
        TakeSetting(KnownSetting{key, 0, values, usual});
    };
    procs.GetOptionValue = GetOptionValue;
}
