// The numbers of the module's texts.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/handles/Exceptions.h"

#include <cstdio>
#include <string>

enum TextId : int32_t {
    kNoMessage = 0,
    kTextAcquireCommand = 201,
    kTextAcquireHelp = 202,
    kTextUndoAcquire = 203,
    kTextRedoAcquire = 204,
    kTextSupportLibrary = 531,
    kTextFilterFolder = 533,
    kTextIdentifier = 534,
    kTextBackgroundPage = 535,
    kTextChooseFiles = 537,
    kTextTiffFiles = 538,
    kTextNoSupportLibrary = 701,
    kTextNoFilter = 702,
    kTextAskToCancel = 703,
    kTextCancel = 704,
    kTextContinue = 706,
    kTextOk = 707,
    kTextCantLoad = 708,
    kTextNoMemory = 709,
    kTextCantOpen = 710,
    kTextInternalError = 711,
    kTextEncrypted = 712,
    kTextInvalidFormat = 713,
    kTextMeshObjects = 714,
    kTextInUse = 715,
    kTextType3Fonts = 716,
    kTextEmbeddedFonts = 717,
    kTextType3AndEmbeddedFonts = 718,
    kTextWrongVersion = 719,
};

// A text with its one or two %s filled in.
inline std::string FormatText(TextId id, const char* first, const char* second = "") {
    char text[1024];
    std::snprintf(text, sizeof text, LoadResString(id), first, second);
    return text;
}

// The host has refused something that the import can't do without.
[[noreturn]] inline void ThrowHostFailure() {
    throw CToolErrException(-1, kTextNoMemory);
}
