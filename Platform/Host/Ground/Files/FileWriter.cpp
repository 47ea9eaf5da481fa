#include "Platform/Host/Ground/Files/FileWriter.h"

#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/Overwriting.h"
#include "Platform/Host/Ground/Files/TemporaryFiles.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

Status FileWriter::Open(const std::string& path) {
    Discard();
    failure = kNoError;
    temporary.clear();
    target = WithoutLinks(path);
    if (target.empty()) return LatestFileError();

    struct stat existing;
    const bool exists = stat(target.c_str(), &existing) == 0;
    if (exists && access(target.c_str(), W_OK) != 0) return LatestFileError();

    int descriptor = -1;
    if (exists && !S_ISREG(existing.st_mode)) {
        descriptor = open(target.c_str(), O_WRONLY | O_CLOEXEC);
    } else {
        descriptor = CreateTemporaryFile(target, &temporary);
        if (descriptor < 0 && exists) descriptor = CreateTemporaryFile(TemporaryFolder(), &temporary);
        if (descriptor >= 0 && exists) fchmod(descriptor, existing.st_mode & 07777);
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
    if (temporary.empty()) return failure;
    if (!failure && !MoveOver(temporary, target)) failure = LatestFileError();
    unlink(temporary.c_str()); // it is gone when it was moved
    return failure;
}

void FileWriter::Discard() {
    if (!file) return;
    std::fclose(file);
    file = nullptr;
    if (!temporary.empty()) unlink(temporary.c_str());
}
