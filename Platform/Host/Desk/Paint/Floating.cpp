// Selected pixels that are lifted off the image, and put down again.
#include "Core/API/HostServices.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/Desk/Paint/FloatColors.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Images/Filters/PixelExchange.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace {
constexpr int32_t kNeverWhole = 256, kLeastTelling = 5; // opacities

PixelRect Wide(const ShortRect& rect) {
    return {rect.top, rect.left, rect.bottom, rect.right};
}

// Puts pixels down on a channel through a mask; both have the size of the area, which may reach outside.
void Blend(Channel& channel, const PixelRect& area, const std::vector<uint8_t>& pixels,
           const std::vector<uint8_t>& mask) {
    const int32_t rows = area.bottom - area.top, columns = area.right - area.left;
    std::vector<uint8_t> present(pixels.size());
    channel.ReadBytes(area, present.data(), columns);
    if (channel.Depth() == 1) {
        for (size_t i = 0; i < present.size(); ++i)
            if (mask[i] >= 128) present[i] = pixels[i];
        return channel.WriteBytes(area, present.data(), columns);
    }
    hostGlobals->hostServices->imageOps->BlendRowsNormal(rows, columns, present.data(), columns, mask.data(),
                                                         columns, pixels.data(), columns, present.data(),
                                                         columns);
    channel.Write(area, present.data(), columns, 1);
}

// Pixels that lie where they were lifted off: the image is as before, but for what was painted on them. Mixed
// with the hole, their soft edge would count twice and stay pale.
void PutBack(Channel& channel, const PixelRect& area, const Channel& before,
             const std::vector<uint8_t>& lifted, const std::vector<uint8_t>& pixels,
             const std::vector<uint8_t>& mask) {
    const int32_t columns = area.right - area.left;
    std::vector<uint8_t> present(pixels.size());
    before.ReadBytes(area, present.data(), columns);
    for (size_t i = 0; i < present.size(); ++i)
        present[i] = uint8_t(std::clamp(present[i] + (pixels[i] - lifted[i]) * mask[i] / 255, 0, 255));
    channel.WriteBytes(area, present.data(), columns);
}

ChannelRef NewChannel(const PixelRect& area, int32_t depth, const std::vector<uint8_t>& pixels) {
    const int32_t rows = area.bottom - area.top, columns = area.right - area.left;
    auto channel = std::make_unique<Channel>(rows, columns, depth);
    channel->WriteBytes(channel->Bounds(), pixels.data(), columns);
    return AddChannel(std::move(channel));
}

// All channels of an image that a selection takes with it: the colours, and the transparency.
int32_t CountMoving(const ImageDocInfo& info) {
    return info.colorChannelCount + (info.image->flags & kImageHasMask ? 1 : 0);
}

bool IsEdited(const ImageInfoChannel& channel) {
    return channel.targeted != 0;
}

// The colours with the transparency, which can't move by itself.
bool MovesAll(const ImageDocInfo& info) {
    const ImageInfoChannel *const colors = info.channels, *const extras = colors + info.colorChannelCount;
    if (std::any_of(colors, extras, IsEdited))
        return std::all_of(colors, colors + CountMoving(info), IsEdited);
    const bool hasTransparency = info.image->flags & kImageHasMask;
    return (hasTransparency && IsEdited(*extras)) ||
           std::none_of(extras, colors + info.image->channelCount, IsEdited);
}

bool IsMixed(const ImageDocInfo& info, int32_t channel) {
    return HasMatte(info.mode) || channel != 0;
}
std::vector<uint8_t> Unmixed(std::vector<uint8_t> mask) {
    for (uint8_t& level : mask) level = level < 128 ? 0 : 255;
    return mask;
}
// Of two pixels that can't be mixed, the colour stays of which more is seen.
std::vector<uint8_t> Prevailing(std::vector<uint8_t> mask, const std::vector<uint8_t>& ground) {
    for (size_t i = 0; i < mask.size(); ++i)
        mask[i] = mask[i] && mask[i] * 255 >= (255 - mask[i]) * ground[i] ? 255 : 0;
    return mask;
}

// Brings back the selection and the pixels as they are now.
Status NewFloatStep(DocumentRef document, AnyBlock* step) {
    const Status status = PaintUtils().NewPaintUndoStep(UndoFloat, sizeof(FloatStep), step);
    if (status != kNoError) return status;
    const ImageDocInfo& info = FindPaintDocument(document)->info;
    FloatStep& undo = *static_cast<FloatStep*>(static_cast<void*>(*step));
    undo.selection = TakeSelection(document);
    undo.pixels.document = document;
    undo.pixels.channelCount = int16_t(info.image->channelCount);
    for (int32_t i = 0; i < undo.pixels.channelCount; ++i) {
        undo.pixels.live[i] = info.image->channels[i].channel;
        undo.pixels.old[i] = AddChannel(std::make_unique<Channel>(*FindChannel(undo.pixels.live[i])));
    }
    return kNoError;
}
} // namespace

std::vector<uint8_t> Pixels(const Channel& channel, const PixelRect& area) {
    const int32_t rows = area.bottom - area.top, columns = area.right - area.left;
    std::vector<uint8_t> pixels(size_t(rows) * size_t(columns));
    channel.ReadBytes(area, pixels.data(), columns);
    return pixels;
}

ShortPoint PlaceOfFloat(int32_t top, int32_t left, int32_t height, int32_t width) {
    return {int16_t(std::clamp(top, INT16_MIN, INT16_MAX - height)),
            int16_t(std::clamp(left, INT16_MIN, INT16_MAX - width))};
}

void PlaceFloat(ImageDocInfo& info, int32_t top, int32_t left) {
    info.floatPosition = PlaceOfFloat(top, left, info.floatHeight, info.floatWidth);
    const auto [v, h] = info.floatPosition;
    info.selectionBounds = {v, h, int16_t(v + info.floatHeight), int16_t(h + info.floatWidth)};
}

void ClearPixels(const ImageDocInfo& info, const SelectionState& selected) {
    const Channel* selection = FindChannel(selected.channel);
    if (!selection) return;
    const PixelRect area = Wide(selected.bounds);
    const std::vector<uint8_t> mask = Pixels(*selection, area);
    for (int32_t i = 0; i < CountMoving(info); ++i) {
        // Where an image has transparency, what is taken away leaves nothing behind.
        const bool isMask = i == info.colorChannelCount;
        // A number of the palette, black and white can't fade, and what is left keeps its colour.
        if (!IsMixed(info, i) && MaskChannelOf(info.image)) continue;
        const uint8_t value = isMask ? 0 : MaskChannelOf(info.image) ? 255 : info.channels[i].backgroundValue;
        Blend(*FindChannel(info.image->channels[i].channel), area, std::vector<uint8_t>(mask.size(), value),
              IsMixed(info, i) ? mask : Unmixed(mask));
    }
}

void ClearEditedPixels(const ImageDocInfo& info, const SelectionState& selected) {
    const ImageInfoChannel *const colors = info.channels, *const extras = colors + info.colorChannelCount;
    if (std::all_of(colors, colors + CountMoving(info), IsEdited)) return ClearPixels(info, selected);
    const Channel* selection = FindChannel(selected.channel);
    if (!selection) return;
    const PixelRect area = Wide(selected.bounds);
    const std::vector<uint8_t> mask = Pixels(*selection, area), opacity = OpacityIn(info.image, area);
    // As with brushes, the transparency and the kept selections stay while any colour is edited.
    const bool hasColors = std::any_of(colors, extras, IsEdited);
    const int32_t count = hasColors ? info.colorChannelCount : info.image->channelCount;
    for (int32_t i = 0; i < count; ++i) {
        if (!info.channels[i].targeted) continue;
        Channel& channel = *FindChannel(info.image->channels[i].channel);
        const Channel before = channel;
        const bool isTransparency = &channel == MaskChannelOf(info.image);
        // Of the transparency and of kept selections nothing stays, whatever the background colour is.
        std::vector<uint8_t> ground(mask.size(), hasColors ? info.channels[i].backgroundValue : 0);
        if (hasColors && HasMatte(info.mode)) LayOverWhite(ground.data(), opacity.data(), ground.size());
        Blend(channel, area, ground, IsMixed(info, i) ? mask : Unmixed(mask));
        if (isTransparency && HasMatte(info.mode)) LayColorsAnew(info.image, before);
    }
}

namespace {
// The pixels in the mode of a document, by way of RGB.
Status Convert(ImageRef image, const ImageDocInfo& info, Planes& planes) {
    const size_t count = planes[0].size(), depth = planes.size();
    std::vector<uint8_t> source(count * depth), rgb(count * 3);
    for (size_t i = 0; i < source.size(); ++i) source[i] = planes[i % depth][i / depth];
    const PixelRect whole = {0, 0, image->height, image->width};
    const int32_t step = int32_t(depth);
    const PSPixelMap from = {
        1, whole, image->depth == 1 ? kGrayMode : image->mode, image->width * step, step, 1, source.data()};
    const PSPixelMap to = {1, whole, kRgbMode, image->width * 3, 3, 1, rgb.data()};
    const Status status = ConvertPixelMap(&from, &to, image->palette);
    if (status != kNoError) return status;
    planes.assign(size_t(info.colorChannelCount), std::vector<uint8_t>(count));
    for (size_t i = 0; i < count; ++i) {
        const auto wide = [&](size_t component) { return uint16_t(rgb[3 * i + component] * 257); };
        const RGBColor color = {wide(0), wide(1), wide(2)};
        uint8_t values[4];
        ColorToChannelBytes(info.image, color, values);
        for (size_t plane = 0; plane < planes.size(); ++plane) planes[plane][i] = values[plane];
    }
    return kNoError;
}

bool HasSameColors(ImageRef image, ImageRef other) {
    const auto table = GetImageDocPalette;
    return image->mode == other->mode &&
           (image->mode != kIndexedMode || std::equal(table(image), table(image) + 768, table(other)));
}

// What a selection hides of the pixels around it comes along, since brushes reach it from inside.
void TakeHiddenColors(const ImageDocInfo& info, const PixelRect& area) {
    const std::vector<uint8_t> opacity = OpacityIn(info.image, area);
    for (int32_t i = 0; i < info.colorChannelCount; ++i) {
        Channel& floating = *FindChannel(info.channels[i].floatChannel);
        floating.WriteBytes(floating.Bounds(), ColorsWithoutWhite(*info.image, i, area, opacity).data(),
                            area.right - area.left);
    }
}

void TakeKeptSelections(ImageDocInfo& info, const PixelRect& area) {
    for (const int32_t i : MovingChannels(info))
        if (i >= CountMoving(info))
            info.channels[i].floatChannel =
                NewChannel(area, 8, Pixels(*FindChannel(info.image->channels[i].channel), area));
}

Status LetFloat(DocumentRef reference, ImageRef image, const ShortRect& over, AnyBlock* step) {
    if (image->height > INT16_MAX || image->width > INT16_MAX) return kBadParameter;
    PaintDocument& document = *FindPaintDocument(reference);
    const ImageDocInfo& info = document.info;
    const int32_t rows = image->height, columns = image->width;
    const PixelRect whole = {0, 0, rows, columns};
    const std::vector<uint8_t> mask = OpacityIn(image, whole);
    Planes planes;
    for (int32_t i = 0; i < GetModeChannelCount(image->mode); ++i)
        planes.push_back(ColorsWithoutWhite(*image, i, whole, mask));
    Status status = HasSameColors(image, info.image) ? kNoError : Convert(image, info, planes);
    if (status == kNoError) status = NewFloatStep(reference, step);
    if (status != kNoError) return status;
    const int32_t top = (over.top + over.bottom - rows) / 2, left = (over.left + over.right - columns) / 2;
    FloatPlanes(document, {top, left, top + rows, left + columns}, planes, mask);
    return kNoError;
}
} // namespace

void FloatPlanes(PaintDocument& document, const PixelRect& place, const Planes& planes,
                 const std::vector<uint8_t>& mask) {
    ImageDocInfo& info = document.info;
    SelectNothing(document);
    info.selectionKind = kSelectionFloating;
    info.selectionIsRect = false;
    info.edgesShown = true;
    info.floatHeight = place.bottom - place.top;
    info.floatWidth = place.right - place.left;
    PlaceFloat(info, place.top, place.left);
    document.floatMask = NewChannel(place, 8, mask);
    for (int32_t i = 0; i < CountMoving(info); ++i)
        info.channels[i].floatChannel = i < info.colorChannelCount
                                            ? NewChannel(place, info.image->depth, planes[size_t(i)])
                                            : NewChannel(place, 8, std::vector<uint8_t>(mask.size(), 255));
    for (size_t i = size_t(CountMoving(info)); i < planes.size(); ++i)
        if (!planes[i].empty()) info.channels[i].floatChannel = NewChannel(place, 8, planes[i]);
}

Status FloatImage(DocumentRef reference, ImageRef image, const ShortRect& over) {
    if (!FindPaintDocument(reference) || !image) return kBadParameter;
    const ShortRect place = over; // which may be the selection's, and change
    return ChangePaint("Paste", [&](AnyBlock* step) {
        PutDownFloat(reference);
        PreparePixelChange(reference);
        return LetFloat(reference, image, place, step);
    });
}

Status FloatSelection(DocumentRef reference, bool copy) {
    PaintDocument* document = FindPaintDocument(reference);
    if (!document || document->info.selectionKind == kSelectionNone) return kBadParameter;
    if (document->info.selectionKind == kSelectionFloating) return kNoError;
    return ChangePaint("Float", [&](AnyBlock* step) {
        PreparePixelChange(reference);
        ImageRef selected;
        Status status = GetPaintImage(reference, &selected);
        if (status != kNoError) return status;
        const SelectionState before = TakeSelection(reference);
        status = LetFloat(reference, selected, before.bounds, step);
        if (status == kNoError) {
            TakeHiddenColors(document->info, Wide(before.bounds));
            TakeKeptSelections(document->info, Wide(before.bounds));
            NoteOrigin(*document, before);
            if (!copy) (MovesAll(document->info) ? ClearPixels : ClearEditedPixels)(document->info, before);
        }
        DisposeImageDoc(selected);
        return status;
    });
}

void PutDownFloat(DocumentRef document) {
    const ImageDocInfo* info = GetImageDocInfo(document);
    if (info && info->selectionKind == kSelectionFloating)
        ChangePaint("Defloat", [&](AnyBlock* step) { return DefloatSelection(document, step); });
}

Status DefloatSelection(DocumentRef reference, AnyBlock* step) {
    *step = nullptr;
    PaintDocument* document = FindPaintDocument(reference);
    if (!document || document->info.selectionKind != kSelectionFloating) return kBadParameter;
    const Status status = NewFloatStep(reference, step);
    if (status != kNoError) return status;
    const LiftedPixels pixels = LiftedFrom(*document);
    const ShortPoint place = document->info.floatPosition;
    PutDown(pixels, place);
    SelectAt(*document, pixels, place);
    return kNoError;
}

FloatInPicture::FloatInPicture(DocumentRef document) : document(document) {
    DefloatSelection(document, &step);
}

FloatInPicture::~FloatInPicture() {
    if (!step) return;
    if (FindPaintDocument(document)) UndoFloat(step, kPaintUndo);
    UndoFloat(step, kPaintDiscardRedo);
    PaintUtils().DisposePaintUndoStep(step);
}

std::vector<int32_t> MovingChannels(const ImageDocInfo& info) {
    const int32_t colors = info.colorChannelCount, count = CountMoving(info);
    const bool takesAll = MovesAll(info),
               hasColors = std::any_of(info.channels, info.channels + colors, IsEdited);
    std::vector<int32_t> moving;
    for (int32_t i = 0; i < info.image->channelCount; ++i)
        if (takesAll ? i < count : IsEdited(info.channels[i]) && (i < colors) == hasColors)
            moving.push_back(i);
    return moving;
}

LiftedPixels LiftedFrom(const PaintDocument& document) {
    const ImageDocInfo& info = document.info;
    const std::shared_ptr<const Origin> origin = OriginOf(document);
    LiftedPixels lifted{{}, {}, kNeverWhole, *FindChannel(document.floatMask), origin};
    std::vector<int32_t> moving = origin ? origin->moving : MovingChannels(info);
    // What is pasted has colours alone.
    if (!info.channels[moving[0]].floatChannel) {
        moving.resize(size_t(CountMoving(info)));
        std::iota(moving.begin(), moving.end(), 0);
    }
    for (const int32_t i : moving)
        lifted.planes.push_back({i, info.image->channels[i].channel,
                                 *FindChannel(info.channels[i].floatChannel), IsMixed(info, i)});
    const auto isTransparency = [&](const LiftedPlane& plane) {
        return plane.index == info.colorChannelCount;
    };
    if (!MaskChannelOf(info.image) || std::ranges::any_of(lifted.planes, isTransparency)) return lifted;
    // Where the transparency stays, a faint colour is as good as another, but what is clear has none. Kept
    // selections are everywhere.
    const bool hasColors = lifted.planes[0].index < info.colorChannelCount;
    lifted.wholeFrom = hasColors ? kLeastTelling : 0;
    if (hasColors && HasMatte(info.mode))
        lifted.transparency = info.image->channels[info.colorChannelCount].channel;
    return lifted;
}

void PutDown(const LiftedPixels& lifted, ShortPoint place) {
    const PixelRect own = lifted.mask.Bounds(),
                    area = {place.v, place.h, place.v + own.bottom, place.h + own.right};
    const Origin* origin = lifted.origin.get();
    std::vector<uint8_t> mask = Pixels(lifted.mask, own);
    if (origin && lifted.wholeFrom != kNeverWhole)
        std::ranges::transform(
            mask, Pixels(origin->selection, own), mask.begin(),
            [&](uint8_t seen, uint8_t selected) { return seen >= lifted.wholeFrom ? selected : uint8_t(0); });
    const bool isBack = origin && origin->place.v == place.v && origin->place.h == place.h;
    const Channel* const transparency = FindChannel(lifted.transparency);
    const std::vector<uint8_t> opacity = transparency ? Pixels(*transparency, area) : std::vector<uint8_t>();
    for (size_t i = 0; i < lifted.planes.size(); ++i) {
        const LiftedPlane& plane = lifted.planes[i];
        Channel* channel = FindChannel(plane.live);
        if (!channel) continue;
        std::vector<uint8_t> part = plane.isMixed && channel->Depth() > 1 ? mask : Unmixed(mask);
        // The transparency comes after the numbers of a palette, and is still that of the ground.
        if (!plane.isMixed && lifted.planes.size() > 1)
            part = Prevailing(mask, Pixels(*FindChannel(lifted.planes[1].live), area));
        std::vector<uint8_t> pixels = Pixels(plane.pixels, own);
        if (isBack) {
            PutBack(*channel, area, origin->image[i], Pixels(origin->lifted[i], own), pixels, part);
            continue;
        }
        LayOverWhite(pixels.data(), opacity.data(), opacity.size());
        Blend(*channel, area, pixels, part);
    }
}

void SelectAt(PaintDocument& document, const LiftedPixels& lifted, ShortPoint place) {
    const Channel shape = ShapeOf(lifted.mask, lifted.origin.get());
    const PixelRect own = shape.Bounds();
    auto selection = std::make_unique<Channel>(document.info.height, document.info.width, 8);
    selection->Fill(0);
    selection->Write({place.v, place.h, place.v + own.bottom, place.h + own.right}, Pixels(shape, own).data(),
                     own.right, 1);
    SelectPixels(document, AddChannel(std::move(selection)));
}

Status GetPaintImage(DocumentRef reference, ImageRef* image) {
    *image = nullptr;
    const PaintDocument* document = FindPaintDocument(reference);
    if (!document) return kBadParameter;
    const ImageDocInfo& info = document->info;
    const bool isFloating = info.selectionKind == kSelectionFloating;
    const PixelRect area =
        isFloating ? PixelRect{0, 0, info.floatHeight, info.floatWidth} : Wide(info.selectionBounds);
    const Channel* selection = FindChannel(isFloating ? document->floatMask : info.selectionChannel);
    const Channel* opacity = isFloating ? nullptr : MaskChannelOf(info.image);
    const bool withMask = opacity || (selection && !info.selectionIsRect);
    const int32_t rows = area.bottom - area.top, columns = area.right - area.left;
    const Status status = NewImageDoc(info.mode, rows, columns, withMask, image);
    if (status != kNoError) return status;
    ImageDoc& made = **image;
    made.hResolution = info.image->hResolution;
    made.vResolution = info.image->vResolution;
    if (info.image->palette) std::copy_n(GetImageDocPalette(info.image), 768, GetImageDocPalette(*image));

    const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
    std::vector<uint8_t> mask(size_t(rows) * size_t(columns), 255);
    if (selection) mask = Pixels(*selection, area);
    for (int32_t i = 0; i < info.colorChannelCount; ++i) {
        const Channel& from =
            *FindChannel(isFloating ? info.channels[i].floatChannel : info.image->channels[i].channel);
        std::vector<uint8_t> pixels = Pixels(from, area);
        if (withMask && HasMatte(info.mode)) LayOverWhite(pixels.data(), mask.data(), pixels.size());
        Blend(*FindChannel(made.channels[i].channel), {0, 0, rows, columns}, pixels,
              std::vector<uint8_t>(pixels.size(), 255));
    }
    if (withMask) {
        if (opacity) {
            const std::vector<uint8_t> shown = Pixels(*opacity, area);
            ops.CombineMaskRows(rows, columns, mask.data(), columns, shown.data(), columns, mask.data(),
                                columns);
        }
        MaskChannelOf(*image)->Write({0, 0, rows, columns}, mask.data(), columns, 1);
    }
    return kNoError;
}
