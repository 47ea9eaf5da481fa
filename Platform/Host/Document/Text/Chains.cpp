#include "Platform/Host/Document/Text/Chains.h"

#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Links/CurveChains.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace {

template <class Visit> void ForEachText(const Object& object, const Visit& visit) {
    if (PlainKind(object) == kObjKindText) visit(object);
    if (object.members)
        for (const Object& member : *object.members) ForEachText(member, visit);
}

std::vector<ObjectRef> ChainFramesIn(const Object& object) {
    std::vector<ObjectRef> frames;
    ForEachText(object, [&](const Object& text) {
        if (IsChainFrame(text)) frames.push_back(text.reference);
    });
    return frames;
}

std::vector<ObjectRef> ShownFramesOf(const Page& page) {
    std::vector<ObjectRef> frames;
    for (const PageLayer& shown : page.layers)
        for (const Object& object : shown.layer->objects)
            ForEachText(object, [&](const Object& text) {
                if (shown.isVisible && IsChainFrame(text) && IsDrawn(text)) frames.push_back(text.reference);
            });
    return frames;
}

bool HasOwner() {
    return FindToolIndex(kToolCodeTextkit) != -1;
}

int32_t TellOwner(uint32_t message, void* auxData, void* params) {
    return CallTool(FindToolIndex(kToolCodeTextkit), auxData, message, params);
}

// These messages carry numbers in place of addresses.
void* AsParameter(intptr_t value) {
    return reinterpret_cast<void*>(value); // NOLINT(performance-no-int-to-ptr)
}

// Frames that have their link are in order.
void CheckChainOf(ObjectRef frame) {
    if (HasOwner() && FindObjectLink(frame, kToolCodeTextkit, kFlowLinkKey) == kNoLink)
        TellOwner(kMsgCheckTextChain, AsParameter(frame.value), AsParameter(kCheckAndRepairChain));
}

TextFlowLinks* LinksIn(TextRecord* text) {
    return text && IsFlowedText(text) ? GetTextFlowRecord(text->extension) : nullptr;
}

bool IsAsLong(Fixed start, Fixed end, Fixed formerStart, Fixed formerEnd) {
    constexpr Fixed kRounding = kFixedOne / 64;
    return std::abs(Subtract(Subtract(end, start), Subtract(formerEnd, formerStart))) < kRounding;
}

// A text that is given a width no longer grows with its words.
void KeepWidth(ObjectRef object) {
    const CurrentText text(object);
    if (!text || !text->fitsWidth) return;
    text->fitsWidth = 0;
    if (!text.IsEdited()) StoreText(*text, object);
}

bool IsVertical(ObjectRef object) {
    const CurrentText text(object);
    return text && text->flags & kTextVertical;
}

void FitChainAt(ObjectRef text) {
    TellOwner(kMsgFlowTextObject, AsParameter(kFlowResized), AsParameter(text.value));
}

void ReportResized(const TextFrame& before) {
    const FixedRect now = TextFrameOf(before.text), &former = before.frame;
    bool hasItsWidth = IsAsLong(now.left, now.right, former.left, former.right);
    bool hasItsHeight = IsAsLong(now.top, now.bottom, former.top, former.bottom);
    if (HasShapeOfItsOwn(before.text) && !(hasItsWidth && hasItsHeight)) {
        WrapObjectParams params{0, 0, 0, before.text};
        TellOwner(kMsgWrapObject, nullptr, &params);
    }
    const int16_t wrap = GetTextWrapState(before.text);
    if (!IsChainFrame(*FindObject(before.text)) && wrap != kWrapStateSlanted) {
        if (IsVertical(before.text)) std::swap(hasItsWidth, hasItsHeight); // as its lines see it
        if (!hasItsWidth) KeepWidth(before.text);
        // A plain text that only got another width goes on growing with its lines.
        if (hasItsHeight && !hasItsWidth) RelayoutTextObject(before.text, 0);
        if (hasItsHeight) return;
    }
    if (wrap == kWrapStateSlanted) {
        TextEditingState editing;
        SaveTextEditing(&editing);
        TextFrameResizedParams params{};
        FixedRectToRect(&before.frame, &params.oldFrame);
        const int16_t mode = std::exchange(hostGlobals->textEditMode, int16_t(1)); // no text flows yet
        if (EditText(before.text)) TellOwner(kMsgTextFrameResized, nullptr, &params);
        hostGlobals->textEditMode = mode;
        RestoreTextEditing(&editing);
    }
    FitChainAt(before.text);
}

// Of frames, or of texts on paths.
bool IsChainLink(LinkRef link) {
    const OwnerCode owner = GetObjectLinkOwner(link);
    const int16_t key = GetObjectLinkKey(link);
    return (owner == kToolCodeTextkit && key == kFlowLinkKey) || IsCurveChain(owner, key);
}

bool SharesAStoryWithOtherLayers(const Object& object) {
    const auto liesElsewhere = [&](ObjectRef member) {
        const Object* other = FindObject(member);
        return other && LayerOf(*other) && LayerOf(*other) != LayerOf(object);
    };
    for (int32_t i = 0; i < CountObjectLinks(object.reference); i++)
        if (const LinkRef link = GetNthObjectLink(object.reference, i);
            IsChainLink(link) && std::ranges::any_of(MembersOf(link), liesElsewhere))
            return true;
    if (object.members)
        for (const Object& member : *object.members)
            if (SharesAStoryWithOtherLayers(member)) return true;
    return false;
}

} // namespace

bool IsChainFrame(const Object& object) {
    return object.owner == kToolCodeTextkit && PlainKind(object) == kObjKindText;
}

bool IsOverflowFrame(ObjectRef frame) {
    const Object* object = FindObject(frame);
    if (!object || !IsChainFrame(*object)) return false;
    const OwnedRecord text = RecordOf(frame);
    const TextFlowLinks* links = LinksIn(text.get());
    return links && links->extent == kOverflowExtent;
}

ObjectRef OverflowBehind(ObjectRef frame) {
    const Object* object = FindObject(frame);
    if (!object || !IsChainFrame(*object)) return kNoObject;
    const CurrentText text(frame);
    const TextFlowLinks* links = text ? LinksIn(&*text) : nullptr;
    return links && IsOverflowFrame(links->next) ? links->next : kNoObject;
}

void KeepChainsOf(const std::vector<ObjectRef>& objects) {
    std::vector<ObjectRef> frames;
    for (const ObjectRef reference : objects)
        if (const Object* object = FindObject(reference))
            for (const ObjectRef frame : ChainFramesIn(*object)) frames.push_back(frame);
    std::unordered_set<int32_t> changing, seen;
    for (const ObjectRef frame : frames) changing.insert(frame.value);
    for (const ObjectRef frame : frames) {
        if (seen.contains(frame.value)) continue;
        bool isWhole = true;
        for (const ObjectRef other : ChainOf(frame)) {
            seen.insert(other.value);
            isWhole = isWhole && changing.contains(other.value);
        }
        if (!isWhole) KeepText(frame);
    }
}

std::vector<TextFrame> TextFramesIn(const Object& object) {
    std::vector<TextFrame> frames;
    if (!HasOwner() || !OrderOf(object)) return frames;
    // Texts in a group that is resized are to stay whole.
    ForEachText(object, [&](const Object& text) {
        if (&text == &object || IsChainFrame(text))
            frames.push_back({text.reference, TextFrameOf(text.reference)});
    });
    return frames;
}

void ReportResizedTexts(const std::vector<TextFrame>& before) {
    for (const TextFrame& text : before)
        if (FindObject(text.text)) ReportResized(text);
}

void ReportNewInsets(ObjectRef text) {
    if (const Object* object = FindObject(text); object && HasOwner() && IsChainFrame(*object))
        FitChainAt(text);
}

void FlowAfterUndo(ObjectRef frame) {
    const Object* object = FindObject(frame);
    if (!HasOwner() || !object || !IsChainFrame(*object)) return;
    // While undo runs the owner would do it at once, and not wait for the other records.
    const int16_t duringUndo = std::exchange(hostGlobals->internalTextChange, int16_t(0));
    TellOwner(kMsgTextObjectRestored, nullptr, AsParameter(frame.value));
    hostGlobals->internalTextChange = duringUndo;
}

void RenewCopiedChains(std::span<const ObjectPair> copied) {
    std::vector<ObjectPair> pairs;
    for (const ObjectPair& pair : copied)
        if (const Object* copy = FindObject(pair.copy); copy && IsChainFrame(*copy)) pairs.push_back(pair);
    const size_t frameCount = pairs.size();
    for (size_t i = 0; i < frameCount; i++) {
        const OwnedRecord text = RecordOf(pairs[i].original);
        const TextFlowLinks* links = LinksIn(text.get());
        if (links && IsOverflowFrame(links->next)) CopyObject(*FindObject(links->next), pairs);
    }
    std::unordered_map<int32_t, ObjectRef> copies; // 0 for a frame that stayed behind
    for (const auto& [original, copy] : pairs) copies[original.value] = copy;
    for (const auto& [original, copy] : pairs) {
        const OwnedRecord text = RecordOf(copy);
        TextFlowLinks* links = LinksIn(text.get());
        if (!links) continue;
        links->previous = copies[links->previous.value];
        links->next = copies[links->next.value];
        links->frame = copy;
        StoreText(*text, copy);
    }
    for (size_t i = 0; i < frameCount; i++) CheckChainOf(pairs[i].copy);
}

void PackOverflowFrames(Object& group) {
    for (const ObjectRef frame : ChainFramesIn(group))
        if (Object* last = FindObject(GetNextObject(frame)); last && IsOverflowFrame(last->reference))
            PlaceObject(*last, *group.members, &group, group.members->Count());
}

void UnpackChains(Object& object) {
    for (const ObjectRef frame : ChainFramesIn(object))
        if (frame != object.reference && IsOverflowFrame(frame)) LiftObject(*FindObject(frame));
    for (const ObjectRef frame : ChainFramesIn(object)) CheckChainOf(frame);
    ForEachText(object, NoteReadWrap);
}

void HandOnStoriesOf(const Layer& layer) {
    std::vector<ObjectRef> objects, withdrawn;
    ListObjects(layer.objects, false, objects);
    for (const ObjectRef reference : objects)
        if (Object* object = FindObject(reference); object && SharesAStoryWithOtherLayers(*object)) {
            Withdraw(*object);
            withdrawn.push_back(reference);
        }
    if (withdrawn.empty()) return;
    ForgetUndo();
    for (const ObjectRef reference : withdrawn) DisposeObject(reference);
}

void RebuildChainsAfterReading() {
    if (!HasOwner()) return;
    TellOwner(kMsgRebuildTextChainsAfterLoad, nullptr, nullptr);
    ScheduleRepelUpdate();
}

// The owner gets the frame in pixels, and the drawing state has the object's matrix.
void DrawFlowBars(const Page& page, const FixedRect& area) {
    if (!HasOwner()) return;
    const ViewRecord& view = *hostGlobals->currentView;
    const Fixed reach = Add(16 * kFixedOne, PixelsToDocumentHeight(2));
    for (const ObjectRef frame : ShownFramesOf(page)) {
        const FixedRect placed = PlacedBounds(*FindObject(frame));
        if (Subtract(placed.top, reach) > area.bottom || Add(placed.bottom, reach) < area.top) continue;
        const CurrentText text(frame);
        if (!text) continue;
        TextObjectInfo info;
        GetEditedTextInfo(&info, &*text);
        const FixedRect bounds = LocalBounds(*FindObject(frame));
        DocumentToPixelRect(&bounds, &info.frame);
        view.drawProcs->ResetViewDrawing();
        view.settings->hasMatrix = GetObjectMatrix(frame, &view.settings->matrix);
        TellOwner(kMsgDrawTextFlowBar, nullptr, &info);
    }
    view.drawProcs->ResetViewDrawing();
}

bool PressFlowBar(ShortPoint viewPoint) {
    if (!HasOwner() || !CurrentDocument()) return false;
    return std::ranges::any_of(ShownFramesOf(*CurrentDocument()->currentPage), [&](ObjectRef frame) {
        return TellOwner(kMsgTextFlowBarHit, &viewPoint, AsParameter(frame.value)) == 1;
    });
}
