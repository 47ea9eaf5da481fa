#include "Platform/Host/Document/Images/ImageStorage.h"

#include "Core/API/HostServices.h"
#include "Core/API/ImageDocs.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PackedTiles.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>
#include <new>

namespace {
void WriteBlock(AnyBlock block, ObjectWriter& writer) {
    const auto* bytes = static_cast<const uint8_t*>(static_cast<const void*>(block));
    writer.Block({bytes, block ? size_t(GetBlockSize(block)) : 0});
}

bool ReadBlock(AnyBlock& block, ObjectReader& reader) {
    const std::span<const uint8_t> bytes = reader.Block();
    if (bytes.empty()) return true;
    block = AllocateBlock(int64_t(bytes.size()), kMovable);
    if (block) std::copy(bytes.begin(), bytes.end(), static_cast<uint8_t*>(static_cast<void*>(block)));
    return bool(block);
}

constexpr int16_t kTilePacked = -3; // stands for kTileMixed
constexpr int32_t kTilesAtOnce = 256;

// A tile is its value, and its pixels when they differ.
void WriteTile(Channel& channel, int32_t tile, std::span<const uint8_t> packed, ObjectWriter& writer) {
    const int32_t value = channel.TileValue(tile);
    if (!packed.empty()) {
        writer.Value(kTilePacked);
        return writer.Block(packed);
    }
    writer.Value(int16_t(value));
    if (value != kTileMixed) return;
    writer.Bytes(channel.LockToRead(tile), channel.TileBytes(tile));
    channel.Unlock(tile);
}

void WriteChannel(Channel& channel, ObjectWriter& writer) {
    writer.Value(channel.Depth());
    const int32_t end = channel.CountTiles() + 1;
    std::vector<std::vector<uint8_t>> packed(kTilesAtOnce);
    for (int32_t first = 1; first < end; first += kTilesAtOnce) {
        const int32_t count = std::min(end - first, kTilesAtOnce);
        if (writer.IsForFile())
            ParallelFor(count, [&](int32_t i) { PackTile(channel, first + i, packed[size_t(i)]); });
        for (int32_t i = 0; i < count; ++i) WriteTile(channel, first + i, packed[size_t(i)], writer);
    }
}

// Packed ones wait, to be unpacked together.
void ReadTile(Channel& channel, int32_t tile, std::vector<PackedTile>& waiting, ObjectReader& reader) {
    const int32_t value = reader.Value<int16_t>();
    if (value == kTilePacked) {
        waiting.push_back({tile, reader.CopiedBlock()});
    } else if (value != kTileMixed) {
        channel.SetTileValue(tile, value);
    } else if (const auto pixels = reader.Bytes(channel.TileBytes(tile)); reader.IsGood()) {
        std::copy(pixels.begin(), pixels.end(), channel.LockToWrite(tile));
        channel.Unlock(tile);
    }
}

ChannelRef ReadChannel(const ImageDoc& image, ObjectReader& reader) {
    const int32_t depth = reader.Value<int32_t>();
    if (!reader.IsGood() || (depth != 1 && depth != 8)) return {};
    // There is a value for each tile: a damaged size mustn't take all memory.
    const auto across = [](int32_t side) { return size_t(side + kTileSide - 1) / kTileSide; };
    if (across(image.height) * across(image.width) > reader.Left() / sizeof(int16_t)) return {};
    auto channel = std::make_unique<Channel>(image.height, image.width, depth);
    std::vector<PackedTile> waiting;
    for (int32_t tile = 1; tile <= channel->CountTiles() && reader.IsGood(); ++tile) {
        ReadTile(*channel, tile, waiting, reader);
        if (waiting.size() < kTilesAtOnce && tile < channel->CountTiles()) continue;
        if (!UnpackTiles(waiting, *channel)) return {};
        waiting.clear();
    }
    return reader.IsGood() ? AddChannel(std::move(channel)) : ChannelRef{};
}

bool ReadInto(ImageDoc& image, ObjectReader& reader) {
    image.mode = reader.Value<ImageMode>();
    image.depth = reader.Value<int16_t>();
    image.height = reader.Value<int32_t>();
    image.width = reader.Value<int32_t>();
    image.area = reader.Value<PixelRect>();
    image.hResolution = reader.Value<Fixed>();
    image.vResolution = reader.Value<Fixed>();
    image.displayResolution = reader.Value<Fixed>();
    image.flags = reader.Value<uint32_t>();
    image.nextChannelId = reader.Value<int32_t>();
    const int32_t count = reader.Value<int16_t>();
    const int32_t least = GetModeChannelCount(image.mode) + (image.flags & kImageHasMask ? 1 : 0);
    const bool isSound = image.mode >= kBitmapMode && image.mode <= kLabMode &&
                         IsImageSize(image.height, image.width) && count >= least &&
                         count <= kMostImageChannels && image.depth == (image.mode == kBitmapMode ? 1 : 8);
    if (!reader.IsGood() || !isSound) return false;
    if (!ReadBlock(image.palette, reader) || !ReadBlock(image.colorTable, reader) ||
        !ReadBlock(image.name, reader))
        return false;
    if (image.palette && GetBlockSize(image.palette) != 768) return false;
    if (image.colorTable && GetBlockSize(image.colorTable) != sizeof(ImageColorTable)) return false;
    if (image.name && image.name[GetBlockSize(image.name) - 1] != 0) return false;
    while (image.channelCount < count) {
        ImageChannel& channel = image.channels[image.channelCount++];
        channel = reader.Value<ImageChannel>();
        channel.name[sizeof channel.name - 1] = 0;
        channel.channel = {};
        channel.channel = ReadChannel(image, reader);
        if (!channel.channel) return false;
    }
    return true;
}
} // namespace

void WriteImage(ImageRef image, ObjectWriter& writer) {
    writer.Value(image->mode);
    writer.Value(image->depth);
    writer.Value(image->height);
    writer.Value(image->width);
    writer.Value(image->area);
    writer.Value(image->hResolution);
    writer.Value(image->vResolution);
    writer.Value(image->displayResolution);
    writer.Value(image->flags);
    writer.Value(image->nextChannelId);
    writer.Value(image->channelCount);
    WriteBlock(image->palette, writer);
    WriteBlock(image->colorTable, writer);
    WriteBlock(image->name, writer);
    for (int32_t i = 0; i < image->channelCount; ++i) {
        writer.Value(image->channels[i]);
        WriteChannel(*FindChannel(image->channels[i].channel), writer);
    }
}

ImageRef ReadImage(ObjectReader& reader) {
    const ImageRef image = AllocateBlock(sizeof(ImageDoc), kMovableZeroed);
    if (!image) return nullptr;
    try {
        if (ReadInto(*image, reader)) return image;
    } catch (const std::bad_alloc&) {
    }
    reader.Fail();
    DisposeImageDoc(image);
    return nullptr;
}
