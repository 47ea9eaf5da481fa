// Turning the current document into the records of a version 3.5 file.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/HostServices.h"
#include "TOOLPROJ/legacydoc/Format/DocState.h"
#include "TOOLPROJ/legacydoc/Module/Progress.h"

#include <functional>
#include <utility>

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

// A record with what belongs to it.
struct PlannedRecord {
    ObjectRecord record;
    std::vector<uint8_t> data{};          // unless it is stored already, like the pixels of images
    bool isArea = false;                  // filled as the object is that it comes from
    std::vector<PlannedRecord> fill{};    // a gradient, or the layers of a hatch
    std::vector<PlannedRecord> members{}; // of a group
};
using PlannedRecords = std::vector<PlannedRecord>;

// Nothing is written once something has failed.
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
    bool hasSpecialFill = false;              // the object has a gradient or a hatch, for its first area

    // Keeps the first failure; answers whether all is well.
    bool Check(Status status);

    // Records are planned until their object on the layer is complete.
    PlannedRecords planned;
    void Add(const ObjectRecord& record, Bytes data = {});

    // Those that are added meanwhile.
    template <class Convert> PlannedRecords PlannedBy(Convert convert) {
        PlannedRecords before = std::exchange(planned, {});
        convert();
        return std::exchange(planned, std::move(before));
    }

    // One without members is left out. The pieces that an object is drawn in need no group when there is one.
    void AddGroup(PlannedRecords members);
    void AddPieces(PlannedRecords pieces);

    void WritePlanned();

private:
    int16_t Write(PlannedRecord& object, int16_t group);
    void Append(ObjectRecord& record, Bytes data);
};

// With the usual pen and fill.
ObjectRecord InitObjectRecord(const FixedRect& bounds, int8_t type);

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

// Fills.cpp: the gradient or hatch of an object, for a record of it.
PlannedRecords WriteFillObjects(ObjectRecord& area, ObjectRef object);
