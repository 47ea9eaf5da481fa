#include "TOOLPROJ/psdx/Writing/Export.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/psdx/Writing/Writer.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {
constexpr int16_t kWrittenModes = 0x21F; // bitmap, grey, indexed, RGB, CMYK, Lab

struct ExportOptionRecord {
    double resolution;
    int32_t size;
    int16_t values[4];
};
using OwnedExportSetting = Owned<ExportSettingRef, &HostProcs::DisposeExportSetting>;

// Keeps the digits, every second comma and the last character.
std::string NormaliseOptionText(std::string_view text) {
    std::string kept;
    int32_t commas = 0;
    for (size_t i = 0; i < text.size(); ++i)
        if (i + 1 == text.size() || (text[i] >= '0' && text[i] <= '9') ||
            (text[i] == ',' && ++commas % 2 == 0))
            kept += text[i];
    return kept;
}

OwnedExportSetting ParseExportOptions(std::string_view text) {
    OwnedExportSetting setting;
    int n[6];
    if (std::sscanf(NormaliseOptionText(text).c_str(), "%d,%d,%d,%d,%d,%d", n, n + 1, n + 2, n + 3, n + 4,
                    n + 5) < 6)
        return setting;
    const ExportOptionRecord record{double(n[1]), n[2], {int16_t(n[0]), int16_t(n[4]), int16_t(n[5]), 0}};
    host->NewExportSetting(3, FourCC("CORP"), &record, sizeof record, setting.Receive());
    return setting;
}

RenderRequest RequestFor(int16_t scope, Block<int32_t> layers) {
    return {scope, layers, 1, kWrittenModes, kRgbMode};
}

OwnedImage Render(const RenderRequest& request, int32_t smooth) {
    const RenderOptions options{smooth, smooth, smooth, smooth};
    ImageRef image;
    int32_t resolution;
    Check(host->RenderToImageDoc(&request, &image, smooth, &options, &resolution));
    return OwnedImage(static_cast<ImageDoc*>(image));
}

// Of the current page; the object is one of them.
int32_t CountExportObjects(ObjectRef& exportObject) {
    int32_t count = 0;
    for (int32_t i = 1; i <= Pages().CountPageLayers({}); ++i) {
        const LayerRef layer = Pages().GetNthPageLayer({}, i);
        const int32_t here = Pages().CountLayerObjects(layer);
        if (here > 0) exportObject = Pages().GetNthLayerObject(layer, 1);
        count += here;
    }
    return count;
}

// The image is null when the object is no picture.
WriteWorkRecord PictureOf(ObjectRef object) {
    const NeededSuite<PaintObjectSuite> objects(kPaintObjectSuiteName);
    const NeededSuite<ObjectTransparencySuite> transparency(kTransparencySuiteName);
    return {objects->GetPaintObjectImage(object), transparency->GetObjectTransparencyMask(object)};
}

int16_t RenderScopeOf(int32_t scope) {
    return scope == kExportPage        ? kRenderPage
           : scope == kExportSelection ? kRenderSelection
           : scope == kExportLayers    ? kRenderLayers
                                       : int16_t(0);
}
} // namespace

bool CanExportDocument() {
    if (!host->HasActiveDocument()) return false;
    for (int32_t i = 1; i <= Pages().CountDocumentLayers(); ++i)
        if (Pages().CountLayerObjects(Pages().GetNthDocumentLayer(i)) > 0) return true;
    return false;
}

int32_t ExportDocumentFile(ExportFileParams& request) {
    int32_t resultOfFailure = kFileNotFinished;
    const PsdFailure failure = Attempt([&] {
        WriteWorkRecord work{};
        const RenderRequest wanted = RequestFor(RenderScopeOf(request.scope), request.layers);
        if (ObjectRef exportObject;
            CountExportObjects(exportObject) == 1 &&
            NeededSuite<PaintObjectSuite>(kPaintObjectSuiteName)->ShowsOwnPixels(exportObject, &wanted))
            work = PictureOf(exportObject);
        OwnedImage rendered;
        if (!work.image || !(kWrittenModes >> work.image->mode & 1)) {
            rendered = Render(wanted, 1);
            work = {RefOf(rendered)};
        }
        resultOfFailure = kFileFailed;
        Check(WritePhotoshopImage(work, {request.file, request.keepContents}));
    });
    request.status = failure.status;
    const bool wasEmpty = failure.status == kBadParameter && resultOfFailure == kFileNotFinished;
    if (wasEmpty)
        std::snprintf(request.message, sizeof request.message, "%s",
                      LoadResString(kTextNothingToExport).GetResString());
    return failure.status == kNoError        ? kFileDone
           : failure.status == kUserCanceled ? kFileCanceled
                                             : resultOfFailure;
}

Status ExportToFile(const ExportScript& script) {
    const PsdFailure failure = Attempt([&] {
        FileSpecOwner file;
        Check(MakeFileSpec(script.path, file));
        const size_t room = std::min(size_t(script.optionsLength), sizeof script.options);
        const OwnedExportSetting setting =
            ParseExportOptions({script.options, strnlen(script.options, room)});
        const OwnedImage image = Render(RequestFor(kRenderPage, nullptr), 0);
        Check(WritePhotoshopImage({RefOf(image)}, {file.get(), 0}));
    });
    return failure.status;
}

// A turned or faded picture is written as it is drawn; one that is merely clipped keeps its pixels, with the
// path beside them.
void ExportSelectedImage() {
    Attempt([] {
        const ObjectRef exportObject = host->GetMember(kSelection, 0);
        WriteWorkRecord work = PictureOf(exportObject);
        if (!work.image) return;
        RenderRequest wanted = RequestFor(kRenderSelection, nullptr);
        wanted.renderFlag |= kRenderWithClipPath;
        OwnedImage rendered;
        if (NeededSuite<PaintObjectSuite>(kPaintObjectSuiteName)->ShowsOwnPixels(exportObject, &wanted)) {
            work.pathObject = host->GetClipPathObject(exportObject);
            host->GetObjectLocalBounds(exportObject, &work.rectangle); // so does its clip path
        } else {
            wanted.renderFlag &= ~kRenderWithClipPath;
            rendered = Render(wanted, 1);
            work = {RefOf(rendered)};
        }
        WritePhotoshopImage(work, {});
    });
}

Status WriteImageForModule(const FileSpec* file, ImageRef image, int32_t value) {
    return WritePhotoshopImage({image}, {file, value});
}
