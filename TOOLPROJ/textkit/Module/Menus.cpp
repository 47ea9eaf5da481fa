// The Wrap menu, and the command that shows and hides flow bars.
#include "TOOLPROJ/textkit/Chains/Frames.h"
#include "TOOLPROJ/textkit/Wrap/Wrap.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace textkit {

namespace {

enum Command : int32_t {
    kInsideShape = 1,
    kRepel = 2,
    kSlantMargin = 3,
    kRemoveWrap = 4,
    kFlowBars = 8,
    kRepelOptions = 9,
    kWrapMenu = 1000,
};
constexpr int32_t kTextMenuGroup = 1042, kShowMenuGroup = 1152, kFlowBarsHelp = 15010;

const char* FlowBarsTitle() {
    return LoadResString(FlowBarsShown() ? kTextHideBars : kTextShowBars);
}

bool MayChange(TextId action) {
    return host->CanModifyDocument(LoadResString(action));
}

// The text alone that is selected, unless it repels others; -1 otherwise.
ObjectRef SingleUnrepelledText() {
    const ObjectRef first = host->GetMember(kSelection, 0);
    return host->CountMembers(kSelection) == 1 && IsText(first) && !IsRepelling(first) ? first : kNoObject;
}

// False when it was so already.
bool SetIgnoresWraps(ObjectRef object, bool ignores) {
    const FrameText text(object);
    if (!text || bool(text->flags & kTextIgnoresWraps) == ignores) return false;
    text->flags ^= kTextIgnoresWraps;
    text.Store();
    host->NoteDocumentChange();
    return true;
}

void RunInsideShape() {
    if (!MayChange(kActionWrap)) return;
    UndoableChange change = NamedChange(kUndoWrapInside);
    if (change.Refusal()) return;
    host->InvalidateObject(kSelection, true);
    WrapInside(true, kNoObject);
    host->InvalidateObject(kSelection, true);
    change.End();
}

void RunRepel() {
    if (!MayChange(kActionWrap)) return;
    if (const ObjectRef text = SingleUnrepelledText(); SetIgnoresWraps(text, false))
        return host->SetTextWrapState(text, kWrapStateNone);
    UndoableChange change = NamedChange(kUndoRepel);
    if (change.Refusal()) return;
    if (change.End(RepelObjects()) == kNoError) host->MarkObjectChanged(kSelection, kOperationMove);
}

void RunRemoveWrap() {
    if (!MayChange(kActionRemoveWrap)) return;
    UndoableChange change = NamedChange(kUndoRemoveWrap);
    if (change.Refusal()) return;
    if (const ObjectRef text = SingleUnrepelledText(); text != kNoObject) {
        RecordWrapUndo(text);
        SetIgnoresWraps(text, true);
    }
    const Status status = RemoveWrap(kSelection);
    FinishWrapCommand();
    change.End(status);
}

struct SelectionCounts {
    int32_t objects = 0, texts = 0, wrapped = 0;
    bool isRefused = false;
};

bool IsRefused(ObjectRef object) {
    constexpr OwnerCode kForeignOwners[] = {FourCC("OLE2"), FourCC("Edit"), FourCC("QD3D")};
    return host->GetObjectFlags(object) & kObjectForeign ||
           std::ranges::count(kForeignOwners, OwnerCode(host->GetObjectInfo(object, kInfoOwner))) > 0;
}

// Also when something in it is.
bool IsRepellingOrWrapped(ObjectRef object) {
    return IsRepelling(object) || (IsText(object) && host->GetTextWrapState(object)) ||
           (host->GetObjectKind(object) == kObjKindGroup &&
            std::ranges::any_of(MembersOf(object), IsRepellingOrWrapped));
}

SelectionCounts CountSelection() {
    constexpr int32_t kMostCounted = 10;
    if (host->CountMembers(kSelection) > kMostCounted) return {kMostCounted, 1, 1, false};
    SelectionCounts counts;
    for (const ObjectRef object : MembersOf(kSelection)) {
        counts.objects++;
        counts.isRefused = counts.isRefused || IsRefused(object);
        counts.texts += IsText(object);
        counts.wrapped += IsRepellingOrWrapped(object);
    }
    return counts;
}

bool IsEnabled(int32_t command, const SelectionCounts& counts) {
    const auto isLine = [](ObjectRef object) { return host->GetObjectKind(object) == kObjKindLine; };
    switch (command) {
    case kWrapMenu:
    case kRepelOptions:
    case kRepel:
        return counts.objects > 0;
    case kInsideShape:
        return counts.objects == 2 && counts.texts == 1 &&
               std::ranges::none_of(MembersOf(kSelection), isLine);
    case kSlantMargin:
        return counts.objects == 1 && counts.texts > 0;
    case kRemoveWrap:
        return counts.wrapped > 0;
    default:
        return true;
    }
}

// The shortcut stays.
void RetitleFlowBars(MenuRef item) {
    char text[256];
    host->GetMenuItemText(item, text, sizeof text);
    const char* const shortcut = std::strchr(text, '\t');
    host->SetMenuItemText(item, (std::string(FlowBarsTitle()) + (shortcut ? shortcut : "")).c_str());
}

} // namespace

void InstallMenus() {
    if (const MenuRef menu = host->LoadMenuResource(moduleInstance, kWrapMenu, kToolCodeTextkit))
        host->AddCommandToMenu(kTextMenuGroup, menu);
    const MenuCommandRecord record{FlowBarsTitle(), kToolCodeTextkit, kFlowBars, kFlowBarsHelp};
    if (const MenuRef command = host->CreateMenuCommand(&record))
        host->AddCommandToMenu(kShowMenuGroup, command);
}

void RunMenuCommand(int32_t command) {
    switch (command) {
    case kInsideShape:
        return RunInsideShape();
    case kRepel:
        return RunRepel();
    case kSlantMargin:
        if (MayChange(kActionSlant)) RunSlantMargin();
        return;
    case kRemoveWrap:
        return RunRemoveWrap();
    case kFlowBars:
        SetFlowBarsShown(!FlowBarsShown());
        return Documents().RedrawActiveDocument();
    case kRepelOptions:
        if (host->HasActiveDocument() && host->CountMembers(kSelection) > 0) RunRepelOptions();
        return;
    }
}

void UpdateMenuCommand(int32_t command, MenuRef item) {
    if (!host->HasActiveDocument()) return host->DisableMenuItem(item);
    const SelectionCounts counts = CountSelection();
    if (counts.isRefused) return host->DisableMenuItem(item);
    if (command == kFlowBars) RetitleFlowBars(item);
    host->SetMenuItemEnabled(item, IsEnabled(command, counts));
}

void ShowMenuCommandHelp(int32_t command) {
    constexpr std::pair<Command, TextId> kHelps[] = {
        {kWrapMenu, kHelpWrap},     {kInsideShape, kHelpInside},        {kRepel, kHelpRepel},
        {kSlantMargin, kHelpSlant}, {kRepelOptions, kHelpRepelOptions}, {kRemoveWrap, kHelpRemoveWrap},
    };
    if (command == kFlowBars) host->ShowHelpText(FlowBarsTitle(), kHelpLine);
    for (const auto& [each, help] : kHelps)
        if (each == command) host->ShowHelpText(LoadResString(help), kHelpLine);
}

} // namespace textkit
