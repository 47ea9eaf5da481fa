// What belongs to an object goes to those that take its place.
#include "Core/API/LinkSuite.h"
#include "Core/API/ObjectHeirs.h"
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

namespace {
// The links of its owner say what an object is itself: the text on a path, the line between two others.
bool IsAboutItself(const Object& object, LinkRef link) {
    const OwnerCode owner = GetObjectLinkOwner(link);
    return PlainKind(object) == kObjKindText ? owner == kToolCodeTextkit
                                             : PlainKind(object) == kObjKindTool && owner == object.owner;
}

class LinkMove : public UndoRecord {
public:
    LinkMove(ObjectRef from, ObjectRef to, const std::vector<LinkRef>& links) : from(from), to(to) {
        for (const LinkRef link : links)
            moved.push_back({link, GetObjectLinkOwner(link), GetObjectLinkKey(link)});
        Redo();
    }
    void Undo() override { MoveLinks(to, from, MovedOnesOf(to)); }
    void Redo() override { MoveLinks(from, to, MovedOnesOf(from)); }

private:
    struct MovedLink {
        LinkRef reference;
        OwnerCode owner;
        int16_t key;
    };

    // An owner that has undone and redone its own act in the meantime has made a new link for the old one.
    std::vector<LinkRef> MovedOnesOf(ObjectRef object) {
        const std::vector<LinkRef> present = LinksAmong({&object, 1});
        std::vector<LinkRef> references;
        for (MovedLink& link : moved) {
            const auto isNewOne = [&](LinkRef other) {
                return GetObjectLinkOwner(other) == link.owner && GetObjectLinkKey(other) == link.key &&
                       !std::ranges::count(moved, other, &MovedLink::reference);
            };
            if (!std::ranges::count(present, link.reference))
                if (const auto found = std::ranges::find_if(present, isNewOne); found != present.end())
                    link.reference = *found;
            references.push_back(link.reference);
        }
        return references;
    }

    ObjectRef from, to;
    std::vector<MovedLink> moved;
};

void PassOnTo(ObjectRef heir, ObjectRef object, const std::vector<LinkRef>& links) {
    if (links.empty()) return;
    RecordUndo(std::make_unique<LinkMove>(object, heir, links));
    if (!IsEqual(PlacedBounds(*FindObject(object)), PlacedBounds(*FindObject(heir))))
        ReportObjectOperation(heir, kOperationGeometry);
}

ObjectRef Largest(std::span<const ObjectRef> pieces) {
    return *std::ranges::max_element(pieces, {}, [](ObjectRef piece) {
        const FixedRect bounds = PlacedBounds(*FindObject(piece));
        return ToPoints(Subtract(bounds.right, bounds.left)) * ToPoints(Subtract(bounds.bottom, bounds.top));
    });
}

// Each piece gets its own copy of what an object has by itself, and holds the smart lines that end at it.
void PassOnToPieces(ObjectRef object, std::span<const ObjectRef> pieces, std::span<const LinkRef> links) {
    std::vector<ObjectPair> pairs;
    for (const ObjectRef piece : pieces) pairs.push_back({object, piece});
    LinkMessageParams params{};
    params.object = object;
    params.other = kNoObject;
    params.isReal = 1;
    params.pairCount = int32_t(pairs.size());
    params.pairs = pairs.data();
    for (const uint32_t message : {kMsgObjectsDuplicated, kMsgLinkedObjectsExchanged})
        ReportTo(links, message, params);
    TellFollowers(&Follower::ObjectSplit, object, pieces);
}
} // namespace

void PassOnBelongings(ObjectRef reference, const ObjectRef* heirs, int32_t count) {
    const Object* const object = FindObject(reference);
    if (!object || count < 1) return;
    for (int32_t i = 0; i < count; ++i) {
        CopyWholeLook(*object, *FindObject(heirs[i]));
        InvalidateObject(heirs[i], false);
        if (PlainKind(*object) != kObjKindText) continue;
        PassOnTextUrlParams urls{reference, heirs[i]};
        CallTool(FindToolIndex(kToolCodeLinks), nullptr, kMsgPassOnTextUrl, &urls);
    }
    TellFollowers(&Follower::ObjectGivesWay, reference);
    std::vector<LinkRef> links;
    if (object->extras) links = object->extras->links;
    std::erase_if(links, [&](LinkRef link) { return IsAboutItself(*object, link); });
    if (links.empty()) return;
    if (count == 1) return PassOnTo(heirs[0], reference, links);

    // A text that fills a shape can only go on in one piece.
    const std::span pieces(heirs, size_t(count));
    const auto isOfText = [](LinkRef link) {
        return GetObjectLinkOwner(link) == kToolCodeTextkit && GetObjectLinkKey(link) == kWrapLinkKey;
    };
    const auto others = std::stable_partition(links.begin(), links.end(), isOfText);
    PassOnToPieces(reference, pieces, {others, links.end()});
    PassOnTo(Largest(pieces), reference, {links.begin(), others});
}

static std::string UrlOf(ObjectRef object) {
    UrlToolParams request{};
    request.object = object;
    CallTool(FindToolIndex(kToolCodeLinks), nullptr, kMsgCallUrlTool, &request);
    const std::string url = request.urls ? &Block<char>(request.urls)[0] : "";
    for (const AnyBlock block : {request.urls, request.areas, request.more}) DisposeBlock(block);
    return url;
}

void PassOnUrl(ObjectRef group, std::vector<ObjectRef> members) {
    const std::string url = UrlOf(group);
    if (url.empty()) return;
    std::erase_if(members, [](ObjectRef member) { return !UrlOf(member).empty(); });
    SelectObjects(members);
    AttachUrlParams request{url.c_str()};
    CallTool(FindToolIndex(kToolCodeLinks), nullptr, kMsgAttachUrl, &request);
}

void BuildPassingOn() {
    HostSuite<HeirSuite>(HeirSuite::kName, 1).PassOnBelongings = PassOnBelongings;
}
