// The allocator of host memory: one range of 4 GB at kBlockSpace, so that 4 bytes name a block.
//
// Small blocks come from lists of free chunks, one for each of some seventy sizes; larger ones take whole
// pages, which go back to the system when they are freed. Under the address sanitizer everything outside the
// blocks is poisoned to the byte, a resized block always moves, and freed memory waits before it is used
// again.
#pragma once

#include "Core/API/Types.h"

namespace heap {
constexpr int64_t kLargestBlock = INT32_MAX - 65536;

// A new block, null when memory is short or the size is none.
AnyBlock New(int64_t size);

// The block at its new place; null, and nothing changed, when memory is short.
AnyBlock Resize(AnyBlock block, int64_t size);

void Dispose(AnyBlock block);
int32_t SizeOf(AnyBlock block);
void GiveFreePagesBack();

// How many blocks there are now: a test sees by it whether a module freed what it made.
int32_t CountBlocks();
} // namespace heap
