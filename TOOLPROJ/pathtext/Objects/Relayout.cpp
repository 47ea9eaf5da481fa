// Laying objects out, at once or later.
#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

static void Measure(CurveText text) {
    MeasureCurveCharacters(*text, 0, text->numOfCharacters);
}

bool RelayoutObject(ObjectRef object, bool remeasures) {
    const CurveText text = TextOf(object);
    if (remeasures) Measure(text);
    if (text.Is(kCurveOverflow)) return true;
    const ObjectRef path = PathOf(object);
    const std::optional<CurvePath> curve = PrepareCurvePath(path, text->settings);
    if (!curve) return false;
    // Of a plain text that is edited only what has changed is drawn anew, when its object gets it.
    const bool redraws = !IsEdited(object) || text.Is(kCurveChainMember | kCurveLineBoxes);
    if (redraws) RedrawObject(object);
    IsSetAside(path) ? CopyObjectMatrix(object, path) : CopyObjectMatrix(path, object);
    const ZVFixedPoint origin = GetLocalOrigin(path);

    LayoutEnd end = LayOutCurveText(text, *curve, origin);
    while (end.fitting == text.Length() && PullFromNextInChain(object, end.room))
        end = LayOutCurveText(text, *curve, origin);
    // A text that doesn't start at its anchor moves when it gets shorter, and may overflow again.
    while (end.fitting < text.Length() && OverflowAt(end.fitting, object))
        end = LayOutCurveText(text, *curve, origin);

    const FixedRect frame = text->objRect;
    host->SetObjectFrame(object, &frame);
    host->RecalculateObject(object, false);
    if (redraws) RedrawObject(object);
    return true;
}

void QueueRelayout(ObjectRef object, bool remeasures) {
    auto& queue = ToolState().relayoutQueue;
    if (queue.empty()) CallLater([] { const CurveChange change; });
    queue[object.value] |= remeasures;
}

void RunRelayoutQueue() {
    // Whoever changes many objects has all of them changed before letters move from one to another.
    if (hostGlobals->applyingToObjects) return;
    auto& queue = ToolState().relayoutQueue;
    while (!queue.empty()) {
        for (auto& [object, remeasures] : queue)
            if (std::exchange(remeasures, false) && IsPathText({object})) Measure(TextOf({object}));
        // Text flows forwards, so the first of a chain comes first.
        const Members members = MembersWith({queue.begin()->first});
        const ObjectRef object =
            *std::ranges::find_if(members, [&](ObjectRef member) { return queue.contains(member.value); });
        queue.erase(object.value);
        if (IsPathText(object)) RelayoutObject(object, false);
    }
}

void RescaleAnchorToPath(ObjectRef object) {
    CurveTextData& record = *TextOf(object);
    const std::optional<CurvePath> curve = PrepareCurvePath(PathOf(object), record.settings);
    if (!curve || record.versionNumber != kCurrentVersion || record.layoutPathLength == 0) return;
    Fixed& anchor = record.settings.offsetAlongPath;
    anchor = Limited(double(anchor) * curve->length / record.layoutPathLength);
    record.layoutPathLength = curve->length;
}

} // namespace pathtext
