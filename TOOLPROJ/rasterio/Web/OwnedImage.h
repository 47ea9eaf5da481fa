#pragma once

#include "Core/API/ImageDocs.h"
#include "Core/API/ZVTOOL.h"

#include <utility>

// An image that is freed when its owner goes.
class OwnedImage {
public:
    OwnedImage() = default;
    OwnedImage(OwnedImage&& other) noexcept : image(other.Release()) {}
    OwnedImage& operator=(OwnedImage&& other) noexcept {
        std::swap(image, other.image);
        return *this;
    }
    ~OwnedImage() {
        if (image) hostGlobals->hostServices->imageDocs->DisposeImageDoc(image);
    }

    explicit operator bool() const { return bool(image); }
    ImageDoc* operator->() const { return image; }
    ImageRef Get() const { return image; }
    ImageRef Release() { return std::exchange(image, nullptr); }

    // For an operation that makes an image, or works on the one that is here.
    ImageRef* Place() { return &image; }

private:
    ImageRef image;
};
