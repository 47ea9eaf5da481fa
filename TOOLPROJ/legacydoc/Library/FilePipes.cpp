#include "TOOLPROJ/legacydoc/Library/FilePipes.h"

#include <utility>

static constexpr int32_t kReadShared = 0x180 | kReadFile;

Status CDiskFile::IDiskFile(const FileSpec* spec) {
    if (FileSystem().OpenHostFile(spec, kWriteFile, &file) == kNoError)
        return FileSystem().SetHostFileLength(file, 0);
    const Status status = FileSystem().CreateHostFile(spec, kReplaceFile);
    return status ? status : FileSystem().OpenHostFile(spec, kWriteFile, &file);
}

Status CDiskFile::IDiskFileRead(const FileSpec* spec) {
    return FileSystem().OpenHostFile(spec, kReadShared, &file);
}

Status CDiskFile::IGetEOF(int32_t* length) {
    return FileSystem().GetHostFileSize(file, length);
}

Status CDiskFile::Read(void* bytes, int32_t count) {
    return bytes ? FileSystem().ReadHostFile(file, &count, bytes)
                 : FileSystem().SeekHostFile(file, kFromPosition, count, nullptr);
}

Status CDiskFile::Write(const void* bytes, int32_t count) {
    while (true) {
        int32_t written = count;
        const Status status = FileSystem().WriteHostFile(file, &written, bytes);
        if (status != kDiskFull || !host->DiskFullRetry(count, file)) return status;
    }
}

Status CDiskFile::Close() {
    return file ? FileSystem().CloseHostFile(std::exchange(file, nullptr)) : kNoError;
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
    if (!FileSystem().FileSpecExists(spec, &status)) return status;
    status = file->IDiskFileRead(spec);
    if (!status) status = file->IGetEOF(length);
    if (status) file.reset();
    return status;
}

Status CFileOutputPipe::IFileOutputPipe(const FileSpec* spec) {
    file.reset(new CDiskFile);
    if (!file) return kOutOfMemory;
    const Status status = draft.Open(spec);
    return status ? status : file->IDiskFile(draft.Spec());
}
