// Pictures whose pixels are about to change. Filters and brushes see nothing but an image, so that has to
// hold all of the picture.
#pragma once

#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Images/PaintObjects.h"

// Opens a picture to be painted or filtered, with all its pixels. 0 when it has none, or too many.
DocumentRef OpenPicture(ObjectRef object);
void ClosePicture(DocumentRef document);

// Makes what is painted on, if that isn't the picture's own image.
void MakeWhole(PictureState& picture);

// Comes first in a change of a raster document's pixels or channels. The transparency mask of its object
// becomes a channel of the image, and a linked picture leaves its file; undo takes that back with the change.
void PreparePixelChange(DocumentRef document);

// Gives an object another picture, as a part of a change: undo brings back the old one.
void ChangePicture(ObjectRef object, PictureState&& picture);
