// Telling the modules that have linked objects what happens to them.
#pragma once

#include "Platform/Host/Document/Objects/Table.h"

#include <span>

// A link as the host keeps it.
struct ObjectLink {
    LinkRef reference;
    OwnerCode owner;
    int16_t key;
    uint32_t flags;
    bool isActive = true;
    std::vector<ObjectRef> members;
    Block<uint8_t> data;
    int32_t dataSize = 0;
};

// Sends a message to the owners of all active links that an object or the selection, or a member of it, takes
// part in, if they asked for it. The object may be gone afterwards.
void ReportChange(ObjectRef object, uint32_t message, LinkMessageParams params = {});

// After objects were copied; each owner gets the pairs of its own links.
void ReportCopies(const std::vector<ObjectPair>& pairs);

// Before an object is deleted with its members.
void ReportGone(Object& object);

// Takes an object out of its links; those without members go.
void LeaveLinks(Object& object);

// Each once, in the order in which they were made.
std::vector<LinkRef> LinksAmong(std::span<const ObjectRef> objects);
std::span<const ObjectRef> MembersOf(LinkRef link);

// All at once, before the document's objects are freed.
void RemoveLinksOf(const Document& document);

// The links of the objects that were written. One that has members elsewhere too comes back without them.
class ObjectReader;
class ObjectWriter;
enum class PartialLinks { kLeftOut, kWritten };
void WriteLinks(ObjectWriter& writer, PartialLinks partial);
std::vector<LinkRef> ReadLinks(ObjectReader& reader);

// Owners are told, since the data of a link may name objects too.
void ReportReadLinks(const std::vector<LinkRef>& links, const ObjectReader& reader);
