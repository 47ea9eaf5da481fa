#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/epsgate/Objects/Commands.h"
#include "TOOLPROJ/epsgate/Objects/Drawing.h"
#include "TOOLPROJ/epsgate/Reading/Placing.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstdio>

namespace {
bool importRoute = false;

template <class Record> Record& Params() {
    return *static_cast<Record*>(currentCall->params);
}

template <size_t size> void CopyText(Text text, char (&to)[size]) {
    std::snprintf(to, size, "%s", LoadResString(text).GetResString());
}

void Install() {
    ListenToObjectMenu();
    FileFormatRecord format{kToolCodeEpsgate, 2, "", 0, "", "", "", 1, 0x1014, 1, ""};
    CopyText(kTextPattern, format.filePattern);
    CopyText(kTextFormatName, format.displayName);
    CopyText(kTextExtension, format.extension);
    if (!host->RegisterExportFormat(&format)) return;
    format.flags = 0x1104;
    host->RegisterImportFormat(&format);
    importRoute = true;
}

Status ExportThroughHost(EpsfExportRecord record) {
    constexpr int32_t kEpsfWriter = 7;
    host->ExportDocumentAs(0, kEpsfWriter, 0, &record);
    return record.status;
}

void ExportByScript(ExportToFileParams& request) {
    if (request.kind != 2) return;
    FileSpecOwner file;
    request.result = MakeFileSpec(request.script->path, file);
    if (request.result == kNoError)
        request.result = ExportThroughHost({file.get(), kExportPage, nullptr, 1, 0, 0});
    if (request.result == kNoError) request.done = 1;
}

void Export(ExportFileParams& request) {
    request.status = ExportThroughHost({request.file, int16_t(request.scope), request.layers, request.option,
                                        uint8_t(request.keepContents), 0});
    request.result = request.status == kNoError        ? kFileDone
                     : request.status == kUserCanceled ? kFileCanceled
                                                       : kFileFailed;
}

void WriteObjectData(ObjectDataParams& request) {
    const ObjectLock<> data(request.object);
    if (!data ||
        host->WriteStreamBytes(request.stream, data, uint32_t(DataSizeOf(request.object))) != kNoError)
        request.status = kOutOfMemory;
}

bool ReadObjectData(const ObjectDataParams& request) {
    if (host->ResizeObjectData(request.object, request.size) < 0) return false;
    const ObjectLock<> data(request.object);
    return data && host->ReadStreamBytes(request.stream, data, uint32_t(request.size)) == kNoError;
}

void GetBounds(ObjectBoundsParams& request) {
    host->GetObjectLocalBounds(request.object, &request.bounds);
    if (Matrix matrix; host->GetObjectMatrix(request.object, &matrix))
        host->TransformFixedRect(&request.bounds, &matrix);
}

// Half of each line of a crossed box lies outside of the object.
void GetDrawnBounds(ObjectBoundsParams& request) {
    GetBounds(request);
    const ObjectLock<> lock(request.object);
    if (!lock || GetEpsfRecord(request.object).GetEpsfPreview()) return;
    auto& [top, left, bottom, right] = request.bounds;
    request.bounds = {top - kFixedOne, left - kFixedOne, bottom + kFixedOne, right + kFixedOne};
}

// False when the asker has stopped the walk.
bool ListResources(const ListResourcesParams& request) {
    const ObjectLock<> lock(request.object);
    if (!lock) return false;
    const EpsfRecord record = GetEpsfRecord(request.object);
    for (const EpsfColorEntry& entry : record.Colors())
        if (request.colorProcedure && request.colorProcedure(request.data, &entry.color, entry.name))
            return false;
    for (const KnownFont& font : record.KnownFonts())
        if (request.fontProcedure && request.fontProcedure(request.data, font.number)) return false;
    return true;
}
} // namespace

int32_t DispatchToolCall() {
    switch (currentCall->message) {
    case kMsgInstall:
        Install();
        return 0;
    case kMsgAddSuites:
        importRoute = false;
        return 0;
    case kMsgImportFile:
        return importRoute ? ServeImport(Params<ImportFileParams>()) : 0;
    case kMsgExportToFile:
        ExportByScript(Params<ExportToFileParams>());
        return 0;
    case kMsgExportFile:
        Export(Params<ExportFileParams>());
        return 0;
    case kMsgAddObjectMenuItems:
        BuildObjectMenu(Params<ObjectMenu>());
        return 0;
    case kMsgDrawObjectFrame:
        DrawFramePass(Params<DrawObjectParams>());
        return 0;
    case kMsgDrawObjectFill:
        DrawFillPass(Params<DrawObjectParams>());
        return 0;
    case kMsgDrawObjectData:
        DrawFromStream(Params<ObjectDataParams>());
        return 0;
    case kMsgWriteObjectData:
        WriteObjectData(Params<ObjectDataParams>());
        return 1;
    case kMsgReadObjectData:
        return ReadObjectData(Params<ObjectDataParams>());
    case kMsgGetObjectBounds:
        GetDrawnBounds(Params<ObjectBoundsParams>());
        return 1;
    case kMsgGetObjectPlacedBounds:
        GetBounds(Params<ObjectBoundsParams>());
        return 1;
    case kMsgConvertObject: // it shows no more than a preview
        Params<ConvertObjectParams>().wasAnswered = true;
        return 0;
    case kMsgGetObjectTypeName:
        CopyText(kTextTypeName, Params<ObjectTypeNameParams>().name);
        Params<ObjectTypeNameParams>().wasAnswered = true;
        return 0;
    case kMsgSwapObjectBytes:
        if (const ObjectRef object = Params<ObjectRef>(); object != kNoObject)
            SwapEpsfRecord(host->GetObjectData(object), DataSizeOf(object));
        return 0;
    case kMsgSwapObjectData:
        SwapEpsfRecord(Params<SwapDataParams>().data, Params<SwapDataParams>().size);
        return 1;
    case kMsgListObjectResources:
        return ListResources(Params<ListResourcesParams>());
    }
    return 0;
}
