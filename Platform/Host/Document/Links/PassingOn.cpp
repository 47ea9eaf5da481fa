// What belongs to an object goes to those that take its place.
#include "Core/API/LinkSuite.h"
#include "Core/API/ObjectHeirs.h"
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Followers.h"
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
    LinkMove(ObjectRef from, ObjectRef to, std::vector<LinkRef> links)
        : from(from), to(to), links(std::move(links)) {
        Redo();
    }
    void Undo() override { MoveLinks(to, from, links); }
    void Redo() override { MoveLinks(from, to, links); }

private:
    ObjectRef from, to;
    std::vector<LinkRef> links;
};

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
    if (count > 1) return PassOnToPieces(reference, {heirs, size_t(count)}, links);
    RecordUndo(std::make_unique<LinkMove>(reference, heirs[0], std::move(links)));
    if (!IsEqual(PlacedBounds(*object), PlacedBounds(*FindObject(heirs[0]))))
        ReportObjectOperation(heirs[0], kOperationGeometry);
}

void BuildPassingOn() {
    HostSuite<HeirSuite>(HeirSuite::kName, 1).PassOnBelongings = PassOnBelongings;
}
