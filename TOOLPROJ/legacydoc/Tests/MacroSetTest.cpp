// Macro sets, which also bring the kinds of object that are never written.
#include "Core/API/Dimensions.h"
#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/legacydoc/Format/ObjectRecord.h"
#include "TOOLPROJ/legacydoc/Tests/Fixture.h"

#include <bit>

namespace {
using testing::ElementsAre;

struct MacroSet : LegacyTest {
    static ObjectRecord Record(int8_t type, OwnerCode owner = 0) {
        ObjectRecord record;
        std::ranges::copy(std::array<int16_t, 4>{100, 100, 200, 160}, record.bounds);
        record.type = type;
        record.owner = owner;
        return record;
    }
    template <class... Field> void AddSlot(const Field&... fields) {
        records.Put(FieldWriter()(fields...).At(kObjectRecordSize).Written());
    }
    void Add(ObjectRecord record, const FieldWriter& own = FieldWriter()) {
        record.dataLength = int32_t(own.Written().size());
        AddSlot(record);
        data.Put(own.Written());
    }
    void AddGroup(int16_t members) {
        ObjectRecord group = Record(kObjKindGroup);
        group.second = members;
        Add(group);
    }
    void AddLine(int16_t style, int16_t y, int16_t head) {
        ObjectRecord line = Record(kObjKindLine);
        line.second = style;
        LegacyLine own{{100, y, 300, y}, {}, {}};
        own.end.style = head;
        own.end.size = 30;
        Add(line, FieldWriter()(own));
    }
    Status Convert(bool isFromMac = false) {
        Block<uint8_t> blocks[2];
        ConvertMacroSetParams params{{}, isFromMac, 99};
        for (int i = 0; const Bytes bytes : {records.Written(), data.Written()}) {
            host->NewBlock(&blocks[i], int64_t(bytes.size()));
            std::ranges::copy(bytes, static_cast<uint8_t*>(blocks[i]));
            params.arguments[i] = std::bit_cast<int32_t>(blocks[i]);
            ++i;
        }
        host->CallTool(host->FindToolIndex(FourCC("zv35")), nullptr, kMsgConvertMacroSet, &params);
        for (const AnyBlock block : blocks) host->DisposeBlock(block);
        Redraw();
        return params.result;
    }

    FieldWriter records, data;
};

TEST_F(MacroSet, TheMembersOfItsFirstGroupBecomeObjects) {
    AddGroup(2);
    ObjectRecord oval = Record(kObjKindOval);
    oval.colorPair = 1;
    Add(oval);
    AddSlot(LegacyColorRecord());
    AddSlot(LegacyColorRecord{kColorIsListed, kBlack, {0xFFFF, 0, 0, 0}, {}});
    AddGroup(1);
    AddLine(0, 300, 1);
    EXPECT_EQ(Convert(true), -1);
    Add(Record(kObjKindRect));
    ASSERT_EQ(Convert(), 0);
    ASSERT_THAT(Kinds(), ElementsAre("oval", "group"));
    const auto& fill = *static_cast<const ColorSpec*>(host->GetFillRecord(host->GetObjectFill(Objects()[0])));
    EXPECT_TRUE(fill.model == kModelCMYK && fill.components[0] == 0xFFFF);
}

TEST_F(MacroSet, OneThatEndsTooSoonMakesNothing) {
    EXPECT_EQ(Convert(), -1);
    AddGroup(2);
    Add(Record(kObjKindRect));
    EXPECT_EQ(Convert(), -1);
    ObjectRecord polygon = Record(kObjKindPolygon);
    polygon.dataLength = 100;
    AddSlot(polygon);
    EXPECT_EQ(Convert(), -1);
    EXPECT_TRUE(Objects().empty());
}

TEST_F(MacroSet, HeadsSitOnTheEndsOfTheirLines) {
    constexpr int16_t kTriangle = 2, kHollow = 0x200, kDot = 0x1000;
    AddGroup(3);
    AddLine(1, 100, kTriangle);
    AddLine(2, 200, kTriangle | kHollow);
    AddLine(3, 300, kDot);
    ASSERT_EQ(Convert(), 0);
    constexpr uint32_t kInk = 0, kPaper = 0xffffff;
    EXPECT_EQ(PixelAt(278, 105), kInk);
    EXPECT_EQ(PixelAt(296, 105), kPaper);
    EXPECT_EQ(PixelAt(122, 105), kPaper);
    EXPECT_EQ(PixelAt(122, 203), kPaper);
    EXPECT_NE(PixelAt(122, 208), kPaper);
    EXPECT_EQ(PixelAt(100, 325), kInk);
    EXPECT_EQ(PixelAt(325, 300), kInk);
}

TEST_F(MacroSet, AMeasuringLineBecomesADimension) {
    AddGroup(1);
    AddLine(7, 100, 2);
    ASSERT_EQ(Convert(), 0);
    ASSERT_THAT(Kinds(), ElementsAre("DIMN"));
    EXPECT_EQ(static_cast<const DimObjectRecord*>(host->GetObjectData(Objects()[0]))->subtype, kDimOblique);
    EXPECT_NEAR(BoundsOf(Objects()[0]).right - BoundsOf(Objects()[0]).left, 200, 1);
}

TEST_F(MacroSet, ObjectsOfMissingOwnersAreKeptOrStoodInFor) {
    AddGroup(9);
    Add(Record(kObjKindTool, FourCC("Cube")), FieldWriter().At(64));
    for (const OwnerCode owner :
         {kOwnerLegacyGrid, FourCC("COLE"), FourCC("Ill1"), FourCC("Macr"), FourCC("regP")})
        Add(Record(kObjKindTool, owner));
    const ZVFixedPoint corners[] = {{0, 0}, {0, kFixedOne}, {kFixedOne, kFixedOne}};
    Add(Record(kObjKindTool, FourCC("Paln")),
        FieldWriter().At(2)(int16_t(3), int16_t(3), int16_t(1)).At(30 + 182)(corners));
    Add(Record(kObjKindTool, FourCC("Cube")), FieldWriter().At(63));
    ObjectRecord shaded = Record(kObjKindRect);
    shaded.fillPattern = 4; // every other pixel
    Add(shaded);
    ASSERT_EQ(Convert(), 0);
    ASSERT_THAT(Kinds(),
                ElementsAre("Cube", "GrdM", "unkn", "unkn", "MACO", "picture", "polygon", "rectangle"));
    for (const ObjectRef object : Objects()) EXPECT_EQ(BoundsOf(object), (SceneBounds{100, 100, 200, 160}));
    EXPECT_EQ(host->GetLineStyleKind(host->GetObjectLineStyle(Objects()[6])), FourCC("plin"));
    EXPECT_EQ(PixelAt(150, 110), 0x7f7f7fu);
}
} // namespace
