#include "Core/API/Streams.h"
#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Host/Ground/Files/Overwriting.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

// Not buffered, since the imaging library reads and writes by the same position.
struct HostFile {
    int descriptor;
};

static Status CreateHostFile(const FileSpec* spec, int32_t flags) {
    int how = O_WRONLY | O_CREAT | O_CLOEXEC;
    if (flags & kReplaceFile) how |= O_TRUNC;
    if (flags & kKeepExistingFile) how |= O_EXCL;
    const int descriptor = open(spec->path.c_str(), how, 0666);
    if (descriptor < 0) return LatestFileError();
    close(descriptor);
    return kNoError;
}

static Status CreateFolderSpec(const FileSpec* spec) {
    return mkdir(spec->path.c_str(), 0777) == 0 ? kNoError : LatestFileError();
}

static Status DeleteHostFile(const FileSpec* spec) {
    return unlink(spec->path.c_str()) == 0 ? kNoError : LatestFileError();
}

static Status OpenHostFile(const FileSpec* spec, int32_t permission, HostFile** file) {
    *file = nullptr;
    const int how = permission & kWriteFile ? O_RDWR : O_RDONLY;
    // Who opens a pipe would wait for its other end.
    const int descriptor = open(spec->path.c_str(), how | O_CLOEXEC | O_NONBLOCK);
    if (descriptor < 0) return LatestFileError();
    struct stat what;
    if (fstat(descriptor, &what) != 0 || !S_ISREG(what.st_mode)) {
        close(descriptor);
        return kBadFileName;
    }
    *file = new HostFile{descriptor};
    return kNoError;
}

static Status CloseHostFile(HostFile* file) {
    if (!file) return kBadParameter;
    const Status status = close(file->descriptor) == 0 ? kNoError : LatestFileError();
    delete file;
    return status;
}

static Status ReadHostFile(HostFile* file, int32_t* count, void* bytes) {
    const int32_t wanted = *count;
    for (*count = 0; *count < wanted;) {
        const ssize_t read =
            ::read(file->descriptor, static_cast<char*>(bytes) + *count, size_t(wanted - *count));
        if (read < 0 && errno == EINTR) continue;
        if (read <= 0) return read < 0 ? LatestFileError() : kEndOfFile;
        *count += int32_t(read);
    }
    return kNoError;
}

Status WriteHostFile(HostFile* file, int32_t* count, const void* bytes) {
    const int32_t wanted = *count;
    const off_t start = lseek(file->descriptor, 0, SEEK_CUR);
    struct stat before;
    fstat(file->descriptor, &before);
    for (*count = 0; *count < wanted;) {
        const ssize_t written =
            write(file->descriptor, static_cast<const char*>(bytes) + *count, size_t(wanted - *count));
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) {
            const Status status = LatestFileError();
            // The caller may write the same bytes again once there is room.
            if (*count && ftruncate(file->descriptor, before.st_size) == 0)
                lseek(file->descriptor, start, SEEK_SET);
            *count = 0;
            return status;
        }
        *count += int32_t(written);
    }
    return kNoError;
}

static Status AnswerOffset(off_t offset, int32_t* result) {
    if (offset < 0) return LatestFileError();
    if (offset > INT32_MAX) return kFileError;
    if (result) *result = int32_t(offset);
    return kNoError;
}

Status SeekHostFile(HostFile* file, int32_t mode, int32_t offset, int32_t* position) {
    const int whence = mode == kFromStart ? SEEK_SET : mode == kFromEnd ? SEEK_END : SEEK_CUR;
    if (mode != kFromStart && mode != kFromEnd && mode != kFromPosition) return kBadParameter;
    const off_t reached = lseek(file->descriptor, offset, whence);
    return reached < 0 ? kBadParameter : AnswerOffset(reached, position);
}

static Status GetHostFilePosition(HostFile* file, int32_t* position) {
    return AnswerOffset(lseek(file->descriptor, 0, SEEK_CUR), position);
}

static Status GetHostFileSize(HostFile* file, int32_t* size) {
    struct stat what;
    return AnswerOffset(fstat(file->descriptor, &what) == 0 ? what.st_size : -1, size);
}

static Status SetHostFileLength(HostFile* file, int32_t size) {
    return ftruncate(file->descriptor, size) == 0 ? kNoError : LatestFileError();
}

static int32_t GetHostFileHandle(HostFile* file) {
    return file->descriptor;
}

using CopyProgress = int16_t (*)(int32_t done, int32_t total);

static Status CopyBytes(HostFile* from, HostFile* to, CopyProgress progress) {
    char bytes[65536];
    int32_t total = 0, done = 0;
    Status status = GetHostFileSize(from, &total);
    while (!status) {
        int32_t count = sizeof bytes;
        const Status read = ReadHostFile(from, &count, bytes);
        if (read && read != kEndOfFile) return read;
        status = WriteHostFile(to, &count, bytes);
        done += count;
        if (!status && progress && progress(done, total)) status = kUserCanceled;
        if (read == kEndOfFile) break;
    }
    return status;
}

static Status CopyHostFile(const FileSpec* source, const FileSpec* copy, CopyProgress progress, int32_t) {
    std::error_code notThere;
    if (std::filesystem::equivalent(source->path, copy->path, notThere)) return kBadParameter;
    HostFile *from, *to;
    Status status = OpenHostFile(source, kReadFile, &from);
    if (status) return status;
    status = CreateHostFile(copy, kReplaceFile);
    if (!status) {
        status = OpenHostFile(copy, kWriteFile, &to);
        if (!status) status = CopyBytes(from, to, progress);
        const Status closed = to ? CloseHostFile(to) : kNoError;
        if (!status) status = closed;
        if (status) DeleteHostFile(copy);
    }
    CloseHostFile(from);
    return status;
}

static Status ReplaceHostFile(const FileSpec* finished, const char* path) {
    return MoveOver(finished->path, NativePath(path)) ? kNoError : LatestFileError();
}

static Status CopyToTemporaryFile(const FileSpec* source, FileSpec** copy) {
    Status status = NewTemporaryFileSpec(nullptr, copy);
    if (status) return status;
    status = CopyHostFile(source, *copy, nullptr, 0);
    if (!status) return kNoError;
    DisposeFileSpec(*copy);
    *copy = nullptr;
    return status;
}

void BuildHostFiles(FileSystemSuite& suite) {
    suite.CreateHostFile = CreateHostFile;
    suite.CreateFolderSpec = CreateFolderSpec;
    suite.DeleteHostFile = DeleteHostFile;
    suite.ReplaceHostFile = ReplaceHostFile;
    suite.CopyHostFile = CopyHostFile;
    suite.CopyToTemporaryFile = CopyToTemporaryFile;
    suite.OpenHostFile = OpenHostFile;
    suite.CloseHostFile = CloseHostFile;
    suite.ReadHostFile = ReadHostFile;
    suite.WriteHostFile = WriteHostFile;
    suite.SeekHostFile = SeekHostFile;
    suite.GetHostFilePosition = GetHostFilePosition;
    suite.GetHostFileSize = GetHostFileSize;
    suite.SetHostFileLength = SetHostFileLength;
    suite.GetHostFileHandle = GetHostFileHandle;
}
