// The value types of the Windows layer, under the names that Windows programs use.
//
// Handles are 4 bytes wide, as records keep them, and each kind has its own type. A message's WPARAM and
// LPARAM hold a native address.
#pragma once

#include <cstddef>
#include <cstdint>

using BOOL = int32_t;
using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using UINT = uint32_t;
using LONG = int32_t;
using ATOM = uint16_t;
using COLORREF = uint32_t; // see RGB
using WCHAR = char16_t;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;
constexpr BOOL TRUE = 1;
constexpr BOOL FALSE = 0;

struct POINT {
    LONG x, y;
};
struct SIZE {
    LONG cx, cy;
};
struct RECT {
    LONG left, top, right, bottom;
};

// What all handles have in common; a function that takes any kind takes this.
class HANDLE {
public:
    constexpr HANDLE() = default;
    constexpr HANDLE(std::nullptr_t) {}
    explicit constexpr HANDLE(uint32_t number) : number(number) {}
    explicit constexpr operator bool() const { return number != 0; }
    constexpr uint32_t Number() const { return number; }
    friend constexpr bool operator==(HANDLE a, HANDLE b) { return a.number == b.number; }

private:
    uint32_t number = 0;
};

// A handle kind: what its base is, and a name of its own. A handle of the base kind is turned into it with a
// cast: HFONT(SelectObject(dc, font)).
template <class Base, class Name> class HandleOf : public Base {
public:
    constexpr HandleOf() = default;
    constexpr HandleOf(std::nullptr_t) {}
    explicit constexpr HandleOf(uint32_t number) : Base(number) {}
    explicit constexpr HandleOf(HANDLE handle) : Base(handle.Number()) {}
};

using HMODULE = HandleOf<HANDLE, struct ModuleName>;
using HINSTANCE = HMODULE;
using HRSRC = HandleOf<HANDLE, struct ResourceName>;
using HGLOBAL = HandleOf<HANDLE, struct GlobalName>;
using HWND = HandleOf<HANDLE, struct WindowName>;
using HMENU = HandleOf<HANDLE, struct MenuName>;
using HACCEL = HandleOf<HANDLE, struct AcceleratorName>;
using HICON = HandleOf<HANDLE, struct IconName>;
using HCURSOR = HICON;
using HDC = HandleOf<HANDLE, struct DeviceContextName>;
using HGDIOBJ = HandleOf<HANDLE, struct DrawingObjectName>;
using HPEN = HandleOf<HGDIOBJ, struct PenName>;
using HBRUSH = HandleOf<HGDIOBJ, struct BrushName>;
using HFONT = HandleOf<HGDIOBJ, struct FontName>;
using HBITMAP = HandleOf<HGDIOBJ, struct BitmapName>;
using HRGN = HandleOf<HGDIOBJ, struct RegionName>;
using HPALETTE = HandleOf<HGDIOBJ, struct PaletteName>;
using HMETAFILE = HandleOf<HANDLE, struct MetafileName>;
using HENHMETAFILE = HandleOf<HANDLE, struct EnhancedMetafileName>;
using HKEY = HandleOf<HANDLE, struct RegistryKeyName>;
static_assert(sizeof(HWND) == 4 && sizeof(HFONT) == 4);

using FARPROC = void (*)();

constexpr LPARAM MAKELPARAM(int low, int high) {
    return LPARAM(int32_t(uint32_t(uint16_t(low)) | uint32_t(uint16_t(high)) << 16));
}
constexpr WORD LOWORD(uintptr_t value) {
    return WORD(value);
}
constexpr WORD HIWORD(uintptr_t value) {
    return WORD(value >> 16);
}

// With 1 in the top byte a colour is a place in the selected palette.
constexpr COLORREF RGB(int red, int green, int blue) {
    return uint32_t(uint8_t(red)) | uint32_t(uint8_t(green)) << 8 | uint32_t(uint8_t(blue)) << 16;
}
constexpr BYTE GetRValue(COLORREF color) {
    return BYTE(color);
}
constexpr BYTE GetGValue(COLORREF color) {
    return BYTE(color >> 8);
}
constexpr BYTE GetBValue(COLORREF color) {
    return BYTE(color >> 16);
}

// A resource's name or type as a text pointer that holds a number.
inline const char* MAKEINTRESOURCEA(WORD number) {
    return reinterpret_cast<const char*>(uintptr_t(number));
}
