#include "TOOLPROJ/epsgate/Reading/Placing.h"

#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/epsgate/Reading/Comments.h"
#include "TOOLPROJ/epsgate/Reading/Previews.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {
constexpr int16_t kDialogWithConversion = 129, kDialogWithoutConversion = 130;
constexpr int32_t kTypeFrame = 301, kFirstTypeItem = 304; // the others follow in the order of ObjectType
constexpr ObjectType kOfferedTypes[] = {kEpsfObject, kOrvaneObjects, kPlacedReference};

uint8_t ObjectTypeDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    ObjectType& choice = *static_cast<ObjectType*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        for (const ObjectType type : kOfferedTypes) host->AddRadioButtonItem(dialog, kFirstTypeItem + type);
        host->AddFrameItem(dialog, kTypeFrame);
        host->FocusDialogItem(dialog, kOKItem);
    } else if ((message != kMsgDialogItemHit && message != kMsgDialogItemChanged) || item == kCancelItem) {
        return 0;
    } else if (item == kOKItem) {
        const auto on = std::ranges::find_if(kOfferedTypes, [&](ObjectType type) {
            return host->GetDialogItemValue(dialog, kFirstTypeItem + type) != 0;
        });
        choice = on == std::end(kOfferedTypes) ? kEpsfObject : *on;
        return 0;
    } else if (item >= kFirstTypeItem && item <= kFirstTypeItem + kPlacedReference) {
        choice = ObjectType(item - kFirstTypeItem);
    }
    for (const ObjectType type : kOfferedTypes)
        host->SetDialogItemValue(dialog, kFirstTypeItem + type, choice == type);
    return 1;
}

// The PostScript goes from the file straight into the record.
Status FillRecord(ObjectRef object, const EpsfFile& file, const FileSpec* spec,
                  const EpsfComments& comments) {
    const EpsfFileLayout& layout = file.layout;
    const std::vector<uint8_t> preview = ReadEpsfPreview(file, comments.info);
    std::string names;
    std::vector<FontTableEntry> fontTable;
    for (const std::string& font : comments.fonts) {
        fontTable.push_back({uint32_t(names.size()), uint32_t(font.size() + 1)});
        names += font + '\0';
    }
    const bool isReference = layout.objectType == kPlacedReference;
    const int32_t embedded = isReference ? 0 : layout.postScriptLength;

    EpsfObjectRecord header{};
    header.type = isReference                     ? kReferenceRecord
                  : layout.objectType == kOpiFile ? kOpiRecord
                                                  : kEmbeddedRecord;
    header.complete = 1;
    header.info = comments.info;
    if (header.info.firstPlateOffset >= uint32_t(layout.postScriptLength)) header.info.firstPlateOffset = 0;
    header.postScript = isReference                    ? uint32_t(layout.postScriptOffset)
                        : header.info.firstPlateOffset ? header.info.firstPlateOffset
                                                       : uint32_t(embedded);
    header.fontCount = uint32_t(fontTable.size());
    header.colorCount = uint32_t(comments.colorEntries.size());
    uint64_t size = sizeof header;
    const auto reserve = [&](size_t bytes) { return uint32_t(std::exchange(size, size + bytes)); };
    header.extraOffset = reserve(names.size());
    header.postScriptOffset = reserve(size_t(embedded));
    header.colorsOffset = reserve(header.colorCount * sizeof(EpsfColorEntry));
    header.fontTableOffset = reserve(header.fontCount * sizeof(FontTableEntry));
    header.previewOffset = reserve(preview.size());
    if (const Status status = FileSystem().GetFileSpecPath(spec, header.path, sizeof header.path))
        return status;
    if (size > INT32_MAX || host->ResizeObjectData(object, int32_t(size)) < 0) return kOutOfMemory;

    const ObjectLock<uint8_t> record(object);
    const auto put = [&](uint32_t offset, const auto& items) {
        if (!items.empty()) std::memcpy(record + offset, items.data(), items.size() * sizeof items[0]);
    };
    std::memcpy(record, &header, sizeof header);
    put(header.extraOffset, names);
    put(header.colorsOffset, comments.colorEntries);
    put(header.fontTableOffset, fontTable);
    put(header.previewOffset, preview);
    return file.Read(layout.postScriptOffset, embedded, record + header.postScriptOffset);
}

ObjectRef CreateEpsfObject(const EpsfFile& file, const FileSpec* spec, const EpsfComments& comments,
                           Status& status) {
    OwnedObject object(host->NewObject());
    status = object ? host->SetObjectKind(kObjKindTool, object.Get()) : kOutOfMemory;
    if (status) return kNoObject;
    host->SetObjectInfo(object.Get(), int32_t(kToolCodeEpsgate), kInfoOwner);
    const OwnedAttribute white(
        host->NewFill(kFillColor, &hostGlobals->whiteColorSpec, sizeof(ColorSpec), "EPS White"));
    host->AssignObjectFill(object.Get(), white.Get());
    host->AssignObjectPen(object.Get(), white.Get());
    host->AssignObjectLineStyle(object.Get(), {});
    const FixedRect frame = FrameOf(comments.info.boundingBox);
    host->SetObjectFrame(object.Get(), &frame);
    status = FillRecord(object.Get(), file, spec, comments);
    if (status) return kNoObject;
    host->InvalidateObject(object.Get(), true);
    return object.Release();
}

void MakeRoomFor(ObjectRef object) {
    const DocumentSuite& documents = *hostGlobals->hostServices->documents;
    Fixed width, height;
    FixedRect bounds;
    documents.GetDocumentSize(&width, &height);
    host->GetObjectPlacedBounds(object, &bounds);
    documents.SetDocumentSize(std::max(width, bounds.right - bounds.left),
                              std::max(height, bounds.bottom - bounds.top));
}

int32_t PlaceEpsfFile(const EpsfFile& file, ImportFileParams& request) {
    const EpsfComments comments = ReadEpsfComments(file);
    if (!comments.hasBoundingBox) {
        request.status = kEpsfFailed;
        std::snprintf(request.message, sizeof request.message, "%s",
                      LoadResString(kTextNoBoundingBox).GetResString());
        return kFileFailed;
    }
    if (!comments.fonts.empty()) request.status = host->PrepareFontLookup();
    if (request.status) return kFileFailed;
    const ObjectRef object = CreateEpsfObject(file, request.file, comments, request.status);
    if (object == kNoObject) return kFileFailed;
    if (request.ImportMode() == kImportAsDocument ||
        request.ImportMode() == (kImportAsDocument | kImportIntoDocument))
        MakeRoomFor(object);
    if (!GetEpsfRecord(object).GetEpsfPreview()) host->ShowNotice(LoadResString(kTextNoPreview), "OK");
    return kFileDone;
}

int32_t ImportEpsfFile(ImportFileParams& request) {
    const int32_t importFormat = QueryImportFormat();
    if (importFormat) request.row = importFormat;
    EpsfFile file;
    host->BeginWaitCursor();
    const bool isRead = file.Open(request.file) == kNoError && file.ReadEpsfLayout() == kNoError;
    host->EndWaitCursor();
    if (!isRead) return kFileNotRecognised;

    const bool converts = importFormat && file.layout.objectType != kOpiFile;
    ObjectType choice = kEpsfObject;
    const DialogRecord dialog{moduleInstance, converts ? kDialogWithConversion : kDialogWithoutConversion,
                              ObjectTypeDialogProc, &choice, LoadResString(kTextOptionsTitle)};
    if (!host->RunModalDialog(&dialog)) return kFileCanceled;
    const Busy busy;
    file.layout.objectType = choice;
    if (choice != kOrvaneObjects) return PlaceEpsfFile(file, request);
    host->CallTool(host->FindToolIndex(kToolCodeImport), nullptr, kMsgImportFile, &request);
    return request.result;
}
} // namespace

Status ServeImport(ImportFileParams& request) {
    const AcquiredSuite<PaintObjectSuite> paintObjectSuite("KTR ZV Paint Object Suite");
    if (!paintObjectSuite) return paintObjectSuite.status;
    request.status = kNoError;
    request.result = ImportEpsfFile(request);
    return kNoError;
}
