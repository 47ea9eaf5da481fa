// A version 3.5 document in memory, in the byte order of its file. The reader fills it from a file, the
// writer and the conversion of macro sets record by record.
#pragma once

#include "TOOLPROJ/legacydoc/Format/DocumentRecords.h"
#include "TOOLPROJ/legacydoc/Library/Elements.h"

#include <optional>

// The elements of LegacyDocState.auxTables.
enum AuxTable {
    kDashTable = 1,
    kColorRecordTable,
    kLineEndTable,
    kColorPairTable,
    kFontTable,
    kAuxTables = 6
};

constexpr int16_t kFixedRecords = 3; // every file begins with these, which are no objects

// As many as the largest object table of a Windows file holds.
constexpr int16_t kMostRecords = 32765;
constexpr Status kTooManyRecords = -1;

inline Bytes Contents(const CStorage& storage) {
    return {storage.GetPtr(), size_t(storage.GetSize())};
}
inline Bytes Contents(const CDualArray& array, int32_t index) {
    return {array.GetDataPtr(index), size_t(array.GetSize(index))};
}

struct LegacyDocState {
    Status ILegacyDocState(); // all empty

    // Reading. Whatever a number names that the file doesn't have comes back empty.
    FieldReader Fields(Bytes bytes) const { return {bytes, isMacFile}; }
    std::string Characters(const std::string& text) const; // in the machine's own code page
    std::string Name(Bytes field) const;                   // of a macro or a style
    std::optional<ObjectRecord> GetLegacyObject(int32_t number) const;
    FieldReader GetLegacyObjectData(const ObjectRecord& record) const;
    FixedRect GetRecordBounds(const ObjectRecord& record) const;
    std::optional<std::vector<int16_t>> GetGroupMembers(const ObjectRecord& group) const;
    LayerRecord GetLayer(int32_t layer) const;
    std::vector<int16_t> GetLayerObjects(int32_t layer) const;
    FieldReader GetTableEntry(AuxTable table, int32_t entrySize, int32_t index) const; // from 1

    // The numbers of the records attached to one, in order; a chain that returns to itself ends there.
    std::vector<int16_t> GetChain(const ObjectRecord& record) const;

    // Document-level data of a Windows file, from its start to the end of the pool.
    FieldReader GetResourceData(OwnerCode owner, OwnerCode type, int16_t id) const;
    std::optional<int32_t> FindResourceEntry(OwnerCode owner, OwnerCode type, int16_t id) const; // its offset

    // Building, in the Windows form: the fixed records first, then each object's data and its record.
    Status AddFixedRecords(int32_t expectedObjects = 0);
    Status ReserveObjectData(ObjectRecord& record, int64_t length, uint8_t*& data);
    Status AddObjectData(ObjectRecord& record, Bytes data);
    Status AppendObjectRecord(const ObjectRecord& record); // its number is recordCount - 1 then
    void PutLegacyObject(int32_t number, const ObjectRecord& record);
    Status SetTable(AuxTable table, Bytes contents);

    // The number of an equal entry, from 1, which is appended when there is none; -1 when that fails.
    int16_t FindOrAddTableEntry(AuxTable table, Bytes entry);
    int16_t FindOrAddDash(const LegacyDash& dash);

    int64_t RecordOffset(int32_t number) const;

    bool isMacFile = false;
    LegacyHeader header;
    LegacyDocRecord docRecord{};
    CStorage objectTable;
    CStorage macObjectData;
    CDualArray dataBlocks; // a BlockEntry with its data
    CDualArray layers;     // a LayerRecord with its list of objects
    CStorage scaleTable, patterns, colorTable;
    CDualArray auxTables;
    CStorage resourceIndex, resourceData;

private:
    int32_t ChooseDataBlock(int64_t length) const;
};

Status Assign(CStorage& storage, Bytes contents);
