// Paint objects: objects of a document that show a raster image.
#pragma once

#include "Core/API/Types.h"

struct FileSpec;
struct RenderRequest;

// Bits of RenderRequest.renderFlag.
constexpr int32_t kRenderWithoutPaper = 0x40; // what is transparent stays so
constexpr int32_t kRenderWithClipPath = 0x80; // for ShowsOwnPixels: a clip path is written beside the pixels

// "KTR ZV Paint Object Suite", version 1.
struct PaintObjectSuite {
    // The image belongs to the object from here on, unless it fails.
    Status (*NewPaintObjectWithImage)(const FixedRect* bounds, ImageRef image, ObjectRef* object);
    bool (*IsPaintObject)(ObjectRef object);
    // The object's own image, not a copy; null for other objects.
    ImageRef (*GetPaintObjectImage)(ObjectRef object);
    // Whether that image, with the object's transparency mask, can be written as it is when the object is all
    // that is requested. Otherwise it looks different there, and has to be drawn.
    bool (*ShowsOwnPixels)(ObjectRef object, const RenderRequest* request);
};

// "KTR ZV Object Transparency Suite", version 1.
struct ObjectTransparencySuite {
    // A grey image, 255 opaque; it belongs to the object from here on. Null takes the mask away.
    Status (*SetObjectTransparencyMask)(ObjectRef object, ImageRef mask);
    ImageRef (*GetObjectTransparencyMask)(ObjectRef object); // stays the object's; null when it has none
    Status (*SetObjectOpacity)(ObjectRef object, int32_t opacity);
    // 1 normal, 2 multiply, 3 screen, 4 overlay, 5 soft light, 6 hard light, 8 darken, 9 lighten, 12
    // difference, 15 color, 16 luminosity.
    Status (*SetObjectBlendMode)(ObjectRef object, int32_t mode);
};

// A proxy stands for the full image in a file; the object shows a smaller one.
using PaintProxyRef = Reference<struct PaintProxyKind>;

// A file format whose images can stay in their files.
struct ProxyFormatRecord {
    OwnerCode owner;
    int32_t modes;
    int32_t flag;
    uint8_t unused12[64];
    int32_t formatIndex;
    int32_t direction; // 1 import, 2 export
    OwnerCode fileKind;
    char name[256];
    int32_t unused344;
    uint8_t unused348[28];
    char extension[8];
};
static_assert(sizeof(ProxyFormatRecord) == 384 && offsetof(ProxyFormatRecord, extension) == 376);

struct PaintProxyInfo {
    const FileSpec* file;
    int32_t fileNumber, fileCount;
    int32_t height, width;
    int16_t depth, channelCount;
    Fixed resolution;
    OwnerCode fileKind;
    bool linked;
};

// "KTR ZV Paint Proxy Suite", version 1.
struct PaintProxySuite {
    Status (*RegisterProxyFormat)(const ProxyFormatRecord* format);
    Status (*NewPaintProxy)(PaintProxyRef* proxy);
    void (*SetPaintProxyInfo)(PaintProxyRef proxy, const PaintProxyInfo* info);
    // A smaller image, the caller's.
    Status (*MakePaintProxyImage)(PaintProxyRef proxy, ImageRef image, ImageRef* smaller);
    // The proxy belongs to the object from here on.
    Status (*AttachPaintProxy)(PaintProxyRef proxy, ObjectRef object, OwnerCode fileKind);
};
