// A request to write a file. It is always the Windows form of version 105: plain, without a preview.
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/legacydoc/Library/FilePipes.h"
#include "TOOLPROJ/legacydoc/Module/Requests.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

namespace {
// A font of signs has one name there.
std::string NameInOlderVersions(const std::string& name) {
    const gdi::NamedFont* const font = gdi::FindNamedFont(name);
    return font && font->charSet == SYMBOL_CHARSET ? font->face : name;
}

bool FillFontTable(Writer& writer) {
    constexpr uint16_t kIsMissing = 0x8000;
    const ArrayRef list = hostGlobals->currentView->fontList;
    FieldWriter table;
    for (int32_t i = 1; list && i <= host->CountArrayItems(list); ++i) {
        const auto& font = *static_cast<const DocumentFont*>(host->GetArrayItemPtr(list, i));
        uint8_t name[kFontEntrySize - kFontNameOffset] = {};
        PutCountedText(NameInOlderVersions(CountedText(font.name)), name);
        table(int16_t(i), uint16_t(font.flags & kFontMissing ? kIsMissing : 0), name);
    }
    return writer.Check(writer.state.SetTable(kFontTable, table.Written()));
}

// The document's colours, in place of the first of the usual ones.
bool FillColorTable(Writer& writer) {
    constexpr int32_t kColors = 256;
    int32_t count = 0;
    const OwnedBlock<ColorSpec> colors(host->GetDocumentColorList(&count));
    if (!colors) return false;
    FieldWriter table;
    table.Put(ModuleResource("CLUT", 1)).At(0);
    for (int32_t i = 0; i < std::min(count, kColors); ++i) table(ToRgb(colors[i]));
    return writer.Check(Assign(writer.state.colorTable, table.Written()));
}

void FillLegacyDocRecord(LegacyDocState& state) {
    constexpr Extended kNine{0, 0, 0, 0, 0, 0, 0, 0x90, 0x02, 0x40},
        kEighth{0, 0, 0, 0, 0, 0, 0, 0x80, 0xFC, 0x3F};
    const DocumentRecord& document = *hostGlobals->currentDocument;
    LegacyDocRecord& record = state.docRecord;
    record.blockCount = state.dataBlocks.Count();
    record.nextRecord = record.recordCount;
    record.layerCount = int16_t(state.layers.Count());
    record.currentLayer = state.GetLayer(record.currentLayerIndex + 1);
    record.currentLayer.listSize = 0;
    record.patternCount = int16_t(DefaultPatterns().size() / 8);
    record.macroGroup = kFixedRecords - 1; // which is no group

    FixedRect page;
    hostGlobals->hostServices->pages->GetPageFrame({}, &page);
    record.pageWidth = page.right - page.left;
    record.pageHeight = page.bottom - page.top;
    record.pageWidthPoints = int16_t(record.pageWidth >> 16);
    record.pageHeightPoints = int16_t(record.pageHeight >> 16);

    record.measuringUnit = document.measuringUnit;
    record.rulersVisible = document.rulersVisible;
    record.gridSwitch = document.gridSwitches[0];
    const int16_t settings[] = {document.snapFlags, document.rulerZeroPoint.v, document.rulerZeroPoint.h,
                                document.rulerSetting, document.axisDivisions};
    std::ranges::copy(settings, record.rulerSettings);
    std::ranges::copy(kNine, record.gridSpacing);
    std::ranges::copy(kEighth, record.gridFraction);
    record.grid = document.grid;
    record.gridSetting = 3;
    record.gridIndex = document.gridIndex;
    std::ranges::copy(document.grids, record.grids);
    record.precision = 100;
    for (int i = 0; const int16_t style : {1, 2, 3, 256, 257, 258}) record.lineEnds[i++].style = style;
}

// With what the older program expects of a new document's tools and windows.
FieldWriter DocRecordBytes(const LegacyDocRecord& record) {
    FieldWriter bytes;
    bytes(record).At(26)(uint8_t(1), uint8_t(1));
    const auto put = [&](int32_t offset, std::initializer_list<int16_t> values) {
        bytes.At(offset);
        for (const int16_t value : values) bytes(value);
    };
    put(32, {32, 64, 96, 128, 192, 320, 384, 448, 576, 640});
    put(72, {1});
    put(96, {7, 1, 1, 1, 1, 0, -8});
    put(136, {-1, -1, -1});
    put(152, {-1, 0, 20, 1, 1, 1, 1, 1, 8});
    put(178, {1, 29, 1, -1, 0, 12, 14, 0, 1, 0, 0, -1, 1});
    put(1018, {1, 0, 12});
    bytes.At(1030)(kFixedOne).At(1044)(kFixedOne);
    put(1096, {-50, 16, 26});
    put(1176, {1});
    put(2022, {1, 0, 1, 1});
    bytes.At(2030)(int32_t(40960), int32_t(40960));
    put(2040, {1, 2, 1});
    bytes.At(2056)(608 * kFixedOne, 792 * kFixedOne);
    put(2064, {512, 960, 512, 960});
    put(2084, {96, 0, 0, 50, 10});
    return bytes;
}

void FillLegacyHeader(LegacyDocState& state) {
    LegacyHeader& header = state.header;
    header.objectTableSize = state.objectTable.GetSize();
    header.objectDataSize = kBlockEntrySize * state.dataBlocks.Count();
    header.layerTableSize = kLayerRecordSize * state.layers.Count();
    header.platform = kWindowsPlatform;
    header.formatVersion = kLastVersionWithoutPreview;
}

bool BuildLegacyDocument(Writer& writer, const ExportFileParams& request) {
    LegacyDocState& state = writer.state;
    writer.progress.ShowProgressText(kTextInitializing);
    if (!host->HasActiveDocument() || !writer.Check(state.ILegacyDocState()) ||
        !WalkDocumentForLegacy(writer, request) || !FillFontTable(writer) || !FillColorTable(writer))
        return false;
    FillLegacyDocRecord(state);
    FillLegacyHeader(state);
    return true;
}

// The sections from the small colour table to the size record.
FieldWriter DefaultSections(const LegacyDocState& state) {
    constexpr int16_t kDashes[][6] = {{10, 10},      {10, 4},       {20, 6},
                                      {20, 4, 6, 4}, {24, 8, 8, 8}, {24, 4, 6, 4, 6, 4}};
    FieldWriter bytes;
    bytes.Put(ModuleResource("CLUT", 2));
    for (int32_t i = 0; i < kLayerStyleCount; ++i) bytes.Skip(20)(int16_t(-1)).Skip(kLayerStyleSize - 22);
    bytes.Skip(2);
    for (const auto& lengths : kDashes) {
        LegacyDash dash;
        for (const int16_t length : lengths)
            if (length) dash.lengths[dash.count++] = length * kFixedOne;
        bytes(dash);
    }
    for (int32_t table = 1; table <= kAuxTables; ++table) bytes(state.auxTables.GetSize(table));
    bytes.Skip(kSizeRecordSize - 4 * kAuxTables);
    return bytes;
}

Status WriteLegacyFile(Writer& writer, COutputPipe& pipe) {
    const LegacyDocState& state = writer.state;
    Status status = kNoError;
    const auto write = [&](Bytes bytes) {
        if (!status && !bytes.empty()) status = pipe.Write(bytes.data(), int32_t(bytes.size()));
    };
    // The records of all, then the data of each.
    const auto writeArray = [&](const CDualArray& array, int32_t recordsSize) {
        write({array.GetPtr(1), size_t(recordsSize)});
        for (int32_t i = 1; i <= array.Count(); ++i) write(Contents(array, i));
    };
    FieldWriter start;
    start(state.header)
        .Skip(kBlockSizeTableSize)
        .Put(DocRecordBytes(state.docRecord).Written())
        .Skip(kReservedSize);
    write(start.Written());
    writer.progress.Advance(0.01);
    writer.progress.ShowProgressText(kTextWritingObjects);
    write(Contents(state.objectTable));
    writer.progress.Advance(0.01);
    writer.progress.ShowProgressText(kTextWritingObjectData);
    writeArray(state.dataBlocks, state.header.objectDataSize);
    writer.progress.Advance(0.05);
    writeArray(state.layers, state.header.layerTableSize);
    writer.progress.Advance(0.02);
    write(DefaultPatterns());
    write(Contents(state.colorTable));
    write(DefaultSections(state).Written());
    for (int32_t table = 1; table <= kAuxTables; ++table) write(Contents(state.auxTables, table));
    writer.progress.Advance(0.01);
    constexpr uint8_t kNoResources[8] = {};
    write(kNoResources);
    return status;
}
} // namespace

// The file is touched only when all that goes into it is there.
void ExportLegacyDocument(ExportFileParams& request) {
    Writer writer;
    request.result = kFileNotBegun;
    if (!BuildLegacyDocument(writer, request)) {
        request.status = writer.errorByte;
        if (writer.errorByte == kTooManyRecords)
            request.message[LoadModuleString(kTextTooManyObjects)
                                .copy(request.message, sizeof request.message - 1)] = 0;
        return;
    }
    CFileOutputPipe pipe;
    request.status = pipe.IFileOutputPipe(request.file);
    if (request.status) return;
    const Status written = WriteLegacyFile(writer, pipe), closed = pipe.Close();
    request.status = written ? written : closed;
    if (request.status)
        pipe.Cancel();
    else
        request.status = pipe.Finish();
    request.result = request.status ? kFileNotFinished : kFileDone;
    if (request.status) return;
    hostGlobals->hostServices->files->SetFileTypeCreator(request.file, FourCC("KTV2"), kLegacyFileType);
    if (writer.hasSeveralPages) host->ShowNotice(LoadResString(kTextPagesAsLayers), LoadResString(kTextOK));
}
