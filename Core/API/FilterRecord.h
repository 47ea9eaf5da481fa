// The run of a raster filter, and of a paint stroke: what the host and the plug-in's entry tell each other.
//
// The host calls the entry with About, or with Parameters (only when the user asks for the dialog), Prepare
// and Start. The filter hands its entry to SetFilterProc inside Start; then, for each work rectangle,
// BeginRect comes once and ProcessRect again and again until the filter leaves outRect empty. While the
// filter's dialog is open inside Start, the same two make the preview. A filter that never called
// SetFilterProc is sent Continue until it leaves outRect empty. Finish ends the run.
//
// Inside each step the filter asks for pixels: it sets inRect, outRect and maskRect with their planes and
// calls advanceState, which stores what it wrote into the output before and delivers the next.
#pragma once

#include "Core/API/Blocks.h"
#include "Core/API/Colors.h"
#include "Core/API/PixelMap.h"
#include "Platform/Windows/Types.h"

struct FilterRecord;

enum FilterSelector : int16_t {
    kFilterSelectorAbout = 0,
    kFilterSelectorParameters = 1,
    kFilterSelectorPrepare = 2,
    kFilterSelectorStart = 3,
    kFilterSelectorContinue = 4,
    kFilterSelectorFinish = 5,
    kPaintSelectorStrokeBegin = 24,
    kPaintSelectorStrokeStep = 25,
    kFilterSelectorBeginRect = 26,
    kFilterSelectorProcessRect = 27,
    kPaintSelectorStrokeEnd = 28,
};

// A plug-in's entry. A selector that it doesn't serve leaves the result as it was. The data are a paint
// tool's: the address of the pointer that it gave to RunPaintStroke.
using FilterEntry = void (*)(int16_t selector, FilterRecord* record, void** data, Status* result);

// Computes one band of the output. Bands may run in any order and at once, each on a thread of its own: a
// worker reads the input and writes its own band of the output. Of the host it may use pixel arithmetic and
// blocks, and read the tiles of channels.
using BandWorker = void (*)(const ShortRect* band, FilterRecord* record, void* userData);
constexpr int16_t kMostBands = 16;

// Work rectangles are whole tiles of the image, cut off at the edges of filterRect, and no wider or higher
// than this. One may cover many tiles.
constexpr int32_t kMostWorkSide = 2048;

constexpr int16_t kEdgeReplication = -1; // inputPadding

// What texts and recorded parameters are handed over in.
struct HandleProcedures {
    int32_t (*getSizeProc)(LockableHandle handle);
    void* (*lockProc)(LockableHandle handle, bool moveHigh); // the address holds until unlockProc
    void (*unlockProc)(LockableHandle handle);
    void (*disposeProc)(LockableHandle handle);
};

// Recorded parameters: values under four-character keys, of the types 'long', 'doub' and 'bool'.
struct ReadDescriptorProcedures {
    // Null when there is nothing to read. The keys end with 0; they're the ones the plug-in knows.
    struct DescriptorReader* (*openReadDescriptorProc)(LockableHandle descriptor, const OwnerCode* keys);
    // Ends the reading, also after a failure; answers the first failure.
    Status (*closeReadDescriptorProc)(DescriptorReader* reader);
    // Goes on to the next value, in the order of writing; false after the last one.
    bool (*getKeyProc)(DescriptorReader* reader, OwnerCode* key, OwnerCode* type, int32_t* flags);
    Status (*getIntegerProc)(DescriptorReader* reader, int32_t* value);
    Status (*getFloatProc)(DescriptorReader* reader, double* value);
    Status (*getBooleanProc)(DescriptorReader* reader, bool* value);
};
struct WriteDescriptorProcedures {
    // Null when nothing is recorded.
    struct DescriptorWriter* (*openWriteDescriptorProc)();
    // Ends the writing. The new descriptor is the caller's; with a null address it's dropped.
    Status (*closeWriteDescriptorProc)(DescriptorWriter* writer, LockableHandle* descriptor);
    Status (*putIntegerProc)(DescriptorWriter* writer, OwnerCode key, int32_t value);
    Status (*putFloatProc)(DescriptorWriter* writer, OwnerCode key, double value);
    Status (*putBooleanProc)(DescriptorWriter* writer, OwnerCode key, bool value);
};
struct PIDescriptorParameters {
    LockableHandle descriptor; // replaced by the filter, which disposes of the old one
    const WriteDescriptorProcedures* writeDescriptorProcs;
    const ReadDescriptorProcedures* readDescriptorProcs;
};

// What this host offers beyond the published record; one for each run or stroke.
struct FilterHostExtension {
    DocumentRef documentRef; // the raster document that is filtered or painted

    // With redrawFlag 0, the next advanceState brings redrawRect up to date on screen. With 1, a setting has
    // changed and the whole rectangle is to be filtered again.
    bool redrawFlag;
    ShortRect redrawRect;

    // The image channel of each plane: 0 to 2 for red, green and blue.
    int16_t planeChannelIds[32];

    // A filter run.
    ShortRect workRect;
    int16_t bandCount; // how many bands the host wants, 1 to 16
    // Switches the live preview of the filter's dialog; a paint tool calls it with 1 when a stroke begins.
    void (*SetPreview)(int32_t on);
    // Hands the entry to the host, at Start and after every change of a setting: the preview starts afresh.
    // Within a paint stroke the host renders all of filterRect at once, in work rectangles of one tile.
    Status (*SetFilterProc)(FilterEntry entry);
    // Does a slice of the preview; what isn't 0 ends the dialog with that code.
    int16_t (*PreviewIdle)();
    // Called before a setting changes, so that no preview is made of half a change.
    void (*PreviewInvalidate)();
    // Runs the worker for each band and returns when all are done.
    void (*RunBands)(int16_t count, const ShortRect* bands, BandWorker worker, void* userData);

    // A paint stroke. The tool says at Prepare what it needs.
    bool usesBrush;    // brushData and what belongs to it
    bool usesCoverage; // the coverage of the stroke
    bool usesPointer;  // StrokeStep at every pixel of the way, and while the pointer rests

    // The tool asks for paintRect as it does for inRect. A coverage byte is 0 where the stroke hasn't been
    // and 255 for full paint; it lasts for the whole stroke.
    ShortRect paintRect;
    uint8_t* paintData;
    int32_t paintRowBytes;
    Fixed pointerH, pointerV; // in pixels of the image
    Fixed pressure;           // kFixedOne is full; 0 when the pen or mouse tells none

    ShortRect brushRect; // from 0, 0
    int16_t brushHotSpotV, brushHotSpotH;
    bool brushAntiAliased;
    const uint8_t* brushData; // a byte a pixel, 0 outside the brush
    int32_t brushRowBytes;
    int32_t brushSpacing;    // steps from dab to dab
    int32_t redrawThreshold; // the tool's own: how many changed pixels bring the screen up to date
};

// Rectangles and planes are those of the image. Pixels are a byte a plane; several planes at once come
// interleaved. One-bit images have eight pixels in a byte, the highest bit first, and the left column of a
// rectangle at bit (left mod 8) of the row's first byte.
struct FilterRecord {
    bool (*abortProc)(); // true when the user wants to stop
    void (*progressProc)(int32_t done, int32_t total);
    AnyBlock parameters; // made by the plug-in, kept by the host for its next run and freed by the host

    ShortPoint imageSize;
    // The colour planes, if any of them is edited, and after them the extra channels that are. A transparency
    // plane isn't among them: when outTransparencyMask is set, it is plane number `planes`.
    int16_t planes;
    ShortRect filterRect;
    RGBColor background, foreground;
    uint8_t backColor[4], foreColor[4]; // a byte for each plane; the palette entry of an indexed image

    // The input holds the pixels from before the run or stroke, also where output has been stored since.
    ShortRect inRect;
    int16_t inLoPlane, inHiPlane;
    const uint8_t* inData;
    int32_t inRowBytes;
    int16_t
        inputPadding; // kEdgeReplication: inRect may reach beyond the image, whose edge pixels go on there

    // The output comes with the image's present pixels.
    ShortRect outRect;
    int16_t outLoPlane, outHiPlane;
    uint8_t* outData;
    int32_t outRowBytes;
    int32_t outColumnBytes;

    // The selection. Unless the plug-in clears autoMask and asks for maskRect, the host lets only selected
    // pixels change.
    bool haveMask;
    bool autoMask;
    ShortRect maskRect;
    const uint8_t* maskData;
    int32_t maskRowBytes;

    // Transparency. An image with a mask channel keeps its colours laid over white.
    int16_t inLayerPlanes;       // the number of the input's transparency plane
    int16_t inTransparencyMask;  // the input has one
    int16_t outLayerPlanes;      // the number of the output's transparency plane
    int16_t outTransparencyMask; // the output has one

    // A floating selection is an image of its own, somewhere over the whole one.
    bool isFloating;
    ShortPoint floatCoord;
    ShortPoint wholeSize;

    ImageMode imageMode;
    FilterHostExtension* hostProc;
    const HandleProcedures* handleProcs;
    PIDescriptorParameters* descriptorParameters; // null when nothing is recorded or played

    Status (*advanceState)();
    // Draws a part of a grey, RGB or Lab pixel map.
    Status (*displayPixels)(const PSPixelMap* source, const PixelRect* part, int32_t destinationRow,
                            int32_t destinationColumn, HDC context);
    // With signature '8BIM': 'mode' answers the image mode, 'nmch' the name of channel `index` as a handle
    // that the caller disposes of.
    Status (*getPropertyObsolete)(OwnerCode signature, OwnerCode key, int32_t index, int32_t* simple,
                                  LockableHandle* complex);
};
