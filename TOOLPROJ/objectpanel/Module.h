// What the pages of the Object Specs palette share.
#pragma once

#include "TOOLPROJ/kits/drafting/Palettes.h"

#include <string>

namespace objectspecs {
using namespace drafting;

constexpr OwnerCode kToolCode = FourCC("ObjM");
constexpr int32_t kFillVariable = 1, kPenVariable = 2; // hold the inks that the Info page shows

enum Page : int16_t { kNoPage, kDataPage, kTrapPage, kStylePage, kInfoPage };
enum Mode : int16_t { kModeEdges = 1, kModeSize, kModeLengthAngle };
enum SelectionCount : int32_t { kNoneSelected = 0, kOneSelected = 1, kSeveralSelected = 3 };

// Of the command strip below the pages.
constexpr int32_t kApply = 3, kDefineStyle = 269, kDelete = 270, kEditStyle = 299, kKeepProportions = 302,
                  kCreate = 306;

struct ObjectSpecsRecord {
    int16_t objectType = kTypeNone;
    int16_t mode = kModeSize;
    Fixed top = 0, left = 0, bottom = 0, right = 0; // from the origin; a line's start and end
    Fixed width = 0, height = 0;
    Fixed angleStart = 0, angleDelta = 0; // the first is also the corner of a rounded rectangle
    Fixed lineLength = 0, lineAngle = 0;
    ObjectRef objectId = kNoObject;
    ZVFixedPoint origin{}; // of the rulers, as it was taken off
    bool pageOriginFlag = false;
    std::string name;
    bool captionFlag = false;
    Fixed insetLeft = 0, insetTop = 0, insetRight = 0, insetBottom = 0;
    int16_t textShape = 0;
};

extern ObjectSpecsRecord specs;       // what the pages edit
extern ObjectSpecsRecord specsAsRead; // from the object
extern HWND dataPage, infoPage, trapPage, stylePage;

struct Palette {
    bool sizeEdited = false, keepProportions = false;
    SelectionCount selectionCount = kNoneSelected;
    EditStamp shownStamp{};
    DocumentRef activeDocument;

    HWND paletteWindow, stripWindow;
    bool isQuitting = false;
    Page currentPage = kNoPage;
    bool entryActive = false; // a tool has borrowed the fields
};
extern Palette palette;

enum Text : int32_t {
    kTextMenuCommand = 101,
    kTextTitle = 147,
    kTextUndoCreate = 155, // each with the text for redo behind it
    kTextUndoModify = 157,
    kTextUndoDeleteStyle = 159,
    kTextUndoModifyStyle = 161,
    kTextNoStyle = 18012,
    kTextOK = 18014,
    kTextNoName,
    kTextDuplicateName,
    kTextNoAttribute,
    kTextNoPen,
    kTextObjects = 18031,
    kTextOutOfRange,
    kTextPaletteCommand,
    kTextData,
    kTextTrap,
    kTextStyle,
    kTextDefineStyle,
    kTextEditStyle,
    kTextFirstMode = 18041,
    kTextFirstLineMode = 18043,
    kTextApplyAction = 18045,
    kTextLengthAngle = 18047,
    kTextHelp = 18050,
    kTextFirstShape = 18060,
    kTextCreate = 18064,
    kTextCreatePolygon,
    kTextInfo,
    kTextUndoFill = 34007,
    kTextUndoPen = 34009,
};

inline void Complain(Text why) {
    host->ShowAlert(LoadResString(why), LoadResString(kTextOK), "", "");
}

inline void NameChange(Text undo) {
    host->SetUndoTexts(LoadResString(undo), LoadResString(undo + 1));
}

inline bool IsChecked(HWND dialog, int32_t item) {
    return host->GetDialogItemValue(dialog, item) == 1;
}

inline std::string TextOfItem(HWND dialog, int32_t item, size_t longest) {
    std::string text(longest + 1, 0);
    host->GetDialogItemText(dialog, item, text.data(), int32_t(text.size()));
    return text.c_str();
}

// Window.cpp
HWND OpenPalette();
HWND GetPaletteWindow(int32_t left, int32_t top);
WindowState SavedWindowState();
void SaveWindowState();
void ConfigureStrip();

// The pages. They get kMsgDialogInit, kPageActivated, notifications, what their items send, a hit of kApply,
// and kMsgDialogClose.
uint8_t DataPageProc(HWND page, int32_t item, uint32_t message, void* data);
uint8_t InfoPageProc(HWND page, int32_t item, uint32_t message, void* data);
uint8_t TrapPageProc(HWND page, int32_t item, uint32_t message, void* data);
uint8_t StylePageProc(HWND page, int32_t item, uint32_t message, void* data);
void ShowTrapping();

} // namespace objectspecs
