#include "TOOLPROJ/Extrude/Conversion/Solids.h"

#include "TOOLPROJ/Extrude/Conversion/Drawn.h"
#include "TOOLPROJ/Extrude/Conversion/Outlines.h"
#include "TOOLPROJ/Extrude/Conversion/Uniting.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Record/Building.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/kits/clips/ShapeClips.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

namespace extrude {
namespace {
Status ConvertPathObject(ObjectRef object, Solid& solid) {
    Contours contours;
    const Status status = CompositeToPolyPoints(object, contours);
    if (status == kNoError) solid = BuildRecordFromPaths(contours);
    return status;
}

// It is extruded upright; the solid gets its matrix afterwards.
Status ConvertTextObject(ObjectRef text, Solid& solid) {
    const FixedRect frame = FrameOf(text);
    solid = NewExtrudedRecord(frame);
    for (const Contours& letters : LettersOf(text)) AddCapturedPaths(solid, letters, frame);
    return kNoError;
}

// What lies in a group, on the page.
struct Parts {
    std::vector<Contours> shapes;
    Contours lines; // open ones, which give mere walls
    bool areClipped = false;
};

void CapturePlacedLetters(ObjectRef text, Parts& parts) {
    Matrix matrix;
    host->GetObjectMatrix(text, &matrix);
    for (Contours& letters : LettersOf(text)) {
        for (Contour& contour : letters)
            host->TransformPoints(contour.data(), int32_t(contour.size()), &matrix);
        OrientLetters(letters); // the matrix may mirror them
        parts.shapes.push_back(std::move(letters));
    }
}

Status CapturePath(ObjectRef object, Parts& parts) {
    if (IsMereLine(object)) {
        parts.lines.push_back(ProfileOf(object));
        return kNoError;
    }
    Contours shape;
    const Status status = CompositeToPolyPoints(object, shape);
    if (status == kNoError) parts.shapes.push_back(std::move(shape));
    return status;
}

// An object of a module, and a filled arc, whose outline doesn't close the sector that one sees, give way to
// plain paths.
bool HasOtherShape(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    return kind == kObjKindTool || (kind == kObjKindArc && host->GetObjectFill(object));
}

Status CaptureGroupMember(ObjectRef member, Parts& parts);

// It stays one shape, also where its parts lie side by side.
Status CaptureExpanded(ObjectRef object, Parts& parts) {
    OwnedObject plain;
    if (host->ExpandToolObject(object, plain.Receive()) != kNoError) return kNoOutline;
    Parts own;
    if (const Status status = CaptureGroupMember(plain.Get(), own)) return status;
    Contours whole;
    for (Contours& shape : United(std::move(own.shapes))) std::ranges::move(shape, std::back_inserter(whole));
    if (!whole.empty()) parts.shapes.push_back(std::move(whole));
    std::ranges::move(own.lines, std::back_inserter(parts.lines));
    return kNoError;
}

Status CaptureUnclipped(ObjectRef object, Parts& parts) {
    if (HasOtherShape(object)) return CaptureExpanded(object, parts);
    switch (host->GetObjectKind(object)) {
    case kObjKindGroup:
        for (int32_t i = 0; i < host->CountMembers(object); ++i)
            if (const Status status = CaptureGroupMember(host->GetMember(object, i), parts)) return status;
        return kNoError;
    case kObjKindText:
        CapturePlacedLetters(object, parts);
        return kNoError;
    default:
        return CapturePath(object, parts);
    }
}

// The clip of an object lies in its coordinates.
Status CutToClip(ObjectRef object, ObjectRef clip, Parts& parts) {
    Contours hole;
    if (const Status status = CompositeToPolyPoints(clip, hole, true)) return status;
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix))
        for (Contour& contour : hole) host->TransformPoints(contour.data(), int32_t(contour.size()), &matrix);
    ShapeClips clips;
    clips.Begin();
    clips.Add(hole);
    for (Contours& shape : parts.shapes) shape = clips.Cut(shape, true, true);
    std::erase_if(parts.shapes, std::mem_fn(&Contours::empty));
    for (Contours& shape : parts.shapes)
        if (const Status status = CloseContours(shape)) return status;
    parts.lines = clips.Cut(parts.lines, false);
    parts.areClipped = true;
    return kNoError;
}

Status CaptureGroupMember(ObjectRef member, Parts& parts) {
    const ObjectRef clip = host->GetClipPathObject(member);
    if (clip == kNoObject) return CaptureUnclipped(member, parts);
    Parts own;
    if (const Status status = CaptureUnclipped(member, own)) return status;
    if (const Status status = CutToClip(member, clip, own)) return status;
    std::ranges::move(own.shapes, std::back_inserter(parts.shapes));
    std::ranges::move(own.lines, std::back_inserter(parts.lines));
    parts.areClipped = true;
    return kNoError;
}

FixedRect BoundsOf(const std::vector<Contours>& shapes) {
    Contour points;
    for (const Contours& shape : shapes)
        for (const Contour& contour : shape) points.insert(points.end(), contour.begin(), contour.end());
    return FixedPointBounds(points);
}

// Also for a single object that is clipped, or has another shape than its outline.
Status ConvertGroupObject(ObjectRef group, Solid& solid) {
    Parts parts;
    if (const Status status = CaptureGroupMember(group, parts)) return status;
    std::vector<Contours> shapes = United(std::move(parts.shapes));
    for (Contour& wall : PartsBeside(shapes, parts.lines)) {
        if (const Status status = CloseContour(wall)) return status;
        shapes.push_back({std::move(wall)});
    }
    FixedRect bounds;
    host->GetObjectPlacedBounds(group, &bounds);
    if (parts.areClipped && !shapes.empty()) bounds = BoundsOf(shapes);
    solid = NewExtrudedRecord(bounds);
    for (const Contours& shape : shapes)
        if (shape.front().size() > 1) AddCapturedPaths(solid, shape, bounds); // a mere dot has no faces
    return kNoError;
}
} // namespace

bool IsExtrudedUpright(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindText && host->GetClipPathObject(object) == kNoObject;
}

Status MakeParallelSolid(ObjectRef object, Solid& solid) {
    const bool hasParts = host->GetObjectKind(object) == kObjKindGroup || HasOtherShape(object) ||
                          host->GetClipPathObject(object) != kNoObject;
    return (IsExtrudedUpright(object) ? ConvertTextObject
            : hasParts                ? ConvertGroupObject
                                      : ConvertPathObject)(object, solid);
}
} // namespace extrude
