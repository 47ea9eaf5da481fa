#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Windows/Gdi.h"

namespace {
class Pictures : public OpenDocument {};
} // namespace

TEST_F(Pictures, MetafilesBecomeObjectsOfTheirSize) {
    const RECT frame{0, 0, 2540, 2540}; // an inch
    const HDC dc = CreateEnhMetaFileA({}, nullptr, &frame, nullptr);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, 100, 100, nullptr);
    SetViewportExtEx(dc, 96, 96, nullptr); // an inch of the screen
    const HBRUSH red = CreateSolidBrush(0x0000FF);
    const HGDIOBJ brush = SelectObject(dc, red), pen = SelectObject(dc, GetStockObject(NULL_PEN));
    Ellipse(dc, 0, 0, 51, 51);
    SelectObject(dc, pen);
    BeginPath(dc);
    MoveToEx(dc, 50, 50, nullptr);
    LineTo(dc, 100, 50);
    LineTo(dc, 100, 100);
    EndPath(dc);
    StrokePath(dc);
    SelectObject(dc, brush);
    DeleteObject(red);
    const HENHMETAFILE metafile = CloseEnhMetaFile(dc);

    const RecordingRef recording = NewRecording();
    ASSERT_EQ(StartRecording(recording), kNoError);
    EXPECT_EQ(host->PlayEnhancedMetafile(metafile, recording), kNoError);
    ASSERT_EQ(EndRecording(recording), kNoError);
    DeleteEnhMetaFile(metafile);
    int32_t count;
    const Block<ObjectRef> objects = host->RecordingToObjects(recording, &count);
    ASSERT_EQ(count, 2);
    const auto isNear = [](const FixedRect& a, const FixedRect& b) {
        return std::abs(a.top - b.top) < kFixedOne && std::abs(a.left - b.left) < kFixedOne &&
               std::abs(a.bottom - b.bottom) < kFixedOne && std::abs(a.right - b.right) < kFixedOne;
    };
    EXPECT_TRUE(isNear(PlacedAt(objects[0]), Rect(0, 0, 36, 36))) << PlacedAt(objects[0]);
    EXPECT_TRUE(isNear(PlacedAt(objects[1]), Rect(36, 36, 72, 72))) << PlacedAt(objects[1]);
    RGBColor color;
    ColorToRGB(static_cast<ColorSpec*>(GetFillRecord(GetObjectFill(objects[0]))), &color);
    EXPECT_EQ(color.red, 0xFFFF);
    EXPECT_EQ(color.blue, 0);
    EXPECT_FALSE(IsAttributeVisible(GetObjectLineStyle(objects[0])));
    EXPECT_FALSE(GetObjectFill(objects[1]));
    DisposeBlock(objects);
}

TEST_F(Pictures, OfQuickDrawKeepTheirFrame) {
    const uint8_t picture[] = {0, 16, 0, 10, 0, 20, 0, 30, 0, 60, 0x00, 0x11, 0x02, 0xFF, 0, 0xFF};
    const ObjectRef object = host->NewPictureObject(picture, sizeof(picture));
    EXPECT_EQ(PlacedAt(object), Rect(10, 20, 30, 60));
    EXPECT_EQ(host->NewPictureObject(picture, 12), kNoObject);
}
