#include "Platform/Host/Document/Images/Filters/Descriptors.h"

#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cstring>
#include <memory>

struct DescriptorReader {
    FilterValues values;
    size_t next = 0;
};
struct DescriptorWriter {
    FilterValues values;
};

namespace {
constexpr OwnerCode kInteger = FourCC("long"), kFloat = FourCC("doub"), kBoolean = FourCC("bool");

int32_t GetHandleSize(LockableHandle handle) {
    return GetBlockSize(BlockOf(handle));
}
void* LockHandle(LockableHandle handle, bool) {
    return LockHandle(handle);
}
void UnlockHandle(LockableHandle) {} // they never move
void DisposeHandle(LockableHandle handle) {
    if (handle) DisposeLockableHandle(handle);
}

DescriptorReader* OpenReadDescriptor(LockableHandle descriptor, const OwnerCode*) {
    if (!descriptor) return nullptr;
    return new DescriptorReader{ReadDescriptor(descriptor)};
}

Status CloseReadDescriptor(DescriptorReader* reader) {
    delete reader;
    return kNoError;
}

bool GetKey(DescriptorReader* reader, OwnerCode* key, OwnerCode* type, int32_t* flags) {
    if (reader->next >= reader->values.size()) return false;
    const FilterValue& value = reader->values[reader->next++];
    *key = value.key;
    *type = value.type;
    if (flags) *flags = 0;
    return true;
}

// The value whose key was told last.
template <class T> Status Get(DescriptorReader* reader, OwnerCode type, T* result) {
    if (reader->next == 0 || reader->values[reader->next - 1].type != type) return kBadParameter;
    *result = T(reader->values[reader->next - 1].value);
    return kNoError;
}
Status GetInteger(DescriptorReader* reader, int32_t* value) {
    return Get(reader, kInteger, value);
}
Status GetFloat(DescriptorReader* reader, double* value) {
    return Get(reader, kFloat, value);
}
Status GetBoolean(DescriptorReader* reader, bool* value) {
    return Get(reader, kBoolean, value);
}

DescriptorWriter* OpenWriteDescriptor() {
    return new DescriptorWriter;
}

Status CloseWriteDescriptor(DescriptorWriter* writer, LockableHandle* descriptor) {
    const std::unique_ptr<DescriptorWriter> closed(writer);
    if (!descriptor) return kNoError;
    *descriptor = NewDescriptor(closed->values);
    return *descriptor ? kNoError : kOutOfMemory;
}

Status PutInteger(DescriptorWriter* writer, OwnerCode key, int32_t value) {
    writer->values.push_back({key, kInteger, double(value)});
    return kNoError;
}
Status PutFloat(DescriptorWriter* writer, OwnerCode key, double value) {
    writer->values.push_back({key, kFloat, value});
    return kNoError;
}
Status PutBoolean(DescriptorWriter* writer, OwnerCode key, bool value) {
    writer->values.push_back({key, kBoolean, double(value)});
    return kNoError;
}
} // namespace

const HandleProcedures kHandleProcedures = {GetHandleSize, LockHandle, UnlockHandle, DisposeHandle};
const ReadDescriptorProcedures kReadDescriptorProcedures = {
    OpenReadDescriptor, CloseReadDescriptor, GetKey, GetInteger, GetFloat, GetBoolean};
const WriteDescriptorProcedures kWriteDescriptorProcedures = {OpenWriteDescriptor, CloseWriteDescriptor,
                                                              PutInteger, PutFloat, PutBoolean};

LockableHandle NewDescriptor(const FilterValues& values) {
    const size_t size = values.size() * sizeof(FilterValue);
    const Block<FilterValue> data = AllocateBlock(int64_t(size), kMovable);
    if (data) std::copy(values.begin(), values.end(), static_cast<FilterValue*>(data));
    return MakeDataHandle(data);
}

FilterValues ReadDescriptor(LockableHandle descriptor) {
    if (!descriptor) return {};
    const Block<FilterValue> data = BlockOf(descriptor);
    const size_t count = size_t(GetBlockSize(data)) / sizeof(FilterValue);
    const FilterValue* first = data;
    return FilterValues(first, first + count);
}
