// Settings that are given by name before anything asks for them, as on a command line. Who takes settings
// asks for each that it knows: an item of a dialog, a file format, a filter.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

using Settings = std::vector<std::pair<std::string, std::string>>; // names, in capitals or not, and values

void GiveSettings(const Settings& settings);
const Settings& GivenSettings();
bool IsSettingGiven(const std::string& name);

// A setting that something has asked for.
struct KnownSetting {
    std::string name;
    int32_t item = 0;        // an item of a dialog is known by its number too
    std::string values = ""; // for people: "1 to 100"; empty when nothing is known of them
    std::string usual = "";
};

// The value that was given, null when there is none.
const std::string* TakeSetting(const KnownSetting& setting);
inline const std::string* TakeSetting(const std::string& name, int32_t item = 0) {
    return TakeSetting(KnownSetting{name, item});
}

// A sentence when the setting doesn't take the value, by what its values say: a range such as "0 to 100", or
// words with commas between them. Empty when it does, or when nobody can tell.
std::string WhyUnfit(const KnownSetting& setting, const std::string& value);

// The same for the first of the given settings that doesn't suit who asked for it, other than items of
// dialogs.
std::string WhySettingsAreUnfit();

// The settings that nothing has asked for yet, and all that something has asked for.
Settings UnknownSettings();
const std::vector<KnownSetting>& KnownSettings();
std::vector<KnownSetting> ExchangeKnownSettings(std::vector<KnownSetting> known);

// How the user reaches one of those: by its name, or by its number when it has no name of its own.
std::string NameToGive(const KnownSetting& setting);

// The options of file formats have short keys, some of which also go by a whole word: "resolution" is "reso".
// Other names stay as they are.
std::string ScriptKeyOf(const std::string& name);
