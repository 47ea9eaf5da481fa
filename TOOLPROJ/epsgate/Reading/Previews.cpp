#include "TOOLPROJ/epsgate/Reading/Previews.h"

#include "Core/API/ImageDocs.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Metafiles.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cctype>
#include <cstring>

namespace {
using Bytes = std::vector<uint8_t>;
constexpr int64_t kMostPreviewPixels = 1 << 26;

struct Source {
    const uint8_t* pixels;
    int32_t depth, rowBytes, rows, columns;
};

void ConvertRow(const uint8_t* from, int32_t depth, int32_t count, uint8_t* to) {
    for (ptrdiff_t i = 0; i < count; ++i) {
        if (depth == 16) {
            const int32_t value = from[2 * i] | from[2 * i + 1] << 8;
            for (const int32_t shift : {10, 5, 0}) *to++ = uint8_t((value >> shift & 31) * 8);
        } else {
            const int32_t value = from[i * depth / 8] >> (8 - depth - i * depth % 8) & ((1 << depth) - 1);
            *to++ = uint8_t(depth > 1 ? value : value ? 0 : 255);
        }
    }
}

// Empty for a depth that previews don't have.
Bytes BuildPreviewRecord(const Source& source, const uint8_t* palette) {
    const int32_t depth = source.depth;
    if (depth != 1 && depth != 2 && depth != 4 && depth != 8 && depth != 16) return {};
    EpsfPreviewRecord header;
    header.imageMode = depth == 1 ? kGrayMode : depth == 16 ? kRgbMode : kIndexedMode;
    header.rows = source.rows;
    header.columns = source.columns;
    header.channels = depth == 16 ? 3 : 1;
    header.rowBytes =
        depth == 1 ? (source.columns + 1) / 2 * 2 : source.rowBytes * 8 / depth * header.channels;
    header.colorFlag = depth != 1;
    header.pixelBytes = header.rows * header.rowBytes;

    Bytes record(sizeof header + size_t(header.pixelBytes) + kPaletteSize + 3);
    std::memcpy(record.data(), &header, sizeof header);
    uint8_t* const pixels = &record[sizeof header];
    for (ptrdiff_t row = 0; row < source.rows; ++row)
        ConvertRow(source.pixels + row * source.rowBytes, depth, source.columns,
                   pixels + row * header.rowBytes);
    if (palette) std::copy_n(palette, kPaletteSize, pixels + header.pixelBytes - 1);
    return record;
}

bool IsOfUse(int64_t rows, int64_t columns) {
    return rows > 0 && columns > 0 && rows * columns <= kMostPreviewPixels;
}

// What `draw` puts on white.
template <class Draw>
Bytes PreviewOfDrawing(const FixedRect& frame, int32_t depth, const uint8_t* palette, Draw draw) {
    const RECT area{0, 0, frame.right / kFixedOne, frame.bottom / kFixedOne};
    Owned<OffscreenRef, &HostProcs::DisposeOffscreen> offscreen;
    if (!IsOfUse(area.bottom, area.right) ||
        host->NewOffscreen(&frame, depth, offscreen.Receive()) != kNoError)
        return {};
    if (depth == 8) host->SetOffscreenColors(offscreen.Get(), host->GetHostPalette());
    if (!host->LockOffscreen(offscreen.Get())) return {};
    const OnExit unlock([&] { host->UnlockOffscreen(offscreen.Get()); });
    const HDC context = host->GetOffscreenContext(offscreen.Get());
    const ShortRect whole{0, 0, int16_t(area.bottom), int16_t(area.right)};
    host->FillRectangle(context, &whole, nullptr, kColorGround);
    if (!draw(context, area)) return {};
    GdiFlush();
    PSPixelMap map;
    host->GetOffscreenPixelMap(offscreen.Get(), &map);
    return BuildPreviewRecord({map.baseAddr, depth, map.rowBytes, area.bottom, area.right}, palette);
}

Bytes PreviewOfImage(ImageRef image) {
    if (!IsOfUse(image->height, image->width)) return {};
    if (host->GetModeChannelCount(image->mode) > 1) {
        const FixedRect frame{0, 0, host->IntToFixed(image->height), host->IntToFixed(image->width)};
        return PreviewOfDrawing(frame, 16, nullptr, [&](HDC, const RECT&) {
            return host->DrawImageInRect(image, &frame) == kNoError;
        });
    }
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const int32_t rowBytes = (image->width * image->depth + 7) / 8;
    Bytes pixels(size_t(rowBytes) * size_t(image->height));
    const PixelRect whole{0, 0, image->height, image->width};
    const ChannelRef channel = image->channels[0].channel;
    if (image->depth == 1 ? channels.ReadChannelBits(channel, &whole, pixels.data(), rowBytes, 0)
                          : channels.ReadChannelRect(channel, &whole, pixels.data(), rowBytes, 1))
        return {};
    const uint8_t* const palette =
        image->depth == 1 ? nullptr : hostGlobals->hostServices->imageDocs->GetImageDocPalette(image);
    return BuildPreviewRecord({pixels.data(), image->depth, rowBytes, image->height, image->width}, palette);
}

Bytes ReadTiffPreview(const EpsfFile& file) {
    const int16_t import = host->FindToolIndex(kToolCodeImport);
    if (import == -1) {
        host->ShowNotice(LoadResString(kTextNoTiffFilter), "OK");
        return {};
    }
    ReadTiffRangeParams request{file.Get(), file.layout.previewOffset, file.layout.previewLength, nullptr,
                                -1};
    int32_t unused = 0;
    host->CallTool(import, &unused, kMsgReadTiffRange, &request);
    const OnExit dispose([&] { hostGlobals->hostServices->imageDocs->DisposeImageDoc(request.image); });
    return request.status == kNoError && request.image ? PreviewOfImage(request.image) : Bytes();
}

Bytes StoredPreview(const EpsfFile& file) {
    Bytes bytes(size_t(file.layout.previewLength));
    return file.Read(file.layout.previewOffset, file.layout.previewLength, bytes.data()) == kNoError
               ? bytes
               : Bytes();
}

Bytes ReadMetafilePreview(const EpsfFile& file, const ShortRect& box) {
    PlanarPalette palette;
    const RGBQUAD* const colors = host->GetHostPalette();
    for (size_t i = 0; i < 256; ++i) {
        palette[i] = colors[i].rgbRed;
        palette[256 + i] = colors[i].rgbGreen;
        palette[512 + i] = colors[i].rgbBlue;
    }
    const Bytes stored = StoredPreview(file);
    return PreviewOfDrawing(FrameOf(box), 8, palette.data(), [&](HDC context, const RECT& area) {
        const METAFILEPICT picture{MM_ANISOTROPIC, 0, 0, {}};
        const HENHMETAFILE metafile =
            SetWinMetaFileBits(UINT(stored.size()), stored.data(), context, &picture);
        if (!metafile) return false;
        PlayEnhMetaFile(context, metafile, &area);
        DeleteEnhMetaFile(metafile);
        return true;
    });
}

// The top row comes first, and rows are filled up to whole bytes.
Bytes ReadEpsiPreview(const EpsfFile& file) {
    const EpsfFileLayout& layout = file.layout;
    if (!IsOfUse(layout.previewHeight, layout.previewWidth) || layout.previewDepth < 1 ||
        layout.previewDepth > 16)
        return {};
    const int32_t rowBytes = (layout.previewWidth * layout.previewDepth + 7) / 8;
    if (int64_t(rowBytes) * layout.previewHeight > layout.previewLength) return {};
    Bytes pixels(size_t(rowBytes) * size_t(layout.previewHeight));
    size_t digits = 0;
    for (const uint8_t character : StoredPreview(file))
        if (std::isxdigit(character) && digits < pixels.size() * 2) {
            uint8_t& byte = pixels[digits++ / 2];
            byte = uint8_t(byte << 4 |
                           (std::isdigit(character) ? character - '0' : std::tolower(character) - 'a' + 10));
        }
    // Deeper pixels are greys, from white on.
    PlanarPalette palette = StandardPalette();
    const size_t darkest = (size_t(1) << layout.previewDepth) - 1;
    for (size_t i = 0; darkest > 1 && i < palette.size(); ++i)
        palette[i] = uint8_t(255 - std::min(i % 256, darkest) * 255 / darkest);
    return BuildPreviewRecord(
        {pixels.data(), layout.previewDepth, rowBytes, layout.previewHeight, layout.previewWidth},
        palette.data());
}
} // namespace

FixedRect FrameOf(const ShortRect& box) {
    return {0, 0, std::min(box.bottom - box.top, INT16_MAX) * kFixedOne,
            std::min(box.right - box.left, INT16_MAX) * kFixedOne};
}

// A cube of six levels from white on, then ramps of red, green, blue and grey, then black.
PlanarPalette StandardPalette() {
    constexpr size_t kCube = 215, kRampLength = 10;
    constexpr uint8_t kRamp[] = {0xEE, 0xDD, 0xBB, 0xAA, 0x88, 0x77, 0x55, 0x44, 0x22, 0x11};
    constexpr uint8_t kGreys[] = {0xEE, 0xDD, 0xCC, 0xBB, 0xAA, 0x88, 0x77, 0x55, 0x44, 0x22};
    PlanarPalette palette{};
    for (size_t plane = 0, step = 36; plane < 3; ++plane, step /= 6) {
        uint8_t* const levels = &palette[plane * 256];
        for (size_t i = 0; i < kCube; ++i) levels[i] = uint8_t(255 - i / step % 6 * 51);
        std::ranges::copy(kRamp, levels + kCube + plane * kRampLength);
        std::ranges::copy(kGreys, levels + kCube + 3 * kRampLength);
    }
    return palette;
}

std::vector<uint8_t> ReadEpsfPreview(const EpsfFile& file, const EpsfHeaderInfo& info) {
    const PreviewKind kind = file.layout.previewKind;
    if (kind == kPictPreview) host->ShowNotice(LoadResString(kTextPictPreview), "OK");
    Bytes record = kind == kMetafilePreview ? ReadMetafilePreview(file, info.boundingBox)
                   : kind == kTiffPreview   ? ReadTiffPreview(file)
                   : kind == kEpsiPreview   ? ReadEpsiPreview(file)
                                            : Bytes();
    if (!record.empty()) return record;
    const EpsfPreviewRecord none;
    record.resize(sizeof none + 4);
    std::memcpy(record.data(), &none, sizeof none);
    return record;
}
