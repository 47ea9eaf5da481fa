// One-bit pictures of what is drawn, and finding out whether a drawing touches a point.
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <optional>

namespace {

struct MaskPort {
    HDC context;
    HBITMAP bitmap;
    HGDIOBJ former;
    void* bits = nullptr;
    int32_t rowBytes = 0;
    ShortRect area{};
    std::optional<OwnDrawing> drawing; // into it

    ~MaskPort() {
        if (!context) return;
        SelectObject(context, former);
        DeleteObject(bitmap);
        DeleteDC(context);
    }
    int32_t Height() const { return area.bottom - area.top; }
    int32_t Width() const { return area.right - area.left; }
    uint8_t* Row(int32_t y) const { return static_cast<uint8_t*>(bits) + ptrdiff_t(y) * rowBytes; }
    bool Bit(int32_t y, int32_t x) const { return Row(y)[x / 8] >> (7 - x % 8) & 1; }
};
struct MaskPorts {
    std::map<int32_t, MaskPort> byReference;
    int32_t made = 0;
};

MaskPort* Find(MaskPortRef port) {
    auto& ports = State<MaskPorts>().byReference;
    const auto found = ports.find(port.value);
    return found == ports.end() ? nullptr : &found->second;
}

MaskPortRef NewMaskPort() {
    MaskPorts& ports = State<MaskPorts>();
    ports.byReference[++ports.made];
    return {ports.made};
}

int16_t OpenMaskPort(MaskPortRef reference, const ShortRect* area) {
    MaskPort* port = Find(reference);
    const int32_t width = area->right - area->left, height = area->bottom - area->top;
    if (!port || port->context || width < 1 || height < 1) return 0;
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colors[2];
    } info{{sizeof(BITMAPINFOHEADER), width, -height, 1, 1, BI_RGB, 0, 0, 0, 2, 0},
           {{0, 0, 0, 0}, {255, 255, 255, 0}}};
    port->bitmap = CreateDIBSection(nullptr, reinterpret_cast<BITMAPINFO*>(&info), DIB_RGB_COLORS,
                                    &port->bits, nullptr, 0);
    if (!port->bitmap) return 0;
    port->context = CreateCompatibleDC(nullptr);
    port->former = SelectObject(port->context, port->bitmap);
    port->rowBytes = (width + 31) / 32 * 4;
    port->area = *area;
    memset(port->bits, 0, size_t(port->rowBytes) * size_t(height));
    return 1;
}

void DisposeMaskPort(MaskPortRef port) {
    State<MaskPorts>().byReference.erase(port.value);
}

void BeginMaskDrawing(MaskPortRef reference) {
    MaskPort* port = Find(reference);
    if (!port) return;
    port->drawing.emplace(Purpose::Mask());
    PushDrawingPort(port->context, 1, 0);
    CurrentView().settings.origin = {port->area.top << 16, port->area.left << 16};
}
void EndMaskDrawing(MaskPortRef reference) {
    MaskPort* port = Find(reference);
    if (!port) return;
    GdiFlush();
    PopDrawingPort(0);
    port->drawing.reset();
}

void GetMaskBitMap(MaskPortRef reference, MaskBitMap* bitmap) {
    const MaskPort* port = Find(reference);
    *bitmap = port ? MaskBitMap{port->Row(0), int16_t(port->rowBytes), port->area} : MaskBitMap{};
}

int16_t GetMaskContent(MaskPortRef reference, ShortRect* bounds) {
    const MaskPort* port = Find(reference);
    ShortRect found{INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN};
    for (int32_t y = 0; port && y < port->Height(); y++)
        for (int32_t x = 0; x < port->Width(); x++)
            if (port->Bit(y, x)) {
                const int16_t v = int16_t(port->area.top + y), h = int16_t(port->area.left + x);
                found = {std::min(found.top, v), std::min(found.left, h),
                         std::max<int16_t>(found.bottom, int16_t(v + 1)),
                         std::max<int16_t>(found.right, int16_t(h + 1))};
            }
    const bool isSet = found.top < found.bottom;
    *bounds = isSet ? found : ShortRect{};
    return isSet;
}

void InvertMask(MaskPortRef reference) {
    const MaskPort* port = Find(reference);
    if (!port) return;
    for (int32_t i = 0; i < port->rowBytes * port->Height(); i++) port->Row(0)[i] ^= 0xff;
}

// For texts whose lines run down, the first one at the right: the last column becomes the first row.
void TransposeMaskMap(MaskPortRef from, MaskPortRef to) {
    const MaskPort *source = Find(from), *target = Find(to);
    if (!source || !target) return;
    for (int32_t y = 0; y < std::min(target->Height(), source->Width()); y++)
        for (int32_t x = 0; x < std::min(target->Width(), source->Height()); x++) {
            const uint8_t bit = uint8_t(0x80 >> x % 8);
            uint8_t& byte = target->Row(y)[x / 8];
            byte = uint8_t(source->Bit(x, source->Width() - 1 - y) ? byte | bit : byte & ~bit);
        }
}

} // namespace

void BuildMasks(ViewProcs& procs) {
    procs.NewMaskPort = NewMaskPort;
    procs.OpenMaskPort = OpenMaskPort;
    procs.DisposeMaskPort = DisposeMaskPort;
    procs.BeginMaskDrawing = BeginMaskDrawing;
    procs.EndMaskDrawing = EndMaskDrawing;
    procs.GetMaskBitMap = GetMaskBitMap;
    procs.GetMaskContent = GetMaskContent;
    procs.InvertMask = InvertMask;
    procs.TransposeMaskMap = TransposeMaskMap;
}
