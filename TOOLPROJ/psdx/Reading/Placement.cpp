#include "TOOLPROJ/psdx/Reading/Placement.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <cstdio>
#include <utility>

FixedRect PsdRectToPoints(const PixelRect& pixels, const PsdReadState& state) {
    const auto points = [](int32_t count, Fixed resolution) {
        return Fixed(std::min<double>(count / (resolution / 65536.0) * 72 * 65536, INT32_MAX));
    };
    return {points(pixels.top, state.vResolution), points(pixels.left, state.hResolution),
            points(pixels.bottom, state.vResolution), points(pixels.right, state.hResolution)};
}

namespace {
constexpr Fixed kCascadeStep = 15 * kFixedOne;

LayerRef NewLayerForRecord(const PsdLayerRecord& record) {
    const LayerRef layer = Pages().NewPageLayer({}, Pages().CountPageLayers({}) + 1);
    if (!layer) Check(kOutOfMemory);
    Pages().SetLayerName(layer, record.name.c_str());
    Pages().SetLayerVisibleOnPage({}, layer, record.visible);
    Pages().SetCurrentLayer(layer);
    return layer;
}

// It lies on the current layer, and has taken the record's images.
OwnedObject MakePaintObject(PsdLayerRecord& record, const PsdReadState& state) {
    const NeededSuite<PaintObjectSuite> objects(kPaintObjectSuiteName);
    const NeededSuite<ObjectTransparencySuite> transparency(kTransparencySuiteName);
    const FixedRect bounds = PsdRectToPoints(record.rectangle, state);
    OwnedObject object;
    Check(objects->NewPaintObjectWithImage(&bounds, RefOf(record.image), object.Receive()));
    std::ignore = record.image.release();
    Check(transparency->SetObjectOpacity(object.Get(), record.opacity));
    Check(transparency->SetObjectBlendMode(object.Get(), record.blendMode));
    if (record.maskImage)
        Check(transparency->SetObjectTransparencyMask(object.Get(), RefOf(record.maskImage)));
    std::ignore = record.maskImage.release();
    return object;
}

// The current layer is then the one on which something lies over all of them and can be seen.
std::vector<OwnedObject> MakePaintObjects(PsdContents& contents) {
    LayerRef uppermost = Pages().GetCurrentLayer();
    std::vector<OwnedObject> objects;
    for (PsdLayerRecord& record : contents.records) {
        if (record.skip) continue;
        if (contents.options.layerChoice == kSeparateLayers) {
            const LayerRef layer = NewLayerForRecord(record);
            if (record.visible) uppermost = layer;
        }
        objects.push_back(MakePaintObject(record, contents.state));
    }
    Pages().SetCurrentLayer(uppermost);
    return objects;
}

void MakePathObjects(PsdContents& contents, ObjectRef group) {
    if (contents.options.pathChoice == kAllPaths)
        for (PsdPath& path : contents.paths.paths) MakeStrokedPsdPathObject(path);
    PsdPath* const clip = contents.paths.FindClippingPath();
    if (contents.options.pathChoice == kClippingPathOnly && clip && MakePsdPathObject(*clip, false) &&
        group != kNoObject)
        host->SetClipPathObject(group, clip->hostObject);
}

// Answers the objects that lie directly on a layer. After a failure there are none.
std::vector<ObjectRef> PlaceRecords(PsdContents& contents) {
    const OnExit back([saved = Pages().GetCurrentLayer()] { Pages().SetCurrentLayer(saved); });
    std::vector<OwnedObject> pictures = MakePaintObjects(contents);
    const bool layersMode = contents.options.layerChoice == kSeparateLayers;
    const bool ignorePaths = contents.options.pathChoice == kIgnorePaths;
    if (layersMode || (pictures.size() <= 1 && ignorePaths)) {
        std::vector<ObjectRef> placed;
        placed.reserve(pictures.size());
        for (OwnedObject& picture : pictures) placed.push_back(picture.Release());
        MakePathObjects(contents, kNoObject);
        for (const PsdPath& path : contents.paths.paths)
            if (path.hostObject != kNoObject && PlacePsdPathObject(path)) placed.push_back(path.hostObject);
        return placed;
    }
    OwnedObject group(host->NewGroupObject());
    if (!group) Check(kOutOfMemory);
    for (OwnedObject& picture : pictures) {
        Check(hostGlobals->hostServices->groups->InsertGroupMember(group.Get(), picture.Get(), -1));
        std::ignore = picture.Release();
    }
    MakePathObjects(contents, group.Get());
    for (const PsdPath& path : contents.paths.paths) AppendPsdPathToGroup(path, group.Get());
    host->UpdateGroupBounds(group.Get());
    if (host->InsertObject(group.Get()) == -1) Check(kPsdFailed);
    return {group.Release()};
}

FixedRect CenterFixedRect(FixedRect rect, const FixedRect& frame) {
    const auto shift = [](int64_t from, int64_t to, int64_t frameFrom, int64_t frameTo) {
        return Fixed(frameFrom + ((frameTo - frameFrom - (to - from)) >> 1) - from);
    };
    host->OffsetFixedRect(&rect, shift(rect.left, rect.right, frame.left, frame.right),
                          shift(rect.top, rect.bottom, frame.top, frame.bottom));
    return rect;
}

void CascadeAcquiredObjects(const std::vector<ObjectRef>& objects) {
    if (objects.empty()) return;
    const OnExit resume([token = host->SuspendUpdates(nullptr)] { host->ResumeUpdates(token, nullptr); });
    FixedRect all{}, bounds, view;
    Fixed offset = 0;
    for (const ObjectRef object : objects) {
        host->GetObjectPlacedBounds(object, &bounds);
        host->OffsetFixedRect(&bounds, offset - bounds.left, offset - bounds.top);
        host->UnionFixedRect(&all, &bounds, &all);
        offset += kCascadeStep;
    }
    ShortRect pixels;
    host->GetViewRect(&pixels);
    host->PixelToDocumentRect(&pixels, &view);
    all = CenterFixedRect(all, view);
    offset = 0;
    for (const ObjectRef object : objects) {
        host->GetObjectPlacedBounds(object, &bounds);
        host->OffsetObject(object, all.left + offset - bounds.left, all.top + offset - bounds.top);
        hostGlobals->hostServices->selection->SelectObject(object, nullptr, offset > 0);
        host->RecalculateObject(object, true);
        offset += kCascadeStep;
    }
}

std::vector<PsdContents> ReadChosenFiles() {
    FileList* made = nullptr;
    Check(FileSystem().NewFileList(&made));
    const FileListOwner list(made);
    int32_t chosenFilter = 1;
    Check(FileSystem().RunOpenFilesDialog(host->GetActiveHostWindow(), made, "PSD",
                                          LoadTextParts(kTextFilesFilter).c_str(), 1, &chosenFilter,
                                          LoadResString(kTextFilesTitle)));
    std::vector<PsdContents> files;
    for (int32_t i = 1; i <= FileSystem().CountFileList(made); ++i)
        files.push_back(ReadPhotoshopLayers(FileSystem().GetNthFileListSpec(made, i)));
    return files;
}
} // namespace

int32_t ImportPsdFile(ImportFileParams& request) {
    int32_t resultOfFailure = kFileNotRecognised;
    const PsdFailure failure = Attempt([&] {
        PsdContents contents = ReadPhotoshopLayers(request.file);
        resultOfFailure = kFileFailed;
        PlaceRecords(contents);
        if (request.ImportMode() != kImportAsDocument) return;
        const FixedRect page =
            PsdRectToPoints({0, 0, contents.state.rows, contents.state.columns}, contents.state);
        hostGlobals->hostServices->documents->SetDocumentSize(page.right, page.bottom);
    });
    request.status = failure.status;
    if (failure.reason)
        std::snprintf(request.message, sizeof request.message, "%s",
                      LoadResString(failure.reason).GetResString());
    return failure.status == kNoError        ? kFileDone
           : failure.status == kUserCanceled ? kFileCanceled
                                             : resultOfFailure;
}

Status AcquirePsdFiles() {
    UndoableChange change(LoadResString(kTextUndoAcquire), LoadResString(kTextRedoAcquire));
    if (change.Refusal()) return change.Refusal();
    const PsdFailure failure = Attempt([&] {
        std::vector<ObjectRef> cascaded;
        for (PsdContents& contents : ReadChosenFiles())
            for (const ObjectRef object : PlaceRecords(contents)) {
                host->RecordObjectCreation(object);
                if (contents.options.layerChoice != kSeparateLayers) cascaded.push_back(object);
            }
        CascadeAcquiredObjects(cascaded);
    });
    if (failure.reason)
        host->ShowAlert(LoadResString(failure.reason), LoadResString(kTextOK), "", "");
    else
        host->ReportError(failure.status, "read the file", nullptr);
    return change.End(failure.status);
}
