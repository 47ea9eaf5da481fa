#include "TOOLPROJ/pathtext/Module/Commands.h"

#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Objects/Making.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr int32_t kBindText = 1, kTogglePath = 2, kToggleVertical = 3;

void TogglePath(ObjectRef object) {
    const CurveChange change(kTextUndoShowPath);
    const bool shows = IsHidden(PathOf(object));
    RecordObjectStateUndo(object);
    SetPathShown(object, shows);
    RecordUndoEntry([=](bool undoes) { SetPathShown(object, shows != undoes); });
    host->NoteDocumentChange();
}

void ToggleVertical(ObjectRef object) {
    const CurveChange change(TextOf(object).Is(kCurveVertical) ? kTextUndoTangent : kTextUndoVertical);
    IsEdited(object) ? RecordEditStateUndo() : RecordChainStateUndo(object);
    TextOf(object)->curveFlags ^= kCurveVertical;
    QueueRelayout(object, true);
    host->NoteDocumentChange();
}

bool IsEnabled(int32_t command) {
    const ObjectRef object = ToolState().menuObject;
    if (command == kBindText) return CanBindText();
    return IsPathText(object) && (command == kTogglePath || !host->IsObjectEditLocked(object));
}
} // namespace

void InstallMenuCommand() {
    constexpr int32_t kHelp = 11506, kEffectsGroup = 1185;
    const MenuCommandRecord record{LoadResString(kTextBindCommand), kToolCodePathtext, kBindText, kHelp};
    if (const MenuRef command = host->CreateMenuCommand(&record))
        host->AddCommandToMenu(kEffectsGroup, command);
}

void RunMenuCommand(int32_t command) {
    if (!IsEnabled(command)) return;
    if (command == kBindText) BindTextCommand();
    if (command == kTogglePath) TogglePath(ToolState().menuObject);
    if (command == kToggleVertical) ToggleVertical(ToolState().menuObject);
}

void UpdateMenuCommand(const MenuCommand& params) {
    host->SetMenuItemEnabled(params.item, host->HasActiveDocument() && IsEnabled(params.command));
}

void AddObjectMenuItems(const ObjectMenu& params) {
    ToolState().menuObject = params.object;
    const auto add = [&](TextId text, int32_t command) {
        const MenuRef item = host->CreateMenuItem(LoadResString(text), kToolCodePathtext, command);
        if (!item) return;
        host->SetMenuItemEnabled(item, IsEnabled(command));
        host->InsertMenuItem(params.menu, item, 0);
    };
    add(IsHidden(PathOf(params.object)) ? kTextShowPath : kTextHidePath, kTogglePath);
    add(TextOf(params.object).Is(kCurveVertical) ? kTextTangent : kTextVertical, kToggleVertical);
}

void OfferSpellingAtPoint(ObjectContextClick& params) {
    const CurveText text = TextOf(params.object);
    const int32_t index = CharacterAtPoint(params.object, host->ViewToDocumentPoint(params.viewPoint));
    if (index < 0 || !(StyleOf(*text, text[index]).flags & kTextMisspelled)) return;
    params.handled = 1;
    int16_t speller = host->FindToolIndex(FourCC("SPEL"));
    if (speller < 0) speller = host->FindToolIndex(FourCC("SPLX"));
    if (speller > 0) host->CallTool(speller, nullptr, kMsgSpellCheckText, &params.viewPoint);
}

} // namespace pathtext
