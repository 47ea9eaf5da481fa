#include "TOOLPROJ/DimMgr/Tools/Session.h"

#include "Core/API/Drawing.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstring>
#include <type_traits>

namespace measure {

namespace {

constexpr int32_t kSessionKey = 1;
static_assert(std::is_trivially_copyable_v<DimSessionState>);

// Lends a device context with the prompt's font, and its text and size.
template <class Use> void WithPrompt(Use use) {
    constexpr int kFromPointer = 5; // pixels
    const HDC context = CreateCompatibleDC(nullptr);
    const OnExit done([&] { DeleteDC(context); });
    SelectObject(context, host->GetDialogFont());
    const char* const text = LoadResString(Session().promptText);
    SIZE size{};
    GetTextExtentPoint32A(context, text, int(std::strlen(text)), &size);
    const int top = Session().promptPosition.v + kFromPointer,
              left = Session().promptPosition.h + kFromPointer;
    use(context, text,
        ShortRect{int16_t(top), int16_t(left), int16_t(top + size.cy), int16_t(left + size.cx)});
}

void InvalidatePrompt() {
    if (Session().promptShown)
        WithPrompt([](HDC, const char*, const ShortRect& place) { host->InvalidateViewRect(&place); });
}

} // namespace

void InstallSessions() {
    const DimSessionState fresh;
    host->NewModuleDataVariable(kToolCodeMeasure, kSessionKey, 0, sizeof fresh, &fresh);
}

DimSessionState& Session() {
    return *static_cast<DimSessionState*>(
        host->GetVariableData(host->FindModuleVariable(kToolCodeMeasure, kSessionKey)));
}

void ShowPrompt(ShortPoint pointer) {
    constexpr int32_t kDrawingCursor = 5;
    host->SetCursorShape(kDrawingCursor);
    HidePrompt();
    Session().promptPosition = pointer;
    Session().promptShown = true;
    InvalidatePrompt();
}

void HidePrompt() {
    InvalidatePrompt();
    Session().promptShown = false;
}

void DrawPrompt() {
    if (!Session().promptShown) return;
    WithPrompt([](HDC letters, const char* text, const ShortRect& place) {
        constexpr DWORD kBlackInverts = 0x990066;
        const ObjectDrawProcs& view = *hostGlobals->currentView->objectProcs;
        const HDC context = view.BeginViewDrawing();
        const int width = place.right - place.left, height = place.bottom - place.top;
        const HBITMAP bitmap = CreateCompatibleBitmap(context, width, height);
        const HGDIOBJ former = SelectObject(letters, bitmap);
        PatBlt(letters, 0, 0, width, height, WHITENESS);
        TextOutA(letters, 0, 0, text, int(std::strlen(text)));
        BitBlt(context, place.left, place.top, width, height, letters, 0, 0, kBlackInverts);
        SelectObject(letters, former);
        DeleteObject(bitmap);
        view.EndViewDrawing();
    });
}

Outcome Refuse(Outcome outcome) {
    MessageBeep(UINT(-1));
    return outcome;
}

} // namespace measure
