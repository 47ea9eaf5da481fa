#include "TOOLPROJ/textkit/Wrap/Shape.h"

#include "Core/API/Drawing.h"
#include "Core/API/EasyShapes.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/textkit/Wrap/Width.h"
#include "TOOLPROJ/textkit/Wrap/Wrap.h"

#include <algorithm>
#include <span>

namespace textkit {

namespace {

constexpr int16_t kBandHeight = 5;

using OwnedMaskPort = Owned<MaskPortRef, &HostProcs::DisposeMaskPort>;

OwnedMaskPort OpenMask(const ShortRect& area) {
    constexpr int kLongestSide = 16000; // whose rows still fit the numbers of a shape
    if (area.right - area.left > kLongestSide || area.bottom - area.top > kLongestSide) return {};
    OwnedMaskPort port(host->NewMaskPort());
    if (port && !host->OpenMaskPort(port.Get(), &area)) port.Reset();
    return port;
}

MaskBitMap BitMapOf(const OwnedMaskPort& port) {
    MaskBitMap map;
    host->GetMaskBitMap(port.Get(), &map);
    return map;
}

std::span<const WrapLink::Member> OthersOf(const WrapLink& wrap) {
    return std::span(wrap.members).subspan(1);
}

bool TakesPart(const WrapLink::Member& member) {
    return member.isActive && host->GetObjectHeader(member.object);
}

bool AskWrapBounds(ObjectRef object, FixedRect& bounds) {
    const int16_t owner = host->FindToolIndex(OwnerCode(host->GetObjectInfo(object, kInfoOwner)));
    WrapBoundsParams params{object, {}, 0};
    for (const uint32_t message : {kMsgGetWrapBounds, kMsgGetTextArea})
        if (owner != -1 && !params.hasBounds) host->CallTool(owner, nullptr, message, &params);
    if (params.hasBounds) bounds = params.bounds;
    return params.hasBounds;
}

// From an object's own space into the text's.
FixedRect IntoSpaceOf(ObjectRef text, ObjectRef object, FixedRect bounds) {
    Matrix toText, own;
    const bool isTurned = host->GetObjectMatrix(text, &toText);
    host->InvertMatrix(&toText);
    if (!host->GetObjectMatrix(object, &own) && !isTurned) return bounds;
    host->ConcatMatrix(&toText, &own);
    host->TransformFixedRect(&bounds, &toText);
    return bounds;
}

// Empty when no shape takes part.
std::optional<FixedRect> InsideArea(const WrapLink& wrap) {
    std::optional<FixedRect> area;
    for (const WrapLink::Member& member : OthersOf(wrap)) {
        if (!TakesPart(member) || IsText(member.object)) continue;
        FixedRect bounds;
        if (!AskWrapBounds(member.object, bounds)) host->GetObjectLocalBounds(member.object, &bounds);
        bounds = IntoSpaceOf(wrap.Text(), member.object, bounds);
        if (area) host->UnionFixedRect(&*area, &bounds, &bounds);
        area = bounds;
    }
    return area;
}

FixedRect WithinInsetsOf(ObjectRef text, const FixedRect& area) {
    TextObjectInfo info{};
    host->GetTextObjectInfo(text, &info);
    const TextFrameRecord& insets = info.frameRecord;
    if (!insets.hasInsets) return area;
    return {area.top + insets.top, area.left + insets.left, area.bottom - insets.bottom,
            area.right - insets.right};
}

// The text may grow by the wrap, down to the last of the objects and beyond; vertical text to the left.
ShortRect AroundArea(const WrapLink& wrap, const TextRecord& text) {
    constexpr int kRoomToGrow = 200;
    const FixedRect frame = FrameOf(text);
    ShortRect area, other;
    host->FixedRectToRect(&frame, &area);
    const bool isVertical = text.flags & kTextVertical;
    if (isVertical)
        area.left = int16_t(std::max<int>(area.left - kRoomToGrow, INT16_MIN));
    else
        area.bottom = int16_t(std::min<int>(area.bottom + kRoomToGrow, INT16_MAX));
    for (const WrapLink::Member& member : OthersOf(wrap)) {
        if (!TakesPart(member)) continue;
        FixedRect bounds;
        host->GetObjectLocalBounds(member.object, &bounds);
        bounds = IntoSpaceOf(wrap.Text(), member.object, bounds);
        host->FixedRectToRect(&bounds, &other);
        // With room for its outline and its stand-off.
        if (isVertical)
            area.left = int16_t(std::clamp<int>(other.left - kRoomToGrow, INT16_MIN, area.left));
        else
            area.bottom = int16_t(std::clamp<int>(other.bottom + kRoomToGrow, area.bottom, INT16_MAX));
    }
    return area;
}

void DrawMask(const WrapLink& wrap, const OwnedMaskPort& port) {
    const ViewRecord& view = *hostGlobals->currentView;
    const ReplacedValue wraps(hostGlobals->wrapDrawing, 1);
    host->BeginMaskDrawing(port.Get());
    const OnExit end([&] { host->EndMaskDrawing(port.Get()); });
    view.settings->scaleH = view.settings->scaleV = kFixedOne;
    view.settings->hasAxes = 0;
    view.settings->updateArea = nullptr;
    const bool isSingle = wrap.members.size() == 1;
    for (const WrapLink::Member& member : isSingle ? std::span(wrap.members) : OthersOf(wrap)) {
        host->SpinWaitCursor();
        if (TakesPart(member)) DrawObjectIntoMask(wrap.Text(), member.object, BitMapOf(port), isSingle);
    }
}

// Null when there can be none.
OwnedMaskPort MakeMask(const WrapLink& wrap, const ShortRect& area, bool isVertical) {
    OwnedMaskPort port = OpenMask(area);
    if (!port) return port;
    DrawMask(wrap, port);
    if (isVertical) {
        OwnedMaskPort turned = OpenMask({area.left, area.top, area.right, area.bottom});
        if (turned) host->TransposeMaskMap(port.Get(), turned.Get());
        port = std::move(turned);
    }
    // A shape that is gone leaves the whole frame free.
    if (port && wrap.mode == kWrapInside && std::ranges::all_of(OthersOf(wrap), TakesPart))
        host->InvertMask(port.Get());
    return port;
}

} // namespace

void ComputeWrapShape(const WrapLink& wrap) {
    const ObjectRef object = wrap.Text();
    if (!IsText(object) || host->IsObjectLocked(object)) return;
    const FrameText text(object);
    const bool isInside = wrap.mode == kWrapInside;
    if (!text || (text->flags & kTextIgnoresWraps && !isInside)) return;
    if (WrapKindOf(*text) >= kTextSlanted) RemoveWrapShape(object, *text);
    if (const std::optional<FixedRect> inside = isInside ? InsideArea(wrap) : std::nullopt)
        SetFrame(*text, WithinInsetsOf(object, *inside));
    const Fixed formerWidth = isInside ? kKeepsWidth : FormerWidthOf(object, *text);
    WidenNarrowFrame(*text);
    const OwnedMaskPort port =
        MakeMask(wrap, isInside ? text->frame : AroundArea(wrap, *text), text->flags & kTextVertical);
    if (!port) return;

    OwnedBlock<TextExtension> shape;
    if (ShortRect content; host->GetMaskContent(port.Get(), &content)) {
        const Mask mask(BitMapOf(port));
        KeepLongestRuns(mask);
        shape = BuildShapeRecord(mask, kBandHeight);
    }
    if (shape)
        KeepFormerWidth(*shape, formerWidth);
    else
        GiveWidthBack(*text, formerWidth);
    ReplaceWrapPart(*text, std::move(shape));
    text->flags = isInside ? text->flags | kTextInsideShape : text->flags & ~kTextInsideShape;
    if (isInside) text->fitsWidth = 0;
    if (TextFlowLinks* const links = FlowRecordIn(*text); links && isInside) links->extent = ExtentOf(*text);
    text.LayOutAndStore();
}

} // namespace textkit
