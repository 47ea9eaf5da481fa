// Arrays whose elements keep their numbers when others are removed.
#pragma once

#include "TOOLPROJ/legacydoc/Library/Elements.h"

#include <type_traits>

// Keeps a few bytes of bookkeeping beside each element of its storage.
class CSharedArray : public CArray {
public:
    // Reserves bytes and tells where they lie; before ISharedArray.
    void ISharedArrayData(int32_t bytes, int32_t& offset);
    Status ISharedArray(bool lockable) { return shared.IFixedArray(sharedSize, lockable); }
    uint8_t* GetSharedData(int32_t index, int32_t offset) const { return shared.GetPtr(index) + offset; }

    Status Read(CInputPipe& pipe);
    Status Write(COutputPipe& pipe);
    int32_t Size() const { return shared.Size() + 4; }
    void SetCIdentifier(int32_t identifier) override;

protected:
    int32_t& SharedLong(int32_t index, int32_t offset) const;
    void SwapLongs(const CPipe& pipe, int32_t offset); // of every element, when the pipe's order asks for it
    bool HasLongAt(int32_t offset) const;

    CFixedArray shared;
    int32_t sharedSize = 0;
};

// Removed elements are emptied and handed out again, the lowest first; walks pass over them.
class CListArray : public CSharedArray {
public:
    CListArray() { ISharedArrayData(4, linkOffset); }

    Status Add(int32_t& index) override;
    void Remove(int32_t index) override;
    int32_t Count() const override { return storage->Elements() - freeCount; }
    int32_t Next(int32_t index) const override;
    int32_t Prev(int32_t index) const override;
    virtual bool IsFreeElement(int32_t index) const { return NextFreeElement(index) != kInUse; }

    Status Read(CInputPipe& pipe);
    Status Write(COutputPipe& pipe);
    int32_t Size() const { return CSharedArray::Size() + 12; }

protected:
    int32_t PopFreeElement();
    int32_t& NextFreeElement(int32_t index) const { return SharedLong(index, linkOffset); }

private:
    static constexpr int32_t kInUse = -1;
    int32_t freeHead = 0, freeCount = 0, linkOffset = 0;
};

// An element goes with its last reference.
class CReferenceArray : public CListArray {
public:
    CReferenceArray() { ISharedArrayData(4, countOffset); }

    Status Add(int32_t& index) override;
    void Remove(int32_t index) override;
    void Clone(int32_t index) { ++ReferenceCount(index); }
    int32_t CountReferences(int32_t index) const { return ReferenceCount(index); }

    Status Read(CInputPipe& pipe);
    Status Write(COutputPipe& pipe);
    int32_t Size() const { return CListArray::Size() + 4; }

protected:
    int32_t& ReferenceCount(int32_t index) const { return SharedLong(index, countOffset); }

private:
    int32_t countOffset = 0;
};

// Either of the two with a storage of its own. In a pipe the dual storage comes first, the others last.
template <class List, class Storage> class CBoundArray : public List, public Storage {
public:
    Status Read(CInputPipe& pipe) {
        const Status status = kStorageFirst ? Storage::Read(pipe) : List::Read(pipe);
        return status ? status : kStorageFirst ? List::Read(pipe) : Storage::Read(pipe);
    }
    Status Write(COutputPipe& pipe) {
        const Status status = kStorageFirst ? Storage::Write(pipe) : List::Write(pipe);
        return status ? status : kStorageFirst ? List::Write(pipe) : Storage::Write(pipe);
    }
    int32_t Size() const { return List::Size() + Storage::Size(); }
    void SetCIdentifier(int32_t identifier) override {
        List::SetCIdentifier(identifier);
        Storage::SetCIdentifier(identifier);
    }

protected:
    // Completes the initialisation after that of the storage, whose status it takes.
    Status Bind(Status ofStorage, bool lockable) {
        SetCIdentifier(this->NextIdentifier());
        this->storage = this;
        return ofStorage ? ofStorage : this->ISharedArray(lockable);
    }

private:
    static constexpr bool kStorageFirst = std::is_same_v<Storage, CDualStorage>;
};

struct CFixedListArray : CBoundArray<CListArray, CFixedStorage> {
    Status IFixedListArray(int32_t size, int32_t growCount, bool lockable) {
        return Bind(IFixedArray(size, growCount, lockable), lockable);
    }
};
struct CDualListArray : CBoundArray<CListArray, CDualStorage> {
    Status IDualListArray(int32_t fixedSize, int32_t growCount, bool lockable) {
        return Bind(IDualArray(fixedSize, growCount, lockable), lockable);
    }
};
struct CFixedReferenceArray : CBoundArray<CReferenceArray, CFixedStorage> {
    Status IFixedReferenceArray(int32_t size, int32_t growCount, bool lockable) {
        return Bind(IFixedArray(size, growCount, lockable), lockable);
    }
};
struct CVariableReferenceArray : CBoundArray<CReferenceArray, CSegmentStorage> {
    Status IVariableReferenceArray(bool lockable) { return Bind(ISegmentArray(lockable), lockable); }
};
struct CDualReferenceArray : CBoundArray<CReferenceArray, CDualStorage> {
    Status IDualReferenceArray(int32_t fixedSize, int32_t growCount, bool lockable) {
        return Bind(IDualArray(fixedSize, growCount, lockable), lockable);
    }
};
