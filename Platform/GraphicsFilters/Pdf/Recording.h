// Parts of a PDF page that no shape can say are recorded, and then drawn as a picture.
#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

constexpr double kDotsInPoint = 300.0 / 72; // of such pictures

// Calls of a device, to be made again on others.
class Recording {
public:
    explicit Recording(fz_context* context);

    fz_device* Device() const { return device.get(); }
    void Finish() const;
    void Play(fz_device* onto) const;

private:
    fz_context* const context;
    const Held<fz_display_list> list;
    const Held<fz_device> device;
};

// From black, 0, to white, 1.
void FillRectangle(fz_context* context, fz_device* onto, const Box& box, float grey);

// What `draw` draws on a device within an area of the page, with its transparency and no larger than what
// shows. None when nothing does. With `onGround`, which draws the same on what lies below, the picture has
// those colours and hides that. Both may be left by a long jump, and so must hold nothing that has a
// destructor.
std::optional<Raster> PictureOf(Session& session, fz_context* context, Box area,
                                const std::function<void(fz_device*)>& draw,
                                const std::function<void(fz_device*)>& onGround = {});

// How much it lets through of black all over an area, as far as it lies in it by whole pixels.
std::optional<double> EvenOpacityOf(Session& session, fz_context* context, const Box& area,
                                    const std::function<void(fz_device*)>& draw);

// Without what lies outside of the area.
Box BoundsOf(fz_context* context, const Box& area, const std::function<void(fz_device*)>& draw);

} // namespace filters
