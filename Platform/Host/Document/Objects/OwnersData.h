// The data of modules in the saved form: they write, read and byte-swap it themselves.
#pragma once

#include "Core/API/HostProcs.h"
#include "Core/API/Objects.h"
#include "Platform/Host/Document/Objects/Saving.h"

#include <functional>

// The data of an object of any kind. That of a module which isn't loaded is kept, and written again as it is.
void WriteObjectData(const Object& object, ObjectWriter& writer);
void ReadObjectData(Object& object, ObjectReader& reader);

// Let a module write to a stream, or read from one. They fail when it says so, and when the stream did.
std::optional<std::vector<uint8_t>> WrittenBy(const std::function<bool(StreamRef)>& write);
bool IsReadBy(std::span<const uint8_t> bytes, const std::function<bool(StreamRef)>& read);

// Has a record put into this machine's byte order, when it needs that. ToolCall.auxData points to its size.
void SwapOwnersRecord(ObjectReader& reader, OwnerCode owner, uint32_t message, std::span<uint8_t> record);

// While it stands, MapObjectReference answers by a map.
class MapInUse {
public:
    explicit MapInUse(const ObjectMap& map);
    ~MapInUse();
    MapInUse(const MapInUse&) = delete;
    MapInUse& operator=(const MapInUse&) = delete;

    static bool Exists();

private:
    const ObjectMap* former;
};

// Operations that modules get too: Core/API/Objects.h tells what they do.
ObjectRef MapObjectReference(ObjectMapRef map, ObjectRef object);

void BuildOwnersData(HostProcs& procs);
