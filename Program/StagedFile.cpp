#include "Program/StagedFile.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/Crashes.h"
#include "Program/Program.h"

#include <cstdlib>
#include <vector>

namespace fs = std::filesystem;

namespace {
// Moves what a folder holds into another one, which keeps what else it has.
class Merge {
public:
    explicit Merge(fs::path keep) : keep(std::move(keep)) {}

    void MoveContents(const fs::path& from, const fs::path& to) {
        for (const fs::path& file : std::vector<fs::path>(fs::directory_iterator(from), {})) {
            const fs::path place = to / file.filename();
            if (fs::is_directory(file) && fs::is_directory(place))
                MoveContents(file, place);
            else
                Move(file, place);
        }
    }

    void TakeBack() {
        std::error_code error;
        for (; !moves.empty(); moves.pop_back()) {
            const auto& [file, place, earlier] = moves.back();
            earlier.empty() ? fs::rename(place, file, error) : fs::rename(earlier, place, error);
        }
    }

private:
    void Move(const fs::path& file, const fs::path& place) {
        const fs::file_status before = fs::symlink_status(place);
        if (!fs::exists(before) || fs::is_directory(before) || fs::is_directory(file)) {
            fs::rename(file, place); // fails where one is a folder and the other isn't
            moves.push_back({file, place, {}});
            return;
        }
        // With a second name the earlier file stays in its place until the new one is there.
        const fs::path earlier = keep / (".earlier-" + std::to_string(moves.size()));
        std::error_code hasNoLinks;
        fs::create_hard_link(place, earlier, hasNoLinks);
        if (hasNoLinks) fs::rename(place, earlier);
        moves.push_back({file, place, earlier});
        fs::rename(file, place);
    }

    struct Moved {
        fs::path file, place, earlier;
    };
    fs::path keep; // where the files that are replaced wait
    std::vector<Moved> moves;
};
} // namespace

// A link stays a link: what it leads to is written.
StagedFile::StagedFile(const std::string& path) : target(fs::weakly_canonical(path)) {
    std::string name = target.parent_path() / ".orvane-XXXXXX";
    if (!mkdtemp(name.data())) return;
    folder = name;
    RemoveAtCrash(name);
    HideInAlerts(folder.filename().string() + "/");
}

StagedFile::~StagedFile() {
    std::error_code error;
    if (!folder.empty()) fs::remove_all(folder, error);
}

void StagedFile::PutInPlace() {
    if (folder.empty()) return;
    std::error_code error;
    const fs::file_status before = fs::status(target, error);
    if (fs::exists(before)) fs::permissions(Path(), before.permissions(), error);
    Merge merge(folder);
    try {
        merge.MoveContents(folder, target.parent_path());
    } catch (const fs::filesystem_error& failure) {
        merge.TakeBack();
        throw Failure("The file " + target.string() + " can't be written: " + failure.code().message() + ".");
    }
}
