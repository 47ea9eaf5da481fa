// The walk through layers and groups, and the choice of a converter for each record.
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
void ScaleObject72of75(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindGroup) {
        for (int32_t i = 0; i < host->CountMembers(object); ++i)
            ScaleObject72of75(host->GetMember(object, i));
        host->UpdateGroupBounds(object);
        return;
    }
    // The frame of a line is its two ends.
    const bool isLine = kind == kObjKindLine && !host->GetObjectMatrix(object, nullptr);
    FixedRect old;
    (isLine ? host->GetObjectLocalBounds : host->GetObjectPlacedBounds)(object, &old);
    const FixedRect scaled = Scale72of75(old);
    if (kind == kObjKindText)
        host->MoveObjectBy(object, scaled.left - old.left, scaled.top - old.top);
    else if (isLine)
        host->SetObjectFrame(object, &scaled);
    else
        host->FitObjectToRect(object, &scaled);
}

// Converts a record that a layer or a group lists, unless another one has listed it before.
Converted Visit(Reader& reader, int16_t number, const ObjectRecord* fillSource = nullptr) {
    std::optional<ObjectRecord> record = reader.state.GetLegacyObject(number);
    if (!record) {
        reader.foundUnrecognised = true;
        return Outcome::Unrecognised;
    }
    if (reader.visited[size_t(number)]) return Outcome::Skipped;
    reader.visited[size_t(number)] = true;
    if (fillSource) record->fillPattern = fillSource->fillPattern;
    if (!reader.progress.CountObject()) return Outcome::Failed;
    reader.progress.ShowObjectProgress(number);
    return ConvertRecord(reader, number, *record);
}

void AppendToChain(LegacyDocState& state, int16_t number, int16_t next) {
    std::optional<ObjectRecord> record = state.GetLegacyObject(number);
    if (!record) return;
    if (const std::vector<int16_t> chain = state.GetChain(*record); !chain.empty()) {
        number = chain.back();
        record = state.GetLegacyObject(number);
    }
    if (!record) return;
    record->chain = next;
    state.PutLegacyObject(number, *record);
}

// The first member of a fill group isn't drawn. Its gradient or hatch goes to all that have none.
std::optional<ObjectRecord> HandFillOn(Reader& reader, std::vector<int16_t>& members) {
    LegacyDocState& state = reader.state;
    const std::optional<ObjectRecord> source = state.GetLegacyObject(members.front());
    members.erase(members.begin());
    if (!source || !GetFillChainCode(state, *source)) return std::nullopt;
    for (const int16_t number : members) {
        const std::optional<ObjectRecord> member = state.GetLegacyObject(number);
        if (!member || reader.visited[size_t(number)] || GetFillChainCode(state, *member)) continue;
        AppendToChain(state, number, source->chain);
    }
    return source;
}

Outcome ConvertGroup(Reader& reader, const ObjectRecord& record, ObjectRef group) {
    std::optional<std::vector<int16_t>> members = reader.state.GetGroupMembers(record);
    if (!members || reader.groupDepth >= kDeepestNesting) return Outcome::Unrecognised;
    if (members->empty()) {
        constexpr FixedRect kStandIn{0, 0, 10 * kFixedOne, 10 * kFixedOne};
        host->SetObjectKind(kObjKindRect, group);
        host->SetObjectFrame(group, &kStandIn);
        return Outcome::Done;
    }
    const ReplacedValue depth(reader.groupDepth, reader.groupDepth + 1);
    std::optional<ObjectRecord> fillSource;
    if (record.flags & kRecordIsFillGroup) fillSource = HandFillOn(reader, *members);
    for (const int16_t number : *members) {
        const Converted member = Visit(reader, number, fillSource ? &*fillSource : nullptr);
        if (member.outcome == Outcome::Failed) return Outcome::Failed;
        for (const ObjectRef object : {member.object, member.companion})
            if (object != kNoObject) hostGlobals->hostServices->groups->InsertGroupMember(group, object, -1);
    }
    return host->CountMembers(group) > 0 ? Outcome::Done : Outcome::Skipped;
}

std::optional<ObjectRecord> LinkedRecord(const Reader& reader, const ObjectRecord& record, int16_t type) {
    const std::optional<ObjectRecord> linked = reader.state.GetLegacyObject(record.link);
    return linked && linked->type == type ? linked : std::nullopt;
}

// A polygon that stands for an arc holds the whole sector. Its fill takes all of that, and its outline leaves
// out the way to the centre and back.
Converted ConvertSector(Reader& reader, const ObjectRecord& record, ObjectRef outline) {
    constexpr int32_t kPointsOfRadii = 4;
    ObjectRecord part = record;
    part.penPattern = 0;
    part.link = 0;
    const Converted inside = ConvertByType(reader, 0, part);
    part = record;
    if (inside) part.fillPattern = 0;
    Converted whole = KeepIfDone(outline, ConvertPolygon(reader, part, outline, inside ? kPointsOfRadii : 0));
    if (whole)
        whole.companion = inside.object;
    else
        DisposeConverted(inside);
    return whole;
}

Converted MakeByType(Reader& reader, int16_t number, const ObjectRecord& record) {
    if (record.type >= kTypeFirstReserved) return Outcome::Skipped;
    if (record.type == kObjKindText) return ConvertLegacyText(reader, number, record);
    const auto convert = [&](auto converter) -> Converted {
        const ObjectRef object = NewObjectOfRecord(reader, record, record.type);
        return object == kNoObject ? Converted(Outcome::Failed) : converter(object);
    };
    const auto fill = [&](auto converter) {
        return convert(
            [&](ObjectRef object) { return KeepIfDone(object, converter(reader, record, object)); });
    };
    switch (record.type) {
    case kObjKindLine:
        return fill(ConvertLine);
    case kObjKindRect:
    case kObjKindRoundRect:
    case kObjKindOval:
    case kObjKindArc:
        return fill(ConvertBoxedShape);
    case kObjKindPolygon:
    case kObjKindBezier:
        return convert([&](ObjectRef object) {
            if (record.type == kObjKindPolygon && LinkedRecord(reader, record, kObjKindArc))
                return ConvertSector(reader, record, object);
            return KeepIfDone(object, ConvertPolygon(reader, record, object, 0));
        });
    case kObjKindTool:
        return convert([&](ObjectRef object) {
            return KeepIfDone(object, ConvertToolObject(reader, number, record, object));
        });
    case kObjKindGroup:
        return fill(ConvertGroup);
    default:
        return Outcome::Unrecognised;
    }
}

// The arc takes the polygon's paint, its angle and its place.
Converted ConvertTurnedArc(Reader& reader, const ObjectRecord& polygon, ObjectRecord arc) {
    std::ranges::copy(polygon.penWhole, arc.penWhole);
    std::ranges::copy(polygon.penFraction, arc.penFraction);
    arc.patternMode = polygon.patternMode;
    arc.penPattern = polygon.penPattern;
    arc.fillPattern = polygon.fillPattern;
    arc.penColor = polygon.penColor;
    arc.fillColor = polygon.fillColor;
    arc.chain = polygon.chain;
    const Converted converted = MakeByType(reader, polygon.link, arc);
    if (!converted) return converted;
    FixedRect placed;
    ZVFixedPoint centre;
    host->GetObjectPlacedBounds(converted.object, &placed);
    host->GetRectCenter(&placed, &centre);
    host->RotateObject(converted.object, polygon.angle * kFixedOne, &centre);
    host->GetObjectPlacedBounds(converted.object, &placed);
    const FixedRect wanted = reader.state.GetRecordBounds(polygon);
    const auto way = [](Fixed to, Fixed from) {
        return host->ConvertDoubleToFixed((double(to) - from) / kFixedOne);
    };
    host->MoveObjectBy(converted.object, way(wanted.left, placed.left), way(wanted.top, placed.top));
    return converted;
}

// A picture of a text gives way to the text.
Converted ConvertPaintOrItsText(Reader& reader, const ObjectRecord& record) {
    std::optional<ObjectRecord> text = LinkedRecord(reader, record, kObjKindText);
    if (!text) return ConvertPaintObject(reader, record);
    text->penColor = record.penColor;
    text->fillColor = record.fillColor;
    text->colorPair = record.colorPair;
    return ConvertLegacyText(reader, record.link, *text);
}

// None when the record is what its type says.
std::optional<Converted> ConvertByDataTag(Reader& reader, const ObjectRecord& record) {
    const bool isToolObject = record.type == kObjKindTool;
    if (record.type == kTypeSavedObject) return ConvertSavedObject(reader, record);
    if (record.type == kTypeMetafile) return ConvertMetafile(reader, record);
    if (record.owner == FourCC("regP")) return ConvertPicturePlaceholder(reader, record);
    if (record.owner == FourCC("Cube") && isToolObject) return ConvertCube(reader, record);
    if (record.owner == FourCC("Paln")) return ConvertParallelLines(reader, record);
    if (record.type == kTypePaint || (record.type == kObjKindRect && record.dataLength > 0))
        return ConvertPaintOrItsText(reader, record);
    if (record.type == kObjKindPolygon && record.angle)
        if (const std::optional<ObjectRecord> arc = LinkedRecord(reader, record, kObjKindArc))
            return ConvertTurnedArc(reader, record, *arc);
    if (record.owner == FourCC("COLE") && isToolObject) return ConvertOleObject(reader, record);
    return std::nullopt;
}

Converted Finish(Reader& reader, int16_t number, const ObjectRecord& record, const Converted& converted) {
    if (converted.outcome == Outcome::Unrecognised) reader.foundUnrecognised = true;
    if (!converted) return converted;
    if (record.type != kObjKindGroup) RememberConnectableObject(reader, number, record, converted.object);
    FinishObject(reader, record, converted.object);
    return converted;
}
} // namespace

ObjectRef NewObjectOfRecord(const Reader& reader, const ObjectRecord& record, int16_t kind) {
    const ObjectRef object = host->NewObject();
    if (object == kNoObject) return object;
    const FixedRect bounds = reader.state.GetRecordBounds(record);
    const bool hasKind = host->SetObjectKind(kind, object) == kNoError;
    if (hasKind) host->SetObjectFrame(object, &bounds);
    return KeepIfDone(object, DoneIf(hasKind)).object;
}

Converted KeepIfDone(ObjectRef object, Outcome outcome) {
    if (outcome == Outcome::Done) return object;
    host->DisposeObject(object);
    return outcome;
}

void DisposeConverted(const Converted& converted) {
    for (const ObjectRef object : {converted.object, converted.companion})
        if (object != kNoObject) host->DisposeObject(object);
}

void FinishObject(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    if (reader.guideUnitFlag && reader.groupDepth == 0) ScaleObject72of75(object); // a group as a whole
    host->RecalculateObject(object, false);
    if (record.flags & kRecordIsMarked)
        host->SetObjectFlags(object, host->GetObjectFlags(object) | kObjectMarked);
}

Converted ConvertByType(Reader& reader, int16_t number, const ObjectRecord& record) {
    return Finish(reader, number, record, MakeByType(reader, number, record));
}

Converted ConvertRecord(Reader& reader, int16_t number, const ObjectRecord& record) {
    const bool isPicture = record.type == kTypeSavedObject || record.type == kTypeMetafile;
    if (!isPicture && record.owner == kOwnerPathText && record.pathLink && reader.NeedTool(kOwnerPathText)) {
        const Converted text = ConvertPathText(reader, record); // whose parts have been scaled
        const ReplacedValue depth(reader.groupDepth, reader.groupDepth + 1);
        return Finish(reader, number, record, text);
    }
    if (const auto converted = ConvertByDataTag(reader, record))
        return Finish(reader, number, record, *converted);
    if (record.type == kTypeDocumentData) return Outcome::Skipped;
    if (record.type != kObjKindTool || record.owner != kOwnerConnector)
        return ConvertByType(reader, number, record);
    // It holds its place until all that it joins is there.
    const ObjectRef connector = NewObjectOfRecord(reader, record, kObjKindTool);
    if (connector != kNoObject) reader.connectorMap.emplace_back(number, connector);
    return connector;
}

bool ConvertLayerObjects(Reader& reader, int32_t layer) {
    reader.progress.ShowLayer(layer);
    return std::ranges::all_of(reader.state.GetLayerObjects(layer), [&](int16_t number) {
        return Visit(reader, number).outcome != Outcome::Failed;
    });
}
