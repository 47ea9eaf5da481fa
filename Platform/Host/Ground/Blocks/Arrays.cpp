#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <cstring>

namespace {
struct Array {
    int16_t itemSize;
    int16_t step;
    int32_t count;
    Block<uint8_t> items; // as many as fit
};

Block<Array> ArrayOf(ArrayRef array) {
    return BlockOf(array);
}
} // namespace

ArrayRef NewArray(int16_t itemSize, int16_t step) {
    const Block<Array> array = AllocateBlock(sizeof(Array), kMovableZeroed);
    if (!array) return {};
    array->itemSize = itemSize;
    array->step = step > 0 ? step : 1;
    return ReferenceTo<ArrayRef>(array);
}

void DisposeArray(ArrayRef array) {
    if (!array) return;
    DisposeBlock(ArrayOf(array)->items);
    DisposeBlock(ArrayOf(array));
}

int32_t CountArrayItems(ArrayRef array) {
    return array ? ArrayOf(array)->count : 0;
}

void* GetArrayItemPtr(ArrayRef reference, int32_t index) {
    if (index < 1 || index > CountArrayItems(reference)) return nullptr;
    const Block<Array> array = ArrayOf(reference);
    return array->items + size_t(index - 1) * array->itemSize;
}

static void GetArrayItem(ArrayRef array, int32_t index, void* item) {
    if (const void* stored = GetArrayItemPtr(array, index))
        std::memcpy(item, stored, ArrayOf(array)->itemSize);
}

Status AppendArrayItem(ArrayRef reference, const void* item) {
    const Block<Array> array = ArrayOf(reference);
    const int64_t end = int64_t(array->count + 1) * array->itemSize;
    if (!array->items || end > GetBlockSize(array->items)) {
        const int64_t roomFor = int64_t(array->count) + array->step;
        const Status status = ResizeBlock(&array->items, roomFor * array->itemSize);
        if (status) return status;
    }
    ++array->count;
    std::memcpy(GetArrayItemPtr(reference, array->count), item, array->itemSize);
    return kNoError;
}

void BuildArrays(BlockProcs& procs) {
    procs.NewArray = NewArray;
    procs.DisposeArray = DisposeArray;
    procs.CountArrayItems = CountArrayItems;
    procs.GetArrayItem = GetArrayItem;
    procs.AppendArrayItem = AppendArrayItem;
    procs.GetArrayItemPtr = GetArrayItemPtr;
}
