#include "Platform/Windows/User/Icons.h"

#include "Platform/Windows/Gdi/Objects.h"
#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/Modules/ResourceReader.h"
#include "Platform/Windows/Modules/Resources.h"
#include "Platform/Windows/User/Bitmaps.h"

#include <algorithm>
#include <map>
#include <utility>

namespace user {
static HandleTable<Icon>& Table() {
    static auto* icons = new HandleTable<Icon>(0x14);
    return *icons;
}

Icon::~Icon() {
    DeleteObject(mask);
    if (color) DeleteObject(color);
}

HICON AddIcon(std::unique_ptr<Icon> icon) {
    return HICON(Table().Add(std::move(icon)));
}

const Icon* FindIcon(HICON icon) {
    return Table().Find(icon.Number());
}

namespace {
constexpr WORD kFirstSystemNumber = 32512; // of cursors and icons

std::map<std::pair<HMODULE, loader::ResourceKey>, HICON, decltype([](const auto& a, const auto& b) {
             return std::make_pair(a.first.Number(), a.second) < std::make_pair(b.first.Number(), b.second);
         })>
    loaded[2]; // icons and cursors

// A header for one of the two pictures in a resource, which follow each other: the colours, and the mask.
std::vector<std::byte> Part(const BITMAPINFOHEADER& whole, std::span<const std::byte> colorsAndBits,
                            bool isMask) {
    BITMAPINFOHEADER header = whole;
    header.biHeight /= 2;
    header.biSizeImage = 0;
    constexpr RGBQUAD kBlackAndWhite[2] = {{0, 0, 0, 0}, {255, 255, 255, 0}};
    std::vector<std::byte> part(sizeof header + (isMask ? sizeof kBlackAndWhite : 0) + colorsAndBits.size());
    auto end = part.begin();
    const auto append = [&](const void* data, size_t size) {
        end = std::copy_n(static_cast<const std::byte*>(data), size, end);
    };
    if (isMask) {
        header.biBitCount = 1;
        header.biClrUsed = 2;
    }
    append(&header, sizeof header);
    if (isMask) append(kBlackAndWhite, sizeof kBlackAndWhite);
    append(colorsAndBits.data(), colorsAndBits.size());
    return part;
}

std::unique_ptr<Icon> ReadIcon(std::span<const std::byte> data, bool isCursor) {
    auto icon = std::make_unique<Icon>();
    loader::ResourceReader reader(data);
    size_t start = 0;
    icon->isCursor = isCursor;
    if (isCursor) {
        icon->hotSpot.x = reader.Next();
        icon->hotSpot.y = reader.Next();
        start = 2 * sizeof(WORD);
    }
    BITMAPINFOHEADER header{};
    if (data.size() < start + sizeof header) return nullptr;
    std::memcpy(&header, &data[start], sizeof header);
    const std::span<const std::byte> rest = data.subspan(start + sizeof header);
    if (header.biSize != sizeof header || header.biWidth <= 0 || header.biWidth > 256 ||
        header.biHeight <= 1 || header.biHeight > 512 || header.biBitCount == 0 || header.biBitCount > 32)
        return nullptr;
    icon->width = header.biWidth;
    icon->height = header.biHeight / 2;
    const size_t colorCount = header.biClrUsed         ? std::min<size_t>(header.biClrUsed, 256)
                              : header.biBitCount <= 8 ? size_t(1) << header.biBitCount
                                                       : 0;
    const size_t maskStart = colorCount * sizeof(RGBQUAD) +
                             size_t(gdi::RowBytes(icon->width, header.biBitCount, 4)) * size_t(icon->height);
    if (maskStart > rest.size()) return nullptr;
    icon->color = MakeBitmap(Part(header, rest, false));
    icon->mask = MakeBitmap(Part(header, rest.subspan(maskStart), true));
    return icon->color && icon->mask ? std::move(icon) : nullptr;
}

// The number of the group's picture that is nearest to the usual size, with the most colours.
WORD BestPicture(std::span<const std::byte> group) {
    loader::ResourceReader reader(group);
    reader.Skip(2 * sizeof(WORD));
    const int count = reader.Next();
    WORD best = 0;
    std::pair<int, int> bestRank{INT32_MIN, 0};
    for (int i = 0; i < count; i++) {
        const int width = reader.Next<uint8_t>();
        reader.Skip(5);
        const int depth = reader.Next();
        reader.Skip(sizeof(uint32_t));
        const WORD number = reader.Next();
        const std::pair rank{-std::abs((width ? width : 256) - GetSystemMetrics(SM_CXICON)), depth};
        if (reader.Damaged() || rank <= bestRank) continue;
        best = number;
        bestRank = rank;
    }
    return best;
}

HICON Load(HINSTANCE instance, const char* name, bool isCursor) {
    const std::pair key{instance, loader::ResourceKey(name)};
    const auto known = loaded[isCursor].find(key);
    if (known != loaded[isCursor].end()) return known->second;

    std::unique_ptr<Icon> icon;
    if (instance) {
        const WORD number =
            BestPicture(loader::FindResourceData(instance, isCursor ? loader::kCursor : loader::kIcon, name));
        icon = ReadIcon(loader::FindResourceData(instance, isCursor ? loader::kCursorPart : loader::kIconPart,
                                                 MAKEINTRESOURCEA(number)),
                        isCursor);
    } else if (key.second.number >= kFirstSystemNumber) {
        icon = isCursor ? DrawSystemCursor(key.second.number) : DrawSystemIcon(key.second.number);
    }
    if (!icon) return {};
    for (const HBITMAP bitmap : {icon->mask, icon->color})
        if (bitmap) gdi::KeepForever(bitmap);
    return loaded[isCursor][key] = AddIcon(std::move(icon));
}

HCURSOR shownCursor;
} // namespace

void DrawPicture(HDC dc, const Icon& icon, int x, int y, int width, int height, UINT flags) {
    // A monochrome bitmap takes the context's colours.
    const COLORREF oldText = SetTextColor(dc, RGB(0, 0, 0)), oldBack = SetBkColor(dc, RGB(255, 255, 255));
    const HDC source = CreateCompatibleDC(dc);
    const auto draw = [&](HBITMAP bitmap, int from, DWORD operation) {
        const HGDIOBJ old = SelectObject(source, bitmap);
        StretchBlt(dc, x, y, width, height, source, 0, from, icon.width, icon.height, operation);
        SelectObject(source, old);
    };
    if (flags & DI_MASK) draw(icon.mask, 0, SRCAND);
    if (flags & DI_IMAGE) draw(icon.color ? icon.color : icon.mask, icon.color ? 0 : icon.height, SRCINVERT);
    DeleteDC(source);
    SetTextColor(dc, oldText);
    SetBkColor(dc, oldBack);
}
} // namespace user

using namespace user;

HCURSOR LoadCursorA(HINSTANCE instance, const char* name) {
    return Load(instance, name, true);
}

HICON LoadIconA(HINSTANCE instance, const char* name) {
    return Load(instance, name, false);
}

HCURSOR CreateCursor(HINSTANCE, int xHotSpot, int yHotSpot, int width, int height, const void* andMask,
                     const void* xorMask) {
    if (width <= 0 || height <= 0) return {};
    const size_t size = size_t(gdi::RowBytes(width, 1, 2)) * size_t(height);
    std::vector<std::byte> bits(2 * size);
    std::memcpy(&bits[0], andMask, size);
    std::memcpy(&bits[size], xorMask, size);
    auto cursor = std::make_unique<Icon>();
    cursor->isCursor = true;
    cursor->hotSpot = {xHotSpot, yHotSpot};
    cursor->width = width;
    cursor->height = height;
    cursor->mask = CreateBitmap(width, 2 * height, 1, 1, bits.data());
    return AddIcon(std::move(cursor));
}

BOOL DestroyCursor(HCURSOR cursor) {
    return DestroyIcon(cursor);
}

BOOL DestroyIcon(HICON icon) {
    for (const auto& known : loaded) // shared ones stay
        for (const auto& entry : known)
            if (entry.second == icon) return TRUE;
    return Table().Remove(icon.Number()) != nullptr;
}

BOOL DrawIcon(HDC dc, int x, int y, HICON icon) {
    return DrawIconEx(dc, x, y, icon, 0, 0, 0, {}, DI_NORMAL);
}

BOOL DrawIconEx(HDC dc, int x, int y, HICON handle, int width, int height, UINT, HBRUSH background,
                UINT flags) {
    const Icon* icon = FindIcon(handle);
    if (!icon || !icon->mask) return FALSE;
    if (width == 0) width = icon->width;
    if (height == 0) height = icon->height;
    const RECT area{x, y, x + width, y + height};
    if (background) FillRect(dc, &area, background);
    DrawPicture(dc, *icon, x, y, width, height, flags);
    return TRUE;
}

HCURSOR SetCursor(HCURSOR cursor) {
    return std::exchange(shownCursor, cursor);
}

HCURSOR GetCursor() {
    return shownCursor;
}
