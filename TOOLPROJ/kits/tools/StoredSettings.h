// Settings records in the host's preferences, each behind a version tag of four bytes.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <cstring>

// False when there is no such record. One of another version, or one that is too short, is removed.
inline bool ReadStoredSettings(OwnerCode owner, int32_t id, int32_t version, void* settings, int32_t size) {
    const PrefResourceRef entry = host->GetPrefResource(owner, id);
    const auto* stored = entry ? static_cast<const uint8_t*>(host->GetPrefResourcePtr(entry)) : nullptr;
    if (!stored) return false;
    if (host->GetPrefResourceSize(entry) < size + int32_t(sizeof version) ||
        std::memcmp(stored, &version, sizeof version) != 0) {
        host->RemovePrefResource(entry);
        return false;
    }
    host->MoveBytes(stored + sizeof version, settings, size);
    return true;
}

inline Status WriteStoredSettings(OwnerCode owner, int32_t id, int32_t version, const void* settings,
                                  int32_t size) {
    PrefResourceRef entry = host->GetPrefResource(owner, id);
    const bool isNew = !entry;
    if (isNew) entry = host->NewPrefResource(owner, id);
    if (!entry) return -1;
    if (host->SetPrefResourceSize(entry, size + int32_t(sizeof version)) != kNoError) {
        if (isNew) host->RemovePrefResource(entry);
        return kOutOfMemory;
    }
    auto* stored = static_cast<uint8_t*>(host->GetPrefResourcePtr(entry));
    std::memcpy(stored, &version, sizeof version);
    host->MoveBytes(settings, stored + sizeof version, size);
    return kNoError;
}
