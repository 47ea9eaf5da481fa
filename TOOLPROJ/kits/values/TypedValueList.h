#pragma once

#include "TOOLPROJ/kits/values/TypedValue.h"

#include <memory>

constexpr uint32_t kTypedValueListSignature = 0x4241999;
constexpr uint32_t kTileListSignature = 0x8261999;

// Owns its values, which are numbered from 0.
class CTypedValueList {
public:
    explicit CTypedValueList(int32_t kind = 1, uint32_t signature = kTypedValueListSignature)
        : kind(kind), signature(signature) {}
    virtual ~CTypedValueList() = default;

    int32_t GetListKind() const { return kind; }
    uint32_t GetListSignature() const { return signature; }

    virtual int32_t GetSerializedSize() const { return 0; }
    virtual Status Write(StreamRef) const { return kNoError; }
    virtual Status Read(StreamRef) { return kNoError; }

    // The list takes the value over when it answers 0.
    Status AppendValueListItem(std::unique_ptr<CTypedValue>& item);

    // Null for an index beyond the last.
    CTypedValue* GetValueListItem(uint32_t index) const;
    uint32_t GetValueListCount() const { return uint32_t(items.size()); }

    // The first value of a kind; the index is -1 when there is none.
    CTypedValue* FindValueListItem(int32_t wantedKind, int32_t* index) const;

    // Deletes the values start to end. False, and nothing is done, unless all of them are there.
    bool RemoveValueListItems(uint32_t start, uint32_t end);

protected:
    // Places that were ever in use; stored with the list.
    int32_t capacity = 0;

private:
    int32_t kind;
    uint32_t signature;
    std::vector<std::unique_ptr<CTypedValue>> items;
};
