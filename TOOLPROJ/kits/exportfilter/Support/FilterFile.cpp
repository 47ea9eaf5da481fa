#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"

#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/Messages.h"
#include "TOOLPROJ/kits/owners/Files.h"

#include <algorithm>
#include <utility>

namespace {
constexpr int32_t kPathSize = 4096;
constexpr size_t kBufferSize = 1 << 16, kLargestWrite = 1 << 30;
} // namespace

void FileSpecDeleter::operator()(FileSpec* spec) const {
    FileSystem().DisposeFileSpec(spec);
}

OwnedFileSpec FileSpecOfPath(const char* path) {
    FileSpecOwner spec;
    return OwnedFileSpec(MakeFileSpec(path, spec) == kNoError ? spec.release() : nullptr);
}

FilterFile::FilterFile(OwnedFileSpec file) : spec(std::move(file)) {}

FilterFile::FilterFile(const FileSpec* file) {
    if (FileSpec* copy = nullptr; file && FileSystem().DuplicateFileSpec(file, &copy) == kNoError)
        spec.reset(copy);
}

FilterFile::~FilterFile() {
    Abandon();
}

std::string FilterFile::GetFileSpecName(bool withFolder) const {
    char text[kPathSize];
    const auto get = withFolder ? FileSystem().GetFileSpecPath : FileSystem().GetFileSpecName;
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
    return spec && FileSystem().SetFileSpecPath(spec.get(), path.c_str()) == kNoError;
}

bool FilterFile::Fail(int32_t error) const {
    return PushError(error, GetFileSpecName());
}

bool FilterFile::Create(bool asksBeforeReplacing) {
    Abandon();
    if (!spec) return Fail(kErrorCannotOpen);
    if (asksBeforeReplacing && FileSystem().FileSpecExists(spec.get(), nullptr) &&
        !AskYesNo(FormatMessage(MessageText(kAskReplaceFile), GetFileSpecName())))
        return PushError(kErrorCanceled);
    hasFailed = false;
    drained = 0;
    drainsAt = kBufferSize;
    TakeBytes();
    output = std::make_unique<FileDraft>();
    if (output->Open(spec.get()) == kNoError) return true;
    output.reset();
    return Fail(kErrorCannotOpen);
}

void FilterFile::Drain() {
    if (!output && !std::exchange(hasFailed, true)) PushError(kErrorFileNotOpen);
    for (size_t done = 0; done < buffer.size() && !hasFailed; done += kLargestWrite) {
        int32_t count = int32_t(std::min(buffer.size() - done, kLargestWrite));
        hasFailed = FileSystem().WriteHostFile(output->File(), &count, buffer.data() + done) != kNoError;
        if (hasFailed) Fail(kErrorCannotWrite);
    }
    drained += int64_t(buffer.size());
    buffer.clear();
    if (buffer.capacity() > 4 * kBufferSize) buffer.shrink_to_fit();
}

bool FilterFile::Close() {
    const bool isWritten = output != nullptr;
    if (isWritten) Drain();
    const bool isDone = !isWritten || (!hasFailed && output->PutInPlace() == kNoError);
    if (!isDone && !hasFailed) Fail(kErrorCannotWrite);
    Abandon();
    return isDone;
}

void FilterFile::Abandon() {
    if (input) FileSystem().CloseHostFile(std::exchange(input, nullptr));
    output.reset();
}

bool FilterFile::DeleteFileSpecFile() {
    Abandon();
    return !spec || FileSystem().DeleteHostFile(spec.get()) == kNoError;
}

bool FilterFile::OpenRead() {
    Abandon();
    return (spec && FileSystem().OpenHostFile(spec.get(), kReadFile, &input) == kNoError) ||
           Fail(kErrorCannotOpen);
}

int32_t FilterFile::Size() const {
    return spec ? FileSystem().GetFileSpecSize(spec.get()) : 0;
}

bool FilterFile::SeekTo(int32_t offset) {
    if (!input) return PushError(kErrorFileNotOpen);
    return FileSystem().SeekHostFile(input, kFromStart, offset, nullptr) == kNoError ||
           Fail(kErrorFilePosition);
}

int32_t FilterFile::Read(void* bytes, int32_t count) {
    if (!input) {
        PushError(kErrorFileNotOpen);
        return 0;
    }
    const Status status = FileSystem().ReadHostFile(input, &count, bytes);
    if (status != kNoError) Fail(status == kEndOfFile ? kErrorEndOfFile : kErrorCannotRead);
    return status == kNoError || status == kEndOfFile ? count : 0;
}
