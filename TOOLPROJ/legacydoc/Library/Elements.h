// Storages of numbered elements, and the array interface in front of them.
#pragma once

#include "TOOLPROJ/legacydoc/Library/FixedArray.h"
#include "TOOLPROJ/legacydoc/Library/Storage.h"

class CArrayStorage : public virtual CObject {
public:
    virtual Status XCreate(int32_t& index, bool lockable) = 0; // an empty element at the end
    virtual void Destroy(int32_t index) = 0;                   // those after it move down by one
    virtual void Purge(int32_t) {}                             // frees its variable data; the element stays
    virtual int32_t Elements() const = 0;
    virtual Status SetCount(int32_t count) = 0;
};

// Walks answer 0 when there is no such element.
class CArray : public virtual CObject {
public:
    virtual Status Add(int32_t& index) { return storage->XCreate(index, false); }
    virtual void Remove(int32_t index) { storage->Destroy(index); }
    virtual int32_t Count() const { return storage->Elements(); }
    virtual int32_t First() const { return Next(0); }
    virtual int32_t Last() const { return Prev(storage->Elements() + 1); }
    virtual int32_t Next(int32_t index) const { return index < storage->Elements() ? index + 1 : 0; }
    virtual int32_t Prev(int32_t index) const { return index - 1; }

protected:
    CArrayStorage* storage = nullptr;
};

// A storage with that interface built in.
template <class Storage> class CStorageArray : public Storage, public CArray {
public:
    CStorageArray() { storage = this; }
};

// Elements of one size in one block, whose slot 0 is unused.
class CFixedStorage : public CArrayStorage {
public:
    CFixedStorage() { CFixedStorage::SetCIdentifier(NextIdentifier()); }
    Status IFixedArray(int32_t size, int32_t growCount, bool lockable);

    Status XCreate(int32_t& index, bool lockable) override;
    void Destroy(int32_t index) override;
    int32_t Elements() const override { return elementCount; }
    Status SetCount(int32_t count) override;

    uint8_t* GetPtr(int32_t index) const { return slots.GetPtr() + ptrdiff_t(index) * elementSize; }
    int32_t GetElementSize() const { return elementSize; }
    uint8_t* Lock() { return slots.Lock(); }
    void Unlock() { slots.Unlock(); }

    virtual Status Read(CInputPipe& pipe);
    virtual Status Write(COutputPipe& pipe);
    int32_t Size() const { return slots.Size() + 4; }

    void SetCIdentifier(int32_t identifier) override;
    int32_t SetBaseClassMemId(int32_t base, int32_t part) override;

private:
    CStorage slots;
    int32_t elementSize = 0, elementCount = 0;
};

// Elements that each have a size of their own.
class CVariableStorage : public CArrayStorage {
public:
    virtual Status SetSize(int32_t index, int32_t size);
    virtual int32_t GetSize(int32_t) const { return 0; }

protected:
    virtual Status Alloc(int32_t, int32_t) { return kNotSupported; }
    virtual Status Realloc(int32_t, int32_t) { return kNotSupported; }
    virtual void Unalloc(int32_t) {}
};

// Each element in a block of its own.
class CHandStorage : public CVariableStorage {
public:
    CHandStorage() { CHandStorage::SetCIdentifier(NextIdentifier()); }
    ~CHandStorage() override;
    Status IHandArray(bool isLockable);

    Status XCreate(int32_t& index, bool isLockable) override;
    void Destroy(int32_t index) override;
    void Purge(int32_t index) override { CHandStorage::Unalloc(index); }
    int32_t Elements() const override { return hands.Count(); }
    Status SetCount(int32_t count) override;
    int32_t GetSize(int32_t index) const override { return GetHandInfo(index).size; }

    // Null without a block.
    uint8_t* GetPtr(int32_t index) const { return GetHand(index).Address(GetHandInfo(index).lockable); }
    uint8_t* Lock(int32_t index);
    void Unlock(int32_t index);

    Status Read(CInputPipe& pipe);
    Status Write(COutputPipe& pipe);
    int32_t Size() const;

    void SetCIdentifier(int32_t identifier) override;
    int32_t SetBaseClassMemId(int32_t base, int32_t part) override;

protected:
    Status Alloc(int32_t index, int32_t size) override { return Realloc(index, size); }
    Status Realloc(int32_t index, int32_t size) override;
    void Unalloc(int32_t index) override;

private:
    struct HandInfo {
        int32_t size, lockCount;
        bool lockable;
    };
    Hand& GetHand(int32_t index) const { return hands.At<Hand>(index); }
    HandInfo& GetHandInfo(int32_t index) const { return infos.At<HandInfo>(index); }

    bool lockable = false; // of elements that SetCount adds
    CFixedArray hands, infos;
};
using CHandArray = CStorageArray<CHandStorage>;

struct TSegmentArrayElementInfo {
    int32_t size;
    int32_t segment; // 0 without data
    int32_t offset;
};

// Elements packed into segments. A new one goes where it keeps a segment below 64 KB; growing may pass that.
class CSegmentStorage : public CVariableStorage {
public:
    CSegmentStorage() { CSegmentStorage::SetCIdentifier(NextIdentifier()); }
    Status ISegmentArray(bool lockable);

    Status XCreate(int32_t& index, bool lockable) override;
    void Destroy(int32_t index) override;
    void Purge(int32_t index) override { CVariableStorage::SetSize(index, 0); }
    int32_t Elements() const override { return elements.Count(); }
    Status SetCount(int32_t count) override;
    int32_t GetSize(int32_t index) const override { return Element(index).size; }

    TSegmentArrayElementInfo& Element(int32_t index) const {
        return elements.At<TSegmentArrayElementInfo>(index);
    }
    uint8_t* GetPtr(int32_t index) const; // null without data
    void Lock(int32_t index);             // its whole segment
    void Unlock(int32_t index);

    Status Read(CInputPipe& pipe);
    Status Write(COutputPipe& pipe);
    int32_t Size() const { return elements.Size() + segments.Size(); }

    void SetCIdentifier(int32_t identifier) override;
    int32_t SetBaseClassMemId(int32_t base, int32_t part) override;

protected:
    Status Alloc(int32_t index, int32_t size) override;
    Status Realloc(int32_t index, int32_t size) override;
    void Unalloc(int32_t index) override;

private:
    int32_t FindSegment(int32_t size) const;
    void AdjustOffsets(int32_t segment, int32_t offset, int32_t change);
    void SwapElements();

    CFixedArray elements;
    CHandArray segments;
};
using CSegmentArray = CStorageArray<CSegmentStorage>;

// Elements of a fixed part and a variable one, their data.
class CDualStorage : public CVariableStorage {
public:
    CDualStorage() { CDualStorage::SetCIdentifier(NextIdentifier()); }
    Status IDualArray(int32_t fixedSize, int32_t growCount, bool lockable);

    Status XCreate(int32_t& index, bool lockable) override;
    void Destroy(int32_t index) override;
    void Purge(int32_t index) override { variable.Purge(index); }
    int32_t Elements() const override { return fixed.Elements(); }
    Status SetCount(int32_t count) override;
    Status SetSize(int32_t index, int32_t size) override { return variable.SetSize(index, size); }
    int32_t GetSize(int32_t index) const override { return variable.GetSize(index); }

    uint8_t* GetPtr(int32_t index) const { return fixed.GetPtr(index); }
    uint8_t* GetDataPtr(int32_t index) const { return variable.GetPtr(index); }
    uint8_t* Lock() { return fixed.Lock(); }
    void Unlock() { fixed.Unlock(); }
    void LockData(int32_t index) { variable.Lock(index); }
    void UnlockData(int32_t index) { variable.Unlock(index); }

    Status Read(CInputPipe& pipe);
    Status Write(COutputPipe& pipe);
    int32_t Size() const { return fixed.Size() + variable.Size(); }

    void SetCIdentifier(int32_t identifier) override;
    int32_t SetBaseClassMemId(int32_t base, int32_t part) override;

private:
    CFixedStorage fixed;
    CSegmentStorage variable;
};
using CDualArray = CStorageArray<CDualStorage>;
