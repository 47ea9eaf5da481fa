// The faces of one path of a solid, for one drawing of it.
#pragma once

#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Record/Record.h"

#include <memory>

namespace extrude {
// Where faces are drawn.
class Canvas {
public:
    enum Manner { kFrame = 1, kFill = 2, kFrameAndFill = 3 };

    virtual ~Canvas() = default;
    virtual void SetFillColor(const Color& color) = 0;
    // With lengths the points are those of several contours, which leave holes in each other.
    virtual void DrawHostPolygon(Manner manner, std::span<const ZVFixedPoint> points,
                                 std::span<const int32_t> lengths) = 0;
    virtual bool IsInterrupted() = 0;
};

enum Surface : uint8_t { kSides = 1, kFrontCap = 2, kBackCap = 3 };

struct DBVertex {
    Vec3 model, world;
    ZVFixedPoint onPage{};
};

struct DBPolygon {
    size_t first, count; // of its corners
    Surface surface;
    bool isHidden;          // it would only join one contour to the next
    bool isVisible = false; // it faces the eye
    Vec3 normal{};          // into the solid
};

class CObjectDB {
public:
    virtual ~CObjectDB() = default;

    // False when the path has too few points.
    bool InitFromSetup(const ExtrudePath& path, const ExtrudedObjectRecord& header);
    // Places and lights the faces anew.
    void TransformObjDatabase(const ExtrudedObjectRecord& header);

    double GetObjMaxZInWorldCoords() const;
    // Around the faces that are seen; nothing when there are none.
    std::optional<FixedRect> Calc3DObjLongRect() const;

    virtual void RenderTheObject(Canvas& canvas) const = 0;

protected:
    virtual void SetupObjVertices(const ExtrudePath& path);
    virtual void SetupPolySurfaceInfo() = 0;
    virtual Vec3 NormalOfCap(const DBPolygon& cap) const;

    void AddQuad(size_t a, size_t b, size_t c, size_t d, bool isHidden = false);
    // Of as many vertices as the profile has points.
    void AddProfile(Surface surface, size_t firstVertex, bool isReversed);

    std::span<const size_t> CornersOf(const DBPolygon& polygon) const;
    std::vector<ZVFixedPoint> PointsOf(const DBPolygon& polygon, bool repeatsFirst) const;
    double MaxZOf(const DBPolygon& polygon) const;

    // The farthest first.
    std::vector<const DBPolygon*> SortedByDepth(std::span<const DBPolygon> some) const;
    void Shade(Canvas& canvas, const DBPolygon& polygon) const;
    void DrawCurrentDisjointPolygon(Canvas& canvas, const DBPolygon& polygon) const;
    void DrawCurrentNormalPolygon(Canvas& canvas, const DBPolygon& polygon) const;

    ExtrudePathRecord record;
    size_t profileSize = 0;
    std::vector<int32_t> contourLengths;
    CViewTransforms view;
    std::vector<DBVertex> vertices;
    std::vector<DBPolygon> polygons; // surface by surface

private:
    Vec3 NormalOf(const DBPolygon& polygon) const;
    void PrepareFlatShading();

    std::vector<size_t> corners; // of all polygons
    LightingParameters material;
    LightSource light;
    double flatMinimum = 0, flatMaximum = 0;
};

// The profile pushed along z.
class CExtrudedObjectDB : public CObjectDB {
public:
    void RenderTheObject(Canvas& canvas) const override;

protected:
    void SetupObjVertices(const ExtrudePath& path) override;
    void SetupPolySurfaceInfo() override;
    Vec3 NormalOfCap(const DBPolygon& cap) const override;
};

// The profile turned about the x or the y axis.
class CSurfaceRevObjectDB : public CObjectDB {
public:
    void RenderTheObject(Canvas& canvas) const override;

protected:
    void SetupObjVertices(const ExtrudePath& path) override;
    void SetupPolySurfaceInfo() override;
};

// What a sweep fills of the box around a whole turn, which reaches from -1 to 1.
Box3D PartOfTurn(const RevolutionParameters& revolution);

// The profile itself.
class CPolyLine3DDB : public CObjectDB {
public:
    void RenderTheObject(Canvas& canvas) const override;

protected:
    void SetupPolySurfaceInfo() override;
};

// Of the kind that the path's flags name; null when they name none, or it can't be built.
std::unique_ptr<CObjectDB> NewObjectDatabase(const ExtrudePath& path, const ExtrudedObjectRecord& header);
} // namespace extrude
