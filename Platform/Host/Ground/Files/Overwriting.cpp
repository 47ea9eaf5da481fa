#include "Platform/Host/Ground/Files/Overwriting.h"

#include "Platform/Host/Ground/Files/TemporaryFiles.h"
#include "Platform/Windows/Kernel/Crashes.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <tuple>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

std::string WithoutLinks(const std::string& path) {
    constexpr int kMostLinks = 40;
    std::error_code error;
    fs::path followed = path;
    for (int i = 0; i < kMostLinks && fs::is_symlink(followed, error) && !fs::is_other(followed, error); i++)
        followed = followed.parent_path() / fs::read_symlink(followed, error);
    if (fs::is_other(followed, error)) return followed;
    followed = fs::weakly_canonical(followed, error);
    errno = error.value();
    return error ? "" : followed.string();
}

namespace {
struct OpenFile {
    const int descriptor;
    ~OpenFile() {
        if (descriptor >= 0) close(descriptor); // else errno says why
    }
};

bool WriteAll(int descriptor, const char* bytes, size_t count) {
    while (count > 0) {
        const ssize_t written = write(descriptor, bytes, count);
        if (written < 0 && errno != EINTR) return false;
        if (written < 0) continue;
        bytes += written;
        count -= size_t(written);
    }
    return true;
}

bool MakeRoom(int descriptor, off_t before, off_t size) {
    const int error = size > before ? posix_fallocate(descriptor, before, size - before) : 0;
    if (!error) return true;
    const bool isBack = ftruncate(descriptor, before) == 0;
    errno = isBack ? error : errno;
    return false;
}
} // namespace

bool CopyToStream(const std::string& file, int descriptor) {
    const OpenFile from{open(file.c_str(), O_RDONLY | O_CLOEXEC)};
    std::vector<char> bytes(1 << 20);
    while (const ssize_t count = read(from.descriptor, bytes.data(), bytes.size()))
        if (count < 0 || !WriteAll(descriptor, bytes.data(), size_t(count))) return false;
    return true;
}

// Room is made first, so that a full disk leaves an earlier content as it was.
static bool CopyOver(const std::string& file, const std::string& target) {
    const OpenFile to{open(target.c_str(), O_WRONLY | O_CLOEXEC)};
    struct stat source, before;
    if (stat(file.c_str(), &source) != 0 || to.descriptor < 0 || fstat(to.descriptor, &before) != 0)
        return false;
    if (!S_ISREG(before.st_mode)) return CopyToStream(file, to.descriptor);
    const Replacing replacing;
    return MakeRoom(to.descriptor, before.st_size, source.st_size) && CopyToStream(file, to.descriptor) &&
           ftruncate(to.descriptor, source.st_size) == 0 && fsync(to.descriptor) == 0;
}

std::string MakeDraftFor(const std::string& path) {
    const std::string target = WithoutLinks(path);
    if (target.empty()) return "";
    struct stat earlier;
    if (stat(target.c_str(), &earlier) != 0) return MakeFileBeside(target, 0666);
    if (access(target.c_str(), W_OK) != 0) return "";
    if (S_ISDIR(earlier.st_mode)) {
        errno = EISDIR;
        return "";
    }
    const mode_t mode = 0600 | (earlier.st_mode & 0666); // nobody else reads the draft of a private file
    const std::string draft = S_ISREG(earlier.st_mode) ? MakeFileBeside(target, mode) : "";
    return draft.empty() ? MakeFileBeside(TemporaryFolder(), mode) : draft;
}

bool TakeAfter(const std::string& draft, const struct stat& earlier) {
    const OpenFile file{open(draft.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.descriptor < 0) return false;
    std::ignore = fchown(file.descriptor, earlier.st_uid, earlier.st_gid);
    std::ignore = fchmod(file.descriptor, earlier.st_mode & 0777);
    return fsync(file.descriptor) == 0;
}

static bool MoveToOtherDisk(const std::string& draft, const std::string& target) {
    const std::string copy = MakeFileBeside(target, 0666);
    if (copy.empty()) return false;
    if (CopyOver(draft, copy) && std::rename(copy.c_str(), target.c_str()) == 0)
        return unlink(draft.c_str()) == 0;
    const int error = errno;
    unlink(copy.c_str());
    errno = error;
    return false;
}

bool MoveOver(const std::string& draft, const std::string& path) {
    const std::string target = WithoutLinks(path);
    if (target.empty()) return false;
    struct stat earlier;
    if (stat(target.c_str(), &earlier) != 0)
        return std::rename(draft.c_str(), target.c_str()) == 0 ||
               (errno == EXDEV && MoveToOtherDisk(draft, target));
    if (access(target.c_str(), W_OK) != 0) return false;
    if (S_ISREG(earlier.st_mode)) {
        if (!TakeAfter(draft, earlier)) return false;
        if (std::rename(draft.c_str(), target.c_str()) == 0) return true;
    }
    return CopyOver(draft, target) && unlink(draft.c_str()) == 0;
}
