// The root of the module's storages, arrays and pipes.
//
// They are made in two steps: a constructor that can't fail, and an initialiser, named after the class with a
// leading I, that answers a status. Nothing throws. Elements are numbered from 1.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

constexpr Status kNotSupported = -1; // also for a bad argument

class CObject {
public:
    CObject() : cIdentifier(NextIdentifier()) {}
    CObject(const CObject&) = delete;
    CObject& operator=(const CObject&) = delete;
    virtual ~CObject() = default;

    // From a private heap that lives as long as any object in it. Null without memory.
    static void* operator new(size_t size) noexcept;
    static void operator delete(void* object);

    // Frees the object's own memory; no destructor runs.
    virtual void Dispose();
    virtual Status Copy(void*) { return 1; }

    // An object hands both on to its parts; each part adds a bit of its own to `part`.
    virtual int32_t SetBaseClassMemId(int32_t base, int32_t part);
    virtual int32_t GetCIdentifier() { return cIdentifier; }
    virtual void SetCIdentifier(int32_t identifier) { cIdentifier = identifier; }

    static inline HANDLE hHeap{};
    static inline int32_t numAllocsInHeap = 0;

protected:
    static int32_t NextIdentifier();

private:
    int32_t baseClassMemId = 0, memIdPart = 0;
    int32_t cIdentifier;
};
