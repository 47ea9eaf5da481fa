#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Windows/Gdi.h"

namespace {
class Offscreens : public OpenDocument {
protected:
    // A black square in the middle of a frame of 10 x 12 points that begins at (100, 200).
    static ObjectRef MakeSquare() {
        const ObjectRef square = InsertShape(kObjKindRect, Rect(103, 204, 107, 208));
        ColorSpec black{};
        black.model = kModelRGB;
        SetObjectFill(square, kFillColor, &black, sizeof black, "");
        return square;
    }
};
} // namespace

TEST_F(Offscreens, TakeWhatTheViewDraws) {
    OffscreenRef offscreen;
    const FixedRect frame = Rect(100, 200, 110, 212);
    ASSERT_EQ(NewOffscreen(&frame, 24, &offscreen), kNoError);
    PSPixelMap map;
    GetOffscreenPixelMap(offscreen, &map);
    ASSERT_EQ(map.bounds.right, 12);
    for (int32_t row = 0; row < 10; ++row) memset(map.baseAddr - 2 + row * map.rowBytes, 200, 36);
    const ObjectRef square = MakeSquare();
    ASSERT_TRUE(LockOffscreen(offscreen));
    DrawObject(square);
    UnlockOffscreen(offscreen);
    EXPECT_EQ(map.baseAddr[5 * map.rowBytes + 6 * 3], 0);
    EXPECT_EQ(map.baseAddr[5 * map.rowBytes + 1 * 3], 200);
    EXPECT_EQ(map.baseAddr[1 * map.rowBytes + 6 * 3], 200);
    DisposeOffscreen(offscreen);
    EXPECT_FALSE(LockOffscreen(offscreen));
}

TEST_F(Offscreens, DrawIntoPixelsOfTheCallers) {
    uint8_t gray[10 * 12];
    std::fill_n(gray, sizeof gray, uint8_t(99));
    const PSPixelMap map = {1, {0, 0, 10, 12}, kGrayMode, 12, 1, 1, gray};
    OffscreenRef offscreen;
    ASSERT_EQ(host->NewOffscreenForPixels(&map, &offscreen), kNoError);
    const RECT part = {2, 3, 4, 5};
    FillRect(host->GetOffscreenContext(offscreen), &part, HBRUSH(GetStockObject(WHITE_BRUSH)));
    ASSERT_TRUE(LockOffscreen(offscreen));
    UnlockOffscreen(offscreen);
    EXPECT_EQ(gray[3 * 12 + 2], 255);
    EXPECT_EQ(gray[3 * 12 + 4], 99);
}

TEST_F(Offscreens, PagesAreAppendedToFilesAsTiff) {
    MakeSquare();
    const FileSpec spec{"build/preview-test.eps"};
    ASSERT_EQ(hostGlobals->hostServices->files->CreateHostFile(&spec, kReplaceFile), kNoError);
    HostFile* file;
    ASSERT_EQ(hostGlobals->hostServices->files->OpenHostFile(&spec, kReadFile | kWriteFile, &file), kNoError);
    int32_t count = 5;
    WriteHostFile(file, &count, "%!PS\n");
    const FixedRect frame = Rect(100, 200, 110, 212);
    ASSERT_EQ(host->RenderPreviewToFile(&frame, file), kNoError);
    std::vector<uint8_t> tiff(8 + 10 * 12 * 3);
    count = int32_t(tiff.size());
    SeekHostFile(file, kFromStart, 5, nullptr);
    ASSERT_EQ(hostGlobals->hostServices->files->ReadHostFile(file, &count, tiff.data()), kNoError);
    EXPECT_EQ(std::string(tiff.begin(), tiff.begin() + 2), "II");
    EXPECT_EQ(tiff[8 + (5 * 12 + 6) * 3], 0);
    EXPECT_EQ(tiff[8 + (5 * 12 + 1) * 3], 255);
    hostGlobals->hostServices->files->CloseHostFile(file);
    hostGlobals->hostServices->files->DeleteHostFile(&spec);
}
