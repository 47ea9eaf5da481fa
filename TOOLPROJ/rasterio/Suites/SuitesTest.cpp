#include "TOOLPROJ/rasterio/Testing/Suites.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

#include <gmock/gmock.h>

namespace {
using testing::ContainsRegex;

struct ImageIO : Pictures {
    const ImageIOSuite& suite = SuiteOf<ImageIOSuite>(kImageIOSuite);
    const ImageRef image =
        MakeImage(kRgbMode, 40, 30, false, [](int x, int y, int i) { return x * 6 + y * i; });
    int32_t handled = -1;
    uint32_t size = 0;
};

TEST_F(ImageIO, APartOfAPixelMapGoesIntoABlock) {
    uint8_t greys[] = {1, 2, 3, 4, 5, 6};
    const PSPixelMap map{1, {1, 1, 2, 3}, kGrayMode, 3, 1, 0, greys};
    for (const auto& [flag, shown] : {std::pair(0, "\1\2"), {kImageMapIsAbsolute, "\5\6"}}) {
        ImageExportRequest request = GifRequest({.ditherPercent = 57});
        AnyBlock block;
        ASSERT_EQ(suite.ExportImage(&map, &request, nullptr, &block,
                                    kImageToBlock | kImageFromPixelMap | flag, &handled, &size),
                  kNoError);
        EXPECT_EQ(request.gif.ditherPercent, 57);
        std::ofstream(Path("a.gif"), std::ios::binary).write(Block<char>(block), size);
        EXPECT_EQ(OutputOf("gm convert " + Path("a.gif") + " -depth 8 gray:-"), shown);
    }
}

TEST_F(ImageIO, WhatCannotBeWrittenIsRefused) {
    ImageExportRequest request = JpegRequest();
    request.signature = 1;
    EXPECT_EQ(suite.ExportImage(&image, &request, nullptr, nullptr, kImageToFile, &handled, &size), kNoError);
    EXPECT_EQ(handled, -1);
    request = JpegRequest();
    request.kind = 3;
    EXPECT_EQ(suite.ExportImage(&image, &request, nullptr, nullptr, kImageToFile, &handled, &size), -1);
    EXPECT_EQ(handled, 0);

    const auto black = [](int, int, int) { return 0; };
    EXPECT_NE(ExportToFile(MakeImage(kCmykMode, 4, 4, false, black), GifRequest(), Path("a.gif")), kNoError);
    ImageDoc& wide = *MakeImage(kGrayMode, 4, 4, false, black);
    wide.width = 65536;
    EXPECT_NE(ExportToFile(ImageRef(AnyBlock::At(&wide)), JpegRequest(), Path("a.jpg")), kNoError);
    for (const int questions : {0, 40, 300}) { // while it counts, cuts and maps
        AskToStopAfter(questions);
        EXPECT_EQ(ExportToFile(image, GifRequest(), Path("a.gif")), kUserCanceled);
        hostGlobals->hostServices->status->AcknowledgeStatusCancel();
    }
    EXPECT_TRUE(std::filesystem::is_empty(Folder()));
}

TEST_F(ImageIO, TheNameGetsTheFormatsExtension) {
    std::filesystem::create_directory(Path("a.b"));
    for (const auto& [given, written] :
         {std::pair("Photo.BMP", "Photo.JPG"), {"a.b/photo", "a.b/photo.jpg"}, {"c.jpeg", "c.jpeg"}}) {
        EXPECT_EQ(ExportToFile(image, JpegRequest(), Path(given)), kNoError);
        EXPECT_TRUE(std::filesystem::exists(Path(written))) << written;
    }
    std::ofstream(Path("Photo.JPG")) << "earlier";
    State<FileChoices>().answers.push_back({{Path("other.jpg")}});
    EXPECT_EQ(ExportToFile(image, JpegRequest(), Path("Photo.BMP")), kNoError);
    EXPECT_EQ(BytesOf(Path("Photo.JPG")), "earlier");
    EXPECT_EQ(BytesOf(Path("other.jpg")), BytesOf(Path("c.jpeg")));
}

TEST_F(ImageIO, ThePreviewsSettingsComeBackWithTheirKind) {
    ImageExportRequest request = JpegRequest();
    AnyBlock block;
    Answering({"Format=GIF \"Max Colors\"=16"}, [&] {
        EXPECT_EQ(suite.ExportImage(&image, &request, nullptr, &block, kImageToBlock | kImageWithPreview,
                                    &handled, &size),
                  kNoError);
    });
    EXPECT_EQ(request.kind, kGifImage);
    EXPECT_EQ(request.gif.kind, kGifImage);
    EXPECT_EQ(request.gif.maxColors, 16);
}

TEST_F(ImageIO, FramesKeepTheirSizesDelaysAndOpaquePixels) {
    // The second has more colours than the first, and its transparent pixel has the colour of an opaque one.
    const ImageRef first = MakeImage(kGrayMode, 2, 6, false, [](int, int, int) { return 9; });
    const ImageRef second =
        MakeImage(kGrayMode, 5, 1, true, [](int x, int, int mask) { return mask ? x : std::max(x, 1) * 9; });
    const Block<ImageRef> frames = host->AllocateBlock(8, kMovable);
    const Block<int32_t> delays = host->AllocateBlock(8, kMovable);
    frames[0] = first;
    frames[1] = second;
    delays[0] = 10;
    delays[1] = 200;
    for (const int32_t paletteEachFrame : {0, 1}) {
        const AnimatedGifOptions options{0, 0, 1, 0, paletteEachFrame, 3};
        StreamRef stream;
        ASSERT_EQ(host->CreateOutputFile(FileSpecOf(Path("a.gif")), &stream, 0), kNoError);
        EXPECT_EQ(host->CloseOutputFile(stream, suite.WriteAnimatedGif(frames, delays, &options, stream)),
                  kNoError);
        host->DisposeFileReference(stream);
        EXPECT_THAT(OutputOf("gifsicle -I " + Path("a.gif")),
                    ContainsRegex("screen 5x6.*loop count 3.*#0 2x6 interlaced.*disposal background delay "
                                  "0.10s.*#1 5x1.*delay 2.00s"));
        const std::string shown = OutputOf("gm convert '" + Path("a.gif") + "[1]' -depth 8 rgba:-");
        EXPECT_EQ(shown.at(3), 0);
        EXPECT_EQ(shown.substr(4), "\x09\x09\x09\xff\x12\x12\x12\xff\x1b\x1b\x1b\xff\x24\x24\x24\xff");
    }
}

struct GifImages : Pictures {
    GifImages() {
        host->NewDocumentOfKind(kDocumentIllustration);
        OutputOf("cd " + Folder() +
                 " && gm convert -size 8x6 xc:red -fill lime -draw 'point 0,0' -fill blue -draw 'point 1,0' "
                 "one.gif && "
                 "gm convert -size 5x4 xc:navy last.gif && "
                 "gifsicle -l -c remark -d10 one.gif -d50 -Dbackground -p3,2 -i -t '#00ff00' one.gif "
                 "--no-transparent --no-interlace -d0 -Dprevious last.gif -o three.gif");
    }
    Status Read(const std::string& name, const GifReadRequest& request) {
        return suite.ReadGifImage(FileSpecOf(Path(name)), &request, &image);
    }
    GifFrame Frame(int32_t index) const {
        GifFrame frame{};
        EXPECT_EQ(suite.GetGifFrame(image, index, &frame), kNoError);
        return frame;
    }
    const GifImageSuite& suite = SuiteOf<GifImageSuite>(kGifImageSuite);
    Block<GifImage> image;
};

TEST_F(GifImages, FramesOfAnotherProgramAreRead) {
    application.Send(FourCC("gear"), kMsgReloadSuites, nullptr);
    int32_t count = 0;
    EXPECT_EQ(suite.ReadGifFileHeader(FileSpecOf(Path("three.gif")), &count), kNoError);
    EXPECT_EQ(count, 3);
    ASSERT_EQ(Read("three.gif", {kGifFrameImage, 2, 9, kGifWhitenTransparent}), kNoError);
    EXPECT_EQ(suite.CountGifFrames(image), 2);
    EXPECT_EQ(suite.GetGifScreenWidth(image), 11);
    const GifFrame frame = Frame(1);
    EXPECT_EQ(std::tuple(frame.left, frame.top, frame.width, frame.height, frame.delay),
              std::tuple(3, 2, 8, 6, 50));
    EXPECT_EQ(frame.imageFlags, kFrameInterlaced);
    EXPECT_EQ(frame.controlFlags, kFrameRestoresBackground | kFrameHasTransparency);
    EXPECT_EQ(std::tuple(frame.transparentColor.red, frame.transparentColor.green), std::tuple(0, 65535));
    const std::string indices = SamplesOf(frame.image, 1);
    const auto redAndBlue = [&](size_t x) {
        return std::pair<int, int>(frame.image->palette[uint8_t(indices[x])],
                                   frame.image->palette[512 + indices[x]]);
    };
    EXPECT_THAT((std::array{redAndBlue(0), redAndBlue(1), redAndBlue(2)}),
                testing::ElementsAre(std::pair(255, 255), std::pair(0, 255), std::pair(255, 0)));
    EXPECT_EQ(Frame(2).controlFlags, kFrameRestoresPrevious);
    const ImageRef last = Frame(2).image;
    EXPECT_EQ(last->width, 5);
    EXPECT_EQ(last->palette[512 + SamplesOf(last, 1)[0]], 128);

    GifFrame other = Frame(2);
    EXPECT_EQ(suite.GetGifFrame(image, 3, &other), -1);
    other.image = nullptr;
    EXPECT_EQ(suite.InsertGifFrame(image, 1, &other), kNoError);
    EXPECT_EQ(Frame(2).delay, 50);
    suite.DetachGifFrame(image, 2);
    suite.DisposeGifImage(image, true);
    EXPECT_EQ(SamplesOf(frame.image, 1), indices);
}

TEST_F(GifImages, InterlacedFramesOfFewRowsAreRead) {
    for (int32_t height = 1; height <= 5; ++height) {
        const ImageRef rows = MakeImage(kGrayMode, 1, height, false, [](int, int y, int) { return 10 + y; });
        ASSERT_EQ(ExportToFile(rows, GifRequest({.palette = kPaletteExact}), Path("low.gif")), kNoError);
        ASSERT_EQ(Read("low.gif", {kGifFrameImage, 0, 0, 0}), kNoError) << height;
        EXPECT_EQ(SamplesOf(Frame(1).image, 1), std::string("\0\1\2\3\4", size_t(height)));
    }
}

TEST_F(GifImages, FramesBecomeRecordingsAndObjects) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    ASSERT_EQ(Read("three.gif", {kGifFrameRecording, 0, 0, 1}), kNoError);
    int32_t count;
    const ObjectRef drawn = host->RecordingToObjects(Frame(3).recording, &count)[0];
    ASSERT_EQ(count, 1);
    FixedRect bounds;
    host->GetObjectPlacedBounds(drawn, &bounds);
    EXPECT_EQ(bounds.right, 5 * kFixedOne);
    host->DisposeObject(drawn);
    suite.DisposeGifImage(image, true);
    for (const auto& [disposesObjects, left] : {std::pair(true, 0), {false, 3}}) {
        ASSERT_EQ(Read("three.gif", {kGifFrameObject, 0, 0, kGifMakeMask}), kNoError);
        suite.DisposeGifImage(image, disposesObjects);
        EXPECT_EQ(pages.CountLayerObjects(pages.GetCurrentLayer()), left);
    }
}

TEST_F(GifImages, DamagedFilesGiveAStatus) {
    const std::string whole = BytesOf(Path("three.gif"));
    const auto read = [&](const std::string& bytes) {
        std::ofstream(Path("damaged.gif"), std::ios::binary) << bytes;
        const Status status = Read("damaged.gif", {kGifFrameImage, 0, 0, 0});
        EXPECT_EQ(bool(image), status == kNoError);
        return status;
    };
    for (size_t length = 0; length < whole.size(); length += 5)
        EXPECT_NE(read(whole.substr(0, length)), kNoError) << length;
    EXPECT_EQ(read("FIG" + whole.substr(3)), kErrBadFileData);
    // Two pixels, whose codes are: clear, 0, then 1 or 7, end. The table ends with 6.
    const std::string start("GIF87a\2\0\1\0\x81\0\0"
                            "abcdefghijkl"
                            ",\0\0\0\0\2\0\1\0\0\2\2",
                            37);
    EXPECT_EQ(read(start + std::string("\x44\x0a\0;", 4)), kNoError);
    EXPECT_NE(read(start + std::string("\xc4\x0b\0;", 4)), kNoError);
}
} // namespace
