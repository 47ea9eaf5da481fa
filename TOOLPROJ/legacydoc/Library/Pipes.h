// Streams of bytes, from which storages read themselves and to which they write themselves.
#pragma once

#include "TOOLPROJ/legacydoc/Library/Object.h"

// What both directions have. Only the library's own 32-bit values follow the byte order, never the elements.
class CPipe : public CObject {
public:
    // Hears of all bytes moved so far after each Read or Write; a status other than 0 becomes theirs.
    using HookProc = Status (*)(int32_t byteCount, void* hookData);

    CPipe();
    void SetHookProc(HookProc procedure, void* data);
    void SetByteOrder(uint8_t order); // kLittleEndian or kBigEndian

    bool swapBytes = false;
    uint8_t byteOrder;
    int32_t byteCount = 0;

protected:
    Status Count(int32_t count);

private:
    HookProc hookProc = nullptr;
    void* hookData = nullptr;
};

class CInputPipe : public CPipe {
public:
    Status Read(void* bytes, int32_t count);
    Status ReadLong(int32_t& value);
    Status ReadByteOrder();

protected:
    virtual Status ReadData(void* bytes, int32_t count) = 0;
};

class COutputPipe : public CPipe {
public:
    Status Write(const void* bytes, int32_t count);
    Status WriteLong(int32_t value);
    Status WriteByteOrder() { return Write(&byteOrder, 1); }
    int32_t BytesWritten() const { return byteCount; }
    virtual Status Close() { return kNoError; }

    // A hint for pipes that could reserve room.
    virtual void PreAllocWrite(int32_t) {}

protected:
    virtual Status WriteData(const void* bytes, int32_t count) = 0;
};
