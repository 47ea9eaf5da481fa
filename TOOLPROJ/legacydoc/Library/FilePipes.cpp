#include "TOOLPROJ/legacydoc/Library/FilePipes.h"

#include "Core/API/HostServices.h"
#include "Core/API/ZVTOOL.h"

#include <climits>
#include <utility>

namespace {
constexpr int32_t kReadShared = 0x180 | kReadFile;

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}
} // namespace

Status CDiskFile::IDiskFile(const FileSpec* spec) {
    if (Files().OpenHostFile(spec, kWriteFile, &file) == kNoError) return Files().SetHostFileLength(file, 0);
    const Status status = Files().CreateHostFile(spec, kReplaceFile);
    return status ? status : Files().OpenHostFile(spec, kWriteFile, &file);
}

Status CDiskFile::IDiskFileRead(const FileSpec* spec) {
    return Files().OpenHostFile(spec, kReadShared, &file);
}

Status CDiskFile::IGetEOF(int32_t* length) {
    return Files().GetHostFileSize(file, length);
}

Status CDiskFile::Read(void* bytes, int32_t count) {
    return bytes ? Files().ReadHostFile(file, &count, bytes)
                 : Files().SeekHostFile(file, kFromPosition, count, nullptr);
}

Status CDiskFile::Write(const void* bytes, int32_t count) {
    while (true) {
        int32_t written = count;
        const Status status = Files().WriteHostFile(file, &written, bytes);
        if (status != kDiskFull || !host->DiskFullRetry(count, file)) return status;
    }
}

Status CDiskFile::Close() {
    return file ? Files().CloseHostFile(std::exchange(file, nullptr)) : kNoError;
}

Status CFileInputPipe::IFileInputPipe(const FileSpec* spec) {
    int32_t length;
    return IFileInputPipeExt(spec, &length);
}

Status CFileInputPipe::IFileInputPipeExt(const FileSpec* spec, int32_t* length) {
    *length = 0;
    file.reset(new CDiskFile);
    if (!file) return kOutOfMemory;
    Status status = kNoError;
    if (!Files().FileSpecExists(spec, &status)) return status;
    status = file->IDiskFileRead(spec);
    if (!status) status = file->IGetEOF(length);
    if (status) file.reset();
    return status;
}

CFileOutputPipe::~CFileOutputPipe() {
    if (temporary) Files().DisposeFileSpec(temporary);
}

Status CFileOutputPipe::IFileOutputPipe(const FileSpec* spec) {
    file.reset(new CDiskFile);
    if (!file) return kOutOfMemory;
    if (Files().FileSpecExists(spec, nullptr) && Files().TestFileSpec(spec)) {
        if (const Status status = Files().NewTempFileSpec(spec, &temporary)) return status;
        HostFile* proof = nullptr; // that the target may be replaced
        if (const Status status = Files().OpenHostFile(spec, kWriteFile, &proof)) return status;
        if (const Status status = Files().CloseHostFile(proof)) return status;
    }
    const Status status = file->IDiskFile(temporary ? temporary : spec);
    if (!status) target = spec;
    return status;
}

Status CFileOutputPipe::Finish() {
    if (!temporary) return kNoError;
    char path[PATH_MAX];
    Status status = Files().GetFileSpecPath(target, path, sizeof path);
    if (!status) status = Files().ReplaceHostFile(temporary, path);
    if (status) Cancel();
    return status;
}

void CFileOutputPipe::Cancel() {
    if (target) Files().DeleteHostFile(temporary ? temporary : target);
}
