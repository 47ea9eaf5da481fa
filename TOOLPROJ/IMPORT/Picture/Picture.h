// The picture that is being built: what its records have defined, and where finished objects go.
#pragma once

#include "TOOLPROJ/IMPORT/Objects/Figure.h"
#include "TOOLPROJ/IMPORT/Picture/Attributes.h"

#include <memory>

namespace import {

// Objects that are drawn once to be repeated in patterns. They lie in the document until the segment goes.
struct CSegmentDef {
    CSegmentDef() = default;
    CSegmentDef(const CSegmentDef&) = delete;
    CSegmentDef& operator=(const CSegmentDef&) = delete;
    ~CSegmentDef() { group.ReleaseHostObject(); }

    bool inObject = false; // it goes with its picture
    obj::CObjBase group;
    std::string name;
    DoubleRect bounds;
};
using SegmentTable = std::map<int32_t, CSegmentDef>;

constexpr ObjectTransparency kOpaque{255, 1};

struct CGroupDef {
    obj::CObjBase groupObject;
    ObjectTransparency transparency = kOpaque;
};

// Which attributes a finished object gets.
enum class AttributeKind { kNone, kLine, kEdge, kFill, kFillAndEdge, kText };

// A style with its references to attributes.
struct OwnedTextStyle {
    TextStyle style{};
    OwnedAttribute fill, frameColor, frameLineStyle;
};

// What is being put together while its records come in.

struct OpenText {
    obj::CTextObj object;
    std::vector<obj::CTextObj> frames; // of a text block, which the object then is one of
    CFigure path{false, false};        // that it may run along
    DoublePoint origin;
    double boxWidth = 0, boxHeight = 0;
    int32_t runPosition = 0; // where the next run goes
};

struct OpenImage {
    std::unique_ptr<CImageCellArray> cells;
    PixelPattern mask; // of the next one; none without pixels
};

// Figures by number, which clip what is drawn while they are on.
class ClipRegions {
public:
    void BeginRegion(int32_t number);
    CFigure* Open() const { return open; } // the one that was begun last, if any
    void EndRegion() const {
        if (open) open->CloseFigure();
    }
    void SetRegionIndicator(int32_t number, uint8_t indicator); // kRegion...
    const std::map<int32_t, CFigure>& All() const { return figureTable; }

private:
    std::map<int32_t, CFigure> figureTable;
    CFigure* open = nullptr;
};

class CPicture : public CPictureDesc, public CControlAtt, public CAttributes {
public:
    explicit CPicture(const SegmentTable& segmentTable) : segmentTable(segmentTable) {}

    // For a segment: all attributes but the pixel patterns, and nothing of what is being built.
    CPicture(const CPicture& enclosing)
        : CPictureDesc(enclosing), CControlAtt(enclosing), CAttributes(enclosing), mapping(enclosing.mapping),
          segmentTable(enclosing.segmentTable) {}
    CPicture& operator=(const CPicture&) = delete;

    // Picture.cpp: layers, groups and clips.

    // Objects go to the layer until it is popped. The picture's first one is a layer that the page has.
    void PlacePictureLayer(int32_t id, const std::string& name, bool isGuide);
    void PopPictureLayer();
    void ApplyPictureLayerFlags(uint32_t flags) const;
    void AddObjectToPicture(const obj::CObjBase& object);

    void BeginGroup();
    obj::CObjBase EndGroup();

    // The object with copies of the regions that clip it.
    obj::CObjBase WrapInGroup(const obj::CObjBase& object) const;

    // What the closed figure has made, filled.
    obj::CObjBase AttachPendingParts();

    // All that the picture has put into the document; the picture forgets it.
    std::vector<obj::CObjBase> TakeCreatedObjects();

    // Fills.cpp
    void ApplyAttributesToObject(const obj::CObjBase& object, AttributeKind kind);
    PenRecord PenOfWidth(double width) const;

    // TextStyle.cpp: these work on the text that is being filled, most while the host edits it.
    OwnedTextStyle BuildTextStyle();
    void AddTextRun(std::string_view characters, const TextStyle& style);
    void BuildTextLayout() const;
    bool ApplyTextAttributes(); // adds the bullet of the current level, when it has one
    void PlaceTextObject();

    CoordMapping mapping;
    const SegmentTable& segmentTable;
    std::map<int32_t, PixelPattern> patternTable;
    ObjectTransparency groupTransparency = kOpaque; // of the next group
    int32_t layerCount = 0;
    bool guideMode = false; // objects go to the layer, whatever group is open

    CFigure pendingFigure{true, true};
    ClipRegions regions;
    OpenText openText;
    OpenImage openImage;

private:
    struct LayerEntry {
        obj::CObjBase objects;
        int32_t number; // on the page, from 1
    };

    void PlaceTextRuns();
    void MoveTextIntoPlace(DoublePoint offset) const;

    std::map<int32_t, LayerEntry> layerTable;
    std::vector<LayerEntry*> layerStack;
    std::vector<CGroupDef> groupStack;
    int32_t mergedGroups = 0; // open, but too deep to be groups of their own
};

} // namespace import
