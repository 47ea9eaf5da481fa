// Links among objects, and the saved form of them.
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

// Sends a message to the owners of some links, if they are active and their owners asked for it.
void ReportTo(std::span<const LinkRef> links, uint32_t message, LinkMessageParams params);

// Puts an object into the place that another one has in some of its links, and tells their owners.
void MoveLinks(ObjectRef from, ObjectRef to, std::vector<LinkRef> links);

// See HeirSuite.
void PassOnBelongings(ObjectRef object, const ObjectRef* heirs, int32_t count);
void BuildPassingOn();

// To where a group leads, those that have just left it lead then, unless they have links of their own. They
// are selected afterwards.
void PassOnUrl(ObjectRef group, std::vector<ObjectRef> members);

// Each once, in the order in which they were made.
std::vector<LinkRef> LinksAmong(std::span<const ObjectRef> objects);

// The first one of the current document that its owner gave a key; -1 for none.
LinkRef FindDocumentLink(OwnerCode owner, int16_t key);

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
