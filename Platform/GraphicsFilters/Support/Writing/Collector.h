// The context of one file: what the elements have set, and the shape that they are building.
#pragma once

#include "Platform/GraphicsFilters/Support/Writing/Cutter.h"
#include "Platform/GraphicsFilters/Support/Writing/Device.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/NamedFonts.h"

namespace filters::writing {

class Collector {
public:
    bool Open(const char* path, const OutputBinding& binding);
    void BeginBody();
    void EndPicture();
    bool Close();

    void BeginLayer(int number, const std::string& name);
    void EndLayer();

    void BeginClip();
    void SetClip();
    void EndClip();

    // Within a figure these become its contours, and a line goes on from the one before.
    void AddLine(Contour contour);
    void AddArea(Path path);
    void BeginFigure() { ++figureDepth; }
    void EndRegion() { canGoOn = false; }
    void EndFigure();

    void SetFont(const std::string& name);
    void AddText(Point start, const char* characters);
    void AddPicture();

    Sheet sheet;
    Pen line, edge;
    bool hasEdge = false, hasInterior = false;
    Colour interior;
    bool figureIsLine = false; // whether the line's attributes were set after the interior's
    Text text;
    double spacingByHeight = 0;
    bool isUnderlined = false, hasShadow = false;
    Picture picture;
    bool hasFailed = false;

private:
    void Finish(Path path, bool isLine);
    void Draw(Shape shape);
    void Draw(Text text);
    void DrawWaiting();
    void DrawCut();

    DeviceProcedure* makeDevice = nullptr;
    std::optional<Output> output;
    std::unique_ptr<Device> device;
    bool isInLayer = false;

    Path figure;
    int figureDepth = 0;
    bool canGoOn = false;
    std::optional<Shape> waiting; // a fill, whose outline may follow

    std::optional<std::vector<Path>> clipShapes; // while the header of a group comes
    std::optional<Cutter> cutter;
    std::vector<Shape> areas; // to be cut, the lowest first
    bool deviceClips = false;

    std::string fontName;                 // as it was given
    const gdi::NamedFont* font = nullptr; // that tells the letters of a text, unless they are Western
};

} // namespace filters::writing
