#include "TOOLPROJ/legacydoc/Format/DocState.h"

#include "TOOLPROJ/kits/strings/CodePages.h"

#include <unordered_set>

namespace {
// A Windows file keeps its records and its data in segments.
constexpr int32_t kSegmentSize = 0x10000;
constexpr int32_t kRecordsInSegment = kSegmentSize / kObjectRecordSize;
constexpr int32_t kMostDataBlocks = 0x10000;

constexpr int32_t kResourceEntrySize = 64, kResourceOffsetField = 38;

ObjectRecord InitFixedObjectRecord(int8_t type) {
    ObjectRecord record;
    record.bounds[0] = record.bounds[1] = 5;
    record.bounds[2] = record.bounds[3] = 100;
    record.type = type;
    record.penFraction[0] = record.penFraction[1] = 1;
    record.ordinal = 1;
    return record;
}
} // namespace

Status Assign(CStorage& storage, Bytes contents) {
    const Status status = storage.SetSize(int64_t(contents.size()));
    if (!status) std::ranges::copy(contents, storage.GetPtr());
    return status;
}

Status LegacyDocState::ILegacyDocState() {
    Status status = objectTable.IStorage(0, false);
    for (CStorage* storage :
         {&macObjectData, &scaleTable, &patterns, &colorTable, &resourceIndex, &resourceData})
        if (!status) status = storage->IStorage(0, false);
    if (!status) status = dataBlocks.IDualArray(kBlockEntrySize, 0, false);
    if (!status) status = layers.IDualArray(kLayerRecordSize, 0, false);
    if (!status) status = auxTables.IDualArray(sizeof(int32_t), 0, false);
    return status ? status : auxTables.SetCount(kAuxTables);
}

int64_t LegacyDocState::RecordOffset(int32_t number) const {
    if (isMacFile) return int64_t(number) * kObjectRecordSize;
    return int64_t(number / kRecordsInSegment) * kSegmentSize +
           int64_t(number % kRecordsInSegment) * kObjectRecordSize;
}

std::optional<ObjectRecord> LegacyDocState::GetLegacyObject(int32_t number) const {
    if (number < 1 || number >= docRecord.recordCount) return std::nullopt;
    return Fields(Contents(objectTable)).Get<ObjectRecord>(RecordOffset(number));
}

FieldReader LegacyDocState::GetLegacyObjectData(const ObjectRecord& record) const {
    if (isMacFile) return Fields(Contents(macObjectData)).At(record.dataRef).Part(record.dataLength);
    const int32_t block = int32_t(record.dataRef >> 16) + 1;
    if (block > dataBlocks.Count()) return Fields({});
    return Fields(Contents(dataBlocks, block)).At(record.dataRef & 0xFFFF).Part(record.dataLength);
}

FixedRect LegacyDocState::GetRecordBounds(const ObjectRecord& record) const {
    return JoinCorners(record.bounds, record.fractions, isMacFile);
}

std::string LegacyDocState::Characters(const std::string& text) const {
    return isMacFile ? FromCodePage(text, kMacintoshCodePage) : text;
}

std::string LegacyDocState::Name(Bytes field) const {
    return isMacFile ? Characters(CountedText(field)) : EndedText(field);
}

std::optional<std::vector<int16_t>> LegacyDocState::GetGroupMembers(const ObjectRecord& group) const {
    FieldReader data = GetLegacyObjectData(group);
    const int16_t count = std::max<int16_t>(data.Get<int16_t>(), 0);
    if (!data.IsWhole() || count > data.Left() / 2) return std::nullopt;
    std::vector<int16_t> members(size_t(count), 0);
    for (int16_t& member : members) data(member);
    return members;
}

LayerRecord LegacyDocState::GetLayer(int32_t layer) const {
    return Fields({layers.GetPtr(layer), kLayerRecordSize}).Get<LayerRecord>();
}

std::vector<int16_t> LegacyDocState::GetLayerObjects(int32_t layer) const {
    std::vector<int16_t> numbers(size_t(std::max(GetLayer(layer).entryCount - 1, 0)));
    FieldReader list = Fields(Contents(layers, layer)).Skip(2);
    for (int16_t& number : numbers) list(number);
    return numbers;
}

FieldReader LegacyDocState::GetTableEntry(AuxTable table, int32_t entrySize, int32_t index) const {
    return Fields(Contents(auxTables, table)).At((int64_t(index) - 1) * entrySize).Part(entrySize);
}

std::vector<int16_t> LegacyDocState::GetChain(const ObjectRecord& record) const {
    std::vector<int16_t> chain;
    std::unordered_set<int16_t> met;
    for (int16_t number = record.chain; number && met.insert(number).second;) {
        const std::optional<ObjectRecord> attached = GetLegacyObject(number);
        if (!attached) break;
        chain.push_back(number);
        number = attached->chain;
    }
    return chain;
}

std::optional<int32_t> LegacyDocState::FindResourceEntry(OwnerCode owner, OwnerCode type, int16_t id) const {
    for (FieldReader index = Fields(Contents(resourceIndex)); index.Left() >= kResourceEntrySize;) {
        FieldReader entry = index.Part(kResourceEntrySize);
        OwnerCode itsOwner, itsType;
        entry.Code(itsOwner).Code(itsType);
        if (itsOwner == owner && itsType == type && entry.Get<int16_t>() == id)
            return entry.Get<int32_t>(kResourceOffsetField);
    }
    return std::nullopt;
}

FieldReader LegacyDocState::GetResourceData(OwnerCode owner, OwnerCode type, int16_t id) const {
    FieldReader pool = Fields(Contents(resourceData)).At(FindResourceEntry(owner, type, id).value_or(-1));
    return pool.Part(pool.Left());
}

Status LegacyDocState::AddFixedRecords(int32_t expectedObjects) {
    constexpr uint8_t kEmptyGroup[10] = {};
    ObjectRecord group = InitFixedObjectRecord(kObjKindGroup);
    // So that the table needn't move as it grows.
    const int64_t expected =
        RecordOffset(std::min<int32_t>(expectedObjects, kMostRecords) + kFixedRecords + 1);
    Status status = objectTable.IStorage(std::max(int32_t(expected), kSegmentSize), false);
    if (!status) status = AddObjectData(group, kEmptyGroup);
    for (const ObjectRecord& record :
         {InitFixedObjectRecord(kObjKindRect), group, InitFixedObjectRecord(kTypeFirstReserved)})
        if (!status) status = AppendObjectRecord(record);
    return status;
}

// The first with room; else a new one, which takes an item of any length.
int32_t LegacyDocState::ChooseDataBlock(int64_t length) const {
    int32_t block = 1;
    while (block <= dataBlocks.Count() && dataBlocks.GetSize(block) + length >= kSegmentSize) ++block;
    return block;
}

Status LegacyDocState::ReserveObjectData(ObjectRecord& record, int64_t length, uint8_t*& data) {
    int32_t block = ChooseDataBlock(length);
    if (length > INT32_MAX || block > kMostDataBlocks) return kOutOfMemory;
    if (block > dataBlocks.Count()) {
        if (const Status status = dataBlocks.Add(block)) return status;
        std::fill_n(dataBlocks.GetPtr(block), kBlockEntrySize, 0);
    }
    const int32_t offset = dataBlocks.GetSize(block);
    if (const Status status = dataBlocks.SetSize(block, offset + int32_t(length))) return status;
    BlockEntry entry = Fields({dataBlocks.GetPtr(block), kBlockEntrySize}).Get<BlockEntry>();
    ++entry.itemCount;
    entry.size = dataBlocks.GetSize(block);
    std::ranges::copy(FieldWriter()(entry).Written(), dataBlocks.GetPtr(block));
    record.dataRef = uint32_t(block - 1) << 16 | uint32_t(offset);
    record.dataLength = int32_t(length);
    data = dataBlocks.GetDataPtr(block) + offset;
    return kNoError;
}

Status LegacyDocState::AddObjectData(ObjectRecord& record, Bytes data) {
    uint8_t* place = nullptr;
    const Status status = ReserveObjectData(record, int64_t(data.size()), place);
    if (!status) std::ranges::copy(data, place);
    return status;
}

Status LegacyDocState::AppendObjectRecord(const ObjectRecord& record) {
    if (docRecord.recordCount == kMostRecords) return kTooManyRecords;
    const int32_t old = objectTable.GetSize();
    if (const Status status = objectTable.SetSize(RecordOffset(docRecord.recordCount + 1))) return status;
    std::fill(objectTable.GetPtr() + old, objectTable.GetPtr() + objectTable.GetSize(), 0);
    PutLegacyObject(docRecord.recordCount++, record);
    return kNoError;
}

void LegacyDocState::PutLegacyObject(int32_t number, const ObjectRecord& record) {
    FieldWriter fields(isMacFile);
    fields.At(kObjectRecordSize).At(0)(record);
    std::ranges::copy(fields.Written(), objectTable.GetPtr() + RecordOffset(number));
}

Status LegacyDocState::SetTable(AuxTable table, Bytes contents) {
    const Status status = auxTables.SetSize(table, int32_t(contents.size()));
    if (!status) std::ranges::copy(contents, auxTables.GetDataPtr(table));
    return status;
}

int16_t LegacyDocState::FindOrAddTableEntry(AuxTable table, Bytes entry) {
    const Bytes entries = Contents(auxTables, table);
    const size_t count = entries.size() / entry.size();
    for (size_t i = 0; i < count; ++i)
        if (std::ranges::equal(entries.subspan(i * entry.size(), entry.size()), entry)) return int16_t(i + 1);
    if (count >= INT16_MAX || auxTables.SetSize(table, int32_t(entries.size() + entry.size()))) return -1;
    std::ranges::copy(entry, auxTables.GetDataPtr(table) + entries.size());
    return int16_t(count + 1);
}

int16_t LegacyDocState::FindOrAddDash(const LegacyDash& dash) {
    return FindOrAddTableEntry(kDashTable, FieldWriter()(dash).At(kDashEntrySize).Written());
}
