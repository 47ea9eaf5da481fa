// The module's texts, and the ways in which it shows them.
#pragma once

#include "Core/API/ZVTOOL.h"

enum TextId : int32_t {
    kTextMainFilter = 311,
    kTextUserFilter,
    kTextDefaultMain = 362,
    kTextDefaultUser,
    kTextChooseMain = 5004,
    kTextChooseUser = 5006,
    kTextChooseSuggestion = 5017,
    kHostTextLayerLocked = 8111,
    kHostTextOK = 10004,
    kTextCannotOpen = 16001,
    kTextHelpSuggest = 16012,
    kTextHelpDocument,
    kTextHelpSelection,
    kTextHelpContinue,
    kTextHelpAddedWords,
    kTextOverflow = 16314,
    kTextSaveWords = 16317,
    kTextOtherIdentity = 16325,
    kTextCorruptInMemory = 16329,
    kTextCorruptInFile,
    kTextAlreadyThere = 16356,
    kTextCannotAdd,
    kTextNotThere,
    kTextNotUsers,
    kTextAddedWordsTitle = 16362,
    kTextSpellCheck = 16501,
    kTextCheckTitle,
    kTextReplaceText,
    kTextObjectLocked,
    kTextMainFile,
    kTextTemplateFile,
    kTextUserFolder,
    kTextMainFolder,
    kTextFilePattern,
    kTextComplete,
    kTextLayerLocked,
    kTextAddWord,
    kTextTwoByteCharacter,
    kTextHelpAutoCorrect = 16515,
    kTextAutoCorrectTitle,
    kTextWordExists,
    kTextUndoReplace,
    kTextRedoReplace,
    kTextMenuAdd,
    kTextMenuIgnore,
    kTextMenuCancel,
    kTextSetAside,
    kTextNeedsNoAdding,
};

inline void ShowFailure(TextId text) {
    host->ShowAlert(LoadResString(text), LoadResString(kHostTextOK), "", "");
}

inline void Inform(TextId text) {
    host->ShowNotice(LoadResString(text), LoadResString(kHostTextOK));
}

inline void ReportRefusal(TextId action, TextId reason) {
    host->ReportError(-1, LoadResString(action), LoadResString(reason));
}
