// Which texts keep away from which objects. The module that owns wraps works out their shapes; it is asked
// when a text or an object beside it has changed.
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <memory>
#include <string>
#include <utility>

namespace {
constexpr int32_t kAfterOtherCalls = 20000;
constexpr int kMostRounds = 4; // a text that grows by its wrap may reach further objects

struct Repelling {
    bool isScheduled = false;
    uint32_t undoCount = 0;
    std::map<const Document*, std::map<int32_t, std::string>> wrapped; // by text: what its shape depends on
};

template <class Value> void Add(std::string& facts, const Value& value) {
    facts.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void AddPlace(std::string& facts, const Object& object, const FixedRect& bounds) {
    Add(facts, object.reference);
    Add(facts, bounds);
    if (const std::optional<Matrix> matrix = PlacedMatrix(object)) Add(facts, *matrix);
}

FixedRect DrawnBounds(const Object& object) {
    FixedRect bounds;
    GetObjectDrawnBounds(object.reference, &bounds);
    return bounds;
}

void AddLooks(std::string& facts, const Object& object) {
    Add(facts, object.reference);
    Add(facts, object.looks);
    if (object.members)
        for (const Object& member : *object.members) AddLooks(facts, member);
}

StandoffRecord StandoffsOf(ObjectRef object) {
    StandoffRecord record{};
    const LinkRef link = FindObjectLink(object, kRepelOwner, kStandOffKey);
    if (GetObjectLinkDataSize(link) >= int32_t(sizeof record))
        MoveBytes(GetObjectLinkData(link), &record, sizeof record);
    return record;
}

bool ShareAPage(const Object& first, const Object& second) {
    const auto shows = [](const Page& page, const Object& object) {
        return std::ranges::count(page.layers, LayerOf(object), &PageLayer::layer) > 0;
    };
    return std::ranges::any_of(first.document->pages,
                               [&](const auto& page) { return shows(*page, first) && shows(*page, second); });
}

bool IsText(const Object& object) {
    return object.header.kind == kObjKindText;
}

bool HoldsText(const Object& object) {
    if (object.members)
        for (const Object& member : *object.members)
            if (HoldsText(member)) return true;
    return IsText(object);
}

bool HasStandOff(ObjectRef object) {
    return FindObjectLink(object, kRepelOwner, kStandOffKey) != kNoLink;
}

bool IsRepelling(const Object& object) {
    return HasStandOff(object.reference) || (object.group && IsRepelling(*object.group));
}

// Of the objects in this order, which is from the bottom to the top.
bool IsAbove(const std::vector<ObjectRef>& stack, const Object& object, const Object& other) {
    const auto higher = std::find_if(stack.rbegin(), stack.rend(), [&](ObjectRef reference) {
        return reference == object.reference || reference == other.reference;
    });
    return higher != stack.rend() && *higher == object.reference;
}

// Of two texts that repel each other only the upper one is in the other's way, so that the lines of both
// follow from the document, and not from how they were before.
bool Repels(const Object& object, const Object& text, const std::vector<ObjectRef>& stack) {
    const FixedRect own = DrawnBounds(object), frame = PlacedBounds(text);
    return LayerOf(object) && !IsInside(text, object) && RectsIntersect(&own, &frame) &&
           ShareAPage(object, text) &&
           (!HoldsText(object) || !IsRepelling(text) || IsAbove(stack, object, text));
}

void Rewrap(int16_t mode, const std::vector<ObjectRef>& objects) {
    RewrapObjectsParams params{mode, 0, nullptr};
    const auto size = int64_t(objects.size() * sizeof(ObjectRef));
    if (NewBlock(&params.objects, size) != kNoError) return;
    MoveBytes(objects.data(), params.objects, size);
    CallTool(FindToolIndex(kToolCodeTextkit), nullptr, kMsgRewrapObjects, &params);
    DisposeBlock(params.objects);
}

// False when the text was up to date.
bool UpdateText(const Object& text, const std::vector<ObjectRef>& stack,
                const std::vector<ObjectRef>& obstacles, std::map<int32_t, std::string>& wrapped) {
    std::vector<ObjectRef> objects{text.reference};
    std::string facts;
    const CurrentText record(text.reference);
    FixedRect frame = record ? FrameOf(*record) : LocalBounds(text); // within its insets
    // One that grows with its words has its width when all are typed.
    if (record && record.IsEdited() && record->fitsWidth) return false;
    const bool isVertical = record && record->flags & kTextVertical;
    if (!IsChainFrame(text)) // one side follows from the lines
        isVertical ? frame.left = frame.right : frame.bottom = frame.top;
    Add(facts, isVertical);
    AddPlace(facts, text, frame);
    Add(facts, GetEditStamp().words[1]); // undo may have brought back an older shape
    for (const ObjectRef obstacle : obstacles)
        if (const Object* object = FindObject(obstacle); object && Repels(*object, text, stack)) {
            objects.push_back(obstacle);
            AddPlace(facts, *object, DrawnBounds(*object));
            AddLooks(facts, *object);
            for (const Object* group = object->group; group; group = group->group) Add(facts, group->looks);
            Add(facts, StandoffsOf(obstacle));
        }
    const bool wasWrapped = wrapped.contains(text.reference.value);
    const bool hasLink = WrapLinkOf(text.reference) != kNoLink;
    if (objects.size() == 1 && !wasWrapped && hasLink) return false; // a wrap that a module asked for
    const int16_t state = GetTextWrapState(text.reference);
    if (state > kWrapStateAround) return false;
    if (!record || record->flags & kTextIgnoresWraps) objects.resize(1);
    if (objects.size() == 1) {
        wrapped.erase(text.reference.value);
        if (state == kWrapStateNone) return false;
    } else if (std::exchange(wrapped[text.reference.value], facts) == facts && hasLink) {
        return false;
    }
    Rewrap(kWrapAround, objects);
    return true;
}

// Undo tells the owners of links nothing, but a text inside a shape has to follow that.
void FollowShape(ObjectRef text) {
    LinkMessageParams params{};
    params.link = WrapLinkOf(text);
    params.object = text;
    if (IsObjectLinkActive(params.link) && GetTextWrapState(text) == kWrapStateInside)
        CallTool(FindToolIndex(kToolCodeTextkit), nullptr, kMsgLinkedObjectChanged, &params);
}

// Those that are in the way of others come first, from the top down.
std::vector<ObjectRef> TextsInOrderOfWrapping(const std::vector<ObjectRef>& stack) {
    std::vector<ObjectRef> texts;
    std::copy_if(stack.rbegin(), stack.rend(), std::back_inserter(texts),
                 [](ObjectRef object) { return IsText(*FindObject(object)); });
    std::stable_partition(texts.begin(), texts.end(),
                          [](ObjectRef text) { return IsRepelling(*FindObject(text)); });
    return texts;
}

void UpdateWraps(const Document& document) {
    Repelling& repelling = State<Repelling>();
    auto& wrapped = repelling.wrapped[&document];
    const uint32_t undoCount = GetEditStamp().words[1];
    const bool wasUndone = std::exchange(repelling.undoCount, undoCount) != undoCount;
    // What was pasted has its own stand-off, but is no member of the document's link.
    const bool repels = FindDocumentLink(kRepelOwner, kStandOffKey) != kNoLink;
    if (!repels && wrapped.empty() && !wasUndone) return;
    std::vector<ObjectRef> stack, obstacles;
    for (const auto& layer : document.layers) ListObjects(layer->objects, true, stack);
    if (repels) std::ranges::copy_if(stack, std::back_inserter(obstacles), HasStandOff);
    std::erase_if(wrapped, [](const auto& known) { return !FindObject({known.first}); });
    for (const ObjectRef text : TextsInOrderOfWrapping(stack)) {
        if (wasUndone) FollowShape(text);
        for (int round = 0; round < kMostRounds && FindObject(text); round++)
            if (!UpdateText(*FindObject(text), stack, obstacles, wrapped)) break;
    }
}

uint8_t RunUpdate(ListenerRef, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    FixedRect before{}, after{};
    GetObjectPlacedBounds(kSelection, &before);
    if (const Document* document = CurrentDocument()) UpdateWraps(*document);
    GetObjectPlacedBounds(kSelection, &after);
    if (!IsEqual(before, after)) SendNotification(kNotifySelectionChanged, nullptr); // palettes show its size
    State<Repelling>().isScheduled = false; // what the update itself changed needs none
    return 1;
}

// Texts keep away from the objects of one link of the document, each with a stand-off record of its own.
constexpr int16_t kRepelKey = 1;
} // namespace

LinkRef GetRepelLink() {
    return FindDocumentLink(kRepelOwner, kRepelKey);
}

static Status AddRepelObject(ObjectRef object, LinkRef* standOff) {
    *standOff = kNoLink;
    if (!FindObject(object)) return kBadParameter;
    ScheduleRepelUpdate();
    const LinkRef repel = GetRepelLink();
    if (repel == kNoLink)
        NewObjectLink(1, &object, kRepelOwner, kLinkMessages, nullptr, kRepelKey);
    else
        AddToObjectLink(repel, 1, &object);
    *standOff = FindObjectLink(object, kRepelOwner, kStandOffKey);
    if (*standOff != kNoLink) return kNoError;
    *standOff = NewObjectLink(1, &object, kRepelOwner, kLinkMessages, nullptr, kStandOffKey);
    return *standOff == kNoLink ? kOutOfMemory : ResizeObjectLinkData(*standOff, sizeof(StandoffRecord));
}

void PassOnStandOff(ObjectRef object, std::span<const ObjectRef> pieces) {
    const LinkRef standOff = FindObjectLink(object, kRepelOwner, kStandOffKey);
    if (standOff == kNoLink) return;
    const int32_t size = GetObjectLinkDataSize(standOff);
    for (const ObjectRef piece : pieces) {
        LinkRef own;
        if (AddRepelObject(piece, &own) == kNoError && ResizeObjectLinkData(own, size) == kNoError)
            MoveBytes(GetObjectLinkData(standOff), GetObjectLinkData(own), size);
    }
}

namespace {
class TakenOverStandOffs final : public UndoRecord {
public:
    TakenOverStandOffs(const StandoffRecord& record, std::vector<ObjectRef> objects)
        : record(record), objects(std::move(objects)) {}

    void Undo() override {
        for (const ObjectRef object : objects) {
            RemoveFromObjectLink(GetRepelLink(), 1, &object);
            RemoveObjectLink(FindObjectLink(object, kRepelOwner, kStandOffKey));
        }
    }
    void Redo() override {
        for (const ObjectRef object : objects)
            if (LinkRef own; AddRepelObject(object, &own) == kNoError)
                MoveBytes(&record, GetObjectLinkData(own), sizeof record);
    }

private:
    StandoffRecord record;
    std::vector<ObjectRef> objects;
};
} // namespace

void PassOnStandOffToMembers(const Object& group) {
    if (!HasStandOff(group.reference)) return;
    std::vector<ObjectRef> members;
    for (const Object& member : *group.members)
        if (!HasStandOff(member.reference)) members.push_back(member.reference);
    auto change = std::make_unique<TakenOverStandOffs>(StandoffsOf(group.reference), std::move(members));
    change->Redo();
    RecordUndo(std::move(change));
}

// A text may be in the way of other texts, and so be in their links too.
LinkRef WrapLinkOf(ObjectRef text) {
    for (int32_t i = 0; i < CountObjectLinks(text); i++)
        if (const LinkRef link = GetNthObjectLink(text, i); GetObjectLinkOwner(link) == kToolCodeTextkit &&
                                                            GetObjectLinkKey(link) == kWrapLinkKey &&
                                                            GetObjectLinkMember(link, 0) == text)
            return link;
    return kNoLink;
}

void WrapInsideShape(ObjectRef text, ObjectRef shape) {
    const int16_t owner = FindToolIndex(kToolCodeTextkit);
    if (owner == -1) return;
    Rewrap(kWrapInside, {text, shape});
    void* const always = reinterpret_cast<void*>(intptr_t(kFlowAlways)); // NOLINT(performance-no-int-to-ptr)
    void* const object = reinterpret_cast<void*>(intptr_t(text.value));  // NOLINT(performance-no-int-to-ptr)
    CallTool(owner, always, kMsgFlowTextObjectQuiet, object);
}

void NoteReadWrap(const Object& text) {
    if (GetTextWrapState(text.reference) == kWrapStateAround && WrapLinkOf(text.reference) == kNoLink)
        State<Repelling>().wrapped[text.document].try_emplace(text.reference.value);
}

void ScheduleRepelUpdate() {
    if (State<Repelling>().isScheduled || FindToolIndex(kToolCodeTextkit) == -1) return;
    State<Repelling>().isScheduled =
        bool(PostDeferredCall(NewHandler(RunUpdate), nullptr, 0, kAfterOtherCalls));
}

void TellRepelledTexts(ObjectRef text) {
    if (const Object* object = FindObject(text); object && IsRepelling(*object)) ScheduleRepelUpdate();
}

void UpdateRepelledTextsNow() {
    if (State<Repelling>().isScheduled && CurrentDocument()) UpdateWraps(*CurrentDocument());
}

void WrapTextsAnew() {
    Repelling& repelling = State<Repelling>();
    for (auto& [document, wrapped] : repelling.wrapped)
        for (auto& [text, facts] : wrapped) facts.clear();
    --repelling.undoCount; // as if something had been undone
    if (CurrentDocument()) UpdateWraps(*CurrentDocument());
}

void BuildRepelling(LinkProcs& procs) {
    procs.GetRepelLink = GetRepelLink;
    procs.AddRepelObject = AddRepelObject;
}
