// The saved form of one object with its links, as modules and the clipboard keep it.
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Documents/LetterUrls.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Saving.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <algorithm>

static std::span<const uint8_t> BytesIn(AnyBlock saved) {
    if (!saved) return {};
    return {static_cast<const uint8_t*>(static_cast<void*>(saved)), size_t(GetBlockSize(saved))};
}

// Those that lie nowhere and are linked with what was written.
static void WriteHiddenPartners(ObjectWriter& writer) {
    for (size_t i = 0; i < writer.Objects().size(); ++i) // it grows meanwhile
        for (int32_t n = 0; n < CountObjectLinks(writer.Objects()[i]); ++n) {
            const LinkRef link = GetNthObjectLink(writer.Objects()[i], n);
            for (int32_t member = 0; member < CountObjectLinkMembers(link); ++member) {
                const Object* partner = FindObject(GetObjectLinkMember(link, member));
                if (!partner || !IsHiddenPartner(*partner) || OrderOf(*partner) ||
                    std::ranges::count(writer.Objects(), partner->reference))
                    continue;
                writer.Value(true);
                WriteObject(*partner, writer);
            }
        }
    writer.Value(false);
}

void WriteObjectWithLinks(const Object& object, ObjectWriter& writer) {
    WriteObject(object, writer);
    WriteHiddenPartners(writer);
    WriteLinks(writer, PartialLinks::kLeftOut);
    WriteLetterUrls(writer);
}

Status SerializeObject(ObjectRef reference, AnyBlock* result) {
    *result = nullptr;
    const Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    ObjectWriter writer;
    WriteObjectWithLinks(*object, writer);
    const std::vector<uint8_t> saved = writer.Finish(object->header.kind);
    if (writer.failedOwner || saved.empty()) return kOutOfMemory;
    if (const Status status = NewBlock(result, int64_t(saved.size()))) return status;
    MoveBytes(saved.data(), *result, int64_t(saved.size()));
    return kNoError;
}

ObjectRef ReadObjectWithLinks(ObjectReader& reader) {
    Object* object = ReadObject(reader);
    if (!object) return kNoObject;
    const ObjectRef reference = object->reference;
    std::vector<Object*> read{object};
    while (reader.Flag())
        if (Object* partner = ReadObject(reader)) read.push_back(partner);
    RenewReferences(reader);
    const std::vector<LinkRef> links = ReadLinks(reader);
    ReadLetterUrls(reader);
    if (!reader.IsGood()) {
        for (Object* each : read) FreeObject(*each);
        return kNoObject;
    }
    ReportReadLinks(links, reader);
    if (Object* read = FindObject(reference)) UnpackChains(*read);
    return reference;
}

ObjectRef DeserializeObject(AnyBlock saved) {
    ObjectReader reader(BytesIn(saved));
    return ReadObjectWithLinks(reader);
}

static ObjectRef NewObjectFromData(AnyBlock saved, const FixedRect* bounds) {
    const ObjectRef object = DeserializeObject(saved);
    if (object == kNoObject) return object;
    InsertObject(object);
    FitObjectToRect(object, bounds);
    return object;
}

static void GetSavedObjectInfo(AnyBlock saved, SavedObjectInfo* info) {
    *info = InfoOf(BytesIn(saved));
}

static bool SwapObjectBlockBytes(AnyBlock saved) {
    return ObjectReader(BytesIn(saved)).IsGood();
}

void BuildSavedObjects(ObjectProcs& procs) {
    procs.SerializeObject = SerializeObject;
    procs.DeserializeObject = DeserializeObject;
    procs.NewObjectFromData = NewObjectFromData;
    procs.GetSavedObjectInfo = GetSavedObjectInfo;
    procs.SwapObjectBlockBytes = SwapObjectBlockBytes;
}
