// One stroke of a tool with a brush, from the press to the release.
//
// The host steps the pointer along its way. Every so many steps a dab is laid, whose size and strength follow
// the fade and the pen. Most tools only raise the stroke's coverage with it, and turn the coverage into
// pixels when the changed area is redrawn; since that starts from the pixels before the stroke, it doesn't
// matter how often it happens. The others change pixels with each dab.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Exchange.h"
#include "TOOLPROJ/brushwork/Frame/PaintTool.h"
#include "TOOLPROJ/brushwork/Strokes/Stamps.h"

#include <optional>

enum class Spacing {
    kWithSize, // a smaller dab is followed sooner
    kFixed,
    kEveryStep,
};

// When what has changed is redrawn, besides once in each interval. Unless it says otherwise, the new dab has
// been painted by then.
enum class RedrawRule {
    kChangedArea,      // it has reached the threshold
    kAreaWithDab,      // it has with the new dab
    kWastedArea,       // one rectangle around it and the new dab holds more than they do
    kBeforeWastedArea, // the same, before the dab is painted
};

// Whether a dab works its pixels out from those beside them, and so keeps one pixel from the image's edge.
enum class Neighbours {
    kUnread,
    kRead,
    kReadAndRedrawn,
};

// Brushes of up to 32 pixels at their full size may follow the pointer between pixels, where colours mix.
enum class Subpixels {
    kNever,
    kWhenAntiAliased, // the dab is a row and a column larger then
    kWithinBrush,
};

// What one tool does otherwise than the next. A tool has a stamp or reads neighbours, or neither; all else
// goes with everything.
struct StrokeRules {
    StampCoverage* stamp = nullptr; // null: the tool changes pixels with each dab
    Neighbours neighbours = Neighbours::kUnread;

    // Where the dabs lie, and how strong they are.
    Spacing spacing = Spacing::kWithSize;
    Subpixels subpixels = Subpixels::kNever;
    bool repeatsAtRest = false;
    bool fadesFirstDab = true; // the strength falls before each dab, not after it

    RedrawRule redraw = RedrawRule::kAreaWithDab;
    double redrawInterval = 1;       // seconds
    bool countsWholeSeconds = false; // from the last full one before a redraw
};

struct Dab {
    ShortRect rect;  // what may be painted of it
    PixelRect whole; // where its mask lies
    Rows mask;
    uint8_t strength;
    bool isFullSize;

    Rows MaskAt(const ShortRect& part) const { return mask.At(part.top - whole.top, part.left - whole.left); }
};

class Stroke {
public:
    Stroke(const PaintToolData& tool, const PaintBegin& press);
    virtual ~Stroke() = default;
    Stroke(const Stroke&) = delete;
    Stroke& operator=(const Stroke&) = delete;

    Status Run();
    Status Serve(int16_t selector, FilterRecord& filterRecord);

protected:
    virtual Status Begin() { return kNoError; }
    virtual Status Step();
    virtual Status PaintDab(const Dab& dab);
    // Turns the coverage of a tile into pixels; unless a tool says otherwise, the foreground colour's.
    virtual Status ApplyTile(const ShortRect& tile);
    virtual Status Redraw();
    virtual void End() {}

    FilterHostExtension& Extension() const { return *record->hostProc; }
    DissolvePattern Dissolve() const;
    ShortPoint PointerPixel() const;
    PixelRect BrushAtPointer() const; // at its full size
    // Hands the pixels back and has the host show a rectangle.
    Status Show(const ShortRect& rect);
    // Sets the output of the planes before `endPlane` to what a table makes of the input, by the coverage.
    Status ApplyTable(const ShortRect& tile, int32_t firstPlane, int32_t endPlane, const uint8_t* table);
    // Whether the first plane is the lightness of a Lab image, with colours behind it.
    bool HasLightness() const {
        return record->imageMode == kLabMode && CountColorPlanes(*record) > 1 &&
               Extension().planeChannelIds[0] == 0;
    }

    const StrokeRules& rules;
    const PaintBegin& press;
    PaintToolOptions options;
    const PaintModeEngine mode;
    FilterRecord* record = nullptr;
    bool erasingStroke = false;
    bool paintsCoverage;
    ShortRect changed{}; // since the last redraw

private:
    Status BeginStroke();
    Status StayInPlace();
    Status LayDab();
    double Fade(uint8_t* strength);
    std::optional<Dab> PlaceDab(double size, uint8_t strength);
    Rows ShrinkBrush(int32_t height, int32_t width);
    bool IsRedrawDue(const ShortRect& dab) const;
    bool ReadsNeighbours() const { return rules.neighbours != Neighbours::kUnread; }

    const PropertyListRangeRef propertyList;
    const bool usesBrush;
    int32_t seed = 0;
    int32_t dabCounter = 0;
    double fadeFactor = 1;
    std::optional<ZVFixedPoint> lastPosition;
    double lastRedrawTime = 0, lastStepTime = 0;
    std::vector<uint8_t> scaledMask;
};

// The plug-in entry of all these tools, and what their rows begin with.
void StrokeEntry(int16_t selector, FilterRecord* record, void** data, Status* result);
template <class Kind = Stroke> Status RunStroke(PaintToolData& tool, const PaintBegin& press) {
    return Kind(tool, press).Run();
}
