#include "TOOLPROJ/DXF/Import/Import.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Blocks.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Layers.h"
#include "TOOLPROJ/DXF/Import/Scaling.h"
#include "TOOLPROJ/DXF/Import/Tables.h"

#include <algorithm>
#include <new>

DxfDrawing dxfDrawing;

namespace {
constexpr OwnerCode kToolCodePreflight = FourCC("chck");

void Check(Status status) {
    if (status != kNoError) throw DxfFailure{status};
}

// Better none of a drawing than the part for which there is memory.
void CheckMemory() {
    const AnyBlock trial = host->AllocateBlock(dxfDrawing.fileLength / 5 + 30000, kMovable);
    if (!trial) throw DxfFailure{kOutOfMemory};
    host->DisposeBlock(trial);
}

class OpenDxfFile {
public:
    explicit OpenDxfFile(const FileSpec* spec) : OpenDxfFile() { // a failure below closes the file too
        const FileSystemSuite& files = *hostGlobals->hostServices->files;
        Check(files.OpenHostFile(spec, kReadFile, &dxfDrawing.stream.file));
        Check(files.GetHostFileSize(dxfDrawing.stream.file, &dxfDrawing.fileLength));
        CheckMemory();
    }
    ~OpenDxfFile() {
        if (dxfDrawing.stream.file) hostGlobals->hostServices->files->CloseHostFile(dxfDrawing.stream.file);
    }
    OpenDxfFile(const OpenDxfFile&) = delete;
    OpenDxfFile& operator=(const OpenDxfFile&) = delete;

private:
    OpenDxfFile() = default;
};

// The host takes what happens meanwhile as one change, and shows how far it is.
class DxfReading {
public:
    DxfReading() {
        hostGlobals->internalTextChange = 1;
        host->BeginProgress("", 101);
    }
    ~DxfReading() {
        host->EndProgress();
        hostGlobals->internalTextChange = 0;
    }
    DxfReading(const DxfReading&) = delete;
    DxfReading& operator=(const DxfReading&) = delete;
};

void CheckDxfPageArea() {
    FixedRect page;
    hostGlobals->hostServices->pages->GetPageFrame({}, &page);
    if (page.right <= page.left || page.bottom <= page.top) throw DxfFailure{kNothingImported};
}

void ReadDxfHeaderSection() {
    ReadDxfHeader();
    if (dxfDrawing.options.scaling == DxfScalingChoice::SetScale) dxfDrawing.trackExtents = false;
    SetUpDxfScaling();
    constexpr double kUsualPoint = 15, kLargestPoint = 720;
    double& size = dxfDrawing.header.pointSize;
    size = size > 0 ? std::min(size / dxfDrawing.scaling.scale * kPointsPerInch, kLargestPoint) : kUsualPoint;
    AdvanceDxfProgress(5);
}

void ReadDxfTablesSection() {
    if (!dxfDrawing.scalingDone) SetUpDxfScaling();
    ReadDxfTables();
    AdvanceDxfProgress(5);
}

void SkipDxfSection() {
    while (ReadDxfValue() != "ENDSEC") {
    }
}

constexpr struct {
    std::string_view name;
    void (*read)();
} kSections[] = {
    {"HEADER", ReadDxfHeaderSection},
    {"TABLES", ReadDxfTablesSection},
    {"BLOCKS", ReadDxfBlocksSection},
    {"ENTITIES", ReadDxfEntitiesSection},
};

void ReadSection() {
    ReadDxfGroupCode();
    const std::string name = ReadDxfValue();
    const auto section = std::ranges::find(kSections, name, [](const auto& each) { return each.name; });
    if (section == std::end(kSections))
        SkipDxfSection();
    else
        section->read();
}

// Whether the file begins as a drawing does: with a section, or a comment. It is read from there then.
bool BeginsAsDrawing() {
    const std::string line = ReadDxfValue();
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    const size_t start = line.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0;
    const size_t code = line.find_first_not_of(' ', start);
    if (code == std::string::npos) throw DxfFailure{kBadDxfData};
    const std::string digits = line.substr(code, line.find(' ', code) - code);
    SeekDxf(dxfDrawing.start = int32_t(start));
    return digits == "999" || digits == "0";
}

void ReadDxfSections() {
    if (!BeginsAsDrawing()) throw DxfFailure{kNothingImported};
    int16_t code = ReadDxfGroupCode();
    std::string word(ReadDxfValue());
    if (code == 0 && word != "SECTION") throw DxfFailure{kNothingImported};
    while (!(code == 0 && word == "EOF")) {
        if (code == 0 && word == "SECTION") ReadSection();
        if (dxfDrawing.objectCount > 0 && IsAtDxfEnd()) return; // some programs leave the last word out
        code = ReadDxfGroupCode();
        word = ReadDxfValue();
    }
}

// Another module looks for fonts and tools that are missing; the user may cancel then.
void CheckImportedDocument() {
    if (!hostGlobals->currentView || !hostGlobals->currentView->fontList) return;
    const int16_t checker = host->FindToolIndex(kToolCodePreflight);
    if (checker == -1) return;
    CheckDocumentParams answer{};
    host->CallTool(checker, nullptr, kMsgCheckImportedDocument, &answer);
    if (answer.wasCancelled) throw DxfFailure{kUserCanceled};
}

// The text has a %s for the names.
void TellNames(int32_t textId, const std::set<std::string>& names) {
    if (names.empty()) return;
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : ", ") + name;
    constexpr size_t kLongestList = 200; // damaged files may have thousands
    if (list.size() > kLongestList) list = list.substr(0, kLongestList) + " ...";
    std::string text(LoadResString(textId));
    text.replace(text.find("%s"), 2, list);
    host->ShowNotice(text.c_str(), LoadResString(10004));
}

void TellWhatIsMissing() {
    if (dxfDrawing.missesScale) host->ShowNotice(LoadResString(1142), LoadResString(10004));
    if (dxfDrawing.has3DObjects) host->ShowNotice(LoadResString(1135), LoadResString(10004));
    TellNames(1136, dxfDrawing.unknownKinds);
    if (dxfDrawing.leavesOutPaper) host->ShowNotice(LoadResString(1143), LoadResString(10004));
    if (dxfDrawing.hasAttributes) host->ShowNotice(LoadResString(1138), LoadResString(10004));
    std::set<std::string> hidden;
    for (const DxfLayerEntry& entry : dxfDrawing.layers)
        if (!entry.isVisible && hostGlobals->hostServices->pages->CountLayerObjects(entry.layer) > 0)
            hidden.insert(entry.name);
    TellNames(1141, hidden);
}

void FinishDocument() {
    if (dxfDrawing.options.centreOrigin)
        CentreDxfOrigin();
    else if (dxfDrawing.trackExtents)
        SizeDocumentToDrawing();
    else
        KeepLowestLineOnPage();
    if (dxfDrawing.options.unitChoice == DxfUnit::Centimetres)
        host->SetDocumentGrid(&hostGlobals->unitRecords[2]);
    TellWhatIsMissing();
    HideDxfLayers();
}

void ReadDxf(const FileSpec* file) {
    CheckDxfPageArea();
    const OpenDxfFile open(file);
    {
        const DxfReading reading;
        ReadDxfSections();
        CheckImportedDocument();
    }
    FinishDocument();
}

Status StatusOfReading(const FileSpec* file) {
    try {
        ReadDxf(file);
        return kNoError;
    } catch (const DxfFailure& failure) {
        return failure.status;
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}
} // namespace

void AdvanceDxfProgress(double steps) {
    dxfDrawing.progressUnits += steps;
    if (host->AdvanceProgressBy(steps)) throw DxfFailure{kUserCanceled};
}

Status ImportDxf(const ImportFileParams& request) {
    dxfDrawing = {};
    dxfDrawing.isIntoDocument = request.ImportMode() == kImportIntoDocument;
    if (!RunDxfImportOptions(dxfDrawing.options)) return kUserCanceled;
    const Status status = StatusOfReading(request.file);
    const bool isEmpty = dxfDrawing.objectCount == 0;
    if (status != kNoError && (isEmpty || status == kUserCanceled)) RemoveDxfLayers();
    dxfDrawing = {};
    return status;
}
