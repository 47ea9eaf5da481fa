#include "Platform/Host/Ground/Files/FileWriter.h"

#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/TemporaryFiles.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>

// A link stays a link: what it leads to is written.
static std::string WithoutLinks(const std::string& path) {
    const std::unique_ptr<char, decltype(&std::free)> real(realpath(path.c_str(), nullptr), std::free);
    return real ? real.get() : path;
}

Status FileWriter::Open(const std::string& path) {
    Discard();
    failure = kNoError;
    target = WithoutLinks(path);

    struct stat existing;
    const bool exists = stat(target.c_str(), &existing) == 0;
    if (exists && access(target.c_str(), W_OK) != 0) return LatestFileError();

    int descriptor = -1;
    if (!exists || S_ISREG(existing.st_mode)) descriptor = CreateTemporaryFile(target, &temporary);
    if (descriptor >= 0 && exists) fchmod(descriptor, existing.st_mode & 07777);
    if (descriptor < 0) {
        temporary.clear();
        descriptor = open(target.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    }
    if (descriptor < 0) return LatestFileError();
    file = fdopen(descriptor, "wb");
    return kNoError;
}

Status FileWriter::Write(const void* bytes, size_t count) {
    if (!file) return kBadParameter;
    if (!failure && std::fwrite(bytes, 1, count, file) != count) failure = LatestFileError();
    return failure;
}

Status FileWriter::Finish() {
    if (!file) return kBadParameter;
    if (std::fclose(file) != 0 && !failure) failure = LatestFileError();
    file = nullptr;
    if (!temporary.empty()) {
        if (!failure && std::rename(temporary.c_str(), target.c_str()) != 0) failure = LatestFileError();
        if (failure) unlink(temporary.c_str());
    }
    return failure;
}

void FileWriter::Discard() {
    if (!file) return;
    std::fclose(file);
    file = nullptr;
    if (!temporary.empty()) unlink(temporary.c_str());
}
