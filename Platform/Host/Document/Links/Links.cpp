#include "Platform/Host/Document/Links/Links.h"

#include "Platform/Host/Document/Links/Reports.h"

#include "Core/API/Connectors.h"
#include "Core/API/CurveText.h"
#include "Core/API/Links.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Links/Connectors.h"
#include "Platform/Host/Document/Links/CurveChains.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
struct Links {
    std::map<int32_t, ObjectLink> all;
    int32_t latest = 0;
    ~Links() {
        for (auto& [number, link] : all) DisposeBlock(link.data);
    }
};

ObjectLink* FindLink(LinkRef reference) {
    auto& all = State<Links>().all;
    const auto found = all.find(reference.value);
    return found == all.end() ? nullptr : &found->second;
}

void Leave(Object& object, LinkRef link) {
    if (object.extras) std::erase(object.extras->links, link);
}

// An object may stand in a link twice, but knows of it once.
void Join(ObjectLink& link, ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object) return;
    link.members.push_back(reference);
    std::vector<LinkRef>& links = ExtrasOf(*object).links;
    if (links.empty() || links.back() != link.reference) links.push_back(link.reference);
}

bool IsMember(const ObjectLink& link, ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->extras && std::ranges::count(object->extras->links, link.reference) > 0;
}
} // namespace

LinkRef NewObjectLink(int32_t count, const ObjectRef* objects, OwnerCode owner, uint32_t flags, AnyBlock data,
                      int16_t key) {
    Links& links = State<Links>();
    const LinkRef reference{++links.latest};
    ObjectLink& link = links.all[reference.value] = {reference, owner, key, flags, true, {}, {}, 0};
    if (data) {
        const int32_t size = GetBlockSize(data);
        if (NewBlock(&link.data, size) != kNoError) {
            links.all.erase(reference.value);
            return kNoLink;
        }
        MoveBytes(data, link.data, size);
        link.dataSize = size;
    }
    for (int32_t i = 0; i < count; ++i) Join(link, objects[i]);
    return reference;
}

bool AddToObjectLink(LinkRef reference, int32_t count, const ObjectRef* objects) {
    ObjectLink* link = FindLink(reference);
    if (!link) return false;
    for (int32_t i = 0; i < count; ++i)
        if (!IsMember(*link, objects[i])) Join(*link, objects[i]);
    return true;
}

void RemoveFromObjectLink(LinkRef reference, int32_t count, const ObjectRef* objects) {
    ObjectLink* link = FindLink(reference);
    if (!link) return;
    for (int32_t i = 0; i < count; ++i) {
        std::erase(link->members, objects[i]);
        if (Object* object = FindObject(objects[i])) Leave(*object, reference);
    }
}

void RemoveObjectLink(LinkRef reference) {
    ObjectLink* link = FindLink(reference);
    if (!link) return;
    for (const ObjectRef member : link->members)
        if (Object* object = FindObject(member)) Leave(*object, reference);
    DisposeBlock(link->data);
    State<Links>().all.erase(reference.value);
    SendNotification(kNotifyObjectLinkDisposed, &reference);
}

static void DeactivateObjectLink(LinkRef reference) {
    if (ObjectLink* link = FindLink(reference)) link->isActive = false;
}

static void ActivateObjectLink(LinkRef reference) {
    if (ObjectLink* link = FindLink(reference)) link->isActive = true;
}

bool IsObjectLinkActive(LinkRef reference) {
    const ObjectLink* link = FindLink(reference);
    return link && link->isActive;
}

OwnerCode GetObjectLinkOwner(LinkRef reference) {
    const ObjectLink* link = FindLink(reference);
    return link ? link->owner : 0;
}

int16_t GetObjectLinkKey(LinkRef reference) {
    const ObjectLink* link = FindLink(reference);
    return link ? link->key : int16_t(0);
}

int32_t CountObjectLinkMembers(LinkRef reference) {
    const ObjectLink* link = FindLink(reference);
    return link ? int32_t(link->members.size()) : 0;
}

ObjectRef GetObjectLinkMember(LinkRef reference, int32_t index) {
    const ObjectLink* link = FindLink(reference);
    return link && size_t(index) < link->members.size() ? link->members[size_t(index)] : kNoObject;
}

void* GetObjectLinkData(LinkRef reference) {
    const ObjectLink* link = FindLink(reference);
    return link ? static_cast<void*>(link->data) : nullptr;
}

int32_t GetObjectLinkDataSize(LinkRef reference) {
    const ObjectLink* link = FindLink(reference);
    return link ? link->dataSize : 0;
}

Status ResizeObjectLinkData(LinkRef reference, int32_t size) {
    ObjectLink* link = FindLink(reference);
    if (!link || size < 0) return kBadParameter;
    if (const Status status = ResizeBlock(&link->data, size)) return status;
    if (size > link->dataSize) ZeroBytes(&link->data[link->dataSize], size - link->dataSize);
    link->dataSize = size;
    return kNoError;
}

int32_t CountObjectLinks(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->extras ? int32_t(object->extras->links.size()) : 0;
}

LinkRef GetNthObjectLink(ObjectRef reference, int32_t index) {
    return size_t(index) < size_t(CountObjectLinks(reference))
               ? FindObject(reference)->extras->links[size_t(index)]
               : kNoLink;
}

LinkRef FindObjectLink(ObjectRef reference, OwnerCode owner, int16_t key) {
    const Object* object = FindObject(reference);
    if (!object || !object->extras) return kNoLink;
    for (const LinkRef link : object->extras->links)
        if (const ObjectLink* found = FindLink(link); found && found->owner == owner && found->key == key)
            return link;
    return kNoLink;
}

static void Send(LinkRef reference, uint32_t message, LinkMessageParams& params) {
    const ObjectLink* link = FindLink(reference);
    if (!link || !link->isActive || !(link->flags & message & ~kLinkMessages)) return;
    params.link = reference;
    params.key = link->key;
    if (IsCurveChain(link->owner, link->key)) return TellCurveChain(message, params);
    if (const int16_t tool = FindToolIndex(link->owner); tool >= 0) CallTool(tool, nullptr, message, &params);
}

// Once for each link.
static void SendToAll(std::vector<LinkRef> links, uint32_t message, LinkMessageParams& params) {
    std::ranges::sort(links, {}, &LinkRef::value);
    links.erase(std::unique(links.begin(), links.end()), links.end());
    for (const LinkRef link : links) Send(link, message, params);
}

static void TransferObjectLinks(ObjectRef from, ObjectRef to) {
    if (const Object* source = FindObject(from); source && source->extras)
        MoveLinks(from, to, source->extras->links);
}

ObjectRef GetNextObject(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->extras && FindObject(object->extras->next) ? object->extras->next : kNoObject;
}

namespace {
void SetNextObject(ObjectRef reference, ObjectRef next) {
    if (Object* object = FindObject(reference)) ExtrasOf(*object).next = next;
}

void ListLinks(const Object& object, std::vector<LinkRef>& links) {
    if (object.extras) links.insert(links.end(), object.extras->links.begin(), object.extras->links.end());
    if (object.members)
        for (const Object& member : *object.members) ListLinks(member, links);
}

// To the owners of all active links that an object or the selection, or a member of it, takes part in, if
// they asked for it. The object may be gone afterwards.
void Report(ObjectRef reference, uint32_t message, LinkMessageParams params) {
    if (State<Links>().all.empty() || hostGlobals->changeTrackingOff) return;
    std::vector<LinkRef> links;
    if (const Document* document = CurrentDocument(); document && reference == kSelection)
        for (const Object& object : document->selection) ListLinks(object, links);
    else if (const Object* object = FindObject(reference))
        ListLinks(*object, links);
    params.object = reference;
    params.isReal = 1;
    SendToAll(std::move(links), message, params);
}

// Each owner gets the pairs of its own links.
void ReportCopies(const std::vector<ObjectPair>& pairs) {
    for (const auto& [original, copy] : pairs) {
        const Object* object = FindObject(original);
        if (!object || PlainKind(*object) != kObjKindTool) continue;
        ObjectCopiedParams params{original, copy, false};
        SendObjectMessage(original, kMsgObjectCopied, &params);
    }
    if (State<Links>().all.empty()) return;
    LinkMessageParams params{};
    params.isReal = 1;
    params.pairCount = int32_t(pairs.size());
    params.pairs = pairs.data();
    std::vector<LinkRef> links;
    for (const ObjectPair& pair : pairs)
        if (const Object* object = FindObject(pair.original); object && object->extras)
            links.insert(links.end(), object->extras->links.begin(), object->extras->links.end());
    SendToAll(std::move(links), kMsgObjectsDuplicated, params);
}

void ReportGone(Object& object) {
    const ObjectRef reference = object.reference;
    if (PlainKind(object) == kObjKindTool)
        SendObjectMessage(reference, kMsgReleaseObjectData, &object.reference);
    if (object.extras) {
        LinkMessageParams params{};
        params.object = reference;
        params.isReal = 1;
        for (const LinkRef link : std::vector<LinkRef>(object.extras->links))
            Send(link, kMsgLinkedObjectDisposed, params);
    }
    if (!object.members) return;
    std::vector<ObjectRef> members;
    ListObjects(*object.members, false, members);
    for (const ObjectRef member : members)
        if (Object* found = FindObject(member)) ReportGone(*found);
}

// Links without members go.
void LeaveLinks(Object& object) {
    if (!object.extras) return;
    const ObjectRef reference = object.reference;
    for (const LinkRef link : std::vector<LinkRef>(object.extras->links)) {
        RemoveFromObjectLink(link, 1, &reference);
        if (const ObjectLink* left = FindLink(link); left && left->members.empty()) RemoveObjectLink(link);
    }
}

class LinkedObjects : public Follower {
    void ObjectReported(ObjectRef object, uint32_t message, const LinkMessageParams& params) override {
        Report(object, message, params);
    }
    void ObjectsCopied(const std::vector<ObjectPair>& pairs) override { ReportCopies(pairs); }
    void ObjectGone(Object& object) override { ReportGone(object); }
    void ObjectFreed(Object& object) override { LeaveLinks(object); }
} linkedObjects;
} // namespace

void ReportTo(std::span<const LinkRef> links, uint32_t message, LinkMessageParams params) {
    SendToAll({links.begin(), links.end()}, message, params);
}

void MoveLinks(ObjectRef from, ObjectRef to, std::vector<LinkRef> moved) {
    Object* source = FindObject(from);
    Object* target = FindObject(to);
    if (!source || !target || !source->extras) return;
    for (const LinkRef reference : moved) {
        ObjectLink* link = FindLink(reference);
        Leave(*source, reference);
        if (!link) continue;
        std::vector<LinkRef>& links = ExtrasOf(*target).links;
        if (std::ranges::find(links, reference) != links.end()) {
            std::erase(link->members, from);
        } else {
            std::ranges::replace(link->members, from, to);
            links.push_back(reference);
        }
    }
    LinkMessageParams params{};
    params.object = from;
    params.other = to;
    params.isReal = 1;
    SendToAll(std::move(moved), kMsgLinkedObjectsExchanged, params);
}

std::vector<LinkRef> LinksAmong(std::span<const ObjectRef> objects) {
    std::vector<LinkRef> links;
    for (const ObjectRef reference : objects)
        if (const Object* object = FindObject(reference); object && object->extras)
            links.insert(links.end(), object->extras->links.begin(), object->extras->links.end());
    std::ranges::stable_sort(links, {}, &LinkRef::value);
    links.erase(std::unique(links.begin(), links.end()), links.end());
    return links;
}

LinkRef FindDocumentLink(OwnerCode owner, int16_t key) {
    for (const auto& [number, link] : State<Links>().all)
        if (link.owner == owner && link.key == key && !link.members.empty())
            if (const Object* member = FindObject(link.members[0]);
                member && member->document == CurrentDocument())
                return link.reference;
    return kNoLink;
}

std::span<const ObjectRef> MembersOf(LinkRef reference) {
    const ObjectLink* link = FindLink(reference);
    return link ? link->members : std::span<const ObjectRef>();
}

void RemoveLinksOf(const Document& document) {
    std::vector<LinkRef> links;
    for (const auto& [number, link] : State<Links>().all) {
        const auto liesThere = [&](ObjectRef member) {
            const Object* object = FindObject(member);
            return object && object->document == &document;
        };
        if (!std::ranges::any_of(link.members, liesThere)) continue;
        links.push_back(link.reference);
        for (const ObjectRef member : link.members)
            if (liesThere(member)) ExtrasOf(*FindObject(member)).links.clear();
    }
    for (const LinkRef link : links) RemoveObjectLink(link);
}

void WriteLinks(ObjectWriter& writer, PartialLinks partial) {
    std::vector<const ObjectLink*> links;
    for (const LinkRef reference : LinksAmong(writer.Objects()))
        if (const ObjectLink* link = FindLink(reference)) links.push_back(link);
    const auto isWritten = [&](ObjectRef member) { return writer.IsWritten(member); };
    if (partial == PartialLinks::kLeftOut)
        std::erase_if(links, [&](const ObjectLink* link) {
            return !(link->flags & kLinkIsCopiedInPart) && !std::ranges::all_of(link->members, isWritten);
        });
    writer.Count(links.size());
    for (const ObjectLink* each : links) {
        const ObjectLink& link = *each;
        writer.Value(link.owner);
        writer.Value(link.key);
        writer.Value(link.flags);
        writer.Value(link.isActive);
        writer.Count(link.members.size());
        for (const ObjectRef member : link.members) writer.Value(member);
        writer.Block({static_cast<const uint8_t*>(link.data), size_t(link.dataSize)});
    }
}

std::vector<LinkRef> ReadLinks(ObjectReader& reader) {
    std::vector<LinkRef> links;
    reader.Each([&] {
        const auto owner = reader.Value<OwnerCode>();
        const auto key = reader.Value<int16_t>();
        const auto flags = reader.Value<uint32_t>();
        const bool isActive = reader.Flag();
        std::vector<ObjectRef> members;
        reader.Each([&] { members.push_back(reader.objects.Find(reader.Value<ObjectRef>())); });
        std::erase_if(members, [](ObjectRef member) { return !FindObject(member); });
        std::vector<uint8_t> data = reader.CopiedBlock();
        if (!reader.IsGood() || members.empty()) return;
        SwapOwnersRecord(reader, owner, kMsgSwapLinkData, data);
        const OwnerCode module = IsCurveChain(owner, key) ? kToolCodePathtext : owner;
        if (!data.empty() && reader.ToolOf(module) < 0) reader.absentWithReferences.insert(module);
        const LinkRef link =
            NewObjectLink(int32_t(members.size()), members.data(), owner, flags, nullptr, key);
        if (!isActive) DeactivateObjectLink(link);
        links.push_back(link);
        if (data.empty()) return;
        if (ResizeObjectLinkData(link, int32_t(data.size())) == kNoError)
            std::ranges::copy(data, static_cast<uint8_t*>(GetObjectLinkData(link)));
        else
            reader.Fail();
    });
    return links;
}

void ReportReadLinks(const std::vector<LinkRef>& links, const ObjectReader& reader) {
    for (const LinkRef link : links) {
        const bool isChain = IsCurveChain(GetObjectLinkOwner(link), GetObjectLinkKey(link));
        const OwnerCode owner = isChain ? kToolCodePathtext : GetObjectLinkOwner(link);
        const int16_t tool = FindToolIndex(owner);
        if (tool < 0) continue;
        const ObjectMap& map = reader.ObjectsOf(owner);
        const MapInUse inUse(map);
        ObjectLinkReadParams params{link, {1}, int32_t(map.Pairs().size()), map.Pairs().data()};
        if (isChain)
            RemapCurveChain(params);
        else
            CallTool(tool, nullptr, kMsgObjectLinkRead, &params);
    }
}

void BuildLinks(HostProcs& procs) {
    procs.NewObjectLink = NewObjectLink;
    procs.AddToObjectLink = AddToObjectLink;
    procs.RemoveFromObjectLink = RemoveFromObjectLink;
    procs.RemoveObjectLink = RemoveObjectLink;
    procs.DeactivateObjectLink = DeactivateObjectLink;
    procs.ActivateObjectLink = ActivateObjectLink;
    procs.IsObjectLinkActive = IsObjectLinkActive;
    procs.GetObjectLinkOwner = GetObjectLinkOwner;
    procs.GetObjectLinkKey = GetObjectLinkKey;
    procs.CountObjectLinkMembers = CountObjectLinkMembers;
    procs.GetObjectLinkMember = GetObjectLinkMember;
    procs.GetObjectLinkData = GetObjectLinkData;
    procs.GetObjectLinkDataSize = GetObjectLinkDataSize;
    procs.ResizeObjectLinkData = ResizeObjectLinkData;
    procs.CountObjectLinks = CountObjectLinks;
    procs.GetNthObjectLink = GetNthObjectLink;
    procs.FindObjectLink = FindObjectLink;
    procs.TransferObjectLinks = TransferObjectLinks;
    procs.GetNextObject = GetNextObject;
    procs.SetNextObject = SetNextObject;
    BuildConnectors(procs);
    Follow(linkedObjects);
    BuildPassingOn();
}
