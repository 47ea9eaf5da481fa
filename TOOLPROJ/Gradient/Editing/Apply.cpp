#include "TOOLPROJ/Gradient/Editing/Apply.h"

#include "TOOLPROJ/Gradient/Drawing/Placement.h"
#include "TOOLPROJ/Gradient/Editing/Session.h"
#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"
#include "TOOLPROJ/Gradient/Texts.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <cstring>

namespace {

constexpr size_t kLongestName = 255;

const ObjectAttributeSuite& Masks() {
    return *hostGlobals->hostServices->attributes;
}

// Where a gradient that covers some bounds has its points, in percent of other bounds.
void DefaultGradientPoints(const Gradient& gradient, const Box& covered, const Box& bounds,
                           ZVFixedPoint& firstPercent, ZVFixedPoint& secondPercent) {
    const bool hasOnlyDirection =
        gradient->kind == kGradientDirectional && !gradient.Has(kGradientRelativePoints);
    const GradientPoints points = hasOnlyDirection
                                      ? SpanningAxis(FromFixed(gradient->second) - Point{0.5, 0.5}, covered)
                                      : PlacePoints(gradient, covered);
    firstPercent = PointToBoundsPercent(points.first, bounds);
    secondPercent = PointToBoundsPercent(points.second, bounds);
}

GradientDescription DescribeOnObject(Gradient gradient, const Box& covered, ObjectRef object, bool isColor) {
    SortGradientStops(gradient);
    GradientDescription description = Describe(gradient, isColor);
    const Box bounds = FillBoundsOf(object);
    const bool hasPercent =
        FromFixed(description.firstPercent) != Point{} || FromFixed(description.secondPercent) != Point{};
    if (!hasPercent || covered.topLeft != bounds.topLeft || covered.bottomRight != bounds.bottomRight)
        DefaultGradientPoints(gradient, covered, bounds, description.firstPercent, description.secondPercent);
    return description;
}

bool IsGradient(ObjectRef object, bool isPen) {
    return host->GetFillKind(PaintOf(object, isPen)) == kFillGradient;
}

// What is edited of an object: the paint that colours go to, unless only the other one is a gradient.
bool IsPenEdited(ObjectRef object) {
    const bool isPen = host->IsPenColorTarget();
    return IsGradient(object, isPen) || !IsGradient(object, !isPen) ? isPen : !isPen;
}

std::optional<GradientDescription> DescribePaint(ObjectRef object, bool isPen) {
    const std::optional<Gradient> gradient = Gradient::Of(PaintOf(object, isPen));
    if (!gradient) return {};
    return DescribeOnObject(*gradient, PaintBoundsOf(object, isPen), object, true);
}

// A description has no names of inks: stops that kept their colour get theirs back.
void KeepInkNames(Gradient& gradient, AttributeRef paint) {
    const std::optional<Gradient> before = Gradient::Of(paint);
    if (!before) return;
    for (ZVGradientColor& stop : gradient.Stops())
        for (const ZVGradientColor& known : before->Stops())
            if (IsSpot(known) && host->CompareBytes(&known.color, &stop.color, sizeof stop.color))
                std::strcpy(stop.name, known.name);
}

// After undo or redo a running editor would show what is no longer there.
struct EditorStep {
    ObjectRef object;
    bool isColor;
    UndoAction action; // the one after which the object is as it will stay
};

int32_t FollowUndo(UndoRef step, UndoAction action, void*) {
    EditorStep data = *static_cast<EditorStep*>(host->GetUndoStepData(step));
    if (action != data.action) return 0;
    if (CurrentSession()) {
        EndGradientEdit(false);
        if (data.isColor) EnterGradientEditing(data.object);
    }
    host->InvalidateObject(data.object, true);
    return 0;
}

void RecordEditorStep(const EditorStep& data) {
    UndoRef step;
    if (host->NewUndoStep(&step, FollowUndo, sizeof data, kToolCodeGradient) != kNoError) return;
    *static_cast<EditorStep*>(host->GetUndoStepData(step)) = data;
    host->CommitUndoStep(step, kNoError);
}

Status KeepForUndo(ObjectRef object) {
    const OwnedObjectList list(host->NewObjectList());
    if (!list || host->AddToObjectList(list.Get(), object) != kNoError) return kOutOfMemory;
    return host->ApplyObjectOperation(kOperationFill, list.Get());
}

Status ApplyColors(ObjectRef object, const Gradient& gradient, const char* name, bool isPen) {
    return ChangeGradient(object, true, [&] {
        SelectAlone(object);
        const Status status =
            host->IsMemberOf(kSelection, object)
                ? host->ApplyFillToSelection(kFillGradient, gradient.Record(), gradient.Size(), name, isPen)
                : kBadParameter;
        host->DeselectAll();
        return status;
    });
}

Status ApplyMask(ObjectRef object, Gradient& gradient) {
    gradient.Set(kGradientTransparency, false);
    RefreshRampCache(gradient);
    return ChangeGradient(object, false, [&] {
        const FixedRect bounds = ToFixed(FillBoundsOf(object));
        OwnedObject mask(Masks().NewMaskObject(object, &bounds));
        if (!mask || !host->SetObjectFill(mask.Get(), kFillGradient, gradient.Record(), gradient.Size(), ""))
            return kOutOfMemory;
        host->AssignObjectLineStyle(mask.Get(), {});
        if (const Status status = KeepForUndo(object)) return status;
        const Status status = Masks().AttachMaskObject(object, mask.Get());
        if (status == kNoError) (void)mask.Release();
        return status;
    });
}

} // namespace

Status ChangeGradient(ObjectRef object, bool isColor, const std::function<Status()>& work) {
    UndoableChange change(LoadResString(isColor ? kTextUndoGradient : kTextUndoTransparency),
                          LoadResString(isColor ? kTextRedoGradient : kTextRedoTransparency));
    if (change.Refusal()) return change.Refusal();
    RecordEditorStep({object, isColor, kUndoStep});
    if (const Status status = work()) return status;
    RecordEditorStep({object, isColor, kRedoStep});
    host->InvalidateObject(object, true);
    host->NoteDocumentChange();
    return change.End();
}

ObjectRef OnlySelectedObject() {
    return host->CountMembers(kSelection) == 1 ? host->GetMember(kSelection, 0) : kNoObject;
}

void SelectAlone(ObjectRef object) {
    hostGlobals->hostServices->selection->SelectObject(object, nullptr, false);
}

std::optional<GradientDescription> DescribeObjectColors(ObjectRef object) {
    std::optional<GradientDescription> description = DescribePaint(object, IsPenEdited(object));
    if (description && (description->kind < kGradientRadial || description->kind > kGradientSpiral))
        return {};
    return description;
}

Status GetDefaultGradientRecord(ObjectRef object, GradientDescription* description, bool ofMask) {
    *description = EmptyDescription();
    if (!object) object = OnlySelectedObject();
    if (object == kNoObject) return kNotAGradient;
    if (!ofMask) {
        *description = DescribePaint(object, false).value_or(*description);
        return kNoError;
    }
    const ObjectRef mask = Masks().GetMaskObject(object);
    if (const std::optional<Gradient> gradient = Gradient::Of(host->GetObjectFill(mask)))
        *description = DescribeOnObject(*gradient, FillBoundsOf(mask), object, false);
    return kNoError;
}

Status ApplyGradient(ObjectRef object, GradientDescription* description) {
    if (!object) object = OnlySelectedObject();
    if (object == kNoObject) return kNoError;
    std::optional<Gradient> gradient = description ? GradientOf(*description) : std::nullopt;
    if (!gradient) return kNotAGradient;
    FitGradientToObject(*gradient, object);
    if (!description->isColor) return ApplyMask(object, *gradient);
    const bool isPen = object == GetCurrentGradientObject() ? IsPenEdited(object) : host->IsPenColorTarget();
    KeepInkNames(*gradient, PaintOf(object, isPen));
    return ApplyColors(object, *gradient, "", isPen);
}

void RemoveTransparency(ObjectRef object) {
    if (Masks().GetMaskObject(object) == kNoObject) return;
    ChangeGradient(object, false, [&] {
        const Status status = KeepForUndo(object);
        if (status == kNoError) Masks().RemoveMaskObject(object);
        return status;
    });
}

void CopyGradientFill(AttributeRef fill, ObjectRef source, ObjectRef newObject) {
    const bool isOfSource = fill == host->GetObjectFill(source);
    if (!isOfSource) fill = host->GetObjectFill(newObject);
    const std::optional<Gradient> original = Gradient::Of(fill);
    if (!original) return;
    std::string name = NameOf(fill);
    if (isOfSource && name.size() + 2 <= kLongestName) name += "_2";

    const Box covered = PaintBoundsOf(source, false), bounds = FillBoundsOf(newObject);
    Gradient copy = *original;
    ZVFixedPoint first, second;
    DefaultGradientPoints(copy, covered, bounds, first, second);
    SetPercentPoints(copy, first, second);
    FitGradientToObject(copy, newObject);
    RefreshRampCache(copy);

    // Rings run inwards from the bounds that they cover, so those must stay the source's.
    const bool keepsBounds = IsBoxKind(copy->kind);
    if (copy->kind == kGradientShape) copy->kind = kGradientRectangular;
    if (keepsBounds) {
        copy->first = (*original)->first;
        copy->second = (*original)->second;
    }
    if (ApplyColors(newObject, copy, name.c_str(), false) != kNoError || !keepsBounds) return;
    const BoxGeometry geometry = GeometryOfBounds(covered, bounds);
    host->SetFillBoxGeometry(newObject, &geometry);
}
