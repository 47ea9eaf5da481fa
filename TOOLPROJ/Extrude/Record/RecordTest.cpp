#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Output/Report/Report.h"
#include "TOOLPROJ/Extrude/Record/Building.h"
#include "TOOLPROJ/Extrude/Testing/ExtrudeTest.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>

namespace extrude {
namespace {
struct RecordTest : ExtrudeTest {
    // Two paths, the first with eleven contours.
    static std::vector<uint8_t> Sample() {
        const FixedRect whole{0, 0, 100 * kFixedOne, 100 * kFixedOne};
        const Contour triangle{{0, 0}, {0, whole.right}, {whole.bottom, 0}, {0, 0}};
        Solid solid = NewExtrudedRecord(whole);
        AddCapturedPaths(solid, Contours(11, triangle), whole);
        AddCapturedPaths(solid, {triangle}, whole);
        return WriteSolid(solid);
    }

    int32_t Send(uint32_t message, const std::vector<uint8_t>& record, ObjectRef object = kNoObject) {
        ObjectDataParams params{
            object, int32_t(record.size()), {}, {0, 0, 200 * kFixedOne, 200 * kFixedOne}, 0};
        host->OpenMemoryInputStream(&params.stream, record.data(), uint32_t(record.size()));
        const int32_t answer = application.Send(FourCC("Extr"), message, &params);
        host->CloseInputFile(params.stream);
        return answer;
    }
};

TEST_F(RecordTest, SolidsLookTheSameAfterOpeningAndMoveWithoutAJump) {
    Play("oval 100,100 200,300\n in Extrude Style=Sweep; press Apply\n key return\n drag 150,150 190,170\n "
         "key escape\n"
         "rectangle 300,400 500,500\n in Extrude Style=Parallel; press Apply; press 500\n key escape\n "
         "select none");
    const auto width = [] {
        FixedRect frame; // a transparency ends there
        host->GetObjectLocalBounds(Objects()[0], &frame);
        return frame.right - frame.left;
    };
    const Fixed widthBefore = width();
    const std::vector<uint32_t> before = ViewPixels();
    Play("save solids.orvane\n open " + Written("solids.orvane"));
    EXPECT_TRUE(ViewPixels() == before);
    EXPECT_EQ(width(), widthBefore);
    const ScreenPoint centre = Extruded().header.view.centre;
    Play("select 400,450\n key right");
    EXPECT_NEAR(Extruded().header.view.centre.x, centre.x + 1, 1e-4);
    EXPECT_NEAR(Extruded().header.view.centre.y, centre.y, 1e-4);
}

TEST_F(RecordTest, ResizingStretchesWhatIsSeen) {
    Play("rectangle 100,100 300,200\n in Extrude press Apply\n key escape");
    FixedRect frame;
    host->GetObjectLocalBounds(Objects()[0], &frame);
    frame.right += frame.right - frame.left;
    host->FitObjectToRect(Objects()[0], &frame);
    Play("select none");
    EXPECT_NEAR(Extruded().header.view.viewportWidth, 400, 0.01);
    EXPECT_NE(PixelAt(480, 150), 0xffffffu);
}

TEST_F(RecordTest, TheOtherByteOrderComesBack) {
    const std::vector<uint8_t> native = Sample();
    std::vector<uint8_t> record = native;
    SwapDataParams params{record.data(), int32_t(record.size())};
    application.Send(FourCC("Extr"), kMsgSwapObjectData, &params);
    // The size, the number of paths, the light, the eleventh contour, the first and the last point.
    for (const auto& [offset, size] : {std::pair{496, 8},
                                       {712, 4},
                                       {768, 8},
                                       {864, 8},
                                       {1048, 4},
                                       {1052, 8},
                                       {int(record.size()) - 16, 8}})
        EXPECT_TRUE(std::equal(&native[size_t(offset)], &native[size_t(offset + size)],
                               record.rend() - offset - size))
            << offset;
    application.Send(FourCC("Extr"), kMsgSwapObjectData, &params);
    EXPECT_EQ(record, native);
}

TEST_F(RecordTest, DamagedRecordsAreRefused) {
    Play("rectangle 100,100 300,200\n in Extrude press Apply\n key escape");
    const auto changed = [](size_t offset, int32_t value) {
        std::vector<uint8_t> record = Sample();
        std::memcpy(&record[offset], &value, sizeof value);
        return record;
    };
    const std::pair<size_t, int32_t> damages[] = {{704, 1 << 20},  {712, 3},        {872 + 100, 1 << 30},
                                                  {872 + 104, 5},  {872 + 144, -1}, {872 + 144, 1 << 28},
                                                  {872 + 172, 872}};
    for (const auto& [offset, value] : damages)
        EXPECT_EQ(Send(kMsgReadObjectData, changed(offset, value), Objects()[0]), 0) << offset;
    EXPECT_EQ(Send(kMsgReadObjectData, std::vector<uint8_t>(800), Objects()[0]), 0);
    EXPECT_EQ(Extruded().paths.size(), 1u);

    ASSERT_EQ(Send(kMsgReadObjectData, changed(728, 0xbad), Objects()[0]), 1);
    EXPECT_EQ(BytesOf(Objects()[0]), Sample()) << "no address of an older version stays";
    ASSERT_EQ(Send(kMsgReadObjectData, changed(872 + 88, kPathRevolved), Objects()[0]), 1);
    ViewPixels(); // a revolution without steps

    host->ResizeObjectData(Objects()[0], 900);
    Play("save damaged.orvane");
    EXPECT_THAT(FailureOf("open " + Written("damaged.orvane")), testing::HasSubstr("couldn't read"));
}
} // namespace
} // namespace extrude
