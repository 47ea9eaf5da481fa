// The parts that BuildBlocks puts together, and references that are the values of blocks.
#pragma once

#include "Core/API/HostProcs.h"

void BuildLockableHandles(BlockProcs& procs);
void BuildArrays(BlockProcs& procs);

template <class Kind> AnyBlock BlockOf(Reference<Kind> reference) {
    const uint32_t value = uint32_t(reference.value);
    return AnyBlock::At(value ? reinterpret_cast<void*>(kBlockSpace + value) : nullptr);
}

template <class ReferenceType> ReferenceType ReferenceTo(AnyBlock block) {
    return {block ? int32_t(uint32_t(reinterpret_cast<uintptr_t>(static_cast<void*>(block)))) : 0};
}
