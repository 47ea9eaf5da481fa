// Palette windows, their pages and pop-ups, and what the host remembers of them.
//
// A palette is either a modeless dialog with a DialogProc (CreateModelessDialog) or a frame with a window
// procedure (CreatePaletteWindow) that is asked to describe itself and then to build its contents, often a
// bar of pages.
#pragma once

#include "Core/API/Dialogs.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// Windows messages to the procedure of a palette, page or pop-up.
constexpr UINT kPaletteDestroyed = 2;
constexpr UINT kPaletteDescribe = 1032;      // lParam PaletteDescription; answer 1
constexpr UINT kPaletteSizeRequest = 1033;   // lParam PaletteSizeChange, which may be changed
constexpr UINT kPaletteCreate = 1034;        // make the contents; answer 1
constexpr UINT kPaletteTakeFill = 1147;      // wParam is a fill of the host's list to be shown for editing
constexpr UINT kPaletteNotification = 1166;  // wParam notification, from a window listener
constexpr UINT kPaletteDialogMessage = 1171; // lParam PaletteDialogMessage: what a DialogProc would get
constexpr UINT kPageActivated = 1245;        // a page of the bar is shown

struct PaletteDescription {
    int16_t kind; // 49 palette, 1 pop-up, 17 paged palette
    int16_t width, height;
    int16_t minimumWidth, minimumHeight;
    int16_t maximumWidth, maximumHeight;
    char* title; // 256 bytes to fill
    OwnerCode owner;
};
struct PaletteSizeChange {
    int32_t width, height; // how much wider and higher the user wants it
};
struct PaletteDialogMessage {
    uint32_t message;
    void* data;
    int16_t item;
};

// To a palette's DialogProc: who are you? The window's place is stored under owner and id.
constexpr uint32_t kMsgGetPaletteInfo = 0x31000001;
struct PaletteInfo {
    char title[100];
    OwnerCode owner;
    int32_t id;
    int32_t answered; // set to 1
};

// To a module: its palette window, which it makes off screen when it is closed.
constexpr uint32_t kMsgGetPaletteWindow = 0x31000002;
struct PaletteWindowRequest {
    int32_t id;
    HWND window; // set by the module
    int32_t answered;
};

// To all modules, once after each act of the user that changed the selection, the document, the caret's place
// or what IsPenColorTarget answers, undo and redo among them.
constexpr uint32_t kMsgUpdatePalette = 91;

// Asked of the text ruler's module by the host and other modules.
constexpr uint32_t kMsgGetRulerState = 271;            // RulerState
constexpr uint32_t kMsgSuspendRulers = FourCC("RLRS"); // params null puts the rulers away, anything else back
struct RulerState {
    int32_t barShown, verticalShown, barSuspended, verticalSuspended;
};

// What is remembered of a palette; begin with version 1 and the rest 0.
struct WindowState {
    int16_t version = 1;
    int16_t left = 0, top = 0;
    int16_t width = 0, height = 0;
    uint8_t open = 0;    // it was open when the application quit
    uint8_t visible = 0; // and not hidden
    int32_t value = 0;   // the palette's own
};

struct PageRecord {
    HINSTANCE instance;
    int16_t dialogId;
    WindowProc procedure;
};

// A dialog inside a palette, below the bar; found again by its name of at most 10 characters.
struct PanelRecord {
    char name[11];
    int16_t top, left, bottom;
};

struct PaletteProcs {
    // A palette from a dialog resource. Its procedure gets kMsgDialogInit and kMsgDialogSetup inside the
    // call. 0 when it can't be made.
    HWND (*CreateModelessDialog)(const DialogRecord* record, int32_t left, int32_t top);

    // A palette frame, not shown yet. The procedure gets kPaletteDescribe and kPaletteCreate inside the call.
    HWND (*CreatePaletteWindow)(int32_t left, int32_t top, WindowProc procedure);
    void (*ShowPaletteWindow)(HWND window);
    void (*BringWindowToFront)(HWND window);
    bool (*IsWindowShown)(HWND window);
    HWND (*FindPaletteWindow)(OwnerCode owner, int32_t id); // id 0: any of the owner's; 0 when none is open
    void (*SetWindowSize)(HWND window, int32_t width, int32_t height);
    void (*SetPaletteProc)(HWND window, DialogProc procedure); // gets what the embedded pages' items send

    // Load leaves the state as it is when nothing is stored.
    void (*LoadWindowState)(OwnerCode owner, int32_t id, WindowState* state);
    void (*SaveWindowState)(HWND window, OwnerCode owner, int32_t id, int32_t value);

    // A bar of pages. Width 0 leaves a button's width to the host; the icon may be 0. A page is made when it
    // is first shown.
    HWND (*CreateButtonBar)(HWND parent, const RECT* bounds, int32_t buttonWidth);
    HWND (*AddBarButton)(HWND bar, const PageRecord* page, const char* label, HICON icon, int32_t width);
    void (*SelectBarButton)(HWND bar, int32_t page); // from 0
    int32_t (*GetBarCurrentIndex)(HWND bar);
    HWND (*GetBarCurrentPage)(HWND bar);
    void (*SizePaletteWindow)(HWND bar, const RECT* bounds); // an edge of 0, and null, stay as they are

    HWND(*CreateEmbeddedDialog)
    (HWND parent, HINSTANCE module, int32_t dialogId, DialogProc procedure, const PanelRecord* panel);
    HWND(*CreateEmbeddedWindow)
    (HWND parent, WindowProc procedure, const PanelRecord* panel, int32_t width, int32_t height);
    HWND (*FindPanelWindow)(HWND parent, const char* name);
    void (*RemovePanel)(HWND parent, const char* name);

    // A pop-up window over a control, run until the user chooses or leaves it. True when it was dragged off
    // as a palette: then point is where it is to open.
    HWND (*CreateChildWindow)(const RECT* bounds, WindowProc procedure, HWND owner);
    bool (*TrackPopupWindow)(HWND popup, ShortPoint* point, const RECT* limits);

    // A dialog that pops up at a screen point; answers the chosen cell from 1, 0 when none was chosen.
    int32_t (*RunPopupPicker)(HINSTANCE module, int32_t dialogId, int32_t width, int32_t height,
                              DialogProc procedure, int32_t h, int32_t v, void* userData);

    // Lets the user pick a colour at a screen point; false when none was picked.
    bool (*RunColorPopup)(int32_t h, int32_t v, ColorSpec* color);
};

// "KTR ChanPal Suite" version 1: the host's palette of image channels. Rows count as the image's channels do.
using ChannelPaletteRef = Reference<struct ChannelPaletteKind>;
struct ChannelPaletteSuite {
    ChannelPaletteRef (*GetChannelPalette)();
    void (*InsertChannelRow)(ChannelPaletteRef palette, int32_t channel);
    void (*RemoveChannelRow)(ChannelPaletteRef palette, int32_t channel);
    void (*UpdateChannelRow)(ChannelPaletteRef palette, int32_t channel);
};

struct PaletteGlobals {
    HBRUSH paletteBrush; // background of palettes and dialogs
    HPEN palettePen;
};
