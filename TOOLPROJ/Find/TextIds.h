#pragma once

#include "Core/API/ZVTOOL.h"

enum TextId : int32_t {
    kHostTextOK = 10004,
    kTextTitle = 16201,
    kTextTextTab,
    kTextObjectsTab,
    kTextHelp,
    kTextSearchComplete,
    kTextUndoChange,
    kTextRedoChange,
    kTextReplacing,
    kTextFinding,
    kTextNoAttribute,
    kTextNoneFound,
    kTextNoneAdded,
    kTextNextPage,
    kTextNextSheet,
    kTextNextSlide,
    kTextUndo,
    kTextRedo,
    kTextFillMark = 16223,
    kTextPenMark,
    kTextNameMark,
    kTextFirstSize = 16232,
    kTextLastSize = 16242,
    kHostTextFindCommand = 30057,
};

inline void Inform(TextId text) {
    host->ShowNotice(LoadResString(text), LoadResString(kHostTextOK));
}
