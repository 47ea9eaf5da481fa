#include "Core/API/GradientSuite.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/IMPORT/Testing/ImportTest.h"
#include "TOOLPROJ/kits/texts/Testing/PathText.h"

namespace {
constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF;

RecordBuilder Gdp(int32_t identifier, std::initializer_list<StreamPoint> points) {
    RecordBuilder record(kGdp);
    record.Int32(identifier).Int32(int64_t(points.size()));
    for (const StreamPoint& point : points) record.Put(point);
    return record.Int32(0);
}

RecordBuilder Cells(StreamPoint p, StreamPoint q, StreamPoint r, int columns, int rows, int depth,
                    std::vector<uint8_t> pixels) {
    return R(kCellArray)
        .Put(p)
        .Put(q)
        .Put(r)
        .Int32(columns)
        .Int32(rows)
        .Int32(depth)
        .At(102)
        .Bytes(pixels.data(), pixels.size());
}

RecordBuilder Vectors(RecordBuilder record, std::initializer_list<double> numbers) {
    for (const double number : numbers) record.Double(number);
    return record;
}

ObjectRef Member(int32_t index) {
    return host->GetMember(hostGlobals->hostServices->pages->GetNthLayerObject(LayerRef{1}, 1), index);
}

TextStyle StyleOf(ObjectRef text, int run = 0) {
    TextObjectInfo info;
    host->GetTextObjectInfo(text, &info);
    return info.styles[info.runs->runs[run].style];
}

const Records kFont{R(kTextHeightMode).Int16(kHeightIsSize), R(kCharacterHeight).Double(20),
                    R(kFontName).Counted("Arial")};
} // namespace

TEST_F(RecordsTest, ShapesLieWhereTheStreamHasThem) {
    const RecordBuilder slanted =
        R(kEllipticalArc).Point(100, 50).Point(100, 90).Point(80, 50); // higher than wide
    const struct {
        RecordBuilder record;
        const char* kind;
        SceneBounds upwards; // when the stream's y axis runs so; else they are mirrored
    } cases[] = {
        {Box(60, 70, 10, 20), "rectangle", {10, 30, 60, 80}},
        {R(kPolygon).Point(10, 10).Point(50, 10).Point(30, 40), "polygon", {10, 60, 50, 90}},
        {R(kDisjointPolyline).Point(5, 5).Point(5, 5).Point(10, 20).Point(30, 40).Point(9, 9),
         "line",
         {10, 60, 30, 80}},
        {R(kCircle).Point(50, 40).Double(-10), "oval", {40, 50, 60, 70}},
        {R(kEllipse).Point(100, 40).Point(100, 70).Point(90, 40), "oval", {90, 30, 110, 90}},
        {Gdp(kGdpRoundRect, {{10, 10}, {90, 40}}).Double(5).Double(5), "rounded rectangle", {10, 60, 90, 90}},
        {Gdp(kGdpBezier, {{0, 0}, {0, 0}, {40, 20}, {40, 20}, {40, 20}, {80, 0}, {80, 0}}).Int32(3),
         "curve",
         {0, 80, 80, 100}},
        {R(kArcThreePoint).Point(130, 50).Point(100, 80).Point(70, 50), "arc", {70, 20, 130, 50}},
        {R(kArcThreePoint).Point(10, 10).Point(20, 20).Point(30, 30), "polygon", {10, 70, 30, 90}},
        {Vectors(R(kArcCenter).Point(100, 50), {1, 0, 0, 1, 30}), "arc", {100, 20, 130, 50}},
        {Vectors(R(kArcCenter).Point(100, 50), {1, 0, -1, 0, 30}), "arc", {70, 20, 130, 50}},
        {Vectors(R(kArcCenterClose).Point(100, 50), {1, 1, -1, 1, 30}).Int16(kClosePie),
         "curve",
         {78.787, 20, 121.213, 50}},
        {Vectors(R(kArcCenterClose).Point(100, 50), {1, 1, -1, 1, 30}).Int16(kCloseChord),
         "curve",
         {78.787, 20, 121.213, 28.787}},
        {Vectors(slanted, {0, 1, -1, 0}), "arc", {80, 10, 100, 50}},
    };
    for (const bool runsDown : {false, true})
        for (const auto& [record, kind, upwards] : cases) {
            SCOPED_TRACE(testing::Message() << std::hex << record.Code() << (runsDown ? " downwards" : ""));
            Open(Drawing({record}, runsDown));
            ASSERT_EQ(Kinds(Imported()), kind);
            const SceneBounds mirrored{upwards.left, 100 - upwards.bottom, upwards.right, 100 - upwards.top};
            EXPECT_EQ(BoundsIn(Imported()[0]), runsDown ? mirrored : upwards);
        }
}

TEST_F(RecordsTest, AnExtentWithoutUnitsIsFittedToThePage) {
    Open({R(kBeginMetafile), R(kBeginPicture), R(kVdcExtent).Point(0, 0).Point(1224, 792),
          R(kViewportSpecMode).Int16(0).At(32), R(kBeginPictureBody), Box(0, 0, 1224, 792)});
    EXPECT_EQ(BoundsIn(Imported().at(0)), (SceneBounds{0, 0, 612, 396}));
}

TEST_F(RecordsTest, FiguresAndPolygonSetsHaveHoles) {
    const Records figure{R(kBeginFigure),
                         R(kPolyline).Point(10, 10).Point(90, 10),
                         R(kPolyline).Point(90, 90).Point(10, 90),
                         R(kNewRegion),
                         Box(40, 40, 60, 60),
                         R(kEndFigure)};
    const Records set{R(kPolygonSet)
                          .Point(110, 10, 1)
                          .Point(190, 10, 1)
                          .Point(190, 90, 0)
                          .Point(110, 90, 3)
                          .Point(140, 40, 0)
                          .Point(160, 40, 0)
                          .Point(160, 60, 0)
                          .Point(140, 60, 2)};
    const Records edge{R(kEdgeVisibility).Int16(1), R(kEdgeWidth).Double(6),
                       R(kEdgeColour).Put(Colour(kBlue))};
    Open(Drawing(SolidFill(kRed) + edge + figure + set));
    EXPECT_EQ(Kinds(Imported()), "composite composite group(polygon polygon)");
    for (const double left : {0, 100}) {
        EXPECT_EQ(PixelAt(left + 25, 50), kRed);
        EXPECT_EQ(PixelAt(left + 50, 50), kWhite);
        EXPECT_EQ(PixelAt(left + 10, 50), kBlue);
        EXPECT_EQ(PixelAt(left + 50, 8), left == 0 ? kBlue : kWhite) << "the set's top edge is invisible";
    }
}

TEST_F(RecordsTest, PensFollowTheirAttributes) {
    Open(Drawing({R(kLineType).Int32(4), R(kLineWidth).Double(3), R(kLineCap).Int16(0),
                  R(kMiterLimit).Double(3), R(kPolyline).Point(0, 0).Point(9, 9),
                  R(kFillColour).Put(Colour(kGreen)), Box(20, 20, 80, 80)}));
    LineStyleDescription line;
    host->GetLineStyleDescription(host->GetObjectLineStyle(Member(0)), &line);
    const PenRecord pen = *static_cast<PenRecord*>(static_cast<void*>(line.data));
    EXPECT_EQ(std::tuple(pen.width, pen.miterLimit, pen.cap, pen.join), std::tuple(3 << 16, 5 << 16, 0, 1));
    EXPECT_THAT(std::vector(line.dash.lengths, line.dash.lengths + line.dash.count),
                testing::ElementsAre(6 << 16, 4 << 16, 2 << 16, 4 << 16));
    host->DisposeLineStyleDescription(&line);
    for (const double x : {28, 33, 36, 41})
        EXPECT_EQ(PixelAt(x, 20), kGreen) << "hollow: solid, in the fill's colour";
    EXPECT_EQ(PixelAt(50, 50), kWhite);
}

TEST_F(RecordsTest, EveryRegionThatIsOnClipsAlsoInACopy) {
    Records records = SolidFill(kRed) + Records{R(kClipRectangle).Point(20, 0).Point(200, 100)};
    for (const auto& [index, box] :
         {std::pair{1, Box(0, 0, 180, 100)}, {2, Box(0, 20, 200, 100)}, {3, Box(0, 0, 1, 1)}})
        records = records + Records{R(kBeginProtectionRegion).Int32(index), box, R(kEndProtectionRegion),
                                    R(kProtectionRegionIndicator).Int32(index).Int32(index < 3 ? 0x102 : 1)};
    Open(Drawing(records + Records{Box(0, 0, 200, 100)}));
    ASSERT_EQ(Objects().size(), 1u) << "the regions themselves are gone";
    const ObjectRef original = Objects()[0];
    host->InsertObject(host->DuplicateObject(original));
    host->DisposeObject(original);
    EXPECT_EQ(PixelAt(100, 50), kRed);
    for (const auto& [x, y] : {std::pair{10, 50}, {190, 50}, {100, 90}})
        EXPECT_EQ(PixelAt(x, y), kWhite) << x;
}

TEST_F(RecordsTest, CellArraysShowTheirPixelsInAnyPosition) {
    const RecordBuilder palette = R(kColourTable).Int32(1).Bytes("\xFF\0\0\0\xFF\0\0\0\xFF", 9); // white is 0
    // Red and green, then blue and white.
    const std::pair<int, std::vector<uint8_t>> depths[] = {
        {2, {0x60, 0, 0, 0, 0xC0, 0, 0, 0}},
        {4, {0x12, 0, 0, 0, 0x30, 0, 0, 0}},
        {8, {1, 2, 0, 0, 3, 0, 0, 0}},
        {24, {255, 0, 0, 0, 255, 0, 0, 0, 0, 0, 255, 255, 255, 255, 0, 0}},
        {32, {0, 255, 255, 0, 255, 0, 255, 0, 255, 255, 0, 0, 0, 0, 0, 0}},
    };
    const std::array<StreamPoint, 3> corners[] = {
        {{{20, 90}, {100, 10}, {100, 90}}}, {{{20, 10}, {100, 90}, {100, 10}}},
        {{{100, 90}, {20, 10}, {20, 90}}},  {{{50, 50}, {140, 50}, {80, 90}}},
        {{{20, 90}, {160, 10}, {100, 90}}},
    };
    for (size_t i = 0; i < std::size(depths); ++i) {
        const auto& [p, q, r] = corners[i];
        Open(Drawing({palette, Cells(p, q, r, 2, 2, depths[i].first, depths[i].second)}));
        const auto at = [&, p = p, q = q, r = r](double along, double down) {
            return PixelAt(p.x + (r.x - p.x) * along + (q.x - r.x) * down,
                           100 - (p.y + (r.y - p.y) * along + (q.y - r.y) * down));
        };
        EXPECT_EQ((std::array{at(0.12, 0.12), at(0.88, 0.12), at(0.12, 0.88)}),
                  (std::array{kRed, kGreen, kBlue}))
            << i;
    }
}

TEST_F(RecordsTest, BlocksFillATiledImageFromItsFirstRow) {
    const StreamPoint p{0, 10}, q{80, 90}, r{80, 10}; // upside down
    const auto block = [&](int rows, uint8_t bits) {
        return Cells(p, q, r, 8, rows, 1, std::vector<uint8_t>(size_t(4 * rows), bits));
    };
    Open(Drawing({R(kColourTable).Int32(0).Bytes("\0\0\0\xFF\xFF\xFF", 6),
                  Gdp(kGdpTiledCellArrayBegin, {p, q, r}).Int32(8).Int32(2).Int32(1), block(1, 0x0F),
                  block(5, 0xF0), block(1, 0), Gdp(kGdpTiledCellArrayEnd, {})}));
    EXPECT_EQ((std::array{PixelAt(10, 85), PixelAt(70, 85), PixelAt(10, 15), PixelAt(70, 15)}),
              (std::array{0u, kWhite, kWhite, 0u}));
}

TEST_F(RecordsTest, APaletteOfMildColoursIsNoGreyRamp) {
    Open(Drawing({R(kColourTable).Int32(0).Bytes("\xC8\x64\x48", 3),
                  Cells({0, 100}, {50, 50}, {50, 100}, 1, 1, 8, {0, 0, 0, 0})}));
    EXPECT_EQ(PixelAt(20, 20), 0xC86448u);
}

TEST_F(RecordsTest, TextIsAlignedAndTurnedAboutItsPoint) {
    const auto aligned = [](int horizontal, int vertical) {
        return R(kTextAlignment).Int16(horizontal).Int16(vertical).At(40);
    };
    const RecordBuilder text = Words(kText, "HH");
    Open(Drawing(kFont + Records{text, aligned(3, 1), text, aligned(2, 5), text, aligned(1, 1),
                                 Vectors(R(kCharacterOrientation), {-1, 0, 0, 1}), text}));
    const std::vector<ReportedObject> texts = Imported();
    ASSERT_EQ(Kinds(texts), "text:HH text:HH text:HH text:HH");
    const double width = 2 * 0.7222 * 20, height = texts[0].bounds[3] - texts[0].bounds[1];
    EXPECT_NEAR(texts[0].bounds[0], 100, 0.01);
    EXPECT_NEAR(texts[0].bounds[1], 50 - 0.92 * 20, 0.5) << "it stands on its base line";
    EXPECT_EQ(BoundsIn(texts[1]), (SceneBounds{100 - width, 50, 100, 50 + height}));
    EXPECT_EQ(BoundsIn(texts[2]), (SceneBounds{100 - width / 2, 50 - height, 100 + width / 2, 50}));
    EXPECT_EQ(BoundsIn(texts[3]), (SceneBounds{100, 50 - width, 100 + height, 50}));
}

TEST_F(RecordsTest, AppendedTextHasItsOwnStyle) {
    Open(Drawing({R(kCharacterHeight).Double(12), R(kFontName).Counted("TimesNewRomanPS-BoldMT"),
                  Words(kText, "a", false), R(kFontName).Counted("No Such Font"), R(kScriptPosition).Int16(2),
                  R(kTextDecoration).Int16(5).At(44),
                  Words(kAppendText, "b\nc", false)})); // it ends with the picture
    ASSERT_EQ(Kinds(Imported()), "text:ab\nc");
    EXPECT_GT(Imported()[0].bounds[0], 99);
    const TextStyle first = StyleOf(Objects()[0]), second = StyleOf(Objects()[0], 1);
    EXPECT_EQ(std::tuple(first.size, first.face, second.size, second.face),
              std::tuple(16, kFaceBold, 8, kFaceStrikeout));
    EXPECT_LT(second.baselineShift, -kFixedOne);
    PascalString name;
    host->GetRequestedFontName(second.font, name);
    EXPECT_EQ(std::string(name + 1, name + 1 + name[0]), "No Such Font");
}

TEST_F(RecordsTest, ARestrictedTextStaysInItsBox) {
    Open(Drawing(kFont + Records{R(kRestrictedText)
                                     .Double(80)
                                     .Double(60)
                                     .Point(20, 50)
                                     .Int16(1)
                                     .Int16(0)
                                     .Counted("words of several lines")}));
    ASSERT_EQ(Kinds(Imported()), "text:words of several lines");
    EXPECT_NEAR(Imported()[0].bounds[2] - Imported()[0].bounds[0], 80, 0.01);
    TextObjectInfo info;
    host->GetTextObjectInfo(Objects()[0], &info);
    EXPECT_GE(info.lineCount, 3);
}

TEST_F(RecordsTest, TextBlocksHaveFramesAndBullets) {
    const RecordBuilder bullet =
        R(kFontDefinition).Int32(0).Int16(1).At(40).Counted("Arial").At(112).Double(14).At(176).Put('*');
    const Records block{R(kBeginTextBlock),
                        Box(10, 10, 90, 90),
                        Vectors(R(kFrameMargins), {1, 2, 3, 4}),
                        R(kNewRegion),
                        Box(110, 10, 190, 90),
                        R(kEndTextBlock),
                        bullet,
                        R(kFontSelection).Int32(0)};
    Open(Drawing(kFont + block + Records{Words(kTextBlockText, "one\ntwo")}));
    const std::vector<ReportedObject> frames = Imported();
    ASSERT_EQ(Kinds(frames), "text:*\tone\ntwo text:");
    EXPECT_EQ(BoundsIn(frames[0]), (SceneBounds{6, 9, 87, 9 + 2 * 23})) << "as high as its lines";
    EXPECT_EQ(frames[1].bounds[0], 110);

    Open(Drawing(kFont + block + Records{Words(kTextBlockText, std::string_view("one\rmore\0two", 12))}),
         kRowOfPpt);
    EXPECT_EQ(Imported().at(0).text, "*\tone\n\tmore\n*\ttwo");
}

TEST_F(RecordsTest, TextForAPathStaysTextWithoutTheModuleForThat) {
    Open(Drawing(kFont + Records{R(kBeginCompoundTextPath), R(kPolyline).Point(30, 20).Point(90, 20),
                                 R(kEndCompoundTextPath), R(kTextPathMode).Int16(1), Words(kText, "along")}));
    ASSERT_EQ(Kinds(Imported()), "text:along");
    EXPECT_NEAR(Imported()[0].bounds[0], 30, 0.01);
}

TEST_F(RecordsTest, OnlySomeImportersOutlineText) {
    const Records edge{R(kEdgeVisibility).Int16(1), R(kEdgeWidth).Double(2)};
    const Records inColour{R(kTextModes).Int16(0).Int16(1).Put(Colour(kRed))};
    const auto outlineOf = [&](const Records& modes, int32_t row) {
        Open(Drawing(kFont + edge + modes + Records{Words(kText, "a")}), row);
        Fixed width = 0, height;
        if (const AttributeRef line = StyleOf(Objects()[0]).frameLineStyle)
            host->GetLineStylePenSize(line, &width, &height);
        return width;
    };
    EXPECT_EQ(outlineOf({}, kRowOfCgm), 0);
    EXPECT_EQ(outlineOf(inColour, kRowOfCgm), 1);
    EXPECT_EQ(outlineOf(inColour, kRowOfPdf), 0);
    EXPECT_EQ(outlineOf({}, kRowOfCdr), 2 * kFixedOne);
}

TEST_F(RecordsTest, PicturesArePagesAndLayersAreOpenedAgain) {
    const auto layer = [](int32_t id, const char* name) {
        return R(kLayerBegin).Int32(id).At(24).Name(name);
    };
    const RecordBuilder box = Box(0, 0, 9, 9), end = R(kLayerEnd);
    Open(Records{R(kBeginMetafile)} + PictureStart("front") +
         Records{layer(7, "low"), box, end, layer(8, "high"), R(kCollectedObjects).At(20).Int16(3), box, end,
                 layer(7, ""), R(kBeginGroup), R(kBeginGroup), R(kEndGroup), box, box, R(kEndGroup),
                 R(kApplicationData).Int32(kDataBeginGuides), box, R(kApplicationData).Int32(kDataEndGuides),
                 end, R(kEndPicture)} +
         PictureStart("back") + Records{box, R(kEndPicture), R(kEndMetafile)});
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const Report report = MakeReport();
    ASSERT_EQ(report.pages.size(), 2u);
    EXPECT_THAT(Kinds(report.pages[0].objects),
                testing::StartsWith("group(rectangle group(rectangle rectangle)) rectangle"));
    EXPECT_EQ(Kinds(report.pages[1].objects), "rectangle");
    char name[128];
    pages.GetPageName(pages.GetNthPage(2), name);
    EXPECT_STREQ(name, "back");
    pages.GetLayerName(pages.GetNthPageLayer({}, 2), name);
    EXPECT_STREQ(name, "high");
    EXPECT_TRUE(pages.IsLayerLocked(pages.GetNthPageLayer({}, 2)));
    EXPECT_TRUE(pages.IsGuideLayer(pages.GetNthPageLayer({}, 3)));
    EXPECT_EQ(pages.CountLayerObjects(pages.GetNthPageLayer({}, 3)), 1);
}

TEST_F(RecordsTest, PatternsBecomeTilesForTheModulesThatDrawThem) {
    const RecordBuilder segment = R(kBeginSegment).Int32(7).At(24).Point(0, 0).Point(10, 10);
    const Records patterns{segment,
                           Box(2, 2, 8, 8),
                           R(kEndSegment),
                           segment,
                           Box(1, 1, 2, 2),
                           R(kEndSegment),
                           R(kGeometricPatternDefinition).Int32(1).Int32(7).At(72),
                           R(kPatternTable).Int32(1).Int32(1).Int32(1).Int32(24).Int32(0),
                           R(kPatternIndex).Int32(1),
                           R(kPatternSize).Point(0, 10).Point(10, 0),
                           R(kInteriorStyle).Int16(kInteriorGeometricPattern),
                           Box(0, 0, 50, 50),
                           R(kInteriorStyle).Int16(kInteriorPattern),
                           Box(0, 0, 50, 50)};
    Open(Drawing(patterns));
    EXPECT_EQ(Kinds(Imported()), "rectangle rectangle") << "nothing is left of the segments";
    EXPECT_FALSE(host->GetObjectFill(Member(0)));
    EXPECT_EQ(PixelAt(25, 75), 0xF7F7F7u) << "two of the pattern's 64 pixels are black";

    static const auto find = host->FindToolIndex;
    host->FindToolIndex = [](OwnerCode code) {
        return find(code == kFillTexture || code == kFillTile ? kImport : code);
    };
    Open(Drawing(patterns));
    EXPECT_EQ(Kinds(Imported()), "rectangle rectangle");
    for (const auto& [index, owner, objects] : {std::tuple{0, kFillTile, 4}, {1, kFillTexture, 1}}) {
        const AttributeRef fill = host->GetObjectFill(Member(index));
        ASSERT_EQ(host->GetFillKind(fill), owner);
        const auto* tile = static_cast<const TileFillRecord*>(host->GetFillRecord(fill));
        const AnyBlock saved = host->AllocateBlock(tile->objectSize, kMovable);
        host->MoveBytes(tile + 1, saved, tile->objectSize);
        SavedObjectInfo info;
        host->GetSavedObjectInfo(saved, &info);
        host->DisposeBlock(saved);
        EXPECT_EQ(info.objectCount, objects);
    }
}

TEST_F(RecordsTest, RecordsThatLieOrComeOutOfPlaceArePassedOver) {
    const StreamPoint p{0, 9}, q{9, 0}, r{9, 9};
    const Records cases[] = {
        {R(kRectangle).Point(0, 0)},
        {R(kPolygon).Point(0, 0).Point(NAN, 1).Point(1, 1)},
        {R(kPolygonSet), R(kPolyline)},
        {R(kGdp).Int32(kGdpBezier).Int32(-1).At(200)},
        {Gdp(kGdpBezier, {p, q, r}).Int32(3)},
        {Cells(p, q, r, 1000, 1000, 24, {1, 2, 3}), Cells(p, q, r, -1, -1, 8, {}),
         Cells(p, p, p, 1, 1, 8, {0, 0, 0, 0})},
        {R(kPatternTable).Int32(1).Int32(1 << 30).Int32(1 << 30).Int32(32),
         R(kGradientStops).Int32(0).Int32(-1), R(kColourTable)},
        {R(kEllipse).Point(1, 1).Point(1, 1).Point(1, 1),
         Vectors(R(kArcCenter).Point(1, 1), {0, 0, 0, 0, 5})},
        {Words(kTextBlockText, "no frame"), Words(kAppendText, "no text"), R(kFontName).Int32(1 << 30),
         R(kFrameValue1).Int16(1)},
        {R(kEndGroup), R(kEndFigure), R(kEndSegment), R(kLayerEnd), R(kNewRegion)},
        {R(kBeginTileArray), Box(0, 0, 5, 5), R(kCircle).Point(1, 1).Double(1), R(kEndTextBlock)},
        {R(kBeginSegment).Int32(1).At(72), Box(0, 0, 5, 5), R(kEndSegment)},
    };
    for (const Records& records : cases) {
        const Records early{Box(0, 0, 1, 1), R(kBeginMetafile), R(kTextHeightMode).Int16(1),
                            R(kLayerBegin).Int32(1)};
        Open(early + Drawing(records + Records{R(kCircle).Point(50, 50).Double(5)}));
        EXPECT_EQ(Kinds(Imported()), "oval") << &records - cases;
    }
}

TEST_F(RecordsTest, GroupsNestOnlySoDeep) {
    Records records{};
    for (int i = 0; i < 5000; ++i) records.bytes += Records{R(kBeginGroup), Box(0, 0, 1, 1)}.bytes;
    for (int i = 0; i < 5000; ++i) records.bytes += Records{R(kEndGroup)}.bytes;
    Open(Drawing(records));
    int depth = 0;
    for (ObjectRef group = Objects().at(0); host->CountMembers(group) > 0; group = host->GetMember(group, 1))
        ++depth;
    EXPECT_EQ(depth, 64);
}

TEST_F(RecordsTest, AGroupOfOneObjectIsThatObjectWithTheTransparencyOfBoth) {
    const auto group = [](int opacity, int mode, const Records& members) {
        return Records{R(kObjectTransparency).Int16(opacity).Int16(mode), R(kBeginGroup)} + members +
               Records{R(kEndGroup)};
    };
    const Records box{Box(0, 0, 9, 9)};
    Open(Drawing(group(128, 1, group(128, 2, box)) + box + group(0, 3, box + box)));
    const ObjectRef all = Objects().at(0);
    std::vector<std::pair<int, int>> found;
    for (int32_t i = 0; i < host->CountMembers(all); ++i) {
        ObjectTransparency transparency;
        host->GetObjectTransparency(host->GetMember(all, i), &transparency);
        found.emplace_back(transparency.opacity, transparency.transferMode);
    }
    EXPECT_THAT(found, testing::ElementsAre(std::pair(64, 2), std::pair(255, 1), std::pair(1, 3)));
}

TEST_F(RecordsTest, AnImportThatFailsOrIsCancelledLeavesNothing) {
    Play("oval 0,0 9,9");
    const Report before = MakeReport();
    const Records begun = Records{R(kBeginMetafile)} + PictureStart() + kFont +
                          Records{Box(0, 0, 5, 5),          R(kBeginGroup),  Box(0, 0, 5, 5),
                                  Words(kText, "a", false), R(kBeginFigure), Box(0, 0, 5, 5)};
    const ImportFileParams cut = ReplayedFilters::Import(begun.bytes + "cut", kRowOfCgm, kImportIntoDocument);
    EXPECT_EQ(cut.result, kFileFailed);
    EXPECT_THAT(cut.message, testing::StartsWith("The file cannot be opened."));
    EXPECT_EQ(MakeReport().pages, before.pages);

    const Records huge{
        Gdp(kGdpTiledCellArrayBegin, {{0, 9}, {9, 0}, {9, 9}}).Int32(1 << 30).Int32(1 << 30).Int32(8)};
    EXPECT_STREQ(ReplayedFilters::Import((begun + huge).bytes, kRowOfCgm, kImportIntoDocument).message,
                 "There is not enough memory to open the file.");
    EXPECT_EQ(MakeReport().pages, before.pages);

    AskToStopAfter(10);
    EXPECT_EQ(ReplayedFilters::Import(begun.bytes, kRowOfCgm, kImportIntoDocument).result, kFileCanceled);
    EXPECT_EQ(MakeReport().pages, before.pages);
    EXPECT_EQ(ShownAlerts().back().message, "Cancel file import ?");

    AskToStopAfter(2);
    AnswerNextAlert({2, "", false}); // "Continue"
    EXPECT_EQ(
        ReplayedFilters::Import(Drawing({Box(0, 0, 5, 5)}).bytes, kRowOfCgm, kImportIntoDocument).result,
        kFileDone);
    EXPECT_EQ(Kinds(Imported()), "oval rectangle");
}

struct GradientRecordsTest : RecordsTest {
    GradientRecordsTest() : RecordsTest({"Import", "Gradient"}) {}
};

TEST_F(GradientRecordsTest, StopsAndGeometryReachTheGradientModule) {
    Open(Drawing(
        {R(kGradientType).Int16(1).At(32), R(kGradientAngle).Int32(900),
         R(kGradientStops)
             .Int32(0)
             .Int32(2)
             .Double(0.25)
             .Double(1)
             .Put(Colour(kRed))
             .Put(Colour(kGreen))
             .Put(Colour(kBlue)),
         R(kInteriorStyle).Int16(kInteriorGradient), Box(0, 0, 100, 100),
         R(kInterpolatedInterior).Point(125, 25).Point(0, 0).Put(Colour(kRed)).Put(Colour(kBlue)).Int16(0),
         R(kInteriorStyle).Int16(kInteriorInterpolated), Box(100, 0, 200, 100)}));
    const auto* stops = static_cast<GradientFillRecord*>(host->GetFillRecord(host->GetObjectFill(Member(0))));
    ASSERT_TRUE(stops);
    EXPECT_EQ(std::tuple(stops->kind, stops->stopCount, stops->stops[1].position),
              std::tuple(kGradientDirectional, 3, 25));
    EXPECT_NEAR(stops->second.h, 0, 1);
    EXPECT_NEAR(stops->second.v, kFixedOne / 2, 1);
    const auto* two = static_cast<GradientFillRecord*>(host->GetFillRecord(host->GetObjectFill(Member(1))));
    EXPECT_EQ(two->kind, kGradientElliptical);
    EXPECT_NEAR(two->first.h, kFixedOne / 4, 1);
    EXPECT_NEAR(two->first.v, kFixedOne * 3 / 4, 1);
}

struct PathTextRecordsTest : RecordsTest {
    PathTextRecordsTest() : RecordsTest({"Import", "pathtext"}) {}
};

TEST_F(PathTextRecordsTest, ATextAlongAPathIsBoundToIt) {
    Open(Drawing(kFont + Records{R(kBeginCompoundTextPath), R(kPolyline).Point(30, 20).Point(130, 20),
                                 R(kEndCompoundTextPath), R(kTextPathMode).Int16(1), Words(kText, "along")}));
    for (const char* acts : {"select none", "save along.orvane\nopen along.orvane"}) {
        Play(acts);
        const std::vector<ReportedObject> objects = Imported();
        ASSERT_EQ(objects.size(), 2u) << Kinds(objects);
        const ReportedObject& text = objects[objects[1].kind == "tool"];
        EXPECT_NEAR(text.bounds[0], 30, 0.01);
        EXPECT_NEAR(text.bounds[3], 84, 2) << "it stands on the line";
        EXPECT_EQ(PathText(), "along");
    }
}
