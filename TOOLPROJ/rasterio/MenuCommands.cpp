#include "TOOLPROJ/rasterio/MenuCommands.h"

#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/Paths.h"
#include "TOOLPROJ/rasterio/Formats.h"
#include "TOOLPROJ/rasterio/Import/Paths.h"

namespace {
Status RunImportCommand(int32_t command) {
    const int32_t row = FindImportRowByCommand(command);
    if (row < 0) return kNoFormatRow;
    if (command == kSelectTwainSourceCommand) return TwainSelectSourceEntry();
    if (command == kAcquireTwainCommand) return RunTwainCommand(row);
    if (ImportRow(row)->read) return AcquireFromFiles(row);
    host->ShowAlert(ImportFailureText(kErrUnsupportedCompression).c_str(), LoadResString(5010), "", "");
    return kFailedAndShown;
}
Status RunExportCommand(int32_t command) {
    const int32_t row = FindExportRowByCommand(command);
    return row < 0 ? kNoFormatRow : ExportFromMenu(row);
}

void Report(Status status, int32_t action, int32_t reason) {
    if (status != kNoError && status != kUserCanceled && status != kFailedAndShown)
        host->ReportError(status, LoadResString(action), LoadResString(reason));
}

bool CanAcquire() {
    return host->HasActiveDocument() && !host->GetPaintEditDocument() &&
           !hostGlobals->hostServices->pages->IsLayerLocked(
               hostGlobals->hostServices->pages->GetCurrentLayer());
}

bool CanExportSelection(int32_t command) {
    const AcquiredSuite<PaintObjectSuite> objects("KTR ZV Paint Object Suite");
    const ExportFormatRow* row = ExportRow(FindExportRowByCommand(command));
    if (!row || !objects || !host->HasActiveDocument() || host->CountMembers(kSelection) != 1) return false;
    const ImageRef image = objects->GetPaintObjectImage(host->GetMember(kSelection, 0));
    const bool isIcon = row->libraryFormat == kImagingIcon;
    return image && (!isIcon || (image->height == 32 && image->width == 32));
}
} // namespace

Status RunFormatCommand(int32_t command) {
    constexpr Status kAlreadyOpen = 10032;
    Status status = kNoError;
    if (IsImportCommand(command)) {
        status = RunImportCommand(command);
        Report(status, 8012, 8017);
    } else if (IsExportCommand(command)) {
        status = RunExportCommand(command);
        Report(status, 8014, status == kAlreadyOpen ? 8016 : 8015);
    }
    return status;
}

void UpdateFormatCommand(const MenuCommand& command) {
    if (IsImportCommand(command.command) ? CanAcquire() : CanExportSelection(command.command))
        host->SetMenuItemEnabled(command.item, true);
    else
        host->DisableMenuItem(command.item);
}

void ShowFormatCommandHelp(int32_t command) {
    const bool hasRow = IsImportCommand(command)   ? FindImportRowByCommand(command) >= 0
                        : IsExportCommand(command) ? FindExportRowByCommand(command) >= 0
                                                   : false;
    if (hasRow) host->ShowHelpText(LoadResString(MenuHelpOf(command)), kHelpLine);
}
