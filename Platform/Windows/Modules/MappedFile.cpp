#include "Platform/Windows/Modules/MappedFile.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace loader {
static int Map(int file, std::span<const std::byte>& bytes) {
    struct stat info;
    if (file < 0 || fstat(file, &info) != 0) return errno;
    if (!S_ISREG(info.st_mode)) return S_ISDIR(info.st_mode) ? EISDIR : EINVAL;
    if (info.st_size == 0) return 0;
    const size_t size = size_t(info.st_size);
    void* start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    if (start == MAP_FAILED) return errno;
    bytes = {static_cast<const std::byte*>(start), size};
    return 0;
}

MappedFile::MappedFile(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (const int reason = Map(file, bytes); reason != 0)
        problem = "The file " + path + " can't be read: " + std::strerror(reason) + ".";
    if (file >= 0) close(file);
}

MappedFile::~MappedFile() {
    if (!bytes.empty()) munmap(const_cast<std::byte*>(bytes.data()), bytes.size());
}
} // namespace loader
