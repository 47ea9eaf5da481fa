// Memory: blocks, lockable handles, arrays, moving and comparing bytes.
//
// A block is made with NewBlock or AllocateBlock, used directly like a pointer (see Block<T>), and freed with
// DisposeBlock by whoever owns it. Sizes of 0 are allowed, also to be grown later. Blocks may be made and
// freed by band workers; everything else here belongs to the main thread.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

constexpr int32_t kMovable = 2;        // contents undefined
constexpr int32_t kMovableZeroed = 66; // filled with zeros

// A second kind of memory, whose address holds only while it is locked.
using LockableHandle = Reference<struct LockableHandleKind>;

// Items of one size, numbered from 1.
using ArrayRef = Reference<struct ArrayKind>;

struct BlockProcs {
    // Puts a new block into `*block`; its contents are undefined. kOutOfMemory leaves null there.
    Status (*NewBlock)(AnyBlock* block, int64_t size);

    // Like NewBlock, but answers the block, null when memory is short. The flags are kMovable or
    // kMovableZeroed.
    AnyBlock (*AllocateBlock)(int64_t size, int32_t flags);

    // Changes a block's size and keeps its contents. It may move, `*block` then names its new place; null
    // there makes a new one. On failure nothing changes.
    Status (*ResizeBlock)(AnyBlock* block, int64_t size);

    // Frees a block, whichever operation made it. Null is allowed.
    void (*DisposeBlock)(AnyBlock block);

    // The size exactly as it was asked for; entry counts are derived from it.
    int32_t (*GetBlockSize)(AnyBlock block);

    // Tells the host (with 1) that a block lives on after the call, as a filter's parameters do between runs.
    void (*RetainParameterBlock)(AnyBlock block, int32_t retained);

    // Gives memory that is free back to the system.
    void (*CompactHostMemory)();

    // Stand around the allocations for one object, which its identifier names.
    void (*EnterMemoryOwner)(int32_t identifier);
    void (*LeaveMemoryOwner)(int32_t identifier);

    // For modules built with assertions: hands back the status it is given.
    Status (*VerifyMemResult)(Status status);

    // A lockable handle, 0 when memory is short; flags 0 to 2 all mean the same.
    LockableHandle (*NewLockableHandle)(int64_t size, int32_t flags);
    Status (*ResizeLockableHandle)(LockableHandle* handle, int64_t size);

    // Also accepts a handle that is still locked.
    void (*DisposeLockableHandle)(LockableHandle handle);

    // The data's address, which holds until the matching UnlockHandle; locks nest.
    void* (*LockHandle)(LockableHandle handle);
    void (*UnlockHandle)(LockableHandle handle);

    // The data's address now, without a lock.
    void* (*GetLockableHandlePtr)(LockableHandle handle);

    // Wraps a block in a lockable handle that another module receives; 0 when memory is short. The block
    // belongs to the handle then.
    LockableHandle (*MakeDataHandle)(AnyBlock block);

    // Arrays. A new one is empty and grows by `step` items at a time; 0 when memory is short.
    ArrayRef (*NewArray)(int16_t itemSize, int16_t step);
    void (*DisposeArray)(ArrayRef array);
    int32_t (*CountArrayItems)(ArrayRef array);

    // Copy one item out, or to the end.
    void (*GetArrayItem)(ArrayRef array, int32_t index, void* item);
    Status (*AppendArrayItem)(ArrayRef array, const void* item);

    // An item in place, null for none of that number; the address holds until the array changes its size.
    void* (*GetArrayItemPtr)(ArrayRef array, int32_t index);

    // Copies bytes, source first; the ranges may overlap.
    void (*MoveBytes)(const void* source, void* destination, int64_t count);
    void (*ExchangeBytes)(void* first, void* second, int64_t count);
    void (*ZeroBytes)(void* bytes, int64_t count);
    bool (*CompareBytes)(const void* first, const void* second, int64_t count); // true: equal

    // Memory of a heap that HeapCreate made; it goes with the heap. FreeHeapBlock answers non-zero when done.
    void* (*AllocateHeapBlock)(HANDLE heap, uint32_t flags, int64_t size);
    int32_t (*FreeHeapBlock)(HANDLE heap, uint32_t flags, void* block);
};

struct BlockGlobals {};

// "KTR ZV Sorted Array Suite", version 1: items in the order of their keys, each with data of a fixed size. A
// key is a text, unique and at most as long as the array's key size; longer ones are cut.
using SortedArrayRef = Reference<struct SortedArrayKind>;
using SortedArrayItem = Reference<struct SortedArrayItemKind>;

struct SortedArraySuite {
    Status (*NewSortedArray)(SortedArrayRef* array, int32_t keySize, int32_t dataSize);
    void (*DisposeSortedArray)(SortedArrayRef array);
    int32_t (*CountSortedArrayItems)(SortedArrayRef array);

    // Makes an item, its data all zeros; kBadParameter when the key is there already.
    Status (*InsertSortedArrayItem)(SortedArrayRef array, const char* key, SortedArrayItem* item);
    Status (*DeleteSortedArrayItem)(SortedArrayRef array, SortedArrayItem item);

    bool (*FindSortedArrayItem)(SortedArrayRef array, const char* key, SortedArrayItem* item);

    // The item of a row, counted from 1; 0 for none.
    SortedArrayItem (*GetSortedArrayItemAt)(SortedArrayRef array, int32_t row);

    // Copies an item's key, with a zero byte after it.
    void (*GetSortedArrayKey)(SortedArrayRef array, SortedArrayItem item, char* key);

    // An item's data in place; the address holds until an item is inserted or deleted.
    void* (*GetSortedArrayData)(SortedArrayRef array, SortedArrayItem item);

    // How many bytes WriteSortedArray writes.
    Status (*GetSortedArrayStreamSize)(SortedArrayRef array, int32_t* size);
    Status (*WriteSortedArray)(SortedArrayRef array, StreamRef stream);
    Status (*ReadSortedArray)(SortedArrayRef* array, StreamRef stream);
};
