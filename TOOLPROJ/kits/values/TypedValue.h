// Values that say what they are, and write and read themselves through the host's streams.
//
// Each begins with a signature, which tells the version of its layout, and a kind, which tells its class. Who
// reads a stream of values reads these two words himself, makes a value of the kind and has it read the rest.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

#include <cstdint>
#include <new>
#include <vector>

constexpr uint32_t kPaletteColorSignature = 0x3161999;
constexpr uint32_t kDataValueSignature = 0x3181999;
constexpr uint32_t kStringValueSignature = 0x3201999;
constexpr uint32_t kNamedValueSignature = 0x3211999;
constexpr uint32_t kUrlValueSignature = 0x4131999;

constexpr int32_t kJpegSettingsKind = 1;
constexpr int32_t kGifSettingsKind = 2;
constexpr int32_t kPreviewTileKind = 3;
constexpr int32_t kPaletteColorKind = 4;
constexpr int32_t kDataKind = 6;
constexpr int32_t kStringKind = 7;
constexpr int32_t kNamedKind = 8;
constexpr int32_t kUrlKind = 9; // a text too

// Does work that needs memory: kOutOfMemory when there is too little, and nothing has changed then.
template <class Work> Status WithMemory(const Work& work) {
    try {
        work();
        return kNoError;
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}

class CTypedValue {
public:
    CTypedValue(int32_t kind, uint32_t signature) : kind(kind), signature(signature) {}
    virtual ~CTypedValue() = default;

    int32_t GetValueKind() const { return kind; }
    uint32_t GetSignature() const { return signature; }
    bool IsLike(const CTypedValue& other) const { return kind == other.kind && signature == other.signature; }

    // How many bytes Write writes; 0 for values that aren't stored.
    virtual int32_t GetSerializedSize() const { return 0; }
    virtual Status Write(StreamRef) const { return kNoError; }
    // Reads what follows the two words, whose first one is given. One of another layout isn't read.
    virtual Status Read(StreamRef, uint32_t) { return kNoError; }

private:
    int32_t kind;
    uint32_t signature;
};

// A text with its terminating zero, or none.
class CStringValue : public CTypedValue {
public:
    explicit CStringValue(const char* text = "", int32_t kind = kStringKind);

    const char* GetStringText() const { return text.empty() ? nullptr : text.data(); }
    int32_t GetValueLength() const { return int32_t(text.size()); } // with the zero

    Status AssignStringValue(const CStringValue& other);
    Status AppendStringValue(const CStringValue& other);
    bool CompareStringValues(const CTypedValue& other) const;

    int32_t GetSerializedSize() const override { return int32_t(text.size()) + 12; }
    Status Write(StreamRef stream) const override;
    Status Read(StreamRef stream, uint32_t signature) override;

private:
    std::vector<char> text;
};

// Bytes of a resource.
class CDataValue : public CTypedValue {
public:
    CDataValue() : CTypedValue(kDataKind, kDataValueSignature), data(1) {}

    int32_t GetValueLength() const { return int32_t(data.size()); }

    // Leaves the value as it is when there is no such resource.
    Status LoadFromResource(HINSTANCE instance, const char* name, const char* type);

protected:
    std::vector<uint8_t> data;
};

// A resource that holds pairs of short numbers.
class CResourceValue : public CDataValue {
public:
    // kBadPairs when a number has no partner.
    static constexpr Status kBadPairs = -1;
    Status ParseResourcePairs();

    // The first number in the high half, the second in the low one; 0 for a pair that isn't there.
    int32_t GetResourcePair(int32_t index) const;
    int32_t CountResourcePairs() const { return int32_t(pairs.size()); }

private:
    std::vector<int32_t> pairs;
};
