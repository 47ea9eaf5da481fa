// The layout of a file. What is read in one request matters: it is the unit of compression.
#include "TOOLPROJ/legacydoc/Read/File.h"

#include "TOOLPROJ/legacydoc/Library/CompressedPipe.h"

namespace {
constexpr Status kOldFormatStatus = 1;
constexpr int16_t kRefusedMacCompression = 1, kMacCodecVersion = 107;

// Each step does nothing once one has failed.
class FileReader {
public:
    FileReader(CInputPipe& file, int32_t length, LegacyDocState& state, ObjectProgress& progress)
        : file(file), length(length), pipe(&file), largest(length), state(state), progress(progress) {}

    Status status = kNoError;

    void ReadDocRecord() {
        if (!state.isMacFile) {
            if (state.header.formatVersion > kLastVersionWithoutPreview) SkipBytes(ReadLength());
            state.Fields(Read(kBlockSizeTableSize))(blockSizeTable);
        }
        state.Fields(Read(kDocRecordSize))(state.docRecord);
        SkipBytes(kReservedSize);
    }

    void ReadSections() {
        if (state.header.compression) {
            compressed.ICompressedInputPipe(file, state.isMacFile,
                                            state.isMacFile ? kMacCodecVersion : state.header.formatVersion);
            pipe = &compressed;
            largest = std::min<int64_t>(int64_t(length) * kMostExpansion, INT32_MAX);
        }
        ReadObjectTable();
        ReadObjectData();
        ReadLayers();
        ReadInto(state.scaleTable, state.header.scaleTableSize);
        progress.ShowProgressText(kTextReadingPatterns);
        ReadInto(state.patterns, 8 * state.docRecord.patternCount);
        progress.ShowProgressText(kTextReadingColors);
        ReadInto(state.colorTable, kColorTableSize);
        SkipUnusedSections();
        ReadAuxTables();
        if (state.isMacFile) return;
        ReadInto(state.resourceIndex, ReadLength());
        ReadInto(state.resourceData, ReadLength());
    }

private:
    // A count or size that can't be true means that the file has less than it says.
    bool Require(bool holds) {
        if (!status && !holds) status = kEndOfFile;
        return !status;
    }
    bool CanHold(int64_t size) { return Require(size >= 0 && size <= largest); }

    void ReadInto(CStorage& storage, int32_t size) {
        if (CanHold(size)) status = storage.SetSize(size);
        if (!status && size) status = pipe->Read(storage.GetPtr(), size);
    }
    void ReadInto(CDualArray& array, int32_t index, int32_t size) {
        if (CanHold(size)) status = array.SetSize(index, size);
        if (!status && size) status = pipe->Read(array.GetDataPtr(index), size);
    }
    // Good until the next one.
    Bytes Read(int32_t size) {
        ReadInto(scratch, size);
        return status ? Bytes() : Contents(scratch);
    }
    void SkipBytes(int32_t size) { Read(size); }

    // Lengths are never compressed.
    int32_t ReadLength() {
        uint8_t bytes[4] = {};
        if (!status) status = file.Read(bytes, sizeof bytes);
        return state.Fields(bytes).Get<int32_t>();
    }

    // A table of records, which become the fixed parts of an array.
    void ReadRecords(CDualArray& array, int32_t tableSize, int32_t count, int32_t recordSize) {
        const Bytes records = Read(tableSize);
        if (Require(count >= 0 && count <= tableSize / recordSize)) status = array.SetCount(count);
        if (!status) std::copy_n(records.begin(), count * recordSize, array.GetPtr(1));
    }

    void ReadObjectTable() {
        progress.ShowProgressText(kTextReadingObjects);
        ReadInto(state.objectTable, state.header.objectTableSize);
        const int16_t count = state.docRecord.recordCount;
        Require(count >= 0 &&
                state.RecordOffset(count - 1) + kObjectRecordSize <= state.header.objectTableSize);
    }

    void ReadObjectData() {
        constexpr double kShare = 0.02;
        progress.ShowProgressText(kTextReadingObjectData);
        if (state.isMacFile) {
            if (progress.Advance(kShare)) ReadInto(state.macObjectData, state.header.objectDataSize);
            if (!progress.Advance(kShare)) status = kUserCanceled;
            return;
        }
        CDualArray& blocks = state.dataBlocks;
        ReadRecords(blocks, state.header.objectDataSize, state.docRecord.blockCount, kBlockEntrySize);
        for (int32_t i = 1; i <= blocks.Count() && !status; ++i)
            ReadInto(blocks, i, state.Fields({blocks.GetPtr(i), kBlockEntrySize}).Get<BlockEntry>().size);
    }

    void ReadLayers() {
        progress.ShowProgressText(kTextReadingLayers);
        ReadRecords(state.layers, state.header.layerTableSize, state.docRecord.layerCount, kLayerRecordSize);
        for (int32_t i = 1; i <= state.layers.Count() && !status; ++i) {
            const LayerRecord layer = state.GetLayer(i);
            ReadInto(state.layers, i, layer.listSize);
            Require(layer.entryCount >= 0 &&
                    (layer.entryCount <= 1 || 2 * layer.entryCount <= layer.listSize));
        }
    }

    void SkipUnusedSections() {
        SkipBytes(kSmallColorTableSize);
        for (const int32_t size : state.header.macBlockSizes) SkipBytes(size);
        for (const int32_t size : blockSizeTable) SkipBytes(size);
        for (const int32_t size : state.docRecord.skippedSizes) SkipBytes(size);
        SkipBytes(kLayerStyleCount * kLayerStyleSize);
        SkipBytes(kDefaultDashesSize);
    }

    void ReadAuxTables() {
        progress.ShowProgressText(kTextReadingClusters);
        int32_t sizes[kAuxTables];
        state.Fields(Read(kSizeRecordSize))(sizes);
        for (int32_t i = 0; i < kAuxTables; ++i) ReadInto(state.auxTables, i + 1, sizes[i]);
    }

    CInputPipe& file;
    const int32_t length;
    CCompressedInputPipe compressed;
    CInputPipe* pipe;
    int64_t largest; // that a section can be
    LegacyDocState& state;
    ObjectProgress& progress;
    CStorage scratch;
    int32_t blockSizeTable[kBlockSizeTableSize / 4] = {};
};
} // namespace

std::optional<FileProblem> ReadLegacyFile(CInputPipe& file, int32_t fileLength, LegacyDocState& state,
                                          ObjectProgress& progress) {
    uint8_t raw[kHeaderSize];
    if (const Status status = file.Read(raw, sizeof raw)) return FileProblem{false, status, ""};
    state.isMacFile = IsMacHeader(raw);
    state.Fields(raw)(state.header);
    const HeaderKind kind = CheckLegacyHeader(state.header);
    if (kind == HeaderKind::NotRecognised) return FileProblem{true, kNoError, ""};
    if (kind == HeaderKind::OldFormat)
        return FileProblem{false, kOldFormatStatus,
                           LoadModuleString(state.isMacFile ? kTextOldMacFile : kTextOldWindowsFile)};
    FileReader reader(file, fileLength, state, progress);
    reader.ReadDocRecord();
    if (!reader.status && state.isMacFile && state.header.compression == kRefusedMacCompression)
        return FileProblem{false, kNoError, LoadModuleString(kTextMacCompression)};
    reader.ReadSections();
    if (reader.status) return FileProblem{false, reader.status, ""};
    return std::nullopt;
}
