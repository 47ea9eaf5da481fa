#include "Platform/GraphicsFilters/Pdf/Recording.h"

#include "Platform/GraphicsFilters/Pdf/Images.h"

namespace filters {
namespace {
using Drawing = std::function<void(fz_device*)>;

Pixels Drawn(Session& session, fz_context* context, const fz_irect& area, const fz_matrix& matrix,
             const Drawing& draw) {
    constexpr double kWorkForPixel = 10; // for each group and mask there are more pixmaps
    session.Spend(kWorkForPixel * (area.x1 - area.x0) * (area.y1 - area.y0));
    const Pixels pixels = Hold(context, fz_drop_pixmap, [&] {
        return fz_new_pixmap_with_bbox(context, fz_device_rgb(context), area, nullptr, 1);
    });
    const Held<fz_device> device = Hold(context, fz_drop_device, [&] {
        fz_clear_pixmap(context, pixels.get());
        return fz_new_draw_device(context, matrix, pixels.get());
    });
    Guarded(context, [&] {
        draw(device.get());
        fz_close_device(context, device.get());
    });
    return pixels;
}

const uint8_t* RowOf(const fz_pixmap& pixels, int row) {
    return pixels.samples + ptrdiff_t(row) * pixels.stride;
}

// The pixels that aren't wholly transparent.
fz_irect ShownPart(const fz_pixmap& pixels) {
    fz_irect shown{pixels.w, pixels.h, 0, 0};
    for (int row = 0; row < pixels.h; ++row)
        for (int column = 0; column < pixels.w; ++column)
            if (RowOf(pixels, row)[column * pixels.n + pixels.n - 1])
                shown = {std::min(shown.x0, column), std::min(shown.y0, row), std::max(shown.x1, column + 1),
                         row + 1};
    return shown;
}
} // namespace

Recording::Recording(fz_context* context)
    : context(context), list(Hold(context, fz_drop_display_list,
                                  [&] { return fz_new_display_list(context, fz_infinite_rect); })),
      device(Hold(context, fz_drop_device, [&] { return fz_new_list_device(context, list.get()); })) {}

void Recording::Finish() const {
    Guarded(context, [&] { fz_close_device(context, device.get()); });
}

void Recording::Play(fz_device* onto) const {
    fz_run_display_list(context, list.get(), onto, fz_identity, fz_infinite_rect, nullptr);
}

void FillRectangle(fz_context* context, fz_device* onto, const Box& box, float grey) {
    fz_path* const path = fz_new_path(context);
    fz_rectto(context, path, float(box.left), float(box.top), float(box.right), float(box.bottom));
    fz_fill_path(context, onto, path, 0, fz_identity, fz_device_gray(context), &grey, 1,
                 fz_default_color_params);
    fz_drop_path(context, path);
}

Box BoundsOf(fz_context* context, const Box& area, const Drawing& draw) {
    fz_rect bounds = fz_empty_rect;
    const Held<fz_device> device =
        Hold(context, fz_drop_device, [&] { return fz_new_bbox_device(context, &bounds); });
    Guarded(context, [&] {
        draw(device.get());
        fz_close_device(context, device.get());
    });
    return area.Within({bounds.x0, bounds.y0, bounds.x1, bounds.y1});
}

std::optional<Raster> PictureOf(Session& session, fz_context* context, Box area, const Drawing& draw,
                                const Drawing& onGround) {
    constexpr double kMostPixels = 1 << 25;
    area = BoundsOf(context, area, draw);
    if (area.IsEmpty()) return {};
    const double scale =
        std::min(kDotsInPoint, std::sqrt(kMostPixels / std::max(area.Width() * area.Height(), 1.0)));
    const auto pixelsOf = [&](double length) { return std::max(int(std::ceil(length * scale)), 1); };
    const int columns = pixelsOf(area.Width()), rows = pixelsOf(area.Height());
    // Whole pixels end with the area, or it would have to be clipped.
    const Point pixel{std::max(area.Width(), 1 / scale) / columns, std::max(area.Height(), 1 / scale) / rows};
    const fz_matrix toPixels = fz_pre_translate(fz_scale(float(1 / pixel.x), float(1 / pixel.y)),
                                                float(-area.left), float(-area.top));
    const Pixels own = Drawn(session, context, {0, 0, columns, rows}, toPixels, draw);
    const Pixels pixels = onGround ? Drawn(session, context, {0, 0, columns, rows}, toPixels, onGround) : own;
    const fz_irect shown = ShownPart(*own);
    if (shown.x0 >= shown.x1) return {};

    Raster raster;
    raster.columns = shown.x1 - shown.x0;
    raster.rows = shown.y1 - shown.y0;
    raster.depth = 24;
    const auto at = [&](int x, int y) { return Point{area.left + x * pixel.x, area.top + y * pixel.y}; };
    raster.corner = at(shown.x0, shown.y0);
    raster.rowEnd = at(shown.x1, shown.y0);
    raster.columnEnd = at(shown.x0, shown.y1);
    raster.readRow = [=](int32_t row, uint8_t* out) {
        const uint8_t* in = RowOf(*pixels, shown.y0 + row) + shown.x0 * pixels->n;
        for (int column = shown.x0; column < shown.x1; ++column, in += pixels->n)
            for (int i = 0; i < 3; ++i) // the colours are multiplied by the opacity
                *out++ = in[3] ? uint8_t(std::min(in[i] * 255 / in[3], 255)) : 255;
    };
    raster.mask = {raster.columns, raster.rows, {}};
    for (int row = shown.y0; row < shown.y1; ++row)
        for (int column = shown.x0; column < shown.x1; ++column) {
            const ptrdiff_t opacity = column * own->n + own->n - 1;
            raster.mask.levels.push_back(RowOf(*own, row)[opacity] ? RowOf(*pixels, row)[opacity] : 0);
        }
    return raster;
}

std::optional<double> EvenOpacityOf(Session& session, fz_context* context, const Box& area,
                                    const Drawing& draw) {
    constexpr double kMostPixels = 1 << 20, kLeastSide = 32;
    constexpr int kUnseen = 1;
    if (area.IsEmpty() || area.Width() <= 0 || area.Height() <= 0) return {};
    const double scale = std::min(std::max(1.0, kLeastSide / std::min(area.Width(), area.Height())),
                                  std::sqrt(kMostPixels / (area.Width() * area.Height())));
    const auto from = [&](double place) { return int(std::ceil(place * scale)); };
    const auto to = [&](double place) { return int(std::floor(place * scale)); };
    const fz_irect pixelsWithin{from(area.left), from(area.top), to(area.right), to(area.bottom)};
    if (pixelsWithin.x0 >= pixelsWithin.x1 || pixelsWithin.y0 >= pixelsWithin.y1) return {};
    const Pixels pixels = Drawn(session, context, pixelsWithin, fz_scale(float(scale), float(scale)), draw);
    int least = 255, most = 0;
    for (int row = 0; row < pixels->h; ++row)
        for (int column = 0; column < pixels->w; ++column) {
            const int level = RowOf(*pixels, row)[column * pixels->n + pixels->n - 1];
            least = std::min(least, level);
            most = std::max(most, level);
        }
    if (most - least > kUnseen) return {};
    return most / 255.0;
}

} // namespace filters
