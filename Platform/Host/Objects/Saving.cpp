#include "Platform/Host/Objects/Saving.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/Streams.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Attributes/Attributes.h"
#include "Platform/Host/Links/Reports.h"
#include "Platform/Host/Objects/Parts.h"
#include "Platform/Host/Objects/Table.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"

#include <algorithm>
#include <utility>

namespace {
constexpr uint32_t kMark = 0x626F765A; // "Zvob"
constexpr int32_t kVersion = 2;
struct SavedHeader {
    uint32_t mark;
    int32_t version;
    SavedObjectInfo info;
};
constexpr int kDeepest = 200; // groups in groups

struct Savings {
    std::map<std::pair<int16_t, OwnerCode>, ContentsStore> stores;
    // While an owner writes or reads its object's data.
    ObjectWriter* writer = nullptr;
    ObjectReader* reader = nullptr;
};

void WriteAttribute(const Attribute& attribute, ObjectWriter& writer) {
    writer.Value(attribute.kind);
    writer.Block(attribute.data);
    writer.Text(attribute.name);
    writer.Value(attribute.dash.value_or(DashRecord{}));
    writer.Block(attribute.startArrow);
    writer.Block(attribute.endArrow);
}

std::vector<uint8_t> Copied(std::span<const uint8_t> bytes) {
    return {bytes.begin(), bytes.end()};
}

AttributeRef ReadAttribute(ObjectReader& reader) {
    Attribute attribute;
    attribute.kind = reader.Value<uint32_t>();
    attribute.data = Copied(reader.Block());
    attribute.name = reader.Text();
    if (const auto dash = reader.Value<DashRecord>();
        dash.count > 0 && dash.count <= int16_t(std::size(dash.lengths)))
        attribute.dash = dash;
    attribute.startArrow = Copied(reader.Block());
    attribute.endArrow = Copied(reader.Block());
    const size_t size = attribute.data.size();
    if (attribute.kind == kFillColor && size != sizeof(ColorSpec) && size != sizeof(PenRecord)) reader.Fail();
    return reader.IsGood() ? AddAttribute(std::move(attribute)) : AttributeRef{};
}

template <class Optional> void WriteOptional(const Optional& value, ObjectWriter& writer) {
    writer.Value(bool(value));
    if (value) writer.Value(*value);
}

template <class T> std::optional<T> ReadOptional(ObjectReader& reader) {
    return reader.Value<uint8_t>() ? std::optional(reader.Value<T>()) : std::nullopt;
}

void WriteStyle(const ObjectExtras& extras, ObjectWriter& writer) {
    const ObjectStyleRecord* style = host->GetObjectStyleRecord(extras.style);
    const bool isFollowed = style && !style->hidden;
    writer.Value(isFollowed);
    if (!isFollowed) return;
    writer.Value(extras.styleMask);
    writer.Text(style->name);
    writer.Value(style->mask);
    for (const AttributeRef part : {style->pen, style->fill, style->lineStyle})
        writer.Value(writer.NumberOf(part));
}

AttributeRef FindStyle(const char* name) {
    for (AttributeRef style = host->FirstObjectStyle(); style; style = host->NextObjectStyle(style))
        if (const ObjectStyleRecord& record = *host->GetObjectStyleRecord(style);
            !record.hidden && !std::strcmp(record.name, name))
            return style;
    return {};
}

// A style that the document has already under the name holds; others join its list.
void ReadStyle(ObjectExtras& extras, ObjectReader& reader) {
    if (!reader.Value<uint8_t>()) return;
    ObjectStyleRecord record{};
    extras.styleMask = reader.Value<uint32_t>();
    reader.Text().copy(record.name, sizeof(record.name) - 1);
    record.mask = reader.Value<uint32_t>();
    for (AttributeRef* part : {&record.pen, &record.fill, &record.lineStyle})
        *part = reader.AttributeOf(reader.Value<int32_t>());
    if (!reader.IsGood()) return;
    const AttributeRef known = FindStyle(record.name);
    SetAttribute(extras.style, known ? known : host->CreateObjectStyle(&record));
}

void WriteExtras(const ObjectExtras& extras, ObjectWriter& writer) {
    WriteOptional(extras.matrix, writer);
    for (const auto& matrix : extras.paintMatrices) WriteOptional(matrix, writer);
    for (const auto& box : extras.paintBoxes) WriteOptional(box, writer);
    writer.Text(extras.name);
    writer.Value(extras.transparency.opacity);
    writer.Value(extras.transparency.transferMode);
    writer.Value(extras.rotationOffset);
    writer.Value(extras.clipPath);
    writer.Value(extras.next);
    WriteStyle(extras, writer);
    writer.Value(extras.toolDataOwner);
    writer.Block(extras.toolData);
    const Object* mask = FindObject(extras.mask);
    writer.Value(mask != nullptr);
    if (mask) WriteObject(*mask, writer);
}

Object* ReadAt(ObjectReader& reader, int depth);

void ReadExtras(ObjectExtras& extras, ObjectReader& reader, int depth) {
    extras.matrix = ReadOptional<Matrix>(reader);
    for (auto& matrix : extras.paintMatrices) matrix = ReadOptional<Matrix>(reader);
    for (auto& box : extras.paintBoxes) box = ReadOptional<BoxGeometry>(reader);
    extras.name = reader.Text();
    extras.transparency.opacity = reader.Value<uint8_t>();
    extras.transparency.transferMode = reader.Value<int16_t>();
    extras.rotationOffset = reader.Value<ZVFixedPoint>();
    extras.clipPath = reader.Value<ObjectRef>(); // these two are put right at the end
    extras.next = reader.Value<ObjectRef>();
    ReadStyle(extras, reader);
    extras.toolDataOwner = reader.Value<OwnerCode>();
    extras.toolData = Copied(reader.Block());
    if (reader.Value<uint8_t>())
        if (const Object* mask = ReadAt(reader, depth + 1)) extras.mask = mask->reference;
}

// An owner saves its object's data itself, since it may name attributes; the data as it is serves when it
// doesn't.
std::vector<uint8_t> DataOf(const Object& object, ObjectWriter& writer) {
    const int16_t tool = PlainKind(object) == kObjKindTool ? host->FindToolIndex(object.owner) : int16_t(-1);
    if (tool >= 0) {
        AnyBlock block;
        ObjectDataParams params{object.reference, 0, {}, {}, kNoError};
        if (host->NewBlockStream(&params.stream, &block) == kNoError) {
            ObjectWriter* const outer = std::exchange(State<Savings>().writer, &writer);
            host->CallTool(tool, nullptr, kMsgPrepareObjectWrite, &params);
            const bool isAnswered = host->CallTool(tool, nullptr, kMsgWriteObjectData, &params);
            State<Savings>().writer = outer;
            const Status status = host->CloseOutputFile(params.stream, params.status);
            host->DisposeFileReference(params.stream);
            const auto* const bytes = static_cast<const uint8_t*>(static_cast<void*>(block));
            std::vector<uint8_t> written;
            if (block) written.assign(bytes, bytes + host->GetBlockSize(block));
            host->DisposeBlock(block);
            if (isAnswered && !status) return written;
        }
    }
    return object.data ? std::vector<uint8_t>(&object.data[0], &object.data[object.dataSize])
                       : std::vector<uint8_t>();
}

bool ReadData(Object& object, std::span<const uint8_t> saved, ObjectReader& reader) {
    const int16_t tool = PlainKind(object) == kObjKindTool ? host->FindToolIndex(object.owner) : int16_t(-1);
    if (tool >= 0 && !saved.empty()) {
        ObjectDataParams params{object.reference, int32_t(saved.size()), {}, {}, kNoError};
        if (host->OpenMemoryInputStream(&params.stream, saved.data(), uint32_t(saved.size())) != kNoError)
            return false;
        ObjectReader* const outer = std::exchange(State<Savings>().reader, &reader);
        const bool isAnswered = host->CallTool(tool, nullptr, kMsgReadObjectData, &params);
        State<Savings>().reader = outer;
        host->CloseInputFile(params.stream);
        if (isAnswered) return true;
    }
    return saved.empty() || StoreData(object, saved.data(), int32_t(saved.size()));
}

const ContentsStore* FindStore(const Object& object) {
    const auto& stores = State<Savings>().stores;
    const auto found = stores.find({PlainKind(object), object.owner});
    return found == stores.end() ? nullptr : &found->second;
}

void WriteAt(const Object& object, ObjectWriter& writer) {
    const ObjectHeader& header = object.header;
    writer.Value(header.kind);
    writer.Value(object.reference);
    writer.Value(header.flags & ~kObjectEdited);
    writer.Value(header.localBounds);
    for (const AttributeRef attribute : {header.fill, header.pen, header.lineStyle})
        writer.Value(writer.NumberOf(attribute));
    writer.Bytes(object.values, sizeof(object.values));
    writer.Value(object.owner);
    writer.Value(object.extras != nullptr);
    if (object.extras) WriteExtras(*object.extras, writer);
    writer.Block(DataOf(object, writer));
    if (const ContentsStore* store = FindStore(object)) store->write(object, writer);
    writer.Value(object.members ? object.members->Count() : 0);
    if (object.members)
        for (const Object& member : *object.members) WriteAt(member, writer);
}

bool ReadParts(Object& object, ObjectReader& reader, int depth);

Object* ReadAt(ObjectReader& reader, int depth) {
    if (depth > kDeepest) reader.Fail();
    if (!reader.IsGood()) return nullptr;
    Object* object = MakeObject(reader.Value<int16_t>());
    if (!object || ReadParts(*object, reader, depth)) return object;
    FreeObject(*object);
    return nullptr;
}

bool ReadParts(Object& object, ObjectReader& reader, int depth) {
    ObjectHeader& header = object.header;
    reader.pairs.push_back({reader.Value<ObjectRef>(), object.reference});
    header.flags = reader.Value<uint32_t>();
    header.localBounds = reader.Value<FixedRect>();
    for (AttributeRef* attribute : {&header.fill, &header.pen, &header.lineStyle})
        SetAttribute(*attribute, reader.AttributeOf(reader.Value<int32_t>()));
    for (Fixed& value : object.values) value = reader.Value<Fixed>();
    object.owner = reader.Value<OwnerCode>();
    if (reader.Value<uint8_t>()) ReadExtras(ExtrasOf(object), reader, depth);
    const auto data = reader.Block();
    if (!reader.IsGood() || !ReadData(object, data, reader)) return false;
    if (const ContentsStore* store = FindStore(object); store && !store->read(object, reader)) return false;
    const int32_t count = reader.Value<int32_t>();
    const int16_t kind = PlainKind(object);
    if (kind == kObjKindGroup || kind == kObjKindComposite) object.members = std::make_unique<ObjectOrder>();
    if (count < 0 || (count > 0 && !object.members)) return false;
    object.boundsAreStale = count > 0;
    for (int32_t i = 0; i < count; ++i) {
        Object* member = ReadAt(reader, depth + 1);
        if (!member) return false;
        member->group = &object;
        object.members->Insert(i, *member);
    }
    return reader.IsGood();
}

int32_t CountAll(const Object& object) {
    int32_t count = 1;
    if (object.members)
        for (const Object& member : *object.members) count += CountAll(member);
    return count;
}

// Zeros when it isn't a saved object, or not all of one.
SavedObjectInfo InfoOf(std::span<const uint8_t> saved) {
    SavedHeader header{};
    if (saved.size() >= sizeof(header)) std::memcpy(&header, saved.data(), sizeof(header));
    const bool isWhole = header.mark == kMark && header.version == kVersion &&
                         header.info.size >= int32_t(sizeof(header)) &&
                         size_t(header.info.size) <= saved.size();
    return isWhole ? header.info : SavedObjectInfo{};
}

std::span<const uint8_t> BytesIn(AnyBlock saved) {
    if (!saved) return {};
    return {static_cast<const uint8_t*>(static_cast<void*>(saved)), size_t(host->GetBlockSize(saved))};
}

Status SerializeObject(ObjectRef reference, AnyBlock* result) {
    *result = nullptr;
    const Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    ObjectWriter writer;
    WriteObject(*object, writer);
    std::vector<ObjectRef> objects{reference};
    if (object->members) ListObjects(*object->members, true, objects);
    WriteLinks(objects, writer);
    const std::vector<uint8_t> saved = writer.Finish(*object);
    if (const Status status = host->NewBlock(result, int64_t(saved.size()))) return status;
    host->MoveBytes(saved.data(), *result, int64_t(saved.size()));
    return kNoError;
}

ObjectRef DeserializeObject(AnyBlock saved) {
    ObjectReader reader(BytesIn(saved));
    Object* object = ReadObject(reader);
    if (!object) return kNoObject;
    ReadLinks(reader);
    if (reader.IsGood()) return object->reference;
    host->DisposeObject(object->reference);
    return kNoObject;
}

ObjectRef NewObjectFromData(AnyBlock saved, const FixedRect* bounds) {
    const ObjectRef object = host->DeserializeObject(saved);
    if (object == kNoObject) return object;
    host->InsertObject(object);
    host->FitObjectToRect(object, bounds);
    return object;
}

void GetSavedObjectInfo(AnyBlock saved, SavedObjectInfo* info) {
    *info = InfoOf(BytesIn(saved));
}

bool SwapObjectBlockBytes(AnyBlock saved) {
    return ObjectReader(BytesIn(saved)).IsGood();
}

int32_t GetWriteIndex(AttributeRef attribute) {
    ObjectWriter* writer = State<Savings>().writer;
    return writer ? writer->NumberOf(attribute) : -1;
}

AttributeRef ReadStoredAttribute(StreamRef, int32_t number) {
    const ObjectReader* reader = State<Savings>().reader;
    const AttributeRef attribute = reader ? reader->AttributeOf(number) : AttributeRef{};
    host->RetainAttribute(attribute);
    return attribute;
}
} // namespace

void ObjectWriter::Block(std::span<const uint8_t> bytes) {
    Value(uint32_t(bytes.size()));
    Bytes(bytes.data(), bytes.size());
}

void ObjectWriter::Text(const std::string& text) {
    Block({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

int32_t ObjectWriter::NumberOf(AttributeRef attribute) {
    if (!FindAttribute(attribute)) return -1;
    const auto [known, isNew] = numbers.try_emplace(attribute.value, int32_t(attributes.size()));
    if (isNew) attributes.push_back(attribute);
    return known->second;
}

std::vector<uint8_t> ObjectWriter::Finish(const Object& object) const {
    SavedHeader header{kMark, kVersion, {0, CountAll(object), object.header.kind}};
    ObjectWriter whole;
    whole.Value(header);
    whole.Value(uint32_t(attributes.size()));
    for (const AttributeRef attribute : attributes) WriteAttribute(*FindAttribute(attribute), whole);
    whole.Bytes(body.data(), body.size());
    header.info.size = int32_t(whole.body.size());
    std::memcpy(whole.body.data(), &header, sizeof(header));
    return std::move(whole.body);
}

ObjectReader::ObjectReader(std::span<const uint8_t> saved) : rest(saved.first(size_t(InfoOf(saved).size))) {
    Value<SavedHeader>();
    for (auto left = Value<uint32_t>(); left > 0 && isGood; --left)
        attributes.push_back(ReadAttribute(*this));
}

ObjectReader::~ObjectReader() {
    for (const AttributeRef attribute : attributes) host->ReleaseAttribute(attribute);
}

std::span<const uint8_t> ObjectReader::Bytes(size_t size) {
    if (size > rest.size()) Fail();
    if (!isGood) return {};
    const auto bytes = rest.first(size);
    rest = rest.subspan(size);
    return bytes;
}

std::span<const uint8_t> ObjectReader::Block() {
    return Bytes(Value<uint32_t>());
}

std::string ObjectReader::Text() {
    const auto bytes = Block();
    return {bytes.begin(), bytes.end()};
}

AttributeRef ObjectReader::AttributeOf(int32_t number) const {
    return size_t(number) < attributes.size() ? attributes[size_t(number)] : AttributeRef{};
}

void WriteObject(const Object& object, ObjectWriter& writer) {
    WriteAt(object, writer);
}

Object* ReadObject(ObjectReader& reader) {
    const size_t first = reader.pairs.size();
    Object* object = ReadAt(reader, 0);
    // References among the objects that came together get their new numbers; others lead nowhere.
    std::map<int32_t, ObjectRef> renewed;
    for (size_t i = first; i < reader.pairs.size(); ++i)
        renewed[reader.pairs[i].original.value] = reader.pairs[i].copy;
    const auto renew = [&](ObjectRef& reference) {
        const auto found = renewed.find(reference.value);
        reference = found == renewed.end() ? kNoObject : found->second;
    };
    for (const auto& [old, reference] : renewed)
        if (Object* read = FindObject(reference); read && read->extras) {
            renew(read->extras->clipPath);
            renew(read->extras->next);
            if (Object* clip = FindObject(read->extras->clipPath)) ExtrasOf(*clip).isClipPath = true;
        }
    return object;
}

void StoreContentsOf(int16_t kind, OwnerCode owner, ContentsStore store) {
    State<Savings>().stores[{kind, owner}] = store;
}

void BuildSaving(HostProcs& procs) {
    procs.SerializeObject = SerializeObject;
    procs.DeserializeObject = DeserializeObject;
    procs.NewObjectFromData = NewObjectFromData;
    procs.GetSavedObjectInfo = GetSavedObjectInfo;
    procs.SwapObjectBlockBytes = SwapObjectBlockBytes;
    procs.GetFillWriteIndex = GetWriteIndex;
    procs.GetLineStyleWriteIndex = GetWriteIndex;
    procs.ReadFillAttribute = ReadStoredAttribute;
    procs.ReadLineStyleAttribute = ReadStoredAttribute;
}
