#include "Platform/Host/Ground/Files/EarlierFiles.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <filesystem>
#include <vector>

namespace {
const KnownSetting kReplace{"replace", 0, "yes, no", "no"};

struct StandIn {
    std::string folder, standsFor;
    std::vector<std::string> named; // also those that the user lets go
};
struct StandIns {
    std::vector<StandIn> all;
    std::string path, earlier; // of the latest file that was there already
};
} // namespace

StandInFolder::StandInFolder(const std::string& folder, const std::string& standsFor,
                             const std::string& named)
    : folder(folder) {
    State<StandIns>().all.push_back({folder, standsFor, {folder + named}});
    if (IsSettingGiven(kReplace.name)) TakeSetting(kReplace); // it may stand where nothing has to be replaced
}

StandInFolder::~StandInFolder() {
    StandIns& standIns = State<StandIns>();
    std::erase_if(standIns.all, [this](const StandIn& each) { return each.folder == folder; });
    if (standIns.all.empty()) standIns.path = standIns.earlier = "";
}

std::string FinalPathOf(const std::string& path) {
    for (const StandIn& each : State<StandIns>().all)
        if (path.starts_with(each.folder)) return each.standsFor + path.substr(each.folder.size());
    return path;
}

bool HasEarlierFile(const std::string& path) {
    StandIns& standIns = State<StandIns>();
    const auto in = std::ranges::find_if(standIns.all,
                                         [&](const StandIn& each) { return path.starts_with(each.folder); });
    if (in == standIns.all.end() || std::ranges::count(in->named, path)) return false;
    const std::string earlier = in->standsFor + path.substr(in->folder.size());
    std::error_code error;
    if (!std::filesystem::exists(earlier, error)) return false;
    standIns.path = path;
    standIns.earlier = earlier;
    return true;
}

Replacement MayReplaceEarlierFile(const std::string& question) {
    const auto& [all, path, earlier] = State<StandIns>();
    const std::string name = ModuleText(earlier.substr(earlier.rfind('/') + 1));
    if (name.empty() || question.find(name) == std::string::npos) return Replacement::kNotAsked;
    if (!IsSettingGiven(kReplace.name)) {
        ShowAlert((earlier + " is there already; with replace=yes it is replaced.").c_str(), "OK", "", "");
        return Replacement::kNo;
    }
    return *TakeSetting(kReplace) == "yes" ? Replacement::kYes : Replacement::kNo;
}

std::string ReplaceEarlierFile() {
    const std::string path = State<StandIns>().path;
    for (StandIn& in : State<StandIns>().all)
        if (path.starts_with(in.folder)) in.named.push_back(path);
    return path;
}
