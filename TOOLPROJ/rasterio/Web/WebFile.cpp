#include "TOOLPROJ/rasterio/Web/WebFile.h"

#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/kits/owners/Files.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/Writers.h"
#include "TOOLPROJ/rasterio/Preview/Dialog.h"
#include "TOOLPROJ/rasterio/Web/EncoderCopy.h"
#include "TOOLPROJ/rasterio/Web/Engine.h"

#include <algorithm>
#include <cctype>
#include <strings.h>

namespace {
constexpr int32_t kUntitledText = 8009, kExportTitle = 8011, kReplaceTitle = 5005;

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

// The row that reads the format has its name and extension.
FormatTexts TextsOf(int32_t kind) {
    return FormatTexts(
        ImportRow(FindImportRowByFormat(kind == kJpegImage ? kImagingJpeg : kImagingGif))->filterTextId);
}

struct FileName {
    explicit FileName(const FileSpec* file) {
        char path[4096];
        status = Files().GetFileSpecPath(file, path, sizeof path);
        if (!status) status = Files().SplitFileSpecPath(file, nullptr, name, extension);
        if (status) return;
        pathWithoutExtension = path;
        if (*extension) pathWithoutExtension.erase(pathWithoutExtension.rfind('.'));
    }

    // 0 for the extensions of other formats.
    int32_t Kind() const {
        for (const char* jpeg : {".jpg", ".jpe", ".jpeg"})
            if (strcasecmp(extension, jpeg) == 0) return kJpegImage;
        return strcasecmp(extension, ".gif") == 0 ? kGifImage : 0;
    }

    std::string pathWithoutExtension; // its letters may be stored otherwise than those of the name
    char name[260] = {}, extension[260] = {};
    Status status;
};

// Each letter takes the case of the one that it replaces. Both begin with their dot.
std::string ReplaceExtension(const FileName& old, std::string extension) {
    for (size_t i = 0; i < extension.size() && old.extension[i]; ++i)
        if (std::isupper(uint8_t(old.extension[i]))) extension[i] = char(std::toupper(extension[i]));
    return old.pathWithoutExtension + extension;
}

Status AskExportFileName(int32_t kind, const char* name, int32_t title, OwnedFileSpec& chosen) {
    return ChooseExportFile(TextsOf(kind), name, title, chosen, nullptr);
}

// The user is asked before a file is replaced that he didn't name. What he answers gets its extension, too.
Status GiveExtension(FileSpec* file, int32_t kind, OwnedFileSpec& chosen) {
    const FileName old(file);
    if (old.status != kNoError || old.Kind() == kind) return old.status;
    const std::string path = ReplaceExtension(old, std::string(".") + TextsOf(kind).extension);
    if (const Status status = Files().SetFileSpecPath(file, path.c_str())) return status;
    if (!Files().FileSpecExists(file, nullptr)) return kNoError;
    const Status status = AskExportFileName(kind, old.name, kReplaceTitle, chosen);
    return status == kNoError ? GiveExtension(chosen.get(), kind, chosen) : status;
}

Status WriteToBlock(const EncodedImage& encoded, AnyBlock* block) {
    StreamRef stream;
    if (const Status status = host->NewBlockStream(&stream, block)) return status;
    const Status status = host->CloseOutputFile(stream, encoded.WriteToStream(stream));
    host->DisposeFileReference(stream);
    return status;
}
} // namespace

Status WriteWebFile(const FileSpec* target, int32_t kind, const EncodedImage& encoded) {
    FileDraft draft;
    int32_t count = int32_t(encoded.GetEncodedSize());
    Status status = draft.Open(target);
    if (status == kNoError) status = Files().WriteHostFile(draft.File(), &count, encoded.bytes.data());
    if (status == kNoError) status = draft.PutInPlace();
    if (status == kNoError)
        Files().SetFileTypeCreator(target, FourCC("KTV7"),
                                   kind == kJpegImage ? FourCC("JPEG") : FourCC("GIFf"));
    return status;
}

Status WriteImageAsWebFormat(ImageRef image, std::unique_ptr<CNamedValue>& settings, FileSpec* file,
                             AnyBlock* block, int32_t flags, uint32_t* size) {
    if (!image) return kNoError;
    ExportPreviewRequest request{.source = image, .settings = settings, .output = nullptr};
    if (flags & kImageWithPreview && !RunExportPreviewDialog(request)) return kUserCanceled;
    std::unique_ptr<EncodedImage> encoded = std::move(request.output);
    if (!encoded) {
        const int32_t progress = flags & (kImageWithPreview | kImageWithProgress) ? kExportShowProgress : 0;
        EncodedImage* made = nullptr;
        if (const Status status = RenderObjectsToImage(image, nullptr, nullptr, nullptr, settings.get(),
                                                       &made, nullptr, kExportEncode | progress))
            return status;
        encoded.reset(made);
    }
    if (!encoded) return kErrUnsupportedBitDepth;
    if (size) *size = encoded->GetEncodedSize();
    if (!(flags & kImageToFile)) return flags & kImageToBlock ? WriteToBlock(*encoded, block) : kNoError;

    if (!file && !(flags & kImageWithPreview)) return kBadParameter;
    const int32_t kind = settings->GetValueKind();
    OwnedFileSpec chosen;
    if (!file)
        if (const Status status = AskExportFileName(kind, LoadResString(kUntitledText), kExportTitle, chosen))
            return status;
    if (const Status status = GiveExtension(file ? file : chosen.get(), kind, chosen)) return status;
    return WriteWebFile(chosen ? chosen.get() : file, kind, *encoded);
}

Status WriteWebImage(ExportRequest& request) try {
    const bool isJpegRow = request.libraryFormat == kRouteJpeg;
    OwnedImage copy;
    if (const Status status = CopyForEncoder(request, copy)) return status;
    const ImageRef image = copy ? copy.Get() : request.image;
    CGifSettingsValue gif;
    TakeTransparencyOf(*image, gif.fields);
    std::unique_ptr<CNamedValue> settings = std::make_unique<CGifSettingsValue>(gif);
    if (isJpegRow || (request.fileSpec && FileName(request.fileSpec).Kind() == kJpegImage))
        settings = std::make_unique<CJpegSettingsValue>();
    const bool asks = !isJpegRow && (request.kind == ExportKind::Host || request.kind == ExportKind::Menu);
    const int32_t flags = kImageToFile | (asks ? kImageWithPreview : 0) |
                          (request.kind == ExportKind::Script ? 0 : kImageWithProgress);
    return WriteImageAsWebFormat(image, settings, request.fileSpec, nullptr, flags, nullptr);
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}
