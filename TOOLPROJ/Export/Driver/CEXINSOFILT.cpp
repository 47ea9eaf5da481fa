// One export: the filter's libraries, the frame of the file, its layers and clips.
#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"

#include "TOOLPROJ/Export/Driver/Formats.h"
#include "TOOLPROJ/Export/Frame/ZVGATE.h"
#include "TOOLPROJ/Export/Stream/Stream.h"
#include "TOOLPROJ/kits/owners/Files.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstdio>

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int32_t kTextDescription = 503, kTextFilterFolder = 506, kTextNoDiskSpace = 508,
                  kTextNoMemory = 509, kTextOK = 510, kTextFilterMissing = 511, kTextLacksPictures = 513,
                  kTextLacksFills = 514, kTextNothingLeft = 515;
constexpr double kMillimetresInPoint = 0.35277777777777775;
constexpr int16_t kGuideLayerNumber = -2;
constexpr int32_t kBlack[] = {0, 0, 0}, kWhite[] = {255, 255, 255};

std::string PathOf(const FileSpec* file) {
    char path[4096];
    return Files().GetFileSpecPath(file, path, sizeof path) == kNoError ? path : "";
}

void TellFailure(const char* sentence) {
    host->ShowAlert(sentence, LoadResString(kTextOK), "", "");
}

void TellMissing(const char* library) {
    char sentence[320];
    std::snprintf(sentence, sizeof sentence, LoadResString(kTextFilterMissing).GetResString(), library);
    TellFailure(sentence);
}

// What was in the document and isn't in the file.
void TellLosses(const DrawingStream& stream) {
    const std::pair<bool, int32_t> losses[] = {{stream.lacksPictures, kTextLacksPictures},
                                               {stream.lacksFills, kTextLacksFills}};
    std::string text;
    for (const auto& [isLost, sentence] : losses)
        if (isLost) text += (text.empty() ? "" : " ") + std::string(LoadResString(sentence).GetResString());
    if (!text.empty()) host->ShowNotice(text.c_str(), LoadResString(kTextOK));
}

int32_t CountObjects(const ExportFileParams& request) {
    const auto objectsOf = [](LayerRef layer) {
        return Pages().IsGridLayer(layer) || Pages().IsGuideLayer(layer) ? 0
                                                                         : Pages().CountLayerObjects(layer);
    };
    int32_t count = 0;
    if (request.scope == kExportLayers && request.layers)
        for (int32_t i = 1; i <= request.layers[0]; ++i) count += objectsOf({request.layers[i]});
    const PageRef page = Pages().GetCurrentPage();
    for (int32_t i = request.scope == kExportPage ? Pages().CountPageLayers(page) : 0; i > 0; --i)
        count += objectsOf(Pages().GetNthPageLayer(page, i));
    return count;
}

bool HasFilterFailed(const DrawingStream& stream) {
    int32_t count = 0;
    int16_t code = 0;
    stream.Send<CInquireError>(1, &count, &code);
    return count != 0;
}

void SendEscape(DrawingStream& stream, int32_t number, const std::string& text) {
    stream.Send<CEscape>(number, int32_t(text.size() + 1), text.c_str());
}

void WriteExtent(DrawingStream& stream) {
    Fixed width, height;
    Documents().GetDocumentSize(&width, &height);
    Check(width > 0, "*docWidth > 0");
    Check(height > 0, "*docHeight > 0");
    const ElementPoint extent[] = {{ToCell(0), ToCell(ToPoints(height), height >> 16)},
                                   {ToCell(ToPoints(width), width >> 16), ToCell(0)}};
    const ElementPoint limit[] = {ToCells(0, 0), ToCells(INT16_MAX, INT16_MAX)};
    stream.Send<CScalingMode>(1, kMillimetresInPoint);
    stream.Send<CVdcExtent>(extent);
    stream.Send<CExtentLimit>(limit);
}
} // namespace

std::string FilterPath(const FilterFormat& format) {
    char folder[512];
    if (host->GetApplicationFolder(folder, sizeof folder) != kNoError) return "";
    return std::string(folder) + LoadResString(kTextFilterFolder).GetResString() + format.filterFile;
}

bool CExInsoFilter::ExportDocument(ExportFileParams& request, void* given) {
    const FilterFormat* const format = FindFilterFormat(request.row);
    if (!format || OrvaneGate::IsOpen()) return false;
    const WaitCursor waiting;
    const bool isIllustrator = format->id == kFormatIllustrator;
    if (isIllustrator && !PrepareExportOptions(given)) {
        request.status = kUserCanceled;
        return true;
    }
    options.scopeFlag = request.scope == kExportSelection;
    stream.isIllustrator = isIllustrator;
    stream.hasPictures = format->hasPictures && !(isIllustrator && options.illustratorVersion < 6);
    stream.hasFills = format->hasFills;
    stream.isForPlotters = !format->hasPictures;
    options.ignoreTransparency |= !stream.hasPictures; // which are what transparent objects become

    const std::string path = FilterPath(*format);
    const HMODULE support = path.empty() ? HMODULE() : LoadIsgdiBesideFilter(path.c_str());
    const HMODULE filter = support ? LoadFilterLibrary(path.c_str()) : HMODULE();
    const OnExit unload([=] {
        UnloadFilterLibrary(filter);
        UnloadFilterLibrary(support);
    });
    if (!filter) {
        TellMissing(support ? format->filterFile : "ISGDI32.DLL");
        return false;
    }
    const int16_t result = WriteThrough(support, filter, request);
    if (isStopped) request.status = kUserCanceled;
    if (result == 0 && !isStopped) TellLosses(stream);
    if (result == 0 || isStopped) return true;
    if (result == kNothingLeft) {
        TellFailure(LoadResString(kTextNothingLeft));
        return false;
    }
    const bool lacksMemory = result == kWriteFailed || result == kOutOfMemory;
    TellFailure(LoadResString(lacksMemory ? kTextNoMemory : kTextNoDiskSpace));
    return false;
}

// The file takes the place of an earlier one only when it is whole.
int16_t CExInsoFilter::WriteThrough(HMODULE support, HMODULE filter, const ExportFileParams& request) try {
    constexpr int32_t kWorkBesideObjects = 10;
    progressTotal = CountObjects(request) + kWorkBesideObjects;
    const std::string target = PathOf(request.file), name = target.substr(target.find_last_of("\\/") + 1);
    FileDraft draft;
    if (draft.Open(request.file) != kNoError) return kWriteFailed;
    if (const int16_t result = WriteFile(support, filter, PathOf(draft.Spec()), name)) return result;
    if (stream.isEmpty && stream.lacksPictures) return kNothingLeft;
    if (options.previewChoice == kPreviewPc)
        if (const Status status = AddPcPreview(draft.Spec())) return status;
    SetTypeAndCreator(draft.Spec());
    return draft.PutInPlace();
} catch (const std::bad_alloc&) {
    return kWriteFailed;
}

int16_t CExInsoFilter::WriteFile(HMODULE support, HMODULE filter, const std::string& path,
                                 const std::string& name) {
    OrvaneGate gate(*this, options);
    if (!gate.OpenExportGate()) return kWriteFailed;
    const int32_t setup = CallCreateSetup(filter);
    stream.elements = OpenElementContext(support);
    const OnExit close([=, this] {
        SetExportProgress(95);
        CloseElementContext(stream.elements);
        CallDestroySetup(filter, setup);
    });
    if (!stream.elements.context) return kWriteFailed;
    stream.Send<CSetFilterStrings>("", "", "");
    const OutputBinding binding = BindOutput(filter);
    if (stream.Send<COpenOutputFile>(path.c_str(), "", 0, setup, &binding) != 0) return kWriteFailed;
    stream.Send<CBeginMetafile>(path.c_str());
    const int16_t result = HasFilterFailed(stream) ? kWriteFailed : WriteMetafile(name, gate);
    SetExportProgress(90);
    const int16_t closed = stream.Send<CCloseOutputFile>();
    return result ? result : closed;
}

int16_t CExInsoFilter::WriteMetafile(const std::string& name, OrvaneGate& gate) {
    constexpr int32_t kAllElements[] = {255, 1};
    stream.Send<CVdcType>(kIntegerCoordinates);
    stream.Send<CIntegerPrecision>(16);
    stream.Send<CIndexPrecision>(16);
    stream.Send<CMetafileElementList>(1, kAllElements);
    stream.Send<CMetafileDescription>(LoadResString(kTextDescription));
    if (stream.isIllustrator) {
        SendEscape(stream, kEscapeFormatVersion, std::to_string(options.illustratorVersion));
        SendEscape(stream, kEscapePreview, std::to_string(options.previewChoice));
        SendEscape(stream, kEscapeCreatorVersion, "7.0.2 b363");
    }
    stream.Send<CColourPrecision>(8);
    stream.Send<CColourIndexPrecision>(16);
    stream.Send<CRealPrecision>(0, 12, 52);
    stream.Send<CColourValueExtent>(kBlack, kWhite);
    stream.Send<CPictureOption>(1);
    stream.Send<CBeginPicture>(name.c_str());
    int16_t result = kWriteFailed;
    if (!HasFilterFailed(stream)) {
        result = WritePicture(gate);
        stream.Send<CEndPicture>();
    }
    SetExportProgress(80);
    stream.Send<CEndMetafile>();
    return result;
}

int16_t CExInsoFilter::WritePicture(OrvaneGate& gate) {
    stream.Send<CInquireColourCapability>(0x0202, 0, &stream.colourMode);
    stream.Send<CColourSelectionMode>(ColourSelectionMode(stream));
    WriteExtent(stream);
    stream.Send<CBackgroundColour>(kWhite);
    stream.Send<CBeginPictureBody>();
    if (HasFilterFailed(stream)) return kWriteFailed;
    if (!WriteColourTable(stream)) return kOutOfMemory;
    gate.SelectExportPage(Pages().GetPageEntryIndex(kOrdinaryPages, Pages().GetCurrentPage()));
    if (!gate.ExportCurrentPage() || HasFilterFailed(stream) || isStopped) return kWriteFailed;
    stream.Send<CEndLayer>();
    return 0;
}

void CExInsoFilter::InstallHooks(BypassTable& table) {
    InstallReplacements(table, !stream.isIllustrator);
}

bool CExInsoFilter::TakesGradients() const {
    return !stream.hasFills; // nobody sees them in an outline
}

// What has no clips can't cut wide lines. What has neither ends, corners nor dashes either, such as a word
// processor's file, keeps only the lines in which nobody sees them.
bool CExInsoFilter::TakesLines() const {
    constexpr Fixed kWidest = 2 * kFixedOne;
    const ViewSettings& port = gCurrentPort();
    const bool isCut = stream.clips.AreThere(), isWide = std::max(port.penWidth, port.penHeight) > kWidest;
    if (stream.isIllustrator || !stream.hasFills) return true;
    return stream.isForPlotters ? !isCut || !isWide : !isCut && !isWide && !port.hasDash;
}

// A layer stays open until one of another name begins.
bool CExInsoFilter::LayerInfo(const ExportLayerInfo* layer) {
    if (!layer || openLayer == layer->name) return true;
    if (!openLayer.empty()) stream.Send<CEndLayer>();
    openLayer = layer->name;
    stream.Send<CBeginLayer>(layer->isGuide ? kGuideLayerNumber : int16_t(++layerCounter), layer);
    return true;
}

bool CExInsoFilter::BeginObject(const ExportObjectInfo& info) {
    if (const ObjectHeader* const header = host->GetObjectHeader(info.object))
        stream.objectRect = header->localBounds;
    isStopped = isStopped || host->IsUserCancel();
    return isStopped;
}

int32_t CExInsoFilter::EndObject(const ExportObjectInfo&) {
    SetExportProgress(int32_t(std::clamp(float(++progressCount) / float(progressTotal) * 100, 1.0F, 100.0F)));
    return 0;
}
