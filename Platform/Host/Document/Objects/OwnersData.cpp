#include "Platform/Host/Document/Objects/OwnersData.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Stream.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>
#include <utility>

namespace {
// What an owner wrote for an object. It names attributes by their place in a list of its own, so that it
// holds in any document that it is saved to.
struct OwnersRecord : ObjectContents {
    std::vector<uint8_t> bytes;
    std::vector<AttributeRef> attributes; // with a reference each

    OwnersRecord() = default;
    OwnersRecord(const OwnersRecord& other) : bytes(other.bytes) {
        for (const AttributeRef attribute : other.attributes) Add(attribute);
    }
    ~OwnersRecord() override {
        for (const AttributeRef attribute : attributes) ReleaseAttribute(attribute);
    }
    std::unique_ptr<ObjectContents> Copy() const override { return std::make_unique<OwnersRecord>(*this); }

    void Add(AttributeRef attribute) {
        RetainAttribute(attribute);
        attributes.push_back(attribute);
    }
};

struct InUse {
    OwnersRecord* record = nullptr; // while its owner writes or reads it
    const ObjectMap* map = nullptr;
};

bool IsOfModule(const Object& object) {
    return PlainKind(object) == kObjKindTool && object.owner != kOwnerPaint;
}

int32_t CallAbout(OwnersRecord& record, int16_t tool, uint32_t message, ObjectDataParams& params) {
    OwnersRecord* const outer = std::exchange(State<InUse>().record, &record);
    const int32_t answer = CallTool(tool, nullptr, message, &params);
    State<InUse>().record = outer;
    return answer;
}

void WriteRecord(const OwnersRecord& record, ObjectWriter& writer) {
    writer.Value(true);
    writer.Block(record.bytes);
    writer.Count(record.attributes.size());
    for (const AttributeRef attribute : record.attributes) writer.Attribute(attribute);
}

// False when the owner leaves the writing to the host.
bool HaveOwnerWrite(const Object& object, int16_t tool, ObjectWriter& writer) {
    OwnersRecord record;
    bool isAnswered = false;
    auto bytes = WrittenBy([&](StreamRef stream) {
        ObjectDataParams params{object.reference, 0, stream, {}, kNoError};
        CallAbout(record, tool, kMsgPrepareObjectWrite, params);
        isAnswered = CallAbout(record, tool, kMsgWriteObjectData, params);
        return params.status == kNoError;
    });
    if (!bytes) writer.failedOwner = object.owner;
    if (!bytes || !isAnswered) return false;
    record.bytes = std::move(*bytes);
    WriteRecord(record, writer);
    return true;
}

void SwapInPlace(Object& object, int16_t tool) {
    ObjectRef reference = object.reference;
    CallTool(tool, nullptr, kMsgSwapObjectBytes, &reference);
}

// An owner swaps the record before it reads it, or else the object afterwards.
bool HaveOwnerRead(Object& object, int16_t tool, OwnersRecord& record, bool hasForeignOrder) {
    SwapDataParams swap{record.bytes.data(), int32_t(record.bytes.size())};
    if (hasForeignOrder && CallTool(tool, nullptr, kMsgSwapObjectData, &swap)) hasForeignOrder = false;
    const bool isRead = IsReadBy(record.bytes, [&](StreamRef stream) {
        ObjectDataParams params{object.reference, swap.size, stream, {}, kNoError};
        return CallAbout(record, tool, kMsgReadObjectData, params) && params.status == kNoError;
    });
    if (isRead && hasForeignOrder) SwapInPlace(object, tool);
    return isRead;
}

int32_t GetWriteIndex(AttributeRef attribute) {
    OwnersRecord* record = State<InUse>().record;
    if (!record || !FindAttribute(attribute)) return -1;
    const size_t index =
        size_t(std::ranges::find(record->attributes, attribute) - record->attributes.begin());
    if (index == record->attributes.size()) record->Add(attribute);
    return int32_t(index);
}

AttributeRef ReadStoredAttribute(StreamRef, int32_t index) {
    const OwnersRecord* record = State<InUse>().record;
    if (!record || size_t(index) >= record->attributes.size()) return {};
    RetainAttribute(record->attributes[size_t(index)]);
    return record->attributes[size_t(index)];
}
} // namespace

ObjectRef MapObjectReference(ObjectMapRef, ObjectRef object) {
    const ObjectMap* map = State<InUse>().map;
    return map ? map->Find(object) : kNoObject;
}

void WriteObjectData(const Object& object, ObjectWriter& writer) {
    if (const auto* unread = dynamic_cast<const OwnersRecord*>(object.contents.get())) {
        WriteRecord(*unread, writer);
        return;
    }
    const int16_t tool = IsOfModule(object) ? FindToolIndex(object.owner) : int16_t(-1);
    if (tool >= 0 && HaveOwnerWrite(object, tool, writer)) return;
    writer.Value(false);
    writer.Block({static_cast<const uint8_t*>(object.data), object.data ? size_t(object.dataSize) : 0});
}

void ReadObjectData(Object& object, ObjectReader& reader) {
    const bool isRecord = reader.Flag();
    const auto bytes = reader.Block();
    const int16_t tool = IsOfModule(object) ? reader.ToolOf(object.owner) : int16_t(-1);
    const bool hasForeignOrder = reader.HasForeignOrder(object.owner);
    if (!isRecord) {
        if (!StoreData(object, bytes.data(), int32_t(bytes.size()))) reader.Fail();
        if (reader.IsGood() && tool >= 0 && hasForeignOrder) SwapInPlace(object, tool);
        return;
    }
    auto record = std::make_unique<OwnersRecord>();
    record->bytes.assign(bytes.begin(), bytes.end());
    reader.Each([&] { record->Add(reader.Attribute()); });
    if (!IsOfModule(object)) reader.Fail();
    if (!reader.IsGood()) return;
    if (tool < 0)
        object.contents = std::move(record);
    else if (!HaveOwnerRead(object, tool, *record, hasForeignOrder))
        reader.FailBy(object.owner);
}

std::optional<std::vector<uint8_t>> WrittenBy(const std::function<bool(StreamRef)>& write) {
    AnyBlock block;
    StreamRef stream;
    if (NewBlockStream(&stream, &block) != kNoError) return std::nullopt;
    std::optional<std::vector<uint8_t>> written;
    if (write(stream) && !HasFailed(stream)) {
        const uint8_t* const bytes = Block<uint8_t>(block);
        written.emplace(bytes, bytes + GetOutputFilePosition(stream));
    }
    DisposeFileReference(stream);
    DisposeBlock(block);
    return written;
}

bool IsReadBy(std::span<const uint8_t> bytes, const std::function<bool(StreamRef)>& read) {
    StreamRef stream;
    if (OpenMemoryInputStream(&stream, bytes.data(), uint32_t(bytes.size())) != kNoError) return false;
    const bool isRead = read(stream) && !HasFailed(stream);
    CloseInputFile(stream);
    return isRead;
}

void SwapOwnersRecord(ObjectReader& reader, OwnerCode owner, uint32_t message, std::span<uint8_t> record) {
    const int16_t tool = reader.ToolOf(owner);
    if (tool < 0 || record.empty() || !reader.HasForeignOrder(owner)) return;
    int32_t size = int32_t(record.size());
    CallTool(tool, &size, message, record.data());
}

MapInUse::MapInUse(const ObjectMap& map) : former(std::exchange(State<InUse>().map, &map)) {}

MapInUse::~MapInUse() {
    State<InUse>().map = former;
}

bool MapInUse::Exists() {
    return State<InUse>().map;
}

void BuildOwnersData(HostProcs& procs) {
    procs.GetFillWriteIndex = GetWriteIndex;
    procs.GetLineStyleWriteIndex = GetWriteIndex;
    procs.ReadFillAttribute = ReadStoredAttribute;
    procs.ReadLineStyleAttribute = ReadStoredAttribute;
    procs.MapObjectReference = MapObjectReference;
}
