#include "Platform/Host/Preferences/ScriptOptions.h"

#include "Platform/Host/Dialogs/Settings.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"

#include <cstring>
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
    TakeSetting(key); // so that the user is told which there are
    const std::string wanted = std::string(key) + '=';
    while (true) {
        options += std::strspn(options, ", ");
        if (!*options) return false;
        const size_t length = std::strcspn(options, ",");
        if (length >= wanted.size() && strncasecmp(options, wanted.c_str(), wanted.size()) == 0) {
            const std::string found(options + wanted.size(), length - wanted.size());
            if (size <= 0) return false;
            value[found.copy(value, size_t(size - 1))] = 0;
            return true;
        }
        options += length;
    }
}
} // namespace

void SetScriptOptions(const std::string& extension, const std::string& options) {
    State<Formats>().all.push_back({extension, char(options.empty()) + options});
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
    procs.IsDialogSuppressed = [] { return host->GetPlaybackMode() != kPlaybackOff; };
    procs.FindScriptOptions = FindScriptOptions;
    procs.GetScriptOptions = GetScriptOptions;
    procs.GetOptionValue = GetOptionValue;
}
