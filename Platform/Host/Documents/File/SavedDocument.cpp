#include "Platform/Host/Documents/File/SavedDocument.h"

#include "Platform/Host/Attributes/Attributes.h"
#include "Platform/Host/Links/Reports.h"
#include "Platform/Host/Objects/ObjectPass.h"
#include "Platform/Host/Objects/OwnersData.h"
#include "Platform/Host/Objects/Table.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Text/Storage.h"

#include <algorithm>
#include <unordered_set>

namespace {
void WriteObjectStyles(const Document& document, ObjectWriter& writer) {
    std::vector<AttributeRef> styles = document.styles;
    std::erase_if(styles, [](AttributeRef style) { return host->GetObjectStyleRecord(style)->hidden; });
    writer.Count(styles.size());
    for (const AttributeRef style : styles) WriteObjectStyle(*host->GetObjectStyleRecord(style), writer);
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
    std::unordered_set<int32_t> written, links;
    size_t known = 0;
    const auto need = [&](ObjectRef reference) {
        for (; known < writer.objects.size(); ++known) written.insert(writer.objects[known].value);
        const Object* object = FindObject(reference);
        if (!object || written.contains(reference.value)) return;
        while (object->group) object = object->group;
        if (OrderOf(*object) || IsDeleted(*object)) return;
        writer.Value(true);
        WriteObject(*object, writer);
    };
    for (size_t i = 0; i < writer.objects.size(); ++i) { // it grows meanwhile
        const Object* object = FindObject(writer.objects[i]);
        if (!object || !object->extras) continue;
        need(object->extras->clipPath);
        need(object->extras->next);
        for (const LinkRef link : object->extras->links)
            if (links.insert(link.value).second)
                for (int32_t member = 0; member < host->CountObjectLinkMembers(link); ++member)
                    need(host->GetObjectLinkMember(link, member));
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
    FillConvertParams params{0, 1, host->AllocateBlock(int64_t(fill.data.size()), kMovable), nullptr};
    if (!params.source) return;
    host->MoveBytes(fill.data.data(), params.source, int64_t(fill.data.size()));
    host->CallTool(host->FindToolIndex(fill.kind), nullptr, kMsgFillConvertIn, &params);
    if (const uint8_t* bytes = Block<uint8_t>(params.result))
        fill.data.assign(bytes, bytes + host->GetBlockSize(params.result));
    host->DisposeBlock(params.source);
    host->DisposeBlock(params.result);
}

void SwapAttributes(ObjectReader& reader) {
    for (const AttributeRef reference : reader.Attributes())
        if (Attribute* attribute = FindAttribute(reference); attribute && attribute->kind > kFillColor) {
            SwapOwnersRecord(reader, attribute->kind, kMsgFillSwap, attribute->data);
            ConvertStoredFill(*attribute);
        }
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
    WriteModuleRecords(document, writer);
}

void ReadDocument(Document& document, ObjectReader& reader) {
    host->SendNotification(kNotifyDocumentReadBegin, nullptr);
    ReadAbsentOwners(reader);
    SwapAttributes(reader);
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
        ReportReadLinks(links, reader);
        KeepAbsentOwners(document, reader);
    }
    host->SendNotification(kNotifyDocumentReadEnd, nullptr);
}
