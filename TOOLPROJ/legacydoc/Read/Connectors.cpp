// Connectors, which are rebuilt last, when the objects that they join are there.
#include "Core/API/Connectors.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
std::optional<ObjectRecord> FindPortsRecord(const LegacyDocState& state, const ObjectRecord& record) {
    for (const int16_t number : state.GetChain(record))
        if (const auto attached = state.GetLegacyObject(number);
            attached && attached->owner == kOwnerConnector)
            return attached;
    return std::nullopt;
}

// Where on an object a connector ends. An object with a single port has it for every connector.
std::optional<int16_t> FindPort(const LegacyDocState& state, int16_t joined, int16_t connector) {
    const std::optional<ObjectRecord> record = state.GetLegacyObject(joined);
    const std::optional<ObjectRecord> ports = record ? FindPortsRecord(state, *record) : std::nullopt;
    if (!ports) return std::nullopt;
    FieldReader data = state.GetLegacyObjectData(*ports);
    const auto count = data.Get<int16_t>();
    for (int16_t i = 0; i < count; ++i) {
        int16_t key, port;
        if (!data.Skip(2)(key, port).IsWhole()) break;
        if (key == connector || count == 1) return int16_t(state.isMacFile ? port >> 8 : port);
    }
    return std::nullopt;
}

// An end that joins nothing stays 0.
bool Join(const Reader& reader, int16_t connector, int16_t joined, ObjectRef& object,
          ConnectorAnchor& anchor) {
    if (!joined) return true;
    const auto found = reader.convertedObjectMap.find(joined);
    const std::optional<int16_t> port = FindPort(reader.state, joined, connector);
    if (found == reader.convertedObjectMap.end() || !port || *port < kAnchorStart || *port > kAnchorEnd)
        return false;
    if (!host->GetObjectKind(found->second)) return false; // it was a part of something that was left out
    object = found->second;
    anchor = *port;
    return true;
}

// As the objects at its ends have been.
void ScaleConnector72of75(ConnectorRecord& connector, const FixedRect& frame) {
    for (ZVFixedPoint* point : {&connector.startPoint, &connector.endPoint})
        *point = {Scale72of75(point->v), Scale72of75(point->h)};
    connector.bounds = Scale72of75(connector.bounds);
    if (connector.linkType == kLinkFixedLength) connector.fixedLength = Scale72of75(connector.fixedLength);
    const FixedRect scaled = Scale72of75(frame);
    host->SetObjectFrame(connector.lineObject, &scaled);
}

bool ConvertConnector(Reader& reader, int16_t number, ObjectRef object) {
    const ObjectRecord record = reader.state.GetLegacyObject(number).value_or(ObjectRecord());
    FieldReader data = reader.state.GetLegacyObjectData(record);
    ConnectorRecord connector{};
    FixedRect& bounds = connector.bounds;
    int16_t start, end, type;
    data(connector.startPoint, connector.endPoint, bounds.top, bounds.left, bounds.bottom, bounds.right);
    data.Skip(2)(start, end, type, connector.constraint);
    if (!data.IsWhole() || !Join(reader, number, start, connector.startObject, connector.startAnchor) ||
        !Join(reader, number, end, connector.endObject, connector.endAnchor))
        return false;
    connector.lineObject = object;
    connector.linkType = type >= 0 && type < kLinkKinked ? ConnectorLinkType(type + 1) : kLinkBasic;
    if (reader.guideUnitFlag) ScaleConnector72of75(connector, reader.state.GetRecordBounds(record));
    host->SetObjectInfo(object, int32_t(kToolCodeConnectors), kInfoOwner);
    if (host->SetObjectPrivateData(object, &connector, sizeof connector)) return false;
    RelinkConnectorParams params{object, connector.startObject, connector.endObject, 0};
    if (start || end) host->SendNotification(kNotifyRelinkConnector, &params);
    return ApplyPenAndFill(reader, record, object) == Outcome::Done &&
           ApplyPenAndShape(reader, record, object);
}
} // namespace

void RememberConnectableObject(Reader& reader, int16_t number, const ObjectRecord& record, ObjectRef object) {
    if (record.chain && FindPortsRecord(reader.state, record))
        reader.convertedObjectMap.emplace(number, object);
}

void RelinkConnectors(Reader& reader) {
    if (!reader.connectorMap.empty()) reader.NeedTool(kToolCodeConnectors);
    for (const auto& [number, object] : reader.connectorMap) {
        if (!host->GetObjectKind(object) || ConvertConnector(reader, number, object)) continue;
        host->DisposeObject(object);
        reader.foundUnrecognised = true;
    }
}
