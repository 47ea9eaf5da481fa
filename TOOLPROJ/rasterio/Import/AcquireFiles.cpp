// The commands of the Acquire menu.
#include "TOOLPROJ/rasterio/Import/Paths.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/Placement.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <algorithm>

namespace {
const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

Status ChooseImportFiles(const ImportFormatRow& row, FileList* list, uint8_t& makesProxies) {
    const FormatTexts texts(row.filterTextId);
    const HWND owner = host->GetActiveHostWindow();
    const char* title = LoadResString(8010);
    int32_t chosenFilter = 0;
    return row.proxyFileKind
               ? Files().RunOpenFilesDialogWithOption(owner, list, texts.extension, texts.filter, 1,
                                                      &chosenFilter, title, &makesProxies)
               : Files().RunOpenFilesDialog(owner, list, texts.extension, texts.filter, 1, &chosenFilter,
                                            title);
}

FixedRect VisibleArea() {
    ShortRect view;
    FixedRect area;
    host->GetViewRect(&view);
    host->PixelToDocumentRect(&view, &area);
    return area;
}

// In the middle of what the view shows, each a little below and to the right of the one before, and selected.
void ArrangePlacedObjects(const std::vector<ObjectRef>& objects) {
    constexpr Fixed kStep = 15 * kFixedOne;
    const auto boundsOf = [](ObjectRef object) {
        FixedRect bounds;
        host->GetObjectPlacedBounds(object, &bounds);
        return bounds;
    };
    if (objects.empty()) return;
    const OnExit resume([token = host->SuspendUpdates(nullptr)] { host->ResumeUpdates(token, nullptr); });
    FixedRect all{};
    for (size_t i = 0; i < objects.size(); ++i) {
        const FixedRect bounds = boundsOf(objects[i]);
        const Fixed place =
            i == 0 ? 0 : Fixed(i + 1) * kStep; // the stack is measured a step longer than it is
        const auto end = [place](Fixed side) {
            return Fixed(std::min<int64_t>(int64_t(place) + side, INT32_MAX));
        };
        const FixedRect moved{place, place, end(bounds.bottom - bounds.top), end(bounds.right - bounds.left)};
        host->UnionFixedRect(&all, &moved, &all);
    }
    const FixedRect visible = VisibleArea();
    host->CenterRect(&all, &visible);
    for (size_t i = 0; i < objects.size(); ++i) {
        const FixedRect bounds = boundsOf(objects[i]);
        host->MoveObjectBy(objects[i], all.left + Fixed(i) * kStep - bounds.left,
                           all.top + Fixed(i) * kStep - bounds.top);
        if (!host->IsObjectSelectable(objects[i])) continue;
        hostGlobals->hostServices->selection->SelectObject(objects[i], nullptr, i > 0);
        hostGlobals->hostServices->documents->NotifyObjectArranged(objects[i]);
    }
}

// The usual alert doesn't say which of the files it was.
Status NameFailedFile(const FileSpec* file, Status status) {
    if (status == kNoError || status == kUserCanceled || status == kFailedAndShown) return status;
    host->ShowAlert((NameOf(file) + ": " + ImportFailureText(status)).c_str(), LoadResString(5010), "", "");
    return kFailedAndShown;
}

Status PlaceFiles(int32_t row, const FileList* list, bool makesProxies, std::vector<ObjectRef>& placed) {
    const int32_t count = Files().CountFileList(list);
    Status status = kNoError;
    for (int32_t i = 1; i <= count && status == kNoError; ++i) {
        ImportRequest request{
            .kind = ImportKind::Acquire, .formatIndex = row, .fileSpec = Files().GetNthFileListSpec(list, i)};
        status = PlaceFile(request, {makesProxies, i, count, ImportRow(row)->proxyFileKind}, placed);
        if (count > 1) status = NameFailedFile(request.fileSpec, status);
    }
    return status;
}

// What was placed before the user had enough stays.
template <class Place> Status AcquireObjects(const Place& place) {
    constexpr int32_t kUndoText = 6007, kRedoText = 6008;
    std::vector<ObjectRef> placed;
    UndoableChange change(LoadResString(kUndoText), LoadResString(kRedoText));
    Status status = change.Refusal();
    if (status == kNoError) status = place(placed);
    if (status == kUserCanceled) status = kNoError;
    for (const ObjectRef object : placed) host->RecordObjectCreation(object); // a failure takes them back
    if (status == kNoError) ArrangePlacedObjects(placed);
    return change.End(status);
}
} // namespace

Status AcquireFromFiles(int32_t row) {
    FileList* list;
    Status status = Files().NewFileList(&list);
    if (status != kNoError) return status;
    uint8_t makesProxies = 0;
    status = ChooseImportFiles(*ImportRow(row), list, makesProxies);
    if (status == kNoError)
        status = AcquireObjects(
            [=](std::vector<ObjectRef>& placed) { return PlaceFiles(row, list, makesProxies != 0, placed); });
    Files().DisposeFileList(list);
    return status == kUserCanceled ? Status(kNoError) : status;
}

Status RunTwainCommand(int32_t row) {
    return AcquireObjects([row](std::vector<ObjectRef>& placed) {
        ImportRequest request{.kind = ImportKind::Acquire, .formatIndex = row};
        ObjectRef object;
        Status status = RunImportHandler(request);
        if (status == kNoError) status = PlaceImageAsPaintObject(request, {}, object);
        if (status == kNoError) placed.push_back(object);
        return status;
    });
}
