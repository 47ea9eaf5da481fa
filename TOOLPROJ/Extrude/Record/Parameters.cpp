#include "TOOLPROJ/Extrude/Record/Parameters.h"

#include "TOOLPROJ/Extrude/Database/ObjectDB.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Shading/HostColors.h"

namespace extrude {
// The light shines at the centre, from a place in a box around the solid.
static void SetLightBlock(ExtrudedObjectRecord& header, const LightSource& light) {
    header.light = light;
    for (int axis = 0; axis < 3; ++axis)
        header.light.direction[axis] = (0.5 - header.light.position[axis]) * 4 * header.view.size[axis];
}

void ExtrudeParameters::SetObjectColor(const ColorSpec& color) {
    objectColor = color;
    material.color = FromHostColorAuto(color);
}

ExtrudeParameters ReadParameters(const ExtrudedObjectRecord& header, const RevolutionParameters* revolution) {
    ExtrudeParameters parameters;
    parameters.rotation = header.view.orientation;
    parameters.style = int16_t(header.style);
    parameters.size = header.view.size;
    parameters.material = header.material;
    parameters.light = header.light;
    parameters.objectColor = ToHostColor(Unpack(header.material.color));
    parameters.lightColor = ToHostColor(Unpack(header.light.color));
    if (revolution) {
        parameters.sweepAngle = revolution->endAngle;
        parameters.steps = int16_t(revolution->steps);
    }
    return parameters;
}

void FitToSweep(CViewTransforms& view, const RevolutionParameters& before,
                const RevolutionParameters& after) {
    const Box3D from = PartOfTurn(before), to = PartOfTurn(after);
    Vec3 extentBefore = from.most - from.least, extent = to.most - to.least;
    Vec3 ways[] = {to.least - from.least, to.most - from.most};
    Vec3 ratio, centre; // of the new part, within the old one
    for (int axis = 0; axis < 3; ++axis) {
        ratio[axis] = RatioOf(extent[axis], extentBefore[axis]);
        centre[axis] = extentBefore[axis] == 0 ? 0 : (ways[0][axis] + ways[1][axis]) / extentBefore[axis];
    }
    if (ratio == Vec3{1, 1, 1} && centre == Vec3{}) return;
    view.RebuildTransforms();
    const auto [v, h] = view.ProjectToHost(centre);
    view.centre = {ToPoints(h), ToPoints(v)};
    for (int axis = 0; axis < 3; ++axis) view.size[axis] *= ratio[axis];
    view.RebuildTransforms();
}

void WriteParameters(const ExtrudeParameters& parameters, ExtrudedObjectRecord& header,
                     RevolutionParameters* revolution) {
    if (revolution) {
        const RevolutionParameters before = *revolution;
        revolution->steps = int16_t(parameters.steps);
        if (parameters.style == kSweep) revolution->endAngle = parameters.sweepAngle;
        FitToSweep(header.view, before, *revolution);
    }
    header.style = parameters.style;
    header.material = parameters.material;
    header.material.color = FromHostColorAuto(parameters.objectColor);
    SetLightBlock(header, parameters.light);
    header.light.color = FromHostColorAuto(parameters.lightColor);
    MatchModel(header.light.color, header.material.color);
    header.view.RebuildTransforms();
}
} // namespace extrude
