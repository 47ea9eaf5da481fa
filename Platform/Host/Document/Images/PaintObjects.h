// What the host keeps with an object that shows a raster image.
#pragma once

#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Model.h"

#include <string>

// Where the full image of a proxy is.
struct ProxySource {
    std::string path; // empty for none
    int32_t fileNumber = 0, fileCount = 0;
    int32_t height = 0, width = 0;
    int16_t depth = 0, channelCount = 0;
    Fixed resolution = 0;
    OwnerCode fileKind = 0;
    bool linked = false;
};

struct PaintContents : ObjectContents {
    ImageRef image; // may be null; it and the mask go with the object
    ImageRef mask;
    ProxySource proxy;

    PaintContents() = default;
    PaintContents(const PaintContents&) = delete;
    ~PaintContents() override;
    std::unique_ptr<ObjectContents> Copy() const override;
};

// Null for other objects.
PaintContents* PaintContentsOf(ObjectRef object);

// Whether the object's own image can stand for a drawing of what is requested, when it is all there is. Its
// transparency mask belongs to it. The views, which draw, tell.
struct RenderRequest;
bool ShowsOwnPixels(ObjectRef object, const RenderRequest* request);

void BuildPaintObjects();
void BuildPaintProxies();
