#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/Messages.h"

#include <algorithm>
#include <utility>

namespace {
constexpr int32_t kPathSize = 4096;
constexpr size_t kBufferSize = 1 << 16, kLargestWrite = 1 << 30;

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}
} // namespace

void FileSpecDeleter::operator()(FileSpec* spec) const {
    Files().DisposeFileSpec(spec);
}

OwnedFileSpec FileSpecOfPath(const char* path) {
    FileSpec* made = nullptr;
    if (Files().NewFileSpec(&made) != kNoError) return nullptr;
    OwnedFileSpec spec(made);
    if (Files().SetFileSpecPath(made, path) != kNoError) spec.reset();
    return spec;
}

FilterFile::FilterFile(const FileSpec* file) {
    if (FileSpec* copy = nullptr; file && Files().DuplicateFileSpec(file, &copy) == kNoError)
        spec.reset(copy);
}

std::string FilterFile::GetFileSpecName(bool withFolder) const {
    char text[kPathSize];
    const auto get = withFolder ? Files().GetFileSpecPath : Files().GetFileSpecName;
    return spec && get(spec.get(), text, sizeof text) == kNoError ? text : "";
}

PathParts FilterFile::SplitPath() const {
    const std::string path = GetFileSpecName();
    const std::string name = path.substr(path.find_last_of("\\/") + 1);
    const size_t point = std::min(name.rfind('.'), name.size());
    return {path.substr(0, path.size() - name.size()), name.substr(0, point), name.substr(point)};
}

bool FilterFile::ComposeFileSpecPath(const std::string& name, bool keepsExtension) {
    const PathParts parts = SplitPath();
    const std::string path = parts.folder + name + (keepsExtension ? parts.extension : "");
    return spec && Files().SetFileSpecPath(spec.get(), path.c_str()) == kNoError;
}

bool FilterFile::Fail(int32_t error) const {
    return PushError(error, GetFileSpecName());
}

bool FilterFile::Create(bool asksBeforeReplacing) {
    Abandon();
    if (!spec) return Fail(kErrorCannotOpen);
    const bool exists = Files().FileSpecExists(spec.get(), nullptr);
    if (exists && asksBeforeReplacing &&
        !AskYesNo(FormatMessage(MessageText(kAskReplaceFile), GetFileSpecName())))
        return PushError(kErrorCanceled);

    // A file that may not be written isn't replaced either.
    if (exists && Files().TestFileSpec(spec.get())) {
        FileSpec* beside = nullptr;
        if (Files().OpenHostFile(spec.get(), kWriteFile, &stream) != kNoError) return Fail(kErrorCannotOpen);
        Files().CloseHostFile(std::exchange(stream, nullptr));
        if (Files().NewTempFileSpec(spec.get(), &beside) != kNoError) return Fail(kErrorCannotOpen);
        replacement.reset(beside);
    }
    const Status status = Files().CreateHostFile(Written(), kReplaceFile);
    if (status != kNoError) return Fail(status == kFileExists ? kErrorFileExists : kErrorCannotOpen);
    isWritten = true;
    isOurs = !exists || replacement;
    hasFailed = false;
    drained = 0;
    drainsAt = kBufferSize;
    TakeBytes();
    return Files().OpenHostFile(Written(), kWriteFile, &stream) == kNoError || Fail(kErrorCannotOpen);
}

void FilterFile::Drain() {
    if (!stream && !std::exchange(hasFailed, true)) PushError(kErrorFileNotOpen);
    for (size_t done = 0; done < buffer.size() && !hasFailed; done += kLargestWrite) {
        int32_t count = int32_t(std::min(buffer.size() - done, kLargestWrite));
        hasFailed = Files().WriteHostFile(stream, &count, buffer.data() + done) != kNoError;
        if (hasFailed) Fail(kErrorCannotWrite);
    }
    drained += int64_t(buffer.size());
    buffer.clear();
    if (buffer.capacity() > 4 * kBufferSize) buffer.shrink_to_fit();
}

bool FilterFile::Close() {
    if (!stream) return true;
    if (isWritten) Drain();
    bool isDone = Files().CloseHostFile(std::exchange(stream, nullptr)) == kNoError;
    if (!isWritten) return isDone;
    if (!hasFailed && isDone && replacement)
        isDone = Files().ReplaceHostFile(replacement.get(), GetFileSpecName().c_str()) == kNoError;
    if (!hasFailed && !isDone) Fail(kErrorCannotWrite);
    isDone = isDone && !hasFailed;
    isWritten = !isDone;
    Abandon();
    return isDone;
}

void FilterFile::Abandon() {
    if (stream) Files().CloseHostFile(std::exchange(stream, nullptr));
    if (std::exchange(isWritten, false) && isOurs) Files().DeleteHostFile(Written());
    replacement.reset();
}

bool FilterFile::DeleteFileSpecFile() {
    Abandon();
    return !spec || Files().DeleteHostFile(spec.get()) == kNoError;
}

bool FilterFile::OpenRead() {
    Abandon();
    return (spec && Files().OpenHostFile(spec.get(), kReadFile, &stream) == kNoError) ||
           Fail(kErrorCannotOpen);
}

int32_t FilterFile::Size() const {
    return spec ? Files().GetFileSpecSize(spec.get()) : 0;
}

bool FilterFile::SeekTo(int32_t offset) {
    if (!stream) return PushError(kErrorFileNotOpen);
    return Files().SeekHostFile(stream, kFromStart, offset, nullptr) == kNoError || Fail(kErrorFilePosition);
}

int32_t FilterFile::Read(void* bytes, int32_t count) {
    if (!stream) {
        PushError(kErrorFileNotOpen);
        return 0;
    }
    const Status status = Files().ReadHostFile(stream, &count, bytes);
    if (status != kNoError) Fail(status == kEndOfFile ? kErrorEndOfFile : kErrorCannotRead);
    return status == kNoError || status == kEndOfFile ? count : 0;
}
