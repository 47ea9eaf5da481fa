#include "Core/API/Files.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Stream.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"

#include <algorithm>

Status Stream::Read(void*, uint32_t) {
    return kBadParameter;
}

Status Stream::Write(const void*, uint32_t) {
    return kBadParameter;
}

void* Stream::Range(uint32_t, uint32_t) {
    return nullptr;
}

namespace {
struct Streams : RefTable<StreamKind, Stream> {};

Status ReadStreamBytes(StreamRef reference, void* bytes, uint32_t count) {
    Stream* const stream = State<Streams>().Find(reference);
    if (!stream) return kBadParameter;
    char skipped[4096];
    Status status = bytes ? stream->Read(bytes, count) : kNoError;
    while (!bytes && count > 0 && !status) {
        const uint32_t part = std::min<uint32_t>(count, sizeof skipped);
        status = stream->Read(skipped, part);
        count -= part;
    }
    if (status) stream->hasFailed = true;
    return status;
}

Status WriteStreamBytes(StreamRef reference, const void* bytes, uint32_t count) {
    Stream* const stream = State<Streams>().Find(reference);
    if (!stream) return kBadParameter;
    const Status status = stream->Write(bytes, count);
    if (status)
        stream->hasFailed = true;
    else
        stream->written += count;
    return status;
}

void SetByteOrder(StreamRef reference, int16_t order) {
    if (Stream* const stream = State<Streams>().Find(reference)) stream->byteOrder = order;
}

bool HasForeignOrder(StreamRef reference) {
    const Stream* const stream = State<Streams>().Find(reference);
    return stream && stream->byteOrder != host->GetNativeByteOrder();
}

template <class Value> void ToOrderOf(StreamRef stream, Value* value) {
    if (!HasForeignOrder(stream)) return;
    sizeof(Value) == 2 ? host->SwapShortBytes(value) : host->SwapLongBytes(value);
}

// The value stays as it was when the stream has no more.
template <class Value> Status ReadValue(StreamRef stream, Value* value) {
    Value read;
    const Status status = host->ReadStreamBytes(stream, &read, sizeof read);
    if (status) return status;
    ToOrderOf(stream, &read);
    *value = read;
    return kNoError;
}

template <class Value> Status ReadInRange(StreamRef stream, Value* value, Value minimum, Value maximum) {
    const Status status = ReadValue(stream, value);
    if (status) return status;
    return *value < minimum || *value > maximum ? kBadParameter : kNoError;
}

template <class Value> Status WriteValue(StreamRef stream, Value value) {
    ToOrderOf(stream, &value);
    return host->WriteStreamBytes(stream, &value, sizeof value);
}

uint32_t GetOutputFilePosition(StreamRef reference) {
    const Stream* const stream = State<Streams>().Find(reference);
    return stream ? stream->written : 0;
}

Status CloseOutputFile(StreamRef reference, Status soFar) {
    Stream* const stream = State<Streams>().Find(reference);
    return stream ? stream->Finish(soFar) : kBadParameter;
}

void* LockObjectStreamRange(StreamRef reference, uint32_t offset, uint32_t size, int32_t) {
    Stream* const stream = State<Streams>().Find(reference);
    return stream ? stream->Range(offset, size) : nullptr;
}

} // namespace

StreamRef AddStream(std::unique_ptr<Stream> stream) {
    return State<Streams>().Add(std::move(stream));
}

void RemoveStream(StreamRef stream) {
    State<Streams>().Remove(stream);
}

bool HasFailed(StreamRef reference) {
    const Stream* const stream = State<Streams>().Find(reference);
    return !stream || stream->hasFailed;
}

void BuildStreams(HostProcs& procs) {
    BuildStreamOpening(procs);
    BuildByteOrder(procs);
    BuildSortedArrays();
    procs.CloseInputFile = RemoveStream;
    procs.CloseMemoryOutputStream = RemoveStream;
    procs.CloseOutputFile = CloseOutputFile;
    procs.DisposeFileReference = RemoveStream;
    procs.SetInputByteOrder = SetByteOrder;
    procs.SetOutputByteOrder = SetByteOrder;
    procs.ReadStreamBytes = ReadStreamBytes;
    procs.ReadStreamShort = ReadValue<int16_t>;
    procs.ReadStreamLong = ReadValue<int32_t>;
    procs.ReadStreamShortInRange = ReadInRange<int16_t>;
    procs.ReadStreamLongInRange = ReadInRange<int32_t>;
    procs.WriteStreamBytes = WriteStreamBytes;
    procs.WriteStreamShort = WriteValue<int16_t>;
    procs.WriteStreamLong = WriteValue<int32_t>;
    procs.GetOutputFilePosition = GetOutputFilePosition;
    procs.LockObjectStreamRange = LockObjectStreamRange;
    // A range stays where it is for as long as there is the stream.
    DoesNothing(procs.UnlockObjectStreamRange);
    procs.WriteObjectStream = WriteStreamBytes;
}
