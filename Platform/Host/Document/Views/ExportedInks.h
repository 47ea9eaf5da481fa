// What is transparent reaches an exporter as a picture of how the page looks there. Where the page has
// process inks, such a picture keeps them if it can, or one would see where it ends.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Host/Document/Views/Images.h"

// Whether the object that is being drawn has colours of process inks, and none of light.
bool IsDrawnInInks();

// A part of the page so far, by its four inks.
RgbImage ExportedInks(const PixelRect& place);

// Whether such an image is of nothing but black and white. It is then of inks, but for where colours of light
// lie below it: begins a clip to there, if there are any. Their colours go on in the rest of the image, since
// viewers show a little more than the clip; it also packs better.
bool ShowsShadow();
bool BeginClipToLight(const PixelRect& place, const PSPixelMap& image);

// While the page is drawn by where colours of light lie: fills what the exporter got as pictures of them,
// since something of the object is transparent. False where it got none.
bool DrawPicturesOfLight(ObjectRef object);

// Whether something that fades out, such as a shadow, lies over a photograph that is being drawn, and reaches
// the exporter with what shows through in RGB. One would see where it ends in a picture of inks. PostScript
// gets it so only where colours of light lie below it, too, and never a shadow.
bool LiesUnderSoftEdges(ObjectRef photo);
