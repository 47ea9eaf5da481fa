// Turning the current document into the records of a version 3.5 file.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/HostServices.h"
#include "TOOLPROJ/legacydoc/Format/DocState.h"
#include "TOOLPROJ/legacydoc/Module/Progress.h"

#include <functional>

// Writer.errorByte, beside the statuses of the host and kTooManyRecords.
constexpr Status kWriterOutOfMemory = 2, kWriterCancelled = 3;

struct ShownObject {
    ObjectRef object;
    FixedRect bounds;
};

// Of a part of the page as it looks; `fineness` is in pixels a point.
struct PagePicture {
    FixedRect bounds;
    double fineness;
};

// Nothing is added once something has failed.
class Writer {
public:
    LegacyDocState state;
    ObjectProgress progress;
    Status errorByte = kNoError;

    std::vector<ShownObject> shownObjects;    // so far, the lowest first; without hidden layers
    std::vector<PagePicture> waitingPictures; // for objects that could share them
    std::vector<int16_t> layerObjects;        // of the layer that is being walked
    int16_t ordinal = 1;                      // of the next object within it
    bool hasSeveralPages = false;             // whose objects lie on the only one of the file
    bool objectFlag = false;                  // what is listed on the layer is marked
    bool hasSpecialFill = false;              // the object has a gradient or a hatch ...
    int16_t filledRecord = 0;                 // ... which goes to the first of its records that is filled

    // Keeps the first failure; answers whether all is well.
    bool Check(Status status);

    // With the next ordinal and the usual pen and fill.
    ObjectRecord InitObjectRecord(const FixedRect& bounds, int8_t type) const;

    // Adds an object to the open group, or else to the layer. Answers its number, 0 on failure.
    int16_t AddObject(ObjectRecord record, Bytes data = {});

    // Hangs a record of a fill on another one and answers its number.
    int16_t Attach(int16_t owner, ObjectRecord record, Bytes data);

    // Members come before their group. One that has none in the end is left out.
    void PushGroup();
    void PopGroup();

    // The same for the pieces that one object is drawn in: a single one needs no group.
    void PopPieces();

private:
    struct GroupEntry {
        int16_t ordinal;
        int16_t bounds[4] = {32000, 32000, 0, 0};
        std::vector<int16_t> members = {};
    };
    int16_t Append(ObjectRecord& record, Bytes data);
    void List(int16_t number, ObjectRecord record);

    std::vector<GroupEntry> groupStack;
};

// A hairline gets the least width that the file has.
void SetPenSize(ObjectRecord& record, Fixed width, Fixed height);
RGBColor ToRgb(const ColorSpec& color);

// Of a gradient its mean. None where nothing is painted.
std::optional<RGBColor> PlainColorOf(AttributeRef ink);

// As long as it lives, colours are those that the object has on white paper, which are paler when it is
// faint.
class InksOnPaper {
public:
    explicit InksOnPaper(ObjectRef object);
    ~InksOnPaper();
    InksOnPaper(const InksOnPaper&) = delete;
    InksOnPaper& operator=(const InksOnPaper&) = delete;

private:
    ObjectRef object;
    ObjectDrawState state;
};

// Walk.cpp: all layers of all pages, those that were chosen, or what is selected on them.
bool WalkDocumentForLegacy(Writer& writer, const ExportFileParams& request);
bool IsClipped(ObjectRef object); // by a path that hides something of it

// Images.cpp, Texts.cpp. False when the object must be drawn instead.
bool ConvertPaintImage(Writer& writer, ObjectRef object);
bool WriteTextRecord(Writer& writer, ObjectRef object);

// Pictures.cpp: what the file can't hold becomes a picture of how it looks on the page, with what lies under
// it, in as many pixels as the images in it have. Objects that follow each other share pictures where they
// overlap, so these wait until something comes that may lie on them.
bool NeedsPicture(const Writer& writer, ObjectRef object);
void ShowInPicture(Writer& writer, ObjectRef object);
void WriteWaitingPictures(Writer& writer);
void AddShownObject(Writer& writer, ObjectRef object);
bool IsTransparent(ObjectRef object);
bool ShowsOthersThrough(const Writer& writer, ObjectRef object);
RGBColor GroundOf(const Writer& writer, ObjectRef object); // the mean colour of what lies under it

// Images.cpp
struct PixelSize {
    int32_t width, height;
};
ImageRef ImageOf(ObjectRef object);

// Adds an image whose rows `fill` makes: told where the top one goes, and the way to the next.
void AddImage(Writer& writer, const FixedRect& bounds, PixelSize size, int16_t bits, const uint8_t* palette,
              const std::function<Status(uint8_t* topRow, int32_t rowStep)>& fill);

// Fills.cpp: the gradient or hatch of an object, hung on a record of it.
void WriteFillObjects(Writer& writer, int16_t owner, ObjectRef object);
