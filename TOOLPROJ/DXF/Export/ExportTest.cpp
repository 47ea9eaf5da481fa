// Pages written by the module, checked group by group.
#include "Core/API/Drawing.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/DXF/Testing/WrittenDrawing.h"

#include <algorithm>
#include <cstring>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {
class DxfExport : public WrittenDrawing {
protected:
    static const PageSuite& pages() { return *hostGlobals->hostServices->pages; }

    static void SetLayerColor(LayerRef layer, const RGBColor& rgb) {
        ColorSpec color;
        host->MakeColorFromRGB(rgb, &color);
        pages().SetLayerColor(layer, &color);
    }

    static ObjectRef GroupOf(std::initializer_list<ObjectRef> members) {
        const ObjectRef group = host->NewGroupObject();
        for (const ObjectRef member : members)
            hostGlobals->hostServices->groups->InsertGroupMember(group, member, -1);
        host->InsertObject(group);
        return group;
    }

    static ObjectRef AddText(const std::string& text) {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(kObjKindText, object);
        const FixedRect frame = Rect(100, 72, 120, 400);
        host->SetObjectFrame(object, &frame);
        host->InsertObject(object);
        host->InsertText(text.data(), int32_t(text.size()), nullptr);
        host->RelayoutText(nullptr);
        host->DrawActiveText();
        return object;
    }

    // The values of one group code in the entities of the page.
    static Groups ValuesOf(int code, const Groups& groups) {
        Groups values;
        const std::string start = std::to_string(code) + '=';
        for (const std::string& group : groups)
            if (group.starts_with(start)) values.push_back(group.substr(start.size()));
        return values;
    }
};

TEST_F(DxfExport, HasItsSectionsAndTablesInOrder) {
    pages().SetLayerName(pages().GetNthPageLayer({}, 1), "a");
    DocumentRecord& document = *hostGlobals->currentDocument;
    document.snapFlags = 0x10;
    document.gridSpacing = 0.5;
    document.axisDivisions = 4;
    document.gridVisible = 1;
    DocumentFont font{};
    std::memcpy(font.name, "\13Courier New", 12);
    host->AddMissingFont(&font);
    ASSERT_THAT(Entities(), IsEmpty());
    EXPECT_THAT(ValuesOf(2, FileGroups()),
                ElementsAre("HEADER", "TABLES", "LTYPE", "CONTINUOUS", "DASH1", "DASH2", "DASH3", "DASH4",
                            "DASH5", "DASH6", "DASH7", "LAYER", "A", "STYLE", "STANDARD", testing::_,
                            "COURIERN", "VIEW", "UCS", "DWGMGR", "BLOCKS", "ENTITIES"))
        << "the list begins with the usual font";
    EXPECT_EQ(FileGroups().back(), "0=EOF");
    EXPECT_THAT(Between("9=$ACADVER", "9=$CECOLOR"),
                ElementsAre("9=$ACADVER", "1=AC1006", "9=$DWGCODEPAGE", "3=ANSI_1252", "9=$AXISMODE", "70=0",
                            "9=$AXISUNIT", "10=0.25", "20=0.25"));
    EXPECT_THAT(Between("9=$EXTMAX", "9=$LIMMIN"), ElementsAre("9=$EXTMAX", "10=8.5", "20=11"));
    EXPECT_THAT(Between("9=$GRIDMODE", "9=$MIRRTEXT"),
                ElementsAre("9=$GRIDMODE", "70=1", "9=$GRIDUNIT", "10=0.5", "20=0.5"));
    EXPECT_THAT(Between("9=$SNAPMODE", "9=$SNAPSTYLE"),
                ElementsAre("9=$SNAPMODE", "70=1", "9=$SNAPUNIT", "10=0", "20=0.5"));
    EXPECT_THAT(Between("2=DASH3", "0=LTYPE"), ElementsAre("2=DASH3", "70=64", "3=Descriptive Text", "72=65",
                                                           "73=2", "40=0.1667", "49=0.1111", "49=-0.0556"));
    EXPECT_THAT(Between("2=COURIERN", "0=ENDTAB"),
                ElementsAre("2=COURIERN", "70=64", "40=0.0", "41=1.0", "50=0.0", "71=0", "42=0.2",
                            "3=courier New", "4="));
}

TEST_F(DxfExport, WritesLinesAsLinesOrWithTheirWidth) {
    const ObjectRef line = Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed, 1);
    DashRecord dash{kFixedOne, 2, 0, {8 * kFixedOne, 4 * kFixedOne}};
    host->SetObjectDash(line, &dash);
    EXPECT_THAT(Entities(), ElementsAre("0=LINE", "8=LAYER1", "6=DASH3", "62=1", "10=1", "20=10", "30=0",
                                        "11=3", "21=9", "31=0"));
    host->SetObjectDash(line, nullptr);
    EXPECT_THAT(Entities("lines=asPoly"),
                ElementsAre("0=POLYLINE", "8=LAYER1", "6=CONTINUOUS", "62=1", "66=1", "70=0", "40=0.0139",
                            "41=0.0139", "0=VERTEX", "8=LAYER1", "10=1", "20=10", "30=0", "70=0", "0=VERTEX",
                            "8=LAYER1", "10=3", "20=9", "30=0", "70=0", "0=SEQEND"));
}

TEST_F(DxfExport, KnowsTheDashesOfObjectsToo) {
    const DashRecord dash{kFixedOne, 2, 0, {36 * kFixedOne, 18 * kFixedOne}};
    for (int i = 0; i < 2; ++i) {
        const ObjectRef line = Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed);
        host->SetObjectDash(line, &dash);
        GroupOf({line});
    }
    Entities("lines=asLines");
    EXPECT_THAT(ValuesOf(6, Between("2=BLOCKS", "0=ENDSEC")), ElementsAre("DASH8", "DASH8"));
    EXPECT_THAT(Between("2=DASH8", "0=ENDTAB"), ElementsAre("2=DASH8", "70=64", "3=Descriptive Text", "72=65",
                                                            "73=2", "40=0.75", "49=0.5", "49=-0.25"));
}

TEST_F(DxfExport, KeepsTheWidthOfALineWithAnArrowheadAndFillsTheHead) {
    const ObjectRef line = Add(kObjKindLine, Rect(72, 72, 72, 216), nullptr, &kRed, 9 * kFixedOne);
    const RecordingRef recording = host->NewRecording();
    host->StartRecording(recording);
    const FixedRect head = Rect(-4, -8, 4, 0);
    hostGlobals->currentView->drawProcs->DrawViewRect(kDrawFill, &head);
    host->EndRecording(recording);
    const AnyBlock picture = host->CloseRecording(recording);
    const int32_t size = int32_t(sizeof(LineEndRecord)) + host->GetBlockSize(picture);
    std::vector<uint8_t> bytes(size_t(size), 0);
    std::memcpy(bytes.data(), &size, sizeof size);
    std::memcpy(bytes.data() + sizeof(LineEndRecord), picture, size_t(host->GetBlockSize(picture)));
    host->DisposeBlock(picture);
    host->SetObjectEndArrowhead(line, reinterpret_cast<const LineEndRecord*>(bytes.data()), size);
    const Groups entities = Entities();
    EXPECT_THAT(ValuesOf(0, entities), ElementsAre("POLYLINE", "VERTEX", "VERTEX", "SEQEND", "SOLID"));
    EXPECT_THAT(ValuesOf(40, entities), ElementsAre("0.125"));
    EXPECT_THAT(ValuesOf(62, entities), ElementsAre("1", "1"));
}

TEST_F(DxfExport, FillsDotsAtTheEndsOfSkewedLines) {
    Add(kObjKindRect, Rect(0, 0, 10, 10), nullptr, &kRed);
    host->DrawObjectWithFlags = [](int32_t, ObjectRef) {
        const FixedRect dot = Rect(72, 72, 144, 216);
        hostGlobals->currentView->drawProcs->DrawViewOval(kDrawFillWithPen, &dot);
    };
    EXPECT_THAT(ValuesOf(0, Entities()), testing::Each("SOLID"));
    EXPECT_GT(ValuesOf(0, Entities()).size(), 5u);
}

TEST_F(DxfExport, WritesFilledQuadranglesAsSolidsAndOutlinesAsPolylines) {
    const ObjectRef rect = Add(kObjKindRect, Rect(72, 72, 144, 216), &kRed, nullptr);
    EXPECT_THAT(Entities(), ElementsAre("0=SOLID", "8=LAYER1", "62=1", "10=1", "20=9", "30=0", "11=1",
                                        "21=10", "31=0", "12=3", "22=9", "32=0", "13=3", "23=10", "33=0"));
    host->DeleteObject(rect);
    Add(kObjKindRect, Rect(72, 72, 144, 216), &kRed, &kBlue, 1);
    const Groups outline = Entities();
    EXPECT_THAT(ValuesOf(0, outline),
                ElementsAre("POLYLINE", "VERTEX", "VERTEX", "VERTEX", "VERTEX", "VERTEX", "SEQEND"));
    EXPECT_THAT(ValuesOf(62, outline), ElementsAre("5"));
    EXPECT_THAT(ValuesOf(40, outline), ElementsAre("0.0001")) << "a hairline";
}

TEST_F(DxfExport, NamesTheNearestColors) {
    const struct {
        RGBColor color;
        const char* index;
    } cases[] = {
        {{0xffff, 0xffff, 0}, "2"},        {{0xffff, 0x8000, 0}, "30"},      {{0xc000, 0x8000, 0x4000}, "33"},
        {{0x8000, 0x8000, 0x8000}, "252"}, {{0xffff, 0x8000, 0x8000}, "11"}, {{0, 0, 0}, "7"},
        {{0xffff, 0xffff, 0xffff}, "255"}, {{0x2323, 0x1f1f, 0x2020}, "7"}, // black ink
        {{0xd9d9, 0xecec, 0xd0d0}, "254"},                                  // all greens are much stronger
        {{0xffff, 0xbfbf, 0xbfbf}, "11"},                                   // faint red, not pink
        {{0x8888, 0xa0a0, 0xc0c0}, "153"},                                  // nor is a greyish blue green
    };
    for (const auto& [color, index] : cases) {
        const ObjectRef line = Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &color);
        EXPECT_THAT(ValuesOf(62, Entities("lines=asLines")), ElementsAre(index));
        host->DeleteObject(line);
    }
}

TEST_F(DxfExport, LeavesHolesOpen) {
    const ObjectRef frame = Add(kObjKindComposite, {}, &kRed, nullptr);
    for (const FixedRect& outline : {Rect(0, 0, 144, 144), Rect(36, 36, 108, 108)})
        hostGlobals->hostServices->groups->InsertGroupMember(frame,
                                                             Add(kObjKindRect, outline, &kRed, nullptr), -1);
    const Groups entities = ValuesOf(0, Entities());
    EXPECT_EQ(std::ranges::count(entities, "POLYLINE"), 2);
    EXPECT_THAT(entities, Not(Contains("SOLID")));
}

TEST_F(DxfExport, LeavesOutNoFillWithoutAnOutline) {
    constexpr Fixed k = kFixedOne;
    const ZVFixedPoint pentagon[] = {{0, 6}, // the head of a PointList
                                     {0, 0},      {0, 72 * k}, {72 * k, 108 * k}, {108 * k, 36 * k},
                                     {72 * k, 0}, {0, 0}};
    const ObjectRef object = Add(kObjKindPolygon, Rect(0, 0, 108, 108), &kRed, nullptr);
    host->SetObjectPrivateData(object, pentagon, sizeof pentagon);
    const Groups edge = Entities();
    EXPECT_EQ(ValuesOf(10, edge).size(), 6u);
    EXPECT_THAT(ValuesOf(62, edge), ElementsAre("1"));
}

TEST_F(DxfExport, ShapesWithWhiteLinesShowOnPaper) {
    Add(kObjKindRect, Rect(0, 0, 72, 72), &kRed, &kWhite);
    Add(kObjKindOval, Rect(0, 0, 72, 144), &kRed, &kWhite);
    EXPECT_THAT(ValuesOf(62, Entities()), ElementsAre("1", "1"));
}

TEST_F(DxfExport, FillsQuadranglesThatHavePointsOnTheirSides) {
    constexpr Fixed k = kFixedOne;
    const ZVFixedPoint square[] = {{0, 7}, // the head of a PointList
                                   {0, 36 * k}, {0, 72 * k}, {36 * k, 72 * k}, {72 * k, 72 * k},
                                   {72 * k, 0}, {0, 0},      {0, 36 * k}};
    const ObjectRef object = Add(kObjKindPolygon, Rect(0, 0, 72, 72), &kRed, nullptr);
    host->SetObjectPrivateData(object, square, sizeof square);
    const auto expectSquare = [] {
        const Groups solid = Entities();
        ASSERT_THAT(ValuesOf(0, solid), ElementsAre("SOLID"));
        std::vector<std::string> corners;
        for (const int code : {10, 11, 12, 13})
            corners.push_back(ValuesOf(code, solid)[0] + ',' + ValuesOf(code + 10, solid)[0]);
        EXPECT_THAT(corners, testing::UnorderedElementsAre("0,11", "1,11", "1,10", "0,10"));
        EXPECT_TRUE(corners[0][0] == corners[1][0] || corners[0].substr(2) == corners[1].substr(2))
            << "a side";
    };
    expectSquare();

    // The knife's cut is a curve, though a straight one. Open paths are filled, too.
    static int32_t sides;
    host->DrawObjectWithFlags = [](int32_t, ObjectRef) {
        const PathPoint a{0, 0}, b{72, 0}, c{72, 72}, d{0, 72};
        const PathPoint curves[] = {a, a, b, b, b, b, c, c, c, c, d, d, d, {0, 48}, {0, 24}, a};
        const int32_t count = 4 * sides;
        hostGlobals->currentView->drawProcs->DrawViewCurves(kDrawFill, curves, &count, 1);
    };
    for (sides = 3; sides <= 4; ++sides) expectSquare();

    host->DrawObjectWithFlags = [](int32_t, ObjectRef) {
        const PathPoint a{0, 0}, b{72, 0}, c{72, 72}, curves[] = {a, a, b, b, b, b, c, c, c, c, a, a};
        const int32_t count = 12;
        hostGlobals->currentView->drawProcs->DrawViewCurves(kDrawFill, curves, &count, 1);
    };
    const Groups triangle = Entities();
    EXPECT_EQ(ValuesOf(12, triangle), ValuesOf(13, triangle)) << "its last corner comes twice";
    EXPECT_EQ(ValuesOf(22, triangle), ValuesOf(23, triangle));
}

TEST_F(DxfExport, WritesRoundShapes) {
    const struct {
        const char* name;
        int16_t kind;
        FixedRect frame;
        bool isFilled;
        const char* options;
        const char* entity;
        const char* isClosed; // empty for entities that don't say
    } cases[] = {
        {"circle", kObjKindOval, Rect(0, 0, 144, 144), false, "circles=asCircles", "CIRCLE", ""},
        {"circle as a polyline", kObjKindOval, Rect(0, 0, 144, 144), false, "circles=asPoly", "POLYLINE",
         "0"},
        {"filled circle", kObjKindOval, Rect(0, 0, 144, 144), true, "circles=asCircles", "POLYLINE", "1"},
        {"ellipse", kObjKindOval, Rect(0, 0, 144, 72), false, "circles=asCircles", "POLYLINE", "1"},
        {"rounded rectangle", kObjKindRoundRect, Rect(0, 0, 144, 72), false, "", "POLYLINE", "1"},
        {"arc", kObjKindArc, Rect(0, 0, 144, 72), false, "", "POLYLINE", "0"},
    };
    for (const auto& shape : cases) {
        SCOPED_TRACE(shape.name);
        const ObjectRef object = Add(shape.kind, shape.frame, shape.isFilled ? &kRed : nullptr, &kBlue);
        const Groups entity = Entities(shape.options);
        host->DeleteObject(object);
        ASSERT_FALSE(entity.empty());
        EXPECT_EQ(entity[0], std::string("0=") + shape.entity);
        EXPECT_EQ(*shape.isClosed ? ValuesOf(70, entity)[0] : "", shape.isClosed);
    }
    Add(kObjKindOval, Rect(0, 0, 144, 144), nullptr, &kBlue);
    EXPECT_THAT(Entities("circles=asCircles"),
                ElementsAre("0=CIRCLE", "8=LAYER1", "6=CONTINUOUS", "62=5", "10=1", "20=10", "30=0", "40=1"));
    Add(kObjKindOval, Rect(0, 0, 144, 144), &kRed, nullptr);
    EXPECT_THAT(ValuesOf(40, Entities()), ElementsAre("1", "1")) << "the radius, and the width of the disc";
}

TEST_F(DxfExport, FillsCirclesHoweverTheyAreDrawn) {
    const FixedRect frame = Rect(0, 0, 144, 144);
    const ObjectRef both = Add(kObjKindOval, frame, &kRed, &kBlue);
    EXPECT_THAT(ValuesOf(62, Entities("circles=asCircles")), ElementsAre("1", "5"))
        << "the disc, its outline";
    EXPECT_THAT(ValuesOf(62, Entities("circles=asPoly")), ElementsAre("1", "5"));
    host->DeleteObject(both);

    const ObjectRef turned = Add(kObjKindOval, frame, &kRed, nullptr);
    const ZVFixedPoint centre{72 * kFixedOne, 72 * kFixedOne};
    host->RotateObject(turned, 30 * kFixedOne, &centre);
    const Groups disc = Entities();
    EXPECT_THAT(ValuesOf(40, disc), ElementsAre("1")) << "the width that fills it";
    EXPECT_THAT(ValuesOf(42, disc), ElementsAre("1", "1"));
}

TEST_F(DxfExport, CirclesHaveTheColorsThatOtherShapesHave) {
    Add(kObjKindOval, Rect(0, 0, 144, 144), &kWhite, nullptr);
    EXPECT_TRUE(Entities("circles=asCircles").empty()) << "a white disc is no black ring";
    for (const int16_t kind : {kObjKindOval, kObjKindRect}) {
        hostGlobals->hostServices->selection->SelectObject(Add(kind, Rect(0, 0, 144, 144), &kBlue, nullptr),
                                                           nullptr, false);
        host->SetSelectionOpacity(60);
    }
    const std::vector<std::string> colors = ValuesOf(62, Entities("circles=asCircles"));
    ASSERT_EQ(colors.size(), 2u);
    EXPECT_EQ(colors[0], colors[1]);
    EXPECT_NE(colors[0], "5");
}

// A logo's white disc, which a cutter has to cut. What lies below may be in another group, or in none.
TEST_F(DxfExport, WhiteShapesShowTheirEdgeOnColor) {
    const ObjectRef square = Add(kObjKindRect, Rect(0, 0, 144, 144), &kRed, nullptr),
                    disc = Add(kObjKindOval, Rect(36, 36, 108, 108), &kWhite, nullptr),
                    bar = Add(kObjKindRect, Rect(120, 20, 140, 100), &kWhite, nullptr);
    Add(kObjKindRect, Rect(200, 200, 300, 300), &kWhite, nullptr); // on bare paper
    EXPECT_THAT(ValuesOf(0, Entities()),
                testing::AllOf(Contains("SOLID").Times(1), Contains("POLYLINE").Times(2)));
    GroupOf({disc});
    Entities();
    EXPECT_THAT(ValuesOf(0, Between("2=BLOCKS", "0=ENDSEC")), Contains("POLYLINE").Times(1));
    GroupOf({square});
    host->DeleteObject(bar);
    Add(kObjKindRect, Rect(120, 20, 140, 100), &kWhite, nullptr);
    EXPECT_THAT(ValuesOf(0, Entities()), Contains("POLYLINE").Times(1));
}

// Such as the stripes on a road. A box around a slanted line holds much bare paper.
TEST_F(DxfExport, WhiteShapesShowTheirEdgeOnWideLines) {
    const struct {
        FixedRect line;
        Fixed width;
        FixedRect stripe;
        int edges;
    } cases[] = {
        {Rect(100, 0, 100, 300), 20 * kFixedOne, Rect(95, 50, 105, 80), 1},
        {Rect(0, 0, 300, 300), 20 * kFixedOne, Rect(145, 145, 155, 155), 1},
        {Rect(0, 0, 300, 300), 20 * kFixedOne, Rect(200, 50, 210, 60), 0},
        {Rect(100, 0, 100, 300), kFixedOne, Rect(95, 50, 105, 80), 0}, // a word's box on a thin line
    };
    for (const auto& [frame, width, stripe, edges] : cases) {
        const ObjectRef line = Add(kObjKindLine, frame, nullptr, &kRed, width),
                        white = Add(kObjKindRect, stripe, &kWhite, nullptr);
        EXPECT_THAT(ValuesOf(0, Entities()), Contains("POLYLINE").Times(edges));
        const ObjectRef group = GroupOf({line});
        host->DeleteObject(white);
        const ObjectRef above = Add(kObjKindRect, stripe, &kWhite, nullptr);
        EXPECT_THAT(ValuesOf(0, Entities()), Contains("POLYLINE").Times(edges)) << "on a group";
        host->DeleteObject(above);
        host->DeleteObject(group);
    }
}

// Programs read 255 characters of one text. Letters of other alphabets take seven each.
TEST_F(DxfExport, ALongLineIsWrittenInSeveralTexts) {
    std::string numbers;
    for (int i = 1; i <= 130; ++i) numbers += std::to_string(i) + ' ';
    EditText(AddText(numbers));
    InsertLetters(*hostGlobals->currentView->text, std::u16string(100, u'\u0416'));
    host->RelayoutText(nullptr);
    host->LeaveTextEditing();
    std::string all;
    for (const std::string& text : ValuesOf(1, Entities())) {
        EXPECT_LE(text.size(), 255u);
        all += text;
    }
    std::string letters;
    for (int i = 0; i < 100; ++i) letters += "\\U+0416";
    EXPECT_THAT(all, testing::AllOf(testing::HasSubstr(" 129 130 "), testing::HasSubstr(letters)));
}

TEST_F(DxfExport, FollowsWhatMovesTurnsAndEnlargesObjects) {
    const ObjectRef line = Add(kObjKindLine, Rect(72, 72, 72, 216), nullptr, &kRed);
    const ZVFixedPoint centre{72 * kFixedOne, 144 * kFixedOne};
    host->RotateObject(line, 90 * kFixedOne, &centre);
    const Groups turned = Entities();
    EXPECT_THAT(ValuesOf(10, turned), ElementsAre("2"));
    EXPECT_THAT(ValuesOf(11, turned), ElementsAre("2"));
}

// Curves stay within their tolerance also when they are as large as the page can hold.
TEST_F(DxfExport, LeavesNoGapsInLargeCurves) {
    Add(kObjKindOval, Rect(0, 0, 20000, 30000), nullptr, &kBlue);
    const Groups polygon = Entities();
    const Groups x = ValuesOf(10, polygon), y = ValuesOf(20, polygon);
    ASSERT_GT(x.size(), 100u);
    for (size_t i = 1; i < x.size(); ++i)
        EXPECT_LT(std::hypot(std::stod(x[i]) - std::stod(x[i - 1]), std::stod(y[i]) - std::stod(y[i - 1])),
                  10);
}

TEST_F(DxfExport, WritesGroupsAsBlocksAndTheInnerOnesFirst) {
    const ObjectRef inner = GroupOf({Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed),
                                     Add(kObjKindRect, Rect(72, 72, 144, 216), &kRed, nullptr)});
    GroupOf({inner, Add(kObjKindOval, Rect(0, 0, 144, 144), nullptr, &kBlue)});
    EXPECT_THAT(Entities(), ElementsAre("0=INSERT", "8=LAYER1", "2=Group2", "10=0", "20=0", "30=0"));
    const Groups blocks = Between("2=BLOCKS", "0=ENDSEC");
    EXPECT_THAT(ValuesOf(0, blocks),
                ElementsAre("BLOCK", "LINE", "SOLID", "ENDBLK", "BLOCK", "INSERT", "CIRCLE", "ENDBLK"));
    EXPECT_THAT(ValuesOf(2, blocks), ElementsAre("BLOCKS", "Group1", "Group2", "Group1"));
}

TEST_F(DxfExport, WritesTheSelectionAsABlock) {
    Add(kObjKindOval, Rect(0, 0, 144, 144), nullptr, &kBlue);
    const ObjectRef line = Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed);
    hostGlobals->hostServices->selection->SelectObject(line, nullptr, false);
    EXPECT_THAT(ValuesOf(0, Entities("", kExportSelection)), ElementsAre("INSERT"));
    EXPECT_THAT(ValuesOf(0, Between("2=BLOCKS", "0=ENDSEC")), ElementsAre("BLOCK", "LINE", "ENDBLK"));
}

TEST_F(DxfExport, NamesAndColoursLayers) {
    const LayerRef first = pages().GetNthPageLayer({}, 1);
    pages().SetLayerName(first, "Ground floor, 1-2_a; and everything else there");
    Add(kObjKindLine, Rect(0, 0, 72, 72), nullptr, &kRed);
    const LayerRef second = pages().NewPageLayer({}, 2);
    pages().SetLayerName(second, "\xe4\xf6\xfc");
    SetLayerColor(second, kBlue);
    pages().SetCurrentLayer(second);
    Add(kObjKindLine, Rect(0, 0, 72, 72), nullptr, &kRed);
    hostGlobals->hostServices->guides->NewPageGuides(pages().GetCurrentPage());
    const LayerRef hidden = pages().NewPageLayer({}, 3);
    pages().SetLayerName(hidden, "Off");
    pages().SetCurrentLayer(hidden);
    Add(kObjKindLine, Rect(0, 0, 72, 72), nullptr, &kRed);
    pages().SetLayerVisibleOnPage(pages().GetCurrentPage(), hidden, false);
    pages().SetCurrentLayer(second);
    const Groups entities = Entities();
    EXPECT_THAT(ValuesOf(8, entities), ElementsAre("GROUNDFLOOR1-2_AANDEVERYTHINGEL", "LAYER2", "OFF"));
    EXPECT_THAT(ValuesOf(62, entities), ElementsAre("1", "5", "1")) << "whichever layer is chosen";
    const Groups table = Between("2=LAYER", "0=ENDTAB");
    EXPECT_THAT(ValuesOf(2, table), ElementsAre("LAYER", "GROUNDFLOOR1-2_AANDEVERYTHINGEL", "LAYER2", "OFF"));
    EXPECT_THAT(ValuesOf(62, table), ElementsAre("7", "5", "-7"));
}

TEST_F(DxfExport, KeepsLayersOfLikeNamesApart) {
    pages().SetLayerName(pages().GetNthPageLayer({}, 1), "Wall 1");
    pages().SetLayerName(pages().NewPageLayer({}, 2), "WALL1");
    Entities();
    EXPECT_THAT(ValuesOf(2, Between("2=LAYER", "0=ENDTAB")), ElementsAre("LAYER", "WALL1", "WALL1-2"));
}

TEST_F(DxfExport, WritesTexts) {
    const ObjectRef text = AddText("one\ttwo\rthree");
    const Groups entities = Entities();
    EXPECT_THAT(ValuesOf(1, entities), ElementsAre("one", "two", "three"));
    EXPECT_THAT(ValuesOf(7, entities), ElementsAre("ARIAL", "ARIAL", "ARIAL"));
    EXPECT_THAT(ValuesOf(999, entities), ElementsAre("Arial", "Arial", "Arial"));
    EXPECT_THAT(ValuesOf(50, entities), ElementsAre("0", "0", "0"));
    EXPECT_EQ(ValuesOf(10, entities)[0], "1");
    const ZVFixedPoint centre{100 * kFixedOne, 72 * kFixedOne};
    host->RotateObject(text, 45 * kFixedOne, &centre);
    EXPECT_THAT(ValuesOf(50, Entities()), testing::Each(testing::AnyOf("45", "-45")));
}

// What follows them would stand apart otherwise.
TEST_F(DxfExport, BoldLettersKeepTheirRoom) {
    const ObjectRef text = AddText("wide");
    EXPECT_TRUE(ValuesOf(41, Entities()).empty());
    TextStyle style{};
    style.face = kFaceBold;
    host->InsertObject(text);
    host->SetTextSelection(0, 4, nullptr);
    host->SetTextStyle(kApplyFace, &style, 0, nullptr);
    host->DrawActiveText();
    const std::vector<std::string> factors = ValuesOf(41, Entities());
    ASSERT_EQ(factors.size(), 1u);
    EXPECT_GT(std::stod(factors[0]), 1.02);
}

TEST_F(DxfExport, WritesLettersOfOtherAlphabetsByTheirNumbers) {
    EditText(AddText("a"));
    InsertLetters(*hostGlobals->currentView->text, u"Жé");
    host->RelayoutText(nullptr);
    host->LeaveTextEditing();
    const Groups entities = Entities();
    EXPECT_THAT(ValuesOf(1, entities), ElementsAre("\\U+0416\xE9"
                                                   "a"))
        << "in one piece, although each character set has a font of its own";
    EXPECT_THAT(ValuesOf(999, entities), ElementsAre("Arial"));
}

TEST_F(DxfExport, WritesTheSameLettersOnAJapaneseSystem) {
    hostGlobals->doubleByteSystem = 1;
    EditText(AddText("a"));
    InsertLetters(*hostGlobals->currentView->text, u"東é");
    host->RelayoutText(nullptr);
    host->LeaveTextEditing();
    EXPECT_THAT(ValuesOf(1, Entities()), ElementsAre("\\U+6771", "\xE9"
                                                                 "a"));
}

// Modules draw text at the pen for objects of their own.
TEST_F(DxfExport, WritesTextAtThePen) {
    static Fixed penAfter;
    static Matrix turned{{0, -kFixedOne, 0, kFixedOne, 0, 0, 0, 0, kFixedOne}, {}};
    Add(kObjKindRect, Rect(0, 0, 10, 10), &kRed, nullptr);
    host->DrawObjectWithFlags = [](int32_t, ObjectRef) {
        ViewSettings& settings = *hostGlobals->currentView->settings;
        const auto draw = hostGlobals->currentView->drawProcs->DrawTextAtPen;
        settings.font = 1;
        settings.textSize = 12 * kFixedOne;
        settings.textAlignment = -1;
        draw(settings.context, 72, 144, "a\nb", 3, 71 * kFixedOne, kDrawFill, 0);
        penAfter = settings.textPen.h;
        settings.textAlignment = 0;
        settings.textScaleH = settings.textScaleV = kFixedOne / 2;
        settings.hasMatrix = 1;
        settings.matrix = turned;
        draw(settings.context, 0, 0, "c", 1, 0, kDrawFill, 0);
    };
    const Groups entities = Entities();
    EXPECT_THAT(ValuesOf(1, entities), ElementsAre("a b", "c")) << "one line each";
    EXPECT_THAT(ValuesOf(72, entities), ElementsAre("2"));
    EXPECT_EQ(ValuesOf(10, entities)[0], "2") << "72 points, the width and one more";
    EXPECT_EQ(penAfter, 143 * kFixedOne);
    EXPECT_THAT(ValuesOf(50, entities), ElementsAre("0", "-270"));
    const std::vector<std::string> heights = ValuesOf(40, entities);
    EXPECT_NEAR(std::stod(heights[0]), 2 * std::stod(heights[1]), 0.001);
}

// Dimensions and smart lines without a pen aren't seen on the page either.
TEST_F(DxfExport, LeavesOutModulesLinesWithoutAPen) {
    Add(kObjKindRect, Rect(0, 0, 10, 10), nullptr, &kRed);
    host->DrawObjectWithFlags = [](int32_t, ObjectRef) {
        ViewSettings& settings = *hostGlobals->currentView->settings;
        settings.lineStyle = 1;
        for (const int16_t isVisible : {0, 1}) {
            settings.pen.visible = isVisible;
            hostGlobals->currentView->drawProcs->DrawViewLine({0, 0}, {72 * kFixedOne, 0});
        }
    };
    EXPECT_EQ(std::ranges::count(ValuesOf(0, Entities()), "LINE"), 1);
}

TEST_F(DxfExport, CutsWhatIsClipped) {
    const auto clipTo = [](ObjectRef object, const FixedRect& frame) {
        const ObjectRef outline = Add(kObjKindRect, frame, nullptr, nullptr);
        host->SetClipPathObject(object, host->MakePathCopy(outline)); // which lies nowhere
        host->DisposeObject(outline);
    };
    // The fill shows where the line is clipped away.
    const std::pair<FixedRect, Groups> cases[] = {
        {Rect(36, 36, 72, 72), {"1"}}, {Rect(36, 36, 72, 200), {"1", "5"}}, {Rect(0, 0, 200, 200), {"5"}}};
    for (const auto& [clip, colors] : cases) {
        const ObjectRef framed = Add(kObjKindRect, Rect(10, 10, 144, 144), &kRed, &kBlue);
        clipTo(framed, clip);
        EXPECT_EQ(ValuesOf(62, Entities()), colors);
        host->DeleteObject(framed);
    }

    const ObjectRef line = Add(kObjKindLine, Rect(72, 0, 72, 576), nullptr, &kRed);
    clipTo(line, Rect(0, 144, 144, 288));
    EXPECT_THAT(Entities(), testing::AllOf(Contains("0=LINE"), Contains("10=4"), Contains("11=2")));

    // All four sides of a frame that runs along the clip.
    const ObjectRef frame = Add(kObjKindRect, Rect(72, 72, 144, 216), nullptr, &kRed);
    clipTo(frame, Rect(72, 72, 144, 216));
    const Groups sides = Entities();
    host->DeleteObject(frame);
    EXPECT_THAT(ValuesOf(10, sides), Contains("3").Times(testing::Ge(2)));
    EXPECT_THAT(ValuesOf(10, sides), Contains("1").Times(testing::Ge(2)));

    // Within a group, and the edge of a fill.
    const ObjectRef square = Add(kObjKindRect, Rect(0, 0, 144, 144), &kBlue, nullptr);
    clipTo(GroupOf({square, Add(kObjKindLine, Rect(300, 0, 300, 72), nullptr, &kBlue)}),
           Rect(72, 72, 216, 216));
    EXPECT_THAT(ValuesOf(0, Entities()), ElementsAre("LINE", "SOLID")) << "what lies outside is left out";
    EXPECT_THAT(ValuesOf(0, Between("2=BLOCKS", "0=ENDSEC")), IsEmpty());

    // Dots and arrowheads stay filled.
    const ObjectRef disc = Add(kObjKindOval, Rect(0, 0, 144, 144), &kRed, &kRed);
    clipTo(disc, Rect(0, 0, 100, 200));
    const Groups before = ValuesOf(0, Entities());
    EXPECT_GT(std::ranges::count(before, "SOLID"), 5);
    EXPECT_THAT(before, Not(Contains("POLYLINE")));
    host->DeleteObject(disc);

    // What is left of a corner with a line of its own colour.
    constexpr Fixed k = kFixedOne;
    const ZVFixedPoint corner[] = {
        {0, 7}, // the head of a PointList
        {0, 0}, {0, 144 * k}, {36 * k, 144 * k}, {36 * k, 36 * k}, {144 * k, 36 * k}, {144 * k, 0}, {0, 0}};
    const ObjectRef shape = Add(kObjKindPolygon, Rect(0, 0, 144, 144), &kRed, &kRed);
    host->SetObjectPrivateData(shape, corner, sizeof corner);
    clipTo(shape, Rect(0, 0, 100, 100));
    EXPECT_THAT(Entities(), Contains("0=POLYLINE"));
    host->DeleteObject(shape);

    // Texts aren't cut.
    clipTo(AddText("near"), Rect(90, 72, 130, 80));
    clipTo(AddText("far"), Rect(90, 300, 130, 400));
    EXPECT_THAT(ValuesOf(1, Entities()), ElementsAre("near"));
}

TEST_F(DxfExport, TellsOfFillsThatAreLost) {
    Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed, 9);
    Add(kObjKindRect, Rect(0, 0, 72, 72), &kBlue, nullptr);
    Entities();
    EXPECT_THAT(ShownAlerts(), IsEmpty());
    Add(kObjKindRect, Rect(0, 0, 72, 72), &kBlue, &kRed);
    Entities();
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_THAT(ShownAlerts()[0].message, testing::HasSubstr("not all of their fills"));
}

TEST_F(DxfExport, TellsOnceThatPaintObjectsAreLeftOut) {
    const void* suite = nullptr;
    host->GetBasicSuite()->AcquireSuite("KTR ZV Paint Object Suite", 1, &suite);
    for (int i = 0; i < 2; ++i) {
        const FixedRect frame = Rect(0, 0, 10, 10);
        ObjectRef object;
        static_cast<const PaintObjectSuite*>(suite)->NewPaintObjectWithImage(&frame, {}, &object);
        Add(kObjKindLine, Rect(0, 0, 72, 72), nullptr, &kRed);
    }
    // Windows may draw while an alert is shown.
    static ViewDrawProcs atAlert;
    static Fixed scaleAtAlert;
    static const auto show = host->ShowNotice;
    host->ShowNotice = [](const char* message, const char* ok) {
        atAlert = *hostGlobals->currentView->drawProcs;
        scaleAtAlert = hostGlobals->currentView->settings->scaleH;
        show(message, ok);
    };
    const ViewDrawProcs before = *hostGlobals->currentView->drawProcs;
    before.SetViewScale(2 * kFixedOne, 2 * kFixedOne);
    EXPECT_THAT(ValuesOf(0, Entities()), ElementsAre("LINE", "LINE"));
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message, "Paint objects will not be saved.");
    EXPECT_EQ(std::memcmp(&before, &atAlert, sizeof before), 0);
    EXPECT_EQ(scaleAtAlert, 2 * kFixedOne);
    EXPECT_EQ(std::memcmp(&before, hostGlobals->currentView->drawProcs, sizeof before), 0);
    EXPECT_EQ(hostGlobals->currentView->settings->scaleH, 2 * kFixedOne);
}

TEST_F(DxfExport, FailsWhenSomebodyElseHasTheDrawing) {
    host->BeginCustomDrawing();
    EXPECT_EQ(SaveFile(Path()).result, kFileNotFinished);
    host->EndCustomDrawing();
    EXPECT_TRUE(SaveFile(Path()).Succeeded());
}

TEST_F(DxfExport, TakesItsOptionsFromTheDialog) {
    Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed);
    Add(kObjKindOval, Rect(0, 0, 144, 144), nullptr, &kBlue);
    Groups entities;
    Answering({"Unix 17 21"}, [&] { entities = Entities(); });
    EXPECT_THAT(entities, Not(Contains("0=LINE")));
    EXPECT_THAT(entities, Not(Contains("0=CIRCLE")));
    EXPECT_EQ(Bytes().find('\r'), std::string::npos);
    const std::string before = Bytes();
    Answering({"Cancel"}, [&] { EXPECT_EQ(SaveFile(Path()).result, kFileCanceled); });
    EXPECT_EQ(Bytes(), before);
}

TEST_F(DxfExport, TakesItsOptionsFromScripts) {
    Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed);
    Add(kObjKindOval, Rect(0, 0, 144, 144), nullptr, &kBlue);
    const struct {
        const char* options;
        const char* start;
        bool hasLine, hasCircle;
    } cases[] = {
        {"OS=UNIX, lines=asLines, circles=asPoly", "  0\nSECTION\n", true, false},
        {"OS=mac, circles=asCircles", "  0\rSECTION\r", false, true},
        {"OS=DOS, lines=asPoly, circles=asPoly", "  0\r\nSECTION\r\n", false, false},
        {"2,,0,,1", "  0\nSECTION\n", false, true},
        {"2,0,1", "  0\r\nSECTION\r\n", true, true}, // not understood
    };
    for (const auto& [options, start, hasLine, hasCircle] : cases) {
        SCOPED_TRACE(options);
        ASSERT_TRUE(SaveFile(Path(), kExportPage, options).Succeeded());
        EXPECT_THAT(Bytes(), testing::StartsWith(start));
        EXPECT_EQ(Bytes().find("LINE", Bytes().find("ENTITIES")) == Bytes().find("POLYLINE") + 4, !hasLine);
        EXPECT_EQ(Bytes().find("CIRCLE") != std::string::npos, hasCircle);
    }
    SetScriptOptions("dxf", "OS=UNIX, lines=asLines");
    EXPECT_THAT(Entities(), Contains("0=LINE"));
    EXPECT_THAT(Bytes(), testing::StartsWith("  0\nSECTION\n"));
}

TEST_F(DxfExport, IsTheSameAfterItWasReadAndWrittenAgain) {
    pages().SetLayerName(pages().GetNthPageLayer({}, 1), "WALLS");
    const ObjectRef line = Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed);
    const DashRecord dash{kFixedOne, 2, 0, {2 * kFixedOne, 2 * kFixedOne}};
    host->SetObjectDash(line, &dash);
    Add(kObjKindOval, Rect(333, 10, 344, 21), nullptr, &kBlue);
    Add(kObjKindRect, Rect(200, 72, 300, 216), nullptr, &kBlue);
    Add(kObjKindOval, Rect(300, 300, 444, 444), nullptr, &kBlue);
    GroupOf({Add(kObjKindLine, Rect(72, 300, 144, 400), nullptr, &kRed),
             Add(kObjKindRect, Rect(72, 300, 144, 400), nullptr, &kRed)});
    Add(kObjKindOval, Rect(500, 300, 572, 372), &kRed, nullptr);
    const ObjectRef other = Add(kObjKindLine, Rect(600, 72, 610, 216), nullptr, &kBlue);
    const DashRecord rare{kFixedOne, 4, 0, {36 * kFixedOne, 9 * kFixedOne, kFixedOne, 9 * kFixedOne}};
    host->SetObjectDash(other, &rare);
    TextStyle style{};
    style.face = kFaceUnderline;
    style.scaleH = 3;
    style.scaleHDenominator = 4;
    style.scaleV = style.scaleVDenominator = 1;
    const ObjectRef text = AddText("5%% \x80");
    host->InsertObject(text);
    host->SetTextSelection(0, 3, nullptr);
    host->SetTextStyle(kApplyFace | kCharScale, &style, 0, hostGlobals->currentView->text);
    host->RelayoutText(nullptr);
    host->DrawActiveText();
    const char* const options = "lines=asLines, circles=asCircles";
    const Groups before = Entities(options);
    ASSERT_TRUE(OpenFile(Path()).Succeeded());
    EXPECT_EQ(Entities(options), before);
}

TEST_F(DxfExport, ReportsWhatTheFileSystemSays) {
    const FileOutcome outcome = SaveFile(testing::TempDir() + "no such folder/a.dxf");
    EXPECT_FALSE(outcome.Succeeded());
    EXPECT_NE(outcome.status, kNoError);
}
} // namespace
