#include "Platform/Host/Document/Objects/Saving.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/Streams.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>
#include <utility>

namespace {
constexpr uint32_t kMark = 0x626F765A; // "Zvob"
constexpr int32_t kVersion = 4, kVersionWithTable = 3;
struct SavedHeader {
    uint32_t mark;
    int32_t version;
    SavedObjectInfo info;
};
constexpr int kDeepest = 200; // groups in groups

struct Savings {
    std::map<std::pair<int16_t, OwnerCode>, ContentsStore> stores;
};

void WriteAttribute(const Attribute& attribute, ObjectWriter& writer) {
    writer.Value(attribute.kind);
    writer.Block(attribute.data);
    writer.Text(attribute.name);
    writer.Value(attribute.dash.value_or(DashRecord{}));
    writer.Block(attribute.startArrow);
    writer.Block(attribute.endArrow);
}

// Line ends are read as the whole records that they say they are.
bool IsWholeLineEnd(const std::vector<uint8_t>& stored) {
    LineEndRecord end;
    if (stored.size() < sizeof(end)) return stored.empty();
    std::memcpy(&end, stored.data(), sizeof(end));
    return end.size >= 0 && size_t(end.size) <= stored.size();
}

AttributeRef ReadAttribute(ObjectReader& reader) {
    Attribute attribute;
    attribute.kind = reader.Value<uint32_t>();
    attribute.data = reader.CopiedBlock();
    attribute.name = reader.Text();
    if (const auto dash = reader.Value<DashRecord>();
        dash.count > 0 && dash.count <= int16_t(std::size(dash.lengths)))
        attribute.dash = dash;
    attribute.startArrow = reader.CopiedBlock();
    attribute.endArrow = reader.CopiedBlock();
    const size_t size = attribute.data.size();
    if (attribute.kind == kFillColor && size != sizeof(ColorSpec) && size != sizeof(PenRecord)) reader.Fail();
    if (!IsWholeLineEnd(attribute.startArrow) || !IsWholeLineEnd(attribute.endArrow)) reader.Fail();
    return reader.IsGood() ? AddAttribute(std::move(attribute)) : AttributeRef{};
}

void WriteStyle(const ObjectExtras& extras, ObjectWriter& writer) {
    const ObjectStyleRecord* style = GetObjectStyleRecord(extras.style);
    const bool isFollowed = style && !style->hidden;
    writer.Value(isFollowed);
    if (!isFollowed) return;
    writer.Value(extras.styleMask);
    WriteObjectStyle(*style, writer);
}

void ReadStyle(ObjectExtras& extras, ObjectReader& reader) {
    if (!reader.Flag()) return;
    extras.styleMask = reader.Value<uint32_t>();
    SetAttribute(extras.style, ReadObjectStyle(reader));
}

void WriteExtras(const ObjectExtras& extras, ObjectWriter& writer) {
    writer.Maybe(extras.matrix);
    for (const auto& matrix : extras.paintMatrices) writer.Maybe(matrix);
    for (const auto& box : extras.paintBoxes) writer.Maybe(box);
    writer.Text(extras.name);
    writer.Value(extras.transparency.opacity);
    writer.Value(extras.transparency.transferMode);
    writer.Value(extras.rotationOffset);
    writer.Value(extras.clipPath);
    writer.Value(extras.next);
    WriteStyle(extras, writer);
    writer.Value(extras.toolDataOwner);
    writer.Block(extras.toolData);
    uint8_t parts = 0; // a bit for each
    for (size_t i = 0; i < std::size(kObjectParts); ++i)
        if (FindObject(extras.*kObjectParts[i])) parts |= uint8_t(1 << i);
    writer.Value(parts);
    for (const auto part : kObjectParts)
        if (const Object* own = FindObject(extras.*part)) WriteObject(*own, writer);
}

Object* ReadAt(ObjectReader& reader, int depth);

void ReadExtras(ObjectExtras& extras, ObjectReader& reader, int depth) {
    extras.matrix = reader.Maybe<Matrix>();
    for (auto& matrix : extras.paintMatrices) matrix = reader.Maybe<Matrix>();
    for (auto& box : extras.paintBoxes) box = reader.Maybe<BoxGeometry>();
    extras.name = reader.Text();
    extras.transparency.opacity = reader.Value<uint8_t>();
    extras.transparency.transferMode = reader.Value<int16_t>();
    extras.rotationOffset = reader.Value<ZVFixedPoint>();
    extras.clipPath = reader.Value<ObjectRef>(); // these two are put right at the end
    extras.next = reader.Value<ObjectRef>();
    ReadStyle(extras, reader);
    extras.toolDataOwner = reader.Value<OwnerCode>();
    extras.toolData = reader.CopiedBlock();
    if (extras.toolDataOwner)
        SwapOwnersRecord(reader, extras.toolDataOwner, kMsgSwapToolData, extras.toolData);
    const auto parts = reader.Value<uint8_t>();
    for (size_t i = 0; i < std::size(kObjectParts); ++i)
        if (parts >> i & 1)
            if (const Object* own = ReadAt(reader, depth + 1)) extras.*kObjectParts[i] = own->reference;
}

const ContentsStore* FindStore(const Object& object) {
    const auto& stores = State<Savings>().stores;
    const auto found = stores.find({PlainKind(object), object.owner});
    return found == stores.end() ? nullptr : &found->second;
}

void WriteAt(const Object& object, ObjectWriter& writer) {
    const ObjectHeader& header = object.header;
    writer.NoteWritten(object.reference);
    writer.Value(header.kind);
    writer.Value(object.reference);
    writer.Value(IsHiddenPartner(object) ? header.flags : header.flags & ~kObjectEdited);
    writer.Value(header.localBounds);
    for (const AttributeRef attribute : {header.fill, header.pen, header.lineStyle})
        writer.Attribute(attribute);
    writer.Bytes(object.values, sizeof(object.values));
    writer.Value(object.owner);
    writer.Value(object.extras != nullptr);
    if (object.extras) WriteExtras(*object.extras, writer);
    WriteObjectData(object, writer);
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
    if (object && ReadParts(*object, reader, depth)) return object;
    reader.Fail();
    if (object) FreeObject(*object);
    return nullptr;
}

bool ReadParts(Object& object, ObjectReader& reader, int depth) {
    ObjectHeader& header = object.header;
    reader.objects.Add(reader.Value<ObjectRef>(), object.reference);
    header.flags = reader.Value<uint32_t>();
    header.localBounds = reader.Value<FixedRect>();
    for (AttributeRef* color : {&header.fill, &header.pen}) SetAttribute(*color, reader.Color());
    SetAttribute(header.lineStyle, reader.LineStyle());
    for (Fixed& value : object.values) value = reader.Value<Fixed>();
    object.owner = reader.Value<OwnerCode>();
    if (reader.Flag()) ReadExtras(ExtrasOf(object), reader, depth);
    ReadObjectData(object, reader);
    if (!reader.IsGood()) return false;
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

} // namespace

bool IsHiddenPartner(const Object& object) {
    return (object.header.flags & kObjectHiddenPath) == kObjectHiddenPath;
}

static bool IsKnown(const SavedHeader& header) {
    return header.mark == kMark && (header.version == kVersion || header.version == kVersionWithTable);
}

SavedObjectInfo InfoOf(std::span<const uint8_t> saved) {
    SavedHeader header{};
    if (saved.size() >= sizeof(header)) std::memcpy(&header, saved.data(), sizeof(header));
    const bool isWhole = IsKnown(header) && header.info.size >= int32_t(sizeof(header)) &&
                         size_t(header.info.size) <= saved.size();
    return isWhole ? header.info : SavedObjectInfo{};
}

void ObjectMap::Add(ObjectRef saved, ObjectRef now) {
    pairs.push_back({saved, now});
    bySaved[saved.value] = now;
}

ObjectRef ObjectMap::Find(ObjectRef saved) const {
    const auto found = bySaved.find(saved.value);
    return found == bySaved.end() ? kNoObject : found->second;
}

ObjectWriter::ObjectWriter(TakePiece takePiece) : takePiece(std::move(takePiece)) {
    Value(SavedHeader{kMark, kVersion, {}}); // Finish puts the rest in
}

void ObjectWriter::Block(std::span<const uint8_t> bytes) {
    Value(uint32_t(bytes.size()));
    Bytes(bytes.data(), bytes.size());
}

void ObjectWriter::Text(const std::string& text) {
    Block({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void ObjectWriter::NoteWritten(ObjectRef object) {
    objects.push_back(object);
    written.resize(std::max(written.size(), size_t(object.value) + 1));
    written[size_t(object.value)] = true;
}

void ObjectWriter::Attribute(AttributeRef reference) {
    const ::Attribute* const attribute = FindAttribute(reference);
    if (!attribute) return Value(int32_t(-1));
    const auto [known, isNew] = numbers.try_emplace(reference.value, int32_t(numbers.size()));
    Value(known->second);
    if (isNew) WriteAttribute(*attribute, *this);
}

std::vector<uint8_t> ObjectWriter::Finish(int16_t kind) {
    if (body.size() > INT32_MAX) return {};
    const SavedHeader header{kMark, kVersion, {int32_t(body.size()), int32_t(objects.size()), kind}};
    std::memcpy(body.data(), &header, sizeof(header));
    return std::move(body);
}

void ObjectWriter::PassOn() {
    takePiece(body);
    body.clear();
}

ObjectReader::ObjectReader(std::span<const uint8_t> saved) : rest(saved.first(size_t(InfoOf(saved).size))) {
    ReadHeader();
}

ObjectReader::ObjectReader(uint64_t size, GivePiece givePiece)
    : outside(size), givePiece(std::move(givePiece)) {
    ReadHeader();
}

ObjectReader::~ObjectReader() {
    for (const AttributeRef attribute : attributes) ReleaseAttribute(attribute);
}

void ObjectReader::ReadHeader() {
    const auto header = Value<SavedHeader>();
    if (!IsKnown(header)) Fail();
    hasTable = header.version == kVersionWithTable;
    if (hasTable) Each([&] { attributes.push_back(ReadAttribute(*this)); });
}

// Has at least so many bytes in memory, which are there.
void ObjectReader::Fetch(size_t size) {
    constexpr size_t kUsualSize = 1 << 20;
    const size_t kept = rest.size();
    std::copy(rest.begin(), rest.end(), fetched.begin());
    fetched.resize(size_t(std::min<uint64_t>(std::max(size, kUsualSize), Left())));
    const std::span<uint8_t> more = std::span(fetched).subspan(kept);
    if (!givePiece(more)) Fail();
    outside -= more.size();
    rest = fetched;
}

std::span<const uint8_t> ObjectReader::Bytes(size_t size) {
    if (size > Left()) Fail();
    if (isGood && size > rest.size()) Fetch(size);
    if (!isGood) return {};
    const auto bytes = rest.first(size);
    rest = rest.subspan(size);
    return bytes;
}

std::span<const uint8_t> ObjectReader::Block() {
    return Bytes(Value<uint32_t>());
}

std::vector<uint8_t> ObjectReader::CopiedBlock() {
    const auto bytes = Block();
    return {bytes.begin(), bytes.end()};
}

std::string ObjectReader::Text() {
    const auto bytes = Block();
    return {bytes.begin(), bytes.end()};
}

AttributeRef ObjectReader::Attribute() {
    const auto number = size_t(Value<int32_t>());
    if (number == attributes.size() && !hasTable && isGood) {
        attributes.push_back(ReadAttribute(*this));
        if (renewAttribute) renewAttribute(*this, attributes.back());
    }
    return number < attributes.size() ? attributes[number] : AttributeRef{};
}

void ObjectReader::RenewAttributes(Renew renew) {
    renewAttribute = renew;
    for (const AttributeRef attribute : attributes) renew(*this, attribute);
}

AttributeRef ObjectReader::AttributeOf(size_t hostsSize) {
    const AttributeRef attribute = Attribute();
    const uint32_t kind = GetFillKind(attribute);
    const auto size = size_t(GetFillRecordSize(attribute));
    if (kind == kFillColor ? size != hostsSize : kind == kFillNone && size && size < hostsSize) Fail();
    return attribute;
}

int16_t ObjectReader::ToolOf(OwnerCode owner) {
    const int16_t tool = FindToolIndex(owner);
    if (tool < 0) absent.insert(owner);
    return tool;
}

bool ObjectReader::HasForeignOrder(OwnerCode owner) const {
    const auto found = formerlyAbsent.find(owner);
    return found == formerlyAbsent.end() ? hasForeignOrder : found->second.hasForeignOrder;
}

const ObjectMap& ObjectReader::ObjectsOf(OwnerCode owner) const {
    const auto found = formerlyAbsent.find(owner);
    const bool hasOwn = found != formerlyAbsent.end() && !found->second.objects.Pairs().empty();
    return hasOwn ? found->second.objects : objects;
}

void ObjectReader::FailBy(OwnerCode owner) {
    failedOwner = owner;
    Fail();
}

void WriteObject(const Object& object, ObjectWriter& writer) {
    WriteAt(object, writer);
}

Object* ReadObject(ObjectReader& reader) {
    return ReadAt(reader, 0);
}

void RenewReferences(const ObjectReader& reader) {
    const ObjectMap& map = reader.objects;
    for (const ObjectPair& pair : map.Pairs()) {
        Object* object = FindObject(pair.copy);
        if (!object) continue;
        if (const ContentsStore* store = FindStore(*object); store && store->renew)
            store->renew(*object, map);
        if (!object->extras) continue;
        object->extras->clipPath = map.Find(object->extras->clipPath);
        object->extras->next = map.Find(object->extras->next);
        if (Object* clip = FindObject(object->extras->clipPath)) ExtrasOf(*clip).isClipPath = true;
    }
}

void WriteObjectStyle(const ObjectStyleRecord& style, ObjectWriter& writer) {
    writer.Text(style.name);
    writer.Value(style.mask);
    for (const AttributeRef part : {style.pen, style.fill, style.lineStyle}) writer.Attribute(part);
}

AttributeRef ReadObjectStyle(ObjectReader& reader) {
    ObjectStyleRecord record{};
    reader.Text().copy(record.name, sizeof(record.name) - 1);
    record.mask = reader.Value<uint32_t>();
    for (AttributeRef* color : {&record.pen, &record.fill}) *color = reader.Color();
    record.lineStyle = reader.LineStyle();
    if (!reader.IsGood()) return {};
    for (const AttributeRef style : CurrentDocument()->styles)
        if (const ObjectStyleRecord& known = *GetObjectStyleRecord(style);
            !known.hidden && !std::strcmp(known.name, record.name))
            return style;
    return CreateObjectStyle(&record);
}

void StoreContentsOf(int16_t kind, OwnerCode owner, ContentsStore store) {
    State<Savings>().stores[{kind, owner}] = store;
}
