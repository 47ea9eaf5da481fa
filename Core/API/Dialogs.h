// Modal dialogs and their items. A dialog is a real window (HWND) from a module's resource, its items are
// controls with the template's ids.
//
// The order of calls: RunModalDialog makes the window and sends its procedure kMsgDialogInit; there the
// module declares what its items are (Add...Item), which also turns static placeholders of the template into
// controls, and sets their values. Then the procedure gets the messages below until EndDialog, or until an OK
// or Cancel that it doesn't take.
//
// Values are doubles: a number, 0 or 1 for check boxes, radio buttons and icons (2 mixed), the choice counted
// from 1 for pop-ups, lists and grids, 0 to 1 or the declared range for sliders. Setting a value sends no
// message. In all operations with an item, 0 means the dialog itself.
//
// An item is drawn and tracked in its own pixels, from 0, 0; where it lies is in pixels of the dialog.
//
// A text of the template that ends with "-+" and a number names the string that is the item's tip.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

struct ColorSpec;

// Answers 1 when it took the message; 0 leaves it to the host. What data points to stands at each message.
using DialogProc = uint8_t (*)(HWND dialog, int32_t item, uint32_t message, void* data);

using WindowProc = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

constexpr int32_t kOKItem = 1;
constexpr int32_t kCancelItem = 2;

constexpr uint32_t kMsgDialogInit = 0xa000001;
constexpr uint32_t kMsgDialogSetup = 0xa000002;       // after kMsgDialogInit, in modeless dialogs only
constexpr uint32_t kMsgDialogItemHit = 0xa000003;     // clicked, chosen, or edited and left
constexpr uint32_t kMsgDialogIdle = 0xa000004;        // again and again while the user does nothing
constexpr uint32_t kMsgDialogDrawItem = 0xa000009;    // DialogDrawing
constexpr uint32_t kMsgDialogItemChanged = 0xa00000c; // while typing or dragging; the value isn't checked yet
constexpr uint32_t kMsgDialogItemMouseDown =
    0xa00000d; // DialogMouse; the handler may track until the release
constexpr uint32_t kMsgDialogItemDoubleClick = 0xa00000e; // DialogMouse
constexpr uint32_t kMsgDialogActivate = 0xa000010;
constexpr uint32_t kMsgDialogItemMouseEnter = 0xa000011;  // DialogMouse
constexpr uint32_t kMsgDialogItemMouseMove = 0xa000012;   // DialogMouse
constexpr uint32_t kMsgDialogItemMouseLeave = 0xa000013;  // DialogMouse
constexpr uint32_t kMsgDialogCellClick = 0xa000015;       // DialogCell; a list's row or a grid's cell
constexpr uint32_t kMsgDialogCellDoubleClick = 0xa000016; // DialogCell
constexpr uint32_t kMsgDialogCellSelected = 0xa00001b;    // DialogCell; by the user or the module
constexpr uint32_t kMsgDialogCellDeselected = 0xa00001c;  // DialogCell
constexpr uint32_t kMsgDialogClose = 0xa00001f;           // the last message: free what the dialog holds
constexpr uint32_t kMsgDialogDrawCell = 0xa000024;        // DialogDrawing
constexpr uint32_t kMsgDialogCellHover = 0xa000026;       // DialogCell
constexpr uint32_t kMsgDialogGridSetCursor = 0xa000027;
constexpr uint32_t kMsgDialogTick = 0xa00002d;        // regularly, for work in small steps
constexpr uint32_t kMsgDialogWindowEvent = 0xa00002e; // DialogWindowEvent
constexpr uint32_t kMsgDialogItemMouseUp = 0xa000032; // DialogMouse
constexpr uint32_t kMsgDialogKeyDown = 0xa000035;     // DialogKey
constexpr uint32_t kMsgDialogKeyUp = 0xa000036;       // DialogKey
constexpr uint32_t kMsgDialogPopUpSetup = 0xa00003e;  // DialogMenuChoice: a pop-up's menu is about to open
constexpr uint32_t kMsgDialogMenuChoice = 0xa000045;  // DialogMenuChoice: a pop-up's item was chosen
constexpr uint32_t kMsgDialogGetItemTip = 0xa000050;  // DialogItemTip
constexpr uint32_t kMsgDialogFieldCommitted =
    0xa000061;                                        // Enter was pressed in a number field, or it was left
constexpr uint32_t kMsgDialogItemDefault = 0xa000062; // DialogItemDefault

struct DialogDrawing {
    HDC dc;
    ShortRect bounds; // of the item or cell
    int32_t cell;     // from 1; 0 when a whole item is drawn
};
struct DialogMouse {
    ShortRect bounds; // of the item
    ShortPoint point; // in the same coordinates
    int16_t modifiers;
};
struct DialogCell {
    int32_t cell; // from 1
    int16_t modifiers;
};
struct DialogKey {
    int16_t character;
    int16_t code;      // see kKeyCancel and its like in Input.h
    int16_t modifiers; // held now
    uint8_t handled;   // set to 1 to keep the host from acting on it
};
struct DialogMenuChoice {
    MenuRef menu;
    int32_t command;
};
struct DialogItemTip {
    int32_t item;
    AnyBlock text; // made by the module, freed by the host
    int16_t size;  // with the terminating zero
    int16_t width; // -1: as wide as the text
    uint8_t answered;
};
struct DialogItemDefault {
    double value; // set by the module
    int32_t store;
    int32_t answered;
};
struct DialogWindowEvent {
    HWND window;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
};

// Windows messages that items take.
constexpr UINT kItemSelectText = 1146;       // pop-up: shows the entry with the text in lParam
constexpr UINT kItemSetBitmap = 1152;        // wParam module instance, lParam bitmap: the normal look
constexpr UINT kItemSetPressedBitmap = 1153; // the look while pressed or on
constexpr UINT kItemReset = 1170;            // number field: shows nothing
constexpr UINT kItemSetMixedBitmap = 1177;   // the look of value 2
constexpr UINT kItemTypeClicked = 1184;      // from an object type item to the page; answer 1 when served
constexpr UINT kItemReplaceFirst = 1195;     // combo box: lParam is the new text of its first entry

struct DialogRecord {
    HINSTANCE instance;
    int16_t dialogId;
    DialogProc procedure;
    void* userData;
    const char* title;
    int32_t kind = 0;
    int32_t enabled = 1;
    int16_t maximumWidth = 3000, minimumWidth = 180;
    int16_t maximumHeight = 3000, minimumHeight = 180;
    int16_t frame = 0;
    uint8_t centred = 1;
};

enum NumberItemKind : int32_t {
    kItemText = 1,
    kItemNumber = 2,
    kItemDegrees = 4,
    kItemDocumentUnits = 5, // shown in the document's unit, its value is in points
};
struct DialogItemSpec {
    int16_t item = 0;
    NumberItemKind kind = kItemNumber;
    Fixed minimum = 0, maximum = 0; // no limits when both are 0; a text's maximum is its length
    Fixed step = kFixedOne;
    int16_t decimals = -1;  // -1: as many as the unit has
    Fixed* value = nullptr; // the field that the item edits in place, if any
};

// What the host keeps with an item's control; GetWindowData(control, -21) answers its address.
struct DialogItemRecord {
    int16_t tip;    // the string that is shown while the mouse rests on the item, 0 for none
    int16_t silent; // while it isn't 0, changes of the item send no messages
};

// The nine-point selector of a reference point.
struct ProxyItemRecord {
    int32_t unused0;
    int16_t selected; // set by a click
    int32_t unused8;
    int32_t enabled[9];
    int32_t marked[9];
    int16_t second; // set by a shift-click, -1 none
    int32_t declared;
};
static_assert(sizeof(ProxyItemRecord) == 92);

struct DialogProcs {
    // Runs a dialog until it ends and answers the code given to EndDialog, or 1 and 0 for an OK and Cancel
    // that the procedure left to the host.
    int32_t (*RunModalDialog)(const DialogRecord* record);
    void (*EndDialog)(HWND dialog, int32_t code);
    void (*EndCurrentDialog)(int32_t code);

    // The record's user data; the module edits it in place.
    void* (*GetDialogUserData)(HWND dialog);

    // A zeroed block that lives as long as the dialog. Size 0 frees it.
    bool (*AllocateDialogStorage)(HWND dialog, int32_t size);
    void* (*GetDialogStorage)(HWND dialog);

    // Notifications that reach the dialog's procedure as messages.
    void (*SubscribeWindow)(HWND dialog, uint32_t notification);
    void (*UnsubscribeWindow)(HWND dialog, uint32_t notification);

    // Declarations of items; false when the template has no such item.
    bool (*AddButtonItem)(HWND dialog, int32_t item);
    bool (*AddCheckBoxItem)(HWND dialog, int32_t item);
    bool (*AddRadioButtonItem)(HWND dialog, int32_t item); // a click sets it; see GroupRadioButtons
    bool (*AddIconItem)(HWND dialog, int32_t item);        // a picture that is on or off
    bool (*AddFrameItem)(HWND dialog, int32_t item);
    bool (*AddHorizontalLineItem)(HWND dialog, int32_t item);
    bool (*AddVerticalLineItem)(HWND dialog, int32_t item);
    bool (*AddTextItem)(HWND dialog, int32_t item); // scrolls a longer text
    bool (*AddUserItem)(HWND dialog, int32_t item); // drawn and tracked by the module
    bool (*AddBitmapItem)(HWND dialog, int32_t item, HINSTANCE module, int32_t bitmap);
    bool (*AddNumberItem)(HWND dialog, const DialogItemSpec* spec);
    bool (*AddSliderItem)(HWND dialog, int32_t item, double minimum, double maximum);

    // The entries are the module's strings first to last; 0 and 0 for none. Declaring again empties the list.
    bool (*AddPopUpMenuItem)(HWND dialog, int32_t item, HINSTANCE module, int32_t first, int32_t last);

    // The same with a field for other entries; a number within limits unless both are 0.
    bool (*AddComboBoxItem)(HWND dialog, int32_t item, HINSTANCE module, int32_t first, int32_t last,
                            double minimum, double maximum);

    // Rows, or a grid of cells, which the procedure draws at kMsgDialogDrawCell; null: the dialog's
    // procedure.
    bool (*AddListItem)(HWND dialog, int32_t item, DialogProc procedure, int32_t width, int32_t height,
                        int32_t count);
    bool (*AddGridItem)(HWND dialog, int32_t item, DialogProc procedure, int32_t width, int32_t height,
                        int32_t count);

    // A colour swatch that edits the record in place.
    bool (*AddColorItem)(HWND dialog, int32_t item, ColorSpec* color);
    void (*SetColorItem)(HWND dialog, int32_t item, const ColorSpec* color);
    bool (*AddProxyItem)(HWND dialog, int32_t item, const ProxyItemRecord* record);
    void (*GetProxyItem)(HWND dialog, int32_t item, ProxyItemRecord* record);
    void (*SetProxyItem)(HWND dialog, int32_t item, const ProxyItemRecord* record);

    // Pickers of inks and line styles; the value is the attribute's reference as a number.
    bool (*AddInkItem)(HWND dialog, int32_t item, AttributeRef ink);
    bool (*AddLineStylePopupItem)(HWND dialog, int32_t item, AttributeRef style);

    // Palettes of strokes (25), dashes (2), arrows (4) and gradients; they act on the selection by
    // themselves.
    bool (*AddAttributePaletteItem)(HWND dialog, int32_t item, int32_t kind);
    bool (*AddGradientSliderItem)(HWND dialog, int32_t item, const ColorSpec* from, const ColorSpec* to);

    // What is selected, and the kind of an object; see kItemTypeClicked.
    bool (*AddObjectInfoItem)(HWND dialog, int32_t item);
    bool (*AddObjectTypeItem)(HWND dialog, int32_t item, int32_t labelItem, int16_t* type);

    // A control whose window procedure the module supplies; what it doesn't take goes to
    // CallDefaultControlProc.
    bool (*AddCustomControlItem)(HWND dialog, int32_t item, WindowProc procedure);
    LRESULT (*CallDefaultControlProc)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT (*CallDefaultPageProc)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    bool (*GetControlPartRect)(HWND control, int32_t part, RECT* bounds);

    // Which edges of the dialog an item follows when the dialog is resized.
    void (*AddLayoutItem)(HWND dialog, int32_t item, bool left, bool top, bool right, bool bottom);

    // The host turns the others off when one of the range is set.
    void (*GroupRadioButtons)(HWND dialog, int32_t first, int32_t last);

    double (*GetDialogItemValue)(HWND dialog, int32_t item);
    void (*SetDialogItemValue)(HWND dialog, int32_t item, double value);
    void (*SetDialogItemRange)(HWND dialog, int32_t item, double minimum, double maximum, int32_t decimals,
                               double step);
    void (*SetDialogItemMinimum)(HWND dialog, int32_t item, double minimum);
    void (*SetDialogItemMaximum)(HWND dialog, int32_t item, double maximum);

    // Takes over the field being edited and checks all number fields; tells the user about the first that is
    // out of range, puts the focus there and answers false.
    bool (*ValidateDialogEntries)(HWND dialog);

    // Texts; item 0 is the title. Size counts the terminating zero.
    void (*GetDialogItemText)(HWND dialog, int32_t item, char* text, int32_t size);
    void (*SetDialogItemText)(HWND dialog, int32_t item, const char* text);
    void (*SetDialogItemTextLimit)(HWND dialog, int32_t item, int32_t characters);
    void (*SelectDialogItemText)(HWND dialog, int32_t item, int32_t start, int32_t end); // 0, -1: all

    void (*EnableDialogItem)(HWND dialog, int32_t item);
    void (*DisableDialogItem)(HWND dialog, int32_t item);
    bool (*IsDialogItemEnabled)(HWND dialog, int32_t item);
    void (*ShowDialogItem)(HWND dialog, int32_t item);
    void (*HideDialogItem)(HWND dialog, int32_t item);
    bool (*IsDialogItemShown)(HWND dialog, int32_t item);
    void (*FocusDialogItem)(HWND dialog, int32_t item);

    // The menu of a pop-up stays the module's. 0 when it has none.
    MenuRef (*GetDialogItemMenu)(HWND dialog, int32_t item);
    void (*SetDialogItemMenu)(HWND dialog, int32_t item, MenuRef menu);
    void (*AddDialogItemEntry)(HWND dialog, int32_t item, const char* text);

    // Rows of lists and cells of grids count from 1. Selecting a row that is selected takes it out.
    int32_t (*GetDialogListCount)(HWND dialog, int32_t item);
    void (*SetDialogListCount)(HWND dialog, int32_t item, int32_t count);
    void (*SetDialogListSelection)(HWND dialog, int32_t item, int32_t cell);
    int32_t (*GetDialogListScroll)(HWND dialog, int32_t item); // the first one shown
    void (*SetDialogListScroll)(HWND dialog, int32_t item, int32_t cell);
    void (*GetDialogListCellRect)(HWND dialog, int32_t item, int32_t cell, ShortRect* bounds);
    int32_t (*FindListCellAt)(HWND dialog, int32_t item, int32_t h, int32_t v); // 0 when there is none

    void (*GetDialogItemRect)(HWND dialog, int32_t item, ShortRect* bounds);
    void (*SetDialogItemRect)(HWND dialog, int32_t item, const ShortRect* bounds);
    void (*MoveDialogItem)(HWND dialog, int32_t item, int32_t left, int32_t top);
    void (*PositionDialogOver)(HWND dialog, HWND window);
    void (*GetWindowBounds)(HWND dialog, ShortRect* screenBounds);
    void (*ConvertPointToItem)(HWND dialog, int32_t item, ShortPoint* screenPoint);

    // Redraw now, or with the next update; item 0 is the whole dialog.
    void (*DrawDialogItem)(HWND dialog, int32_t item);
    void (*InvalidateDialogItem)(HWND dialog, int32_t item);

    // The control of an item, the item of a control (0 none), the frame that holds a page or dialog.
    HWND (*GetDialogItemWindow)(HWND dialog, int32_t item);
    int32_t (*GetControlItemId)(HWND control);
    HWND (*GetDialogWindow)(HWND dialog);
    HWND (*GetFocusControl)();

    // Words that the host keeps with a window, by the numbers of GetWindowLong and 0, 4, 8 for the module's
    // own.
    intptr_t (*GetWindowData)(HWND window, int32_t index);
    void (*SetWindowData)(HWND window, int32_t index, intptr_t value);

    void (*InvertRectangle)(HDC dc, const ShortRect* bounds);
    void (*FillDialogBackground)(HWND window, HDC dc);

    // Draw a bitmap of a module's resources, with a Windows raster operation (0xcc0020 copies).
    void (*DrawResourceBitmap)(HDC dc, HINSTANCE module, int32_t bitmap, int32_t left, int32_t top,
                               DWORD operation);
    void (*DrawResourceBitmapInRect)(HDC dc, const ShortRect* bounds, HINSTANCE module, int32_t bitmap,
                                     DWORD operation);
    HBITMAP (*LoadModuleBitmap)(HINSTANCE module, int32_t bitmap); // the caller deletes it
    void (*DrawBitmap)(HDC dc, int32_t left, int32_t top, HBITMAP bitmap, DWORD operation);

    // The host's fonts for dialogs, upright and italic; they stay the host's.
    HFONT (*GetDialogFont)();
    HFONT (*GetAltDialogFont)();
};

struct DialogGlobals {};
