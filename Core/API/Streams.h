// Streams of bytes, and byte order.
//
// An input stream is opened, read from its start to its end and closed, which frees it. An output stream is
// made, written, closed with the status so far, and then freed with DisposeFileReference. Shorts and longs
// are little-endian until the stream's byte order is set.
#pragma once

#include "Core/API/Types.h"

struct FileSpec;

constexpr Status kEndOfFile = -39;

constexpr int16_t kLittleEndian = 1;
constexpr int16_t kBigEndian = 2;

// Describes the fields of a record, each entry a run of fields of one kind, with kSwapEnd last.
#pragma pack(push, 2)
struct SwapTemplateEntry {
    uint16_t kind;
    uint32_t count;
};
#pragma pack(pop)
static_assert(sizeof(SwapTemplateEntry) == 6);
constexpr uint16_t kSwapLong = 2; // 32 bits
constexpr uint16_t kSwapDouble = 4;
constexpr uint16_t kSwapRecord = 5; // a record of the host's own, named by the count: kSwapColorSpec
constexpr uint16_t kSwapFixed = 7;
constexpr uint16_t kSwapShort = 9;
constexpr uint16_t kSwapWord = 11; // 32 bits
constexpr uint16_t kSwapByte = 12; // left as it is
constexpr uint16_t kSwapLegacyEnd = 126;
constexpr uint16_t kSwapEnd = 127;
constexpr uint32_t kSwapColorSpec = 0x002c0001;

struct StreamProcs {
    // File streams, buffered. `creation` is the value that the save dialog gave, or 0.
    Status (*OpenInputFile)(const FileSpec* file, StreamRef* stream);
    Status (*CreateOutputFile)(const FileSpec* file, StreamRef* stream, int32_t creation);
    void (*CloseInputFile)(StreamRef stream);

    // Answers the earlier failure when there was one, else its own: the file is complete only when it is 0.
    Status (*CloseOutputFile)(StreamRef stream, Status statusSoFar);

    // Frees an output stream after it was closed; files and blocks stay.
    void (*DisposeFileReference)(StreamRef stream);

    // An output stream that grows a block. The block is the caller's, also after a failure.
    Status (*NewBlockStream)(StreamRef* stream, AnyBlock* block);

    // Streams over memory of a fixed size, which must stay until they are closed. Both are freed by closing.
    Status (*OpenMemoryInputStream)(StreamRef* stream, const void* bytes, uint32_t size);
    Status (*OpenMemoryOutputStream)(StreamRef* stream, void* bytes, uint32_t size);
    void (*CloseMemoryOutputStream)(StreamRef stream);

    // kLittleEndian or kBigEndian, for what is read or written from now on.
    void (*SetInputByteOrder)(StreamRef stream, int16_t order);
    void (*SetOutputByteOrder)(StreamRef stream, int16_t order);

    // Fail with kEndOfFile when less is left. A null buffer skips the bytes.
    Status (*ReadStreamBytes)(StreamRef stream, void* bytes, uint32_t count);
    Status (*ReadStreamShort)(StreamRef stream, int16_t* value);
    Status (*ReadStreamLong)(StreamRef stream, int32_t* value);

    // The same, but fail with kBadParameter when the value lies outside the range.
    Status (*ReadStreamShortInRange)(StreamRef stream, int16_t* value, int16_t minimum, int16_t maximum);
    Status (*ReadStreamLongInRange)(StreamRef stream, int32_t* value, int32_t minimum, int32_t maximum);

    Status (*WriteStreamBytes)(StreamRef stream, const void* bytes, uint32_t count);
    Status (*WriteStreamShort)(StreamRef stream, int16_t value);
    Status (*WriteStreamLong)(StreamRef stream, int32_t value);

    // Bytes written so far.
    uint32_t (*GetOutputFilePosition)(StreamRef stream);

    // The stored data of an object, as the messages of its owner pass it: a range of it in place, null when
    // it isn't there, until it is unlocked; and the whole of it written at once. The last argument is 1.
    void* (*LockObjectStreamRange)(StreamRef stream, uint32_t offset, uint32_t size, int32_t unused);
    void (*UnlockObjectStreamRange)(StreamRef stream, void* range);
    Status (*WriteObjectStream)(StreamRef stream, const void* bytes, uint32_t size);

    // kLittleEndian or kBigEndian: how this machine keeps its numbers.
    int16_t (*GetNativeByteOrder)();

    // Reverse the bytes of a value in place.
    void (*SwapShortBytes)(void* value);
    void (*SwapLongBytes)(void* value);

    // Reverses the bytes of a record's fields in place.
    void (*SwapRecordBytes)(void* record, const SwapTemplateEntry* fields);

    // Copies a record between the byte order of files, which is little-endian, and this machine's.
    void (*ConvertRecordByteOrder)(const void* source, void* record, const SwapTemplateEntry* fields);
};

struct StreamGlobals {};
