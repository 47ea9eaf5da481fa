// The drawings that a document carries as macros go into the host's library.
#include "Core/API/MacroLibrary.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/legacydoc/Read/MacroObject.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <cstring>

namespace {
std::string MacroName(const LegacyDocState& state, int32_t position) {
    if (size_t(position) > std::size(state.docRecord.macroNames)) return LoadModuleString(kTextUnnamedMacro);
    return state.Name(state.docRecord.macroNames[position - 1]);
}

// The position tells apart those of one moment.
void Stamp(MacroEntry& entry, int32_t position) {
    SYSTEMTIME now;
    GetSystemTime(&now);
    static_assert(sizeof now == sizeof entry.stamp);
    std::memcpy(entry.stamp, &now, sizeof now);
    entry.stamp[2] += uint32_t(position);
    entry.stamp[3] += uint32_t(position);
}

void NameByStamp(Reader& reader, const MacroEntry& entry, int32_t position) {
    std::erase_if(reader.macroObjects, [&](ObjectRef object) {
        if (OwnerCode(host->GetObjectInfo(object, kInfoOwner)) != kToolCodeMacros) return true; // it is gone
        auto* const data =
            static_cast<uint8_t*>(host->GetObjectData(object)) + offsetof(MacroObjectData, position);
        if (std::memcmp(data, &position, sizeof position) != 0) return false;
        std::memcpy(data, entry.stamp, sizeof entry.stamp);
        return true;
    });
}

bool ConvertEmbeddedMacro(Reader& reader, int16_t number, const ObjectRecord& record, int32_t position) {
    if (record.type != kObjKindGroup && !reader.progress.CountObject()) return false;
    reader.progress.ShowObjectProgress(number);
    const Converted converted = ConvertRecord(reader, number, record);
    if (!converted) return converted.outcome != Outcome::Failed;
    const OnExit dispose([&] { DisposeConverted(converted); }); // the library keeps the saved form

    const AcquiredSuite<MacroLibrarySuite> library(MacroLibrarySuite::kName);
    OwnedBlock<uint8_t> saved;
    if (!library || host->SerializeObject(converted.object, saved.Receive()) || !saved) return false;
    MacroEntry entry;
    MacroName(reader.state, position).copy(entry.name, sizeof entry.name - 1);
    host->GetSavedObjectInfo(saved.Get(), &entry.description);
    host->GetObjectLocalBounds(converted.object, &entry.bounds);
    Stamp(entry, position);
    if (!library->AddMacroToLibrary(&entry, saved, saved.Size())) return false;
    NameByStamp(reader, entry, position);
    return true;
}
} // namespace

bool ConvertEmbeddedMacros(Reader& reader) {
    const LegacyDocState& state = reader.state;
    const std::optional<ObjectRecord> group = state.GetLegacyObject(state.docRecord.macroGroup);
    if (!group || group->type != kObjKindGroup) return true;
    const std::optional<std::vector<int16_t>> members = state.GetGroupMembers(*group);
    if (!members) return false;
    // What these come to hold is gone with the macros' objects.
    const ReplacedValue chains(reader.linkedTextList, {});
    const ReplacedValue frames(reader.convertedTextMap, {});
    int32_t position = 0;
    for (const int16_t number : *members) {
        ++position;
        const std::optional<ObjectRecord> record = state.GetLegacyObject(number);
        if (!record || record->bounds[2] < record->bounds[0] || record->bounds[3] < record->bounds[1])
            reader.foundUnrecognised = true;
        else if (!ConvertEmbeddedMacro(reader, number, *record, position))
            return false;
    }
    return true;
}
