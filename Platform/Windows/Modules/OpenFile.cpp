#include "Platform/Windows/Modules/OpenFile.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace loader {
OpenFile::OpenFile(const std::string& path) : file(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
    struct stat info {};
    int reason = 0;
    if (file < 0 || fstat(file, &info) != 0)
        reason = errno;
    else if (!S_ISREG(info.st_mode))
        reason = S_ISDIR(info.st_mode) ? EISDIR : EINVAL;
    if (reason != 0) problem = "The file " + path + " can't be read: " + std::strerror(reason) + ".";
    if (reason != 0) return;
    size = uint64_t(info.st_size);
    constexpr size_t kStart = 16 << 10;
    start.resize(kStart);
    start.resize(size_t(std::max<ssize_t>(pread(file, start.data(), kStart, 0), 0)));
}

OpenFile::~OpenFile() {
    if (file >= 0) close(file);
}

std::string OpenFile::WholePath() const {
    return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file));
}

bool OpenFile::Read(uint64_t offset, size_t count, void* bytes) const {
    if (offset > start.size() || count > start.size() - offset)
        return pread(file, bytes, count, off_t(offset)) == ssize_t(count);
    std::copy_n(start.data() + offset, count, static_cast<char*>(bytes));
    return true;
}
} // namespace loader
