// Macro sets of version 3.5, which the macros module hands over as a stream of records and one of data. They
// are put together as a document of one layer, which the reader converts.
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/legacydoc/Module/Requests.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <utility>

namespace {
constexpr int32_t kShare = 50; // percent of the work, for parsing and for converting
constexpr int32_t kGroupSpareBytes = 10, kFontBlockHeader = 8;

Bytes BlockBytes(AnyBlock block) {
    return {static_cast<const uint8_t*>(static_cast<void*>(block)),
            size_t(block ? host->GetBlockSize(block) : 0)};
}

// Everything in the stream of records takes a slot of a record's size.
class MacroParser {
public:
    MacroParser(Reader& reader, Bytes records, Bytes data)
        : reader(reader), state(reader.state), records(records, false), data(data, false) {}

    Status status = kNoError;

    // With all that is attached to it and its members. Answers its number.
    int16_t ReadMacroObject(int32_t depth) {
        ObjectRecord record = Slot().Get<ObjectRecord>();
        if (depth > kDeepestNesting) Fail(kNotSupported);
        if (!reader.progress.CountObject()) Fail(kUserCanceled);
        if (!status) Fail(state.AppendObjectRecord(record));
        if (status) return 0;
        const auto number = int16_t(state.docRecord.recordCount - 1);
        ReadMacroRecord(record);
        for (int16_t* link : {&record.furtherLink, &record.link, &record.pathLink, &record.chain})
            if (*link) *link = ReadMacroObject(depth + 1);
        if (record.type == kObjKindGroup) ReadMembers(record, depth + 1);
        state.PutLegacyObject(number, record);
        return number;
    }

private:
    void Fail(Status failure) {
        if (!status) status = failure;
    }
    FieldReader Slot() {
        FieldReader slot = records.Part(kObjectRecordSize);
        if (!records.IsWhole()) Fail(kNotSupported);
        return slot;
    }
    int16_t Checked(int16_t entry) {
        if (entry < 0) Fail(kNotSupported);
        return entry;
    }

    int32_t ReadColor() {
        const auto color = Slot().Get<LegacyColorRecord>();
        if (!(color.flags & kColorIsListed)) return 0;
        return Checked(state.FindOrAddTableEntry(kColorRecordTable, FieldWriter()(color).Written()));
    }

    void ReadLineEnd(ObjectRecord& record) {
        FieldWriter entry;
        entry.Put(Slot().Take(kLineEndEntrySize - 2)).At(kLineEndEntrySize);
        const auto index = uint16_t(Checked(state.FindOrAddTableEntry(kLineEndTable, entry.Written())) - 1);
        // A polygon names it in the first two bytes of its owner.
        if (record.type == kObjKindPolygon || record.type == kObjKindBezier)
            record.owner = OwnerCode(index & 0xFF) << 24 | OwnerCode(index >> 8) << 16;
    }

    // The record's data, and what it takes from tables.
    void ReadMacroRecord(ObjectRecord& record) {
        const bool isGroup = record.type == kObjKindGroup;
        if (record.owner == kOwnerPathText) record.owner = 0;
        if (!isGroup) {
            const Bytes own = data.Take(record.dataLength);
            Fail(data.IsWhole() ? state.AddObjectData(record, own) : kNotSupported);
        }
        if (IsDashed(record))
            record.dash =
                Checked(state.FindOrAddDash(ConvertDashRecord(ConvertDashRecord(Slot().Get<LegacyDash>()))));
        if (record.flags & kRecordHasLineEnd) ReadLineEnd(record);
        if (isGroup || !record.colorPair) return;
        const int32_t pen = ReadColor(), fill = ReadColor();
        record.colorPair =
            Checked(state.FindOrAddTableEntry(kColorPairTable, FieldWriter()(pen, fill).Written()));
    }

    void ReadMembers(ObjectRecord& group, int32_t depth) {
        const int16_t count = std::max<int16_t>(std::exchange(group.second, 0), 0);
        FieldWriter members;
        members(count);
        for (int16_t i = 0; i < count && !status; ++i) members(ReadMacroObject(depth));
        Fail(state.AddObjectData(group, members.Skip(kGroupSpareBytes).Written()));
    }

    Reader& reader;
    LegacyDocState& state;
    FieldReader records, data;
};

Status MakeTables(LegacyDocState& state, Bytes fonts) {
    Status status = state.ILegacyDocState();
    if (!status) status = Assign(state.colorTable, ModuleResource("CLUT", 1));
    if (!status) status = Assign(state.patterns, DefaultPatterns());
    if (!status && fonts.size() > kFontBlockHeader)
        status = state.SetTable(kFontTable, fonts.subspan(kFontBlockHeader));
    return status ? status : state.AddFixedRecords();
}

Status ConvertMembers(Reader& reader, const ObjectRecord& group) {
    reader.progress.SetObjectProgressTotal(reader.state.docRecord.recordCount - kFixedRecords, kShare);
    for (const int16_t number : reader.state.GetGroupMembers(group).value_or(std::vector<int16_t>())) {
        if (!reader.progress.CountObject()) return kUserCanceled;
        reader.progress.ShowObjectProgress(number);
        const std::optional<ObjectRecord> record = reader.state.GetLegacyObject(number);
        if (record && ConvertRecord(reader, number, *record).outcome == Outcome::Failed) return kOutOfMemory;
    }
    RelinkConnectors(reader);
    RegisterTextFlows(reader);
    return kNoError;
}
} // namespace

Status ConvertMacroSet(AnyBlock records, AnyBlock data, AnyBlock fonts, bool isFromMac) {
    if (isFromMac) return kNotSupported;
    Reader reader;
    host->SetProgressText(LoadResString(kTextLoadingMacroSet));
    host->BeginWaitCursor();
    const OnExit endWait(host->EndWaitCursor);
    if (MakeTables(reader.state, BlockBytes(fonts))) return kOutOfMemory;
    reader.progress.ShowProgressText(kTextConvertingMacros);
    reader.progress.SetObjectProgressTotal(int32_t(BlockBytes(records).size() / kObjectRecordSize), kShare);
    reader.progress.ShowProgressText(kTextParsingObjects);
    MacroParser parser(reader, BlockBytes(records), BlockBytes(data));
    const std::optional<ObjectRecord> first = reader.state.GetLegacyObject(parser.ReadMacroObject(0));
    if (parser.status || !first) return parser.status;
    if (first->type == kObjKindGroup)
        if (const Status status = ConvertMembers(reader, *first)) return status;
    reader.SendMissingToolCodes();
    return kNoError;
}
