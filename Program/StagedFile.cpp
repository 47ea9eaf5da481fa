#include "Program/StagedFile.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/TemporaryFiles.h"
#include "Platform/Windows/Kernel/Crashes.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Program/Program.h"

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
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

// A link stays a link: what it leads to is written, also when that isn't there yet.
static fs::path Followed(fs::path path) {
    std::error_code error;
    constexpr int kMostLinks = 40;
    for (int i = 0; i < kMostLinks && fs::is_symlink(path, error) && !fs::is_other(path, error); i++)
        path = path.parent_path() / fs::read_symlink(path, error);
    if (fs::is_other(path, error)) return path;
    const fs::path followed = fs::weakly_canonical(path, error);
    if (error) throw Failure("The file " + path.string() + " can't be written: " + error.message() + ".");
    return followed;
}

StagedFile::StagedFile(const std::string& path, const std::string& name)
    : target(path == kStandardStream ? fs::path(path) : Followed(path)),
      name(name.empty() ? target.filename() : fs::path(name)) {
    if (IsFile()) folder = MakePassingFolder(fs::absolute(target).parent_path());
    if (folder.empty()) {
        isCopied = true;
        folder = MakePassingFolder(TemporaryFolder());
        if (folder.empty())
            throw Failure("The folder " + TemporaryFolder() + " can't be written: " + std::strerror(errno) +
                          ".");
    }
    if (!isCopied)
        standIn.emplace(fs::absolute(folder) / "", fs::absolute(target).parent_path() / "", this->name);
    HideInAlerts(folder.filename().string() + "/");
}

StagedFile::~StagedFile() {
    std::error_code error;
    fs::remove_all(folder, error);
}

bool StagedFile::IsFile() const {
    std::error_code error;
    return target != kStandardStream && !fs::is_other(target, error);
}

// Into a file that is there already, a device or a pipe. Room is made first, so that a full disk leaves the
// file as it was.
void StagedFile::CopyInto() const {
    const auto check = [this](bool isDone) {
        if (!isDone)
            throw Failure("The file " + target.string() + " can't be written: " + std::strerror(errno) + ".");
    };
    if (std::distance(fs::directory_iterator(folder), {}) > 1) {
        errno = EACCES;
        check(false); // the folder takes no new files
    }
    const int from = open(Path().c_str(), O_RDONLY | O_CLOEXEC);
    const int to =
        target == kStandardStream ? dup(STDOUT_FILENO) : open(target.c_str(), O_WRONLY | O_CLOEXEC);
    const struct Closer {
        int from, to;
        ~Closer() { close(from), close(to); }
    } closer{from, to};
    check(from >= 0 && to >= 0);
    const bool isFile = IsFile();
    const off_t size = off_t(fs::file_size(Path())), before = isFile ? off_t(fs::file_size(target)) : 0;
    if (isFile && size > before)
        if (const int error = posix_fallocate(to, before, size - before)) {
            const bool isBack = ftruncate(to, before) == 0;
            errno = isBack ? error : errno;
            check(false);
        }
    std::vector<char> bytes(1 << 20);
    while (const ssize_t count = read(from, bytes.data(), bytes.size())) {
        check(count > 0);
        for (ssize_t done = 0; done < count;) {
            const ssize_t written = write(to, bytes.data() + done, size_t(count - done));
            check(written > 0);
            done += written;
        }
    }
    check(!isFile || ftruncate(to, size) == 0);
}

void StagedFile::PutInPlace() {
    std::optional<Replacing> replacing;
    if (IsFile()) replacing.emplace(); // a pipe may wait for ever
    if (isCopied) return CopyInto();
    std::error_code error;
    const fs::file_status before = fs::status(target, error);
    if (fs::exists(before)) fs::permissions(Path(), before.permissions(), error);
    Merge merge(folder);
    try {
        // A link may have another name than its file. Some formats write other files alone.
        if (name != target.filename() && fs::exists(Path())) fs::rename(Path(), folder / target.filename());
        merge.MoveContents(folder, target.parent_path());
    } catch (const fs::filesystem_error& failure) {
        merge.TakeBack();
        throw Failure("The file " + target.string() + " can't be written: " + failure.code().message() + ".");
    }
}
