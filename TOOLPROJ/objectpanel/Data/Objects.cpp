// From an object to the page's values, and back.
#include "Core/API/PaintObjects.h"
#include "Core/API/TextFlow.h"
#include "TOOLPROJ/kits/drafting/Points.h"
#include "TOOLPROJ/kits/drafting/Rulers.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/objectpanel/Data/Data.h"

namespace objectspecs {
namespace {

constexpr struct TypeOfKind {
    int16_t kind, type;
} kTypes[] = {
    {kObjKindText, kTypeText},           {kObjKindLine, kTypeLine},           {kObjKindRect, kTypeRect},
    {kObjKindRoundRect, kTypeRoundRect}, {kObjKindOval, kTypeOval},           {kObjKindArc, kTypeArc},
    {kObjKindPolygon, kTypePolygon},     {kObjKindBezier, kTypeBezier},       {kObjKindPicture, kTypePicture},
    {kObjKindMetafile, kTypePicture},    {kObjKindComposite, kTypeComposite}, {kObjKindTool, kTypeTool},
    {kObjKindGroup, kTypeGroup}};

int16_t TypeOf(ObjectRef object) {
    const TypeOfKind* found = std::ranges::find(kTypes, host->GetObjectKind(object), &TypeOfKind::kind);
    if (found == std::end(kTypes)) return kTypeNone;
    return found->type == kTypeGroup && host->IsOpaqueGroup(object) ? int16_t(kTypeComposite) : found->type;
}

int16_t KindOf(int16_t type) {
    return std::ranges::find(kTypes, type, &TypeOfKind::type)->kind;
}

void ReadTextFrame(ObjectRef text, ObjectSpecsRecord& specs) {
    TextObjectInfo info{};
    host->GetTextObjectInfo(text, &info);
    const TextFrameRecord frame = info.frameRecord.hasInsets ? info.frameRecord : TextFrameRecord{};
    specs.insetLeft = frame.left;
    specs.insetRight = frame.right;
    specs.insetTop = frame.top;
    specs.insetBottom = frame.bottom;
    specs.textShape = frame.shape;
    specs.captionFlag = host->GetObjectInfo(text, kInfoFirst) != 0;
}

// What was typed, in the document's coordinates; for a line its start and end.
FixedRect TargetRect(const ObjectSpecsRecord& specs) {
    const ZVFixedPoint start{specs.top, specs.left};
    ZVFixedPoint end{specs.bottom, specs.right};
    if (specs.mode == kModeSize) end = start + ZVFixedPoint{specs.height, specs.width};
    if (specs.mode == kModeLengthAngle && specs.objectType == kTypeLine)
        end = EndOfLine(start, InPoints(specs.lineLength), InPoints(specs.lineAngle));
    return Shifted(RectOf(start, end), specs.origin);
}

void SetAngles(ObjectRef object, int16_t type, const ObjectSpecsRecord& wanted) {
    if (type == kTypeArc) host->SetArcAngles(object, wanted.angleStart, wanted.angleDelta);
    if (type != kTypeRoundRect) return;
    const FixedRect target = TargetRect(wanted);
    const Fixed width = Gap(target.left, target.right), corner = std::clamp(wanted.angleStart, -width, width);
    host->SetArcAngles(object, corner, corner);
}

// The host keeps the whole selected object for undo, whatever the operation.
void Keep(int16_t operation) {
    host->ApplyObjectOperation(operation, nullptr);
}

void ChangeShape(ObjectRef object, int16_t before, int16_t type) {
    constexpr Fixed kUsualCorner = 25 * kFixedOne;
    if (type == before || !IsPlainShape(before) || !IsPlainShape(type)) return;
    Keep(kOperationGeometry);
    host->ChangeObjectKind(object, KindOf(type));
    if (type == kTypeRoundRect) host->SetRoundRectRadii(object, kUsualCorner, kUsualCorner);
}

void FlowAnew(ObjectRef text) {
    host->SetTextFlowMode(1);
    host->RefreshTextFlow();
    WrapObjectParams params{0, 0, 0, text};
    host->CallTool(host->FindToolIndex(FourCC("TexU")), nullptr, kMsgWrapObject, &params);
}

void ModifyText(ObjectRef text, const ObjectSpecsRecord& before, const ObjectSpecsRecord& wanted) {
    const auto insetsOf = [](const ObjectSpecsRecord& record) {
        return FixedRect{record.insetTop, record.insetLeft, record.insetBottom, record.insetRight};
    };
    if (wanted.captionFlag != before.captionFlag) {
        Keep(kOperationText);
        host->SetObjectInfo(text, wanted.captionFlag, kInfoFirst);
        host->RelayoutTextObject(text, kLayoutOfFrame);
    }
    if (insetsOf(wanted) != insetsOf(before)) {
        Keep(kOperationText);
        host->SetTextInsets(text, wanted.insetLeft, wanted.insetRight, wanted.insetTop, wanted.insetBottom);
        host->RecalculateObject(text, true);
        FlowAnew(text);
    }
    if (wanted.textShape != before.textShape) {
        Keep(kOperationText);
        host->SetTextFrameShape(text, wanted.textShape);
        FlowAnew(text);
    }
}

void ModifyLine(ObjectRef line, const FixedRect& ends) {
    Keep(kOperationGeometry);
    host->SetObjectMatrix(line, nullptr);
    host->SetObjectFrame(line, &ends);
    host->ReportObjectOperation(line, kOperationResize);
}

// Whether the object's own axes lie askew on the page.
bool IsOblique(const Matrix& matrix) {
    constexpr Fixed kSlight = kFixedOne / 4096;
    const auto counts = [&](int entry) { return Gap(matrix.m[entry], 0) > kSlight; };
    return (counts(0) && counts(3)) || (counts(1) && counts(4));
}

// No frame of its own gives an oblique object every width and height, nor a text smaller letters.
bool IsStretched(ObjectRef object, const ObjectSpecsRecord& wanted) {
    Matrix matrix;
    return (host->GetObjectMatrix(object, &matrix) && IsOblique(matrix)) ||
           (wanted.mode == kModeSize && IsChecked(palette.stripWindow, kKeepProportions) &&
            IsWholeText(object));
}

void Stretch(ObjectRef object, const FixedRect& target) {
    const FixedRect before = PlacedBoundsOf(object);
    const ZVFixedPoint size = SizeOf(before), wanted = SizeOf(target), corner = TopLeft(before);
    if (size.h == 0 || size.v == 0) return void(host->FitObjectToRect(object, &target));
    Matrix matrix;
    host->GetObjectMatrix(object, &matrix);
    const Fixed across = host->DivideFixed(wanted.h, size.h), down = host->DivideFixed(wanted.v, size.v);
    if (across == 0 || down == 0) return Complain(kTextOutOfRange);
    host->ScaleMatrixAbout(&corner, across, down, &matrix);
    host->SetObjectMatrix(object, &matrix);
    host->ReportObjectOperation(object, kOperationTransform);
    const ZVFixedPoint way = TopLeft(target) - TopLeft(PlacedBoundsOf(object));
    host->MoveObjectBy(object, way.h, way.v);
}

// A level or upright line of any kind stays as flat as it is.
bool IsEmpty(const FixedRect& target, const FixedRect& before) {
    const ZVFixedPoint size = SizeOf(target), former = SizeOf(before);
    return size.h < std::min<Fixed>(former.h, 1) || size.v < std::min<Fixed>(former.v, 1);
}

void ModifyBounds(ObjectRef object, const FixedRect& before, const ObjectSpecsRecord& wanted) {
    const FixedRect target = TargetRect(wanted);
    if (target == before) return;
    if (IsEmpty(target, before)) return Complain(kTextOutOfRange);
    const ReplacedValue plainResize(hostGlobals->resizeMode, 0);
    if (!wanted.sizeEdited && wanted.mode == kModeSize) {
        Keep(kOperationMove);
        host->MoveObjectBy(object, Difference(target.left, before.left), Difference(target.top, before.top));
    } else {
        Keep(kOperationResize);
        IsStretched(object, wanted) ? Stretch(object, target) : void(host->FitObjectToRect(object, &target));
    }
    if (const ObjectRef group = host->GetEnclosingGroup(object); group != kNoObject)
        host->UpdateGroupBounds(group);
}
} // namespace

std::optional<ObjectSpecsRecord> ReadObject(ObjectRef object) {
    const AcquiredSuite<PaintObjectSuite> paint("KTR ZV Paint Object Suite");
    if (!paint) return std::nullopt;
    ObjectSpecsRecord specs;
    specs.objectId = object;
    specs.objectType = paint->IsPaintObject(object) ? int16_t(kTypePaint) : TypeOf(object);
    if (specs.objectType == kTypeText) ReadTextFrame(object, specs);
    FixedRect rect = PlacedBoundsOf(object);
    const PageRef page = hostGlobals->currentDocument->rulerPage;
    specs.pageOriginFlag = IsOnRightPage(rect.left, page);
    specs.origin = RulerOrigin(specs.pageOriginFlag, page);
    if (specs.objectType == kTypeLine) {
        const auto [start, end] = PlacedEndsOf(object);
        rect = RectOf(start, end);
        specs.lineLength =
            InFixed(DoubleDistance(FixedPairToDoublePoint(start), FixedPairToDoublePoint(end)));
        specs.lineAngle = InFixed(SegmentAngle(start, end));
    }
    rect = rect - RectOf(specs.origin, specs.origin);
    specs.top = rect.top;
    specs.left = rect.left;
    specs.bottom = rect.bottom;
    specs.right = rect.right;
    specs.width = SizeOf(rect).h;
    specs.height = SizeOf(rect).v;
    host->GetArcAngles(object, &specs.angleStart, &specs.angleDelta);
    char name[40];
    host->GetObjectName(object, name, sizeof name);
    specs.name = name;
    return specs;
}

void CreateObjectFromValues(const ObjectSpecsRecord& wanted) {
    if (wanted.objectType < kTypeLine || wanted.objectType > kTypeArc || !host->HasActiveDocument()) return;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    if (const LayerRef layer = pages.GetCurrentLayer(); !pages.IsLayerEditable(layer))
        return Complain(pages.IsLayerLocked(layer) ? kTextLayerLocked : kTextLayerHidden);
    const ObjectRef object = host->NewObject();
    if (object == kNoObject) return;
    host->SetObjectKind(KindOf(wanted.objectType), object);
    SetAngles(object, wanted.objectType, wanted);
    UndoableChange change;
    NameChange(kTextUndoCreate);
    const OwnedObjectList list(host->NewObjectList());
    if (list && host->AddToObjectList(list.Get(), object) == kNoError)
        host->ApplyObjectOperation(kOperationNew, list.Get());
    if (!wanted.name.empty()) host->SetObjectName(object, wanted.name.c_str());
    const FixedRect target = TargetRect(wanted);
    host->SetObjectFrame(object, &target);
    host->NotifyObjectChange(object, false);
    host->DeselectAll();
    host->AddToSelection(object);
    change.End(list ? kNoError : kOutOfMemory);
}

void ModifyObjectFromValues(const ObjectSpecsRecord& before, const ObjectSpecsRecord& wanted) {
    const ObjectRef object = wanted.objectId;
    UndoableChange change;
    if (change.Refusal() || object == kNoObject) return;
    const SelectionSuite& selection = *hostGlobals->hostServices->selection;
    selection.HideSelectionMarks();
    host->NotifyObjectChange(object, true);
    const FixedRect boundsBefore = PlacedBoundsOf(object);
    ChangeShape(object, before.objectType, wanted.objectType);
    if (wanted.name != before.name) {
        Keep(kOperationOutput);
        host->SetObjectName(object, wanted.name.c_str());
    }
    const bool hasAngles = before.objectType == kTypeArc || before.objectType == kTypeRoundRect;
    if (hasAngles && (wanted.angleStart != before.angleStart || wanted.angleDelta != before.angleDelta)) {
        Keep(kOperationGeometry);
        SetAngles(object, before.objectType, wanted);
    }
    if (before.objectType == kTypeText) ModifyText(object, before, wanted);
    if (before.objectType == kTypeLine)
        ModifyLine(object, TargetRect(wanted));
    else
        ModifyBounds(object, boundsBefore, wanted);
    host->NotifyObjectChange(object, false);
    NameChange(kTextUndoModify);
    selection.ShowSelectionMarks();
    change.End();
}

} // namespace objectspecs
