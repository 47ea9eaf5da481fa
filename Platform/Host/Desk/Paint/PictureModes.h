// Pictures in another colour mode.
#pragma once

#include "Core/API/ImageDocs.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"

// As a change of its own: RGB, grey, bitmap, or indexed, with a palette.
Status ChangePictureMode(ObjectRef picture, ImageMode mode);

// The nearest mode that a filter or paint tool works on, the picture's own if that is one.
ImageMode ModeFor(const PropertyList& plugin, ImageMode mode);
// The command that gives a picture that mode: "Image > Mode > RGB".
std::string ModeCommand(const PropertyList& plugin, ImageMode mode);
