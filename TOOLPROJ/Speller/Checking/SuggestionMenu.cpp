#include "TOOLPROJ/Speller/Checking/SuggestionMenu.h"

#include "Core/API/CurveFlowSuite.h"
#include "Core/API/TextFlow.h"
#include "TOOLPROJ/Speller/Checking/Scanner.h"
#include "TOOLPROJ/Speller/Checking/Seams.h"
#include "TOOLPROJ/Speller/Correcting/Replacements.h"
#include "TOOLPROJ/Speller/Correcting/Replacing.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"
#include "TOOLPROJ/Speller/Dictionaries/UserWords.h"
#include "TOOLPROJ/Speller/Texts.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <algorithm>

namespace {
constexpr size_t kMostSuggestions = 5;

MenuRef AddMenuItem(MenuRef menu, const char* text) {
    const MenuRef item = host->CreateMenuItem(text, 0, 0);
    host->InsertMenuItem(menu, item, 0);
    return item;
}

void AddMenuSeparator(MenuRef menu) {
    host->DisableMenuItem(AddMenuItem(menu, "-"));
}

// The correction that is to be made; none when the user added the word, ignored it or left the menu.
std::optional<std::string> ChooseCorrection(const std::string& word, ShortPoint viewPoint) {
    const Owned<MenuRef, &HostProcs::DisposeMenu> menu(host->LoadNamedMenu("?"));
    if (!menu) return {};
    std::vector<std::string> suggestions = SuggestionsFor(word);
    suggestions.resize(std::min(suggestions.size(), kMostSuggestions));
    std::vector<MenuRef> items;
    for (const std::string& suggestion : suggestions)
        items.push_back(AddMenuItem(menu.Get(), suggestion.c_str()));
    AddMenuSeparator(menu.Get());
    const MenuRef add = AddMenuItem(menu.Get(), LoadResString(kTextMenuAdd));
    const MenuRef ignore = AddMenuItem(menu.Get(), LoadResString(kTextMenuIgnore));
    AddMenuSeparator(menu.Get());
    AddMenuItem(menu.Get(), LoadResString(kTextMenuCancel));

    const MenuRef choice = host->PopUpMenuAt(menu.Get(), &viewPoint);
    if (choice == add) AddUserWord(word);
    if (choice == ignore) IgnoreWord(word);
    const auto chosen = std::ranges::find(items, choice);
    if (chosen == items.end()) return {};
    if (Pages().IsLayerEditable(Pages().GetCurrentLayer()))
        return suggestions[size_t(chosen - items.begin())];
    ShowFailure(kHostTextLayerLocked);
    return {};
}

// Of the edited text: the word that the point lies in or at the end of.
std::optional<Word> WordAtPoint(ShortPoint viewPoint) {
    ZVFixedPoint point = host->ViewToDocumentPoint(viewPoint);
    if (Matrix matrix; host->GetObjectMatrix(EditedObject(), &matrix))
        host->InverseTransformPoint(&point, &matrix);
    const ShortPoint inText{int16_t(point.v / kFixedOne), int16_t(point.h / kFixedOne)};
    const TextObjectInfo info = InfoOfText(EditedObject());
    const int32_t offset = host->TextOffsetAtPoint(EditedText(), &inText, &info);
    const PairTest hasPairs = PairsIn(EditedObject());
    for (int32_t position = 0; auto word = NextWord(CharactersIn(*EditedText()), position, hasPairs);) {
        if (word->start >= offset) break;
        if (word->start + word->length >= offset) return word;
    }
    return {};
}

// Or another object; also a member of a group.
ObjectRef TextAtPoint(ShortPoint viewPoint) {
    const ReplacedValue finds(hostGlobals->flowBarFlags, hostGlobals->flowBarFlags | kFindsTextFrames);
    return host->FindObjectAtPoint(viewPoint);
}

bool SuggestInText(ObjectRef object, ShortPoint viewPoint) {
    TextEditingState before;
    host->SaveTextEditing(&before);
    const OnExit restore([&] {
        const ReplacedValue other(hostGlobals->redrawingOtherText, 1);
        host->RestoreTextEditing(&before);
    });
    host->InsertObject(object);
    std::optional<Word> word = EditedText() ? WordAtPoint(viewPoint) : std::nullopt;
    if (!word || !IsMisspelled(word->letters) ||
        IsForeign(*word, CharactersIn(*EditedText()), CharacterSets(object)) ||
        IsPartOfCorrectWord(*word, object))
        return false;
    word = WithoutItsSigns(*word, CharactersIn(*EditedText()), PairsIn(object));
    const std::string written = NarrowFullWidthWord(word->In(CharactersIn(*EditedText())));
    if (const auto correction = ChooseCorrection(written, viewPoint)) {
        TakePeriodAlong(*word, CharactersIn(*EditedText()), *correction);
        const int32_t caret = EditedText()->selectionStart;
        host->SetTextSelection(word->start, word->start + word->length, EditedText());
        const int32_t growth = ReplaceSelectedWord(*correction, true) - word->length;
        const int32_t moved = caret < word->start + word->length ? caret : caret + growth;
        host->SetTextSelection(moved, moved, EditedText());
    }
    return true;
}

bool SuggestInPathText(ObjectRef object, ShortPoint viewPoint) {
    const AcquiredSuite<CurveFlowSuite> paths(CurveFlowSuite::kName, CurveFlowSuite::kVersion);
    if (!paths) return false;
    char characters[256];
    int32_t start = 0, length = 0;
    {
        const ObjectLock lock(object);
        length = paths->GetCurveTextWord(object, characters, &start, viewPoint);
    }
    // Between blanks there may be brackets and several words.
    const std::string_view text(characters, size_t(length));
    const CharacterSets sets(object);
    for (int32_t i = 0; i < length; ++i)
        if (IsForeignLetterIn(sets.At(start + i), characters[i])) return false;
    int32_t position = 0;
    std::optional<Word> word = NextWord(text, position);
    while (word && !IsMisspelled(word->letters)) word = NextWord(text, position);
    if (!word) return false;
    word = WithoutItsSigns(*word, text, nullptr);
    const std::string written(word->In(text));
    if (const auto correction = ChooseCorrection(written, viewPoint)) {
        TakePeriodAlong(*word, text, *correction);
        const std::string corrected =
            std::string(text).replace(size_t(word->start), size_t(word->length), *correction);
        paths->ReplaceCurveText(object, corrected.c_str(), start, length); // with the mark of it all
        LearnCorrection(written, *correction);
    }
    return true;
}
} // namespace

bool SuggestAtPoint(ShortPoint viewPoint) {
    const ObjectRef object = TextAtPoint(viewPoint);
    if (object == kNoObject || host->IsObjectEditLocked(object)) return false;
    if (IsTextObject(object)) return SuggestInText(object, viewPoint);
    return IsToolTextObject(object) &&
           OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext &&
           SuggestInPathText(object, viewPoint);
}
