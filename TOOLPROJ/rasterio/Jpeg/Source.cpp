#include "TOOLPROJ/rasterio/Jpeg/Source.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"

#include <algorithm>

namespace {
constexpr float kNeutral = 128;

struct Weights {
    double red, green, blue;
};
constexpr Weights kLuminance{0.299, 0.587, 0.114};
constexpr Weights kChrominances[2] = {{-0.16874, -0.33126, 0.5}, {0.5, -0.41869, -0.08131}};

size_t CountPlanes(ImageMode mode) {
    return mode == kGrayMode ? 1 : mode == kCmykMode ? 4 : 3;
}

double Weigh(const Weights& weights, const JpegSamplePlane* colors, int32_t row, int32_t column) {
    return weights.red * colors[0].rows[row][column] + weights.green * colors[1].rows[row][column] +
           weights.blue * colors[2].rows[row][column];
}

// Repeats the last column and row up to a multiple of the unit.
void Extend(JpegSamplePlane& plane, int32_t height, int32_t width, int32_t unit) {
    const int32_t wholeHeight = (height + unit - 1) / unit * unit,
                  wholeWidth = (width + unit - 1) / unit * unit;
    for (int32_t row = 0; row < height; ++row)
        std::fill(plane.rows[row] + width, plane.rows[row] + wholeWidth, plane.rows[row][width - 1]);
    for (int32_t row = height; row < wholeHeight; ++row)
        std::copy_n(plane.rows[height - 1], wholeWidth, plane.rows[row]);
}

// The mean over cells of divisor x divisor pixels.
template <int32_t divisor>
void ConvertChrominance(const Weights weights, const JpegSamplePlane* __restrict colors, int32_t height,
                        int32_t width, JpegSamplePlane& __restrict plane) {
    for (int32_t row = 0; row < height; ++row) {
        for (int32_t column = 0; column < width; ++column) {
            float sum = 0;
            for (int32_t down = 0; down < divisor; ++down)
                for (int32_t across = 0; across < divisor; ++across)
                    sum =
                        float(sum + Weigh(weights, colors, row * divisor + down, column * divisor + across));
            plane.rows[row][column] = std::min(sum / (divisor * divisor) + kNeutral, 255.0f);
        }
    }
}
} // namespace

JpegSource::JpegSource(ImageRef image, bool downsampling, int32_t smoothing)
    : chromaDivisor(downsampling && CountPlanes(image->mode) == 3 ? 2 : 1), planes(CountPlanes(image->mode)),
      image(image), neighbourWeight(float(smoothing) * 20 / 1024), centreWeight(1 - neighbourWeight * 8),
      bordered(2), colors(IsColor() ? 3 : 0) {}

// Where a neighbouring tile is missing the frame repeats the tile's own edge. One that is a single pixel wide
// or high counts as missing.
Status JpegSource::FillBorderedStrip(size_t channel, const PixelRect& strip) {
    BorderedStrip& bytes = bordered[0];
    const auto read = [&](const PixelRect& rect, uint8_t* first) {
        return hostGlobals->hostServices->channels->ReadChannelRect(image->channels[channel].channel, &rect,
                                                                    first, kTileSide + 2, 1);
    };
    if (neighbourWeight == 0) return read(strip, &bytes[1][1]);
    if (const Status status =
            read({strip.top - 1, strip.left - 1, strip.bottom + 1, strip.right + 1}, bytes[0].data()))
        return status;
    const size_t height = size_t(RectHeight(strip)), width = size_t(RectWidth(strip));
    const bool beginsTile = strip.top % kTileSide == 0;
    const bool endsTile = strip.bottom % kTileSide == 0 || strip.bottom == image->height;
    const size_t firstOwn = beginsTile ? 1 : 0, lastOwn = endsTile ? height : height + 1;
    const auto repeat = [&](size_t row, size_t column) {
        bytes[row][column] = bytes[std::clamp(row, firstOwn, lastOwn)][std::clamp<size_t>(column, 1, width)];
    };
    for (size_t column = 0; column <= width + 1; ++column) {
        if (strip.top == 0) repeat(0, column);
        if (endsTile && strip.bottom >= image->height - 1) repeat(height + 1, column);
    }
    for (size_t row = 0; row <= height + 1; ++row) {
        if (strip.left == 0) repeat(row, 0);
        if (strip.right >= image->width - 1) repeat(row, width + 1);
    }
    return kNoError;
}

void JpegSource::Smooth(const BorderedStrip& bytes, int32_t height, int32_t width,
                        JpegSamplePlane& plane) const {
    for (size_t row = 0; row < size_t(height); ++row) {
        const uint8_t *above = bytes[row].data(), *middle = bytes[row + 1].data(),
                      *below = bytes[row + 2].data();
        float* const samples = plane.rows[row];
        if (neighbourWeight == 0) {
            std::copy_n(middle + 1, width, samples);
            continue;
        }
        for (int32_t x = 0; x < width; ++x) {
            const int32_t around = above[x] + above[x + 1] + above[x + 2] + middle[x] + middle[x + 2] +
                                   below[x] + below[x + 1] + below[x + 2];
            samples[x] = float(middle[x + 1]) * centreWeight + float(around) * neighbourWeight;
        }
        if (image->mode == kGrayMode)
            std::transform(samples, samples + width, samples,
                           [](float grey) { return uint8_t(int64_t(grey)); });
    }
}

void JpegSource::ConvertToYCbCr(int32_t height, int32_t width) {
    for (JpegSamplePlane& color : colors) Extend(color, height, width, chromaDivisor);
    const JpegSamplePlane* __restrict const rgb = colors.data();
    JpegSamplePlane& __restrict luminance = planes[0];
    for (int32_t row = 0; row < height; ++row)
        for (int32_t column = 0; column < width; ++column)
            luminance.rows[row][column] = std::min(float(Weigh(kLuminance, rgb, row, column)), 255.0f);
    for (size_t i = 0; i < 2; ++i) {
        if (chromaDivisor == 1)
            ConvertChrominance<1>(kChrominances[i], rgb, height, width, planes[i + 1]);
        else
            ConvertChrominance<2>(kChrominances[i], rgb, (height + 1) / 2, (width + 1) / 2, planes[i + 1]);
    }
}

WIDE_LOOPS Status JpegSource::LoadStrip(const PixelRect& strip) {
    const int32_t height = RectHeight(strip), width = RectWidth(strip);
    const bool isIndexed = image->mode == kIndexedMode;
    for (size_t i = 0; i < planes.size(); ++i) {
        if (i == 0 || !isIndexed)
            if (const Status status = FillBorderedStrip(i, strip)) return status;
        if (isIndexed) {
            const uint8_t* levels = hostGlobals->hostServices->imageDocs->GetImageDocPalette(image);
            if (!levels) return kOutOfMemory;
            for (size_t row = 0; row < size_t(height) + 2; ++row)
                std::ranges::transform(bordered[0][row], bordered[1][row].begin(),
                                       [&](uint8_t index) { return levels[i * 256 + index]; });
        }
        Smooth(bordered[isIndexed], height, width, IsColor() ? colors[i] : planes[i]);
    }
    if (IsColor()) ConvertToYCbCr(height, width);
    for (size_t i = 0; i < planes.size(); ++i) {
        const int32_t divisor = DivisorOf(i);
        Extend(planes[i], (height + divisor - 1) / divisor, (width + divisor - 1) / divisor,
               8 * chromaDivisor / divisor);
    }
    return kNoError;
}

void JpegSource::ConvertToRgb(int32_t row, int32_t width) {
    const int32_t shift = chromaDivisor - 1;
    for (int32_t column = 0; column < width; ++column) {
        const double y = planes[0].rows[row][column];
        const double cb = planes[1].rows[row >> shift][column >> shift] - kNeutral;
        const double cr = planes[2].rows[row >> shift][column >> shift] - kNeutral;
        colors[0].rows[row][column] = float(y + 1.402 * cr);
        colors[1].rows[row][column] = float(y - 0.34414 * cb - 0.71414 * cr);
        colors[2].rows[row][column] = float(y + 1.772 * cb);
    }
}

WIDE_LOOPS Status JpegSource::FlushStrip(const PixelRect& strip) {
    const int32_t height = RectHeight(strip), width = RectWidth(strip);
    for (int32_t row = 0; row < height && IsColor(); ++row) ConvertToRgb(row, width);
    BorderedStrip& bytes = bordered[0];
    for (size_t i = 0; i < planes.size(); ++i) {
        const JpegSamplePlane& plane = IsColor() ? colors[i] : planes[i];
        for (size_t row = 0; row < size_t(height); ++row)
            std::transform(plane.rows[row], plane.rows[row] + width, bytes[row].begin(),
                           [](float sample) { return uint8_t(std::clamp(int32_t(sample), 0, 255)); });
        if (const Status status = hostGlobals->hostServices->channels->WriteChannelRect(
                image->channels[i].channel, &strip, bytes.data(), kTileSide + 2, 1))
            return status;
    }
    return kNoError;
}
