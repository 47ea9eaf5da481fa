// What the two rulers do with their window messages, and keeping their strips up to date.
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/typesheet/Bar/Bar.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Palette/Palette.h"
#include "TOOLPROJ/typesheet/Ruler/Mouse.h"
#include "TOOLPROJ/typesheet/Ruler/Strip.h"
#include "TOOLPROJ/typesheet/Ruler/Windows.h"

#include <map>

namespace {
struct RulerWindow {
    DocumentRef document;
    ListenerRef listener;
};
std::map<uint32_t, RulerWindow> rulerWindowTable;

// What a strip showed at the latest refresh.
struct Shown {
    HWND strip;
    Fixed scale;
    LONG start, end;
    int32_t marker;
    std::optional<ParagraphRuler> paragraphs;
    bool operator==(const Shown&) const = default;
};
Shown lastShown[2]; // vertical, horizontal

const DocumentSuite& Documents() {
    return *hostGlobals->hostServices->documents;
}

// A ruler shows its own document, also when another one is worked on; the current attributes stay that one's.
class EnterRulerDocument {
public:
    explicit EnterRulerDocument(DocumentRef own)
        : former(Documents().GetCurrentDocument()), isOther(own != former) {
        if (!isOther) return;
        attributes = GetCurrentTypeAttributes();
        Documents().SetCurrentDocument(own);
    }
    EnterRulerDocument(const EnterRulerDocument&) = delete;
    ~EnterRulerDocument() {
        if (!isOther) return;
        Documents().SetCurrentDocument(former);
        GetCurrentTypeAttributes() = attributes;
    }

private:
    const DocumentRef former;
    const bool isOther;
    TypeAttributes attributes;
};

// The rulers' templates give pixels, whatever their font is.
void PlaceItemsInPixels(HWND ruler) {
    RECT units{0, 0, 4, 8};
    MapDialogRect(ruler, &units);
    for (HWND item = GetWindow(ruler, GW_CHILD); item; item = GetWindow(item, GW_HWNDNEXT)) {
        ShortRect place;
        host->GetDialogItemRect(ruler, GetDlgCtrlID(item), &place);
        MoveWindow(item, MulDiv(place.left, 4, units.right), MulDiv(place.top, 8, units.bottom),
                   MulDiv(place.right - place.left, 4, units.right),
                   MulDiv(place.bottom - place.top, 8, units.bottom), FALSE);
    }
}

void RegisterRulerWindow(HWND ruler) {
    const ListenerRef listener = host->NewWindowListener(ruler);
    for (const uint32_t notification :
         {kNotifySelectionChanged, kNotifyTextStyleApplied, kNotifyRulerRefresh})
        if (listener) host->SubscribeListener(notification, listener);
    rulerWindowTable[ruler.Number()] = {Documents().GetCurrentDocument(), listener};
}

void UnregisterRulerWindow(HWND ruler) {
    const auto entry = rulerWindowTable.extract(ruler.Number());
    if (entry && entry.mapped().listener) host->DisposeListener(entry.mapped().listener);
}

void PaintGround(HWND ruler, bool hasFrame) {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(ruler, &paint);
    FillWithSystemColor(context, paint.rcPaint, COLOR_BTNFACE);
    if (RECT all; hasFrame && GetClientRect(ruler, &all)) {
        DrawLines(context, COLOR_BTNHIGHLIGHT,
                  {{all.left, all.bottom}, {all.left, all.top}, {all.right, all.top}});
        DrawLines(context, COLOR_BTNSHADOW,
                  {{all.left + 1, all.bottom - 1}, {all.right - 1, all.bottom - 1}});
    }
    EndPaint(ruler, &paint);
}

void RefreshStrip(HWND ruler, bool isHorizontal, bool force) {
    const Strip strip(ruler, isHorizontal);
    const Shown shown{strip.window,
                      host->ViewZoom(),
                      isHorizontal ? strip.overText.left : strip.overText.top,
                      isHorizontal ? strip.overText.right : strip.overText.bottom,
                      SelectedMarker(),
                      strip.text == kNoObject ? std::nullopt : ReadParagraphRuler()};
    if (force || shown != lastShown[isHorizontal]) strip.RedrawRulerBuffered();
    lastShown[isHorizontal] = shown;
}

intptr_t TakeStripMessage(HWND ruler, UINT message, WPARAM wParam, LPARAM lParam, bool isHorizontal) {
    switch (message) {
    case WM_PAINT:
        PaintGround(ruler, isHorizontal);
        return 1;
    case WM_SETCURSOR:
        return 1;
    case WM_DRAWITEM:
        if (const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam); item.CtlID != 0) {
            Strip(ruler, isHorizontal).Draw(item.hDC);
            return 1;
        }
        break;
    case WM_MOUSEMOVE:
        TrackRulerPointer(ruler, lParam, isHorizontal);
        return 1;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        HandleRulerMouseDown(ruler, lParam, message == WM_LBUTTONDBLCLK, isHorizontal);
        return 1;
    case kPaletteNotification:
        if (!isHorizontal) return 1; // the bar's refresh takes in both strips
        RefreshRulers(wParam == kNotifyRulerRefresh);
        // Who only moves a text keeps what was entered in the palette.
        if (wParam != kNotifyRulerRefresh || !HasUnappliedEntries()) UpdateRulerBar(ruler);
        return 1;
    }
    return isHorizontal && TakeBarMessage(ruler, message, lParam);
}

intptr_t RulerProc(HWND ruler, UINT message, WPARAM wParam, LPARAM lParam, bool isHorizontal) {
    if (message == WM_INITDIALOG) {
        PlaceItemsInPixels(ruler);
        RegisterRulerWindow(ruler);
        if (isHorizontal) InitRulerBar(ruler);
        return 0;
    }
    if (message == WM_DESTROY) {
        UnregisterRulerWindow(ruler);
        ForgetRulerBar(ruler);
    }
    const auto found = rulerWindowTable.find(ruler.Number());
    if (found == rulerWindowTable.end()) return 0;
    const EnterRulerDocument document(found->second.document);
    // A document that is closing has given up its rulers.
    return GetRulerWindows() ? TakeStripMessage(ruler, message, wParam, lParam, isHorizontal) : 0;
}
} // namespace

intptr_t RulerBarProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return RulerProc(window, message, wParam, lParam, true);
}

intptr_t VerticalRulerProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return RulerProc(window, message, wParam, lParam, false);
}

void RefreshRulers(bool force) {
    const RulerWindows* const windows = GetRulerWindows();
    if (typeModule.notifyingStyleChange || !windows || !windows->barWindow) return;
    if (FindRulerTextObject() == kNoObject) SelectRulerMarker(kNoMarker);
    UpdateTabsToolbar(windows->barWindow);
    RefreshStrip(windows->barWindow, true, force);
    if (windows->verticalWindow) RefreshStrip(windows->verticalWindow, false, force);
}
