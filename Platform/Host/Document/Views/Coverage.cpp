#include "Platform/Host/Document/Views/Coverage.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"

#include <algorithm>
#include <utility>

static bool IsMuchLess(int64_t opaque, int64_t touched) {
    return opaque < touched - touched / 8;
}

Coverage::Coverage(const PSPixelMap& mask, int32_t height, int32_t width) {
    std::vector<size_t> above, here; // the pieces that reach a row, from the left
    int64_t opaque = 0, touched = 0;
    for (int32_t y = 0; y < height; y++) {
        const auto at = [&](int32_t x) {
            return mask.baseAddr[ptrdiff_t(y) * mask.rowBytes + ptrdiff_t(x) * mask.colBytes];
        };
        auto over = above.begin();
        for (int32_t x = 0; x < width; x++) {
            const int32_t left = x;
            for (; x < width && at(x); x++) opaque += at(x) == 255;
            if (x == left) continue;
            touched += x - left;
            while (over != above.end() && pieces[*over].left < left) ++over;
            const bool goesOn = over != above.end() && pieces[*over].left == left && pieces[*over].right == x;
            if (!goesOn) pieces.push_back({y, left, y, x});
            here.push_back(goesOn ? *over : pieces.size() - 1);
            pieces[here.back()].bottom = y + 1;
            bounds = {std::min(bounds.top, y), std::min(bounds.left, left), y + 1, std::max(bounds.right, x)};
        }
        above = std::exchange(here, {});
    }
    isSolid = opaque == int64_t(bounds.bottom - bounds.top) * (bounds.right - bounds.left);
    letsMuchThrough = IsMuchLess(opaque, touched);
}

void LowerPieces(int32_t kind, const Pieces& image, double scale) {
    ViewPath path;
    for (const PixelRect& piece : image.pieces) {
        const double y0 = (image.top + piece.top) / scale, x0 = (image.left + piece.left) / scale;
        const double y1 = (image.top + piece.bottom) / scale, x1 = (image.left + piece.right) / scale;
        path.AddPolygon({{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}});
    }
    ViewSettings& settings = CurrentView().settings;
    const ViewSettings before = settings;
    settings.hasMatrix = settings.hasAxes = 0;
    LowerPath(kind, path);
    settings = before;
}

void BeginClip(const Pieces& image, double scale) {
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.BeginViewClip();
    LowerPieces(kDrawClip, image, scale);
    procs.SetViewClip();
}

bool LetsMuchThrough(const RgbImage& image) {
    const auto touched = std::ranges::count_if(image.opacity, [](uint8_t level) { return level > 0; });
    return IsMuchLess(std::ranges::count(image.opacity, 255), touched);
}

bool FadesOut(const RgbImage& image) {
    constexpr uint8_t kFaint = 32;
    const auto width = size_t(image.width);
    const auto isFaint = [&](size_t pixel) {
        return image.opacity[pixel] > 0 && image.opacity[pixel] < kFaint;
    };
    for (size_t i = width + 1; i < image.opacity.size(); i++)
        if (i % width && isFaint(i) && isFaint(i - 1) && isFaint(i - width) && isFaint(i - width - 1))
            return true;
    return false;
}

bool IsShadow(const PSPixelMap& image, const PSPixelMap* mask) {
    if (image.imageMode != kRgbMode || !mask) return false;
    for (int32_t y = 0; y < image.bounds.bottom - image.bounds.top; y++) {
        const uint8_t* pixel = image.baseAddr + ptrdiff_t(y) * image.rowBytes;
        const uint8_t* opacity = mask->baseAddr + ptrdiff_t(y) * mask->rowBytes;
        for (int32_t x = image.bounds.left; x < image.bounds.right; x++) {
            const uint8_t red = pixel[0], green = pixel[image.planeBytes], blue = pixel[2 * image.planeBytes];
            const bool isBlackOrWhite = red == green && green == blue && (red == 0 || red == 255);
            if (*opacity && !isBlackOrWhite) return false;
            pixel += image.colBytes, opacity += mask->colBytes;
        }
    }
    return true;
}
