// Points, with the mark that the drawing's header asks for.
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Layers.h"
#include "TOOLPROJ/DXF/Import/Objects.h"
#include "TOOLPROJ/kits/drafting/Points.h"

namespace {
using namespace drafting;

// $PDMODE is a shape, and 32 for each frame around it.
enum Shape { kDot, kNothing, kPlus, kCross, kTick };
constexpr int kCircle = 1, kSquare = 2;

class PointMark {
public:
    PointMark(const ZVFixedPoint& centre, int16_t color) : centre(centre), color(color) {}

    // From and to a place beside the centre.
    void MakePointMarkLine(Fixed v1, Fixed h1, Fixed v2, Fixed h2) {
        const ObjectRef line = NewDxfLine(centre + ZVFixedPoint{v1, h1}, centre + ZVFixedPoint{v2, h2});
        ApplyDxfPen(line, color);
        parts.push_back(line);
    }
    void MakePointMarkCircle(Fixed radius) {
        const ObjectRef circle = NewObjectOfKind(kObjKindOval);
        const ZVFixedPoint reach{radius, radius}, corner = centre - reach, opposite = centre + reach;
        const FixedRect frame{corner.v, corner.h, opposite.v, opposite.h};
        host->SetObjectFrame(circle, &frame);
        ApplyDxfPen(circle, kDxfBlack);
        parts.push_back(circle);
    }
    void MakePointMarkSquare(Fixed side) {
        MakePointMarkLine(-side, -side, -side, side);
        MakePointMarkLine(side, -side, side, side);
        MakePointMarkLine(-side, -side, side, -side);
        MakePointMarkLine(-side, side, side, side);
    }

    // One object, whatever it consists of; -1 for none.
    ObjectRef Finish() const {
        if (parts.size() < 2) return parts.empty() ? kNoObject : parts.front();
        const ObjectRef group = NewObjectOfKind(kObjKindGroup);
        for (const ObjectRef part : parts) AddToDxfGroup(group, part);
        return group;
    }

private:
    ZVFixedPoint centre;
    int16_t color;
    DxfObjects parts;
};

void AddShape(PointMark& mark, int shape, Fixed size) {
    const Fixed arm = size / 4 * 3;
    switch (shape) {
    case kDot:
        mark.MakePointMarkLine(0, -kFixedOne / 2, 0, kFixedOne / 2);
        break;
    case kPlus:
        mark.MakePointMarkLine(0, -size, 0, size);
        mark.MakePointMarkLine(-size, 0, size, 0);
        break;
    case kCross:
        mark.MakePointMarkLine(-arm, -arm, arm, arm);
        mark.MakePointMarkLine(arm, -arm, -arm, arm);
        break;
    case kTick:
        mark.MakePointMarkLine(-size / 2, 0, 0, 0);
        break;
    }
}
} // namespace

void ReadDxfPoint(const DxfBlockTransform* transform, DxfObjects& objects) {
    DxfEntity entity(transform, false);
    entity.UseDrawingAxes();
    if (IsDxfDefpoints(entity.Text(8))) return;
    entity.SelectLayer();
    const DxfHeader& header = dxfDrawing.header;
    const Fixed size = header.pointSize > 0 ? host->ConvertDoubleToFixed(header.pointSize) : 10 * kFixedOne;
    const int shape = header.pointMode == kNothing ? kDot : header.pointMode % 32;
    const int frame = header.pointMode / 32;
    PointMark mark(entity.ToPage(entity.Point(10)), entity.Color());
    AddShape(mark, shape, size);
    if (frame & kCircle) mark.MakePointMarkCircle(size / 2);
    if (frame & kSquare) mark.MakePointMarkSquare(size / 2);
    if (const ObjectRef object = mark.Finish(); object != kNoObject) objects.push_back(object);
}
