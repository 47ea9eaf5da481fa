// What is known of the drawing while it is read: its file, the variables of its header, its tables and
// blocks, and how far the objects reach that were made so far. It lives for one import.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Layers.h"
#include "TOOLPROJ/DXF/Colors.h"
#include "TOOLPROJ/DXF/Import/Coordinates.h"
#include "TOOLPROJ/DXF/Import/Options.h"
#include "TOOLPROJ/DXF/Import/Stream.h"

#include <set>
#include <string>
#include <unordered_map>
#include <vector>

struct DxfHeader {
    std::string version;              // $ACADVER
    std::string codePage;             // $DWGCODEPAGE
    DxfVector extentsMin, extentsMax; // $EXTMIN, $EXTMAX
    DxfVector limitsMin, limitsMax;   // $LIMMIN, $LIMMAX
    double lineTypeScale = 1;         // $LTSCALE
    double textSize = 0.02;           // $TEXTSIZE
    int16_t pointMode = 0;            // $PDMODE
    double pointSize = 1;             // $PDSIZE; points once the header is read
};

struct DxfLayerEntry {
    std::string name;
    LayerRef layer;
    bool isNew = true; // made by the import
    int16_t color = 7;
    int16_t lineType = -1;
    bool isVisible = true;
};

// Strokes are positive, gaps negative, dots 0; drawing units.
struct DxfLineTypeEntry {
    std::string name;
    std::vector<double> elements;
};

struct DxfStyleEntry {
    std::string name;
    std::string font;
    bool hasRealFont = false; // else it may be one of strokes, for which another font stands in
};

struct DxfBlockEntry {
    int32_t position = 0; // in the file, behind the word BLOCK
    bool isOpen = false;  // its contents are being read
};

// Names of the file with the place of what they name.
using DxfNames = std::unordered_map<std::string, int32_t>;

struct DxfDrawing {
    DxfStream stream;
    int32_t start = 0; // in the file, of its first group
    int32_t fileLength = 0;

    DxfImportOptions options;
    bool isIntoDocument = false; // which has contents of its own
    DxfHeader header;
    bool isOnSheet = false;      // all of it lies within the limits
    bool leavesOutPaper = false; // the frames and titles of its sheets, which are drawn to another scale
    bool hasInvisible = false;   // entities that no program shows, such as the other forms of a block

    std::vector<DxfLayerEntry> layers;
    DxfNames layerNames;
    int32_t currentLayer = -1;      // of `layers`
    int16_t layerColor = kDxfBlack; // of the current layer
    RGBColor blockColor{};          // for colour 0, in the block that is being read
    std::vector<DxfLineTypeEntry> lineTypes;
    std::vector<DxfStyleEntry> styles;
    std::unordered_map<std::string, DxfBlockEntry> blocks;
    int32_t insertCount = 0; // of blocks

    DxfScaling scaling;
    double areaWidth = 0, areaHeight = 0; // inches: what of the page the drawing takes
    bool scalingDone = false;             // the scale and the offsets are chosen
    bool trackExtents = true;             // the document grows to what was read
    FixedRect extents{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN}; // of all objects
    bool missesScale = false;                                      // the one that was chosen
    bool has3DObjects = false;
    bool hasAttributes = false;
    std::set<std::string> unknownKinds; // of entities that were left out though they would show
    int32_t objectCount = 0;
    double progressUnits = 0; // steps given out, of 101
};
extern DxfDrawing dxfDrawing;

// Shows the progress; ends the import when the user wants to stop.
void AdvanceDxfProgress(double steps);
