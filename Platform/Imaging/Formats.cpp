#include "Platform/Imaging/Formats.h"

#include <algorithm>
#include <cstring>

namespace {
template <size_t size> bool Begins(FileBytes bytes, const char (&text)[size], size_t at = 0) {
    return bytes.size() >= at + size - 1 && std::memcmp(bytes.data() + at, text, size - 1) == 0;
}
uint32_t LittleShort(FileBytes bytes, size_t at) {
    return bytes[at] | uint32_t(bytes[at + 1]) << 8;
}
uint32_t BigShort(FileBytes bytes, size_t at) {
    return uint32_t(bytes[at]) << 8 | bytes[at + 1];
}

bool IsBmp(FileBytes bytes) {
    return bytes.size() >= 26 && Begins(bytes, "BM");
}
bool IsCals(FileBytes bytes) {
    return Begins(bytes, "srcdocid:") || Begins(bytes, "version: MIL-STD-1840") || Begins(bytes, "rorient:");
}
bool IsDcx(FileBytes bytes) {
    return Begins(bytes, "\xB1\x68\xDE\x3A");
}
bool IsGif(FileBytes bytes) {
    return Begins(bytes, "GIF87a") || Begins(bytes, "GIF89a");
}
bool IsIcon(FileBytes bytes) {
    return bytes.size() >= 22 && Begins(bytes, "\0\0\1\0") && LittleShort(bytes, 4) > 0;
}
bool IsAmigaIff(FileBytes bytes) {
    return Begins(bytes, "FORM") && (Begins(bytes, "ILBM", 8) || Begins(bytes, "PBM ", 8));
}
bool IsJpeg(FileBytes bytes) {
    return Begins(bytes, "\xFF\xD8\xFF");
}
bool IsPng(FileBytes bytes) {
    return Begins(bytes, "\x89PNG\r\n\x1A\n");
}
bool IsTiff(FileBytes bytes) {
    return Begins(bytes, "II*\0") || Begins(bytes, "MM\0*") || Begins(bytes, "II+\0") ||
           Begins(bytes, "MM\0+");
}
bool IsMicrosoftPaint(FileBytes bytes) {
    return Begins(bytes, "DanM") || Begins(bytes, "LinS");
}

bool IsPcx(FileBytes bytes) {
    return bytes.size() >= 128 && bytes[0] == 10 && bytes[1] <= 5 && bytes[2] <= 1 &&
           (bytes[3] == 1 || bytes[3] == 2 || bytes[3] == 4 || bytes[3] == 8);
}
bool IsGemImg(FileBytes bytes) {
    return bytes.size() >= 16 && BigShort(bytes, 0) == 1 && BigShort(bytes, 2) >= 8 &&
           BigShort(bytes, 2) <= 64 && BigShort(bytes, 4) >= 1 && BigShort(bytes, 4) <= 8 &&
           BigShort(bytes, 6) >= 1 && BigShort(bytes, 6) <= 8;
}
// A MacBinary header before the picture, or none. The picture's own header has 512 bytes; without patterns
// they are all 0.
bool IsMacPaint(FileBytes bytes) {
    if (Begins(bytes, "PNTG", 65)) return true;
    if (bytes.size() <= 512) return false;
    return Begins(bytes, "\0\0\0\2") || std::ranges::count(bytes.first(512), 0) == 512;
}
bool IsTarga(FileBytes bytes) {
    if (bytes.size() < 18) return false;
    const uint32_t colorMap = bytes[1], kind = bytes[2] & ~8u, depth = bytes[16];
    return colorMap <= 1 && bytes[2] <= 11 && kind >= 1 && kind <= 3 && (kind == 1) == (colorMap == 1) &&
           (depth == 8 || depth == 15 || depth == 16 || depth == 24 || depth == 32) &&
           LittleShort(bytes, 12) && LittleShort(bytes, 14);
}
// Width, height and a zero; then each row with its length before it.
bool IsHaloCut(FileBytes bytes) {
    if (bytes.size() < 9 || LittleShort(bytes, 4) != 0) return false;
    const uint32_t width = LittleShort(bytes, 0), height = LittleShort(bytes, 2), row = LittleShort(bytes, 6);
    return width && height && row >= 2 && row <= 2 * width + 4 && 8 + row <= bytes.size();
}

// Those with an unmistakable beginning come first.
const struct {
    int32_t format;
    const char* magickName;
    bool (*isFormat)(FileBytes bytes);
} kFormats[] = {
    {kImagingPng, nullptr, IsPng},
    {kImagingJpeg, nullptr, IsJpeg},
    {kImagingTiff, "TIFF", IsTiff},
    {kImagingGif, "GIF", IsGif},
    {kImagingBmp, "BMP", IsBmp},
    {kImagingAmigaIff, nullptr, IsAmigaIff},
    {kImagingMicrosoftPaint, nullptr, IsMicrosoftPaint},
    {kImagingDcx, "DCX", IsDcx},
    {kImagingCals, "CALS", IsCals},
    {kImagingIoca, nullptr, IsIoca},
    {kImagingPcx, "PCX", IsPcx},
    {kImagingIcon, "ICO", IsIcon},
    {kImagingGemImg, nullptr, IsGemImg},
    {kImagingMacPaint, "MAC", IsMacPaint},
    {kImagingTarga, "TGA", IsTarga},
    {kImagingHaloCut, "CUT", IsHaloCut},
    {kImagingBrooktrout, nullptr, IsBrooktrout},
};
} // namespace

int32_t FormatOf(FileBytes bytes) {
    for (const auto& row : kFormats)
        if (row.isFormat(bytes)) return row.format;
    return 0;
}

const char* MagickNameOf(int32_t format) {
    for (const auto& row : kFormats)
        if (row.format == format) return row.magickName;
    return nullptr;
}
