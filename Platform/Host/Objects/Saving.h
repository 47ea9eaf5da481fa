// The saved form of objects: what SerializeObject makes and documents are stored in. Numbers are
// little-endian.
//
// Attributes are saved once, in a table before the objects, and named by their place in it.
#pragma once

#include "Platform/Host/Objects/Model.h"

#include <cstring>
#include <map>
#include <span>
#include <type_traits>

class ObjectWriter {
public:
    void Bytes(const void* bytes, size_t size) {
        const auto* const from = static_cast<const uint8_t*>(bytes);
        body.insert(body.end(), from, from + size);
    }
    template <class T> void Value(const T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        Bytes(&value, sizeof(value));
    }
    void Block(std::span<const uint8_t> bytes); // with its size before it
    void Text(const std::string& text);

    // The number under which an attribute is found again, -1 for none.
    int32_t NumberOf(AttributeRef attribute);

    // The whole saved form of the object that was written.
    std::vector<uint8_t> Finish(const Object& object) const;

private:
    std::vector<uint8_t> body;
    std::vector<AttributeRef> attributes;
    std::map<int32_t, int32_t> numbers;
};

// Everything that is read is checked; after the first thing that is missing or wrong all values are zeros.
class ObjectReader {
public:
    explicit ObjectReader(std::span<const uint8_t> saved);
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
    std::span<const uint8_t> Bytes(size_t size);
    std::span<const uint8_t> Block();
    std::string Text();

    // Stays the reader's; 0 for a number that names none.
    AttributeRef AttributeOf(int32_t number) const;

    size_t Left() const { return rest.size(); } // bytes
    bool IsGood() const { return isGood; }
    void Fail() { isGood = false; }

    std::vector<ObjectPair> pairs; // the references that the objects had, and have now

private:
    std::span<const uint8_t> rest;
    std::vector<AttributeRef> attributes;
    bool isGood = true;
};

void WriteObject(const Object& object, ObjectWriter& writer);

// An object that lies nowhere; null when it is damaged or memory is short.
Object* ReadObject(ObjectReader& reader);

// How another domain saves what it keeps with the objects of a kind: a text, an image. The data of the object
// is there already when it is read.
struct ContentsStore {
    void (*write)(const Object& object, ObjectWriter& writer);
    bool (*read)(Object& object, ObjectReader& reader);
};
void StoreContentsOf(int16_t kind, OwnerCode owner, ContentsStore store);
