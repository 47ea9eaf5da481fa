#include "Core/API/ObjectMessages.h"
#include "Core/API/ToolRequests.h"
#include "TOOLPROJ/DimMgr/Testing/MeasureTest.h"

#include <cstring>
#include <fstream>
#include <iterator>
#include <numeric>

namespace {
struct DimensionTest : MeasureTest {
    DimensionTest() { Make(kDimHorizontal, "100,200 244,200 172,150"); }

    void DragRightHandleTo(double h) {
        const SceneBounds bounds = BoundsOf(Objects().back());
        const std::string v = "," + std::to_string((bounds.top + bounds.bottom) / 2);
        Play("drag " + std::to_string(bounds.right) + v + " " + std::to_string(h) + v);
    }
    int32_t Send(uint32_t message, void* params) {
        return application.Send(kToolCodeMeasure, message, params);
    }
};
} // namespace

TEST_F(DimensionTest, ResizedItShowsItsNewValue) {
    DragRightHandleTo(388);
    EXPECT_EQ(LastText(), "4.0\" ");
    EXPECT_EQ(LastRecord().textStyle.size, 12);
    Play("undo\n hold alt");
    DragRightHandleTo(388);
    Play("release alt");
    EXPECT_EQ(LastRecord().textStyle.size, 24);
    Play("undo");
    EXPECT_EQ(LastText(), "2.0\" ");
    EXPECT_EQ(LastRecord().textStyle.size, 12);
    Play("redo");
    EXPECT_EQ(LastText(), "4.0\" ");
    EXPECT_EQ(LastRecord().textStyle.size, 24);
    Play("hold alt");
    DragRightHandleTo(105);
    EXPECT_EQ(LastRecord().textStyle.size, 1);
}

TEST_F(DimensionTest, TextBeyondTheFrameLeavesNoTrace) {
    Play("answer Precision=x.xxxx Tolerance=One\n double 172,150");
    DragRightHandleTo(110);
    Play("key delete\n");
    const auto pixels = ViewPixels();
    EXPECT_EQ(size_t(std::ranges::count(pixels, 0xffffffu)), pixels.size());
}

TEST_F(DimensionTest, ADoubleClickEditsItsSettings) {
    const Report before = MakeReport();
    Play("answer Precision=x.xxx Cancel\n double 172,150");
    EXPECT_EQ(LastText(), "2.0\" ");
    Play("answer Tolerance=Limit OK\n double 172,150");
    const Report after = MakeReport();
    EXPECT_NE(after.pages, before.pages);
    Play("undo");
    EXPECT_EQ(LastText(), "2.0\" ");
    EXPECT_EQ(MakeReport().pages, before.pages);
    Play("redo");
    EXPECT_EQ(LastText(), "2.5\" |1.5\" ");
    EXPECT_EQ(MakeReport().pages, after.pages);
}

TEST_F(DimensionTest, ADoubleClickChangesNoOtherDimension) {
    Play("oval 250,300 350,400");
    Make(kDimDiameter, "250,350 400,250");
    Make(kDimHorizontal, "100,500 244,500 172,450", "Tolerance=Limit");
    const Report tools = MakeReport();
    Play("answer Precision=x.xxx Standards OK\n answer \"Current standard\"=DIN OK\n double 400,250");
    EXPECT_EQ(MakeReport().pages[0].objects.size(), tools.pages[0].objects.size());
    const DimObjectRecord& diameter = *static_cast<DimObjectRecord*>(host->GetObjectData(Objects()[2]));
    EXPECT_EQ(diameter.settings.precision, 4);
    EXPECT_EQ(diameter.settings.toleranceKind, kDimToleranceNone);
    EXPECT_STREQ(diameter.standard.name, "DIN");
    EXPECT_EQ(Module().groupSettings[kDimGroupRadial].precision, 2);
    EXPECT_STREQ(Module().currentStandard.name, "ANSI");
}

TEST_F(DimensionTest, KeepsItsFontInAnotherDocument) {
    const auto fontOfLast = [] {
        PascalString name;
        host->GetFontName(LastRecord().textStyle.font, name);
        return std::string(name + 1, name + 1 + name[0]);
    };
    const std::string usual = fontOfLast();
    Play("menu Copy\n new");
    const auto number = [](const char* name) {
        PascalString text;
        text[0] = uint8_t(std::string(name).copy(reinterpret_cast<char*>(text + 1), 255));
        return host->GetFontNumber(text);
    };
    number("Liberation Serif");
    Play("menu Paste");
    EXPECT_EQ(fontOfLast(), usual);
    ApplyTextStyleParams apply{Objects().back(), 4, {number("Liberation Mono"), 0, 0, 0, {}}};
    EXPECT_EQ(Send(kMsgApplyTextStyle, &apply), 0);
    Play("menu Copy\n new\n menu Paste");
    EXPECT_EQ(fontOfLast(), "Liberation Mono");
}

TEST_F(DimensionTest, TakesAndTellsTextStyles) {
    const int16_t usualSize = LastRecord().textStyle.size;
    ApplyTextStyleParams apply{Objects().back(), 0, {1, kFaceBold | kFaceItalic, 0, 30, {}}};
    const double top = BoundsOf(apply.object).top;
    EXPECT_EQ(Send(kMsgApplyTextStyle, &apply), 0);
    EXPECT_LT(BoundsOf(apply.object).top, top - 5);
    apply.kind = 0x40;
    hostGlobals->pendingTextStyleMask = 0x6000002;
    hostGlobals->pendingTextStyle.face = kFaceUnderline;
    hostGlobals->styleKeepBits = kFaceBold;
    Send(kMsgApplyTextStyle, &apply);
    TextSelectionStyleParams told{};
    told.object = apply.object;
    Send(kMsgGetTextSelectionStyle, &told);
    EXPECT_EQ(told.style.face, kFaceBold | kFaceUnderline);
    EXPECT_EQ(told.style.size, 30);
    Play("undo\n undo");
    EXPECT_EQ(BoundsOf(apply.object).top, top);

    Play("select all\n menu Larger\n menu Bold\n menu Italic\n menu Bold");
    Send(kMsgGetTextSelectionStyle, &told);
    EXPECT_EQ(told.style.face, kFaceItalic);
    EXPECT_EQ(told.style.size, usualSize + 1);
    told.style.size = 30;

    host->SetDefaultTextStyle(&told.style, kCharSize);
    Make(kDimVertical, "300,300 300,400 350,350");
    EXPECT_EQ(LastRecord().textStyle.size, 30);
}

TEST_F(DimensionTest, SurvivesSavingAndIsExportedAsText) {
    Play("select none");
    const auto pixels = ViewPixels();
    Play("save a.orvane\n open a.orvane\n save a.dxf");
    EXPECT_EQ(ViewPixels(), pixels);
    std::ifstream file(Written("a.dxf"));
    EXPECT_THAT(std::string(std::istreambuf_iterator<char>(file), {}), testing::HasSubstr("2.0\" "));
}

TEST_F(DimensionTest, ShowsUnitsInOtherAlphabets) {
    Make(kDimHorizontal, "100,300 244,300 172,250", "\"Custom units\"=yes Symbol=мм");
    EXPECT_EQ(LastText(), "2.0 |\xEC\xEC ") << "in two fonts";
    Play("menu \"Convert to Paths\"");
    const ReportedObject text = MakeReport().pages.at(0).objects.back().members.back();
    EXPECT_EQ(text.text.value_or(""), "2.0 мм ");
}

TEST_F(DimensionTest, SwapsNumbersAndLeavesTexts) {
    DimObjectRecord record;
    std::iota(reinterpret_cast<uint8_t*>(&record), reinterpret_cast<uint8_t*>(&record + 1), 0);
    const DimObjectRecord before = record;
    SwapDataParams params{&record, sizeof record - 1};
    EXPECT_EQ(Send(kMsgSwapObjectData, &params), 0);
    ++params.size;
    EXPECT_EQ(Send(kMsgSwapObjectData, &params), 1);
    EXPECT_EQ(uint16_t(record.textStyle.size), __builtin_bswap16(before.textStyle.size));
    EXPECT_EQ(uint32_t(record.settings.scaleTo), __builtin_bswap32(before.settings.scaleTo));
    EXPECT_EQ(uint32_t(record.linkedBounds.right), __builtin_bswap32(before.linkedBounds.right));
    EXPECT_THAT(record.settings.unitSymbol, testing::ElementsAreArray(before.settings.unitSymbol));
    EXPECT_THAT(record.standard.name, testing::ElementsAreArray(before.standard.name));
    EXPECT_THAT(record.fontName, testing::ElementsAreArray(before.fontName));
    ObjectRef object = Objects().back();
    LastRecord() = record;
    Send(kMsgSwapObjectBytes, &object);
    EXPECT_EQ(std::memcmp(&LastRecord(), &before, sizeof before), 0);
}

TEST_F(DimensionTest, DrawsADamagedRecordFromAStream) {
    DimObjectRecord record = LastRecord();
    record.settings.customUnits = 1;
    record.settings.scaleFrom = record.settings.scaleTo = 0;
    std::ranges::fill(record.settings.unitSymbol, '~');
    ObjectDataParams params{kNoObject, sizeof record, {}, {0, 0, 50 * kFixedOne, 72 * kFixedOne}, 0};
    host->OpenMemoryInputStream(&params.stream, &record, sizeof record);
    EXPECT_THAT(Draw([&] { Send(kMsgDrawObjectData, &params); }).texts,
                testing::ElementsAre("1.0" + std::string(19, '~') + " "));
    EXPECT_EQ(Send(kMsgDrawObjectData, &params), 0) << "the stream is at its end";
    host->CloseInputFile(params.stream);
}

TEST_F(DimensionTest, CompletesOneThatAnotherModuleMade) {
    DimObjectRecord record;
    record.subtype = kDimOblique;
    record.textStyle = {.font = 1, .size = 12};
    record.points[1] = {kFractionOne, kFractionOne};
    record.points[2] = {kFractionOne / 2, kFractionOne / 2};
    DimensionRequest request{Objects().back(), -1};
    const FixedRect frame{0, 0, 216 * kFixedOne, 288 * kFixedOne};
    host->SetObjectFrame(request.object, &frame);
    LastRecord() = record;
    host->SendNotification(kMsgRecalculateDimension, &request);
    EXPECT_EQ(request.result, 0);
    EXPECT_EQ(LastRecord().points[12].v, 1);
    EXPECT_EQ(LastText(), "5.0\" ");
}

TEST_F(DimensionTest, ConvertedItLooksTheSame) {
    Play("oval 350,300 450,400\n line 100,500 300,500\n line 100,500 250,600\n select none\n pen red 1");
    const struct {
        DimSubtype tool;
        const char *places, *settings;
    } cases[] = {{kDimHorizontal, "100,200 244,200 172,150", "Tolerance=Two"},
                 {kDimOblique, "100,300 200,400 150,350", "\"Text display\"=Aligned \"Frame text\"=yes"},
                 {kDimAngular, "250,500 200,567 250,540", ""},
                 {kDimDiameter, "350,350 470,420", ""}};
    for (const auto& [tool, places, settings] : cases) {
        Make(tool, places, settings);
        Play("select none");
        const Drawn before = Last();
        const auto pixels = ViewPixels();
        const auto report = MakeReport().pages;
        host->AddToSelection(Objects().back());
        Play("menu \"Convert to Paths\"\n select none");
        EXPECT_EQ(host->GetObjectKind(Objects().back()), kObjKindGroup);
        const Drawn after = Last();
        EXPECT_EQ(after.texts, before.texts);
        EXPECT_EQ(after.lines, before.lines);
        EXPECT_EQ(after.arcs, before.arcs);
        const auto now = ViewPixels();
        size_t different = 0;
        for (size_t i = 0; i < now.size(); ++i) different += now[i] != pixels[i];
        EXPECT_LT(different, 20u) << tool;
        Play("undo\n select none");
        EXPECT_EQ(MakeReport().pages, report);
    }
}
