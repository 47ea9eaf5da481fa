// A document with the Gradient module, its suite, and gradients to fill objects with.
#pragma once

#include "Core/API/GradientSuite.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Program/Scenes/Testing/SceneTest.h"

inline ZVGradientColor Stop(int32_t position, uint32_t rgb, uint32_t flags = 0) {
    const auto part = [=](int shift) { return uint16_t((rgb >> shift & 0xff) * 0x101); };
    ZVGradientColor stop{position, {}, ""};
    host->MakeColorFromRGB({part(16), part(8), part(0)}, &stop.color);
    stop.color.flags |= flags;
    return stop;
}

inline ZVFixedPoint Fraction2(double x, double y) {
    return {Fixed(y * kFixedOne), Fixed(x * kFixedOne)};
}

// The greatest difference of red, green or blue.
inline int Difference(uint32_t first, uint32_t second) {
    int most = 0;
    for (const int shift : {0, 8, 16})
        most = std::max(most, std::abs(int(first >> shift & 0xff) - int(second >> shift & 0xff)));
    return most;
}

class GradientTest : public SceneTest {
protected:
    GradientTest() : SceneTest({"Gradient"}) {
        host->GetBasicSuite()->AcquireSuite(GradientSuite::kName, GradientSuite::kVersion,
                                            reinterpret_cast<const void**>(&suite));
        Play("new 300,200\n pen none");
    }
    ~GradientTest() override {
        host->GetBasicSuite()->ReleaseSuite(GradientSuite::kName, GradientSuite::kVersion);
    }

    // Gives the topmost object a gradient: from black to white, so that a pixel tells its place in the ramp.
    void Fill(int32_t kind, ZVFixedPoint first, ZVFixedPoint second, uint32_t flags = 0,
              const std::vector<ZVGradientColor>& stops = {Stop(0, 0), Stop(100, 0xffffff)}) {
        const ZVFixedPoint points[] = {first, second};
        const AttributeRef fill = suite->MakeGradientFillFromStops(stops.data(), int32_t(stops.size()),
                                                                   uint32_t(kind), points, flags);
        host->AssignObjectFill(Objects().back(), fill);
        host->ReleaseAttribute(fill);
    }

    static GradientFillRecord& RecordOf(ObjectRef object) {
        return *static_cast<GradientFillRecord*>(host->GetFillRecord(host->GetObjectFill(object)));
    }
    static std::vector<int32_t> Positions(const GradientFillRecord& record) {
        std::vector<int32_t> positions(size_t(record.stopCount), 0);
        for (size_t i = 0; i < positions.size(); ++i) positions[i] = record.stops[i].position;
        return positions;
    }

    // The page without handles, one pixel a point.
    struct Image {
        std::shared_ptr<Surface> surface;
        uint32_t At(int x, int y) const { return surface->Row(y)[x] & 0xffffff; }
        int Level(int x, int y) const { return int(At(x, y) & 0xff); }
        bool operator==(const Image& other) const { return ShareApart(other, 0) == 0; }

        // The part of all pixels that differ by more than an amount.
        double ShareApart(const Image& other, int amount) const {
            int count = 0;
            for (int y = 0; y < surface->Height(); ++y)
                for (int x = 0; x < surface->Width(); ++x)
                    count += Difference(At(x, y), other.At(x, y)) > amount;
            return double(count) / (surface->Width() * surface->Height());
        }
    };
    static Image Drawn() {
        const Page& page = *CurrentDocument()->currentPage;
        return {Picture(PageArea(page), 1, 0xffffff, [&] { DrawPage(page); })};
    }

    const GradientSuite* suite = nullptr;
};
