#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Stream.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace {
struct Item {
    std::string key;
    std::vector<uint8_t> data;
};

struct SortedArray {
    int32_t keySize, dataSize;
    std::vector<Item> items;

    std::string Key(const char* text) const { return {text, strnlen(text, size_t(keySize))}; }
    std::vector<Item>::iterator Place(const std::string& key) {
        return std::lower_bound(
            items.begin(), items.end(), key,
            [](const Item& item, const std::string& wanted) { return item.key < wanted; });
    }
    SortedArrayItem Reference(std::vector<Item>::iterator item) const {
        return {int32_t(item - items.begin()) + 1};
    }
};

struct SortedArrays : RefTable<SortedArrayKind, SortedArray> {};

SortedArray* Find(SortedArrayRef array) {
    return State<SortedArrays>().Find(array);
}

Item* FindItem(SortedArrayRef reference, SortedArrayItem item) {
    SortedArray* const array = Find(reference);
    return array && item.value >= 1 && size_t(item.value) <= array->items.size()
               ? &array->items[size_t(item.value - 1)]
               : nullptr;
}

Status NewSortedArray(SortedArrayRef* array, int32_t keySize, int32_t dataSize) {
    *array = {};
    constexpr int32_t kLargest = 1 << 20;
    if (keySize < 1 || keySize > kLargest || dataSize < 0 || dataSize > kLargest) return kBadParameter;
    *array = State<SortedArrays>().Add(std::make_unique<SortedArray>(SortedArray{keySize, dataSize, {}}));
    return kNoError;
}

void DisposeSortedArray(SortedArrayRef array) {
    State<SortedArrays>().Remove(array);
}

int32_t CountSortedArrayItems(SortedArrayRef array) {
    return Find(array) ? int32_t(Find(array)->items.size()) : 0;
}

bool FindSortedArrayItem(SortedArrayRef reference, const char* text, SortedArrayItem* item) {
    SortedArray* const array = Find(reference);
    *item = {};
    if (!array) return false;
    const std::string key = array->Key(text);
    const auto place = array->Place(key);
    if (place == array->items.end() || place->key != key) return false;
    *item = array->Reference(place);
    return true;
}

Status InsertSortedArrayItem(SortedArrayRef reference, const char* text, SortedArrayItem* item) {
    SortedArray* const array = Find(reference);
    if (!array || FindSortedArrayItem(reference, text, item)) return kBadParameter;
    const std::string key = array->Key(text);
    const auto place =
        array->items.insert(array->Place(key), {key, std::vector<uint8_t>(size_t(array->dataSize))});
    *item = array->Reference(place);
    return kNoError;
}

Status DeleteSortedArrayItem(SortedArrayRef reference, SortedArrayItem item) {
    if (!FindItem(reference, item)) return kBadParameter;
    auto& items = Find(reference)->items;
    items.erase(items.begin() + (item.value - 1));
    return kNoError;
}

SortedArrayItem GetSortedArrayItemAt(SortedArrayRef array, int32_t row) {
    return FindItem(array, {row}) ? SortedArrayItem{row} : SortedArrayItem{};
}

void GetSortedArrayKey(SortedArrayRef array, SortedArrayItem item, char* key) {
    const Item* const found = FindItem(array, item);
    const std::string text = found ? found->key : "";
    key[text.copy(key, text.size())] = 0;
}

void* GetSortedArrayData(SortedArrayRef array, SortedArrayItem item) {
    Item* const found = FindItem(array, item);
    return found ? found->data.data() : nullptr;
}

// Stored as the three sizes and then each key, filled up with zeros, and its data.
Status GetSortedArrayStreamSize(SortedArrayRef reference, int32_t* size) {
    const SortedArray* const array = Find(reference);
    if (!array) return kBadParameter;
    const int64_t items = int64_t(array->items.size()) * (array->keySize + array->dataSize);
    if (items > INT32_MAX - 12) return kBadParameter;
    *size = int32_t(12 + items);
    return kNoError;
}

Status WriteSortedArray(SortedArrayRef reference, StreamRef stream) {
    const SortedArray* const array = Find(reference);
    if (!array) return kBadParameter;
    Status status = kNoError;
    for (const int32_t size : {array->keySize, array->dataSize, int32_t(array->items.size())})
        if (!status) status = WriteStreamLong(stream, size);
    for (Item item : array->items) {
        item.key.resize(size_t(array->keySize));
        if (!status) status = WriteStreamBytes(stream, item.key.data(), uint32_t(item.key.size()));
        if (!status) status = WriteStreamBytes(stream, item.data.data(), uint32_t(item.data.size()));
    }
    return status;
}

Status ReadItems(SortedArrayRef array, int32_t count, StreamRef stream) {
    const int32_t keySize = Find(array)->keySize, dataSize = Find(array)->dataSize;
    std::string key(size_t(keySize), 0);
    for (int32_t i = 0; i < count; ++i) {
        SortedArrayItem item;
        Status status = ReadStreamBytes(stream, key.data(), uint32_t(keySize));
        if (!status) status = InsertSortedArrayItem(array, key.data(), &item);
        if (!status) status = ReadStreamBytes(stream, GetSortedArrayData(array, item), uint32_t(dataSize));
        if (status) return status;
    }
    return kNoError;
}

Status ReadSortedArray(SortedArrayRef* array, StreamRef stream) {
    int32_t sizes[3];
    *array = {};
    for (int32_t& size : sizes)
        if (const Status status = ReadStreamLong(stream, &size)) return status;
    Status status = NewSortedArray(array, sizes[0], sizes[1]);
    if (!status) status = ReadItems(*array, sizes[2], stream);
    if (status) {
        DisposeSortedArray(*array);
        *array = {};
    }
    return status;
}
} // namespace

void BuildSortedArrays() {
    auto& suite = HostSuite<SortedArraySuite>("KTR ZV Sorted Array Suite", 1);
    suite.NewSortedArray = NewSortedArray;
    suite.DisposeSortedArray = DisposeSortedArray;
    suite.CountSortedArrayItems = CountSortedArrayItems;
    suite.InsertSortedArrayItem = InsertSortedArrayItem;
    suite.DeleteSortedArrayItem = DeleteSortedArrayItem;
    suite.FindSortedArrayItem = FindSortedArrayItem;
    suite.GetSortedArrayItemAt = GetSortedArrayItemAt;
    suite.GetSortedArrayKey = GetSortedArrayKey;
    suite.GetSortedArrayData = GetSortedArrayData;
    suite.GetSortedArrayStreamSize = GetSortedArrayStreamSize;
    suite.WriteSortedArray = WriteSortedArray;
    suite.ReadSortedArray = ReadSortedArray;
}
