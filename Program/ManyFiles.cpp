#include "Program/ManyFiles.h"

#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Program/Workers.h"

#include <algorithm>
#include <filesystem>
#include <map>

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
} // namespace

bool MeansFolder(const std::string& name) {
    std::error_code error;
    return name.ends_with('/') || fs::is_directory(name, error);
}

void DoEach(const Words& files, const std::function<void(const FileJob& job)>& work) {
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

    Workers workers;
    const size_t each = std::max<size_t>(1, jobs.size() / 16);
    for (size_t i = 0; i < jobs.size(); i += each) {
        const FileJob& job = jobs[i];
        workers.AwaitRoom();
        if (IsStopAsked()) break;
        if (!workers.Begin(job.input)) continue;
        folder.LeaveToOthers();
        const Settings given = GivenSettings();
        for (size_t j = i; j < std::min(i + each, jobs.size()); ++j) {
            GiveSettings(given);
            work(jobs[j]);
        }
        return;
    }
    const bool haveAllSucceeded = workers.AwaitAll();
    // What a file changed is written by its process, and the settings were for those.
    LeavePreferencesAlone();
    GiveSettings({});
    StopIfAsked();
    if (!haveAllSucceeded) throw ReportedFailure();
}
