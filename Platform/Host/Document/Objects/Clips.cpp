#include "Platform/Host/Document/Objects/Clips.h"

#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"

#include <unordered_map>
#include <utility>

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

void OwnClip(Object& object) {
    const Object* const clip = FindObject(GetClipPathObject(object.reference));
    if (clip && object.extras->clip != clip->reference) ClipBy(object, *clip, PlacedClipMatrix(object));
}

ObjectRef ReleaseClip(Object& object) {
    if (!object.extras) return kNoObject;
    const std::optional<Matrix> placed = PlacedClipMatrix(object);
    object.extras->clipPath = kNoObject;
    const ObjectRef path = std::exchange(object.extras->clip, kNoObject);
    if (path != kNoObject) SetMatrix(*FindObject(path), AffineOf(placed));
    return path;
}

void ClipByCopies(const std::vector<ObjectPair>& pairs) {
    std::unordered_map<int32_t, ObjectRef> clips;
    for (const auto& [original, copy] : pairs)
        if (IsClippingPath(original)) clips[original.value] = copy;
    if (clips.empty()) return;
    for (const auto& [original, copy] : pairs)
        if (const auto clip = clips.find(GetClipPathObject(original).value); clip != clips.end())
            SetClipPathObject(copy, clip->second);
}
