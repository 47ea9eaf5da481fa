// Documents that are opened pictures. Their pages end where the pictures do, and they know how fine those
// are.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

#include <string>

// Makes a document one of them when only pictures were read into it. The file's module may have set the size
// of the pages itself.
void NotePictures(Document& document);

// Pixels an inch of the finest picture in any document; 0 without one.
double FinestResolutionIn(const Document& document);

// The same of some objects, and whether they are pictures and nothing else.
double FinestResolutionOf(const std::vector<const Object*>& objects);
bool ArePictures(const std::vector<const Object*>& objects);

// Whether shapes or texts let the ground through. Most formats can only hold pictures of those.
bool HasFadedShapes(const Document& document);

// Whether one begins or ends where no pixel of 72 an inch does.
bool HasPicturesBetweenPoints(const Document& document);

// Pixels an inch, those of the finest picture; 0 for all other documents.
double PictureResolutionOf(const Document& document);

// All pages of a document have one size, that of the largest picture when it was opened. Whether one of them
// is larger than its own.
bool HasSmallerPictures(const Document& document);

// While this lives, the page in front ends where its own pictures do, and they say how fine it is.
class [[nodiscard]] FrontPictureSize {
public:
    explicit FrontPictureSize(Document& document);
    ~FrontPictureSize();
    FrontPictureSize(const FrontPictureSize&) = delete;

private:
    Document& document;
    const Fixed width, height;
    std::string former; // resolution; empty when all stays as it is
};
