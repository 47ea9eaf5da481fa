#include "Program/StagedFile.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/Overwriting.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Windows/Kernel/Crashes.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Program/Program.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstring>
#include <map>
#include <sys/stat.h>
#include <unistd.h>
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
            if (fs::equivalent(earlier, place, error))
                fs::remove(earlier, error); // two names of one file stay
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
        struct stat replaced;
        if (stat(place.c_str(), &replaced) == 0 && !TakeAfter(file, replaced))
            throw fs::filesystem_error("", std::error_code(errno, std::generic_category()));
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

static Failure CannotWrite(const std::string& path, const std::string& why) {
    const std::string what = path == kStandardStream ? "The output" : "The file " + path;
    return Failure(what + " can't be written" + (why.empty() ? "." : ": " + why + "."));
}

// A link stays a link.
static std::string Followed(const std::string& path) {
    const std::string target = path == kStandardStream ? path : WithoutLinks(path);
    if (target.empty()) throw CannotWrite(path, std::strerror(errno));
    return target;
}

// Modules write names in UTF-8, and for them a backslash ends the name of a folder.
static std::string NameForModules(const std::string& name) {
    std::string plain = FromHostText(name);
    std::ranges::replace_if(
        plain, [](char c) { return c == '\\' || std::iscntrl(uint8_t(c)); }, '_');
    return plain;
}

// One folder for all files that wait in a place at the same time, such as thousands of pages. A sudden end of
// the program takes it away with all that is in it.
struct StagedFile::Room {
    explicit Room(fs::path folder) : folder(std::move(folder)) {}
    Room(const Room&) = delete;
    ~Room() {
        std::error_code error;
        fs::remove_all(folder, error);
    }

    const fs::path folder;
    int count = 0;
};

// False, with errno, when there is none.
bool StagedFile::TakeRoom(const fs::path& place) {
    static std::map<fs::path, std::weak_ptr<Room>> rooms;
    room = rooms[place].lock();
    if (!room) {
        const std::string made = MakePassingFolder(place);
        if (made.empty()) return false;
        rooms[place] = room = std::make_shared<Room>(made);
    }
    folder = room->folder / std::to_string(++room->count);
    return mkdir(folder.c_str(), 0777) == 0;
}

StagedFile::StagedFile(const std::string& path, const std::string& name)
    : target(Followed(path)), name(NameForModules(name.empty() ? target.filename().string() : name)) {
    const fs::path beside = fs::absolute(target).parent_path();
    if (IsFile() && TakeRoom(beside))
        standIn.emplace(fs::absolute(folder) / "", beside / "", this->name);
    else if (!TakeRoom(TemporaryFolder()))
        throw Failure("The folder " + TemporaryFolder() + " can't be written: " + std::strerror(errno) + ".");
    HideInAlerts(room->folder.filename() / folder.filename() / "");
}

StagedFile::~StagedFile() {
    std::error_code error;
    fs::remove_all(folder, error);
}

bool StagedFile::IsFile() const {
    std::error_code error;
    return target != kStandardStream && !fs::is_other(target, error);
}

bool StagedFile::IsAlone() const {
    return std::distance(fs::directory_iterator(folder), {}) == 1;
}

void StagedFile::PutInPlace() {
    std::optional<Replacing> replacing;
    if (IsFile()) replacing.emplace(); // a pipe may wait for ever
    if (IsAlone() && fs::is_regular_file(Path())) {
        const bool isDone =
            target == kStandardStream ? CopyToStream(Path(), STDOUT_FILENO) : MoveOver(Path(), target);
        if (!isDone) throw CannotWrite(target, std::strerror(errno));
        return;
    }
    if (!IsFile())
        throw Failure("This format writes several files, so name the first one instead of " +
                      target.string() + ".");
    if (!standIn) throw CannotWrite(target, std::strerror(EACCES)); // the folder takes no new files
    Merge merge(folder);
    try {
        // A link may have another name than its file. Some formats write other files alone.
        if (name != target.filename() && fs::exists(Path())) fs::rename(Path(), folder / target.filename());
        merge.MoveContents(folder, target.parent_path());
    } catch (const fs::filesystem_error& failure) {
        merge.TakeBack();
        throw CannotWrite(target, failure.code().message());
    }
}

void CheckPlace(const std::string& path) {
    std::error_code error;
    if (fs::is_directory(path, error)) throw Failure(path + " is a folder.");
    const fs::path folder = fs::absolute(path, error).parent_path();
    if (error) throw Failure("The current folder is gone, so " + path + " can't be written.");
    if (!fs::is_directory(folder, error)) throw Failure("There is no folder " + folder.string() + ".");
    const bool exists = fs::exists(path, error);
    if (path != kStandardStream && access(exists ? path.c_str() : folder.c_str(), W_OK) != 0)
        throw CannotWrite(path, std::strerror(errno));
}

void WriteStaged(const std::string& path, const std::function<bool(const std::string& path)>& write) {
    CheckPlace(path);
    StagedFile file(path);
    errno = 0;
    if (!write(file.Path())) throw CannotWrite(path, errno ? std::strerror(errno) : "");
    file.PutInPlace();
}
