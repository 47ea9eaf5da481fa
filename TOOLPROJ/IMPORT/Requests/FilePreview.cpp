// The previews that CorelDRAW and Corel Exchange files hold: a bitmap in a RIFF chunk "DISP".
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/IMPORT/FtTool.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <vector>

namespace {
constexpr Status kNoPreview = -1;
constexpr std::string_view kChunkName = "DISP";

// Answers how many bytes there were.
int32_t Read(HostFile* file, void* bytes, int32_t count) {
    suites.fileSystemSuite->ReadHostFile(file, &count, bytes);
    return count;
}

// 0 when there is none.
uint32_t FindPreviewChunk(HostFile* file) {
    constexpr size_t kFormAt = 8, kFirstChunkAt = 22, kOffsetAt = 112;
    char bytes[216];
    if (Read(file, bytes, sizeof bytes) != sizeof bytes) return 0;
    const std::string_view start(bytes, sizeof bytes), form = start.substr(kFormAt, 4);
    if (!start.starts_with("RIFF")) return 0;
    if (form.starts_with("CDR") && !form.ends_with('X'))
        return start.substr(kFirstChunkAt).starts_with(kChunkName) ? kFirstChunkAt : 0;
    uint32_t offset = 0;
    if (form.starts_with("CMX") || (form.starts_with("CD") && form.ends_with('X')))
        std::memcpy(&offset, bytes + kOffsetAt, sizeof offset);
    return offset;
}

// Empty when the chunk isn't there or too large.
std::vector<uint8_t> ReadPreviewBitmap(HostFile* file) {
    constexpr uint32_t kLargestChunk = 16384;
    const uint32_t offset = FindPreviewChunk(file);
    struct {
        char name[4];
        uint32_t size, unused;
    } chunk;
    if (offset == 0 || offset > INT32_MAX ||
        suites.fileSystemSuite->SeekHostFile(file, kFromStart, int32_t(offset), nullptr) != kNoError ||
        Read(file, &chunk, sizeof chunk) != sizeof chunk ||
        std::string_view(chunk.name, sizeof chunk.name) != kChunkName || chunk.size > kLargestChunk)
        return {};
    std::vector<uint8_t> bitmap(chunk.size);
    if (!bitmap.empty()) bitmap.resize(size_t(Read(file, bitmap.data(), int32_t(chunk.size))));
    return bitmap;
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
    const std::vector<uint8_t> bitmap = ReadPreviewBitmap(file);
    if (bitmap.size() < sizeof(BITMAPINFOHEADER)) return kNoPreview;
    const auto* info = reinterpret_cast<const BITMAPINFO*>(bitmap.data());
    const BITMAPINFOHEADER& header = *reinterpret_cast<const BITMAPINFOHEADER*>(info);
    const uint8_t* pixels = FindPixels(bitmap, header);
    if (!pixels) return kNoPreview;
    const int areaWidth = area.right - area.left, areaHeight = area.bottom - area.top;
    const int width = std::min<int>(header.biWidth, areaWidth),
              height = std::min<int>(header.biHeight, areaHeight);
    StretchDIBits(context, area.left + (areaWidth - width) / 2, area.top + (areaHeight - height) / 2, width,
                  height, 0, 0, header.biWidth, header.biHeight, pixels, info, DIB_RGB_COLORS, SRCCOPY);
    return kNoError;
}
} // namespace

void CZVIOFilterTool::OnDrawFilePreview(FilePreviewParams& request) {
    if (DrawFilePreview(request.file, request.context, request.area) == kNoError) request.drawn = 1;
}
