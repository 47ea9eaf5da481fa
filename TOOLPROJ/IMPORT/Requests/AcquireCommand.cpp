// The command "TIFF..." of the Acquire menu: places files as paint objects, embedded or linked.
#include "Platform/GraphicsFilters/Interface.h"
#include "Platform/Windows/Modules.h"
#include "TOOLPROJ/IMPORT/FtTool.h"
#include "TOOLPROJ/IMPORT/Importers/TiffAcq.h"
#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Requests/ImportMessage.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

using namespace import;

namespace {
// False when that module couldn't read the file either.
bool AcquireThroughRasterio(PlaceTiffParams& request) {
    const LayerRef layer = suites.pageSuite->GetCurrentLayer();
    const int32_t before = suites.pageSuite->CountLayerObjects(layer);
    CToolGate::CallToolByCode(kToolCodeRasterio, kMsgPlaceTiffFile, &request);
    for (int32_t i = before + 1; i <= suites.pageSuite->CountLayerObjects(layer); ++i)
        host->RecordObjectCreation(suites.pageSuite->GetNthLayerObject(layer, i));
    return request.status == kNoError || request.status == kUserCanceled;
}

// An object that shows a small copy of the image, and knows its file.
void PlaceLinkedImage(ImageRef image, const FixedRect& bounds, const PlaceTiffParams& file) {
    const PaintProxySuite& proxies = *suites.paintProxySuite;
    PaintProxyRef proxy;
    if (proxies.NewPaintProxy(&proxy) != kNoError) return;
    const PaintProxyInfo info{
        file.file,    file.fileNumber,     file.fileCount,     image->height, image->width,
        image->depth, image->channelCount, image->vResolution, file.fileKind, true};
    proxies.SetPaintProxyInfo(proxy, &info);
    ImageRef smaller;
    if (proxies.MakePaintProxyImage(proxy, image, &smaller) != kNoError) return;
    ObjectRef object;
    if (suites.paintObjectSuite->NewPaintObjectWithImage(&bounds, smaller, &object) != kNoError) {
        suites.imageDocSuite->DisposeImageDoc(smaller);
        return;
    }
    proxies.AttachPaintProxy(proxy, object, file.fileKind);
    CenterOnPage(object);
    suites.documentSuite->NotifyObjectArranged(object);
    host->RecordObjectCreation(object);
    host->AddToSelection(object);
}

int32_t AcquireEmbedded(const CImportMessage& message) {
    CTiffAcquire acquirer;
    return message.Run(acquirer);
}

int32_t AcquireLinked(const CImportMessage& message, const PlaceTiffParams& file) {
    CTiffProxyAcquire acquirer;
    const int32_t result = message.Run(acquirer);
    if (const ImageRef image = acquirer.TakeImage()) {
        PlaceLinkedImage(image, acquirer.Bounds(), file);
        suites.imageDocSuite->DisposeImageDoc(image);
    }
    return result;
}

void AcquireTiffFile(PlaceTiffParams file, int32_t tableRow) {
    CImportMessage message(tableRow);
    file.file = message.SetMessageFile(file.file);
    if (!message.ResolveImportFilter()) return;
    const int32_t result = file.linked ? AcquireLinked(message, file) : AcquireEmbedded(message);
    if (GetImportStatus() == kFileCanceled) return;
    if (result == kFilterGaveUp && CToolGate::IsLoaded(kToolCodeRasterio) && AcquireThroughRasterio(file))
        return;
    char text[512];
    if (ConcludeImport(result, text) != kFileDone) host->ShowAlert(text, LoadResString(kTextOk), "", "");
}

Status AcquireTiffFiles(int32_t tableRow) {
    constexpr int32_t kUnknownProxyValue = 64;
    const FileSystemSuite& files = *suites.fileSystemSuite;
    FileList* list;
    if (const Status status = files.NewFileList(&list)) return status;
    const OnExit dispose([&] { files.DisposeFileList(list); });

    char filter[64] = ""; // has zero bytes in it
    LoadStringA(moduleInstance, kTextTiffFiles, filter, sizeof filter - 1);
    int32_t chosenFilter = 0;
    uint8_t linked = 0;
    if (const Status status =
            files.RunOpenFilesDialogWithOption(host->GetActiveHostWindow(), list, "TIF", filter, 1,
                                               &chosenFilter, LoadResString(kTextChooseFiles), &linked))
        return status;

    const int32_t count = files.CountFileList(list);
    if (count > 0) host->DeselectAll();
    ImagePlacement placement{kUnknownProxyValue, kFileKindTiff, linked};
    for (int32_t number = 1; number <= count; ++number)
        if (FileSpec* file = files.GetNthFileListSpec(list, number))
            AcquireTiffFile({file, linked, &placement, number, count, kFileKindTiff, 0}, tableRow);
    return kNoError;
}
} // namespace

void CZVIOFilterTool::OnMenuUpdate(const MenuCommand& command) {
    if (command.command != kAcquireTiffCommand) return;
    if (host->HasActiveDocument() && suites.documentSuite->GetCurrentDocument() &&
        !suites.pageSuite->IsLayerLocked(suites.pageSuite->GetCurrentLayer()) &&
        !host->GetPaintEditDocument())
        host->SetMenuItemEnabled(command.item, true);
    else
        host->DisableMenuItem(command.item);
}

void CZVIOFilterTool::OnMenuHelp(const MenuCommand& command) {
    if (command.command == kAcquireTiffCommand)
        host->ShowHelpText(LoadResString(kTextAcquireHelp), kToolPrompt);
}

void CZVIOFilterTool::OnMenuRun(const MenuCommand& command) {
    const int32_t row = command.command == kAcquireTiffCommand ? FindInstalledRow("TIF") : kNoRow;
    if (row == kNoRow) return;
    UndoableChange change(LoadResString(kTextUndoAcquire), LoadResString(kTextRedoAcquire));
    if (!change.Refusal()) change.End(AcquireTiffFiles(row + 1));
}
