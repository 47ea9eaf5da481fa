// What the parts of the writer know of the export that runs.
//
// The document isn't read: the host draws it, object by object, while the view's drawing procedures are the
// writer's own, and each shape and text that arrives there becomes an entity.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/Export.h"
#include "TOOLPROJ/DXF/Colors.h"
#include "TOOLPROJ/DXF/Export/Options.h"
#include "TOOLPROJ/kits/clips/ShapeCatcher.h"

#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

// Lengths in points that differ less are the same in a file, where they are inches with four decimals.
constexpr Fixed kDxfPrecision = kFixedOne / 128;

struct ColoredLine {
    ZVFixedPoint from, to;
    Fixed width;
};

struct DxfWriter {
    const ExportFileParams* requestParams = nullptr;
    Status runStatus = kNoError; // the first failure: from there on nothing more is written
    HostFile* file = nullptr;
    std::string waiting; // to be written
    DxfExportOptions options;
    ZVFixedPoint pageSize{}; // inches

    // The layer whose objects are written.
    std::string layerName;
    std::optional<int16_t> layerColorIndex; // all of it has, when the layer has a colour of its own

    std::unordered_map<int32_t, std::string> layerNames; // by layer
    std::unordered_set<std::string> usedLayerNames;

    std::vector<DashRecord> dashes;                   // the line types but for the unbroken one
    std::unordered_map<int32_t, int32_t> groupBlocks; // the number of the block of each group
    bool isClosed = false;                            // the outline of the object that is written
    std::vector<FixedRect> coloredPlaces;             // of the page, below what comes next
    std::vector<ColoredLine> coloredLines;            // the wide ones
    bool lacksPictures = false, lacksFills = false;   // the file so far
};
extern DxfWriter dxfWriter;

// Sections of the file.
void WriteDxfSectionStart(const char* name);
void WriteDxfSectionEnd();
void WriteDxfHeader();
void WriteDxfTables();
void WriteDxfBlocksSection();
void WriteDxfEntitiesSection();

// The layers that the export takes, and whether one of them is written: guides and grids aren't.
std::vector<LayerRef> DxfExportLayers();
bool exportLayerTest(LayerRef layer);

// Names have up to 31 capitals, digits, - and _; a number tells those apart that would be the same.
std::string DxfLayerName(LayerRef layer);
int16_t DxfLayerColor(LayerRef layer);
void SetDxfLayerName(LayerRef layer);

// The colour of an entity: that of its layer if that has one, else its own.
int16_t GetPenColorIndex(const ColorSpec& color);

// The line types of the tables: that of a pattern, and of the view's pen.
constexpr char kDxfContinuous[] = "CONTINUOUS";
void CollectDxfDashes();
std::string DxfDashName(const DashRecord& dash);
std::string GetDxfLineTypeName();

// The view draws into the writer for as long as it lives; a failure of the run when somebody else has it.
// Shapes are cut to their clips; texts stay whole, or are left out.
struct DxfCatcher : ShapeCatcher {
    DxfCatcher();
};

// Each entity begins with its kind and its layer. A run of text waits for the next one, which may go on from
// it, and is written before anything else is.
void StartDxfEntity(std::string_view kind);
void WriteWaitingText();

// Writes an object where the drawing state is that of the object; `kind` is what of it is to be seen.
void WriteDxfObject(ObjectRef object, int32_t kind);

// Ground.cpp: what lies above something coloured isn't on bare paper. Objects are noted when another section
// writes them.
void NoteColored(ObjectRef object);
void NoteColoredArea(const std::vector<PagePolygon>& polygons);
void NoteColoredLine(const PagePolygon& line, Fixed width);
bool IsOnColor(const std::vector<PagePolygon>& polygons);

// Writes an object, or the block of a group and of the groups in it.
void DrawDxfObject(ObjectRef object);
void WriteGroupBlock(ObjectRef group);
void WriteBlockIfGroup(ObjectRef object);
void WriteGroupInsert(ObjectRef group);

// Procedures of the view.
void WriteDxfShape(int32_t kind, const CaughtPath& path);
int32_t DxfLineProc(ZVFixedPoint from, ZVFixedPoint to);
int32_t DxfOutlineTest(int32_t isClosed);
int32_t DxfImageProc(const PSPixelMap* image, const FixedRect* rect, const uint8_t* colorTable,
                     const PSPixelMap* mask);
int32_t DxfTextProc(HDC context, int16_t h, int16_t v, const char* text, int32_t length, Fixed advance,
                    int32_t kind, int32_t runWidth);
int32_t DxfTextRunProc(int16_t length, const char* text, const TextRunLayout* run, const TextLineLayout* line,
                       int32_t asText);
