// Pipes over memory of every kind, and those that buffer another pipe.
#pragma once

#include "TOOLPROJ/legacydoc/Library/Pipes.h"
#include "TOOLPROJ/legacydoc/Library/Storage.h"

#include <memory>

// A host block, which stays the caller's. Reading past its end answers kEndOfFile and takes nothing.
class CHandInputPipe : public CInputPipe {
public:
    Status IHandInputPipe(AnyBlock source);

protected:
    Status ReadData(void* bytes, int32_t count) override;

    Block<uint8_t> block;
    int32_t position = 0, length = 0;
};

// Grows the block in the caller's variable: a new one, or one that is there from a position on.
class CHandOutputPipe : public COutputPipe {
public:
    Status IHandOutputPipe(AnyBlock& variable);
    Status IHandOutputPipe(AnyBlock* variable, int32_t start);

protected:
    Status WriteData(const void* bytes, int32_t count) override;

private:
    AnyBlock* block = nullptr;
    int32_t position = 0;
};

// The same two for global memory.
class CHGLOBALInputPipe : public CInputPipe {
public:
    Status IHGLOBALInputPipe(HGLOBAL source);

protected:
    Status ReadData(void* bytes, int32_t count) override;

private:
    HGLOBAL global{};
    int32_t position = 0, length = 0;
};

class CHGLOBALOutputPipe : public COutputPipe {
public:
    Status IHGLOBALOutputPipe(HGLOBAL& variable);
    Status IHGLOBALOutputPipe(HGLOBAL* variable, int32_t start);

protected:
    Status WriteData(const void* bytes, int32_t count) override;

private:
    HGLOBAL* global = nullptr;
    int32_t position = 0;
};

// This platform has no resources that are blocks: opening one for reading fails, and so does every write.
class CResourceInputPipe : public CHandInputPipe {
public:
    Status IResourceInputPipe(const char*, int16_t) { return IHandInputPipe(nullptr); }
    Status Close();
};

class CResourceOutputPipe : public CHandOutputPipe {
public:
    Status IResourceOutputPipe(const char*, int16_t) { return kNoError; }
};

// Without a bound: the caller keeps within its memory.
class CMemInputPipe : public CInputPipe {
public:
    Status IMemInputPipe(const void* start);

protected:
    Status ReadData(void* bytes, int32_t count) override;

private:
    const uint8_t* cursor = nullptr;
};

class CMemOutputPipe : public COutputPipe {
public:
    Status IMemOutputPipe(void* start);

protected:
    Status WriteData(const void* bytes, int32_t count) override;

private:
    uint8_t* cursor = nullptr;
};

// The source must take nothing when it refuses a read, as the pipes over memory do.
class CBufferedInputPipe : public CInputPipe {
public:
    Status IBufferedInputPipe(CInputPipe& pipe, int32_t size);

protected:
    Status ReadData(void* bytes, int32_t count) override;

private:
    CInputPipe* source = nullptr;
    std::unique_ptr<CStorage> buffer;
    int32_t next = 0, available = 0;
};

// Close flushes the buffer and leaves the target open; the destructor does neither.
class CBufferedOutputPipe : public COutputPipe {
public:
    Status IBufferedOutputPipe(COutputPipe& pipe, int32_t size);
    Status Close() override { return Flush(); }

protected:
    Status WriteData(const void* bytes, int32_t count) override;

private:
    Status Flush();

    COutputPipe* target = nullptr;
    std::unique_ptr<CStorage> buffer;
    int32_t filled = 0;
};
