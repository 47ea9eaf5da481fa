#include "Platform/Windows/Gdi/Objects.h"
#include "Platform/Windows/Gdi/DeviceContext.h"
#include <algorithm>
#include <cstring>

namespace gdi {

HandleTable<Object>& Objects() {
    // Never destroyed: libraries may still draw or clean up while the program ends.
    static auto* table = new HandleTable<Object>(0x31);
    return *table;
}

uint32_t AddObject(std::unique_ptr<Object> object) {
    Object& added = *object;
    added.number = Objects().Add(std::move(object));
    return added.number;
}

void KeepForever(HANDLE object) {
    FindObject(object)->stock = true;
}

Object* FindObject(HANDLE handle) {
    return Objects().Find(handle.Number());
}

void RemoveObject(Object& object) {
    object.deleted = true;
    if (object.uses > 0) return;
    Objects().Remove(object.number);
}

std::string Pen::Describe() const {
    return BytesOf(LOGPEN{style, {width, 0}, brush.log.lbColor});
}

std::string Bitmap::Describe() const {
    return BytesOf(BITMAP{0, pixels.width, pixels.height, LONG(std::abs(pixels.stride)), 1,
                          WORD(pixels.depth), isSection ? const_cast<uint8_t*>(storage.data()) : nullptr});
}

namespace {

struct StockObjects {
    StockObjects() {
        const auto add = [&](int which, std::unique_ptr<Object> object) {
            handles[which] = HGDIOBJ(AddObject(std::move(object)));
            KeepForever(handles[which]);
        };
        const auto addBrush = [&](int which, UINT style, COLORREF color) {
            auto brush = std::make_unique<Brush>();
            brush->log = {style, color, 0};
            add(which, std::move(brush));
        };
        addBrush(WHITE_BRUSH, BS_SOLID, RGB(255, 255, 255));
        addBrush(LTGRAY_BRUSH, BS_SOLID, RGB(192, 192, 192));
        addBrush(GRAY_BRUSH, BS_SOLID, RGB(128, 128, 128));
        addBrush(DKGRAY_BRUSH, BS_SOLID, RGB(64, 64, 64));
        addBrush(BLACK_BRUSH, BS_SOLID, RGB(0, 0, 0));
        addBrush(NULL_BRUSH, BS_NULL, 0);
        const auto addPen = [&](int which, DWORD style, COLORREF color) {
            auto pen = std::make_unique<Pen>();
            pen->style = style;
            pen->brush.log.lbColor = color;
            add(which, std::move(pen));
        };
        addPen(WHITE_PEN, PS_SOLID, RGB(255, 255, 255));
        addPen(BLACK_PEN, PS_SOLID, RGB(0, 0, 0));
        addPen(NULL_PEN, PS_NULL, 0);
        const auto addFont = [&](int which, int height, int weight, int pitch, const char* face) {
            auto font = std::make_unique<Font>();
            font->log.lfHeight = height;
            font->log.lfWeight = weight;
            font->log.lfPitchAndFamily = BYTE(pitch);
            if (which == DEFAULT_GUI_FONT) font->log.lfCharSet = DEFAULT_CHARSET; // windows show names
            std::strcpy(font->log.lfFaceName, face);
            add(which, std::move(font));
        };
        addFont(OEM_FIXED_FONT, 12, FW_NORMAL, FIXED_PITCH | FF_MODERN, "Terminal");
        addFont(ANSI_FIXED_FONT, 12, FW_NORMAL, FIXED_PITCH | FF_MODERN, "Courier");
        addFont(ANSI_VAR_FONT, 12, FW_NORMAL, VARIABLE_PITCH | FF_SWISS, "MS Sans Serif");
        addFont(SYSTEM_FONT, 16, FW_BOLD, VARIABLE_PITCH | FF_SWISS, "System");
        addFont(DEVICE_DEFAULT_FONT, 16, FW_BOLD, VARIABLE_PITCH | FF_SWISS, "System");
        addFont(SYSTEM_FIXED_FONT, 15, FW_NORMAL, FIXED_PITCH | FF_MODERN, "Fixedsys");
        addFont(DEFAULT_GUI_FONT, -11, FW_NORMAL, VARIABLE_PITCH | FF_SWISS, "MS Shell Dlg");
        add(DEFAULT_PALETTE, NewDefaultPalette());
    }

    HGDIOBJ handles[DEFAULT_GUI_FONT + 1];
};

} // namespace

} // namespace gdi

using namespace gdi;

HGDIOBJ GetStockObject(int object) {
    static const StockObjects stock;
    return object >= 0 && object <= DEFAULT_GUI_FONT ? stock.handles[object] : HGDIOBJ();
}

DWORD GetObjectType(HANDLE handle) {
    const Object* object = FindObject(handle);
    return object ? object->kind : 0;
}

int GetObjectA(HGDIOBJ handle, int size, void* record) {
    const Object* object = FindObject(handle);
    if (!object) return 0;
    const std::string bytes = object->Describe();
    if (!record) return int(bytes.size());
    const size_t written = std::min(bytes.size(), size_t(std::max(size, 0)));
    std::memcpy(record, bytes.data(), written);
    return int(written);
}

BOOL DeleteObject(HGDIOBJ handle) {
    Object* object = FindObject(handle);
    if (!object || object->deleted) return FALSE;
    if (!object->stock) RemoveObject(*object);
    return TRUE;
}
