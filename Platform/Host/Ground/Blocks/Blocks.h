// The parts that BuildBlocks puts together, and references that are the values of blocks.
#pragma once

#include "Core/API/Blocks.h"
#include "Core/API/HostProcs.h"

// Operations that modules get too: Core/API/Blocks.h tells what they do.
ArrayRef NewArray(int16_t itemSize, int16_t step);
void DisposeArray(ArrayRef array);
int32_t CountArrayItems(ArrayRef array);
void* GetArrayItemPtr(ArrayRef array, int32_t index);
Status AppendArrayItem(ArrayRef array, const void* item);
AnyBlock AllocateBlock(int64_t size, int32_t flags);
Status ResizeBlock(AnyBlock* block, int64_t size);
void MoveBytes(const void* source, void* destination, int64_t count);
void ZeroBytes(void* bytes, int64_t count);
int32_t GetBlockSize(AnyBlock block);
LockableHandle MakeDataHandle(AnyBlock block);
void DisposeLockableHandle(LockableHandle handle);
void* LockHandle(LockableHandle handle);
Status NewBlock(AnyBlock* block, int64_t size);
void DisposeBlock(AnyBlock block);

void BuildLockableHandles(BlockProcs& procs);
void BuildArrays(BlockProcs& procs);

template <class Kind> AnyBlock BlockOf(Reference<Kind> reference) {
    const uint32_t value = uint32_t(reference.value);
    return AnyBlock::At(value ? reinterpret_cast<void*>(kBlockSpace + value) : nullptr);
}

template <class ReferenceType> ReferenceType ReferenceTo(AnyBlock block) {
    return {block ? int32_t(uint32_t(reinterpret_cast<uintptr_t>(static_cast<void*>(block)))) : 0};
}
