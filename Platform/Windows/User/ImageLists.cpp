#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/User/Bitmaps.h"
#include "Platform/Windows/User/Icons.h"

#include <utility>
#include <vector>

namespace {
struct ImageList {
    int width, height;
    COLORREF background = CLR_NONE;
    std::vector<std::unique_ptr<user::Icon>> images;
};

HandleTable<ImageList>& Table() {
    static auto* lists = new HandleTable<ImageList>(0x15);
    return *lists;
}

ImageList* Find(HIMAGELIST list) {
    return Table().Find(list.Number());
}

// A part of a bitmap as one of its own.
HBITMAP Cut(HBITMAP bitmap, int left, int width, int height, int depth) {
    const HBITMAP part = CreateBitmap(width, height, 1, UINT(depth), nullptr);
    const HDC from = CreateCompatibleDC({}), to = CreateCompatibleDC({});
    const HGDIOBJ oldFrom = SelectObject(from, bitmap), oldTo = SelectObject(to, part);
    BitBlt(to, 0, 0, width, height, from, left, 0, SRCCOPY);
    SelectObject(from, oldFrom);
    SelectObject(to, oldTo);
    DeleteDC(from);
    DeleteDC(to);
    return part;
}

HBITMAP OpaqueMask(int width, int height) {
    const std::vector<uint16_t> zeros(size_t(width + 15) / 16 * size_t(height));
    return CreateBitmap(width, height, 1, 1, zeros.data());
}

// Adds as many pictures as the bitmap is wide. Each one's mask is made from it.
template <class MakeMask> int Add(HIMAGELIST handle, HBITMAP bitmap, MakeMask makeMask) {
    ImageList* list = Find(handle);
    BITMAP size{};
    if (!list || !GetObjectA(bitmap, sizeof size, &size)) return -1;
    const int first = int(list->images.size());
    for (int left = 0; left + list->width <= size.bmWidth; left += list->width) {
        auto image = std::make_unique<user::Icon>();
        image->width = list->width;
        image->height = list->height;
        image->color = Cut(bitmap, left, list->width, list->height, 32);
        image->mask = makeMask(*image, left);
        list->images.push_back(std::move(image));
    }
    return first;
}
} // namespace

HIMAGELIST ImageList_Create(int width, int height, UINT, int, int) {
    if (width <= 0 || height <= 0) return {};
    return HIMAGELIST(Table().Add(std::make_unique<ImageList>(ImageList{width, height, CLR_NONE, {}})));
}

HIMAGELIST ImageList_LoadImageA(HINSTANCE instance, const char* name, int width, int, COLORREF mask,
                                UINT kind, UINT flags) {
    const HBITMAP bitmap(LoadImageA(instance, name, kind, 0, 0, flags));
    BITMAP size{};
    if (!GetObjectA(bitmap, sizeof size, &size)) return {};
    const HIMAGELIST list = ImageList_Create(width ? width : size.bmHeight, size.bmHeight, 0, 0, 0);
    if (mask == CLR_NONE)
        ImageList_Add(list, bitmap, {});
    else
        ImageList_AddMasked(list, bitmap, mask);
    DeleteObject(bitmap);
    return list;
}

BOOL ImageList_Destroy(HIMAGELIST list) {
    return Table().Remove(list.Number()) != nullptr;
}

int ImageList_Add(HIMAGELIST list, HBITMAP bitmap, HBITMAP mask) {
    return Add(list, bitmap, [&](const user::Icon& image, int left) {
        return mask ? Cut(mask, left, image.width, image.height, 1) : OpaqueMask(image.width, image.height);
    });
}

int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF transparent) {
    if (transparent == CLR_DEFAULT) { // the colour of the first pixel
        const HDC dc = CreateCompatibleDC({});
        const HGDIOBJ old = SelectObject(dc, bitmap);
        transparent = GetPixel(dc, 0, 0);
        SelectObject(dc, old);
        DeleteDC(dc);
    }
    return Add(list, bitmap,
               [&](const user::Icon& image, int) { return user::TakeMask(image.color, transparent); });
}

BOOL ImageList_Draw(HIMAGELIST handle, int image, HDC dc, int x, int y, UINT style) {
    const ImageList* list = Find(handle);
    if (!list || image < 0 || image >= int(list->images.size())) return FALSE;
    if (list->background != CLR_NONE && !(style & ILD_TRANSPARENT)) {
        const HBRUSH brush = CreateSolidBrush(list->background);
        const RECT area{x, y, x + list->width, y + list->height};
        FillRect(dc, &area, brush);
        DeleteObject(brush);
    }
    user::DrawPicture(dc, *list->images[size_t(image)], x, y, list->width, list->height, DI_NORMAL);
    return TRUE;
}
