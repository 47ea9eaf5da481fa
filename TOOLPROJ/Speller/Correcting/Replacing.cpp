#include "TOOLPROJ/Speller/Correcting/Replacing.h"

#include "TOOLPROJ/Speller/Checking/Scanner.h"
#include "TOOLPROJ/Speller/Correcting/Replacements.h"
#include "TOOLPROJ/Speller/Texts.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/kits/texts/FontParts.h"
#include "TOOLPROJ/kits/texts/Texts.h"

int32_t ReplaceSelectedWord(std::string replacement, bool addToList) {
    TextRecord* const text = EditedText();
    if (!text) return 0;
    const int32_t start = text->selectionStart;
    const std::string word(CharactersIn(*text).substr(size_t(start), size_t(text->selectionEnd - start)));
    const bool isFullWidth = IsFullWidthWord(word);
    if (isFullWidth) replacement = ToFullWidth(replacement);
    if (addToList) LearnCorrection(word, replacement);
    TextStyle style; // the word's own
    host->GetTextStyleAt(text, start + 1, &style);
    if (!isFullWidth) replacement = CorrectionInFont(replacement, style.font);
    style.flags = kTextMisspelled;

    const UndoGroup step;
    host->SetUndoTexts(LoadResString(kTextUndoReplace), LoadResString(kTextRedoReplace));
    host->RecordTextDeletion();
    const bool hasOtherLetters = HasOtherLetters(replacement);
    if (hasOtherLetters)
        ReplaceByLetters(*text, replacement);
    else
        host->InsertText(replacement.data(), int32_t(replacement.size()), text);
    const int32_t length = text->selectionEnd - start;
    {
        const ReplacedValue inserted(text->selectionStart, start);
        host->SetTextStyle((hasOtherLetters ? 0 : kCharFont) | kApplyClearFlags, &style, 0, text);
    }
    host->RelayoutText(text);
    // What is typed on doesn't stay in a font that has lent its letters, as that of CO₂, and goes on
    // following its type style.
    if (hasOtherLetters) host->SetTextStyle(kCharFont | kCharTypeStyle, &style, 0, text);
    return length;
}
