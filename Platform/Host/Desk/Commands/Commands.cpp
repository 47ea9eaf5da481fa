#include "Platform/Host/Desk/Commands/Commands.h"

#include "Core/API/Drawing.h"
#include "Core/API/ToolRequests.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Commands/EditPaths.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Commands/TextMenus.h"
#include "Platform/Host/Desk/Paint/ChannelsPalette.h"
#include "Platform/Host/Desk/Paint/Paint.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Desk/Paint/PictureModes.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Images/Filters/Filters.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Owners.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Views/Sketch.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Alerts/Questions.h"
#include "Platform/Host/Ground/HelpMode.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>

namespace {
bool IsAlways() {
    return true;
}
bool IsNever() {
    return false;
}
bool HasDocument() {
    return HasActiveDocument();
}
bool IsPainting() {
    return bool(GetPaintEditDocument());
}
bool HasSelection() {
    return CountMembers(kSelection) > 0;
}
bool CanUndo() {
    return !UndoText().empty();
}
bool CanRedo() {
    return !RedoText().empty();
}
std::string AgainText() {
    char text[256];
    return GetAgainText(text, sizeof text) ? text : "";
}
bool CanRepeat() {
    return !AgainText().empty();
}
bool MayChange() {
    return !IsPainting() && HasSelection() && !IsObjectLocked(kSelection);
}
bool MayJoin() {
    return MayChange() && CountMembers(kSelection) > 1;
}
template <bool kLocks> bool MayLock() {
    const auto isToChange = [](ObjectRef object) {
        return bool(GetObjectFlags(object) & kObjectLocked) != kLocks;
    };
    return !IsPainting() && std::ranges::any_of(SelectedObjects(), isToChange);
}
bool MayUngroup() {
    return MayChange() && !GroupsToUngroup().empty();
}

void Check(bool isDone, const char* action, const char* reason) {
    if (!isDone) ReportError(kBadParameter, action, reason);
}

// Who edits a text has the first word on the clipboard's commands.
bool AskEditor(uint32_t question, bool otherwise) {
    const MenuRef item = CreateMenuItem("", 0, 0);
    EditMenuItem request{item, item, nullptr};
    const bool isEnabled = SendToolEvent(question, &request) ? IsMenuItemEnabled(item) : otherwise;
    DisposeMenu(item);
    return isEnabled;
}
bool MayDelete() {
    const ImageDocInfo* const painted = GetImageDocInfo(GetPaintEditDocument());
    return AskEditor(kMsgUpdateCutCopy, painted ? painted->selectionKind != kSelectionNone : MayChange());
}
bool MayCopy() {
    return AskEditor(kMsgUpdateCutCopy, IsPainting() || HasSelection());
}
bool MayPaste() {
    return HasDocument() && AskEditor(kMsgUpdatePaste, IsPainting() ? HasCopiedPixels() : HasCopiedObjects());
}
bool MayDuplicate() {
    return AskEditor(kMsgUpdateEditItem, MayChange());
}

template <bool kCuts> void CutOrCopy() {
    EditorClipboardParams params{kCuts, nullptr};
    if (SendToolEvent(kMsgEditorCutCopy, &params)) return;
    if (const ImageDocInfo* painted = GetImageDocInfo(GetPaintEditDocument())) {
        const Status status = kCuts ? CutSelection() : CopySelection(painted->image->hResolution);
        return ReportError(status, "copy the pixels", nullptr);
    }
    EndTrackers();
    CopyObjects();
    if (kCuts) DeleteObjects("Cut");
}

void Paste() {
    EditorClipboardParams params{0, nullptr};
    if (SendToolEvent(kMsgEditorPaste, &params)) return;
    if (IsPainting()) return ReportError(PasteClipboard(), "paste the pixels", nullptr);
    PasteObjects();
}

void Delete() {
    TrackerKey key{0, kKeyDelete, 0, 0};
    const bool areLettersSelected = AskEditor(kMsgUpdateCutCopy, false);
    if (areLettersSelected && OfferToTrackers(kMsgTrackerKey, &key)) return;
    if (!IsPainting()) return DeleteObjects("Delete");
    ReportError(ClearSelection("Delete"), "delete the pixels", nullptr);
}

void SelectPixelsWith(Status (*PaintSessionSuite::*select)(DocumentRef, AnyBlock*)) {
    ChangePaint("Select",
                [&](AnyBlock* step) { return (PaintSession().*select)(GetPaintEditDocument(), step); });
}

void SelectAll() {
    if (SendToolEvent(kMsgEditorSelectAll, nullptr)) return;
    if (IsPainting()) return SelectPixelsWith(&PaintSessionSuite::SelectAllPixels);
    SelectObjects(SelectableObjects());
}

void SelectNone() {
    if (IsPainting()) return SelectPixelsWith(&PaintSessionSuite::CommitEmptySelection);
    LeaveTextEditing();
    SelectObjects({});
}

void Turn() {
    if (const auto degrees = AskForNumber("Degrees, counter-clockwise:", "90", -360, 360))
        TurnObjects(ToFixed(*degrees));
}

void EditPoints() {
    const ObjectRef object = GetMember(kSelection, 0);
    Check(AskOwnerToEdit(object) || EditPointsOf(object), "edit the points",
          "the object is no path; Convert to Paths makes it one");
}

void Zoom() {
    const auto percent = AskForNumber("Percent, 100 for the real size:", "100", 5, 3200);
    if (!percent) return;
    ViewSettings& settings = *hostGlobals->currentView->settings;
    settings.scaleH = settings.scaleV = ToFixed(*percent / 100);
    MeasurePaintView();
    ShowDocument();
}

template <Sketch kSketch> bool IsSketch() {
    return HasDocument() && ChosenSketch() == kSketch;
}
template <Sketch kSketch> void ToggleSketch() {
    ChooseSketch(IsSketch<kSketch>() ? Sketch::kNone : kSketch);
}

template <int16_t kUnit> bool IsUnit() {
    return HasDocument() && hostGlobals->currentDocument->gridIndex == kUnit;
}
bool AreRulersShown() {
    return HasDocument() && hostGlobals->currentDocument->rulersVisible;
}

template <int16_t kUnit> void SetUnit() {
    DocumentRecord& document = *hostGlobals->currentDocument;
    document.gridIndex = kUnit;
    SetDocumentGrid(&kUnits[kUnit]);
    const uint8_t* const name = document.unitName;
    std::snprintf(document.unitLabel, sizeof document.unitLabel, "%.*s", std::min<int>(name[0], 19),
                  name + 1);
    NoteDocumentChange();
    for (const uint32_t notification : {kNotifyDocumentSetupChanged, kNotifyRulerRefresh})
        SendNotification(notification, nullptr);
}

// With those in groups, as the layers of Photoshop files are.
std::vector<ObjectRef> ImagesAmong(const std::vector<ObjectRef>& objects) {
    std::vector<ObjectRef> images;
    const auto take = [](ObjectRef object, void* found) {
        if (PaintContentsOf(object)) static_cast<std::vector<ObjectRef>*>(found)->push_back(object);
        return int32_t(0);
    };
    for (const ObjectRef object : objects) ForEachNestedObject(object, take, &images);
    return images;
}

// The uppermost selected one that shows, or of all when none is selected; a locked one only where all are.
ObjectRef ImageToPaint() {
    std::vector<ObjectRef> images = ImagesAmong(SelectedObjects());
    if (images.empty()) images = ImagesAmong(PageObjects());
    std::erase_if(images, [](ObjectRef image) { return !IsObjectShown(image); });
    if (images.empty()) return kNoObject;
    const auto free = std::find_if_not(images.rbegin(), images.rend(), IsObjectEditLocked);
    return free == images.rend() ? images.back() : *free;
}

bool MayEnterPaintMode() {
    const PaintDocument* const painted = FindPaintDocument(GetPaintEditDocument());
    const ObjectRef image = ImageToPaint();
    return image != kNoObject && !(painted && painted->object == image);
}

// The image that is being painted, or would be.
ObjectRef ImageInHand() {
    const PaintDocument* const painted = FindPaintDocument(GetPaintEditDocument());
    return painted ? painted->object : ImageToPaint();
}
bool MayChangeImage() {
    const ObjectRef image = ImageInHand();
    return image != kNoObject && !IsObjectEditLocked(image);
}
template <ImageMode kMode> bool HasMode() {
    const PaintContents* const image = PaintContentsOf(ImageInHand());
    return image && image->image && image->image->mode == kMode;
}
template <ImageMode kMode> void ChangeMode() {
    if (HasMode<kMode>()) return;
    ReportError(ChangePictureMode(ImageInHand(), kMode), "change the mode of the image", nullptr);
}

// Undo or redo may have taken the picture away that is being painted.
void LeaveLostPicture() {
    const PaintDocument* const painted = FindPaintDocument(GetPaintEditDocument());
    for (const Object* around = painted ? FindObject(painted->object) : nullptr; around;
         around = around->group)
        if (around->isWithdrawn) return StopPainting();
}

// The handles of a group stand elsewhere once its texts have their former size.
template <bool (*kStep)()> void StepInHistory() {
    InvalidateObject(kSelection, true);
    kStep();
    InvalidateObject(kSelection, true);
    LeaveLostPicture();
}

void EnterPaintMode() {
    LeaveEditing();
    Check(bool(StartPainting(ImageToPaint())), "paint", "the image is locked or too large");
}

bool HasPaintModule() {
    return FindToolIndex(kPaintModule) > 0;
}

void PickBrush() {
    HWND control = hostGlobals->mainWindow;
    TellPaintModule(kMsgShowBrushPicker, &control);
}

void AboutFilter() {
    char name[64];
    std::snprintf(name, sizeof name, "%s", AllFilters().front()->PlainName().c_str());
    if (!AskForText("About which filter?", "OK", "Cancel", name, sizeof name, "")) return;
    const PluginRef filter = FindFilterByName(name);
    Check(bool(filter), "tell about the filter", "there is none of this name");
    ShowAboutFilter(filter);
}

struct HostCommand {
    const char* path; // "Edit > Cut"; "Edit > -" is a line between commands
    bool (*isEnabled)() = IsAlways;
    void (*run)() = nullptr;
    char shortcut = 0; // with Control
    bool (*isChecked)() = IsNever;
    std::string (*text)() = nullptr; // when that tells more than the path; empty when it doesn't now
};

const HostCommand kCommands[] = {
    {"Edit > Undo", CanUndo, StepInHistory<Undo>, 'Z', IsNever, UndoText},
    {"Edit > Redo", CanRedo, StepInHistory<Redo>, 'Y', IsNever, RedoText},
    {"Edit > Again", CanRepeat, [] { RepeatLastCommand(); }, 0, IsNever, AgainText},
    {"Edit > -"},
    {"Edit > Cut", MayDelete, CutOrCopy<true>, 'X'},
    {"Edit > Copy", MayCopy, CutOrCopy<false>, 'C'},
    {"Edit > Paste", MayPaste, Paste, 'V'},
    {"Edit > Duplicate", MayDuplicate, DuplicateObjects, 'D'},
    {"Edit > Delete", MayDelete, Delete},
    {"Edit > -"},
    {"Edit > Select All", HasDocument, SelectAll, 'A'},
    {"Edit > Select None", HasDocument, SelectNone},
    {"Edit > -"},
    {"Edit > Keep Tools Chosen", IsAlways, [] { hostGlobals->keepsTool = !hostGlobals->keepsTool; }, 0,
     [] { return hostGlobals->keepsTool != 0; }},
    {"Edit > Draw from the Center", IsAlways,
     [] { hostGlobals->drawFromCenter = !hostGlobals->drawFromCenter; }, 0,
     [] { return hostGlobals->drawFromCenter != 0; }},
    {"Edit > Palettes Give Fills", IsAlways, [] { SetPenColorTarget(false); }, 0,
     [] { return !IsPenColorTarget(); }},
    {"Edit > Palettes Give Pens", IsAlways, [] { SetPenColorTarget(true); }, 0,
     [] { return bool(IsPenColorTarget()); }},
    {"Object > Group", MayJoin, [] { GroupObjects(kObjKindGroup, "Group"); }, 'G'},
    {"Object > Ungroup", MayUngroup, UngroupObjects},
    {"Object > Lock", MayLock<true>, [] { LockObjects(true); }},
    {"Object > Unlock", MayLock<false>, [] { LockObjects(false); }},
    {"Object > Bring to Front", MayChange, [] { StackObjects(true); }},
    {"Object > Send to Back", MayChange, [] { StackObjects(false); }},
    {"Object > Turn...", MayChange, Turn},
    {"Object > Combine Paths", MayJoin, [] { GroupObjects(kObjKindComposite, "Combine Paths"); }},
    {"Object > Convert to Paths", MayChange, ConvertObjectsToPaths},
    {"Object > Convert to Text", [] { return MayChange() && IsLetteringSelected(); }, ConvertLetteringToText},
    {"Object > Clip with Path", [] { return MayJoin() && IsPathSelected(); }, ClipWithPath},
    {"Object > Release Clip", [] { return MayChange() && IsClippedSelected(); }, ReleaseClips},
    {"Object > Edit Points", [] { return MayChange() && !MayJoin(); }, EditPoints},
    {"View > Zoom...", HasDocument, Zoom},
    {"View > Rulers", HasDocument, [] { ShowDocumentRulers(!AreRulersShown()); }, 0, AreRulersShown},
    {"View > -"},
    {"View > Outlines", HasDocument, ToggleSketch<Sketch::kOutlines>, 0, IsSketch<Sketch::kOutlines>},
    {"View > Draft", HasDocument, ToggleSketch<Sketch::kDraft>, 0, IsSketch<Sketch::kDraft>},
    {"View > Quick Drawing", HasDocument, ToggleSketch<Sketch::kQuick>, 0, IsSketch<Sketch::kQuick>},
    {"Document > Properties...", HasDocument, AskForProperties},
    {"Document > Units > Inches", HasDocument, SetUnit<0>, 0, IsUnit<0>},
    {"Document > Units > Points", HasDocument, SetUnit<1>, 0, IsUnit<1>},
    {"Document > Units > Centimeters", HasDocument, SetUnit<2>, 0, IsUnit<2>},
    {"Document > Units > Picas", HasDocument, SetUnit<3>, 0, IsUnit<3>},
    {"Document > Units > Feet", HasDocument, SetUnit<4>, 0, IsUnit<4>},
    {"Document > Units > Millimeters", HasDocument, SetUnit<5>, 0, IsUnit<5>},
    {"Image > Paint Mode", MayEnterPaintMode, EnterPaintMode},
    {"Image > Leave Paint Mode", IsPainting, StopPainting},
    {"Image > Mode > RGB", MayChangeImage, ChangeMode<kRgbMode>, 0, HasMode<kRgbMode>},
    {"Image > Mode > Gray", MayChangeImage, ChangeMode<kGrayMode>, 0, HasMode<kGrayMode>},
    {"Image > Mode > Bitmap", MayChangeImage, ChangeMode<kBitmapMode>, 0, HasMode<kBitmapMode>},
    {"Image > Mode > Palette", MayChangeImage, ChangeMode<kIndexedMode>, 0, HasMode<kIndexedMode>},
    {"Image > Pick a Brush", HasPaintModule, PickBrush},
    {"Filter > About a Filter...", [] { return !AllFilters().empty(); }, AboutFilter},
    {"Palettes > Channels", HasDocument, ShowChannelsPalette},
    {"Help > What Is This?", IsAlways, [] { SetHelpMode(!IsHelpMode()); }, 0, IsHelpMode},
};

// Commands of modules that the host has in its own menus.
const struct {
    const char* path;
    OwnerCode owner;
    int32_t command;
} kModuleCommands[] = {
    {"Image > Channel Mask from Selection", kPaintModule, kChannelMaskCommand},
    {"Palettes > Brushes", kPaintModule, kBrushesPaletteCommand},
};

std::vector<ListedItem> OpenDocumentList() {
    std::vector<ListedItem> items;
    for (const DocumentRef document : DocumentsByAge())
        items.push_back({std::to_string(items.size() + 1) + ' ' + TitleOf(*FindDocument(document)),
                         document == GetFrontDocument(), [=] { GoToDocument(document); }});
    return items;
}

void Update(MenuRef item, const HostCommand& command) {
    std::string text = command.text ? MenuText(command.text()) : "";
    if (text.empty()) text = FindMenu(item)->name;
    if (command.shortcut) text += std::string("\tCtrl+") + command.shortcut;
    SetMenuItemText(item, text.c_str());
    SetMenuItemEnabled(item, command.isEnabled());
    CheckMenuItem(item, command.isChecked());
}

MenuItem& AddToMenu(const std::string& path, OwnerCode owner, int32_t number) {
    const size_t end = path.rfind(" > ");
    const std::string name = path.substr(end + 3);
    const MenuRef item = CreateMenuItem(name.c_str(), owner, number);
    InsertMenuItem(MenuAt(path.substr(0, end)), item, 0);
    FindMenu(item)->name = name;
    return *FindMenu(item);
}
} // namespace

bool ChooseHostCommand(const std::string& path) {
    return ChooseMenuCommand(FindMenuAt(path));
}

bool ChooseHostCommandByKey(char letter) {
    const auto found = std::ranges::find(kCommands, letter, &HostCommand::shortcut);
    return found != std::end(kCommands) && ChooseHostCommand(found->path);
}

void BuildCommands(HostProcs&) {
    undoHelpers.leaveEditing = LeaveEditing;
    AddTextMenus();
    for (const HostCommand& command : kCommands) {
        MenuItem& item = AddToMenu(command.path, 0, 0);
        if (!command.run) continue;
        item.run = [&](const MenuItem&) { command.run(); };
        item.update = [&](MenuRef shown) { Update(shown, command); };
    }
    for (const auto& [path, owner, number] : kModuleCommands) AddToMenu(path, owner, number);
    ListInMenu("Window", OpenDocumentList);
}
