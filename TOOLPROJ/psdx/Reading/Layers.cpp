#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/raster/Tiles.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"
#include "TOOLPROJ/psdx/Reading/Reader.h"

#include <cstdlib>
#include <utility>

namespace {
// All others are drawn as normal.
constexpr std::pair<uint32_t, int32_t> kBlendModes[] = {
    {FourCC("mul "), 2}, {FourCC("scrn"), 3}, {FourCC("over"), 4}, {FourCC("sLit"), 5},
    {FourCC("hLit"), 6}, {FourCC("dark"), 8}, {FourCC("lite"), 9}, {FourCC("diff"), 12}};
constexpr uint32_t kAdjustmentKeys[] = {FourCC("levl"), FourCC("curv"), FourCC("brit"),
                                        FourCC("blnc"), FourCC("hue "), FourCC("selc"),
                                        FourCC("thrs"), FourCC("nvrt"), FourCC("post")};
constexpr uint8_t kTransparencyProtected = 1, kHidden = 2, kMaskIsOff = 2;
constexpr uint8_t kShown = 255; // by a mask

struct LayerChannel {
    int16_t id;
    uint32_t length;
};
// Records that aren't layers: a group has one above its layers, and one below them.
enum GroupMark : uint32_t { kNoGroupMark, kOpenGroup, kClosedGroup, kGroupEnd };

bool HoldsPixels(const PixelRect& rect) {
    const auto fits = [](int64_t from, int64_t to) { return to > from && to - from <= kLongestSide; };
    return fits(rect.top, rect.bottom) && fits(rect.left, rect.right);
}

PixelRect Overlap(const PixelRect& a, const PixelRect& b) {
    return {std::max(a.top, b.top), std::max(a.left, b.left), std::min(a.bottom, b.bottom),
            std::min(a.right, b.right)};
}

struct PsdLayerParse {
    PsdLayerRecord record; // its rectangle is what the whole image shows
    std::vector<LayerChannel> channels;
    PixelRect stored{}, storedMask{}; // what the channels hold of the layer and its mask
    uint8_t maskAround = 0;           // the mask's level beyond that
    uint32_t groupMark = kNoGroupMark;
    bool hasEffects = false; // or anything else that its pixels and its mask don't show

    const PixelRect& PlaceOf(const LayerChannel& channel) const {
        return channel.id == kMaskChannel ? storedMask : stored;
    }
    bool HasMaskPixels() const {
        return HoldsPixels(storedMask) && HoldsPixels(Overlap(storedMask, record.rectangle));
    }
};

// The plain name is in the code page of whoever saved the file.
std::string UnicodeName(PsdInput& input, int64_t end) {
    std::u16string name;
    if (input.Position() + 4 > end) return "";
    for (auto count = input.Get<uint32_t>(); count > 0 && input.Position() + 2 <= end; --count)
        if (const auto letter = input.Get<uint16_t>()) name += char16_t(letter);
    return ToUTF8(name);
}

void ReadExtraData(PsdInput& input, PsdLayerParse& layer) {
    PsdLayerRecord& record = layer.record;
    constexpr int64_t kMaskDataSize = 20, kBlockHeaderSize = 12;
    const int64_t end = input.End();
    if (input.Position() < end) {
        const int64_t maskEnd = input.End();
        if (maskEnd - input.Position() >= kMaskDataSize) {
            layer.storedMask = input.Rectangle();
            layer.maskAround = input.Get<uint8_t>();
            if (input.Get<uint8_t>() & kMaskIsOff) {
                layer.storedMask = {};
                layer.maskAround = kShown;
            }
        }
        input.SkipTo(maskEnd);
    }
    if (input.Position() < end) input.SkipTo(input.End()); // the blending ranges
    if (input.Position() < end) record.name = input.Name(4);
    layer.hasEffects = input.Position() + kBlockHeaderSize <= end;
    for (bool isFirst = true; input.Position() + kBlockHeaderSize <= end; isFirst = false) {
        const bool isBlock = input.Get<uint32_t>() == FourCC("8BIM");
        const auto key = input.Get<uint32_t>();
        if (isFirst && std::ranges::count(kAdjustmentKeys, key)) record.skip = true;
        const int64_t blockEnd = input.End();
        if (!isBlock || blockEnd > end) break;
        if (key == FourCC("luni")) record.name = UnicodeName(input, blockEnd);
        if (key == FourCC("iOpa") && blockEnd > input.Position()) // a second opacity, without the effects
            record.opacity = (record.opacity * input.Get<uint8_t>() + 127) / 255;
        if (key == FourCC("lsct") && blockEnd - input.Position() >= 4)
            layer.groupMark = input.Get<uint32_t>();
        input.SkipTo(blockEnd);
    }
    input.SkipTo(end);
}

PsdLayerParse ReadLayerRecord(PsdInput& input, const PsdReadState& state) {
    PsdLayerParse layer;
    PsdLayerRecord& record = layer.record;
    layer.stored = input.Rectangle();
    record.rectangle = Overlap(layer.stored, {0, 0, state.rows, state.columns});
    for (int32_t count = input.Get<uint16_t>(); count > 0; --count)
        layer.channels.push_back({input.Get<int16_t>(), input.Get<uint32_t>()});
    record.skip = input.Get<uint32_t>() != kBlockSignature || !HoldsPixels(layer.stored) ||
                  !HoldsPixels(record.rectangle);
    const uint32_t blendKey = input.Get<uint32_t>();
    for (const auto& [key, mode] : kBlendModes)
        if (key == blendKey) record.blendMode = mode;
    record.opacity = input.Get<uint8_t>();
    input.Read(nullptr, 1); // clipping
    const uint8_t flags = input.Get<uint8_t>();
    record.transparencyProtected = flags & kTransparencyProtected;
    record.visible = !(flags & kHidden);
    input.Read(nullptr, 1);
    ReadExtraData(input, layer);
    if (!std::ranges::count(layer.channels, kMaskChannel, &LayerChannel::id)) layer.maskAround = kShown;
    return layer;
}

void HideLayersOfHiddenGroups(std::vector<PsdLayerParse>& layers) {
    int32_t hiddenGroups = 0; // within each other
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
        if (hiddenGroups > 0) layer->record.visible = false;
        if (layer->groupMark == kGroupEnd)
            hiddenGroups = std::max(hiddenGroups - 1, 0);
        else if (layer->groupMark != kNoGroupMark && !layer->record.visible)
            ++hiddenGroups;
    }
}

// As large as what the whole image shows of the layer. The mask is that, too, also where the file has none.
void MakeLayerImages(PsdLayerParse& layer, const PsdReadState& state) {
    PsdLayerRecord& record = layer.record;
    int32_t planes = host->GetModeChannelCount(state.mode);
    bool hasColors = false, hasTransparency = false;
    for (const LayerChannel& channel : layer.channels) {
        hasColors |= channel.id >= 0;
        hasTransparency |= channel.id == kTransparencyChannel && state.mode != kBitmapMode;
        if (channel.id < kMostChannels) planes = std::max(planes, channel.id + 1);
    }
    record.skip = record.skip || !hasColors;
    if (record.skip) return;
    const int32_t rows = RectHeight(record.rectangle), columns = RectWidth(record.rectangle);
    record.image = MakeReadImage(state, rows, columns, planes + hasTransparency);
    if (hasTransparency) record.image->flags |= kImageHasMask;
    if (layer.maskAround == kShown && !layer.HasMaskPixels()) return;
    record.maskImage = MakeMaskImage(state, rows, columns);
    Check(Channels().FillChannel(record.maskImage->channels[0].channel, layer.maskAround));
}

// Where the data of a channel goes; 0 when it is passed over.
ChannelRef TargetOf(int16_t id, const PsdLayerParse& layer, const PsdReadState& state) {
    const PsdLayerRecord& record = layer.record;
    if (record.skip || id < kMaskChannel || (id != 0 && state.mode == kBitmapMode)) return {};
    if (id == kMaskChannel)
        return layer.HasMaskPixels() ? record.maskImage->channels[0].channel : ChannelRef{};
    const int32_t colors = host->GetModeChannelCount(state.mode);
    const bool followsTransparency = id >= colors && record.image->flags & kImageHasMask;
    const int32_t plane = id == kTransparencyChannel ? colors : id + followsTransparency;
    return plane < record.image->channelCount ? record.image->channels[plane].channel : ChannelRef{};
}

void ReadPsdLayerChannels(PsdInput& input, StripReader& strips, PsdLayerParse& layer,
                          const PsdReadState& state) {
    MakeLayerImages(layer, state);
    const PixelRect& shown = layer.record.rectangle;
    for (const LayerChannel& channel : layer.channels) {
        const int64_t end = input.Position() + channel.length;
        if (const ChannelRef target = TargetOf(channel.id, layer, state)) {
            const PixelRect& stored = layer.PlaceOf(channel);
            const std::vector<uint8_t> lengths = strips.ReadRowLengths(RectHeight(stored));
            strips.ReadPsdChannel(target,
                                  {stored.top - shown.top, stored.left - shown.left,
                                   stored.bottom - shown.top, stored.right - shown.left},
                                  lengths.empty() ? nullptr : lengths.data());
        }
        input.SkipTo(std::max(end, input.Position()));
    }
}

void MatteChannel(ChannelRef channel, ChannelRef transparency) {
    for (int32_t tile = 1, count = Channels().CountChannelTiles(channel); tile <= count; ++tile) {
        if (Channels().GetChannelTileValue(transparency, tile) == 255) continue;
        PixelRect place;
        Channels().GetChannelTileOrigin(channel, tile, &place);
        const ShortRect rect{int16_t(place.top), int16_t(place.left), int16_t(place.bottom),
                             int16_t(place.right)};
        TileLock lock;
        Check(Channels().LockChannelTile(channel, tile, kTileReadWrite, &lock));
        const OnExit unlock([&] { Channels().UnlockChannelTile(channel, tile); });
        Check(MatteTileRect(transparency, &rect, 1, lock.data, lock.rowBytes, lock.data, lock.rowBytes));
    }
}

// How many there were.
int32_t LeaveOutHidden(std::vector<PsdLayerParse>& layers) {
    int32_t count = 0;
    for (PsdLayerParse& layer : layers)
        if (!layer.record.visible && !std::exchange(layer.record.skip, true)) ++count;
    return count;
}

// Of all channels to be read. Throws when there would be too much of them.
int64_t CountRows(const std::vector<PsdLayerParse>& layers) {
    constexpr int64_t kMostPixels = 1 << 30;
    int64_t rows = 0, pixels = 0;
    for (const PsdLayerParse& layer : layers) {
        if (layer.record.skip) continue;
        pixels += int64_t(RectHeight(layer.record.rectangle)) * RectWidth(layer.record.rectangle);
        for (const LayerChannel& channel : layer.channels)
            if (const PixelRect& place = layer.PlaceOf(channel); HoldsPixels(place))
                rows += RectHeight(place);
    }
    if (pixels > kMostPixels) Check(kImageRefused, kTextTooManyLayers);
    return rows;
}

// Some programs lay the merged image of a single layer on white.
bool ShowsMoreThanMerged(const PsdLayerParse& layer) {
    return !layer.hasEffects && layer.record.visible && !layer.record.skip &&
           std::ranges::count(layer.channels, kTransparencyChannel, &LayerChannel::id);
}
} // namespace

std::vector<PsdLayerRecord> ReadPsdLayerInfo(PsdInput& input, PsdReadState& state, int32_t layerChoice,
                                             const Progress& progress) {
    if (input.Get<uint32_t>() == 0) return {};
    const int16_t signedCount = input.Get<int16_t>();
    state.isMergedTransparent = signedCount < 0;
    const bool takesMerged = layerChoice == kMergedResult && state.hasMergedImage;
    if (takesMerged && signedCount != 1) return {};
    std::vector<PsdLayerParse> layers;
    for (int32_t count = std::abs(signedCount); count > 0; --count)
        layers.push_back(ReadLayerRecord(input, state));
    if (takesMerged && !ShowsMoreThanMerged(layers[0])) return {};
    HideLayersOfHiddenGroups(layers);
    if (layerChoice != kSeparateLayers) state.hiddenLayers = LeaveOutHidden(layers);
    const bool showsNothing = std::ranges::all_of(layers, [](auto& layer) { return layer.record.skip; });
    if (state.hiddenLayers && showsNothing && state.hasMergedImage) return {};

    StripReader strips(input, progress, CountRows(layers));
    std::vector<PsdLayerRecord> records;
    for (PsdLayerParse& layer : layers) {
        ReadPsdLayerChannels(input, strips, layer, state);
        const ImageDoc* const image = layer.record.image.get();
        if (image && image->flags & kImageHasMask) MatteOverWhite(*image, image->channelCount);
        records.push_back(std::move(layer.record));
    }
    return records;
}

void MatteOverWhite(const ImageDoc& image, int32_t channels) {
    if (!LiesOverWhite(image.mode)) return;
    const int32_t colors = host->GetModeChannelCount(image.mode);
    for (int32_t i = 0; i < channels; ++i)
        if (i != colors) MatteChannel(image.channels[i].channel, image.channels[colors].channel);
}

bool ShowsWhiteThrough(const ImageDoc& image) {
    constexpr int kRounding = 2;
    const int32_t colors = host->GetModeChannelCount(image.mode);
    const ChannelRef transparency = image.channels[colors].channel;
    const int32_t width = Channels().GetChannelWidth(transparency);
    std::vector<uint8_t> cover(static_cast<size_t>(width)), color(cover.size());
    for (int32_t row = 0; row < Channels().GetChannelHeight(transparency); ++row) {
        const PixelRect rect{row, 0, row + 1, width};
        Check(Channels().ReadChannelRect(transparency, &rect, cover.data(), width, 1));
        for (int32_t i = 0; i < colors; ++i) {
            Check(Channels().ReadChannelRect(image.channels[i].channel, &rect, color.data(), width, 1));
            for (size_t pixel = 0; pixel < color.size(); ++pixel)
                if (color[pixel] + cover[pixel] < 255 - kRounding) return false;
        }
    }
    return true;
}
