// A request to read a file, from its opening to its answer.
#include "TOOLPROJ/legacydoc/Library/FilePipes.h"
#include "TOOLPROJ/legacydoc/Module/Requests.h"
#include "TOOLPROJ/legacydoc/Read/File.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
constexpr OwnerCode kOwnerSlides = FourCC("Peep"), kOwnerStyles = FourCC("styL"), kSlideData = FourCC("Data");
constexpr int16_t kSlideDataId = 1;
constexpr int32_t kObjectsShare = 96; // percent of the work

const DocumentSuite& Documents() {
    return *hostGlobals->hostServices->documents;
}

struct Totals {
    int32_t objects = 0;
    int16_t pageData = 0, styles = 0; // records of a Mac file that lie on no layer
};

// Marks the records and the members of the groups among them; answers how many were new.
int32_t CountGroupMembers(const LegacyDocState& state, std::vector<int16_t> waiting,
                          std::vector<bool>& marks) {
    int32_t count = 0;
    while (!waiting.empty()) {
        const int16_t number = waiting.back();
        waiting.pop_back();
        const std::optional<ObjectRecord> record = state.GetLegacyObject(number);
        if (!record || marks[size_t(number)]) continue;
        marks[size_t(number)] = true;
        ++count;
        if (record->type != kObjKindGroup) continue;
        if (const auto members = state.GetGroupMembers(*record))
            waiting.insert(waiting.end(), members->begin(), members->end());
    }
    return count;
}

Totals CountLegacyObjects(const LegacyDocState& state) {
    Totals totals;
    std::vector<bool> marks(size_t(state.docRecord.recordCount));
    for (int32_t layer = 1; layer <= state.layers.Count(); ++layer)
        totals.objects += CountGroupMembers(state, state.GetLayerObjects(layer), marks);
    for (int16_t number = kFixedRecords; number < state.docRecord.recordCount; ++number) {
        if (marks[size_t(number)]) continue;
        const std::optional<ObjectRecord> record = state.GetLegacyObject(number);
        if (!record || record->type != kTypeDocumentData) continue;
        if (record->owner == kOwnerSlides && !totals.pageData) totals.pageData = number;
        if (record->owner == kOwnerStyles && !totals.styles) totals.styles = number;
    }
    totals.objects += std::max(CountGroupMembers(state, {state.docRecord.macroGroup}, marks) - 1, 0);
    return totals;
}

std::optional<ShowSettings> ReadShowSettingsRecord(const LegacyDocState& state, int16_t dataObject) {
    constexpr int16_t kHasTime = 1, kHasMaster = 2, kRepeats = 4, kShowRepeats = 0x10, kUsualTime = 5;
    const std::optional<ObjectRecord> record = state.GetLegacyObject(dataObject);
    FieldReader data = record ? state.GetLegacyObjectData(*record)
                              : state.GetResourceData(kOwnerSlides, kSlideData, kSlideDataId);
    const auto flags = data.Get<int16_t>();
    ShowSettings show;
    show.time = int16_t(data.Get<Fixed>() >> 16);
    if (state.isMacFile) {
        show.masterLayer = flags & kHasMaster ? 1 : 0;
        show.flags = flags & kRepeats ? kShowRepeats : 0;
        if (!(flags & kHasTime)) show.time = kUsualTime;
    } else if (data.Get<int16_t>()) {
        data(show.masterLayer);
    }
    return data.IsWhole() ? std::optional(show) : std::nullopt;
}

bool HasSlideData(const LegacyDocState& state, const Totals& totals, int16_t importMode) {
    constexpr int16_t kOtherOpeningMode = 3;
    if (state.layers.Count() <= 1 || (importMode != kImportAsDocument && importMode != kOtherOpeningMode))
        return false;
    return state.isMacFile ? totals.pageData != 0
                           : state.FindResourceEntry(kOwnerSlides, kSlideData, kSlideDataId).has_value();
}

bool ConvertLegacyDocument(Reader& reader, const Totals& totals, ImportFileParams& request) {
    reader.progress.SetObjectProgressTotal(totals.objects, kObjectsShare);
    if (request.ImportMode() == kImportIntoDocument) // whose layers are the user's
        return ConvertByLayers(reader, Pages().CountPageLayers({}));
    const std::optional<int16_t> kind =
        HasSlideData(reader.state, totals, request.ImportMode()) ? AskImportKind() : kDocumentIllustration;
    if (!kind) {
        reader.progress.cancelled = true;
        return false;
    }
    request.newDocument = host->NewDocumentOfKind(*kind);
    if (!request.newDocument) return false;
    Documents().SetCurrentDocument(request.newDocument);
    return Documents().GetDocumentKind() == kDocumentIllustration
               ? ConvertByLayers(reader, 0)
               : ConvertIntoSlides(reader, ReadShowSettingsRecord(reader.state, totals.pageData));
}

// While an alert shows, another document may become the current one.
class KeptDocument {
public:
    ~KeptDocument() { Documents().SetCurrentDocument(document); }

private:
    DocumentRef document = Documents().GetCurrentDocument();
};

void TellOfLostObjects(Reader& reader) {
    const KeptDocument kept;
    if (reader.foundUnrecognised) host->ShowNotice(LoadResString(kTextObjectsLost), LoadResString(kTextOK));
    reader.foundUnrecognised = false;
}

bool GoesOnWithoutMacros() {
    const KeptDocument kept;
    return host->ShowAlert(LoadResString(kTextMacrosLost), LoadResString(kTextContinue),
                           LoadResString(kTextStop), "") == 1;
}

bool PassesCheck() {
    CheckDocumentParams params{false};
    if (const int16_t checker = host->FindToolIndex(FourCC("chck")); checker >= 0)
        host->CallTool(checker, nullptr, kMsgCheckImportedDocument, &params);
    return !params.wasCancelled;
}

void SetPageSize(const LegacyDocState& state) {
    const LegacyDocRecord& record = state.docRecord;
    if (!state.isMacFile)
        Documents().SetDocumentSize(record.pageWidth, record.pageHeight);
    else if (record.pageWidthPoints == 500 && record.pageHeightPoints == 700) // stands for the usual page
        Documents().SetDocumentSize(552 * kFixedOne, 730 * kFixedOne);
    else
        Documents().SetDocumentSize(record.pageWidthPoints * kFixedOne, record.pageHeightPoints * kFixedOne);
}

bool ReadLegacyDocument(Reader& reader, ImportFileParams& request) {
    reader.guideUnitFlag = reader.state.isMacFile && reader.state.docRecord.guideUnit & 0xFF;
    const Totals totals = CountLegacyObjects(reader.state);
    if (!ConvertLegacyDocument(reader, totals, request)) return false;
    RelinkConnectors(reader);
    TellOfLostObjects(reader);
    const bool hasAllMacros = ConvertEmbeddedMacros(reader) && !reader.foundUnrecognised;
    bool& cancelled = reader.progress.cancelled;
    cancelled = cancelled || (!hasAllMacros && !GoesOnWithoutMacros());
    if (cancelled) return false;
    RegisterTextFlows(reader);
    ConvertNamedStyles(reader, totals.styles);
    cancelled = !PassesCheck();
    if (cancelled) return false;
    reader.SendMissingToolCodes();
    if (request.ImportMode() != kImportIntoDocument) {
        SetPageSize(reader.state);
        ApplyLegacyDocumentSettings(reader);
    }
    ApplyGuidesToPages();
    ApplyGridToPages();
    return true;
}

std::optional<FileProblem> Read(Reader& reader, ImportFileParams& request) {
    CFileInputPipe file;
    int32_t length = 0;
    Status status = file.IFileInputPipeExt(request.file, &length);
    if (!status) status = reader.state.ILegacyDocState();
    if (status) return FileProblem{false, status, ""};
    if (auto problem = ReadLegacyFile(file, length, reader.state, reader.progress)) return problem;
    if (ReadLegacyDocument(reader, request)) return std::nullopt;
    return FileProblem{false, reader.errorByte ? reader.errorByte : kOutOfMemory, ""};
}
} // namespace

void OpenLegacyFile(ImportFileParams& request) {
    request.newDocument = {};
    Reader reader;
    const std::optional<FileProblem> problem = Read(reader, request);
    if (!problem) {
        host->RefreshDocumentDisplay();
        request.result = kFileDone;
    } else if (reader.progress.cancelled) {
        request.result = kFileCanceled;
    } else if (problem->notRecognised) {
        request.result = kFileNotRecognised;
    } else {
        request.result = kFileFailed;
        request.status = problem->status;
        request.message[problem->message.copy(request.message, sizeof request.message - 1)] = 0;
    }
}
