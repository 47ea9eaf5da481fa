// Pages for an exporter whose format knows no transparency: whatever lets the ground through reaches it as an
// opaque image of how the page looks there, clipped to the pixels that it touches.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Images.h"

#include <functional>
#include <optional>
#include <vector>

// What of a page is written: the objects of the layers that are visible and printed, or those that are
// selected, as if nothing else lay there.
enum class ExportedObjects { Printed, Selected };

// `draw` is called for them, and `begin` when the drawing of one begins: of each member, if it is a group
// that isn't transparent as a whole.
void DrawPageForExporter(const Page& page, ExportedObjects objects,
                         const std::function<void(ObjectRef)>& draw,
                         const std::function<void(ObjectRef)>& begin = {});

// The pixels of that page, while what is drawn goes to the exporter.
std::optional<PixelRect> ExportedArea();

// What an exporter takes of an image at once, or a poster would take gigabytes. The parts lie over each
// other, since viewers would show thin lines where they meet. Anybody else takes all of it,
// and photographs stay whole unless they are gigantic.
std::vector<PixelRect> PartsForExporter(const PixelRect& image, bool isOpaque);

// While the parts of one image are drawn they have the same kind of colours, or one would see where they end.
// A small copy tells which.
class ImageInParts {
public:
    ImageInParts(const PixelRect& place, RgbImage small);
    ~ImageInParts();
    ImageInParts(const ImageInParts&) = delete;
};

// The place of the image, of which this may be a part.
PixelRect PlaceOfWhole(const PixelRect& image);

// Whether the image that reaches the exporter shows the page below nearly everywhere, as that of a shadow
// does. One sees where it ends, unless it has the colours of what lies there.
bool ShowsPageBelow();

// Whether a group's members look the same when they are drawn one by one.
bool IsPlainGroup(const Object& object);

// Each object says so as it begins to be drawn, so that an image of how the page looks has nothing of what
// lies above it in the same group.
void NoteDrawnForExporter(ObjectRef object);
