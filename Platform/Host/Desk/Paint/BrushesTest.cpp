#include "Core/API/Brushes.h"
#include "Core/API/HostServices.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <gtest/gtest.h>
#include <numeric>

namespace {
class Brushes : public testing::Test {
protected:
    Brushes() {
        BuildTables();
        const void* suite = nullptr;
        GetBasicSuite()->AcquireSuite("ZV Brush Suite", 1, &suite);
        brushes = static_cast<const BrushSuite*>(suite);
    }
    ~Brushes() override { ResetHostState(); }

    BrushRef Make(int16_t diameter, int16_t hardness = 100, int16_t angle = 0, int16_t roundness = 100) {
        BrushInfo info{};
        info.kind = kBrushKindComputed;
        info.spacing = 25;
        info.diameter = diameter;
        info.hardness = hardness;
        info.angle = angle;
        info.roundness = roundness;
        BrushRef brush;
        EXPECT_EQ(brushes->NewBrush(&brush, &info), kNoError);
        return brush;
    }
    std::vector<uint8_t> Pixels(BrushRef brush) {
        const Channel* shape = FindChannel(brushes->GetBrushChannel(brush));
        std::vector<uint8_t> pixels(size_t(shape->Height() * shape->Width()));
        shape->Read(shape->Bounds(), pixels.data(), shape->Width(), 1);
        return pixels;
    }

    const BrushSuite* brushes;
};
} // namespace

TEST_F(Brushes, HaveTheShapeThatTheirNumbersTell) {
    EXPECT_EQ(Pixels(Make(1)), std::vector<uint8_t>{255});

    BrushInfo info;
    const BrushRef round = Make(19), soft = Make(19, 0), flat = Make(20, 100, 45, 20);
    brushes->GetBrushInfo(round, &info);
    EXPECT_EQ(info.bounds.bottom, 19);
    EXPECT_EQ(info.bounds.right, 19);
    const auto sum = [](const std::vector<uint8_t>& pixels) {
        return std::accumulate(pixels.begin(), pixels.end(), 0.0) / 255;
    };
    EXPECT_NEAR(sum(Pixels(round)), 9.5 * 9.5 * 3.1416, 3); // the area of the circle
    EXPECT_LT(sum(Pixels(soft)), sum(Pixels(round)) / 2);
    EXPECT_EQ(Pixels(soft)[9 * 19 + 9], 255);
    EXPECT_NEAR(sum(Pixels(flat)), 10 * 2 * 3.1416, 3);

    // An angle turns to the left: the flat brush rises to the right.
    brushes->GetBrushInfo(flat, &info);
    const int width = info.bounds.right, height = info.bounds.bottom;
    EXPECT_LT(width, 20);
    EXPECT_GT(Pixels(flat)[size_t(2 * width + width - 3)], 200);
    EXPECT_EQ(Pixels(flat)[size_t((height - 3) * width + width - 3)], 0);
}

TEST_F(Brushes, ComeBackFromAFile) {
    ChannelRef shape;
    hostGlobals->hostServices->channels->NewChannel(3, 4, 8, &shape);
    hostGlobals->hostServices->channels->FillChannelRect(
        shape, std::make_unique<PixelRect>(PixelRect{1, 1, 2, 3}).get(), 200);
    BrushRef sampled;
    ASSERT_EQ(brushes->NewBrushFromChannel(&sampled, shape), kNoError);

    for (const BrushRef brush : {Make(31, 50, -30, 60), sampled}) {
        std::vector<uint8_t> file(size_t(brushes->GetBrushWriteSize(brush)));
        StreamRef stream;
        ASSERT_EQ(host->OpenMemoryOutputStream(&stream, file.data(), uint32_t(file.size())), kNoError);
        host->SetOutputByteOrder(stream, kBigEndian);
        ASSERT_EQ(brushes->WriteBrush(stream, brush), kNoError);
        EXPECT_EQ(GetOutputFilePosition(stream), file.size());
        host->CloseMemoryOutputStream(stream);

        const auto read = [&](uint32_t size, BrushRef* result) {
            StreamRef input;
            OpenMemoryInputStream(&input, file.data(), size);
            host->SetInputByteOrder(input, kBigEndian);
            const Status status = brushes->ReadBrush(input, result);
            CloseInputFile(input);
            return status;
        };
        BrushRef back;
        ASSERT_EQ(read(uint32_t(file.size()), &back), kNoError);
        EXPECT_EQ(Pixels(back), Pixels(brush));
        BrushInfo before, after;
        brushes->GetBrushInfo(brush, &before);
        brushes->GetBrushInfo(back, &after);
        EXPECT_EQ(memcmp(&before, &after, sizeof before), 0);
        // Cut off anywhere, or with any byte damaged, it is refused or read, but never beyond its end.
        for (uint32_t size = 0; size < file.size(); ++size) EXPECT_NE(read(size, &back), kNoError);
        for (const uint8_t damage : {0x80, 0x85})
            for (uint8_t& byte : file) {
                byte ^= damage;
                read(uint32_t(file.size()), &back);
                byte ^= damage;
            }
    }
}

TEST_F(Brushes, PackedShapesAreRead) {
    // Two rows of five: three times 7 and two bytes as they are; a run too long for the row.
    std::vector<uint8_t> file = {0, 2, 0, 0, 0, 44, 0, 0, 0, 0, 0,   25, 1, 0, 0, 0,   0,
                                 0, 2, 0, 5, 0, 0,  0, 0, 0, 0, 0,   0,  0, 0, 0, 2,   0,
                                 0, 0, 5, 0, 8, 1,  0, 5, 0, 2, 254, 7,  1, 8, 9, 252, 3};
    const auto read = [&](BrushRef* brush) {
        StreamRef input;
        OpenMemoryInputStream(&input, file.data(), uint32_t(file.size()));
        host->SetInputByteOrder(input, kBigEndian);
        const Status status = brushes->ReadBrush(input, brush);
        CloseInputFile(input);
        return status;
    };
    BrushRef brush;
    ASSERT_EQ(read(&brush), kNoError);
    const std::vector<uint8_t> expected = {7, 7, 7, 8, 9, 3, 3, 3, 3, 3};
    EXPECT_EQ(Pixels(brush), expected);
    file[file.size() - 2] = 251;
    EXPECT_NE(read(&brush), kNoError);
}
