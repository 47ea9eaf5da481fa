// How far objects reach.
#include "Platform/Host/Document/Objects/Model.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Selection.h"

#include <algorithm>
#include <cmath>

namespace {
FixedRect OnPage(const Object& object, const FixedRect& own) {
    const auto matrix = PlacedMatrix(object);
    return matrix ? MapRect(ToAffine(*matrix), own) : own;
}

// Of all that are no groups.
template <class BoundsOf> FixedRect BoundsOfParts(const Object& object, BoundsOf boundsOf) {
    if (!object.members || object.members->Count() == 0) return boundsOf(object);
    auto member = object.members->begin();
    FixedRect bounds = BoundsOfParts(*member, boundsOf);
    while (++member != object.members->end()) bounds = Union(bounds, BoundsOfParts(*member, boundsOf));
    return bounds;
}

// The point where the sides of an arc's interior meet.
FixedRect CentreOfArc(const Object& arc) {
    const FixedRect oval = OvalOfArc(LocalBounds(arc), ToPoints(arc.values[1]), ToPoints(arc.values[0]));
    const Fixed v = oval.top / 2 + oval.bottom / 2, h = oval.left / 2 + oval.right / 2;
    return {v, h, v, h};
}

// How far the outline may go beyond the frame, and its line ends, when a corner reaches some widths out of
// it.
Fixed ReachOfOutline(ObjectRef object, int widths) {
    Fixed width = 0, height = 0;
    GetObjectPenSize(object, &width, &height);
    Fixed reach = ToFixed(widths * ToPoints(std::max(width, height)));
    for (const LineEndRecord* end : {GetStartArrowhead(object), GetEndArrowhead(object)})
        if (end)
            reach =
                std::max(reach, ToFixed(LineEndScale(*end, width) *
                                        std::max({std::abs(ToPoints(end->offsetV)),
                                                  std::abs(ToPoints(end->offsetH)), ToPoints(end->length)})));
    return reach;
}

// From the frame on the page, for an object that is no group.
FixedRect WithOutline(const Object& object, FixedRect bounds, int widths) {
    if (PlainKind(object) == kObjKindArc) bounds = Union(bounds, OnPage(object, CentreOfArc(object)));
    if (PlainKind(object) == kObjKindTool) {
        ObjectBoundsParams params{object.reference, bounds};
        if (SendObjectMessage(object.reference, kMsgGetObjectBounds, &params)) bounds = params.bounds;
    }
    return Grown(bounds, ReachOfOutline(object.reference, widths));
}

template <class BoundsOf> void GetBounds(ObjectRef reference, FixedRect* bounds, BoundsOf boundsOf) {
    *bounds = {};
    bool isFirst = true;
    for (const ObjectRef each : ObjectsMeant(reference))
        if (const Object* object = FindObject(each)) {
            const FixedRect own = boundsOf(*object);
            *bounds = isFirst ? own : Union(*bounds, own);
            isFirst = false;
        }
}
} // namespace

FixedRect PlacedBounds(const Object& object) {
    return OnPage(object, LocalBounds(object));
}

FixedRect OuterBounds(const Object& object) {
    constexpr int kLongestTip = 5; // widths; one that is longer is cut off
    return BoundsOfParts(object, [](const Object& part) {
        FixedRect own = LocalBounds(part);
        if (PlainKind(part) == kObjKindText)
            for (Follower* const follower : Followers()) own = Union(own, follower->AreaOfLetters(part));
        return WithOutline(part, OnPage(part, own), kLongestTip);
    });
}

void GetObjectLocalBounds(ObjectRef reference, FixedRect* bounds) {
    const Object* object = FindObject(reference);
    if (object && PlainKind(*object) == kObjKindLine)
        *bounds = object->header.localBounds;
    else
        GetBounds(reference, bounds, LocalBounds);
}

void GetObjectPlacedBounds(ObjectRef reference, FixedRect* bounds) {
    GetBounds(reference, bounds, PlacedBounds);
}

void GetObjectDrawnBounds(ObjectRef reference, FixedRect* bounds) {
    GetBounds(reference, bounds, [](const Object& object) {
        const FixedRect drawn = BoundsOfParts(
            object, [](const Object& part) { return WithOutline(part, PlacedBounds(part), 1); });
        // Of what its clips hide altogether nothing is left, at its place.
        return WithinClips(object, drawn).value_or(FixedRect{drawn.top, drawn.left, drawn.top, drawn.left});
    });
}

void GetObjectFillBounds(ObjectRef reference, FixedRect* bounds) {
    GetBounds(reference, bounds, LocalBounds);
}
