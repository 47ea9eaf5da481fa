#include "TOOLPROJ/legacydoc/Library/Pipes.h"

#include "Core/API/ZVTOOL.h"

CPipe::CPipe() : byteOrder(uint8_t(host->GetNativeByteOrder())) {}

void CPipe::SetHookProc(HookProc procedure, void* data) {
    hookProc = procedure;
    hookData = data;
}

void CPipe::SetByteOrder(uint8_t order) {
    byteOrder = order;
    swapBytes = order != host->GetNativeByteOrder();
}

Status CPipe::Count(int32_t count) {
    byteCount = int32_t(uint32_t(byteCount) + uint32_t(count));
    return hookProc ? hookProc(byteCount, hookData) : kNoError;
}

Status CInputPipe::Read(void* bytes, int32_t count) {
    if (count < 0) return kNotSupported;
    const Status status = ReadData(bytes, count);
    return status ? status : Count(count);
}

Status CInputPipe::ReadLong(int32_t& value) {
    const Status status = Read(&value, sizeof value);
    if (!status && swapBytes) host->SwapLongBytes(&value);
    return status;
}

Status CInputPipe::ReadByteOrder() {
    const Status status = Read(&byteOrder, 1);
    SetByteOrder(byteOrder);
    return status;
}

Status COutputPipe::Write(const void* bytes, int32_t count) {
    if (count < 0) return kNotSupported;
    const Status status = WriteData(bytes, count);
    return status ? status : Count(count);
}

Status COutputPipe::WriteLong(int32_t value) {
    if (swapBytes) host->SwapLongBytes(&value);
    return Write(&value, sizeof value);
}
