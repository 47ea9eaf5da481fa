// An image that the host draws, as filters get it. It knows whether the same one was drawn before in this
// export, and what the filter made of it then.
#pragma once

#include "Core/API/PixelMap.h"

#include <optional>
#include <string>
#include <string_view>

class DrawPrimitive {
public:
    DrawPrimitive() = default;
    DrawPrimitive(const DrawPrimitive&) = delete;
    virtual ~DrawPrimitive() = default;

    // The pixels, the colour table and the mask stay the caller's; the last two may be null.
    void FillDrawPrimitive(const PSPixelMap& image, int32_t left, int32_t top, int16_t mode,
                           const uint8_t* colorTable, const PSPixelMap* mask);

    // Each leaves pixels of the primitive's own, without gaps: in RGB, the only mode that can be asked for,
    // and in the mode that they have.
    bool CoercePrimitiveKind(ImageMode mode);
    void MakePrimitiveContiguous();

    // For pixels of its own only.
    bool InvertPrimitiveData();
    std::string TakePixels();

    // Whether there are no more than 256.
    bool CountImageColors();

    // The mode is a number of the filter's, which later drawings of a stored image come with.
    bool HasPrimitiveSharedEntry() const { return isShared; }
    void StorePrimitiveSharedEntry();
    void SetPrimitiveMode(int32_t mode, int32_t value2 = 0);
    int32_t GetPrimitiveMode() const { return filterMode; }
    int32_t GetPrimitiveValue2() const { return filterValue2; }

    PSPixelMap imageBlock{}; // its corner is (0, 0)
    std::optional<PSPixelMap> secondBlock;
    const uint8_t* colorTable = nullptr;
    int32_t left = 0, top = 0, width = 0, height = 0; // on the page; the block may have fewer pixels
    int16_t transferMode = 1;

    // What tells one image from another.
    struct Identity {
        int32_t pixelKind, width, height;
        uint32_t checksum, tableChecksum, maskChecksum;
        auto operator<=>(const Identity&) const = default;
    };

protected:
    void FindEarlierImage(const Identity& identity);

private:
    void Adopt(std::string pixels, ImageMode mode);

    std::string ownPixels;
    bool converted = false; // the block's pixels are ownPixels
    Identity identity{};
    bool isShared = false;
    int32_t filterMode = 0, filterValue2 = 0;
};

// A picture that is the bytes of a file already.
class ImagePrimitive : public DrawPrimitive {
public:
    void FillImagePrimitive(std::string_view data, const PixelRect& place);

    std::string_view imageData; // the caller's
};

// At the end of an export.
void ForgetSharedImages();
