#include "TOOLPROJ/legacydoc/Library/MemoryPipes.h"

#include "Platform/Windows/Kernel.h"

#include <algorithm>
#include <utility>

namespace {
constexpr UINT kGlobalFlags = GMEM_MOVEABLE | GMEM_DDESHARE;

void Take(const void* memory, int32_t& position, void* bytes, int32_t count) {
    if (count) host->MoveBytes(static_cast<const uint8_t*>(memory) + position, bytes, count);
    position += count;
}

void Put(const void* bytes, int32_t count, void* memory, int32_t& position) {
    if (count) host->MoveBytes(bytes, static_cast<uint8_t*>(memory) + position, count);
    position += count;
}

Status MakeBuffer(std::unique_ptr<CStorage>& buffer, int32_t size) {
    if (size <= 0) return kNotSupported;
    buffer.reset(new CStorage);
    if (!buffer) return kOutOfMemory;
    const Status status = buffer->IStorage(0, true);
    return status ? status : buffer->SetSize(size);
}
} // namespace

Status CHandInputPipe::IHandInputPipe(AnyBlock source) {
    if (!source) return kNotSupported;
    block = source;
    length = host->GetBlockSize(source);
    return kNoError;
}

Status CHandInputPipe::ReadData(void* bytes, int32_t count) {
    if (count > length - position) return kEndOfFile;
    Take(static_cast<uint8_t*>(block), position, bytes, count);
    return kNoError;
}

Status CHandOutputPipe::IHandOutputPipe(AnyBlock& variable) {
    IHandOutputPipe(&variable, 0);
    return host->NewBlock(&variable, 0);
}

Status CHandOutputPipe::IHandOutputPipe(AnyBlock* variable, int32_t start) {
    block = variable;
    position = start;
    return kNoError;
}

Status CHandOutputPipe::WriteData(const void* bytes, int32_t count) {
    if (!block) return kNotSupported;
    if (count > INT32_MAX - position) return kOutOfMemory;
    const Status status = host->ResizeBlock(block, position + count);
    if (!status) Put(bytes, count, *block, position);
    return status;
}

Status CHGLOBALInputPipe::IHGLOBALInputPipe(HGLOBAL source) {
    if (!source) return kNotSupported;
    global = source;
    length = int32_t(GlobalSize(source));
    return kNoError;
}

Status CHGLOBALInputPipe::ReadData(void* bytes, int32_t count) {
    if (count > length - position) return kEndOfFile;
    Take(GlobalLock(global), position, bytes, count);
    GlobalUnlock(global);
    return kNoError;
}

Status CHGLOBALOutputPipe::IHGLOBALOutputPipe(HGLOBAL& variable) {
    variable = GlobalAlloc(kGlobalFlags, 0);
    return variable ? IHGLOBALOutputPipe(&variable, 0) : kOutOfMemory;
}

Status CHGLOBALOutputPipe::IHGLOBALOutputPipe(HGLOBAL* variable, int32_t start) {
    global = variable;
    position = start;
    return kNoError;
}

Status CHGLOBALOutputPipe::WriteData(const void* bytes, int32_t count) {
    if (count > INT32_MAX - position) return kOutOfMemory;
    const HGLOBAL grown = GlobalReAlloc(*global, size_t(position) + size_t(count), kGlobalFlags);
    if (!grown) return kOutOfMemory;
    *global = grown;
    Put(bytes, count, GlobalLock(grown), position);
    GlobalUnlock(grown);
    return kNoError;
}

Status CResourceInputPipe::Close() {
    block = nullptr;
    position = length = 0;
    return kNoError;
}

Status CMemInputPipe::IMemInputPipe(const void* start) {
    cursor = static_cast<const uint8_t*>(start);
    return kNoError;
}

Status CMemInputPipe::ReadData(void* bytes, int32_t count) {
    std::copy_n(std::exchange(cursor, cursor + count), count, static_cast<uint8_t*>(bytes));
    return kNoError;
}

Status CMemOutputPipe::IMemOutputPipe(void* start) {
    cursor = static_cast<uint8_t*>(start);
    return kNoError;
}

Status CMemOutputPipe::WriteData(const void* bytes, int32_t count) {
    cursor = std::copy_n(static_cast<const uint8_t*>(bytes), count, cursor);
    return kNoError;
}

Status CBufferedInputPipe::IBufferedInputPipe(CInputPipe& pipe, int32_t size) {
    source = &pipe;
    available = 0;
    return MakeBuffer(buffer, size);
}

Status CBufferedInputPipe::ReadData(void* bytes, int32_t count) {
    auto* to = static_cast<uint8_t*>(bytes);
    while (count > 0) {
        if (available == 0) {
            // Less than a buffer may be left.
            if (source->Read(buffer->GetPtr(), buffer->GetSize())) return source->Read(to, count);
            next = 0;
            available = buffer->GetSize();
        }
        const int32_t part = std::min(count, available);
        Take(buffer->GetPtr(), next, to, part);
        to += part;
        count -= part;
        available -= part;
    }
    return kNoError;
}

Status CBufferedOutputPipe::IBufferedOutputPipe(COutputPipe& pipe, int32_t size) {
    target = &pipe;
    filled = 0;
    return MakeBuffer(buffer, size);
}

Status CBufferedOutputPipe::WriteData(const void* bytes, int32_t count) {
    const auto* from = static_cast<const uint8_t*>(bytes);
    while (count > 0) {
        const int32_t part = std::min(count, buffer->GetSize() - filled);
        Put(from, part, buffer->GetPtr(), filled);
        from += part;
        count -= part;
        if (filled < buffer->GetSize()) break;
        if (const Status status = Flush()) return status;
    }
    return kNoError;
}

Status CBufferedOutputPipe::Flush() {
    return filled ? target->Write(buffer->GetPtr(), std::exchange(filled, 0)) : kNoError;
}
