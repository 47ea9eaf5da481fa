#include "Platform/Host/Document/Views/ClipPaths.h"
#include "Platform/Host/Document/Views/DrawnPixels.h"

#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Sketch.h"
#include "Platform/Host/Document/Views/SmoothClips.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"

#include <algorithm>

namespace {
// From the coordinates of the clip path of an object, or of a group around it, to those that are drawn in.
// For a mask, the object lies in the space of a text instead of on the page.
std::optional<Matrix> DrawnClipMatrix(const Object& clipped, const Object& object,
                                      const ViewSettings& settings) {
    const std::optional<Matrix> placed = PlacedClipMatrix(clipped);
    if (!CurrentView().purpose.IsForMask()) return placed;
    const auto affine = [](const std::optional<Matrix>& matrix) {
        return matrix ? ToAffine(*matrix) : Affine();
    };
    const auto back = Inverse(affine(PlacedMatrix(object)));
    if (!back) return placed;
    const Affine drawn = settings.hasMatrix ? ToAffine(settings.matrix) : Affine();
    return ToMatrix(Compose(Compose(drawn, *back), affine(placed)));
}

// The nearest of the groups around an object that has a clip path.
ObjectRef ClippedGroupAround(ObjectRef object) {
    const Object* const found = FindObject(object);
    const Object* group = found ? found->group : nullptr;
    while (group && GetClipPathObject(group->reference) == kNoObject) group = group->group;
    return group ? group->reference : kNoObject;
}

void DrawWithinClipOf(ObjectRef clipped, ObjectRef object, const std::function<void()>& draw) {
    const Object* clip = FindObject(GetClipPathObject(clipped));
    ViewPath path;
    if (clip)
        for (const Contour& contour : OutlineOf(*clip)) path.Add(contour);
    if (path.points.empty()) return draw();
    View& view = CurrentView();
    const ViewSettings before = view.settings;
    view.settings.hasMatrix = 0;
    const PixelRect reach = ShownPixels(OuterBounds(*FindObject(clipped)), view.settings);
    const std::optional<Matrix> matrix = DrawnClipMatrix(*FindObject(clipped), *FindObject(object), before);
    view.settings.hasMatrix = matrix.has_value();
    if (matrix) view.settings.matrix = *matrix;
    view.settings.nonZeroWinding = 0;
    // What a clip leaves of an object may have none of its lines.
    if (DrawnSketch() != Sketch::kNone) DrawThinLine(path);
    DrawWithin(path, Intersect(reach, ShownPixels(BoundsOf(path), view.settings)), [&] {
        view.settings = before;
        draw();
    });
    view.settings = before;
}

// The clips of all groups around the object, too.
void DrawWithinClipsAround(ObjectRef clipped, ObjectRef object, const std::function<void()>& draw) {
    if (clipped == kNoObject) return draw();
    DrawWithinClipsAround(ClippedGroupAround(clipped), object,
                          [&] { DrawWithinClipOf(clipped, object, draw); });
}

void DrawWithinGroup(ObjectRef group, const std::function<void()>& draw) {
    if (group == kNoObject) return draw();
    DrawWithinGroup(ClippedGroupAround(group), [&] { DrawWithinClipPath(group, draw); });
}
} // namespace

void DrawWithinClipPath(ObjectRef object, const std::function<void()>& draw) {
    // Members of groups are drawn into masks by themselves.
    if (CurrentView().purpose.IsForMask()) return DrawWithinClipsAround(object, object, draw);
    DrawWithinClipOf(object, object, draw);
}

void DrawOutOfGroups(const std::vector<ObjectRef>& objects) {
    for (auto next = objects.begin(); next != objects.end();) {
        const ObjectRef group = ClippedGroupAround(*next);
        const auto end = std::find_if(next, objects.end(),
                                      [=](ObjectRef object) { return ClippedGroupAround(object) != group; });
        DrawWithinGroup(group, [&] { std::for_each(next, end, DrawObject); });
        next = end;
    }
}
