#include "Platform/Host/Output/Export/Formats.h"
#include "Core/API/Files.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Documents/File/DocumentFile.h"
#include "Platform/Host/Document/Documents/RulerUndo.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/Pictures.h"
#include "Platform/Host/Document/Layers/Additions.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Host/Ground/Files/Patterns.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Host/Output/Export/ReadingForPicture.h"
#include "Platform/Host/Output/Export/Settings.h"
#include "Platform/Host/Output/Export/WebFormats.h"
#include "Platform/Host/Output/PostScript/Output.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <memory>
#include <optional>

namespace {

struct Formats {
    std::vector<FileFormatRecord> imports{DocumentFileFormat()}, exports{DocumentFileFormat()};
};

uint8_t Register(std::vector<FileFormatRecord>& formats, const FileFormatRecord* format) {
    formats.push_back(*format);
    return 1;
}
uint8_t RegisterImportFormat(const FileFormatRecord* format) {
    return Register(State<Formats>().imports, format);
}
uint8_t RegisterExportFormat(const FileFormatRecord* format) {
    if (format->flags & kFormatIsReadToo) RegisterImportFormat(format);
    return Register(State<Formats>().exports, format);
}

struct SpecDeleter {
    void operator()(FileSpec* spec) const { DisposeFileSpec(spec); }
};
using OwnedSpec = std::unique_ptr<FileSpec, SpecDeleter>;

OwnedSpec SpecOf(const std::string& path) {
    FileSpec* spec = nullptr;
    if (NewFileSpec(&spec) != kNoError) return nullptr;
    OwnedSpec owned(spec);
    if (SetFileSpecPath(spec, path.c_str()) != kNoError) owned.reset();
    return owned;
}

std::vector<FileFormatRecord> InOrderOfName(std::vector<FileFormatRecord> formats, const std::string& path) {
    std::stable_partition(formats.begin(), formats.end(),
                          [&](const FileFormatRecord& format) { return FitsName(format, path); });
    return formats;
}

// The document checker tells of fonts and modules that are missing, and the user may give up then. Modules
// that read a file call it themselves.
FileOutcome Checked(const FileOutcome& opened) {
    const int16_t checker = FindToolIndex(FourCC("chck"));
    if (!opened.Succeeded() || checker == -1) return opened;
    CheckDocumentParams fonts{};
    CallTool(checker, nullptr, kMsgCheckDocument, &fonts);
    if (fonts.wasCancelled) return {kFileCanceled, kUserCanceled, ""};
    CallTool(checker, nullptr, kMsgCheckTools, nullptr);
    return opened;
}

// A file that its module keeps whole, as one object, is the page, which may have been larger.
void FitPageToKeptFile(const Document& document, OwnerCode reader) {
    const Object* kept = nullptr;
    for (const auto& layer : document.layers)
        for (const Object& object : layer->objects) {
            if (kept || object.owner != reader) return;
            kept = &object;
        }
    if (!kept) return;
    const auto [top, left, bottom, right] = PlacedBounds(*kept);
    if (right <= left || bottom <= top) return;
    OffsetObject(kept->reference, -left, -top);
    SetDocumentSize(right - left, bottom - top);
}

FileOutcome Import(const std::string& path, int16_t mode, DocumentRef target, DocumentRef* made) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error))
        return {kFileFailed, kFileNotFound, "There is no such file."};
    const OwnedSpec spec = SpecOf(path);
    if (!spec) return {kFileFailed, kOutOfMemory, ""};
    FileOutcome unknown{kFileNotRecognised, kNoError, ""};
    const std::vector<FileFormatRecord> formats = InOrderOfName(ReadFormats(), path);
    for (const FileFormatRecord& format : formats) {
        // A module that has one row for several formats tells them apart itself, and is asked once.
        const auto hasSameRow = [&](const auto& each) {
            return each.owner == format.owner && each.row == format.row;
        };
        if (&*std::ranges::find_if(formats, hasSameRow) != &format) continue;
        const bool identifies = std::ranges::count_if(formats, hasSameRow) > 1;
        if (format.owner == kDocumentFileOwner) {
            const FileOutcome own =
                Checked(mode == kImportAsDocument ? OpenDocumentFile(path) : PlaceDocumentFile(path));
            if (own.result != kFileNotRecognised) return own;
            if (FitsName(format, path)) unknown = own;
            continue;
        }
        const auto params = std::make_unique<ImportFileParams>();
        params->file = spec.get();
        params->result = kFileNotRecognised;
        params->row = format.row;
        params->mode = mode << 16;
        params->document = target;
        const int16_t owner = FindToolIndex(format.owner);
        if (owner == -1) continue;
        CallTool(owner, nullptr, kMsgImportFile, params.get());
        *made = params->newDocument;
        if (params->result != kFileDone && *made && !(*made == target)) CloseDocument(*made);
        // A module that was only tried can't tell a damaged file from one of another kind.
        const bool fits = FitsName(format, path);
        if (params->result == kFileFailed && !fits && !identifies) continue;
        const FileOutcome outcome{params->result, params->status, params->message};
        if (outcome.Succeeded() && mode == kImportAsDocument) {
            NotePictures(*CurrentDocument());
            FitPageToKeptFile(*CurrentDocument(), format.owner);
            CurrentDocument()->currentLayer = nullptr; // nobody has chosen one
        }
        if (outcome.result != kFileNotRecognised) return outcome;
        if (fits && !outcome.message.empty()) unknown = outcome;
    }
    return unknown;
}

AnyBlock BlockOf(const std::vector<int32_t>& numbers) {
    AnyBlock block;
    const size_t size = numbers.size() * sizeof numbers[0];
    if (size && NewBlock(&block, int64_t(size)) == kNoError) std::memcpy(block, numbers.data(), size);
    return block;
}

FileOutcome Export(const FileFormatRecord& format, const std::string& path, const ExportScope& scope) {
    const OwnedSpec spec = SpecOf(path);
    if (!spec) return {kFileNotBegun, kOutOfMemory, ""};
    const auto params = std::make_unique<ExportFileParams>();
    params->file = spec.get();
    params->result = kFileNotBegun;
    params->row = format.row;
    params->scope = scope.code;
    if (scope.code == kExportLayers) params->layers = BlockOf(scope.layers);
    CallTool(FindToolIndex(format.owner), nullptr, kMsgExportFile, params.get());
    DisposeBlock(params->layers);
    // A module that has told the user of a failure itself answers that it is done.
    if (params->result == kFileDone && params->status != kNoError)
        params->result = params->status == kUserCanceled ? kFileCanceled : kFileFailed;
    return {params->result, params->status, params->message};
}

FileOutcome ExportByScript(const FileFormatRecord& format, const std::string& path,
                           const std::string& options) {
    const auto script = std::make_unique<ExportScript>();
    if (path.size() >= sizeof script->path || options.size() >= sizeof script->options)
        return {kFileNotBegun, kBadParameter, "The name or the options are too long."};
    strcpy(script->path, path.c_str());
    strcpy(script->options, options.c_str());
    script->row = int16_t(format.row);
    script->optionsLength = int32_t(options.size()) + 1;
    ExportToFileParams params{0, 2, 0, kFileFailed, script.get()};
    CallTool(FindToolIndex(format.owner), nullptr, kMsgExportToFile, &params);
    if (params.done) return {kFileDone, kNoError, ""};
    return {params.result ? params.result : kFileFailed, Status(params.result), ""};
}

} // namespace

const std::vector<FileFormatRecord>& ImportFormats() {
    return State<Formats>().imports;
}
bool DrawPreviewOf(const std::string& path, HDC context, const ShortRect& area) {
    const OwnedSpec spec = SpecOf(path);
    const auto draws = [&](const FileFormatRecord& format) {
        FilePreviewParams params{spec.get(), format.row, context, area, 0};
        if (format.flags & kFormatHasPreview && FitsName(format, path))
            CallTool(FindToolIndex(format.owner), nullptr, kMsgDrawFilePreview, &params);
        return params.drawn != 0;
    };
    return spec && std::ranges::any_of(ReadFormats(), draws);
}

std::vector<FileFormatRecord> ReadFormats() {
    constexpr int32_t kTiff = 2, kReading = 1;
    std::vector<FileFormatRecord> formats = ImportFormats();
    for (const int16_t module : LoadedModules()) {
        if (std::ranges::any_of(formats, [](const auto& each) { return FitsName(each, "name.tif"); })) break;
        FileFormatQuery query{kTiff, kReading, 0};
        CallTool(module, nullptr, kMsgQueryFileFormat, &query);
        if (query.row == 0) continue;
        FileFormatRecord& format = formats.emplace_back();
        format.owner = ModuleCode(module);
        format.row = query.row;
        strcpy(format.filePattern, "*.TIF;*.TIFF");
        strcpy(format.displayName, "TIFF (*.TIF;*.TIFF)");
        strcpy(format.extension, "tif");
    }
    return formats;
}
const std::vector<FileFormatRecord>& ExportFormats() {
    return State<Formats>().exports;
}

void DropFormatsOf(OwnerCode owner) {
    const auto isOwned = [owner](const FileFormatRecord& format) { return format.owner == owner; };
    std::erase_if(State<Formats>().imports, isOwned);
    std::erase_if(State<Formats>().exports, isOwned);
}

// File dialogs show EPSF files that are called *.txt, but who names a file so means text.
bool FitsName(const FileFormatRecord& format, const std::string& path) {
    return !FitsPatterns("*.txt", path) &&
           FitsPatterns({format.filePattern, strnlen(format.filePattern, sizeof format.filePattern)}, path);
}

namespace {
// The page and layer that one works on.
struct WorkPlace {
    PageRef page;
    const Layer* layer;
};

// Modules leave a document each in its own way after they have read a file into it: on the page and layer
// that they used last, with objects that weren't measured, and with steps of their own to undo. A file that
// was placed leaves the place as it was.
void TidyUpAfterImport(const WorkPlace* before) {
    Document& document = *CurrentDocument();
    if (before) {
        SetCurrentPage(before->page);
        const auto layer = std::ranges::find(document.layers, before->layer, &std::unique_ptr<Layer>::get);
        if (layer != document.layers.end()) SetCurrentLayer(document, **layer);
    }
    ChooseUsableLayer(document);
    UpdateDocumentAfterImport();
    if (!before) ForgetUndo();
}
} // namespace

FileOutcome OpenFile(const std::string& path) {
    const DocumentRef document = NewDocumentOfKind(kDocumentIllustration);
    if (!document) return {kFileFailed, kOutOfMemory, ""};
    DocumentRef made;
    const FileOutcome outcome = Import(path, kImportAsDocument, document, &made);
    // Some modules make a document of their own.
    if (!outcome.Succeeded() || (made && !(made == document))) CloseDocument(document);
    if (outcome.Succeeded()) {
        TidyUpAfterImport(nullptr);
        NameDocument(*CurrentDocument(), path);
        KeepFolderOf(CurrentDocument()->reference, path);
    }
    return outcome;
}

// One change, whatever the module records itself.
FileOutcome PlaceFile(const std::string& path) {
    Document* const document = CurrentDocument();
    if (!document) return {kFileFailed, kBadParameter, ""};
    const Status refusal = BeginUndoableChange();
    if (refusal != kNoError) return {kFileFailed, refusal, ""};
    SetUndoTexts("Undo Place", "Redo Place");
    Additions additions(*document);
    const RulerChange rulers;
    const WorkPlace before{document->currentPage->reference, document->currentLayer};
    BeginQuietChange();
    DocumentRef made;
    const FileOutcome outcome = Import(path, kImportIntoDocument, document->reference, &made);
    if (outcome.Succeeded()) TidyUpAfterImport(&before);
    EndQuietChange();
    rulers.Record();
    std::vector<ObjectRef> placed = additions.Record();
    std::erase_if(placed, [](ObjectRef object) { return !IsLayerVisibleOnPage({}, GetObjectLayer(object)); });
    SelectObjects(placed);
    EndUndoableChange(outcome.Succeeded() ? kNoError : kUserCanceled);
    return outcome;
}

FileOutcome SaveFile(const std::string& path, const ExportScope& scope, const std::string& options) {
    std::string problem;
    const FileFormatRecord* const format = ChooseExportFormat(path, problem);
    if (!format) return {kFileNotRecognised, kNoError, problem};
    if (format->owner == kDocumentFileOwner) {
        const FileOutcome outcome = SaveDocumentFile(path);
        if (!outcome.Succeeded()) return outcome;
        NameDocument(*CurrentDocument(), path);
        KeepFolderOf(CurrentDocument()->reference, path);
        return outcome;
    }
    ForgetLinkedImages();
    const PassingPages pages;
    std::optional<FrontPictureSize> size;
    if (CurrentDocument() && !HoldsAllPages(path)) size.emplace(*CurrentDocument());
    const ExportedPart part(scope);
    const RenderingFor rendering(*format, options);
    const FormatByName byName(path);
    return options.empty() ? Export(*format, path, scope) : ExportByScript(*format, path, options);
}

void BuildExport(HostProcs& procs) {
    procs.RegisterImportFormat = RegisterImportFormat;
    procs.RegisterExportFormat = RegisterExportFormat;
    DropAtUnload([](int16_t toolIndex) { DropFormatsOf(ModuleCode(toolIndex)); });
    BuildExportSettings(procs);
    BuildEpsfExport(procs);
    BuildReadingSuite();
    BuildPostScriptOutput(procs);
}
