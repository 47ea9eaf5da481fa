#include "Platform/Host/Document/Objects/Clips.h"

#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Table.h"

#include <unordered_set>
#include <utility>
#include <vector>

namespace {
Affine AffineOf(const std::optional<Matrix>& matrix) {
    return matrix ? ToAffine(*matrix) : Affine();
}
} // namespace

std::optional<Matrix> PlacedClipMatrix(const Object& object) {
    const Object* const clip = FindObject(GetClipPathObject(object.reference));
    if (!clip) return std::nullopt;
    const auto own = PlacedMatrix(*clip), around = PlacedMatrix(object);
    if (object.extras->clip != clip->reference || !around) return own;
    return ToMatrix(Compose(ToAffine(*around), AffineOf(own)));
}

std::optional<FixedRect> WithinClip(const Object& object, const FixedRect& bounds) {
    constexpr double kTolerance = 0.01;
    const Object* const clip = FindObject(GetClipPathObject(object.reference));
    if (!clip) return bounds;
    std::optional<FixedRect> shown;
    for (const Contour& contour : Mapped(OutlineOf(*clip), AffineOf(PlacedClipMatrix(object))))
        for (const PathPoint point : Flatten(contour, kTolerance)) {
            const auto [v, h] = ToFixedPoint(point);
            shown = shown ? Union(*shown, {v, h, v, h}) : FixedRect{v, h, v, h};
        }
    return shown ? Common(bounds, *shown) : bounds;
}

std::optional<FixedRect> WithinClips(const Object& object, const FixedRect& bounds) {
    std::optional<FixedRect> shown = bounds;
    for (const Object* each = &object; each && shown; each = each->group) shown = WithinClip(*each, *shown);
    return shown;
}

void ClipBy(Object& object, const Object& path, const std::optional<Matrix>& placed) {
    const auto back = Inverse(AffineOf(PlacedMatrix(object)));
    std::vector<ObjectPair> pairs;
    Object* const clip = back ? CopyObject(path, pairs) : nullptr;
    if (!clip) return;
    if (clip->extras) clip->extras->isClipPath = false; // of others, by itself
    SetMatrix(*clip, Compose(*back, AffineOf(placed)));
    if (const ObjectRef before = ReleaseClip(object); before != kNoObject) FreeObject(*FindObject(before));
    ExtrasOf(object).clip = clip->reference;
}

void TakeInClips(const Document& document) {
    std::vector<ObjectRef> all; // of all layers: a path may clip what lies on another
    for (const auto& layer : document.layers) ListObjects(layer->objects, true, all);
    std::erase_if(all, [](ObjectRef each) { return !FindObject(each)->extras; });
    std::unordered_set<int32_t> kept; // for objects without extent, which can't have their own
    for (const ObjectRef each : all) {
        Object& object = *FindObject(each);
        if (const Object* const clip = FindObject(object.extras->clipPath))
            ClipBy(object, *clip, PlacedClipMatrix(object));
        kept.insert(object.extras->clipPath.value);
    }
    for (const ObjectRef each : all) {
        if (!IsClippingPath(each) || kept.contains(each.value)) continue;
        FindObject(each)->extras->isClipPath = false; // what one sees is a shape like others from now on
        if (!GetObjectFill(each) && !GetObjectPen(each) && GetObjectKind(each) != kObjKindGroup)
            DeleteObject(each);
    }
}

ObjectRef ReleaseClip(Object& object) {
    if (!object.extras) return kNoObject;
    const std::optional<Matrix> placed = PlacedClipMatrix(object);
    object.extras->clipPath = kNoObject;
    const ObjectRef path = std::exchange(object.extras->clip, kNoObject);
    if (path != kNoObject) SetMatrix(*FindObject(path), AffineOf(placed));
    return path;
}
