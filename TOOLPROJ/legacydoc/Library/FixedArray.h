// Plain arrays of elements of one size.
#pragma once

#include "TOOLPROJ/legacydoc/Library/Hand.h"
#include "TOOLPROJ/legacydoc/Library/Pipes.h"

// Element i lies in slot i; slot 0 is unused. In a pipe: the element size, the count, the elements.
class CFixedArray : public CObject {
public:
    ~CFixedArray() override { hand.Dispose(lockable); }

    Status IFixedArray(int32_t size, bool isLockable);

    // The bytes of new elements are undefined.
    Status Add(int32_t& index);
    bool Insert(int32_t index);
    void Remove(int32_t index);
    Status SetCount(int32_t count);

    int32_t Count() const { return elementCount; }
    int32_t GetElementSize() const { return elementSize; }
    uint8_t* GetPtr(int32_t index) const;
    template <class Element> Element& At(int32_t index) const {
        return *reinterpret_cast<Element*>(GetPtr(index));
    }

    // These don't nest.
    uint8_t* Lock() { return hand.Lock(lockable); }
    void Unlock() { hand.Unlock(lockable); }

    Status Read(CInputPipe& pipe); // a failure leaves it empty
    Status Write(COutputPipe& pipe);
    int32_t Size() const { return elementCount * elementSize + 8; }

private:
    Hand hand;
    bool lockable = false;
    int32_t elementSize = 0, elementCount = 0;
};

// Below, equal to or above 0 as the key sorts before, with or after the element.
using CompareProc = int16_t (*)(const void* key, int32_t index, const void* userData);

// The number of the element that equals the key, or else the one at which it would be inserted; 0 without
// elements. `found` may be null.
int32_t BinarySearch(const void* key, int32_t count, CompareProc compare, const void* userData, bool* found);

// For elements of a CFixedArray, which is the user data.
int16_t CompareElementBytes(const void* key, int32_t index, const void* array);

// A set: what equals an element that is there isn't added.
class CFixedSortedArray : public CFixedArray {
public:
    // The comparison gets the CFixedArray; null compares the bytes.
    Status IFixedSortedArray(int32_t size, CompareProc compare, bool isLockable);

    int32_t FindData(const void* key, bool* found) const;
    int32_t AddData(const void* data); // its number, 0 without memory
    bool RemoveData(const void* key);

private:
    CompareProc compareProc = CompareElementBytes;
};
