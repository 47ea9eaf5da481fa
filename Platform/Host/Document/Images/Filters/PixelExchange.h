// Gives a filter or paint tool the pixels that it asks for in its FilterRecord, and takes back what it made.
#pragma once

#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"

#include <memory>
#include <vector>

// Memory for pixels that is used again and again, and not cleared.
class PixelBuffer {
public:
    uint8_t* Take(size_t size);

private:
    std::unique_ptr<uint8_t[]> data;
    size_t capacity = 0;
};

// The pixels of some channels from before a change.
struct ReplacedChannel {
    int16_t index;
    Channel pixels;
};
using ReplacedPixels = std::vector<ReplacedChannel>;

// The colours of a transparent image lie over white, and go along when its transparency was changed by
// itself.
void LayColorsAnew(ImageRef image, const Channel& opacityBefore);

class PixelExchange {
public:
    explicit PixelExchange(PaintDocument& document);

    // Tells the record about the image: sizes, planes, transparency, selection and colours.
    void Describe(FilterRecord& record) const;

    // Stores what was written into the last output, and delivers the input, output, selection and coverage
    // that the record asks for.
    Status Advance(FilterRecord& record);
    void StoreOutput();

    // Throws away all that was stored.
    void Restart();

    // Puts the new pixels into the document, only the selected ones unless the plug-in has seen to that
    // itself. Answers the old ones of the channels that changed.
    ReplacedPixels Keep(bool onlySelected);
    // What Keep would put into the document now, which stays as it is.
    ReplacedPixels Preview(bool onlySelected);
    // Gives the document such pixels, and gets its own for them.
    void Exchange(ReplacedPixels& pixels);

    int32_t CountPlanes() const { return int32_t(planes.size()); }

private:
    struct Plane {
        int16_t index;   // of its channel in the image
        bool isTargeted; // what is written to others is dropped
        Channel* before; // the document's own
        Channel present;
    };

    // A part of some planes in a buffer.
    struct Portion {
        PixelRect rect{};
        int32_t lowPlane = 0, highPlane = 0;
        uint8_t* data = nullptr;
        int32_t rowBytes = 0;
        int32_t padding = 0;

        bool IsOf(const PixelRect& other, int32_t low, int32_t high) const;
    };

    enum class Source { kBefore, kPresent };
    Portion Deliver(const ShortRect& rect, int32_t lowPlane, int32_t highPlane, Source source,
                    int32_t padding, PixelBuffer& buffer) const;
    Channel* DocumentChannel(int16_t index) const;
    int16_t FirstExtraChannel() const; // after the colours and their transparency
    void KeepColors(ReplacedPixels& replaced);
    void KeepTile(Plane& plane, int32_t tile, const Channel* selection, const Channel* opacity);

    PaintDocument& document;
    int32_t depth, colorPlanes;
    bool hasTransparency; // the plane for it, after the colours, may be changed
    std::vector<Plane> planes;
    Portion input, output;
    std::unique_ptr<Channel> coverage; // of a paint stroke
    Portion painted;
    PixelBuffer inBuffer, outBuffer, maskBuffer, coverageBuffer;
};
