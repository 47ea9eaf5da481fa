#include "TOOLPROJ/rasterio/Export/OutputFile.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <utility>
#include <vector>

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

Status OutputFile::CopyToTarget() {
    StreamRef stream;
    Status status = host->CreateOutputFile(target, &stream, 0);
    if (status != kNoError) return status;
    std::vector<uint8_t> bytes(65536);
    int32_t left = 0;
    status = Files().GetHostFileSize(file, &left);
    if (status == kNoError) status = Files().SeekHostFile(file, kFromStart, 0, nullptr);
    while (status == kNoError && left > 0) {
        int32_t count = std::min(left, int32_t(bytes.size()));
        status = Files().ReadHostFile(file, &count, bytes.data());
        if (status == kNoError) status = host->WriteStreamBytes(stream, bytes.data(), uint32_t(count));
        left -= count;
    }
    status = host->CloseOutputFile(stream, status);
    host->DisposeFileReference(stream);
    return status;
}

void OutputFile::Discard() {
    if (file) Files().CloseHostFile(std::exchange(file, nullptr));
    if (temporary) {
        Files().DeleteHostFile(temporary); // it is gone when it took the target's place
        Files().DisposeFileSpec(std::exchange(temporary, nullptr));
    }
    if (resolved) Files().DisposeFileSpec(std::exchange(resolved, nullptr));
}
