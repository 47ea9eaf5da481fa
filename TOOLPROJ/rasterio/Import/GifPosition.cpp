// The frames of a GIF file may be smaller than its picture, and then lie somewhere in it.
#include "TOOLPROJ/rasterio/Import/GifPosition.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>

namespace {
Status SkipColors(StreamRef stream, uint8_t flags) {
    const uint32_t count = flags & 0x80 ? 2u << (flags & 7) : 0;
    return host->ReadStreamBytes(stream, nullptr, count * 3);
}

// Each block begins with its length, and an empty one is the last.
Status SkipBlocks(StreamRef stream) {
    uint8_t length = 1;
    Status status = kNoError;
    while (status == kNoError && length > 0) {
        status = host->ReadStreamBytes(stream, &length, 1);
        if (status == kNoError) status = host->ReadStreamBytes(stream, nullptr, length);
    }
    return status;
}

Fixed Position(const uint8_t* bytes) {
    return std::min(bytes[0] | bytes[1] << 8, kMostImageSide) * kFixedOne;
}

Status FindFrame(StreamRef stream, ImportRequest& request) {
    constexpr uint8_t kExtension = 0x21, kFrame = 0x2C;
    uint8_t screen[13], kind, label, frame[9];
    Status status = host->ReadStreamBytes(stream, screen, sizeof screen);
    if (status == kNoError) status = SkipColors(stream, screen[10]);
    for (int32_t number = 1; status == kNoError;) {
        status = host->ReadStreamBytes(stream, &kind, 1);
        if (status != kNoError) return status;
        if (kind == kExtension) {
            status = host->ReadStreamBytes(stream, &label, 1);
        } else if (kind == kFrame) {
            status = host->ReadStreamBytes(stream, frame, sizeof frame);
            if (status == kNoError && number++ == request.currentImage) {
                request.left = Position(frame);
                request.top = Position(frame + 2);
                return kNoError;
            }
            if (status == kNoError) status = SkipColors(stream, frame[8]);
            if (status == kNoError) status = host->ReadStreamBytes(stream, nullptr, 1); // the code size
        } else {
            return kEndOfFile;
        }
        if (status == kNoError) status = SkipBlocks(stream);
    }
    return status;
}
} // namespace

void TakeGifPosition(ImportRequest& request) {
    request.left = request.top = 0;
    StreamRef stream;
    if (host->OpenInputFile(request.fileSpec, &stream) != kNoError) return;
    FindFrame(stream, request);
    host->CloseInputFile(stream);
}
