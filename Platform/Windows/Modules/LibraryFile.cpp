#include "Platform/Windows/Modules/LibraryFile.h"

#include <cerrno>
#include <cstring>
#include <elf.h>
#include <fcntl.h>
#include <span>
#include <sys/stat.h>
#include <unistd.h>

std::string ReadWholeFile(const char* path, std::vector<std::byte>& bytes) {
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    struct stat info = {};
    int reason = 0;
    if (file < 0 || fstat(file, &info) != 0) {
        reason = errno;
    } else if (!S_ISREG(info.st_mode)) {
        reason = S_ISDIR(info.st_mode) ? EISDIR : EINVAL;
    } else {
        bytes.resize(size_t(info.st_size));
        size_t done = 0;
        while (done < bytes.size()) {
            const ssize_t count = read(file, &bytes[done], bytes.size() - done);
            if (count < 0 && errno == EINTR) continue;
            if (count < 0) reason = errno;
            if (count <= 0) break;
            done += size_t(count);
        }
        bytes.resize(done);
    }
    if (file >= 0) close(file);
    return reason ? "The file " + std::string(path) + " can't be read: " + std::strerror(reason) + "."
                  : std::string();
}

namespace {
using Bytes = std::span<const std::byte>;

bool Fits(Bytes file, uint64_t offset, uint64_t size) {
    return offset <= file.size() && size <= file.size() - offset;
}

// A table of headers in the file, empty when it doesn't lie in it.
template <class Header>
std::vector<Header> Table(Bytes file, uint64_t offset, size_t count, size_t entrySize) {
    std::vector<Header> table;
    if (entrySize != sizeof(Header) || !Fits(file, offset, count * sizeof(Header))) return table;
    table.resize(count);
    std::memcpy(table.data(), &file[0] + offset, count * sizeof(Header));
    return table;
}

bool IsWholeLibrary(Bytes file, const Elf64_Ehdr& header) {
    if (std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 || header.e_ident[EI_CLASS] != ELFCLASS64 ||
        header.e_type != ET_DYN)
        return false;
    const auto segments = Table<Elf64_Phdr>(file, header.e_phoff, header.e_phnum, header.e_phentsize);
    for (const Elf64_Phdr& segment : segments)
        if (!Fits(file, segment.p_offset, segment.p_filesz)) return false;
    return !segments.empty();
}

bool FindSection(Bytes file, const Elf64_Ehdr& header, const char* wanted, Bytes& section) {
    const auto sections = Table<Elf64_Shdr>(file, header.e_shoff, header.e_shnum, header.e_shentsize);
    if (sections.size() != header.e_shnum) return false;
    if (sections.empty()) return true;
    if (header.e_shstrndx >= sections.size()) return false;
    const Elf64_Shdr& names = sections[header.e_shstrndx];
    if (!Fits(file, names.sh_offset, names.sh_size)) return false;

    const size_t length = std::strlen(wanted) + 1;
    for (const Elf64_Shdr& found : sections) {
        if (found.sh_name > names.sh_size || names.sh_size - found.sh_name < length ||
            std::memcmp(&file[names.sh_offset + found.sh_name], wanted, length) != 0)
            continue;
        if (!Fits(file, found.sh_offset, found.sh_size)) return false;
        section = file.subspan(found.sh_offset, found.sh_size);
    }
    return true;
}
} // namespace

std::string ReadLibraryResources(const char* path, std::vector<std::byte>& resources) {
    std::vector<std::byte> file;
    if (std::string problem = ReadWholeFile(path, file); !problem.empty()) return problem;

    Elf64_Ehdr header;
    Bytes section;
    if (file.size() >= sizeof header) std::memcpy(&header, file.data(), sizeof header);
    if (file.size() < sizeof header || !IsWholeLibrary(file, header) ||
        !FindSection(file, header, ".rsrc", section))
        return "The file " + std::string(path) + " is no library, or it is damaged.";
    resources.assign(section.begin(), section.end());
    return {};
}
