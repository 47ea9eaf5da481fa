// The attributes of objects.
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Core/API/TextEvents.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <utility>

namespace {
// One of the three attributes in an object's header, and the message that tells an owner about a new one.
struct Slot {
    AttributeRef ObjectHeader::*attribute;
    uint32_t message;
};
constexpr Slot kFill{&ObjectHeader::fill, kMsgAttributeFillChanged};
constexpr Slot kPen{&ObjectHeader::pen, kMsgAttributePenChanged};
constexpr Slot kLineStyle{&ObjectHeader::lineStyle, kMsgAttributeLineStyleChanged};

template <const Slot& kSlot> AttributeRef Get(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object ? object->header.*kSlot.attribute : AttributeRef{};
}

// A group has no attributes of its own.
template <const Slot& kSlot> bool Assign(ObjectRef reference, AttributeRef attribute) {
    Object* object = FindObject(reference);
    if (!object || PlainKind(*object) == kObjKindGroup || (attribute && !FindAttribute(attribute)))
        return false;
    SetAttribute(object->header.*kSlot.attribute, attribute);
    if (PlainKind(*object) == kObjKindTool)
        if (const int16_t tool = FindToolIndex(object->owner); tool >= 0)
            CallTool(tool, &attribute, kSlot.message, &reference);
    InvalidateObject(reference, false);
    return true;
}

// The caller gives its reference away.
template <const Slot& kSlot> bool AssignNew(ObjectRef object, AttributeRef attribute) {
    const bool isDone = attribute && Assign<kSlot>(object, attribute);
    ReleaseAttribute(attribute);
    return isDone;
}

template <const Slot& kSlot>
bool SetPaint(ObjectRef object, uint32_t kind, const void* data, int32_t size, const char* name) {
    if (kind == kFillNone) return Assign<kSlot>(object, {});
    return AssignNew<kSlot>(object, NewFill(kind, data, size, name));
}
} // namespace

bool SetObjectLineStyle(ObjectRef object, uint32_t kind, const void* data, int32_t size) {
    if (kind == kFillNone) return Assign<kLineStyle>(object, {});
    const auto* const bytes = static_cast<const uint8_t*>(data);
    Attribute style;
    if (const Attribute* known = FindAttribute(Get<kLineStyle>(object))) style = CopyLineStyle(*known);
    style.kind = kind;
    style.data.assign(bytes, bytes + std::max(size, 0));
    if (kind == kFillColor) style.data.resize(sizeof(PenRecord));
    return AssignNew<kLineStyle>(object, AddAttribute(std::move(style)));
}

namespace {
constexpr PenRecord kStandardPen{kFixedOne, kFixedOne, 0, 0, 5 * kFixedOne, 0, 0, 0};

// Changes a copy of the object's line style, or of the standard one.
template <class Change> bool ChangeLineStyle(ObjectRef object, Change change) {
    const Attribute* known = FindAttribute(Get<kLineStyle>(object));
    Attribute style;
    if (known) {
        style = CopyLineStyle(*known);
    } else {
        const auto* const bytes = reinterpret_cast<const uint8_t*>(&kStandardPen);
        style.kind = kFillColor;
        style.data.assign(bytes, bytes + sizeof(kStandardPen));
    }
    change(style);
    return AssignNew<kLineStyle>(object, AddAttribute(std::move(style)));
}

bool SetObjectDash(ObjectRef object, const DashRecord* dash) {
    return ChangeLineStyle(object, [&](Attribute& style) {
        style.dash = dash && dash->count > 0 ? std::optional(*dash) : std::nullopt;
    });
}

std::vector<uint8_t> BytesOf(const LineEndRecord* end, int32_t size) {
    const auto* const bytes = reinterpret_cast<const uint8_t*>(end);
    const bool isWhole = end && size >= int32_t(sizeof(LineEndRecord));
    return isWhole ? std::vector<uint8_t>(bytes, bytes + size) : std::vector<uint8_t>();
}

bool SetObjectStartArrowhead(ObjectRef object, const LineEndRecord* arrowhead, int32_t size) {
    return ChangeLineStyle(object, [&](Attribute& style) { style.startArrow = BytesOf(arrowhead, size); });
}

bool SetObjectEndArrowhead(ObjectRef object, const LineEndRecord* arrowhead, int32_t size) {
    return ChangeLineStyle(object, [&](Attribute& style) { style.endArrow = BytesOf(arrowhead, size); });
}
} // namespace

bool SetObjectLineStylePart(ObjectRef object, int16_t part, const LineStyleDescription* from) {
    const AttributeRef whole = NewLineStyle(from);
    const Attribute* source = FindAttribute(whole);
    if (!source) return false;
    const bool isDone = ChangeLineStyle(object, [&](Attribute& style) {
        if (part == kLineStyleDash) {
            style.dash = source->dash;
        } else if (part == kLineStyleArrows) {
            style.startArrow = source->startArrow;
            style.endArrow = source->endArrow;
        } else {
            style.kind = source->kind;
            style.data = source->data;
        }
    });
    ReleaseAttribute(whole);
    // A text inside a shape keeps away from its outline.
    if (const Object* changed = FindObject(object); isDone && changed && LayerOf(*changed))
        ReportObjectOperation(object, kOperationLineStyle);
    return isDone;
}

namespace {
template <std::vector<uint8_t> Attribute::*kEnd> const LineEndRecord* GetArrowhead(ObjectRef object) {
    const Attribute* style = FindAttribute(Get<kLineStyle>(object));
    return style && !(style->*kEnd).empty() ? reinterpret_cast<const LineEndRecord*>((style->*kEnd).data())
                                            : nullptr;
}
} // namespace

void GetObjectPenSize(ObjectRef object, Fixed* width, Fixed* height) {
    GetLineStylePenSize(Get<kLineStyle>(object), width, height);
}

void CopyObjectAttributes(ObjectRef from, ObjectRef to) {
    const Object* source = FindObject(from);
    Object* target = FindObject(to);
    if (!source || !target || source == target) return;
    for (const Slot& slot : {kFill, kPen, kLineStyle})
        SetAttribute(target->header.*slot.attribute, source->header.*slot.attribute);
    CopyWholeLook(*source, *target);
    if (source->extras || target->extras) {
        const ObjectExtras none;
        const ObjectExtras& given = source->extras ? *source->extras : none;
        ObjectExtras& extras = ExtrasOf(*target);
        SetAttribute(extras.style, given.style);
        extras.styleMask = given.styleMask;
        std::ranges::copy(given.paintMatrices, extras.paintMatrices);
        std::ranges::copy(given.paintBoxes, extras.paintBoxes);
    }
    InvalidateObject(to, false);
}

namespace {
constexpr int kOfFill = 0, kOfPen = 1;

template <int kWhich> bool GetBoxGeometry(ObjectRef reference, BoxGeometry* geometry) {
    const Object* object = FindObject(reference);
    const bool hasBox = object && object->extras && object->extras->paintBoxes[kWhich];
    *geometry = hasBox ? *object->extras->paintBoxes[kWhich] : BoxGeometry{};
    return hasBox;
}

template <int kWhich> void SetBoxGeometry(ObjectRef reference, const BoxGeometry* geometry) {
    if (Object* object = FindObject(reference))
        ExtrasOf(*object).paintBoxes[kWhich] = geometry ? std::optional(*geometry) : std::nullopt;
}

// Only gradients have a place of their own on an object, which follows when the object was resized.
int16_t GetFillBoxState(uint32_t kind, AttributeRef attribute, ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object || !object->extras || kind != kFillGradient) return 0;
    const auto& box = object->extras->paintBoxes[object->header.pen == attribute ? kOfPen : kOfFill];
    const FixedRect bounds = LocalBounds(*object);
    const bool isRight = !box || (box->objectExtent.v == Subtract(bounds.bottom, bounds.top) &&
                                  box->objectExtent.h == Subtract(bounds.right, bounds.left));
    return isRight ? 0 : 3;
}
} // namespace

Status GetObjectTransparency(ObjectRef reference, ObjectTransparency* transparency) {
    const Object* object = FindObject(reference);
    *transparency = object && object->extras ? object->extras->transparency : ObjectTransparency{255, 1};
    return object ? kNoError : kBadParameter;
}

namespace {
template <class Change> void ChangeSelection(Change change) {
    const Document* document = CurrentDocument();
    if (!document) return;
    for (Object& object : document->selection) {
        change(ExtrasOf(object).transparency);
        InvalidateObject(object.reference, false);
    }
    NoteDocumentChange();
}

void SetSelectionOpacity(uint8_t opacity) {
    ChangeSelection(
        [&](ObjectTransparency& transparency) { transparency.opacity = std::max<uint8_t>(opacity, 1); });
}

void SetSelectionTransferMode(int16_t mode) {
    ChangeSelection([&](ObjectTransparency& transparency) { transparency.transferMode = mode; });
}

Status ApplyFillToSelection(uint32_t kind, const void* data, int32_t size, const char* name, bool forPen) {
    const EditorFillParams paint{forPen, data, size, kind, name ? name : "", 1};
    return IsTakenByEditor(paint) ? kNoError : PaintSelection(paint);
}

// Patterns of pixels are fills of the texture module.
template <const Slot& kSlot>
int16_t SetPattern(ObjectRef object, const uint8_t* pattern, RGBColor foreground, RGBColor background,
                   int16_t mode) {
    if (FindToolIndex(kFillTexture) < 0) return 1;
    struct {
        uint8_t rows[8];
        RGBColor foreground, background;
        int16_t mode;
    } record{{}, foreground, background, mode};
    std::copy_n(pattern, 8, record.rows);
    return SetPaint<kSlot>(object, kFillTexture, &record, sizeof(record), nullptr) ? int16_t(0) : int16_t(-1);
}
} // namespace

void CopyWholeLook(const Object& source, Object& target) {
    target.header.flags = (source.header.flags & ~kObjectEdited) | (target.header.flags & kObjectEdited);
    if (!source.extras && !target.extras) return;
    const ObjectExtras none;
    const ObjectExtras& given = source.extras ? *source.extras : none;
    ObjectExtras& extras = ExtrasOf(target);
    extras.transparency = given.transparency;
    extras.name = given.name;
    if (Object* mask = FindObject(std::exchange(extras.mask, CopyPart(source, &ObjectExtras::mask))))
        FreeObject(*mask);
    if (const ObjectRef clip = ReleaseClip(target); clip != kNoObject) FreeObject(*FindObject(clip));
    if (const Object* clip = FindObject(given.clip)) ClipBy(target, *clip, PlacedClipMatrix(source));
    extras.clipPath = given.clipPath;
}

void GivePaint(ObjectRef object, AttributeRef paint, bool forPen) {
    if (GetObjectKind(object) != kObjKindGroup) {
        const auto takes = [&](Follower* follower) { return follower->TakePaint(object, paint, forPen); };
        if (!std::ranges::any_of(Followers(), takes))
            (forPen ? AssignObjectPen : AssignObjectFill)(object, paint);
        // Where the one before lay says nothing about this one.
        if (FindObject(object)->extras) (forPen ? SetPenBoxGeometry : SetFillBoxGeometry)(object, nullptr);
        InvalidateObject(object, false);
        NoteDocumentChange();
    }
    for (int32_t i = 0; i < CountMembers(object); ++i) GivePaint(GetMember(object, i), paint, forPen);
}

bool IsTakenByEditor(EditorFillParams paint) {
    if (!SendToolEvent(kMsgEditorSetFill, &paint) || paint.unhandled) return false;
    SendNotification(kNotifyTextStyleApplied, nullptr);
    return true;
}

Status PaintSelection(const EditorFillParams& params) {
    const auto& [isPen, data, size, kind, name, unhandled] = params;
    const AttributeRef paint = kind == kFillNone ? AttributeRef{} : NewFill(kind, data, size, name);
    if (kind != kFillNone && !paint) return kOutOfMemory;
    const Status status = ApplyObjectOperation(isPen ? kOperationPen : kOperationFill, nullptr);
    if (status == kNoError) GivePaint(kSelection, paint, isPen);
    // With nothing selected it is for the objects to come.
    if (CountMembers(kSelection) == 0) (isPen ? SetCurrentPen : SetCurrentFill)(paint);
    ReleaseAttribute(paint);
    return status;
}

AttributeRef GetObjectFill(ObjectRef object) {
    return Get<kFill>(object);
}

AttributeRef GetObjectPen(ObjectRef object) {
    return Get<kPen>(object);
}

AttributeRef GetObjectLineStyle(ObjectRef object) {
    return Get<kLineStyle>(object);
}

bool AssignObjectFill(ObjectRef object, AttributeRef fill) {
    return Assign<kFill>(object, fill);
}

bool AssignObjectPen(ObjectRef object, AttributeRef pen) {
    return Assign<kPen>(object, pen);
}

bool AssignObjectLineStyle(ObjectRef object, AttributeRef lineStyle) {
    return Assign<kLineStyle>(object, lineStyle);
}

bool SetObjectFill(ObjectRef object, uint32_t kind, const void* data, int32_t size, const char* name) {
    return SetPaint<kFill>(object, kind, data, size, name);
}

bool SetObjectPen(ObjectRef object, uint32_t kind, const void* data, int32_t size, const char* name) {
    return SetPaint<kPen>(object, kind, data, size, name);
}

const LineEndRecord* GetStartArrowhead(ObjectRef object) {
    return GetArrowhead<&Attribute::startArrow>(object);
}

const LineEndRecord* GetEndArrowhead(ObjectRef object) {
    return GetArrowhead<&Attribute::endArrow>(object);
}

bool GetFillBoxGeometry(ObjectRef object, BoxGeometry* geometry) {
    return GetBoxGeometry<kOfFill>(object, geometry);
}

bool GetPenBoxGeometry(ObjectRef object, BoxGeometry* geometry) {
    return GetBoxGeometry<kOfPen>(object, geometry);
}

void SetFillBoxGeometry(ObjectRef object, const BoxGeometry* geometry) {
    SetBoxGeometry<kOfFill>(object, geometry);
}

void SetPenBoxGeometry(ObjectRef object, const BoxGeometry* geometry) {
    SetBoxGeometry<kOfPen>(object, geometry);
}

void BuildObjectAttributes(AttributeProcs& procs) {
    procs.GetObjectFill = GetObjectFill;
    procs.GetObjectPen = GetObjectPen;
    procs.GetObjectLineStyle = GetObjectLineStyle;
    procs.AssignObjectFill = AssignObjectFill;
    procs.AssignObjectPen = AssignObjectPen;
    procs.AssignObjectLineStyle = AssignObjectLineStyle;
    procs.SetObjectFill = SetObjectFill;
    procs.SetObjectPen = SetObjectPen;
    procs.SetObjectLineStyle = SetObjectLineStyle;
    procs.SetObjectFillPattern = SetPattern<kFill>;
    procs.SetObjectPenPattern = SetPattern<kPen>;
    procs.SetObjectDash = SetObjectDash;
    procs.SetObjectStartArrowhead = SetObjectStartArrowhead;
    procs.SetObjectEndArrowhead = SetObjectEndArrowhead;
    procs.SetObjectLineStylePart = SetObjectLineStylePart;
    procs.GetStartArrowhead = GetStartArrowhead;
    procs.GetEndArrowhead = GetEndArrowhead;
    procs.GetObjectPenSize = GetObjectPenSize;
    procs.CopyObjectAttributes = CopyObjectAttributes;
    procs.GetFillBoxGeometry = GetFillBoxGeometry;
    procs.GetPenBoxGeometry = GetPenBoxGeometry;
    procs.SetFillBoxGeometry = SetFillBoxGeometry;
    procs.SetPenBoxGeometry = SetPenBoxGeometry;
    procs.GetFillBoxState = GetFillBoxState;
    procs.GetObjectTransparency = GetObjectTransparency;
    procs.SetSelectionOpacity = SetSelectionOpacity;
    procs.SetSelectionTransferMode = SetSelectionTransferMode;
    procs.ApplyFillToSelection = ApplyFillToSelection;
}
