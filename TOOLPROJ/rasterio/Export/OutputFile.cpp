#include "TOOLPROJ/rasterio/Export/OutputFile.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/FileBytes.h"

#include <algorithm>
#include <utility>

static const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

Status OutputFile::Open() {
    const bool exists = Files().FileSpecExists(target, nullptr);
    if (exists) {
        // The folder may allow what the file doesn't.
        HostFile* existing;
        if (const Status status = Files().OpenHostFile(target, kWriteFile, &existing)) return status;
        Files().CloseHostFile(existing);
        if (!Files().IsResolvedFileSpec(target) &&
            Files().ResolveFileSpecLink(target, &resolved, 0) == kNoError)
            target = resolved;
    }
    isBeside = !exists || Files().TestFileSpec(target);
    Status status = isBeside ? Files().NewTempFileSpec(target, &temporary)
                             : Files().NewTemporaryFileSpec(nullptr, &temporary);
    if (status == kNoError) status = Files().CreateHostFile(temporary, kKeepExistingFile);
    if (status == kNoError) status = Files().OpenHostFile(temporary, kReadFile | kWriteFile, &file);
    return status;
}

Status OutputFile::Finish() {
    Status status = kNoError;
    if (!isBeside) status = CopyToTarget();
    const Status closed = Files().CloseHostFile(std::exchange(file, nullptr));
    if (status == kNoError) status = closed;
    if (status == kNoError && isBeside) {
        char path[4096];
        status = Files().GetFileSpecPath(target, path, sizeof path);
        if (status == kNoError) status = Files().ReplaceHostFile(temporary, path);
    }
    Discard();
    return status;
}

// What is longer than the earlier file goes first, since there the disk may turn out to be full.
Status OutputFile::CopyToTarget() {
    HostFile* earlier;
    Status status = Files().OpenHostFile(target, kReadFile | kWriteFile, &earlier);
    if (status != kNoError) return status;
    int32_t size = 0, earlierSize = 0;
    status = Files().GetHostFileSize(file, &size);
    if (status == kNoError) status = Files().GetHostFileSize(earlier, &earlierSize);
    const int32_t common = std::min(size, earlierSize);
    if (status == kNoError) status = CopyFileBytes(file, common, size - common, earlier, common);
    if (status != kNoError)
        Files().SetHostFileLength(earlier, earlierSize);
    else
        status = CopyFileBytes(file, 0, common, earlier, 0);
    if (status == kNoError && size < earlierSize) status = Files().SetHostFileLength(earlier, size);
    const Status closed = Files().CloseHostFile(earlier);
    return status == kNoError ? closed : status;
}

void OutputFile::Discard() {
    if (file) Files().CloseHostFile(std::exchange(file, nullptr));
    if (temporary) {
        Files().DeleteHostFile(temporary); // it is gone when it took the target's place
        Files().DisposeFileSpec(std::exchange(temporary, nullptr));
    }
    if (resolved) Files().DisposeFileSpec(std::exchange(resolved, nullptr));
}
