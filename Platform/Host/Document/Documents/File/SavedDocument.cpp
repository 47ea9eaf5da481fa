#include "Platform/Host/Document/Documents/File/SavedDocument.h"

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/LetterUrls.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/ObjectPass.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>

namespace {
void WriteObjectStyles(const Document& document, ObjectWriter& writer) {
    std::vector<AttributeRef> styles = document.styles;
    std::erase_if(styles, [](AttributeRef style) { return GetObjectStyleRecord(style)->hidden; });
    writer.Count(styles.size());
    for (const AttributeRef style : styles) WriteObjectStyle(*GetObjectStyleRecord(style), writer);
}

bool IsDeleted(const Object& object) {
    const int16_t kind = object.header.kind;
    return object.isWithdrawn || kind == kObjKindDeleted || kind == kObjKindText + kObjKindHidden;
}

// Each after a flag that tells whether there is one more.
void WriteLayerObjects(const Layer& layer, ObjectWriter& writer) {
    for (const Object& object : layer.objects) {
        if (IsDeleted(object)) continue;
        writer.Value(true);
        WriteObject(object, writer);
    }
    writer.Value(false);
}

// Objects that lie nowhere but serve those that were written: clipping paths, the originals of distorted
// objects, the other members of their links.
void WriteLooseObjects(ObjectWriter& writer) {
    const auto need = [&](ObjectRef reference) {
        const Object* object = writer.IsWritten(reference) ? nullptr : FindObject(reference);
        if (!object) return;
        while (object->group) object = object->group;
        if (OrderOf(*object) || IsDeleted(*object)) return;
        writer.Value(true);
        WriteObject(*object, writer);
    };
    // Those that are written in one round may need others.
    for (size_t done = 0; done < writer.Objects().size();) {
        const std::vector<ObjectRef> round(writer.Objects().begin() + ptrdiff_t(done),
                                           writer.Objects().end());
        done += round.size();
        for (const ObjectRef reference : round) {
            need(GetClipPathObject(reference));
            need(GetNextObject(reference));
        }
        for (const LinkRef link : LinksAmong(round)) std::ranges::for_each(MembersOf(link), need);
    }
    writer.Value(false);
}

// Into a layer, or nowhere.
void ReadObjects(Layer* layer, ObjectReader& reader) {
    while (reader.Flag()) {
        Object* object = ReadObject(reader);
        if (object && layer) PlaceObject(*object, layer->objects, nullptr, layer->objects.Count());
    }
}

// Its owner brings a record into its present form. One that it refuses stays as it is.
void ConvertStoredFill(Attribute& fill) {
    FillConvertParams params{0, 1, AllocateBlock(int64_t(fill.data.size()), kMovable), nullptr};
    if (!params.source) return;
    MoveBytes(fill.data.data(), params.source, int64_t(fill.data.size()));
    CallTool(FindToolIndex(fill.kind), nullptr, kMsgFillConvertIn, &params);
    if (const uint8_t* bytes = Block<uint8_t>(params.result))
        fill.data.assign(bytes, bytes + GetBlockSize(params.result));
    DisposeBlock(params.source);
    DisposeBlock(params.result);
}

void RenewFill(ObjectReader& reader, AttributeRef reference) {
    Attribute* const attribute = FindAttribute(reference);
    if (!attribute || attribute->kind <= kFillColor) return;
    SwapOwnersRecord(reader, attribute->kind, kMsgFillSwap, attribute->data);
    ConvertStoredFill(*attribute);
}
} // namespace

void WriteDocument(const Document& document, ObjectWriter& writer) {
    RunObjectPass(document);
    WriteAbsentOwners(document, writer);
    WriteSettings(document, writer);
    WritePages(document, writer);
    WriteObjectStyles(document, writer);
    WriteNamedTextStyles(writer);
    for (const auto& layer : document.layers) WriteLayerObjects(*layer, writer);
    WriteLooseObjects(writer);
    WriteLinks(writer, PartialLinks::kWritten);
    StoreLetterUrls(writer);
    WriteModuleRecords(document, writer);
}

void ReadDocument(Document& document, ObjectReader& reader) {
    SendNotification(kNotifyDocumentReadBegin, nullptr);
    ReadAbsentOwners(reader);
    reader.RenewAttributes(RenewFill);
    ReadSettings(document, reader);
    ReadPages(document, reader);
    reader.Each([&] { ReadObjectStyle(reader); });
    ReadNamedTextStyles(reader);
    for (const auto& layer : document.layers) ReadObjects(layer.get(), reader);
    ReadObjects(nullptr, reader);
    RenewReferences(reader);
    RenewAbsentOwners(reader);
    const std::vector<LinkRef> links = ReadLinks(reader);
    ReadModuleRecords(reader);
    if (reader.Left() > 0) reader.Fail();
    if (reader.IsGood()) {
        TakeLetterUrls(reader);
        ReportReadLinks(links, reader);
        KeepAbsentOwners(document, reader);
        RebuildChainsAfterReading();
    }
    SendNotification(kNotifyDocumentReadEnd, nullptr);
}
