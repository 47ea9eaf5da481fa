#include "Platform/Host/Document/Views/Sampling.h"

#include "Platform/Host/Document/Images/Channel.h"

#include <algorithm>
#include <cmath>

namespace {
// Of a direction of the picture, how much of a pixel of the device lies within the picture.
double Overlap(double place, double length, double step) {
    const double inside = std::min(place + step / 2, length) - std::max(place - step / 2, 0.0);
    return std::clamp(inside / step, 0.0, 1.0);
}
} // namespace

PixelRect BoundsAfter(const Affine& affine, const PixelRect& rect, double most, double drift) {
    double top = INFINITY, left = INFINITY, bottom = -INFINITY, right = -INFINITY;
    for (const double y : {rect.top, rect.bottom})
        for (const double x : {rect.left, rect.right}) {
            const PathPoint point = affine({x, y});
            top = std::min(top, point.y), bottom = std::max(bottom, point.y);
            left = std::min(left, point.x), right = std::max(right, point.x);
        }
    const auto before = [=](double edge) {
        return int32_t(std::floor(std::clamp(edge + drift, -most, most)));
    };
    const auto behind = [=](double edge) {
        return int32_t(std::ceil(std::clamp(edge - drift, -most, most)));
    };
    return {before(top), before(left), behind(bottom), behind(right)};
}

Sampler::Sampler(const Affine& toPicture, int32_t height, int32_t width, PictureEdge edge, bool isSmooth)
    : toPicture(toPicture), across{width, std::hypot(toPicture.hh, toPicture.vh)},
      down{height, std::hypot(toPicture.hv, toPicture.vv)}, edge(edge), isSmooth(isSmooth) {}

PixelRect Sampler::PartFor(const PixelRect& area) const {
    const PixelRect touched = BoundsAfter(toPicture, area, 1 << 30);
    return Intersect({touched.top - 1, touched.left - 1, touched.bottom + 1, touched.right + 1},
                     {0, 0, down.length, across.length});
}

int32_t Sampler::BlockSide() const {
    constexpr double kSide = 256;
    return std::max(int32_t(kSide / std::max({across.step, down.step, 1.0})), 1);
}

Sampler::Span Sampler::SpanAt(double place, const Direction& direction) const {
    double reach = std::max(direction.step, 1.0) / 2;
    if (!isSmooth && direction.step < 1) place = std::floor(place) + 0.5, reach = 0.5;
    const int64_t end = int64_t(direction.length) * kUnits;
    const auto units = [&](double at) {
        return int64_t(std::clamp(at, 0.0, double(direction.length)) * kUnits + 0.5);
    };
    const int64_t from = std::min(units(place - reach), end - 1);
    return {from, std::max(units(place + reach), from + 1)};
}

double Sampler::CoverAt(PathPoint place) const {
    if (edge == PictureEdge::kNone) return 1;
    const double cover =
        Overlap(place.x, across.length, across.step) * Overlap(place.y, down.length, down.step);
    return edge == PictureEdge::kStepped ? std::floor(cover + 0.5) : cover;
}

template <size_t kSamples, bool kIsOpaque>
void Sampler::SampleAs(const RgbImage& part, const PixelRect& area, RgbImage& drawn) const {
    // Of a span, how much lies in a pixel.
    const auto within = [](const Span& span, int64_t pixel) {
        return uint64_t(std::min(span.to, (pixel + 1) * kUnits) - std::max(span.from, pixel * kUnits));
    };
    for (int32_t y = area.top; y < area.bottom; y++)
        for (int32_t x = area.left; x < area.right; x++) {
            const PathPoint place = toPicture({x + 0.5, y + 0.5});
            const double cover = CoverAt(place);
            const size_t to = size_t(y - drawn.top) * size_t(drawn.width) + size_t(x - drawn.left);
            if (cover == 0) continue;
            const Span columns = SpanAt(place.x, across), rows = SpanAt(place.y, down);
            uint64_t sums[kSamples] = {}, opaque = 0;
            for (int64_t row = rows.from / kUnits; row * kUnits < rows.to; row++) {
                uint64_t inRow[kSamples] = {}, opaqueInRow = 0;
                const int64_t first = columns.from / kUnits;
                size_t from = size_t(row - part.top) * size_t(part.width) + size_t(first - part.left);
                for (int64_t column = first; column * kUnits < columns.to; column++, from++) {
                    uint64_t weight = within(columns, column);
                    if constexpr (!kIsOpaque) weight *= part.opacity[from];
                    for (size_t i = 0; i < kSamples; i++)
                        inRow[i] += weight * part.pixels[from * kSamples + i];
                    opaqueInRow += weight;
                }
                const uint64_t weight = within(rows, row);
                for (size_t i = 0; i < kSamples; i++) sums[i] += inRow[i] * weight;
                opaque += opaqueInRow * weight;
            }
            if (opaque == 0) continue;
            const double share = 1 / double(opaque);
            for (size_t i = 0; i < kSamples; i++)
                drawn.pixels[to * kSamples + i] = uint8_t(double(sums[i]) * share + 0.5);
            if (drawn.opacity.empty()) continue;
            const double all = double(columns.to - columns.from) * double(rows.to - rows.from);
            drawn.opacity[to] = uint8_t(cover * (kIsOpaque ? 255 : double(opaque) / all) + 0.5);
        }
}

bool Sampler::IsOneToOne() const {
    return toPicture.hh == 1 && toPicture.vv == 1 && toPicture.hv == 0 && toPicture.vh == 0 &&
           toPicture.h == std::floor(toPicture.h) && toPicture.v == std::floor(toPicture.v);
}

void Sampler::Copy(const RgbImage& part, const PixelRect& area, RgbImage& drawn) const {
    const auto down = int32_t(toPicture.v), right = int32_t(toPicture.h);
    const PixelRect seen = Intersect(area, {part.top - down, part.left - right, part.top + part.height - down,
                                            part.left + part.width - right});
    const auto samples = size_t(part.samples);
    for (int32_t y = seen.top; y < seen.bottom; y++) {
        const size_t from =
            size_t(y + down - part.top) * size_t(part.width) + size_t(seen.left + right - part.left);
        const size_t to = size_t(y - drawn.top) * size_t(drawn.width) + size_t(seen.left - drawn.left);
        const auto count = size_t(seen.right - seen.left);
        std::copy_n(&part.pixels[from * samples], count * samples, &drawn.pixels[to * samples]);
        if (!part.opacity.empty()) std::copy_n(&part.opacity[from], count, &drawn.opacity[to]);
    }
}

void Sampler::Sample(const RgbImage& part, const PixelRect& area, RgbImage& drawn) const {
    if (IsOneToOne()) return Copy(part, area, drawn);
    if (part.samples == 4)
        SampleAs<4, true>(part, area, drawn);
    else if (part.opacity.empty())
        SampleAs<3, true>(part, area, drawn);
    else
        SampleAs<3, false>(part, area, drawn);
}
