#include "TOOLPROJ/epsgate/Reading/EpsfFile.h"

#include <algorithm>
#include <cstdlib>

Status EpsfFile::OpenReferred(const char* path) {
    FileSpecOwner spec;
    Status status = MakeFileSpec(path, spec);
    if (!status) status = Open(spec.get());
    return status ? status : ReadEpsfLayout();
}

Status EpsfFile::Open(const FileSpec* spec) {
    constexpr uint32_t kBinaryHeaderMark = 0xC6D3D0C5;
    HostFile* opened = nullptr;
    if (const Status status = FileSystem().OpenHostFile(spec, kReadFile, &opened)) return status;
    file.reset(opened);
    if (const Status status = FileSystem().GetHostFileSize(opened, &size)) return status;
    layout = {};
    layout.postScriptLength = size;

    struct Section {
        int32_t offset, length;
    };
    struct {
        uint32_t mark;
        Section postScript, metafile, tiff;
    } header;
    if (const Status status = Read(0, sizeof header, &header)) return status;
    constexpr SwapTemplateEntry kFields[] = {{kSwapLong, 7}, {kSwapEnd, 0}};
    if (host->GetNativeByteOrder() != kLittleEndian) host->SwapRecordBytes(&header, kFields);
    if (header.mark != kBinaryHeaderMark) return kNoError;
    const auto isInFile = [&](Section part) {
        return part.offset > 0 && part.length > 0 && part.length <= size - part.offset;
    };
    if (!isInFile(header.postScript)) return kEndOfFile;
    layout.postScriptOffset = header.postScript.offset;
    layout.postScriptLength = header.postScript.length;
    const Section preview = header.tiff.offset ? header.tiff : header.metafile;
    if (!isInFile(preview)) return kNoError;
    layout.previewKind = header.tiff.offset ? kTiffPreview : kMetafilePreview;
    layout.previewOffset = preview.offset;
    layout.previewLength = preview.length;
    return kNoError;
}

Status EpsfFile::Read(int32_t offset, int32_t count, void* bytes) const {
    const Status status = FileSystem().SeekHostFile(Get(), kFromStart, offset, nullptr);
    return status || count == 0 ? status : FileSystem().ReadHostFile(Get(), &count, bytes);
}

Status EpsfFile::ReadLine(int32_t& position, std::string& line) const {
    constexpr size_t kLongestLine = 253;
    if (position >= size) return kEndOfFile;
    line.resize(std::min(kLongestLine + 2, size_t(size - position)));
    if (const Status status = Read(position, int32_t(line.size()), line.data())) return status;
    const size_t end = line.find_first_of("\r\n");
    if (end > kLongestLine) return kEpsfFailed;
    position += int32_t(end + 1) + (line[end + 1] == '\r' || line[end + 1] == '\n');
    line.resize(end);
    while (!line.empty() && uint8_t(line.back()) <= ' ') line.pop_back();
    line.erase(line.begin(), std::ranges::find_if(line, [](uint8_t each) { return each >= ' '; }));
    return kNoError;
}

void EpsfFile::ReadPreviewComments(const std::string& first, int32_t& position) {
    char* at = const_cast<char*>(first.c_str()) + std::min(first.size(), first.find_first_not_of(": ", 14));
    for (int32_t* number :
         {&layout.previewWidth, &layout.previewHeight, &layout.previewDepth, &layout.previewLines})
        *number = int32_t(std::clamp<long>(std::strtol(at, &at, 10), 0, INT32_MAX));
    const int32_t start = position;
    std::string line;
    bool hasEnded = false;
    while (!hasEnded && ReadLine(position, line) == kNoError && line.starts_with('%'))
        hasEnded = line.starts_with("%%EndPreview");
    layout.previewKind = hasEnded ? kEpsiPreview : kNoPreview;
    layout.previewOffset = hasEnded ? start : 0;
    layout.previewLength = hasEnded ? position - start : 0;
}

Status EpsfFile::ReadEpsfLayout() {
    int32_t position = layout.postScriptOffset;
    std::string line;
    Status status = ReadLine(position, line);
    // The host tries files of all kinds.
    if (status || !line.starts_with("%!")) return status ? status : kEpsfFailed;
    while (status == kNoError && line.starts_with('%') && !line.starts_with("%%EndSetup") &&
           line != "%%EndProlog") {
        if (line.starts_with("%%BeginOPI") || line.starts_with("%%ALDImageFileName:")) {
            layout.objectType = kOpiFile;
            break;
        }
        if (line.starts_with("%%BeginPreview")) ReadPreviewComments(line, position);
        status = ReadLine(position, line);
    }
    return status == kEpsfFailed ? kNoError : status;
}
