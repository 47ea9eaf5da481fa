#include "Core/API/PaintObjects.h"
#include "Core/API/HostServices.h"
#include "Core/API/PaintSession.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <random>

namespace {
class PaintObjects : public OpenDocument {
protected:
    template <class Suite> static const Suite& Acquire(const char* name) {
        const void* suite = nullptr;
        EXPECT_EQ(GetBasicSuite()->AcquireSuite(name, 1, &suite), kNoError);
        return *static_cast<const Suite*>(suite);
    }
    const PaintObjectSuite& objects = Acquire<PaintObjectSuite>("KTR ZV Paint Object Suite");
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;

    ImageRef MakeImage(ImageMode mode, int32_t height, int32_t width, bool withMask = false) {
        ImageRef image;
        EXPECT_EQ(images.NewImageDoc(mode, height, width, withMask, &image), kNoError);
        std::mt19937 random(9);
        std::vector<uint8_t> pixels(size_t(height * width));
        for (uint8_t& pixel : pixels) pixel = uint8_t(random());
        if (mode != kBitmapMode)
            FindChannel(image->channels[0].channel)->Write({0, 0, height, width}, pixels.data(), width, 1);
        return image;
    }
    static uint8_t Pixel(ImageRef image, int32_t channel, int32_t row, int32_t column) {
        return FindChannel(image->channels[channel].channel)->PixelAt(row, column);
    }
};
} // namespace

TEST_F(PaintObjects, TakeTheirImageAlongWhenTheyAreCopiedAndSaved) {
    const ImageRef image = MakeImage(kRgbMode, 150, 200, true);
    FindChannel(image->channels[3].channel)->Fill(77);
    images.SetImageDocName(image, "cliff");
    const FixedRect frame = Rect(10, 10, 160, 210);
    ObjectRef object;
    ASSERT_EQ(objects.NewPaintObjectWithImage(&frame, image, &object), kNoError);
    EXPECT_TRUE(objects.IsPaintObject(object));
    EXPECT_EQ(PlacedAt(object), frame);
    EXPECT_EQ(objects.GetPaintObjectImage(object), image);

    AnyBlock saved;
    ASSERT_EQ(SerializeObject(object, &saved), kNoError);
    for (const ObjectRef copy : {host->DuplicateObject(object), DeserializeObject(saved)}) {
        const ImageRef copied = objects.GetPaintObjectImage(copy);
        ASSERT_TRUE(copied);
        EXPECT_NE(copied, image);
        EXPECT_EQ(copied->flags, kImageHasMask);
        EXPECT_EQ(Pixel(copied, 0, 149, 199), Pixel(image, 0, 149, 199));
        EXPECT_EQ(Pixel(copied, 3, 5, 5), 77);
        char name[256];
        images.GetImageDocName(copied, name);
        EXPECT_STREQ(name, "cliff");
        DisposeObject(copy);
    }

    // Damaged anywhere, it is refused or read, but never trusted.
    const int32_t size = GetBlockSize(saved);
    uint8_t* bytes = static_cast<uint8_t*>(static_cast<void*>(saved));
    std::mt19937 random(2);
    for (int i = 0; i < 300; ++i) {
        const int32_t place = i < 200 ? i * 3 : int32_t(random() % uint32_t(size));
        const uint8_t before = bytes[place];
        bytes[place] = uint8_t(random());
        const ObjectRef damaged = DeserializeObject(saved);
        if (damaged != kNoObject) DisposeObject(damaged);
        bytes[place] = before;
    }
    DisposeBlock(saved);
}

TEST_F(PaintObjects, ProxiesAreSmallerAndKnowTheirFile) {
    const auto& proxies = Acquire<PaintProxySuite>("KTR ZV Paint Proxy Suite");
    for (const ImageMode mode : {kBitmapMode, kIndexedMode, kGrayMode}) {
        const ImageRef image = MakeImage(mode, 2100, 300);
        images.SetImageDocHResolution(image, 300 * kFixedOne);
        images.GetImageDocPalette(image)[5] = 200;
        FindChannel(image->channels[0].channel)->FillRect({0, 0, 30, 30}, 255);
        PaintProxyRef proxy;
        ASSERT_EQ(proxies.NewPaintProxy(&proxy), kNoError);
        const FileSpec file{"/pictures/cliff.tif"};
        const PaintProxyInfo info = {&file, 1, 1, 2100, 300, 8, 1, 300 * kFixedOne, FourCC("TIFF"), true};
        proxies.SetPaintProxyInfo(proxy, &info);
        ImageRef smaller;
        ASSERT_EQ(proxies.MakePaintProxyImage(proxy, image, &smaller), kNoError);
        EXPECT_EQ(smaller->height, 700);
        EXPECT_EQ(smaller->hResolution, 100 * kFixedOne);
        EXPECT_EQ(Pixel(smaller, 0, 9, 9), 255);
        EXPECT_EQ(images.GetImageDocPalette(smaller)[5], 200);
        if (mode == kIndexedMode) {
            EXPECT_EQ(Pixel(smaller, 0, 50, 50), Pixel(image, 0, 151, 151));
        }
        images.DisposeImageDoc(image);

        const FixedRect frame = Rect(0, 0, 504, 72);
        ObjectRef object;
        ASSERT_EQ(objects.NewPaintObjectWithImage(&frame, smaller, &object), kNoError);
        ASSERT_EQ(proxies.AttachPaintProxy(proxy, object, FourCC("TIFF")), kNoError);
        EXPECT_EQ(PaintContentsOf(object)->proxy.path, "/pictures/cliff.tif");
        EXPECT_NE(proxies.AttachPaintProxy(proxy, object, FourCC("TIFF")), kNoError);
    }
}

TEST_F(PaintObjects, PaintModeKnowsWhereTheImageLiesInTheView) {
    const FixedRect frame = Rect(100, 50, 150, 150);
    ObjectRef object;
    ASSERT_EQ(objects.NewPaintObjectWithImage(&frame, MakeImage(kGrayMode, 100, 200), &object), kNoError);
    const DocumentRef document = StartPainting(object);
    ASSERT_TRUE(document);
    EXPECT_EQ(GetPaintEditDocument(), document);
    const auto& session = Acquire<PaintSessionSuite>("KTR ZV PESession Suite");
    const POINT place = session.SessionPointToWindow(document, {50, 100}); // the middle of the image
    const ZVFixedPoint middle = {125 * kFixedOne, 100 * kFixedOne};
    const ShortPoint expected = DocumentToViewPoint(middle);
    EXPECT_NEAR(place.x, expected.h, 1);
    EXPECT_NEAR(place.y, expected.v, 1);
    StopPainting();
    EXPECT_FALSE(GetPaintEditDocument());
    EXPECT_FALSE(StartPainting(InsertShape(kObjKindRect, frame)));

    const ObjectRef other = host->DuplicateObject(object);
    InsertObject(other);
    EXPECT_TRUE(StartPainting(other));
    DisposeObject(other);
    EXPECT_FALSE(GetPaintEditDocument());

    EXPECT_TRUE(StartPainting(object));
    CloseDocument(GetFrontDocument());
    EXPECT_FALSE(GetPaintEditDocument()) << "the image is gone with its document";
}
