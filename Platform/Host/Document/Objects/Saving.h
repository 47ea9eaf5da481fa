// The saved form of objects: what SerializeObject makes and documents are stored in. The host's own numbers
// are little-endian; what modules write has the byte order of the machine that they ran on.
//
// Attributes are numbered as they come, and each is saved where it comes first.
//
// In memory the saved form is one block. Document files take it in pieces as it is written, and give it back
// so: whoever reads has a few of them in memory, however long the file is.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

#include <cstring>
#include <functional>
#include <map>
#include <set>
#include <span>
#include <type_traits>
#include <unordered_map>

// The references that objects had when they were saved, and have now.
class ObjectMap {
public:
    void Add(ObjectRef saved, ObjectRef now);
    ObjectRef Find(ObjectRef saved) const; // -1 when it didn't come along
    const std::vector<ObjectPair>& Pairs() const { return pairs; }

private:
    std::vector<ObjectPair> pairs;
    std::unordered_map<int32_t, ObjectRef> bySaved;
};

// A module that wasn't loaded when a document was read. Its data is saved again untouched, so that it keeps
// the byte order and the references of objects that it had then.
struct AbsentOwner {
    bool hasForeignOrder = false;
    ObjectMap objects;
    std::map<int32_t, std::vector<uint8_t>> documentData; // by the number of its record
};
using AbsentOwners = std::map<OwnerCode, AbsentOwner>;

class ObjectWriter {
public:
    using TakePiece = std::function<void(std::span<const uint8_t>)>;

    explicit ObjectWriter(TakePiece takePiece = nullptr); // without it the whole stays in memory

    void Bytes(const void* bytes, size_t size) {
        const auto* const from = static_cast<const uint8_t*>(bytes);
        body.insert(body.end(), from, from + size);
        if (body.size() >= kPieceSize && takePiece) PassOn();
    }
    template <class T> void Value(const T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        Bytes(&value, sizeof(value));
    }
    template <class Optional> void Maybe(const Optional& value) {
        Value(bool(value));
        if (value) Value(*value);
    }
    void Count(size_t count) { Value(uint32_t(count)); }
    void Block(std::span<const uint8_t> bytes); // with its size before it
    void Text(const std::string& text);

    void Attribute(AttributeRef attribute); // may be none

    // Pixels take less room in files; in memory they are wanted again soon.
    bool IsForFile() const { return takePiece != nullptr; }

    // The whole saved form, with the kind of its outermost object; empty when it is too large.
    std::vector<uint8_t> Finish(int16_t kind);
    void PassOn(); // the latest piece

    void NoteWritten(ObjectRef object);
    bool IsWritten(ObjectRef object) const {
        return size_t(object.value) < written.size() && written[size_t(object.value)];
    }
    const std::vector<ObjectRef>& Objects() const { return objects; }

    std::set<int32_t> letterLinks; // the numbers by which written letters name their URLs
    OwnerCode failedOwner = 0;     // a module that couldn't write its data

private:
    static constexpr size_t kPieceSize = 1 << 20;

    const TakePiece takePiece;
    std::vector<uint8_t> body; // what wasn't passed on
    std::vector<ObjectRef> objects;
    std::vector<bool> written;                    // by reference
    std::unordered_map<int32_t, int32_t> numbers; // of attributes
};

// Everything that is read is checked; after the first thing that is missing or wrong all values are zeros.
class ObjectReader {
public:
    // Fills a buffer with what comes next; false when that can't be read.
    using GivePiece = std::function<bool(std::span<uint8_t>)>;

    explicit ObjectReader(std::span<const uint8_t> saved);
    ObjectReader(uint64_t size, GivePiece givePiece);
    ~ObjectReader();
    ObjectReader(const ObjectReader&) = delete;
    ObjectReader& operator=(const ObjectReader&) = delete;

    template <class T> T Value() {
        static_assert(std::is_trivially_copyable_v<T>);
        T value{};
        const auto bytes = Bytes(sizeof(T));
        if (!bytes.empty()) std::memcpy(&value, bytes.data(), sizeof(T));
        return value;
    }
    template <class T> std::optional<T> Maybe() { return Flag() ? std::optional(Value<T>()) : std::nullopt; }
    bool Flag() { return Value<uint8_t>(); }
    // These hold until more is read.
    std::span<const uint8_t> Bytes(size_t size);
    std::span<const uint8_t> Block();
    std::vector<uint8_t> CopiedBlock();
    std::string Text();

    // Reads a count, and calls back for as many items as long as all is well.
    template <class ReadItem> void Each(ReadItem read) {
        for (auto left = Value<uint32_t>(); left > 0 && isGood; --left) read();
    }

    // They stay the reader's; 0 where none was saved. The host's own colours and line styles must be whole.
    AttributeRef Attribute();
    AttributeRef Color() { return AttributeOf(sizeof(ColorSpec)); }
    AttributeRef LineStyle() { return AttributeOf(sizeof(PenRecord)); }

    // Called for each attribute of the saved form before it is used.
    using Renew = void (*)(ObjectReader&, AttributeRef);
    void RenewAttributes(Renew renew);

    // The tool index of a module that has data here; -1 when it isn't loaded, which is noted.
    int16_t ToolOf(OwnerCode owner);
    bool HasForeignOrder(OwnerCode owner) const;
    const ObjectMap& ObjectsOf(OwnerCode owner) const; // as the module's data names them

    uint64_t Left() const { return rest.size() + outside; } // bytes
    bool IsGood() const { return isGood; }
    void Fail() { isGood = false; }
    void FailBy(OwnerCode owner);

    ObjectMap objects;
    bool hasForeignOrder = false;
    AbsentOwners formerlyAbsent; // whose data is older than the rest
    std::set<OwnerCode> absent;
    std::set<OwnerCode> absentWithReferences; // in the data of their links or of the document
    OwnerCode failedOwner = 0;                // a module that couldn't read its data

private:
    void ReadHeader();
    void Fetch(size_t size);
    AttributeRef AttributeOf(size_t hostsSize);

    std::span<const uint8_t> rest; // of what is in memory
    std::vector<uint8_t> fetched;
    uint64_t outside = 0; // bytes that are still to be fetched
    const GivePiece givePiece;
    std::vector<AttributeRef> attributes;
    bool hasTable = false; // of all attributes before the objects, as older files have it
    Renew renewAttribute = nullptr;
    bool isGood = true;
};

// Zeros when it isn't the saved form, or not all of it.
SavedObjectInfo InfoOf(std::span<const uint8_t> saved);

// Hidden for good, not by an editor: the path of a text, or what a chain of path texts can't show.
bool IsHiddenPartner(const Object& object);

void WriteObject(const Object& object, ObjectWriter& writer);

// An object that lies nowhere; null when it is damaged or memory is short. When all are read, RenewReferences
// gives the references among them their new numbers; others lead nowhere.
Object* ReadObject(ObjectReader& reader);
void RenewReferences(const ObjectReader& reader);

// A style of objects. One that the document has already under the name holds; others join its list.
void WriteObjectStyle(const ObjectStyleRecord& style, ObjectWriter& writer);
AttributeRef ReadObjectStyle(ObjectReader& reader);

// How another domain saves what it keeps with the objects of a kind: a text, an image. The data of the object
// is there already when it is read.
struct ContentsStore {
    void (*write)(const Object& object, ObjectWriter& writer);
    bool (*read)(Object& object, ObjectReader& reader);
    void (*renew)(Object& object, const ObjectMap& map) = nullptr; // when it names other objects
};
void StoreContentsOf(int16_t kind, OwnerCode owner, ContentsStore store);
