#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"

namespace {
class Pictures : public OpenDocument {};
} // namespace

TEST_F(Pictures, MetafilesBecomeObjectsOfTheirSize) {
    std::vector<WORD> words{1, 9, 0x300, 0, 0, 3, 0, 0, 0}; // a header, for three objects
    const auto add = [&](WORD function, const std::vector<WORD>& arguments) {
        words.insert(words.end(), {WORD(arguments.size() + 3), 0, function});
        words.insert(words.end(), arguments.begin(), arguments.end());
    };
    constexpr WORD kWindowSize = 0x020C, kRed = 0x00FF;
    add(kWindowSize, {100, 100});
    add(META_CREATEBRUSHINDIRECT, {BS_SOLID, kRed, 0, 0});
    add(META_CREATEPENINDIRECT, {PS_NULL, 0, 0, 0, 0});
    add(META_CREATEPENINDIRECT, {PS_SOLID, 0, 0, 0, 0});
    add(META_SELECTOBJECT, {0});
    add(META_SELECTOBJECT, {1});
    add(META_ELLIPSE, {51, 51, 0, 0});
    add(META_SELECTOBJECT, {2});
    add(META_POLYLINE, {3, 50, 50, 100, 50, 100, 100});
    const METAFILEPICT inch{MM_ANISOTROPIC, 2540, 2540, {}};
    const HENHMETAFILE metafile =
        SetWinMetaFileBits(UINT(words.size() * 2), reinterpret_cast<const BYTE*>(words.data()), {}, &inch);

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
