#pragma once

#include "TOOLPROJ/epsgate/Module.h"
#include "TOOLPROJ/epsgate/Objects/Layout.h"

#include <optional>
#include <span>
#include <vector>

struct KnownFont {
    int16_t number, style;
};

// Reads a record that may have come damaged from a document: what doesn't lie within it isn't there.
class EpsfRecord {
public:
    EpsfRecord(const void* data, int32_t size);

    bool IsOurs() const;
    std::span<const uint8_t> Range(uint64_t offset, uint64_t length) const;
    std::vector<EpsfColorEntry> Colors() const;
    std::vector<KnownFont> KnownFonts() const; // those of its fonts that the host has

    struct Preview {
        PSPixelMap pixels;
        uint8_t* palette; // begins on the last pixel; null for the standard one
    };
    std::optional<Preview> GetEpsfPreview() const;

    EpsfObjectRecord header{};

private:
    template <class Item> std::vector<Item> Items(uint32_t offset, uint32_t count) const;

    std::span<const uint8_t> bytes;
};

inline int32_t DataSizeOf(ObjectRef object) {
    return host->GetObjectInfo(object, kInfoDataSize);
}

// Takes over an object that the import module made.
EpsfRecord GetEpsfRecord(ObjectRef object);

// From the other byte order to this machine's.
void SwapEpsfRecord(void* data, int32_t size);
