// The previews that CorelDRAW and Corel Exchange files hold: a bitmap in a RIFF chunk "DISP", or a picture in
// the archive that such a file is today.
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "TOOLPROJ/IMPORT/FtTool.h"
#include "TOOLPROJ/IMPORT/Requests/ArchivePreview.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <vector>

namespace {
constexpr Status kNoPreview = -1;

struct Chunk {
    char name[4];
    uint32_t size;

    bool IsPreview() const { return std::string_view(name, sizeof name) == "DISP"; }
};

// Answers how many bytes there were.
int32_t Read(HostFile* file, void* bytes, int32_t count) {
    suites.fileSystemSuite->ReadHostFile(file, &count, bytes);
    return count;
}

bool ReadChunkAt(HostFile* file, uint64_t offset, Chunk& chunk) {
    return offset <= INT32_MAX &&
           suites.fileSystemSuite->SeekHostFile(file, kFromStart, int32_t(offset), nullptr) == kNoError &&
           Read(file, &chunk, sizeof chunk) == sizeof chunk;
}

// Leaves the file behind the chunk's header. Some files say where it is, in the others it lies among the
// first.
bool FindPreviewChunk(HostFile* file, Chunk& chunk) {
    constexpr size_t kFormAt = 8, kFirstChunkAt = 12, kOffsetAt = 112;
    char bytes[216];
    if (Read(file, bytes, sizeof bytes) != sizeof bytes) return false;
    const std::string_view start(bytes, sizeof bytes), form = start.substr(kFormAt, 4);
    const bool isExchange = form.starts_with("CMX") || (form.starts_with("CD") && form.ends_with('X'));
    if (!start.starts_with("RIFF") || !(isExchange || form.starts_with("CDR"))) return false;
    uint32_t offset = 0;
    if (isExchange) std::memcpy(&offset, bytes + kOffsetAt, sizeof offset);
    if (offset && ReadChunkAt(file, offset, chunk) && chunk.IsPreview()) return true;
    constexpr int kMostChunks = 1000; // in damaged files there may be millions
    uint64_t at = kFirstChunkAt;
    for (int i = 0; i < kMostChunks && ReadChunkAt(file, at, chunk); ++i) {
        if (chunk.IsPreview()) return true;
        at += sizeof chunk + chunk.size + chunk.size % 2;
    }
    return false;
}

// As much of the bitmap as the file has; empty when there is none.
std::vector<uint8_t> ReadPreviewBitmap(const FileSpec* spec, HostFile* file) {
    uint32_t format; // of the bitmap
    Chunk chunk;
    if (!FindPreviewChunk(file, chunk) || Read(file, &format, sizeof format) != sizeof format) return {};
    std::vector<uint8_t> bitmap(
        std::min(chunk.size, uint32_t(suites.fileSystemSuite->GetFileSpecSize(spec))));
    if (!bitmap.empty()) bitmap.resize(size_t(Read(file, bitmap.data(), int32_t(bitmap.size()))));
    return bitmap;
}

bool IsArchive(HostFile* file) {
    char bytes[2]{};
    const bool isArchive =
        Read(file, bytes, sizeof bytes) == sizeof bytes && bytes[0] == 'P' && bytes[1] == 'K';
    suites.fileSystemSuite->SeekHostFile(file, kFromStart, 0, nullptr);
    return isArchive;
}

std::string PathOf(const FileSpec* spec) {
    char path[4096] = "";
    suites.fileSystemSuite->GetFileSpecPath(spec, path, sizeof path);
    return NativePath(path);
}

// Null when the bitmap holds less than its header describes.
const uint8_t* FindPixels(const std::vector<uint8_t>& bitmap, const BITMAPINFOHEADER& header) {
    const uint16_t bits = header.biBitCount;
    const bool hasPalette = bits == 1 || bits == 4 || bits == 8;
    const int64_t colors = hasPalette && header.biClrUsed == 0 ? 1 << bits : header.biClrUsed;
    const int64_t start = header.biSize + colors * int64_t(sizeof(RGBQUAD));
    const int64_t room = int64_t(bitmap.size()) - start;
    if (header.biSize < sizeof header || header.biWidth <= 0 || header.biHeight <= 0 || bits == 0 ||
        room <= 0)
        return nullptr;
    const int64_t rowBytes = (int64_t(header.biWidth) * bits + 31) / 32 * 4;
    const bool isPacked = header.biCompression == BI_RLE4 || header.biCompression == BI_RLE8;
    const bool isWhole = isPacked ? header.biSizeImage > 0 && header.biSizeImage <= room &&
                                        std::max(header.biWidth, header.biHeight) <= INT16_MAX / 8
                                  : header.biCompression == BI_RGB && header.biHeight <= room / rowBytes;
    return isWhole ? bitmap.data() + start : nullptr;
}

Status DrawFilePreview(const FileSpec* spec, HDC context, const ShortRect& area) {
    HostFile* file;
    if (const Status status = suites.fileSystemSuite->OpenHostFile(spec, kReadFile, &file)) return status;
    const OnExit close([file] { suites.fileSystemSuite->CloseHostFile(file); });
    const std::vector<uint8_t> bitmap =
        IsArchive(file) ? import::ReadArchivePreview(PathOf(spec)) : ReadPreviewBitmap(spec, file);
    if (bitmap.size() < sizeof(BITMAPINFOHEADER)) return kNoPreview;
    const auto* info = reinterpret_cast<const BITMAPINFO*>(bitmap.data());
    const BITMAPINFOHEADER& header = *reinterpret_cast<const BITMAPINFOHEADER*>(info);
    const uint8_t* pixels = FindPixels(bitmap, header);
    if (!pixels) return kNoPreview;
    const int areaWidth = area.right - area.left, areaHeight = area.bottom - area.top;
    const int width = std::min<int>(header.biWidth, areaWidth),
              height = std::min<int>(header.biHeight, areaHeight);
    SetStretchBltMode(context, HALFTONE);
    StretchDIBits(context, area.left + (areaWidth - width) / 2, area.top + (areaHeight - height) / 2, width,
                  height, 0, 0, header.biWidth, header.biHeight, pixels, info, DIB_RGB_COLORS, SRCCOPY);
    return kNoError;
}
} // namespace

void CZVIOFilterTool::OnDrawFilePreview(FilePreviewParams& request) {
    if (DrawFilePreview(request.file, request.context, request.area) == kNoError) request.drawn = 1;
}
