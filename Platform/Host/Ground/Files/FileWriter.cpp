#include "Platform/Host/Ground/Files/FileWriter.h"

#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/Overwriting.h"

#include <unistd.h>

Status FileWriter::Open(const std::string& path) {
    Discard();
    failure = kNoError;
    target = path;
    draft = MakeDraftFor(path);
    file = draft.empty() ? nullptr : std::fopen(draft.c_str(), "wbe");
    return file ? kNoError : LatestFileError();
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
    if (!failure && !MoveOver(draft, target)) failure = LatestFileError();
    if (failure) unlink(draft.c_str());
    return failure;
}

void FileWriter::Discard() {
    if (!file) return;
    std::fclose(file);
    file = nullptr;
    unlink(draft.c_str());
}
