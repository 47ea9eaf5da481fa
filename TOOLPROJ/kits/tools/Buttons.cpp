#include "TOOLPROJ/kits/tools/Buttons.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/tools/Labels.h"

namespace {
// A memory context with a bitmap in it.
class BitmapContext {
public:
    explicit BitmapContext(HBITMAP bitmap)
        : context(CreateCompatibleDC({})), former(SelectObject(context, bitmap)) {}
    ~BitmapContext() {
        SelectObject(context, former);
        DeleteDC(context);
    }
    BitmapContext(const BitmapContext&) = delete;
    BitmapContext& operator=(const BitmapContext&) = delete;
    operator HDC() const { return context; }

private:
    HDC context;
    HGDIOBJ former;
};

HBITMAP Emboss(HBITMAP flat) {
    BITMAP size;
    GetObjectA(flat, sizeof size, &size);
    const int width = size.bmWidth, height = size.bmHeight;
    const HDC screen = GetDC({});
    const HBITMAP embossed = CreateCompatibleBitmap(screen, width, height);
    ReleaseDC({}, screen);
    const HBITMAP maskBitmap = CreateBitmap(width, height, 1, 1, nullptr);
    if (embossed && maskBitmap) {
        const BitmapContext source(flat), result(embossed), mask(maskBitmap);
        const RECT all{0, 0, width, height};
        FillRect(result, &all, hostGlobals->paletteBrush);

        const COLORREF face = GetSysColor(COLOR_BTNFACE);
        SetBkColor(source, face);
        BitBlt(mask, 0, 0, width, height, source, 0, 0, SRCCOPY); // 1 where the face shows

        SetTextColor(result, GetSysColor(COLOR_BTNHIGHLIGHT));
        SetBkColor(result, face);
        BitBlt(result, 1, 1, width, height, mask, 0, 0, SRCCOPY);

        // What the face covers stays, the rest is replaced.
        SetTextColor(result, RGB(0, 0, 0));
        SetBkColor(result, RGB(255, 255, 255));
        BitBlt(result, 0, 0, width, height, source, 0, 0, SRCINVERT);
        BitBlt(result, 0, 0, width, height, mask, 0, 0, SRCAND);
        BitBlt(result, 0, 0, width, height, source, 0, 0, SRCINVERT);
    }
    if (maskBitmap) DeleteObject(maskBitmap);
    return embossed;
}
} // namespace

HBITMAP LoadButtonFaceBitmap(HINSTANCE module, int16_t bitmap, bool emboss) {
    if (!emboss) return host->LoadModuleBitmap(module, bitmap);
    // The resources were drawn for a face of this grey.
    COLORMAP face{RGB(0xC0, 0xC0, 0xC0), GetSysColor(COLOR_BTNFACE)};
    const HBITMAP flat = CreateMappedBitmap(module, bitmap, 0, &face, 1);
    if (!flat) return {};
    const HBITMAP embossed = Emboss(flat);
    DeleteObject(flat);
    return embossed;
}

void BlitResourceBitmap(HDC context, const ShortRect* rect, int16_t bitmap, DWORD operation, bool fitsRect) {
    if (fitsRect) {
        host->DrawResourceBitmapInRect(context, rect, moduleInstance, bitmap, operation);
        return;
    }
    const HBITMAP loaded = LoadButtonFaceBitmap(moduleInstance, bitmap, true);
    if (!loaded) return;
    host->DrawBitmap(context, rect->left, rect->top, loaded, SRCCOPY);
    DeleteObject(loaded);
}

void DrawBitmapButton(HDC context, ShortRect rect, int16_t bitmap, BitmapButtonState state,
                      int16_t frameWidth) {
    if (state == kButtonHidden || bitmap == 0) return;
    BlitResourceBitmap(context, &rect, bitmap, SRCCOPY, true);
    DrawBevelFrame(context, rect, state == kButtonFlat ? 0 : frameWidth, state == kButtonPressed, nullptr);
}
