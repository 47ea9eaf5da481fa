#include "Platform/Host/Ground/Streams/Streams.h"

#include "Core/API/Files.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Stream.h"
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
} // namespace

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

namespace {
void SetByteOrder(StreamRef reference, int16_t order) {
    if (Stream* const stream = State<Streams>().Find(reference)) stream->byteOrder = order;
}

bool HasForeignOrder(StreamRef reference) {
    const Stream* const stream = State<Streams>().Find(reference);
    return stream && stream->byteOrder != GetNativeByteOrder();
}

template <class Value> void ToOrderOf(StreamRef stream, Value* value) {
    if (!HasForeignOrder(stream)) return;
    sizeof(Value) == 2 ? SwapShortBytes(value) : SwapLongBytes(value);
}

// The value stays as it was when the stream has no more.
template <class Value> Status ReadValue(StreamRef stream, Value* value) {
    Value read;
    const Status status = ReadStreamBytes(stream, &read, sizeof read);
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
    return WriteStreamBytes(stream, &value, sizeof value);
}
} // namespace

uint32_t GetOutputFilePosition(StreamRef reference) {
    const Stream* const stream = State<Streams>().Find(reference);
    return stream ? stream->written : 0;
}

Status CloseOutputFile(StreamRef reference, Status soFar) {
    Stream* const stream = State<Streams>().Find(reference);
    return stream ? stream->Finish(soFar) : kBadParameter;
}

static void* LockObjectStreamRange(StreamRef reference, uint32_t offset, uint32_t size, int32_t) {
    Stream* const stream = State<Streams>().Find(reference);
    return stream ? stream->Range(offset, size) : nullptr;
}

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

void CloseInputFile(StreamRef stream) {
    RemoveStream(stream);
}

void DisposeFileReference(StreamRef stream) {
    RemoveStream(stream);
}

Status ReadStreamLong(StreamRef stream, int32_t* value) {
    return ReadValue<int32_t>(stream, value);
}

Status ReadStreamShortInRange(StreamRef stream, int16_t* value, int16_t minimum, int16_t maximum) {
    return ReadInRange<int16_t>(stream, value, minimum, maximum);
}

Status ReadStreamLongInRange(StreamRef stream, int32_t* value, int32_t minimum, int32_t maximum) {
    return ReadInRange<int32_t>(stream, value, minimum, maximum);
}

Status WriteStreamShort(StreamRef stream, int16_t value) {
    return WriteValue<int16_t>(stream, value);
}

Status WriteStreamLong(StreamRef stream, int32_t value) {
    return WriteValue<int32_t>(stream, value);
}

void BuildStreams(HostProcs& procs) {
    BuildStreamOpening(procs);
    BuildByteOrder(procs);
    BuildSortedArrays();
    procs.CloseInputFile = CloseInputFile;
    procs.CloseMemoryOutputStream = RemoveStream;
    procs.CloseOutputFile = CloseOutputFile;
    procs.DisposeFileReference = DisposeFileReference;
    procs.SetInputByteOrder = SetByteOrder;
    procs.SetOutputByteOrder = SetByteOrder;
    procs.ReadStreamBytes = ReadStreamBytes;
    procs.ReadStreamShort = ReadValue<int16_t>;
    procs.ReadStreamLong = ReadStreamLong;
    procs.ReadStreamShortInRange = ReadStreamShortInRange;
    procs.ReadStreamLongInRange = ReadStreamLongInRange;
    procs.WriteStreamBytes = WriteStreamBytes;
    procs.WriteStreamShort = WriteStreamShort;
    procs.WriteStreamLong = WriteStreamLong;
    procs.GetOutputFilePosition = GetOutputFilePosition;
    procs.LockObjectStreamRange = LockObjectStreamRange;
    // A range stays where it is for as long as there is the stream.
    DoesNothing(procs.UnlockObjectStreamRange);
    procs.WriteObjectStream = WriteStreamBytes;
}
