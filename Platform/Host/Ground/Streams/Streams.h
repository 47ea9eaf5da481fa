#pragma once

#include "Core/API/Streams.h"

// Operations that modules get too: Core/API/Streams.h tells what they do.
int16_t GetNativeByteOrder();
void SwapShortBytes(void* value);
void SwapLongBytes(void* value);
Status NewBlockStream(StreamRef* stream, AnyBlock* block);
Status OpenMemoryInputStream(StreamRef* stream, const void* bytes, uint32_t size);
Status ReadStreamBytes(StreamRef stream, void* bytes, uint32_t count);
Status WriteStreamBytes(StreamRef stream, const void* bytes, uint32_t count);
uint32_t GetOutputFilePosition(StreamRef stream);
Status CloseOutputFile(StreamRef stream, Status statusSoFar);
void CloseInputFile(StreamRef stream);
void DisposeFileReference(StreamRef stream);
Status ReadStreamLong(StreamRef stream, int32_t* value);
Status ReadStreamShortInRange(StreamRef stream, int16_t* value, int16_t minimum, int16_t maximum);
Status ReadStreamLongInRange(StreamRef stream, int32_t* value, int32_t minimum, int32_t maximum);
Status WriteStreamShort(StreamRef stream, int16_t value);
Status WriteStreamLong(StreamRef stream, int32_t value);
