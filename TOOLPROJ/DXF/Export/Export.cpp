#include "TOOLPROJ/DXF/Export/Export.h"

#include "Core/API/Files.h"
#include "Core/API/Layers.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Shapes.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

#include <algorithm>
#include <cstring>

DxfWriter dxfWriter;

namespace {
constexpr OwnerCode kCreator = FourCC("KTV7"), kTextFile = FourCC("TEXT");

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

// What an export holds from its begin to its end.
class DxfExport {
public:
    explicit DxfExport(const ExportFileParams& request) {
        dxfWriter = {};
        dxfWriter.requestParams = &request;
        if (host->HasActiveDocument())
            TakePageSize();
        else
            Fail(kBadParameter);
    }
    ~DxfExport() { dxfWriter = {}; }
    DxfExport(const DxfExport&) = delete;

private:
    static void TakePageSize() {
        FixedRect page;
        hostGlobals->hostServices->pages->GetPageFrame({}, &page);
        const ZVFixedPoint size{page.bottom - page.top, page.right - page.left};
        hostGlobals->currentDocument->pageWidthPoints = int16_t(size.h >> 16);
        hostGlobals->currentDocument->pageHeightPoints = int16_t(size.v >> 16);
        dxfWriter.pageSize = {PageLengthToDxf(size.v), PageLengthToDxf(size.h)};
    }
};

void WriteSections() {
    constexpr void (*kSections[])() = {WriteDxfHeader, WriteDxfTables, WriteDxfBlocksSection,
                                       WriteDxfEntitiesSection};
    host->BeginProgress(nullptr, 101);
    for (const auto write : kSections) {
        if (HasFailed()) break;
        write();
        host->AdvanceProgressBy(25);
    }
    host->EndProgress();
}

// What was in the document and isn't in the file.
void TellLosses() {
    constexpr int32_t kPictures = 1053, kFills = 1058, kOK = 10004;
    std::string text = dxfWriter.lacksPictures ? LoadResString(kPictures).GetResString() : "";
    if (dxfWriter.lacksFills) text += (text.empty() ? "" : " ") + std::string(LoadResString(kFills));
    if (!text.empty()) host->ShowNotice(text.c_str(), LoadResString(kOK));
}

void WriteDxfFile(const FileSpec* file) {
    Fail(Files().CreateHostFile(file, kReplaceFile));
    if (HasFailed()) return;
    Files().SetFileTypeCreator(file, kCreator, kTextFile); // the drawing is complete without them
    Fail(Files().OpenHostFile(file, kWriteFile, &dxfWriter.file));
    if (HasFailed()) return;
    WriteSections();
    PutText(0, "EOF");
    if (!HasFailed()) FlushDxfStream();
    Fail(Files().CloseHostFile(dxfWriter.file));
    if (!HasFailed()) TellLosses();
}
} // namespace

DxfCatcher::DxfCatcher() : ShapeCatcher(WriteDxfShape, FlattenBezierPath) {
    if (!*this) {
        Fail(kBadParameter);
        return;
    }
    ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    procs.DrawViewLine = DxfLineProc;
    procs.DrawTextAtPen = DxfTextProc;
    procs.DrawTextRun = DxfTextRunProc;
    procs.NeedsStrokeShape = DxfOutlineTest;
    procs.SkipsLineParts = [] { return 0; };
    procs.DrawViewImageInRect = DxfImageProc;
}

void ExportDxf(ExportFileParams& request) {
    const DxfExport running(request);
    const bool asks = !HasFailed() && host->GetPlaybackMode() != kPlaybackSilent;
    if (asks && !GetDxfExportOptions(dxfWriter.options)) {
        request.result = kFileCanceled;
        return;
    }
    if (!HasFailed())
        if (const Status status = Files().DeleteHostFile(request.file); status != kFileNotFound) Fail(status);
    const bool isBegun = !HasFailed();
    if (isBegun) WriteDxfFile(request.file);
    request.result = !HasFailed() ? kFileDone : isBegun ? kFileNotFinished : kFileNotBegun;
    request.status = dxfWriter.runStatus;
}

Status ExportDxfToFile(const ExportScript& script) {
    ExportFileParams request{};
    request.scope = kExportPage;
    const DxfExport running(request);
    if (script.optionsLength > 0) {
        const size_t room = std::min(size_t(script.optionsLength), sizeof script.options);
        ParseDxfOptionText({script.options, strnlen(script.options, room)}, dxfWriter.options);
    }
    FileSpec* file = nullptr;
    if (!HasFailed()) Fail(Files().NewFileSpec(&file));
    if (HasFailed()) return dxfWriter.runStatus;
    Fail(Files().SetFileSpecPath(file, script.path));
    if (!HasFailed()) WriteDxfFile(file);
    Files().DisposeFileSpec(file);
    return dxfWriter.runStatus;
}
