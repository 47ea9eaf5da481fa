#include "TOOLPROJ/epsgate/Objects/Commands.h"

#include "TOOLPROJ/epsgate/Objects/Record.h"
#include "TOOLPROJ/epsgate/Reading/EpsfFile.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <cstdio>

namespace {
constexpr int16_t kInfoDialog = 131;
constexpr int32_t kStateItem = 100, kPathItem = 101, kFileItem = 200;

using Path = char[sizeof(EpsfObjectRecord::path)];

bool FileExists(const char* path) {
    FileSpecOwner spec;
    return MakeFileSpec(path, spec) == kNoError && FileSystem().FileSpecExists(spec.get(), nullptr);
}

Status ChooseFile(HWND owner, Path& path) {
    OpenFileDialogRecord dialog{
        owner, ".eps", "EPSF (*.eps)\0*.eps\0", {FourCC("EPSF"), FourCC("TEXT"), 0}, "", path, 1, 0};
    FileSpec* chosen = nullptr;
    if (const Status status = FileSystem().RunOpenFileDialog(&dialog, &chosen)) return status;
    return FileSystem().GetFileSpecPath(FileSpecOwner(chosen).get(), path, sizeof path);
}

// The object is the selected one.
Status KeepForUndo() {
    return host->ApplyObjectOperation(kOperationGeometry, nullptr);
}

Status AppendPostScript(ObjectRef object, const EpsfFile& file) {
    const int32_t before = DataSizeOf(object), length = file.layout.postScriptLength;
    if (length > INT32_MAX - before || host->ResizeObjectData(object, before + length) < 0)
        return kOutOfMemory;
    auto* const record = static_cast<EpsfObjectRecord*>(host->GetObjectData(object));
    if (const Status status =
            file.Read(file.layout.postScriptOffset, length, reinterpret_cast<uint8_t*>(record) + before)) {
        host->ResizeObjectData(object, before);
        return status;
    }
    const uint32_t firstPlate = record->info.firstPlateOffset;
    record->postScriptOffset = uint32_t(before);
    record->postScript = firstPlate && firstPlate < uint32_t(length) ? firstPlate : uint32_t(length);
    record->type = kEmbeddedRecord;
    return kNoError;
}

Status EmbedEpsfFile(ObjectRef object) {
    EpsfObjectRecord header = GetEpsfRecord(object).header;
    EpsfFile file;
    Status status = FileExists(header.path) ? kNoError : ChooseFile(host->GetActiveHostWindow(), header.path);
    const Busy busy;
    if (!status) status = file.OpenReferred(header.path);
    if (!status) status = KeepForUndo();
    if (!status) status = AppendPostScript(object, file);
    host->ReportError(status, "embed the file", nullptr);
    return status;
}

Status ConvertEpsfObject(ObjectRef object) {
    const EpsfObjectRecord header = GetEpsfRecord(object).header;
    FlattenEpsParams request{object, header.path, kFileFailed, ""};
    if (!QueryImportFormat())
        std::snprintf(request.message, sizeof request.message, "%s",
                      LoadResString(kTextNoEpsFilter).GetResString());
    else if (!FileExists(header.path))
        std::snprintf(request.message, sizeof request.message, "%s%s",
                      LoadResString(kTextNotFound).GetResString(), header.path);
    else
        host->CallTool(host->FindToolIndex(kToolCodeImport), nullptr, kMsgFlattenEpsObject, &request);
    if (request.status == kFileDone) return kNoError;
    if (request.message[0]) host->ShowAlert(request.message, "OK", "", "");
    return kEpsfFailed;
}

uint8_t InfoDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    Path& path = static_cast<EpsfObjectRecord*>(host->GetDialogUserData(dialog))->path;
    if (message == kMsgDialogInit) {
        for (const int32_t button : {kFileItem, kCancelItem, kOKItem}) host->AddButtonItem(dialog, button);
        host->FocusDialogItem(dialog, kOKItem);
    } else if ((message != kMsgDialogItemHit && message != kMsgDialogItemChanged) || item == kCancelItem) {
        return 0;
    } else if (item == kOKItem) {
        host->GetDialogItemText(dialog, kPathItem, path, sizeof path);
        return 0;
    } else if (item != kFileItem || ChooseFile(dialog, path) != kNoError) {
        return 1;
    }
    host->SetDialogItemText(dialog, kStateItem, LoadResString(FileExists(path) ? kTextFound : kTextNotFound));
    host->SetDialogItemText(dialog, kPathItem, path);
    return 1;
}

// A file that was chosen stays so, also after Cancel.
Status ShowEpsfInfo(ObjectRef object) {
    EpsfObjectRecord header = GetEpsfRecord(object).header;
    const std::string before = header.path;
    const DialogRecord dialog{moduleInstance, kInfoDialog, InfoDialogProc, &header, LoadResString(kTextInfo)};
    host->RunModalDialog(&dialog);
    if (before == header.path) return kUserCanceled;
    if (const Status status = KeepForUndo()) return status;
    *static_cast<EpsfObjectRecord*>(host->GetObjectData(object)) = header;
    return kNoError;
}

// Their numbers count from 1.
constexpr struct Command {
    Text text, undoText, redoText;
    Status (*run)(ObjectRef object);
} kCommands[] = {{kTextEmbed, kTextUndoEmbed, kTextRedoEmbed, EmbedEpsfFile},
                 {kTextConvert, kTextUndoConvert, kTextRedoConvert, ConvertEpsfObject},
                 {kTextInfo, kTextUndoInfo, kTextRedoInfo, ShowEpsfInfo}};

bool IsReference(ObjectRef object) {
    return object != kNoObject && GetEpsfRecord(object).header.type == kReferenceRecord;
}

uint8_t OnObjectMenuCommand(ListenerRef, void*, uint32_t message, void* params) {
    if (message != kNotifyObjectMenuCommand) return 0;
    auto& chosen = *static_cast<ObjectMenuCommand*>(params);
    if (chosen.owner != kToolCodeEpsgate || chosen.command < 1 || chosen.command > std::ssize(kCommands))
        return 0;
    const ObjectRef object = host->GetMember(kSelection, 0);
    if (!IsReference(object)) return 0;
    chosen.handled = 1;
    const Command& command = kCommands[chosen.command - 1];
    UndoableChange change(LoadResString(command.undoText), LoadResString(command.redoText));
    if (!change.Refusal()) change.End(command.run(object));
    return 1;
}
} // namespace

void ListenToObjectMenu() {
    const ListenerRef menuListener = host->NewListener();
    if (!menuListener) return;
    const HandlerRef handler = host->NewHandler(OnObjectMenuCommand);
    if (!handler) return host->DisposeListener(menuListener);
    host->SetListenerHandler(menuListener, handler);
    host->SubscribeListener(kNotifyObjectMenuCommand, menuListener);
}

void BuildObjectMenu(const ObjectMenu& request) {
    if (!IsReference(request.object) || !request.menu) return;
    const auto add = [&](const char* text, OwnerCode owner, int32_t command) {
        const MenuRef item = host->CreateMenuItem(text, owner, command);
        return item && host->InsertMenuItem(request.menu, item, 0) == kNoError ? item : MenuRef{};
    };
    const MenuRef separator = add("-", 0, 0);
    if (!separator) return;
    host->DisableMenuItem(separator);
    int32_t number = 0;
    for (const Command& command : kCommands)
        if (!add(LoadResString(command.text), kToolCodeEpsgate, ++number)) return;
}
