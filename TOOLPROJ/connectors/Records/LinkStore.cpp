#include "TOOLPROJ/connectors/Records/LinkStore.h"

#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/kits/owners/Owned.h"

namespace connectors {

namespace {

enum Variable : int32_t { kTableVariable = 0, kLinkVariable = 2 };

constexpr uint32_t kLinkFlags = kMsgObjectChangeBegin | kMsgObjectChangeTrack | kMsgObjectChangeEnd |
                                kMsgObjectsDuplicated | kMsgObjectReshapeBegin | kMsgObjectReshapeTrack |
                                kMsgObjectReshapeEnd | kMsgLinkedObjectEdited | kMsgLinkedObjectRemoved |
                                kMsgLinkedObjectDisposed | kMsgLinkedObjectOperation |
                                kMsgLinkedObjectsExchanged | kLinkIsCopiedInPart;

int32_t ValueOf(Variable key) {
    return host->GetVariableValue(host->FindModuleVariable(kToolCodeConnectors, key));
}

void SetValue(Variable key, int32_t value) {
    host->SetVariableValue(host->NewModuleVariable(kToolCodeConnectors, key, 0), value);
}

void JoinConnectorObjectLink(ObjectRef a, ObjectRef b) {
    const ObjectRef pair[] = {a, b};
    if (host->AddToObjectLink(ConnectorObjectLink(), 2, pair)) return;
    const LinkRef link = host->NewObjectLink(2, pair, kToolCodeConnectors, kLinkFlags, nullptr, 0);
    SetConnectorObjectLink(link == kNoLink ? LinkRef() : link);
}

// A rigid line on the end of a flexible one lets that stretch.
bool IsFlexible(const ConnectorRecord& record, ObjectRef attached) {
    return !IsRigid(record.linkType) || (IsConnector(attached) && !IsRigid(RecordOf(attached).linkType));
}

bool AddLink(ObjectRef line, ConnectorAnchor end) {
    const ConnectorRecord& record = RecordOf(line);
    const ObjectRef object = end == kAnchorStart ? record.startObject : record.endObject;
    if (!host->GetObjectHeader(object)) return false;
    const int16_t flexible = IsFlexible(record, object);
    const ConnectorLinkEntry entry =
        end == kAnchorStart ? ConnectorLinkEntry{record.startAnchor, end, flexible, 0, object, line, 0}
                            : ConnectorLinkEntry{end, record.endAnchor, flexible, 0, line, object, 0};
    const bool isStored = host->AddConnectorLink(&entry, EnsureLinkStore());
    JoinConnectorObjectLink(entry.objectA, entry.objectB);
    return isStored;
}

// The links to an object that is kept only for undo wait for it.
void DetachIfDeleted(ObjectRef object) {
    if (!hostGlobals->hostServices->pages->GetObjectLayer(object))
        host->DetachConnectorLinks(object, ConnectorLinkTable());
}

void AddObjectsWithin(ObjectRef object, std::vector<ObjectRef>& objects) {
    if (object != kSelection) objects.push_back(object);
    for (int32_t i = 0; i < host->CountMembers(object); ++i)
        AddObjectsWithin(host->GetMember(object, i), objects);
}

} // namespace

LinkTableRef ConnectorLinkTable() {
    return {ValueOf(kTableVariable)};
}

LinkRef ConnectorObjectLink() {
    return {ValueOf(kLinkVariable)};
}

void SetConnectorObjectLink(LinkRef link) {
    SetValue(kLinkVariable, link.value);
}

LinkTableRef EnsureLinkStore() {
    if (const LinkTableRef table = ConnectorLinkTable()) return table;
    // The record makes the host ask for the table when it saves the document.
    if (!host->GetDocResource(kToolCodeConnectors, 0)) host->NewDocResource(kToolCodeConnectors, 0);
    SetValue(kTableVariable, host->NewConnectorLinkTable().value);
    return ConnectorLinkTable();
}

void ClearLinkStore() {
    if (!ConnectorLinkTable()) return;
    host->DisposeConnectorLinkTable(ConnectorLinkTable());
    SetValue(kTableVariable, 0);
    if (const DocResourceRef record = host->GetDocResource(kToolCodeConnectors, 0))
        host->RemoveDocResource(record);
}

bool HasLinks(ObjectRef object) {
    return host->HasConnectorLinks(object, ConnectorLinkTable());
}

std::vector<ConnectorLinkEntry> CollectLinks(std::span<const ObjectRef> objects) {
    const OwnedObjectList list(host->NewObjectList());
    if (!list) return {};
    for (const ObjectRef object : objects) host->AddToObjectList(list.Get(), object);
    int32_t count = 0;
    const OwnedBlock<ConnectorLinkEntry> links(
        host->CollectConnectorLinks(list.Get(), ConnectorLinkTable(), &count));
    const ConnectorLinkEntry* const first = links;
    return {first, first + count};
}

std::vector<ObjectRef> ObjectsWithin(ObjectRef object) {
    std::vector<ObjectRef> objects;
    AddObjectsWithin(object, objects);
    return objects;
}

std::vector<ObjectRef> LinesAttachedTo(ObjectRef object) {
    std::vector<ObjectRef> lines;
    const LinkRef link = ConnectorObjectLink();
    for (int32_t i = 0; i < host->CountObjectLinkMembers(link); ++i)
        if (const ObjectRef line = host->GetObjectLinkMember(link, i); IsConnector(line))
            if (RecordOf(line).startObject == object || RecordOf(line).endObject == object)
                lines.push_back(line);
    return lines;
}

bool RegisterConnectorLinks(ObjectRef line) {
    const bool hasStart = AddLink(line, kAnchorStart);
    return RecordOf(line).endObject ? AddLink(line, kAnchorEnd) : hasStart;
}

void RelinkAfterEdit(ObjectRef line, const ConnectorRecord& before) {
    // The table forgets the links of other lines to this one too.
    host->ForgetConnectorLinks(line, ConnectorLinkTable());
    std::vector<ObjectRef> lines = LinesAttachedTo(line);
    lines.push_back(line);
    for (const ObjectRef each : lines) {
        const ConnectorRecord& record = RecordOf(each);
        if (each == line || record.startObject == line) AddLink(each, kAnchorStart);
        if (each == line || record.endObject == line) AddLink(each, kAnchorEnd);
        for (const ObjectRef object : {each, record.startObject, record.endObject}) DetachIfDeleted(object);
    }
    for (const ObjectRef dropped : {before.startObject, before.endObject})
        if (dropped && !IsConnector(dropped) && LinesAttachedTo(dropped).empty())
            host->RemoveFromObjectLink(ConnectorObjectLink(), 1, &dropped);
}

bool DetachLinksOf(ObjectRef object, bool isDeleted) {
    const LinkTableRef table = ConnectorLinkTable();
    bool isDone = true;
    for (const ObjectRef each : ObjectsWithin(object))
        isDone &=
            isDeleted ? host->DetachConnectorLinks(each, table) : host->ReattachConnectorLinks(each, table);
    return isDone;
}

bool DropLinksOf(ObjectRef object) {
    const bool isDone = DetachLinksOf(object, true);
    for (const ObjectRef each : ObjectsWithin(object)) host->ForgetConnectorLinks(each, ConnectorLinkTable());
    return isDone;
}

} // namespace connectors
