// Drawing that is kept as shapes, to be played back in a line end or made into objects.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/ObjectDrawing.h"
#include "Platform/Host/Document/Views/Paths.h"

#include <cstdint>
#include <span>
#include <vector>

// A block of these begins with a RecordedPicture; the sizes together are the length that is used.
struct RecordedPicture {
    int32_t version; // 1
    int32_t headerSize;
    int32_t dataSize;
    int32_t shapeCount;
    FixedRect bounds;
};
struct RecordedShape {
    int32_t kind; // kDraw...
    int32_t isCurved;
    ColorSpec pen, fill;
    Fixed penWidth;
    int32_t partCount, pointCount; // followed by the parts' counts and the points
};

struct PlayedShape {
    RecordedShape shape;
    ViewPath path;
};

// The shapes of a picture; those that its size hasn't room for are left out.
std::vector<PlayedShape> ReadPicture(const void* picture, int64_t size);
std::vector<uint8_t> PictureOf(std::span<const PlayedShape> shapes);

// Keeps a copy in the recording that is open; false when none is.
bool RecordImage(ImageRef image, const FixedRect& frame);

// Operations that modules get too: Core/API/ObjectDrawing.h tells what they do.
RecordingRef NewRecording();
Status StartRecording(RecordingRef recording);
Status EndRecording(RecordingRef recording);
AnyBlock CloseRecording(RecordingRef recording);
