// The table of objects that are joined by connectors.
#include "Platform/Host/Document/Links/Connectors.h"

#include "Core/API/Streams.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Streams.h"

#include <algorithm>
#include <list>
#include <map>
#include <set>
#include <unordered_map>
#include <vector>

namespace {
struct Entry {
    ConnectorLinkEntry link;
    bool isDetachedA = false, isDetachedB = false; // it is back when both objects are
    std::list<Entry>::iterator self{};

    bool IsLive() const { return !isDetachedA && !isDetachedB; }
};

class LinkTable {
public:
    void Add(const ConnectorLinkEntry& link) {
        entries.push_back({link});
        entries.back().self = std::prev(entries.end());
        for (const ObjectRef object : {link.objectA, link.objectB})
            byObject[object.value].push_back(&entries.back());
    }

    // The entries of an object; none when it has no links.
    const std::vector<Entry*>& Of(ObjectRef object) const {
        static const std::vector<Entry*> none;
        const auto found = byObject.find(object.value);
        return found == byObject.end() ? none : found->second;
    }

    void Forget(ObjectRef object) {
        for (Entry* entry : std::vector<Entry*>(Of(object))) {
            for (const ObjectRef end : {entry->link.objectA, entry->link.objectB})
                std::erase(byObject[end.value], entry);
            entries.erase(entry->self);
        }
    }

    void Exchange(ObjectRef first, ObjectRef second) {
        std::set<Entry*> changed(Of(first).begin(), Of(first).end());
        changed.insert(Of(second).begin(), Of(second).end());
        for (Entry* entry : changed)
            for (ObjectRef* object : {&entry->link.objectA, &entry->link.objectB})
                if (*object == first)
                    *object = second;
                else if (*object == second)
                    *object = first;
        std::swap(byObject[first.value], byObject[second.value]);
    }

    std::vector<ConnectorLinkEntry> Live() const {
        std::vector<ConnectorLinkEntry> live;
        for (const Entry& entry : entries)
            if (entry.IsLive()) live.push_back(entry.link);
        return live;
    }

private:
    std::list<Entry> entries; // their addresses hold
    std::unordered_map<int32_t, std::vector<Entry*>> byObject;
};

struct LinkTables {
    std::map<int32_t, LinkTable> all;
    int32_t latest = 0;
};

LinkTable* Find(LinkTableRef reference) {
    auto& all = State<LinkTables>().all;
    const auto found = all.find(reference.value);
    return found == all.end() ? nullptr : &found->second;
}

LinkTableRef NewConnectorLinkTable() {
    LinkTables& tables = State<LinkTables>();
    tables.all[++tables.latest];
    return {tables.latest};
}

void DisposeConnectorLinkTable(LinkTableRef table) {
    State<LinkTables>().all.erase(table.value);
}

bool IsSameLink(const ConnectorLinkEntry& a, const ConnectorLinkEntry& b) {
    return a.objectA == b.objectA && a.objectB == b.objectB && a.anchorA == b.anchorA &&
           a.anchorB == b.anchorB;
}

bool AddConnectorLink(const ConnectorLinkEntry* link, LinkTableRef reference) {
    LinkTable* table = Find(reference);
    if (!table || link->objectA == link->objectB) return false;
    for (const Entry* entry : table->Of(link->objectA))
        if (entry->IsLive() && IsSameLink(entry->link, *link)) return false;
    table->Add(*link);
    return true;
}

bool HasConnectorLinks(ObjectRef object, LinkTableRef reference) {
    const LinkTable* table = Find(reference);
    return table &&
           std::ranges::any_of(table->Of(object), [](const Entry* entry) { return entry->IsLive(); });
}

ConnectorLinkEntry Turned(const ConnectorLinkEntry& link) {
    ConnectorLinkEntry turned = link;
    std::swap(turned.objectA, turned.objectB);
    std::swap(turned.anchorA, turned.anchorB);
    return turned;
}

Block<ConnectorLinkEntry> CollectConnectorLinks(const ObjectList* list, LinkTableRef reference,
                                                int32_t* count) {
    *count = 0;
    const LinkTable* table = Find(reference);
    if (!table) return nullptr;
    std::vector<ObjectRef> reached;
    for (int32_t i = 1; i <= CountObjectListItems(list); ++i) reached.push_back(GetObjectListItem(list, i));
    std::vector<ConnectorLinkEntry> links;
    std::set<const Entry*> seen;
    for (int32_t generation = 1; !reached.empty(); ++generation) {
        std::vector<ObjectRef> next;
        for (const ObjectRef object : reached)
            for (const Entry* entry : table->Of(object)) {
                if (!entry->IsLive() || !seen.insert(entry).second) continue;
                links.push_back(entry->link.objectA == object ? entry->link : Turned(entry->link));
                links.back().generation = generation;
                next.push_back(links.back().objectB);
            }
        reached = std::move(next);
    }
    if (links.empty()) return nullptr;
    Block<ConnectorLinkEntry> result;
    if (NewBlock(&result, int64_t(links.size() * sizeof(ConnectorLinkEntry))) != kNoError) return nullptr;
    std::ranges::copy(links, &result[0]);
    *count = int32_t(links.size());
    return result;
}

bool SetDetached(ObjectRef object, LinkTableRef reference, bool isDetached) {
    LinkTable* table = Find(reference);
    if (!table) return false;
    for (Entry* entry : table->Of(object))
        (entry->link.objectA == object ? entry->isDetachedA : entry->isDetachedB) = isDetached;
    return true;
}

bool DetachConnectorLinks(ObjectRef object, LinkTableRef table) {
    return SetDetached(object, table, true);
}

bool ReattachConnectorLinks(ObjectRef object, LinkTableRef table) {
    return SetDetached(object, table, false);
}

void ForgetConnectorLinks(ObjectRef object, LinkTableRef reference) {
    if (LinkTable* table = Find(reference)) table->Forget(object);
}

Status ExchangeLinkedObjects(LinkTableRef reference, ObjectRef first, ObjectRef second) {
    LinkTable* table = Find(reference);
    if (!table) return kBadParameter;
    table->Exchange(first, second);
    return kNoError;
}

int32_t GetConnectorLinksSize(LinkTableRef reference) {
    const LinkTable* table = Find(reference);
    const size_t count = table ? table->Live().size() : 0;
    return count == 0 ? 0 : int32_t(sizeof(int32_t) + count * sizeof(ConnectorLinkEntry));
}

// A count, then the entries, in the machine's byte order.
Status WriteConnectorLinks(LinkTableRef reference, StreamRef stream) {
    const LinkTable* table = Find(reference);
    if (!table) return kBadParameter;
    const std::vector<ConnectorLinkEntry> links = table->Live();
    const int32_t count = int32_t(links.size());
    if (const Status status = WriteStreamBytes(stream, &count, sizeof(count))) return status;
    return WriteStreamBytes(stream, links.data(), int32_t(links.size() * sizeof(ConnectorLinkEntry)));
}

Status ReadConnectorLinks(LinkTableRef reference, StreamRef stream) {
    LinkTable* table = Find(reference);
    int32_t count;
    if (!table) return kBadParameter;
    if (const Status status = ReadStreamBytes(stream, &count, sizeof(count))) return status;
    for (int32_t i = 0; i < count; ++i) {
        ConnectorLinkEntry link;
        if (const Status status = ReadStreamBytes(stream, &link, sizeof(link))) return status;
        if (MapInUse::Exists()) // objects of a document that is read have new references
            for (ObjectRef* end : {&link.objectA, &link.objectB}) *end = MapObjectReference({}, *end);
        if (link.objectA != kNoObject && link.objectB != kNoObject && link.objectA != link.objectB)
            table->Add(link);
    }
    return kNoError;
}

template <class Integer> void Swap(Integer& value) {
    auto* const bytes = reinterpret_cast<uint8_t*>(&value);
    std::reverse(bytes, bytes + sizeof(value));
}

void SwapConnectorLinks(LinkTableRef reference) {
    LinkTable* table = Find(reference);
    if (!table) return;
    LinkTable swapped;
    for (ConnectorLinkEntry link : table->Live()) {
        for (int16_t* value : {&link.anchorA, &link.anchorB, &link.flexible, &link.reserved}) Swap(*value);
        for (int32_t* value : {&link.objectA.value, &link.objectB.value, &link.generation}) Swap(*value);
        swapped.Add(link);
    }
    *table = std::move(swapped);
}
} // namespace

void BuildConnectors(LinkProcs& procs) {
    procs.NewConnectorLinkTable = NewConnectorLinkTable;
    procs.DisposeConnectorLinkTable = DisposeConnectorLinkTable;
    procs.AddConnectorLink = AddConnectorLink;
    procs.HasConnectorLinks = HasConnectorLinks;
    procs.CollectConnectorLinks = CollectConnectorLinks;
    procs.DetachConnectorLinks = DetachConnectorLinks;
    procs.ReattachConnectorLinks = ReattachConnectorLinks;
    procs.ForgetConnectorLinks = ForgetConnectorLinks;
    procs.ExchangeLinkedObjects = ExchangeLinkedObjects;
    procs.GetConnectorLinksSize = GetConnectorLinksSize;
    procs.WriteConnectorLinks = WriteConnectorLinks;
    procs.ReadConnectorLinks = ReadConnectorLinks;
    procs.SwapConnectorLinks = SwapConnectorLinks;
}
