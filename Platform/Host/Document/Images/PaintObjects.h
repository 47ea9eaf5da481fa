// What the host keeps with an object that shows a raster image.
#pragma once

#include "Core/API/ImageDocs.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Model.h"

#include <string>

// The file of a linked picture, and its whole image there.
struct ProxySource {
    std::string path; // empty for none
    int32_t fileNumber = 0, fileCount = 0;
    int32_t height = 0, width = 0;
    int16_t depth = 0, channelCount = 0;
    Fixed resolution = 0;
    OwnerCode fileKind = 0;
    bool linked = false;
};

struct PictureState {
    HeldImage image; // may be null
    HeldImage mask;
    ProxySource proxy;
    // What is painted on when the image isn't all of the picture: that of a linked one, or a copy that has
    // the mask as its transparency. The first change of pixels puts it in the image's place.
    HeldImage whole;
    bool wholeHasMask = false;

    const HeldImage& Painted() const { return whole ? whole : image; }
    HeldImage PaintedMask() const { return whole && wholeHasMask ? HeldImage() : mask; }
};

struct PaintContents : ObjectContents, PictureState {
    PaintContents() = default;
    PaintContents(const PaintContents&) = delete;
    ~PaintContents() override;
    std::unique_ptr<ObjectContents> Copy() const override;
    bool HasOwnChanges() const override { return true; }
    size_t Size() const override { return OwnBytesOf(image) + OwnBytesOf(mask); }
};

// Null for other objects.
PaintContents* PaintContentsOf(ObjectRef object);

// The module that reads linked pictures of a kind; null when there is none.
const struct ProxyFormatRecord* FindProxyFormat(OwnerCode fileKind);

void BuildPaintObjects();
void BuildPaintProxies();
