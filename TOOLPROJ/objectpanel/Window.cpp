// The palette's frame, its bar of pages and the command strip below them.
#include "TOOLPROJ/objectpanel/Data/Data.h"
#include "TOOLPROJ/objectpanel/Styles/Styles.h"

#include <cstdio>

namespace objectspecs {
namespace {
constexpr int32_t kWindowStateId = 5, kStripDialog = 600;
constexpr int16_t kPaletteWidth = 180, kPagesHeight = 168, kStripHeight = 23;
constexpr UINT kPageGetHelpId = 1534;
constexpr int16_t kDataHelpId = 3009;

char savedApplyCaption[200], savedDeleteCaption[200];

void FramePage(HWND page) {
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(page, &paint);
    RECT area;
    GetClientRect(page, &area);
    SelectObject(dc, hostGlobals->paletteBrush);
    SelectObject(dc, hostGlobals->palettePen ? HGDIOBJ(hostGlobals->palettePen) : GetStockObject(NULL_PEN));
    Rectangle(dc, area.left, area.top, area.right, area.bottom);
    EndPaint(page, &paint);
}

template <Page kPage, HWND& window, DialogProc kProcedure>
LRESULT PageProcedure(HWND page, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG:
        window = page;
        return kProcedure(page, 0, kMsgDialogInit, nullptr);
    case WM_DESTROY:
        window = {};
        return kProcedure(page, 0, kMsgDialogClose, nullptr);
    case WM_PAINT:
        FramePage(page);
        return 1;
    case kPageActivated:
        palette.currentPage = kPage;
        if (kPage != kDataPage) EndPolygonEntry();
        kProcedure(page, 0, message, nullptr);
        ConfigureStrip();
        return 1;
    case kPaletteNotification:
        return kProcedure(page, 0, uint32_t(wParam), nullptr);
    case kItemTypeClicked:
        *reinterpret_cast<int32_t*>(lParam) = 0;
        return kProcedure(page, 0, message, nullptr);
    case kPaletteDialogMessage: {
        const auto& relayed = *reinterpret_cast<const PaletteDialogMessage*>(lParam);
        return kProcedure(page, relayed.item, relayed.message, relayed.data);
    }
    case kPageGetHelpId:
        if (kPage == kDataPage) *reinterpret_cast<int16_t*>(lParam) = kDataHelpId;
        return 0;
    default:
        return 0;
    }
}

void RouteToPage(int32_t item) {
    const HWND pages[] = {{}, dataPage, trapPage, stylePage, infoPage};
    host->UpdateDocumentWindows();
    PaletteDialogMessage hit{kMsgDialogItemHit, nullptr, int16_t(item)};
    SendMessageA(pages[palette.currentPage], kPaletteDialogMessage, 0, reinterpret_cast<LPARAM>(&hit));
    host->SendNotification(kNotifySelectionChanged, nullptr);
}

void Apply(HWND strip) {
    DeselectForPolygon();
    if (host->HandleHelpMode(LoadResString(kTextApplyAction))) return host->DisableDialogItem(strip, kApply);
    RouteToPage(kApply);
}

void TakeStripHit(HWND strip, int32_t item) {
    switch (item) {
    case kKeepProportions:
        return KeepProportions(0);
    case kCreate:
        return CreateObjectFromValues(specs);
    case kApply:
        return Apply(strip);
    case kDelete:
        if (IsEntryActive() && palette.currentPage == kDataPage) return ReplyToEntry(kEntrySecondButton);
        if (!HasChosenStyle()) return;
        RouteToPage(item);
        return DeleteChosenStyle();
    case kEditStyle:
        return EditChosenStyle();
    case kDefineStyle:
        return DefineStyle();
    }
}

uint8_t StripProcedure(HWND strip, int32_t item, uint32_t message, void*) {
    switch (message) {
    case kMsgDialogInit:
        palette.stripWindow = strip;
        for (const int32_t button : {kApply, kCreate, kDelete, kEditStyle, kDefineStyle})
            host->AddButtonItem(strip, button);
        host->AddCheckBoxItem(strip, kKeepProportions);
        host->GetDialogItemText(strip, kApply, savedApplyCaption, sizeof savedApplyCaption);
        host->GetDialogItemText(strip, kDelete, savedDeleteCaption, sizeof savedDeleteCaption);
        ConfigureStrip();
        return 1;
    case kMsgDialogItemHit:
        TakeStripHit(strip, item);
        return 1;
    case kMsgDialogClose:
        palette.stripWindow = {};
        return 1;
    default:
        return 0;
    }
}

void Describe(PaletteDescription& description) {
    constexpr int16_t kPagedPalette = 17;
    const bool isTall = hostGlobals->measureSystem == 2 || hostGlobals->measureSystem == 3;
    const auto height = int16_t((isTall ? 225 : 205) + kStripHeight);
    description = {kPagedPalette,       kPaletteWidth,     height,   kPaletteWidth, height, kPaletteWidth,
                   int16_t(2 * height), description.title, kToolCode};
    std::snprintf(description.title, 50, "%s", LoadResString(kTextTitle).GetResString());
}

void Build(HWND parent) {
    constexpr struct {
        int16_t dialog;
        Text label;
        WindowProc procedure;
    } kPages[] = {{300, kTextData, PageProcedure<kDataPage, dataPage, DataPageProc>},
                  {350, kTextInfo, PageProcedure<kInfoPage, infoPage, InfoPageProc>},
                  {400, kTextTrap, PageProcedure<kTrapPage, trapPage, TrapPageProc>},
                  {200, kTextStyle, PageProcedure<kStylePage, stylePage, StylePageProc>}};
    const RECT bounds{0, 0, kPaletteWidth, kPagesHeight};
    const HWND bar = host->CreateButtonBar(parent, &bounds, 0);
    for (const auto& [dialog, label, procedure] : kPages) {
        const PageRecord page{moduleInstance, dialog, procedure};
        host->AddBarButton(bar, &page, LoadResString(label), {},
                           hostGlobals->measureSystem == 1 ? (kPaletteWidth - 6) / 4 : 0);
    }
    host->SizePaletteWindow(bar, nullptr);
    PanelRecord strip{};
    std::string("STYLEDLGBAR").copy(strip.name, sizeof strip.name - 1);
    host->CreateEmbeddedDialog(parent, moduleInstance, kStripDialog, StripProcedure, &strip);
}

LRESULT PaletteProcedure(HWND window, UINT message, WPARAM, LPARAM lParam) {
    switch (message) {
    case kPaletteDescribe:
        Describe(*reinterpret_cast<PaletteDescription*>(lParam));
        return 1;
    case kPaletteCreate:
        Build(GetParent(window));
        return 1;
    case kPaletteDialogMessage:
        if (const auto& request = *reinterpret_cast<PaletteDialogMessage*>(lParam);
            request.message == kMsgGetPaletteInfo) {
            PaletteInfo& info = *static_cast<PaletteInfo*>(request.data) = {"", kToolCode, 1, 1};
            std::snprintf(info.title, 50, "%s", LoadResString(kTextTitle).GetResString());
        }
        return 0;
    case kPaletteDestroyed:
        if (!palette.isQuitting) SaveWindowState();
        palette.paletteWindow = {};
        return 0;
    default:
        return 0;
    }
}
} // namespace

void PressStripButton(int32_t item) {
    const HWND strip = palette.stripWindow;
    if (host->IsDialogItemShown(strip, item) && host->IsDialogItemEnabled(strip, item))
        TakeStripHit(strip, item);
}

void ConfigureStrip() {
    const HWND strip = palette.stripWindow;
    if (!strip) return;
    const bool isData = palette.currentPage == kDataPage, isStyle = palette.currentPage == kStylePage,
               isInfo = palette.currentPage == kInfoPage, isLent = isData && IsEntryActive(),
               creates = isData && IsObjectNew();
    ShowItems(strip, {kKeepProportions}, isData && !isLent && HasSizeFields());
    ShowItems(strip, {kCreate}, creates && !isLent);
    ShowItems(strip, {kEditStyle, kDefineStyle}, isStyle);
    if (isLent) return ShowEntryButtons();
    host->SetDialogItemText(strip, kApply, savedApplyCaption);
    host->SetDialogItemText(strip, kDelete, savedDeleteCaption);
    ShowItems(strip, {kApply}, !creates && !isInfo);
    ShowItems(strip, {kDelete}, isStyle);
    const bool hasSelection = host->CountMembers(kSelection) > 0;
    EnableItems(strip, {kApply}, !isInfo && hasSelection && (isStyle || !host->IsObjectLocked(kSelection)));
    EnableItems(strip, {kCreate}, HasObjectType());
    EnableItems(strip, {kEditStyle, kDelete}, HasChosenStyle());
    EnableItems(strip, {kDefineStyle}, MayDefineStyle());
}

WindowState SavedWindowState() {
    WindowState saved;
    host->LoadWindowState(kToolCode, kWindowStateId, &saved);
    return saved;
}

void SaveWindowState() {
    if (palette.paletteWindow)
        host->SaveWindowState(host->GetDialogWindow(palette.paletteWindow), kToolCode, kWindowStateId, 0);
}

HWND GetPaletteWindow(int32_t left, int32_t top) {
    if (!palette.paletteWindow)
        palette.paletteWindow = host->CreatePaletteWindow(left, top, PaletteProcedure);
    return palette.paletteWindow;
}

HWND OpenPalette() {
    const WindowState saved = SavedWindowState();
    const bool wasOpen = bool(palette.paletteWindow);
    const HWND window = GetPaletteWindow(saved.left, saved.top);
    if (window) host->ShowPaletteWindow(window);
    if (wasOpen) SetFocus(window);
    return window;
}

} // namespace objectspecs
