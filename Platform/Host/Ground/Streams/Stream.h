// Streams as the host makes them. Whatever reads or writes bytes for modules is one of these.
#pragma once

#include "Core/API/Streams.h"

#include <memory>

class Stream {
public:
    virtual ~Stream() = default;

    // All bytes or none.
    virtual Status Read(void* bytes, uint32_t count);
    virtual Status Write(const void* bytes, uint32_t count);

    // Ends the writing: what was written counts only when everything went well so far.
    virtual Status Finish(Status soFar) { return soFar; }

    // Bytes in place, null when they aren't all there.
    virtual void* Range(uint32_t offset, uint32_t size);

    int16_t byteOrder = kLittleEndian;
    uint32_t written = 0;
    bool hasFailed = false;
};

StreamRef AddStream(std::unique_ptr<Stream> stream);
void RemoveStream(StreamRef stream);

// Whether any read or write failed, also one that its caller took no notice of.
bool HasFailed(StreamRef stream);

// The parts that BuildStreams puts together.
void BuildStreamOpening(StreamProcs& procs);
void BuildByteOrder(StreamProcs& procs);
void BuildSortedArrays();
