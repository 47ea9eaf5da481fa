// What modules keep in a document: their records, and the data that each record has the host ask them for.
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Documents/File/SavedDocument.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tools/Modules.h"

namespace {
struct AbsentByDocument {
    std::map<int32_t, AbsentOwners> all;
};

std::optional<std::vector<uint8_t>> DataFor(const Document& document, const DocResource& record) {
    const int16_t tool = FindToolIndex(record.type);
    if (tool < 0) {
        AbsentOwners& absent = AbsentOwnersOf(document);
        return absent.contains(record.type) ? absent[record.type].documentData[record.number]
                                            : std::vector<uint8_t>();
    }
    DocumentDataParams params{record.number, 0, {}, {}, 0, 0};
    CallTool(tool, nullptr, kMsgGetDocumentDataSize, &params);
    if (params.size <= 0) return std::vector<uint8_t>();
    return WrittenBy([&](StreamRef stream) {
        params = {record.number, params.size, stream, {}, 0, 0};
        CallTool(tool, nullptr, kMsgWriteDocumentData, &params);
        return params.succeeded || !params.answered;
    });
}

void ReadRecord(ObjectReader& reader) {
    const auto owner = reader.Value<OwnerCode>();
    const auto number = reader.Value<int32_t>();
    std::vector<uint8_t> bytes = reader.CopiedBlock(), data = reader.CopiedBlock();
    if (!reader.IsGood()) return;
    const DocResourceRef resource = NewDocResource(owner, number);
    Document& document = *CurrentDocument();
    document.resources[resource.value].data = std::move(bytes);
    const int16_t tool = reader.ToolOf(owner);
    if (tool < 0) {
        reader.absentWithReferences.insert(owner);
        AbsentOwnersOf(document)[owner].documentData[number] = std::move(data);
        return;
    }
    const auto read = [&](StreamRef stream) {
        const MapInUse map(reader.ObjectsOf(owner));
        DocumentDataParams params{number, int32_t(data.size()), stream, resource, 0, 0};
        CallTool(tool, nullptr, kMsgReadDocumentData, &params);
        return params.succeeded || !params.answered;
    };
    if (!data.empty() && !IsReadBy(data, read)) reader.FailBy(owner);
    DocumentDataParams swap{number, 0, {}, resource, 0, 0};
    if (reader.IsGood() && reader.HasForeignOrder(owner))
        CallTool(tool, nullptr, kMsgSwapDocumentData, &swap);
}
} // namespace

void WriteModuleRecords(const Document& document, ObjectWriter& writer) {
    const auto records = document.resources; // a module may make or remove one while it is asked
    writer.Count(records.size());
    for (const auto& [reference, record] : records) {
        writer.Value(record.type);
        writer.Value(record.number);
        writer.Block(record.data);
        if (const auto data = DataFor(document, record))
            writer.Block(*data);
        else
            writer.failedOwner = record.type;
    }
}

void ReadModuleRecords(ObjectReader& reader) {
    reader.Each([&] { ReadRecord(reader); });
}

AbsentOwners& AbsentOwnersOf(const Document& document) {
    return State<AbsentByDocument>().all[document.reference.value];
}

void WriteAbsentOwners(const Document& document, ObjectWriter& writer) {
    const AbsentOwners& owners = AbsentOwnersOf(document);
    writer.Count(owners.size());
    for (const auto& [code, owner] : owners) {
        writer.Value(code);
        writer.Value(owner.hasForeignOrder == (GetNativeByteOrder() == kLittleEndian) ? kBigEndian
                                                                                      : kLittleEndian);
        writer.Count(owner.objects.Pairs().size());
        for (const ObjectPair& pair : owner.objects.Pairs()) writer.Value(pair);
    }
}

void ReadAbsentOwners(ObjectReader& reader) {
    reader.Each([&] {
        AbsentOwner& owner = reader.formerlyAbsent[reader.Value<OwnerCode>()];
        owner.hasForeignOrder = reader.Value<int16_t>() != GetNativeByteOrder();
        reader.Each([&] {
            const auto pair = reader.Value<ObjectPair>();
            owner.objects.Add(pair.original, pair.copy);
        });
    });
}

void RenewAbsentOwners(ObjectReader& reader) {
    for (auto& [code, owner] : reader.formerlyAbsent) {
        ObjectMap renewed;
        for (const auto& [known, saved] : owner.objects.Pairs())
            if (const ObjectRef now = reader.objects.Find(saved); now != kNoObject) renewed.Add(known, now);
        owner.objects = std::move(renewed);
    }
}

void KeepAbsentOwners(const Document& document, const ObjectReader& reader) {
    for (const OwnerCode code : reader.absent) {
        AbsentOwner& owner = AbsentOwnersOf(document)[code];
        owner.hasForeignOrder = reader.HasForeignOrder(code);
        if (reader.absentWithReferences.contains(code)) owner.objects = reader.ObjectsOf(code);
    }
}
