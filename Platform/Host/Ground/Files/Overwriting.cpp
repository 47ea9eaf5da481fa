#include "Platform/Host/Ground/Files/Overwriting.h"

#include "Platform/Windows/Kernel/Crashes.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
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

bool CopyOver(const std::string& file, const std::string& target) {
    const OpenFile to{open(target.c_str(), O_WRONLY | O_CLOEXEC)};
    struct stat source, before;
    if (stat(file.c_str(), &source) != 0 || to.descriptor < 0 || fstat(to.descriptor, &before) != 0)
        return false;
    if (!S_ISREG(before.st_mode)) return CopyToStream(file, to.descriptor);
    const Replacing replacing;
    return MakeRoom(to.descriptor, before.st_size, source.st_size) && CopyToStream(file, to.descriptor) &&
           ftruncate(to.descriptor, source.st_size) == 0;
}

bool MoveOver(const std::string& file, const std::string& target) {
    if (std::rename(file.c_str(), target.c_str()) == 0) return true;
    const int error = errno;
    if (access(target.c_str(), F_OK) == 0) return CopyOver(file, target);
    errno = error;
    return false;
}
