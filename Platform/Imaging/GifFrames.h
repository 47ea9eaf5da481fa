// The frames of a GIF file, each as a file of its own, since GraphicsMagick decodes all that come before one.
#pragma once

#include "Platform/Imaging/Formats.h"

#include <limits>
#include <vector>

class GifFrames {
public:
    // Those behind the last one that is wanted aren't looked for.
    explicit GifFrames(FileBytes file, int32_t last = std::numeric_limits<int32_t>::max());

    int32_t Count() const { return int32_t(frames.size()) + isCut; }

    struct Single {
        std::vector<uint8_t> file;
        bool isOutOfOrder; // the second and third rows have changed places
    };
    // From 1. Throws when there is none; one that isn't whole is there as far as it goes.
    Single Frame(int32_t number) const;

private:
    struct Place {
        size_t flags; // of the frame, behind its extensions
        size_t end;
    };

    const FileBytes file;
    size_t headerEnd = 0;
    std::vector<Place> frames; // those that are whole
    bool isCut = false;        // one more has begun
};
