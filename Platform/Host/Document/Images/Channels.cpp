// The channel suite.
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <new>

namespace {
struct Channels : RefTable<ChannelKind, Channel> {};

// Does something with a channel that exists, and turns running out of memory into a status.
template <class Work> Status With(ChannelRef reference, Work work) {
    Channel* channel = FindChannel(reference);
    if (!channel) return kBadParameter;
    try {
        work(*channel);
        return kNoError;
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}

bool HasTile(const Channel* channel, int32_t tile) {
    return channel && tile >= 1 && tile <= channel->CountTiles();
}

Status NewChannel(int32_t height, int32_t width, int32_t depth, ChannelRef* channel) {
    *channel = {};
    if (!IsImageSize(height, width) || (depth != 1 && depth != 8)) return kBadParameter;
    try {
        *channel = AddChannel(std::make_unique<Channel>(height, width, depth));
        return kNoError;
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}
} // namespace

void DisposeChannel(ChannelRef channel) {
    State<Channels>().Remove(channel);
}

static int32_t GetChannelHeight(ChannelRef channel) {
    return FindChannel(channel) ? FindChannel(channel)->Height() : 0;
}
static int32_t GetChannelWidth(ChannelRef channel) {
    return FindChannel(channel) ? FindChannel(channel)->Width() : 0;
}
static int32_t GetChannelDepth(ChannelRef channel) {
    return FindChannel(channel) ? FindChannel(channel)->Depth() : 0;
}
static int32_t CountChannelTiles(ChannelRef channel) {
    return FindChannel(channel) ? FindChannel(channel)->CountTiles() : 0;
}

static int32_t FindChannelTile(ChannelRef reference, int32_t row, int32_t column) {
    const Channel* channel = FindChannel(reference);
    const bool inside =
        channel && row >= 0 && column >= 0 && row < channel->Height() && column < channel->Width();
    return inside ? channel->TileAt(row, column) : 0;
}

static void GetChannelTileOrigin(ChannelRef reference, int32_t tile, PixelRect* bounds) {
    const Channel* channel = FindChannel(reference);
    *bounds = HasTile(channel, tile) ? channel->TileRect(tile) : PixelRect{};
}

static int32_t GetChannelTileValue(ChannelRef reference, int32_t tile) {
    const Channel* channel = FindChannel(reference);
    return HasTile(channel, tile) ? channel->TileValue(tile) : kTileUnset;
}

static Status SetChannelTileValue(ChannelRef reference, int32_t tile, int32_t value) {
    if (!HasTile(FindChannel(reference), tile)) return kBadParameter;
    return With(reference, [=](Channel& channel) { channel.SetTileValue(tile, value); });
}

static bool AreAlike(const Channel* a, const Channel* b) {
    return a && b && a->Height() == b->Height() && a->Width() == b->Width() && a->Depth() == b->Depth();
}

static Status LockChannelTile(ChannelRef reference, int32_t tile, TileAccess access, TileLock* lock) {
    *lock = {};
    if (!HasTile(FindChannel(reference), tile)) return kBadParameter;
    return With(reference, [=](Channel& channel) {
        lock->data =
            access == kTileRead ? const_cast<uint8_t*>(channel.LockToRead(tile)) : channel.LockToWrite(tile);
        lock->rowBytes = channel.TileRowBytes(tile);
    });
}

static void UnlockChannelTile(ChannelRef reference, int32_t tile) {
    Channel* channel = FindChannel(reference);
    if (HasTile(channel, tile)) channel->Unlock(tile);
}

static Status FillChannel(ChannelRef reference, int32_t value) {
    return With(reference, [=](Channel& channel) { channel.Fill(value); });
}

static Status FillChannelRect(ChannelRef reference, const PixelRect* rect, uint8_t value) {
    return With(reference, [=](Channel& channel) { channel.FillRect(*rect, value); });
}

static Status CopyChannelArea(ChannelRef source, const PixelRect* area, ChannelRef destination,
                              const PixelRect* place) {
    const Channel* from = FindChannel(source);
    if (!from || GetChannelDepth(destination) != from->Depth()) return kBadParameter;
    return With(destination, [=](Channel& to) {
        const PixelRect read = Intersect(*area, from->Bounds());
        const int32_t down = place->top - area->top, right = place->left - area->left;
        const PixelRect written = {read.top + down, read.left + right, read.bottom + down,
                                   read.right + right};
        if (from != &to) return to.CopyArea(*from, written, down, right);
        // The places may overlap.
        const Channel before = to;
        to.CopyArea(before, written, down, right);
    });
}

Status ExchangeChannelContents(ChannelRef reference, ChannelRef other) {
    Channel *channel = FindChannel(reference), *with = FindChannel(other);
    if (!AreAlike(channel, with)) return kBadParameter;
    const Channel kept = *channel;
    *channel = *with;
    *with = kept;
    return kNoError;
}

static Status ReadChannelRect(ChannelRef reference, const PixelRect* rect, void* buffer, int32_t rowBytes,
                              int32_t pixelStep) {
    if (GetChannelDepth(reference) != 8) return kBadParameter;
    return With(reference, [=](Channel& channel) {
        channel.Read(*rect, static_cast<uint8_t*>(buffer), rowBytes, pixelStep);
    });
}

Status WriteChannelRect(ChannelRef reference, const PixelRect* rect, const void* buffer, int32_t rowBytes,
                        int32_t pixelStep) {
    if (GetChannelDepth(reference) != 8) return kBadParameter;
    return With(reference, [=](Channel& channel) {
        channel.Write(*rect, static_cast<const uint8_t*>(buffer), rowBytes, pixelStep);
    });
}

static Status ReadChannelBits(ChannelRef reference, const PixelRect* rect, void* buffer, int32_t rowBytes,
                              int32_t firstBit) {
    if (GetChannelDepth(reference) != 1) return kBadParameter;
    return With(reference, [=](Channel& channel) {
        channel.ReadBits(*rect, static_cast<uint8_t*>(buffer), rowBytes, firstBit & 7);
    });
}

static Status WriteChannelBits(ChannelRef reference, const PixelRect* rect, const void* buffer,
                               int32_t rowBytes, int32_t firstBit) {
    if (GetChannelDepth(reference) != 1) return kBadParameter;
    return With(reference, [=](Channel& channel) {
        channel.WriteBits(*rect, static_cast<const uint8_t*>(buffer), rowBytes, firstBit & 7);
    });
}

// Each pixel is the mean of the block of pixels that it stands for.
Status ReadChannelRectScaled(ChannelRef reference, const PixelRect* rect, void* buffer, int32_t rowBytes,
                             int32_t pixelStep, Fixed factor) {
    if (GetChannelDepth(reference) != 8 || factor < kFixedOne) return kBadParameter;
    return With(reference, [=](Channel& channel) {
        const int32_t height = channel.Height(), width = channel.Width();
        if (height == 0 || width == 0) return;
        const auto edge = [=](int32_t place) { return int32_t(int64_t(place) * factor >> 16); };
        const int32_t left = std::clamp(edge(rect->left), 0, width - 1);
        const int32_t right = std::clamp(edge(rect->right), left + 1, width);
        std::vector<uint8_t> rows;
        for (int32_t y = rect->top; y < rect->bottom; ++y) {
            const int32_t top = std::clamp(edge(y), 0, height - 1);
            const int32_t bottom = std::clamp(edge(y + 1), top + 1, height);
            const ptrdiff_t columns = right - left;
            rows.resize(size_t(columns) * size_t(bottom - top));
            channel.Read({top, left, bottom, right}, rows.data(), columns, 1);
            uint8_t* out = static_cast<uint8_t*>(buffer) + ptrdiff_t(y - rect->top) * rowBytes;
            for (int32_t x = rect->left; x < rect->right; ++x, out += pixelStep) {
                const int32_t from = std::clamp(edge(x), left, right - 1);
                const int32_t to = std::clamp(edge(x + 1), from + 1, right);
                int64_t sum = 0;
                for (int32_t row = 0; row < bottom - top; ++row)
                    for (int32_t column = from; column < to; ++column)
                        sum += rows[size_t(row * columns + column - left)];
                const int64_t count = int64_t(bottom - top) * (to - from);
                *out = uint8_t((sum + count / 2) / count);
            }
        }
    });
}

Channel* FindChannel(ChannelRef channel) {
    return State<Channels>().Find(channel);
}

ChannelRef AddChannel(std::unique_ptr<Channel> channel) {
    return State<Channels>().Add(std::move(channel));
}

void BuildChannelSuite() {
    auto& suite = HostSuite<ChannelSuite>("KTR Channel Suite", 1);
    hostGlobals->hostServices->channels = &suite;
    suite.NewChannel = NewChannel;
    suite.DisposeChannel = DisposeChannel;
    suite.GetChannelHeight = GetChannelHeight;
    suite.GetChannelWidth = GetChannelWidth;
    suite.GetChannelDepth = GetChannelDepth;
    suite.CountChannelTiles = CountChannelTiles;
    suite.FindChannelTile = FindChannelTile;
    suite.GetChannelTileOrigin = GetChannelTileOrigin;
    suite.GetChannelTileValue = GetChannelTileValue;
    suite.SetChannelTileValue = SetChannelTileValue;
    suite.LockChannelTile = LockChannelTile;
    suite.UnlockChannelTile = UnlockChannelTile;
    suite.FillChannel = FillChannel;
    suite.FillChannelRect = FillChannelRect;
    suite.CopyChannelArea = CopyChannelArea;
    suite.ExchangeChannelContents = ExchangeChannelContents;
    suite.ReadChannelRect = ReadChannelRect;
    suite.WriteChannelRect = WriteChannelRect;
    suite.ReadChannelBits = ReadChannelBits;
    suite.WriteChannelBits = WriteChannelBits;
    suite.ReadChannelRectScaled = ReadChannelRectScaled;
}
