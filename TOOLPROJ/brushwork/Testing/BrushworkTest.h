// The tools are worked through scenes, on an image of several tiles.
#pragma once

#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/brushwork/Testing/Canvas.h"

constexpr int kHeight = 150, kWidth = 200;

// The pixels of a channel, row by row.
struct Levels : std::vector<uint8_t> {
    int At(int row, int column) const { return (*this)[size_t(row * kWidth + column)]; }
};
inline void PrintTo(const Levels& levels, std::ostream* stream) {
    *stream << std::ranges::count(levels, 0) << " at 0, " << std::ranges::count(levels, 255) << " at 255";
}

inline Levels LevelsOf(const std::function<int(int row, int column)>& level) {
    Levels levels;
    for (int i = 0; i < kHeight * kWidth; ++i) levels.push_back(uint8_t(level(i / kWidth, i % kWidth)));
    return levels;
}

inline int White(int, int, int) {
    return 255;
}
// Colourful, with edges everywhere.
inline int Patches(int channel, int row, int column) {
    const auto patch = uint32_t((row / 5 * 131 + column / 6) * 7 + channel + 1) * 2654435761u;
    return 70 + int((patch ^ patch >> 13) * 2246822519u >> 25);
}

class BrushworkTest : public SceneTest {
protected:
    BrushworkTest() : SceneTest({"brushwork", "pixelfx"}) {}

    void Open(ImageMode mode, const Picture& picture, bool withMask = false) {
        Play("new 200,150");
        image = PaintOn(mode, kHeight, kWidth, picture, withMask);
    }

    static const ImageDocInfo& Info() { return *host->GetImageDocInfo(host->GetPaintEditDocument()); }

    static Levels Read(ChannelRef reference) {
        const Channel* channel = FindChannel(reference);
        if (channel && channel->Depth() == 1)
            return LevelsOf([&](int row, int column) { return channel->PixelAt(row, column); });
        Levels levels;
        levels.resize(size_t(kHeight) * kWidth);
        if (channel) channel->Read(channel->Bounds(), levels.data(), kWidth, 1);
        return levels;
    }
    static Levels Selection() { return Read(Info().selectionChannel); }
    Levels Plane(int index = 0) const { return Read(image->channels[index].channel); }
    std::vector<Levels> Planes() const {
        std::vector<Levels> planes;
        for (int i = 0; i < image->channelCount; ++i) planes.push_back(Plane(i));
        return planes;
    }

    // The four marquees have one name, and go by their ids.
    void SelectRectangle(const std::string& corners) { Play("tool Marquee\ndrag " + corners); }

    ImageRef image;
};
