#include "Platform/Host/Output/PostScript/InkBlend.h"

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Output/PostScript/Plates.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace {
constexpr int32_t kAlike = 4;
constexpr int64_t kMostKeptPixels = 40'000'000; // of a page: 320 MB

using Light = std::array<int32_t, 3>;
using Inks = std::array<int32_t, 4>;

int32_t Distance(const Light& a, const Light& b) {
    return std::max({std::abs(a[0] - b[0]), std::abs(a[1] - b[1]), std::abs(a[2] - b[2])});
}

Inks InksOf(const Light& light) {
    const int32_t black = 255 - std::ranges::max(light);
    return {255 - light[0] - black, 255 - light[1] - black, 255 - light[2] - black, black};
}

KnownInks KnownOf(const CMYKColor& inks) {
    ColorSpec color;
    MakeCMYKColor(inks, &color);
    RGBColor light;
    ColorToRGB(&color, &light);
    return {{light.red >> 8, light.green >> 8, light.blue >> 8},
            {inks.cyan >> 8, inks.magenta >> 8, inks.yellow >> 8, inks.black >> 8}};
}

// Under black the others stay longer, or a shadow would begin with a pale rim.
Inks Mix(const Inks& under, const Inks& over, int32_t cover) {
    const int32_t share = 255 - cover, stays = share + share * cover / 255 * over[3] / 255;
    Inks mixed;
    for (size_t i = 0; i < mixed.size(); i++) // an ink that both have full would come to more than that
        mixed[i] = std::min((over[i] * cover + under[i] * (i < 3 ? stays : share) + 127) / 255, 255);
    return mixed;
}

// Of those that look alike the one with the most ink.
const KnownInks* Find(const Light& light, const std::vector<KnownInks>& known, int32_t tolerance) {
    const auto amount = [](const KnownInks& each) {
        return std::accumulate(each.inks.begin(), each.inks.end(), 0);
    };
    const KnownInks* nearest = nullptr;
    for (const KnownInks& each : known) {
        const int32_t distance = Distance(light, each.light);
        if (distance > tolerance) continue;
        if (nearest && distance == tolerance && amount(each) <= amount(*nearest)) continue;
        nearest = &each;
        tolerance = distance;
    }
    return nearest;
}

Inks InksOver(const Light& light, const std::vector<KnownInks>& own) {
    const KnownInks* const found = Find(light, own, kAlike);
    return found ? found->inks : InksOf(light);
}

// Another shadow may lie there already.
Inks InksUnder(const Light& light, const std::vector<KnownInks>& below, int32_t tolerance) {
    if (const KnownInks* const found = Find(light, below, tolerance)) return found->inks;
    const KnownInks* shaded = nullptr;
    int32_t shade = 0;
    for (const KnownInks& each : below) {
        const int32_t brightest = std::ranges::max(each.light);
        if (brightest < std::ranges::max(light)) continue;
        const int32_t left = std::ranges::max(light) * 255 / std::max(brightest, 1);
        const Light dark{each.light[0] * left / 255, each.light[1] * left / 255, each.light[2] * left / 255};
        const int32_t distance = Distance(light, dark);
        if (distance > tolerance) continue;
        shaded = &each;
        shade = 255 - left;
        tolerance = distance;
    }
    return shaded ? Mix(shaded->inks, {0, 0, 0, 255}, shade) : InksOf(light);
}

} // namespace

InkBlend::InkBlend(PostScriptOutput& output, const PixelRect& place)
    : output(output), place(place), picture(output.LiesOnInks(place) ? ImageLaidOver() : nullptr) {
    if (!picture) return;
    below.push_back(KnownOf({})); // paper
    for (const PostScriptOutput::Painted& each : output.painted)
        if (!IsEmpty(Intersect(each.place, place)))
            for (const CMYKColor& inks : each.inks) below.push_back(KnownOf(inks));
    const ViewSettings& settings = CurrentView().settings;
    for (const ViewInk* ink : {&settings.fill, &settings.pen})
        if (ink->visible && ink->kind == kFillColor && HasProcessInks(ink->color, settings)) {
            CMYKColor inks;
            ColorToCMYK(&ink->color, &inks);
            own.push_back(KnownOf(inks));
        }
}

std::vector<uint8_t> InkBlend::Row(const std::vector<uint8_t>& colors, int32_t row) const {
    if (!picture) return {};
    const PSPixelMap &image = *picture->image, &mask = *picture->mask;
    const ptrdiff_t y = place.top + row - picture->top, left = place.left - picture->left;
    PSPixelMap whole = image; // row, since it may have one bit a pixel
    whole.baseAddr += y * image.rowBytes;
    whole.bounds = {0, 0, 1, image.bounds.right - image.bounds.left};
    std::vector<uint8_t> paint(size_t(whole.bounds.right) * 3), inks(colors.size() / 3 * 4);
    const PSPixelMap plain{1, whole.bounds, kRgbMode, int32_t(paint.size()), 3, 1, paint.data()};
    if (ConvertPixelMap(&whole, &plain, picture->colorTable) != kNoError) return {};

    const PixelRect page = ExportedArea().value_or(PixelRect{});
    std::vector<PostScriptOutput::BlendedPixel> passing; // a poster's pixels are too many
    std::vector<PostScriptOutput::BlendedPixel>& blended =
        int64_t(page.bottom) * page.right <= kMostKeptPixels ? output.blended[place.top + row] : passing;
    blended.resize(std::max(blended.size(), size_t(place.left) + inks.size() / 4));

    Light lastOver{-1}, lastUnder{-1};
    Inks inksOver{}, inksUnder{};
    for (size_t x = 0; x < inks.size() / 4; x++) {
        int32_t cover = mask.baseAddr[y * mask.rowBytes + (left + ptrdiff_t(x)) * mask.colBytes];
        const int32_t share = 255 - cover;                           // of what lies below
        const int32_t tolerance = kAlike + 255 / std::max(share, 1); // since colours are rounded
        const Light seen{colors[x * 3], colors[x * 3 + 1], colors[x * 3 + 2]};
        Light over{}, under{};
        bool isExplained = share > 0;
        for (size_t i = 0; i < seen.size(); i++) {
            over[i] = paint[(size_t(left) + x) * 3 + i];
            if (share) under[i] = (seen[i] * 255 - over[i] * cover) / share;
            isExplained = isExplained && under[i] >= -tolerance && under[i] <= 255 + tolerance;
            under[i] = std::clamp(under[i], 0, 255);
        }
        if (!isExplained) { // the page may have it smoother
            over = seen;
            cover = 255;
        }
        if (over != lastOver) inksOver = InksOver(lastOver = over, own);
        PostScriptOutput::BlendedPixel& pixel = blended[size_t(place.left) + x];
        if (pixel.isKnown && Distance(under, {pixel.light[0], pixel.light[1], pixel.light[2]}) <= tolerance) {
            std::ranges::copy(pixel.inks, inksUnder.begin());
            lastUnder = {-1};
        } else if (isExplained && under != lastUnder) {
            inksUnder = InksUnder(lastUnder = under, below, tolerance);
        }
        const Inks mixed = Mix(inksUnder, inksOver, cover);
        std::ranges::copy(mixed, inks.begin() + ptrdiff_t(x) * 4);
        std::copy_n(&colors[x * 3], 3, pixel.light.begin());
        std::copy_n(&inks[x * 4], 4, pixel.inks.begin());
        pixel.isKnown = true;
    }
    return inks;
}
