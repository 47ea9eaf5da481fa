// What the pages of the Object Specs palette share.
#pragma once

#include "TOOLPROJ/kits/drafting/Palettes.h"

#include <string>

namespace objectspecs {
using namespace drafting;

constexpr OwnerCode kToolCode = FourCC("ObjM");
constexpr int32_t kFillVariable = 1, kPenVariable = 2; // hold the inks that the Info page shows

enum Page : int16_t { kNoPage, kDataPage, kTrapPage, kStylePage, kInfoPage };

// Of the command strip below the pages.
constexpr int32_t kApply = 3, kDefineStyle = 269, kDelete = 270, kEditStyle = 299, kKeepProportions = 302,
                  kCreate = 306;

// What is open; what the pages show is their own.
struct Palette {
    HWND paletteWindow, stripWindow;
    Page currentPage = kNoPage;
    bool isQuitting = false;
};
extern Palette palette;
extern HWND dataPage, infoPage, trapPage, stylePage;

enum Text : int32_t {
    kTextMenuCommand = 101,
    kTextTitle = 147,
    kTextUndoCreate = 155, // each with the text for redo behind it
    kTextUndoModify = 157,
    kTextUndoDeleteStyle = 159,
    kTextUndoModifyStyle = 161,
    kTextLayerLocked = 8111, // these two are the host's
    kTextLocked = 10040,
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
    kTextLayerHidden,
    kTextUndoFill = 34007,
    kTextUndoPen = 34009,
};

inline void Complain(Text why) {
    host->ShowAlert(LoadResString(why), LoadResString(kTextOK), "", "");
}

// Otherwise the user is told.
inline bool MayChangeSelection() {
    if (!host->IsObjectLocked(kSelection)) return true;
    Complain(kTextLocked);
    return false;
}

inline void NameChange(Text undo) {
    host->SetUndoTexts(LoadResString(undo), LoadResString(undo + 1));
}

// kNoObject when none or several are selected.
inline ObjectRef SingleSelected() {
    return host->CountMembers(kSelection) == 1 ? host->GetMember(kSelection, 0) : kNoObject;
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
void PressStripButton(int32_t item); // if it can be pressed

// The pages. They get kMsgDialogInit, kPageActivated, notifications, what their items send, a hit of kApply,
// and kMsgDialogClose.
uint8_t DataPageProc(HWND page, int32_t item, uint32_t message, void* data);
uint8_t InfoPageProc(HWND page, int32_t item, uint32_t message, void* data);
uint8_t TrapPageProc(HWND page, int32_t item, uint32_t message, void* data);
uint8_t StylePageProc(HWND page, int32_t item, uint32_t message, void* data);
void ShowTrapping();

} // namespace objectspecs
