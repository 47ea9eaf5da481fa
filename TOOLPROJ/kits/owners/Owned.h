// Movable owners of what the host hands out and wants back.
//
//     OwnedBlock<PointList> points;
//     if (const Status status = points.Allocate(PointListSize(count))) return status;
//     const OwnedAttribute fill(host->GetCurrentFill());
//     OwnedObject copy(host->DuplicateObject(object));
//     host->InsertObject(copy.Release());
#pragma once

#include "Core/API/ZVTOOL.h"

#include <utility>

// Holds a value, and gives it to a host operation when it goes. `none` is the value that needs no giving
// back.
template <class Value, auto giveBack, Value none = Value{}> class Owned {
public:
    Owned() = default;
    explicit Owned(Value value) : value(value) {}
    Owned(Owned&& other) noexcept : value(other.Release()) {}
    Owned& operator=(Owned&& other) noexcept {
        Reset(other.Release());
        return *this;
    }
    ~Owned() { Reset(); }

    explicit operator bool() const { return value && value != none; }
    Value Get() const { return value; }

    // Somebody else owns it from now on.
    [[nodiscard]] Value Release() { return std::exchange(value, none); }

    void Reset(Value next = none) {
        if (*this) (host->*giveBack)(value);
        value = next;
    }

    // For an operation that puts a new value where it is told.
    Value* Receive() {
        Reset();
        return &value;
    }

private:
    Value value = none;
};

using OwnedAttribute = Owned<AttributeRef, &HostProcs::ReleaseAttribute>; // one reference
using OwnedObject = Owned<ObjectRef, &HostProcs::DisposeObject, kNoObject>;
using OwnedObjectList = Owned<ObjectList*, &HostProcs::DisposeObjectList>; // the list, not its objects

// A block of host memory, used like a `T*`.
template <class T> class OwnedBlock {
public:
    OwnedBlock() = default;
    explicit OwnedBlock(AnyBlock block) : block(block) {}
    OwnedBlock(OwnedBlock&& other) noexcept : block(other.Release()) {}
    OwnedBlock& operator=(OwnedBlock&& other) noexcept {
        Reset(other.Release());
        return *this;
    }
    ~OwnedBlock() { Reset(); }

    // Sizes are bytes. Allocate frees the block before and leaves the contents undefined; Resize keeps them.
    Status Allocate(int64_t size) { return host->NewBlock(Receive(), size); }
    Status Resize(int64_t size) { return host->ResizeBlock(&block, size); }
    int32_t Size() const { return block ? host->GetBlockSize(block) : 0; }

    explicit operator bool() const { return bool(block); }
    operator T*() const { return block; }
    T* operator->() const { return block; }
    Block<T> Get() const { return block; }

    // Somebody else owns it from now on.
    [[nodiscard]] Block<T> Release() { return std::exchange(block, nullptr); }

    void Reset(AnyBlock next = nullptr) {
        if (block) host->DisposeBlock(block);
        block = next;
    }

    // For an operation that puts a new block where it is told.
    Block<T>* Receive() {
        Reset();
        return &block;
    }

private:
    Block<T> block;
};
