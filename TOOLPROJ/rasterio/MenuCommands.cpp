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
    return ImportRow(row)->read ? AcquireFromFiles(row) : kErrUnsupportedCompression;
}
Status RunExportCommand(int32_t command) {
    const int32_t row = FindExportRowByCommand(command);
    return row < 0 ? kNoFormatRow : ExportFromMenu(row);
}

bool IsToBeTold(Status status) {
    return status != kNoError && status != kUserCanceled && status != kFailedAndShown;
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
    const ObjectRef object = host->GetMember(kSelection, 0);
    if (row->libraryFormat != kImagingIcon) return objects->IsPaintObject(object);
    const ImageRef image = objects->GetPaintObjectImage(object);
    return image && image->height == 32 && image->width == 32;
}
} // namespace

Status RunFormatCommand(int32_t command) {
    constexpr Status kAlreadyOpen = 10032;
    Status status = kNoError;
    if (IsImportCommand(command)) {
        status = RunImportCommand(command);
        if (IsToBeTold(status))
            host->ShowAlert(ImportFailureText(status).c_str(), LoadResString(5010), "", "");
    } else if (IsExportCommand(command)) {
        status = RunExportCommand(command);
        if (IsToBeTold(status))
            host->ReportError(status, LoadResString(8014),
                              LoadResString(status == kAlreadyOpen ? 8016 : 8015));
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
