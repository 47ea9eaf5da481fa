// Which texts keep away from which objects. The module that owns wraps works out their shapes; it is asked
// when a text or an object beside it has changed.
#include "Core/API/Connectors.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Lines/Room.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <array>
#include <functional>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>

namespace {
constexpr int32_t kAfterOtherCalls = 20000;
constexpr int kMostRounds = 4; // texts may run round smart lines that hang on texts that run round others

struct Repelling {
    bool isScheduled = false;
    uint32_t undoCount = 0;
    std::map<const Document*, std::map<int32_t, std::string>> wrapped; // by text: FactsOf it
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

// A smart line that hangs on a text, or on its group, goes along with it, and would always be in its way.
bool HangsOn(const Object& line, const Object& text) {
    ConnectorRecord ends;
    if (line.owner != kToolCodeConnectors || line.dataSize != int32_t(sizeof ends)) return false;
    MoveBytes(line.data, &ends, sizeof ends);
    return std::ranges::any_of(std::array{ends.startObject, ends.endObject}, [&](ObjectRef end) {
        const Object* const held = FindObject(end);
        return held && IsInside(text, *held);
    });
}

// Of two texts that repel each other only the upper one is in the other's way, so that the lines of both
// follow from the document, and not from how they were before.
bool Repels(const Object& object, const Object& text, const std::vector<ObjectRef>& stack) {
    const FixedRect own = DrawnBounds(object), frame = PlacedBounds(text);
    return RectsIntersect(&own, &frame) && !IsInside(text, object) && !HangsOn(object, text) &&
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

// All that the lines of a text depend on.
std::string FactsOf(const Object& text, const std::vector<ObjectRef>& inItsWay) {
    std::string facts;
    const CurrentText record(text.reference);
    if (!record) return facts;
    Add(facts, record->flags & kTextVertical);
    AddPlace(facts, text, FrameOf(*record)); // within its insets
    // Undo may bring back an older shape. Frames of chains keep their size, and their words change too often.
    if (!IsChainFrame(text)) {
        if (!record.IsEdited()) Add(facts, text.looks);
    } else if (WrapKind(*record)) {
        facts.append(reinterpret_cast<const char*>(static_cast<const TextExtension*>(record->extension)),
                     FlowLinksOffset(*record->extension));
    }
    for (const ObjectRef reference : inItsWay) {
        const Object& object = *FindObject(reference);
        AddPlace(facts, object, DrawnBounds(object));
        AddLooks(facts, object);
        for (const Object* group = object.group; group; group = group->group) Add(facts, group->looks);
        Add(facts, StandoffsOf(reference));
    }
    return facts;
}

// What texts may have to keep away from.
struct Obstacles {
    std::vector<ObjectRef> stack;                          // all objects, from the bottom to the top
    std::map<const Layer*, std::vector<ObjectRef>> beside; // a layer: what repels on the pages that show it

    std::vector<ObjectRef> InTheWayOf(const Object& text) const {
        std::vector<ObjectRef> objects;
        if (const auto found = beside.find(LayerOf(text)); found != beside.end())
            std::ranges::copy_if(found->second, std::back_inserter(objects), [&](ObjectRef reference) {
                const Object* const object = FindObject(reference);
                return object && Repels(*object, text, stack);
            });
        if (objects.empty()) return objects;
        const CurrentText record(text.reference);
        return record && !(record->flags & kTextIgnoresWraps) ? objects : std::vector<ObjectRef>();
    }
};

// Begins with the frame that the text has by itself, so that its lines don't depend on what was there before.
// A frame of a chain keeps its size.
void WrapAnew(ObjectRef text, const Obstacles& obstacles) {
    std::vector<ObjectRef> objects{text};
    if (!IsChainFrame(*FindObject(text))) {
        Rewrap(kWrapAround, objects);
        RelayoutTextObject(text, 0); // a resized group may have given it another frame
    }
    bool reachesMore = true; // since it may grow by its wrap
    while (reachesMore && FindObject(text)) {
        const size_t known = objects.size();
        for (const ObjectRef object : obstacles.InTheWayOf(*FindObject(text)))
            if (std::ranges::find(objects, object) == objects.end()) objects.push_back(object);
        reachesMore = objects.size() > known;
        const bool isFree = objects.size() == 1; // a frame of a chain still has its wrap then
        if (reachesMore || isFree) Rewrap(kWrapAround, objects);
    }
}

// True when the text has another frame now, and smart lines may have moved with it.
bool UpdateText(ObjectRef reference, const Obstacles& obstacles, std::map<int32_t, std::string>& wrapped) {
    const Object* text = FindObject(reference);
    if (!text || IsObjectLocked(reference)) return false;
    const std::vector<ObjectRef> inItsWay = obstacles.InTheWayOf(*text);
    const auto known = wrapped.find(reference.value);
    const bool isKnown = known != wrapped.end(), hasLink = WrapLinkOf(reference) != kNoLink;
    if (!isKnown && hasLink && inItsWay.empty()) return false; // a wrap that a module asked for
    const int16_t state = GetTextWrapState(reference);
    if (state > kWrapStateAround || (state == kWrapStateNone && inItsWay.empty())) return false;
    if (isKnown && hasLink && known->second == FactsOf(*text, inItsWay)) return false;
    const TextRecord* const edited = GetFrameTextRecord(reference);
    if (edited && edited->fitsWidth) return false; // it has its width when all is typed

    const FixedRect before = PlacedBounds(*text);
    const int16_t tracking = hostGlobals->changeTrackingOff;
    // Smart lines would take other objects along there and back.
    if (!IsChainFrame(*text)) hostGlobals->changeTrackingOff = 1;
    WrapAnew(reference, obstacles);
    hostGlobals->changeTrackingOff = tracking;
    wrapped.erase(reference.value);
    text = FindObject(reference);
    if (!text) return false;
    if (WrapLinkOf(reference) != kNoLink)
        wrapped[reference.value] = FactsOf(*text, obstacles.InTheWayOf(*text));
    return !IsEqual(before, PlacedBounds(*text));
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

Obstacles ObstaclesIn(const Document& document) {
    Obstacles obstacles;
    for (const auto& layer : document.layers) {
        std::vector<ObjectRef> objects;
        ListObjects(layer->objects, true, objects);
        std::ranges::copy(objects, std::back_inserter(obstacles.stack));
        std::erase_if(objects, std::not_fn(HasStandOff));
        if (objects.empty()) continue;
        std::set<const Layer*> shownWithIt;
        for (const auto& page : document.pages)
            if (std::ranges::count(page->layers, layer.get(), &PageLayer::layer))
                for (const PageLayer& other : page->layers) shownWithIt.insert(other.layer);
        for (const Layer* other : shownWithIt)
            std::ranges::copy(objects, std::back_inserter(obstacles.beside[other]));
    }
    return obstacles;
}

void UpdateWraps(const Document& document) {
    Repelling& repelling = State<Repelling>();
    auto& wrapped = repelling.wrapped[&document];
    const uint32_t undoCount = GetEditStamp().words[1];
    const bool wasUndone = std::exchange(repelling.undoCount, undoCount) != undoCount;
    // What was pasted has its own stand-off, but is no member of the document's link.
    const bool repels = FindDocumentLink(kRepelOwner, kStandOffKey) != kNoLink;
    if (!repels && wrapped.empty() && !wasUndone) return;
    const Obstacles obstacles = ObstaclesIn(document);
    std::erase_if(wrapped, [](const auto& known) { return !FindObject({known.first}); });
    const std::vector<ObjectRef> texts = TextsInOrderOfWrapping(obstacles.stack);
    if (wasUndone) std::ranges::for_each(texts, FollowShape);
    // What smart lines do then belongs to the act that this follows. There is none after an undo, also when a
    // text is only looked into then: what was undone must stay.
    const auto report = [&](ObjectRef text) {
        const Object* const object = FindObject(text);
        if (!object) return;
        const bool reopens = !wasUndone && !IsChangeOpen() && NewestChange() && RedoText().empty();
        if (reopens) ReopenLastChange();
        ReportFrame(*object);
        if (reopens) EndUndoableChange(kNoError);
    };
    bool haveMoved = true;
    for (int round = 0; haveMoved && round < kMostRounds; round++) {
        std::vector<ObjectRef> moved;
        for (const ObjectRef text : texts) {
            if (!UpdateText(text, obstacles, wrapped)) continue;
            moved.push_back(text);
            if (!wasUndone) report(text);
        }
        // Undo may have brought smart lines back to where these texts are by now.
        if (wasUndone) std::ranges::for_each(moved, report);
        haveMoved = !moved.empty();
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
