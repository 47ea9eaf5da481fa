// The brush suite.
#include "Core/API/Channels.h"
#include "Core/API/HostServices.h"
#include "Platform/Host/Desk/Paint/BrushFiles.h"
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/Alerts/Failures.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>

namespace {
struct Brush {
    BrushInfo info;
    ChannelRef shape;
};
struct Brushes : RefTable<BrushKind, Brush> {};

Brush* Find(BrushRef brush) {
    return State<Brushes>().Find(brush);
}

ChannelRef ToChannel(const BrushShape& shape) {
    auto channel = std::make_unique<Channel>(shape.height, shape.width, 8);
    channel->Write(channel->Bounds(), shape.pixels.data(), shape.width, 1);
    return AddChannel(std::move(channel));
}

BrushShape ShapeOf(const Brush& brush) {
    const Channel& channel = *FindChannel(brush.shape);
    BrushShape shape{channel.Height(), channel.Width(), {}};
    shape.pixels.resize(size_t(shape.height) * size_t(shape.width));
    channel.Read(channel.Bounds(), shape.pixels.data(), shape.width, 1);
    return shape;
}

void SetShape(Brush& brush, ChannelRef shape) {
    brush.shape = shape;
    const Channel& channel = *FindChannel(shape);
    brush.info.bounds = {0, 0, int16_t(channel.Height()), int16_t(channel.Width())};
}

Status NewBrush(BrushRef* brush, const BrushInfo* info) {
    *brush = {};
    if (info->diameter < 1 || info->diameter > 1000) return kBadParameter;
    auto made = std::make_unique<Brush>(Brush{*info, {}});
    made->info.kind = kBrushKindComputed;
    SetShape(*made, ToChannel(ComputeBrush(*info)));
    *brush = State<Brushes>().Add(std::move(made));
    return kNoError;
}

Status NewBrushFromChannel(BrushRef* brush, ChannelRef shape) {
    *brush = {};
    const Channel* channel = FindChannel(shape);
    if (!channel || channel->Depth() != 8 || IsEmpty(channel->Bounds())) return kBadParameter;
    constexpr int32_t kLongestSide = 5000;
    if (std::max(channel->Height(), channel->Width()) > kLongestSide) return kBrushTooLarge;
    auto made = std::make_unique<Brush>();
    made->info = {};
    made->info.kind = kBrushKindSampled;
    made->info.spacing = 25;
    SetShape(*made, shape);
    *brush = State<Brushes>().Add(std::move(made));
    return kNoError;
}

void DisposeBrush(BrushRef brush) {
    if (!Find(brush)) return;
    DisposeChannel(Find(brush)->shape);
    State<Brushes>().Remove(brush);
}

void GetBrushInfo(BrushRef brush, BrushInfo* info) {
    *info = Find(brush) ? Find(brush)->info : BrushInfo{};
}

Status SetBrushInfo(BrushRef reference, const BrushInfo* info) {
    Brush* brush = Find(reference);
    if (!brush) return kBadParameter;
    if (brush->info.kind == kBrushKindSampled) {
        brush->info.spacing = info->spacing;
        brush->info.antiAlias = info->antiAlias;
        return kNoError;
    }
    if (info->diameter < 1 || info->diameter > 1000) return kBadParameter;
    DisposeChannel(brush->shape);
    brush->info = *info;
    brush->info.kind = kBrushKindComputed;
    SetShape(*brush, ToChannel(ComputeBrush(*info)));
    return kNoError;
}

ChannelRef GetBrushChannel(BrushRef brush) {
    return Find(brush) ? Find(brush)->shape : ChannelRef{};
}

void Draw(HDC context, const BrushShape& whole, const RECT& rect, int32_t strength) {
    if (rect.right <= rect.left || rect.bottom <= rect.top) return;
    BrushShape shape = ShrinkToFit(whole, rect.bottom - rect.top, rect.right - rect.left);
    for (uint8_t& pixel : shape.pixels) pixel = uint8_t(255 - pixel * strength / 255);
    const PixelRect all = {0, 0, shape.height, shape.width};
    const PSPixelMap map = {1, all, kGrayMode, shape.width, 1, 1, shape.pixels.data()};
    DisplayPixels(&map, &all, (rect.top + rect.bottom - shape.height) / 2,
                  (rect.left + rect.right - shape.width) / 2, context);
}

void DrawBrushShape(HDC context, BrushRef brush, const RECT* rect, int32_t strength) {
    if (Find(brush)) Draw(context, ShapeOf(*Find(brush)), *rect, strength);
}

void DrawBrushInfoShape(HDC context, const BrushInfo* info, const RECT* rect, int32_t strength) {
    Draw(context, ComputeBrush(*info), *rect, strength);
}

int32_t GetBrushWriteSize(BrushRef brush) {
    return Find(brush) ? BrushFileSize(Find(brush)->info) : 0;
}

Status WriteBrush(StreamRef stream, BrushRef brush) {
    if (!Find(brush)) return kBadParameter;
    return WriteBrushRecord(stream, Find(brush)->info, ShapeOf(*Find(brush)));
}

Status ReadBrush(StreamRef stream, BrushRef* brush) {
    *brush = {};
    BrushInfo info{};
    BrushShape shape;
    const Status status = ReadBrushRecord(stream, info, shape);
    if (status != kNoError) return status;
    if (info.kind == kBrushKindComputed) return NewBrush(brush, &info);
    const Status made = NewBrushFromChannel(brush, ToChannel(shape));
    if (made == kNoError) SetBrushInfo(*brush, &info);
    return made;
}
} // namespace

void BuildBrushes() {
    auto& suite = HostSuite<BrushSuite>("ZV Brush Suite", 1);
    suite.NewBrush = NewBrush;
    suite.NewBrushFromChannel = NewBrushFromChannel;
    suite.DisposeBrush = DisposeBrush;
    suite.GetBrushInfo = GetBrushInfo;
    suite.SetBrushInfo = SetBrushInfo;
    suite.GetBrushChannel = GetBrushChannel;
    suite.DrawBrushShape = DrawBrushShape;
    suite.DrawBrushInfoShape = DrawBrushInfoShape;
    suite.GetBrushWriteSize = GetBrushWriteSize;
    suite.WriteBrush = WriteBrush;
    suite.ReadBrush = ReadBrush;
}
