// Objects that belong to other modules. Those whose owner is missing keep their data, or at least their
// place.
#include "Core/API/CurveText.h"
#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/legacydoc/Read/MacroObject.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
Outcome MarkUnknownOwner(ObjectRef object) {
    host->SetObjectInfo(object, int32_t(FourCC("unkn")), kInfoOwner);
    return Outcome::Done;
}

bool SetOwnedData(ObjectRef object, OwnerCode owner, Bytes data) {
    host->SetObjectInfo(object, int32_t(owner), kInfoOwner);
    return host->SetObjectPrivateData(object, data.data(), int32_t(data.size())) == 0;
}

Outcome ConvertMacroObject(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    MacroObjectData data;
    data.position = record.second + 1;
    reader.macroObjects.push_back(object);
    return DoneIf(SetOwnedData(object, kToolCodeMacros, BytesOf(data)));
}

// Grids and concentric circles.
Outcome ConvertCountedShape(Reader& reader, const ObjectRecord& record, ObjectRef object, OwnerCode owner,
                            int16_t second) {
    const int16_t values[] = {record.first, second};
    reader.NeedTool(owner);
    return DoneIf(SetOwnedData(object, owner, BytesOf(values)) && ApplyPenAndShape(reader, record, object));
}

Outcome ConvertPlacedIllustration(Reader& reader, const ObjectRecord& record, int16_t number,
                                  ObjectRef object) {
    constexpr OwnerCode kToolCodeEpsf = FourCC("EGIN");
    constexpr int32_t kRectOffset = 2;
    FieldReader stored = reader.state.GetLegacyObjectData(record);
    FieldWriter data;
    data.Put(stored.Take(stored.Left()));
    int16_t sides[4];
    stored.At(kRectOffset)(sides);
    if (!reader.state.isMacFile) {
        std::swap(sides[0], sides[1]);
        std::swap(sides[2], sides[3]);
    }
    data.At(kRectOffset).Put(BytesOf(sides));
    struct {
        int16_t number;
        const void* data;
        ObjectRef object;
        const void* fontTable;
        uint8_t isConverted;
    } params{number, data.Written().data(), object, Contents(reader.state.auxTables, kFontTable).data(), 0};
    if (reader.NeedTool(kToolCodeEpsf))
        host->CallTool(host->FindToolIndex(kToolCodeEpsf), nullptr, kMsgConvertPlacedIllustration, &params);
    return params.isConverted ? Outcome::Done : MarkUnknownOwner(object);
}

// The path of a text that was saved as a group lies relative to an origin, which stands in its colours.
void MovePath(const FixedRect& bounds, const ObjectRecord& stored, ObjectRef path) {
    const auto way = [](Fixed to, uint16_t whole, uint16_t fraction) {
        return host->ConvertDoubleToFixed((double(to) - fraction) / kFixedOne - int16_t(whole));
    };
    host->MoveObjectBy(path, way(bounds.left, stored.penColor.blue, stored.fillColor.red),
                       way(bounds.top, stored.penColor.red, stored.penColor.green));
}

Converted ConvertPath(Reader& reader, const ObjectRecord& record) {
    const std::optional<ObjectRecord> stored = reader.state.GetLegacyObject(record.pathLink);
    if (!stored) return Outcome::Unrecognised;
    ObjectRecord plain = *stored;
    plain.penPattern = kSolidPattern;
    plain.fillPattern = kBlankPattern;
    plain.penColor = kBlack;
    plain.fillColor = kWhite;
    const Converted path = ConvertByType(reader, record.pathLink, plain);
    if (path && record.type == kObjKindGroup)
        MovePath(reader.state.GetRecordBounds(record), *stored, path.object);
    return path;
}
} // namespace

Converted NewPlaceholder(const Reader& reader, const ObjectRecord& record) {
    const ObjectRef object = NewObjectOfRecord(reader, record, kObjKindTool);
    if (object != kNoObject) MarkUnknownOwner(object);
    return object;
}

Converted ConvertPathText(Reader& reader, const ObjectRecord& record) {
    const std::optional<ObjectRecord> stored = reader.state.GetLegacyObject(record.link);
    if (!stored || stored->type != kObjKindText) return Outcome::Unrecognised;
    const Converted path = ConvertPath(reader, record);
    if (!path) return path;
    const Converted text = ConvertByType(reader, record.link, *stored);
    if (!text) {
        DisposeConverted(path);
        return text.outcome == Outcome::Failed ? Outcome::Failed : Outcome::Unrecognised;
    }
    BindTextParams params{text.object, path.object, kNoObject.value};
    host->CallTool(host->FindToolIndex(kOwnerPathText), nullptr, kMsgBindTextToPath, &params);
    host->DeselectAll(); // the module selects what it has made, for those who draw it
    Converted bound = ObjectRef{params.result};
    if (!bound) {
        DisposeConverted(text);
        DisposeConverted(path);
        return NewPlaceholder(reader, record);
    }
    if (auto* const data = static_cast<CurveTextData*>(host->GetObjectData(bound.object)))
        data->pathVisible = 0;
    host->SetObjectFlags(path.object, host->GetObjectFlags(path.object) | kObjectHiddenPath);
    bound.companion = path.object;
    return bound;
}

Outcome ConvertToolObject(Reader& reader, int16_t number, const ObjectRecord& record, ObjectRef object) {
    if (const Outcome outcome = ApplyPenAndFill(reader, record, object); outcome != Outcome::Done)
        return outcome;
    switch (record.owner) {
    case FourCC("Macr"):
        return ConvertMacroObject(reader, record, object);
    case kOwnerLegacyGrid:
        return ConvertCountedShape(reader, record, object, kOwnerGrid, record.second);
    case kOwnerCircles:
        return ConvertCountedShape(reader, record, object, kOwnerCircles,
                                   std::max<int16_t>(record.second, 0));
    case FourCC("Ill1"):
        return ConvertPlacedIllustration(reader, record, number, object);
    case kOwnerDimension:
        return ConvertDimObject(reader, record, object);
    default:
        return MarkUnknownOwner(object);
    }
}

Converted ConvertCube(Reader& reader, const ObjectRecord& record) {
    int32_t corners[16];
    if (!reader.state.GetLegacyObjectData(record)(corners).IsWhole()) return Outcome::Unrecognised;
    const ObjectRef object = NewObjectOfRecord(reader, record, kObjKindTool);
    if (object == kNoObject) return Outcome::Failed;
    const bool isMade =
        SetOwnedData(object, FourCC("Cube"), BytesOf(corners)) && ApplyPenAndShape(reader, record, object);
    return KeepIfDone(object, isMade ? ApplyPenAndFill(reader, record, object) : Outcome::Failed);
}
