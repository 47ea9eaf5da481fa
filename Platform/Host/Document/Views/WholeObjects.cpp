#include "Platform/Host/Document/Views/WholeObjects.h"

#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/DrawnPixels.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/OwnedFills.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/PictureSource.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>

namespace {
struct WholeObject {
    int32_t kind;
    ObjectRef object;
    const ObjectTransparency& transparency;

    // The first pixel of the image lies at the settings' origin.
    void SetOpacity(RgbImage& image, const ViewSettings& place) const {
        if (!IsRasterObject(object)) image.Fade(transparency.opacity);
        ApplyMask(*FindObject(object), place, image);
    }
};

// It is drawn right there, so that the modes of its members act on what lies below.
void MixIntoPage(const WholeObject& whole, const FixedRect& bounds) {
    const ViewSettings& settings = CurrentView().settings;
    ViewSettings onPage = settings;
    onPage.hasMatrix = 0;
    const PixelRect place = ShownPixels(bounds, onPage);
    const FixedRect area = AreaOfPixels(place, settings);
    onPage.origin = {area.top, area.left};
    const auto draw = [&] { DrawObjectWithFlags(whole.kind, whole.object); };
    DrawOnPixels(place, draw, [&](const Surface& drawn) {
        RgbImage image{drawn.Width(), drawn.Height(), {}, {}};
        image.opacity.resize(size_t(image.width) * size_t(image.height), 255);
        whole.SetOpacity(image, onPage);
        if (CurrentView().purpose.Inks() == DrawnInks::Colored) {
            image.pixels = ImageOf(drawn).pixels;
            const OwnDrawing black(CurrentView().purpose.PictureIn(DrawnInks::Black));
            KeepInksUnderBlack(image, ImageOf(*DrawnApart(place, IsAntialiased(settings.context), draw)));
        }
        return image.opacity;
    });
}

RgbImage DrawApart(const WholeObject& whole, const FixedRect& area, const PictureScale& scale) {
    const auto draw = [&] {
        return PictureWithOpacity(area, scale, [&] {
            const ObjectDrawProcs& procs = CurrentView().objectProcs;
            ObjectDrawState state;
            if (const int32_t kind = procs.BeginObjectDrawing(whole.object, &state))
                DrawObjectWithFlags(kind, whole.object);
            procs.EndObjectDrawing(kDrawFrameAndFill, whole.object, &state);
        });
    };
    ViewSettings place{};
    place.scaleH = ToFixed(scale.h), place.scaleV = ToFixed(scale.v);
    place.origin = {area.top, area.left};
    RgbImage image = draw();
    whole.SetOpacity(image, place);
    if (CurrentView().purpose.Inks() == DrawnInks::Colored) {
        const OwnDrawing black(CurrentView().purpose.PictureIn(DrawnInks::Black));
        KeepInksUnderBlack(image, draw());
    }
    return image;
}

void HandOn(const WholeObject& whole, const FixedRect& area, const PictureScale& scale) {
    CurrentView().settings.hasMatrix = 0; // it is in the image already
    DrawRgbImage(DrawApart(whole, area, scale), area, whole.transparency.transferMode);
}
} // namespace

void DrawAsWhole(int32_t kind, ObjectRef object, const ObjectTransparency& transparency) {
    const WholeObject whole{kind, object, transparency};
    const View& view = CurrentView();
    const ViewSettings settings = view.settings;
    const PictureScale scale{ToPoints(settings.scaleH), ToPoints(settings.scaleV)};
    FixedRect bounds = OuterBounds(*FindObject(object));
    const bool hasOwnMode = transparency.transferMode > 1 && !IsRasterObject(object);
    if (!hasOwnMode && DrawsPixels(view)) return MixIntoPage(whole, bounds);

    if (const std::optional<FixedRect> seen = SeenArea(view))
        bounds = {std::max(bounds.top, seen->top), std::max(bounds.left, seen->left),
                  std::min(bounds.bottom, seen->bottom), std::min(bounds.right, seen->right)};
    const FixedRect area = OnWholePixels(bounds, settings);
    if (area.bottom <= area.top || area.right <= area.left) return;
    const PixelRect place = PixelsOfArea(area, settings);
    const std::vector<PixelRect> parts = PartsForExporter(place, false);
    if (parts.size() == 1) return HandOn(whole, area, scale);
    constexpr double kSmall = 512; // pixels on the longest side
    const double longest = ToPoints(std::max(area.bottom - area.top, area.right - area.left));
    const ImageInParts together(place, DrawApart(whole, area, kSmall / longest));
    for (const PixelRect& part : parts)
        if (!IsUserCancel()) HandOn(whole, OnWholePixels(AreaOfPixels(part, settings), settings), scale);
}
