#include "Program/ManyFiles.h"

#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Platform/Host/Ground/Tables.h"
#include "Program/Workers.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>
#include <sys/resource.h>

namespace fs = std::filesystem;

namespace {
// Into a folder, under its own name and with the ending that was asked for.
FileJob JobFor(const std::string& input, const fs::path& folder) {
    if (input == kStandardStream)
        throw Failure("Standard input has no name for a file in " + folder.string() + ": name the file.");
    fs::path name = fs::path(input).filename();
    if (!TargetKind().empty()) name.replace_extension(TargetKind());
    return {input, folder / name};
}

std::vector<FileJob> JobsFor(const Words& inputs, const std::string& folder) {
    std::vector<FileJob> jobs;
    std::map<fs::path, std::string> taken; // by what
    for (const std::string& input : inputs) taken.emplace(fs::weakly_canonical(input), input);
    for (const std::string& input : inputs) {
        const FileJob& job = jobs.emplace_back(JobFor(input, folder));
        const auto [place, isFree] = taken.emplace(fs::weakly_canonical(job.target), input);
        if (isFree) continue;
        const bool isInput = fs::weakly_canonical(place->second) == place->first;
        throw Failure(isInput ? "The result of " + input + " would replace the input " + place->second +
                                    ": name another folder."
                              : "The results of " + place->second + " and " + input + " would both be " +
                                    job.target + ".");
    }
    return jobs;
}

// Who names a file for several wants them together in it.
std::string HowToNameFolder(const std::string& target) {
    const std::string start =
        "Several files go into a folder, and " + target + " is none: name one last, such as ";
    std::error_code error;
    const bool isTaken = target == kStandardStream || fs::exists(target, error);
    if (!fs::path(target).has_extension()) return start + (isTaken ? "results" : target) + "/.";
    return start + "results/. For an album or an animation a scene makes them the pages of one file, as "
                   "Samples/Scenes/album.scene does.";
}

// One that is made for the results goes again when there are none.
class ResultFolder {
public:
    explicit ResultFolder(const std::string& path) : path(path) {
        std::error_code error;
        isNew = fs::create_directories(path, error);
        if (error) throw Failure("The folder " + path + " can't be made: " + error.message() + ".");
    }
    ~ResultFolder() {
        std::error_code isUsed;
        if (isNew) fs::remove(path, isUsed);
    }
    ResultFolder(const ResultFolder&) = delete;
    ResultFolder& operator=(const ResultFolder&) = delete;

    void LeaveToOthers() { isNew = false; }

private:
    const fs::path path;
    bool isNew;
};

// What a process returns to between two files, so that each is worked on as if it were alone.
class Beginning {
public:
    // Of the memory that a picture of more than some ten megapixels takes, not all comes back until its
    // process ends.
    bool IsNear() const {
        constexpr long kMuch = 40 << 10; // kilobytes
        return PeakMemory() - memory < kMuch;
    }

    void Return() const {
        while (host->HasActiveDocument()) CloseFrontDocument();
        GiveSettings(settings);
        ExchangeKnownSettings(known);
        ForgetAlerts();
        ForgetDialogs();
    }

private:
    static long PeakMemory() { // in kilobytes
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss;
    }

    const Settings settings = GivenSettings();
    const std::vector<KnownSetting> known = KnownSettings();
    const long memory = PeakMemory();
};
} // namespace

bool MeansFolder(const std::string& name) {
    std::error_code error;
    return name.ends_with('/') || fs::is_directory(name, error);
}

void DoEach(const Words& files, const std::function<void(const FileJob& job)>& work, Traces traces) {
    const Words inputs(files.begin(), files.end() - 1);
    const std::string& target = files.back();
    if (inputs.size() == 1) CheckIsNoFolder(inputs[0]); // among several it is left out, like any that fails
    if (!MeansFolder(target)) {
        if (inputs.size() > 1) throw Failure(HowToNameFolder(target));
        CheckTarget(target);
        return work({inputs[0], target});
    }
    static std::vector<FileJob> jobs; // not freed at the end: each process would copy its pages for that
    jobs = JobsFor(inputs, target);
    ResultFolder folder(target);
    for (const FileJob& job : jobs) CheckTarget(job.target);
    if (jobs.size() == 1) return work(jobs[0]);

    Workers workers(inputs);
    if (const std::optional<size_t> first = workers.Begin()) {
        folder.LeaveToOthers();
        const Beginning beginning;
        for (std::optional<size_t> job = first; job;) {
            work(jobs[*job]);
            CheckSettings();
            job = traces == Traces::kNone && beginning.IsNear() ? workers.TakeNext() : std::nullopt;
            if (job) beginning.Return();
        }
        return;
    }
    // What a file changed is written by its process, and the settings were for those.
    LeavePreferencesAlone();
    GiveSettings({});
    StopIfAsked();
    if (!workers.HaveSucceeded()) throw ReportedFailure();
}
