#include "TOOLPROJ/epsgate/Objects/Record.h"

#include <algorithm>
#include <cstring>
#include <string>

EpsfRecord::EpsfRecord(const void* data, int32_t size) {
    if (!data || size < int32_t(sizeof header)) return;
    std::memcpy(&header, data, sizeof header);
    header.path[sizeof header.path - 1] = 0;
    if (header.type == kToolCodeImport) header.type = kEmbeddedRecord;
    if (IsOurs()) bytes = {static_cast<const uint8_t*>(data), size_t(size)};
}

bool EpsfRecord::IsOurs() const {
    return header.type == kEmbeddedRecord || header.type == kReferenceRecord || header.type == kOpiRecord;
}

std::span<const uint8_t> EpsfRecord::Range(uint64_t offset, uint64_t length) const {
    return offset + length <= bytes.size() ? bytes.subspan(offset, length) : std::span<const uint8_t>();
}

// Copies, since the parts of a record begin at any byte.
template <class Item> std::vector<Item> EpsfRecord::Items(uint32_t offset, uint32_t count) const {
    const std::span<const uint8_t> stored = Range(offset, uint64_t(count) * sizeof(Item));
    std::vector<Item> items(stored.size() / sizeof(Item));
    std::ranges::copy(stored, reinterpret_cast<uint8_t*>(items.data()));
    return items;
}

std::vector<EpsfColorEntry> EpsfRecord::Colors() const {
    std::vector<EpsfColorEntry> colors = Items<EpsfColorEntry>(header.colorsOffset, header.colorCount);
    for (EpsfColorEntry& entry : colors) entry.name[sizeof entry.name - 1] = 0;
    return colors;
}

std::vector<KnownFont> EpsfRecord::KnownFonts() const {
    const std::vector<FontTableEntry> table = Items<FontTableEntry>(header.fontTableOffset, header.fontCount);
    if (!table.empty()) host->PrepareFontLookup();
    std::vector<KnownFont> fonts;
    for (const FontTableEntry& entry : table) {
        const auto name = Range(uint64_t(header.extraOffset) + entry.offset, std::min(entry.length, 255u));
        if (KnownFont font{};
            host->FindFontByName(std::string(name.begin(), name.end()).c_str(), &font.number, &font.style))
            fonts.push_back(font);
    }
    return fonts;
}

std::optional<EpsfRecord::Preview> EpsfRecord::GetEpsfPreview() const {
    const std::vector<EpsfPreviewRecord> found = Items<EpsfPreviewRecord>(header.previewOffset, 1);
    if (found.empty()) return {};
    const EpsfPreviewRecord& preview = found[0];
    const int32_t channels = preview.imageMode == kRgbMode ? 3 : 1;
    if ((preview.kind != 1 && preview.kind != 2) || preview.imageMode < kGrayMode ||
        preview.imageMode > kRgbMode || preview.rows < 1 || preview.columns < 1 ||
        preview.rowBytes < int64_t(preview.columns) * channels ||
        preview.pixelBytes < int64_t(preview.rows) * preview.rowBytes)
        return {};
    const size_t pixelBytes = size_t(preview.pixelBytes);
    const auto stored =
        Range(header.previewOffset + sizeof preview, pixelBytes + (preview.kind == 2 ? kPaletteSize - 1 : 0));
    if (stored.empty()) return {};
    uint8_t* const pixels = const_cast<uint8_t*>(stored.data());
    return Preview{
        {1, {0, 0, preview.rows, preview.columns}, preview.imageMode, preview.rowBytes, channels, 1, pixels},
        preview.kind == 2 ? pixels + pixelBytes - 1 : nullptr};
}

EpsfRecord GetEpsfRecord(ObjectRef object) {
    auto* const stored = static_cast<EpsfObjectRecord*>(host->GetObjectData(object));
    const EpsfRecord record(stored, DataSizeOf(object));
    if (record.IsOurs() && stored->type == kToolCodeImport) {
        stored->type = kEmbeddedRecord;
        host->SetObjectInfo(object, int32_t(kToolCodeEpsgate), kInfoOwner);
    }
    return record;
}

void SwapEpsfRecord(void* data, int32_t size) {
    constexpr SwapTemplateEntry kEnd{kSwapLegacyEnd, 0};
    constexpr SwapTemplateEntry kHeader[] = {{kSwapLong, 2},
                                             {kSwapShort, 4},
                                             {kSwapLong, 1},
                                             {kSwapByte, 96},
                                             {kSwapLong, 9},
                                             {kSwapByte, 260},
                                             kEnd};
    constexpr SwapTemplateEntry kColor[] = {{kSwapByte, 32}, {kSwapLong, 1}, {kSwapByte, 6},
                                            {kSwapShort, 5}, {kSwapLong, 7}, kEnd};
    constexpr SwapTemplateEntry kFont[] = {{kSwapLong, 2}, kEnd}, kPreview[] = {{kSwapLong, 9}, kEnd};
    if (!data || size < int32_t(sizeof(EpsfObjectRecord))) return;
    host->SwapRecordBytes(data, kHeader);
    const EpsfRecord record(data, size);
    const auto swap = [&](uint32_t offset, uint32_t count, size_t itemSize, const SwapTemplateEntry* fields) {
        const size_t length = record.Range(offset, count * itemSize).size();
        for (size_t at = 0; at < length; at += itemSize)
            host->SwapRecordBytes(static_cast<uint8_t*>(data) + offset + at, fields);
    };
    swap(record.header.colorsOffset, record.header.colorCount, sizeof(EpsfColorEntry), kColor);
    swap(record.header.fontTableOffset, record.header.fontCount, sizeof(FontTableEntry), kFont);
    swap(record.header.previewOffset, 1, sizeof(EpsfPreviewRecord), kPreview);
}
