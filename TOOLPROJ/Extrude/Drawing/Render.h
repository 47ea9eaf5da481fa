// Solids, drawn through the current view.
#pragma once

#include "TOOLPROJ/Extrude/Database/ObjectDB.h"

namespace extrude {
class ViewCanvas : public Canvas {
public:
    enum Look {
        kPlain,
        kOutlined, // faces are only framed
        kSeamless, // a hairline of its own colour around each face
    };
    explicit ViewCanvas(Look look = kPlain) : look(look) {}

    void SetFillColor(const Color& color) override;
    void DrawHostPolygon(Manner manner, std::span<const ZVFixedPoint> points,
                         std::span<const int32_t> lengths) override;
    bool IsInterrupted() override;

private:
    Look look;
};

// False, and nothing is drawn, when there are no paths or one of them can't be built.
bool RenderRecordPaths(const Solid& solid, bool isOutlined = false);
// As the document's view shows it.
bool RenderExtrudedRecord(const Solid& solid);

// The two passes in which the host draws an object.
void DrawFillPass(ObjectRef object, const FixedRect& bounds);
void DrawFramePass(const FixedRect& bounds);
} // namespace extrude
