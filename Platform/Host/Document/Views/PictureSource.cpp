#include "Platform/Host/Document/Views/PictureSource.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/ShownChannels.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
PixelRect Shifted(const PixelRect& rect, int32_t down, int32_t right) {
    return {rect.top + down, rect.left + right, rect.bottom + down, rect.right + right};
}

RgbImage ImageFor(const PixelRect& place, int32_t samples, bool isOpaque) {
    RgbImage image;
    image.height = place.bottom - place.top, image.width = place.right - place.left;
    image.top = place.top, image.left = place.left;
    image.samples = samples;
    image.pixels.resize(size_t(image.height) * size_t(image.width) * size_t(samples));
    if (!isOpaque) image.opacity.resize(size_t(image.height) * size_t(image.width));
    return image;
}

PixelRect AreaOf(const ImageDoc& image) {
    const PixelRect whole{0, 0, image.height, image.width};
    return IsEmpty(image.area) ? whole : Intersect(image.area, whole);
}

// Often a picture has a transparency channel in which nothing is transparent.
bool IsOpaque(ImageRef image) {
    const Channel* const mask = MaskChannelOf(image);
    for (int32_t tile = 1; mask && tile <= mask->CountTiles(); tile++)
        if (mask->TileValue(tile) != 255) return false;
    return true;
}

// Some rows of the result.
void ReadStrip(ImageRef image, const PixelRect& strip, uint32_t hidden, uint8_t* pixels, int32_t samples,
               uint8_t* opacity) {
    const int32_t height = strip.bottom - strip.top, width = strip.right - strip.left;
    const size_t plane = size_t(height) * size_t(width);
    const int32_t planes =
        std::min<int32_t>(std::max(1, GetModeChannelCount(image->mode)), image->channelCount);
    std::vector<uint8_t> levels(plane * size_t(planes));
    if (opacity) MaskChannelOf(image)->ReadBytes(strip, opacity, width);
    for (int32_t i = 0; i < planes; i++) {
        uint8_t* const colors = levels.data() + plane * size_t(i);
        if (const Channel* channel = FindChannel(image->channels[i].channel))
            channel->ReadBytes(strip, colors, width);
        if (opacity && HasMatte(image->mode)) // the colours lie over white
            hostGlobals->hostServices->imageOps->UnmatteRows(height, width, colors, width, opacity, width,
                                                             colors, width);
        if (hidden >> i & 1) std::fill_n(colors, plane, NothingOf(image->mode, i));
    }
    const ImageMode mode = image->mode == kBitmapMode ? kGrayMode : image->mode;
    const PSPixelMap from{1, strip, mode, width, 1, int32_t(plane), levels.data()},
        to{1, strip, samples == 4 ? kCmykMode : kRgbMode, width * samples, samples, 1, pixels};
    ConvertPixelMap(&from, &to, image->palette);
}

RgbImage ReadArea(ImageRef image, const PixelRect& area, uint32_t hidden, int32_t samples, bool isOpaque) {
    RgbImage result = ImageFor(area, samples, isOpaque);
    constexpr int32_t kStripPixels = 1 << 16;
    const int32_t stripRows = std::clamp(kStripPixels / std::max(result.width, 1), 1, kStripPixels);
    ParallelFor((result.height + stripRows - 1) / stripRows, [&](int32_t i) {
        const int32_t first = i * stripRows, top = area.top + first;
        const size_t pixel = size_t(first) * size_t(result.width);
        ReadStrip(image, {top, area.left, std::min(top + stripRows, area.bottom), area.right}, hidden,
                  &result.pixels[pixel * size_t(samples)], samples,
                  isOpaque ? nullptr : &result.opacity[pixel]);
    });
    return result;
}

// A part of pixels in memory.
RgbImage Cut(const RgbImage& image, const PixelRect& part) {
    RgbImage result = ImageFor(part, image.samples, image.opacity.empty());
    const PixelRect common =
        Intersect(part, {image.top, image.left, image.top + image.height, image.left + image.width});
    for (int32_t row = common.top; row < common.bottom; row++) {
        const auto copy = [&](const std::vector<uint8_t>& from, std::vector<uint8_t>& to, size_t samples) {
            const auto at = [&](const RgbImage& in) {
                return ptrdiff_t((size_t(row - in.top) * size_t(in.width) + size_t(common.left - in.left)) *
                                 samples);
            };
            std::copy_n(from.begin() + at(image), size_t(common.right - common.left) * samples,
                        to.begin() + at(result));
        };
        copy(image.pixels, result.pixels, size_t(image.samples));
        if (!image.opacity.empty()) copy(image.opacity, result.opacity, 1);
    }
    return result;
}

// How the pixels of a picture lie in the one that is made of them: first the axes are exchanged.
struct Order {
    bool isTransposed, isMirrored, isUpsideDown;
    int32_t height, width; // of what is made

    PixelRect Before(PixelRect part) const {
        if (isMirrored) part = {part.top, width - part.right, part.bottom, width - part.left};
        if (isUpsideDown) part = {height - part.bottom, part.left, height - part.top, part.right};
        return isTransposed ? PixelRect{part.left, part.top, part.right, part.bottom} : part;
    }

    template <size_t kSamples>
    void Arrange(const std::vector<uint8_t>& from, std::vector<uint8_t>& to, const RgbImage& made) const {
        const ptrdiff_t across = isTransposed ? made.height : 1, down = isTransposed ? 1 : made.width;
        const ptrdiff_t columnStep = isMirrored ? -across : across, rowStep = isUpsideDown ? -down : down;
        const ptrdiff_t first =
            (isMirrored ? across * (made.width - 1) : 0) + (isUpsideDown ? down * (made.height - 1) : 0);
        uint8_t* pixel = to.data();
        for (int32_t y = 0; y < made.height; y++)
            for (int32_t x = 0; x < made.width; x++, pixel += kSamples) {
                const uint8_t* const source = &from[size_t(first + y * rowStep + x * columnStep) * kSamples];
                for (size_t i = 0; i < kSamples; i++) pixel[i] = source[i];
            }
    }

    RgbImage Arranged(const RgbImage& image, const PixelRect& part) const {
        RgbImage made = ImageFor(part, image.samples, image.opacity.empty());
        if (image.samples == 4)
            Arrange<4>(image.pixels, made.pixels, made);
        else
            Arrange<3>(image.pixels, made.pixels, made);
        if (!image.opacity.empty()) Arrange<1>(image.opacity, made.opacity, made);
        return made;
    }
};

// Of a picture of four inks.
RgbImage OnlyInks(const RgbImage& image, DrawnInks drawn) {
    RgbImage only = image;
    only.samples = 3;
    only.pixels.resize(image.pixels.size() / 4 * 3);
    for (size_t i = 0; i < image.pixels.size() / 4; i++)
        for (size_t c = 0; c < 3; c++)
            only.pixels[i * 3 + c] = image.pixels[i * 4 + (drawn == DrawnInks::Black ? 3 : c)];
    return only;
}

RgbImage AsLight(RgbImage image) {
    image.pixels.assign(image.pixels.size() / size_t(image.samples) * 3, image.samples == 4 ? 255 : 0);
    image.samples = 3;
    return image;
}

RgbImage InInks(RgbImage image, DrawnInks drawn) {
    if (drawn == DrawnInks::None || image.pixels.empty()) return image;
    if (drawn == DrawnInks::Light) return AsLight(std::move(image));
    if (image.samples == 3) {
        RgbImage inks = image;
        inks.samples = 4;
        inks.pixels.resize(image.pixels.size() / 3 * 4);
        const PSPixelMap from = image.Map(), to = inks.Map();
        ConvertPixelMap(&from, &to, nullptr);
        image = std::move(inks);
    }
    RgbImage only = OnlyInks(image, drawn);
    if (drawn == DrawnInks::Colored) KeepInksUnderBlack(only, OnlyInks(image, DrawnInks::Black));
    return only;
}
} // namespace

RgbImage ReadImage(ImageRef image) {
    if (!image || IsEmpty(AreaOf(*image))) return {};
    RgbImage read = ReadArea(image, AreaOf(*image), 0, 3, !MaskChannelOf(image));
    read.top = read.left = 0;
    return read;
}

PictureSource SourceOf(ImageRef image, uint32_t hidden, bool keepsInks) {
    if (!image || IsEmpty(AreaOf(*image))) return {};
    const PixelRect area = AreaOf(*image);
    const bool isOpaque = IsOpaque(image);
    const int32_t samples = keepsInks && isOpaque && image->mode == kCmykMode ? 4 : 3;
    return {area.bottom - area.top, area.right - area.left, samples, isOpaque, [=](const PixelRect& part) {
                RgbImage read =
                    ReadArea(image, Shifted(part, area.top, area.left), hidden, samples, isOpaque);
                read.top = part.top, read.left = part.left;
                return read;
            }};
}

PictureSource SourceOf(const RgbImage& image) {
    if (image.pixels.empty()) return {};
    return {std::max(image.wholeHeight, image.height), std::max(image.wholeWidth, image.width), image.samples,
            image.opacity.empty(), [&image](const PixelRect& part) { return Cut(image, part); }};
}

PictureSource InDrawnInks(PictureSource picture) {
    const DrawnInks drawn = CurrentView().purpose.Inks();
    if (drawn == DrawnInks::None) return picture;
    (picture.samples == 4 ? State<DrawnColors>().hasInks : State<DrawnColors>().hasLight) = true;
    picture.samples = 3;
    picture.read = [=, read = picture.read](const PixelRect& part) { return InInks(read(part), drawn); };
    return picture;
}

void KeepInksUnderBlack(RgbImage& colored, const RgbImage& black) {
    for (size_t i = 0; i < colored.opacity.size(); i++) {
        const uint8_t* const others = &colored.pixels[i * 3];
        const int alone = std::min({others[0], others[1], others[2]}) * (255 - black.pixels[i * 3]) / 255;
        const int cover = colored.opacity[i];
        colored.opacity[i] = uint8_t(cover - cover * (255 - cover) / 255 * alone / 255);
    }
}

RgbImage InDrawnInks(RgbImage image) {
    return InInks(std::move(image), CurrentView().purpose.Inks());
}

PictureSource Covered(PictureSource picture, ImageRef mask) {
    const PictureSource cover = SourceOf(mask, 0, false);
    if (cover.height == 0) return picture;
    picture.isOpaque = false;
    picture.read = [=, read = picture.read, height = picture.height,
                    width = picture.width](const PixelRect& part) {
        const auto row = [&](int32_t y) { return int32_t(int64_t(y) * cover.height / height); };
        const auto column = [&](int32_t x) { return int32_t(int64_t(x) * cover.width / width); };
        RgbImage image = read(part);
        image.opacity.resize(image.pixels.size() / size_t(image.samples), 255);
        const RgbImage levels = cover.read(
            {row(part.top), column(part.left), row(part.bottom - 1) + 1, column(part.right - 1) + 1});
        uint8_t* opacity = image.opacity.data();
        for (int32_t y = part.top; y < part.bottom; y++)
            for (int32_t x = part.left; x < part.right; x++, opacity++) {
                const size_t level =
                    size_t(row(y) - levels.top) * size_t(levels.width) + size_t(column(x) - levels.left);
                *opacity = uint8_t((*opacity * levels.pixels[level * 3] + 127) / 255);
            }
        return image;
    };
    return picture;
}

PictureSource Faded(PictureSource picture, int strength) {
    if (strength == 255) return picture;
    picture.isOpaque = false;
    picture.read = [=, read = picture.read](const PixelRect& part) {
        RgbImage image = read(part);
        image.Fade(strength);
        return image;
    };
    return picture;
}

bool Straighten(PictureSource& picture, Affine& toDevice) {
    constexpr double kMostDrift = 0.05; // pixels of the device, since matrices aren't exact
    const auto isNothing = [](double drift) { return std::abs(drift) < kMostDrift; };
    const bool isTransposed =
        isNothing(toDevice.hh * picture.width) && isNothing(toDevice.vv * picture.height);
    if (isTransposed) {
        toDevice = {toDevice.vh, toDevice.vv, toDevice.hh, toDevice.hv, toDevice.h, toDevice.v};
        std::swap(picture.height, picture.width);
    } else if (!isNothing(toDevice.hv * picture.width) || !isNothing(toDevice.vh * picture.height)) {
        return false;
    }
    toDevice.hv = toDevice.vh = 0;
    const Order order{isTransposed, toDevice.hh < 0, toDevice.vv < 0, picture.height, picture.width};
    if (order.isMirrored) toDevice = Compose(toDevice, {-1, 0, 0, 1, double(picture.width), 0});
    if (order.isUpsideDown) toDevice = Compose(toDevice, {1, 0, 0, -1, 0, double(picture.height)});
    if (isTransposed || order.isMirrored || order.isUpsideDown)
        picture.read = [order, read = std::move(picture.read)](const PixelRect& part) {
            return order.Arranged(read(order.Before(part)), part);
        };
    return true;
}
