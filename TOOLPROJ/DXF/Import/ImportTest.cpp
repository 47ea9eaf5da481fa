// Drawings through the loaded module: what lies in the document afterwards.
#include "Core/API/Objects.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <cstdio>
#include <fstream>
#include <gmock/gmock.h>
#include <unistd.h>

namespace {
constexpr double kPageHeight = 11; // inches

struct Bounds {
    double left, bottom, right, top; // inches, as a drawing counts them
};

class DxfImport : public testing::Test {
protected:
    DxfImport() { application.LoadModules({MODULE_FOLDER "/DXF.ZVT"}); }

    ~DxfImport() override { std::remove(Path().c_str()); }

    // Each line of the text is a group: "8 WALLS".
    static std::string Lines(const std::string& groups, const std::string& lineEnd = "\r\n") {
        std::string lines;
        std::istringstream stream(groups);
        for (std::string group; std::getline(stream, group);) {
            const size_t space = group.find(' ');
            lines += "  " + group.substr(0, space) + lineEnd + group.substr(space + 1) + lineEnd;
        }
        return lines;
    }
    static std::string Section(const std::string& name, const std::string& groups) {
        return "0 SECTION\n2 " + name + "\n" + groups + "0 ENDSEC\n";
    }
    // Others of these tests run at the same time.
    static std::string Path() { return testing::TempDir() + std::to_string(getpid()) + "-import.dxf"; }
    static std::string Write(const std::string& contents) {
        std::ofstream(Path(), std::ios::binary) << contents;
        return Path();
    }
    static FileOutcome Read(const std::string& groups) { return OpenFile(Write(Lines(groups + "0 EOF\n"))); }
    static FileOutcome ReadEntities(const std::string& groups) { return Read(Section("ENTITIES", groups)); }

    static const PageSuite& Pages() { return *hostGlobals->hostServices->pages; }
    static std::vector<ObjectRef> Objects() {
        std::vector<ObjectRef> objects;
        for (int32_t layer = 1; layer <= Pages().CountPageLayers({}); ++layer) {
            const LayerRef reference = Pages().GetNthPageLayer({}, layer);
            for (int32_t index = 1; index <= Pages().CountLayerObjects(reference); ++index)
                objects.push_back(Pages().GetNthLayerObject(reference, index));
        }
        return objects;
    }
    static std::vector<std::string> LayerNames() {
        std::vector<std::string> names;
        for (int32_t layer = 1; layer <= Pages().CountPageLayers({}); ++layer) {
            char name[128];
            Pages().GetLayerName(Pages().GetNthPageLayer({}, layer), name);
            names.emplace_back(name);
        }
        return names;
    }
    static Bounds BoundsOf(ObjectRef object) {
        FixedRect rect;
        host->GetObjectPlacedBounds(object, &rect);
        const auto inches = [](Fixed points) { return points / double(kFixedOne) / 72; };
        return {inches(rect.left), kPageHeight - inches(rect.bottom), inches(rect.right),
                kPageHeight - inches(rect.top)};
    }
    static void ExpectBounds(ObjectRef object, const Bounds& expected) {
        const Bounds bounds = BoundsOf(object);
        constexpr double kNear = 0.01;
        EXPECT_NEAR(bounds.left, expected.left, kNear);
        EXPECT_NEAR(bounds.bottom, expected.bottom, kNear);
        EXPECT_NEAR(bounds.right, expected.right, kNear);
        EXPECT_NEAR(bounds.top, expected.top, kNear);
    }
    static std::string TextOf(ObjectRef object) {
        TextObjectInfo info;
        if (!host->GetTextObjectInfo(object, &info)) return "no text";
        return {info.characters, size_t(info.length)};
    }
    static RGBColor PenColor(ObjectRef object) {
        RGBColor color{};
        host->ColorToRGB(static_cast<ColorSpec*>(host->GetFillRecord(host->GetObjectPen(object))), &color);
        return color;
    }

    Application application;
};

// On the page's edge itself half of a line is cut off, and at 72 pixels an inch all of it.
constexpr double kLowestLine = 1.0 / 72, kLastLine = 8.5 - 1.0 / 72;

const std::string kLine = "0 LINE\n8 0\n10 1\n20 2\n11 3\n21 5\n";

TEST_F(DxfImport, PlacesEachKindOfEntity) {
    const struct {
        const char* groups;
        int16_t kind;
        Bounds bounds;
    } cases[] = {
        {"0 LINE\n10 1\n20 2\n11 3\n21 5\n", kObjKindLine, {1, 2, 3, 5}},
        {"0 LINE\n10 1.0E+00\n20 .2D1\n11 +3.000000000000001E0\n21 5\n", kObjKindLine, {1, 2, 3, 5}},
        {"0 LINE\n10 -inf\n20 -nan\n11 3\n21 5\n", kObjKindLine, {0, kLowestLine, 3, 5 + kLowestLine}},
        {"0 SOLID\n10 1\n20 1\n11 2\n21 1\n12 1\n22 2\n13 2\n23 2\n", kObjKindPolygon, {1, 1, 2, 2}},
        {"0 SOLID\n10 1\n20 1\n11 2\n21 1\n12 1\n22 2\n", kObjKindPolygon, {1, 1, 2, 2}},
        {"0 POLYLINE\n70 2\n0 VERTEX\n10 1\n20 1\n0 VERTEX\n10 3\n20 1\n0 VERTEX\n10 3\n20 2\n0 SEQEND\n",
         kObjKindPolygon,
         {1, 1, 3, 2}},
        {"0 CIRCLE\n10 4\n20 5\n40 2\n", kObjKindOval, {2, 3, 6, 7}},
        {"0 CIRCLE\n10 -4\n20 5\n40 2\n230 -1\n", kObjKindOval, {2, 3, 6, 7}}, // seen from behind
        {"0 ELLIPSE\n10 4\n20 5\n11 0\n21 2\n40 0.5\n", kObjKindOval, {3, 3, 5, 7}},
        {"0 ELLIPSE\n10 4\n20 5\n11 2\n21 0\n40 0.5\n41 0\n42 3.14159265\n", kObjKindBezier, {2, 5, 6, 6}},
        {"0 ELLIPSE\n10 4\n20 5\n11 2\n21 0\n40 0.5\n41 0\n42 3.14159265\n230 -1\n",
         kObjKindBezier,
         {2, 4, 6, 5}},
        {"0 ELLIPSE\n10 4\n20 5\n11 2\n21 0\n40 0.5\n41 0\n42 6.28318531\n", kObjKindOval, {2, 4, 6, 6}},
        {"0 ARC\n10 4\n20 5\n40 2\n50 0\n51 90\n", kObjKindBezier, {4, 5, 6, 7}},
        {"0 ARC\n10 4\n20 5\n40 2\n50 270\n51 90\n", kObjKindBezier, {4, 3, 6, 7}},
        {"0 ARC\n10 4\n20 5\n40 2\n50 0\n51 360\n", kObjKindBezier, {2, 3, 6, 7}},
        // A disc: a wide ring without a hole.
        {"0 POLYLINE\n70 1\n40 2\n41 2\n0 VERTEX\n10 3\n20 4\n42 1\n0 VERTEX\n10 5\n20 4\n42 1\n0 SEQEND\n",
         kObjKindOval,
         {2, 2, 6, 6}},
        {"0 POLYLINE\n70 1\n0 VERTEX\n10 1\n20 1\n0 VERTEX\n10 3\n20 1\n0 VERTEX\n10 3\n20 2\n0 SEQEND\n",
         kObjKindPolygon,
         {1, 1, 3, 2}},
        // To the right of its direction: downwards.
        {"0 POLYLINE\n0 VERTEX\n10 1\n20 4\n42 1\n0 VERTEX\n10 3\n20 4\n0 SEQEND\n",
         kObjKindBezier,
         {1, 3, 3, 4}},
        {"0 POLYLINE\n70 4\n0 VERTEX\n70 16\n10 1\n20 1\n0 VERTEX\n10 1\n20 3\n0 VERTEX\n10 4\n20 3\n"
         "0 VERTEX\n10 4\n20 1\n0 SEQEND\n",
         kObjKindBezier,
         {1, 1, 4, 2.5}},
        {"0 POLYLINE\n70 5\n0 VERTEX\n70 16\n10 1\n20 1\n0 VERTEX\n10 1\n20 4\n0 VERTEX\n10 4\n20 4\n"
         "0 VERTEX\n10 4\n20 1\n0 SEQEND\n",
         kObjKindBezier,
         {1.125, 1.125, 3.875, 3.875}},
    };
    for (const auto& [groups, kind, bounds] : cases) {
        SCOPED_TRACE(groups);
        ASSERT_TRUE(ReadEntities(groups).Succeeded());
        ASSERT_EQ(Objects().size(), 1u);
        EXPECT_EQ(host->GetObjectKind(Objects()[0]), kind);
        ExpectBounds(Objects()[0], bounds);
    }
}

TEST_F(DxfImport, HalfACircleAndItsStraightSideStayThat) {
    for (const auto& [from, to, round] : {std::tuple{"10 3\n20 4\n", "10 5\n20 4\n", Bounds{3, 4, 5, 5}},
                                          {"10 4\n20 5\n", "10 4\n20 3\n", Bounds{4, 3, 5, 5}}}) {
        ASSERT_TRUE(ReadEntities(std::string("0 POLYLINE\n70 1\n0 VERTEX\n") + from + "0 VERTEX\n42 1\n" +
                                 to + "0 SEQEND\n")
                        .Succeeded());
        ASSERT_EQ(Objects().size(), 2u);
        ExpectBounds(Objects()[1], round);
    }
    // An open one is a dot.
    ASSERT_TRUE(
        ReadEntities("0 POLYLINE\n0 VERTEX\n10 3\n20 4\n0 VERTEX\n42 1\n10 5\n20 4\n0 SEQEND\n").Succeeded());
    ASSERT_EQ(Objects().size(), 1u);
    ExpectBounds(Objects()[0], {3, 3, 5, 5});
}

TEST_F(DxfImport, TakesAnyLineEnd) {
    for (const char* lineEnd : {"\r", "\n", "\r\n", "\n\r"}) {
        ASSERT_TRUE(OpenFile(Write(Lines(Section("ENTITIES", kLine) + "0 EOF\n", lineEnd))).Succeeded());
        EXPECT_EQ(Objects().size(), 1u);
    }
}

TEST_F(DxfImport, ReadsOverWhatItDoesNotKnow) {
    ASSERT_TRUE(
        Read("999 a comment\n" +
             Section("HEADER", "9 $ACADVER\n1 AC1032\n9 $FUTURE\n370 5\n280 1\n9 $LIMMAX\n10 8\n20 10\n") +
             Section("CLASSES", "0 CLASS\n1 ACDBTHING\n") +
             Section("TABLES", "0 TABLE\n2 UCS\n5 7\n100 AcDbSymbolTable\n70 1\n0 UCS\n2 mine\n0 ENDTAB\n"
                               "0 TABLE\n2 LAYER\n5 2\n330 0\n100 AcDbSymbolTable\n70 1\n0 LAYER\n5 10\n2 W\n"
                               "62 1\n370 -3\n0 ENDTAB\n") +
             Section("ENTITIES",
                     "0 HATCH\n8 W\n91 1\n0 VIEWPORT\n10 1\n" + kLine + "102 {ACAD\n330 1F\n1010 7\n"))
            .Succeeded());
    EXPECT_EQ(Objects().size(), 1u);
    EXPECT_THAT(ShownAlerts().back().message, testing::HasSubstr("will not appear: HATCH."));
}

TEST_F(DxfImport, EndsDamagedFilesWithItsMessage) {
    const char* const damaged[] = {
        "0 SECTION\n2 ENTITIES\n0 LINE\nten 1\n0 ENDSEC\n0 EOF\n",
        "0 SECTION\n2 TABLES\n0 LAYER\n0 ENDSEC\n0 EOF\n",
        "0 SECTION\n2 ENTITIES\n0 INSERT\n2 nowhere\n0 ENDSEC\n0 EOF\n",
        "0 SECTION\n2 ENTITIES\n0 POLYLINE\n0 LINE\n0 ENDSEC\n0 EOF\n",
        "0 SECTION\n2 ENTITIES\n0 LINE\n10 1\n",
    };
    for (const char* const groups : damaged) {
        const FileOutcome outcome = OpenFile(Write(Lines(groups)));
        EXPECT_EQ(outcome.result, kFileFailed) << groups;
        EXPECT_EQ(outcome.message, "Bad data in DXF file") << groups;
    }
    EXPECT_EQ(OpenFile(Write("Dear reader\nthis is a letter\n")).result, kFileNotRecognised);
}

// Programs write dimensions without their blocks, comments anywhere, and files without their last word.
TEST_F(DxfImport, KeepsTheDrawingWhenAProgramWroteItCarelessly) {
    ASSERT_TRUE(OpenFile(Write(Lines(Section("ENTITIES",
                                             "999 by hand\n" + kLine + "0 DIMENSION\n10 1\n70 1\n" + kLine))))
                    .Succeeded());
    EXPECT_EQ(Objects().size(), 2u);
    EXPECT_THAT(ShownAlerts().back().message, testing::HasSubstr("will not appear: DIMENSION."));
}

// A block may hold several forms of itself, of which an insert shows one.
TEST_F(DxfImport, WhatIsInvisibleStaysSo) {
    const std::string polyline =
        "0 POLYLINE\n60 1\n66 1\n0 VERTEX\n10 -40\n20 -30\n0 VERTEX\n10 4\n20 3\n0 SEQEND\n";
    ASSERT_TRUE(Read(Section("BLOCKS", "0 BLOCK\n2 DOOR\n" + polyline + kLine + "0 ENDBLK\n") +
                     Section("ENTITIES", "0 INSERT\n2 DOOR\n" + polyline))
                    .Succeeded());
    ASSERT_EQ(Objects().size(), 1u);
    EXPECT_EQ(host->CountMembers(Objects()[0]), 1);
    ExpectBounds(Objects()[0], {1, 2, 3, 5});
}

const char* const kLayers = "0 SECTION\n2 TABLES\n0 TABLE\n2 LAYER\n70 2\n0 LAYER\n2 WALLS\n62 1\n0 LAYER\n2 "
                            "HIDDEN\n62 -5\n0 ENDTAB\n0 ENDSEC\n";

TEST_F(DxfImport, MakesLayersWithTheirColors) {
    ASSERT_TRUE(
        Read(kLayers + Section("ENTITIES", "0 LINE\n8 WALLS\n10 1\n11 2\n0 LINE\n8 WALLS\n62 3\n10 1\n11 2\n"
                                           "0 LINE\n8 HIDDEN\n10 1\n11 2\n0 LINE\n8 NEW\n10 1\n11 2\n"
                                           "0 LINE\n8 NEW\n62 255\n10 1\n11 2\n"))
            .Succeeded());
    EXPECT_EQ(LayerNames(), (std::vector<std::string>{"WALLS", "HIDDEN", "NEW"}));
    EXPECT_TRUE(Pages().IsLayerVisibleOnPage({}, Pages().GetNthPageLayer({}, 1)));
    EXPECT_FALSE(Pages().IsLayerVisibleOnPage({}, Pages().GetNthPageLayer({}, 2)));
    const std::vector<ObjectRef> objects = Objects();
    ASSERT_EQ(objects.size(), 5u);
    EXPECT_EQ(PenColor(objects[0]).red, 65535);
    EXPECT_EQ(PenColor(objects[1]).green, 65535);
    EXPECT_EQ(PenColor(objects[2]).blue, 65535);
    EXPECT_EQ(PenColor(objects[4]).green, 65535) << "white stays white";
}

TEST_F(DxfImport, LeavesTheUsersLayersAlone) {
    host->NewDocumentOfKind(kDocumentIllustration);
    Pages().SetLayerName(Pages().GetCurrentLayer(), "Mine");
    const ObjectRef mine = host->NewObject();
    host->SetObjectKind(kObjKindRect, mine);
    const FixedRect frame{0, 0, 72 * kFixedOne, 72 * kFixedOne};
    host->SetObjectFrame(mine, &frame);

    // Its negative coordinates move the drawing.
    ASSERT_TRUE(PlaceFile(Write(Lines(kLayers + Section("ENTITIES", "0 LINE\n8 WALLS\n10 -3\n20 -4\n11 2\n") +
                                      "0 EOF\n")))
                    .Succeeded());
    EXPECT_EQ(LayerNames(), (std::vector<std::string>{"Mine", "WALLS", "HIDDEN"}));
    ExpectBounds(mine, {0, 10, 1, 11});

    EXPECT_FALSE(PlaceFile(Write(Lines(kLayers))).Succeeded());
    EXPECT_EQ(LayerNames().size(), 3u);
}

TEST_F(DxfImport, PagesThatGrewForAPlacedDrawingShrinkWhenThatIsUndone) {
    host->NewDocumentOfKind(kDocumentIllustration);
    const auto size = [] {
        Fixed width, height;
        hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
        return std::pair(width, height);
    };
    const auto before = size();
    ASSERT_TRUE(
        PlaceFile(Write(Lines(Section("ENTITIES", "0 LINE\n8 0\n10 1\n20 1\n11 30\n21 20\n") + "0 EOF\n")))
            .Succeeded());
    const auto grown = size();
    EXPECT_GT(grown.first, before.first);
    ASSERT_TRUE(Undo());
    EXPECT_EQ(size(), before);
    ASSERT_TRUE(Redo());
    EXPECT_EQ(size(), grown);
}

std::string Block(const std::string& name, const std::string& entities) {
    return "0 BLOCK\n8 0\n2 " + name + "\n10 1\n20 1\n" + entities + "0 ENDBLK\n8 0\n";
}

TEST_F(DxfImport, TheArrowheadsThatTheUserDrawsWithStayAway) {
    ReadEntities(kLine);
    LineEndRecord end{};
    end.size = sizeof end;
    host->SetObjectEndArrowhead(Objects()[0], &end, sizeof end);
    ASSERT_TRUE(host->GetEndArrowhead(Objects()[0]));
    host->SetCurrentLineStyle(host->GetObjectLineStyle(Objects()[0]));
    ReadEntities(kLine);
    EXPECT_FALSE(host->GetEndArrowhead(Objects()[0]));
}

TEST_F(DxfImport, InsertsBlocks) {
    const std::string blocks = Section(
        "BLOCKS",
        Block("ARC", "0 ARC\n8 0\n10 1\n20 1\n40 1\n50 0\n51 90\n") +
            Block("OUTER", "0 INSERT\n8 0\n2 ARC\n10 2\n20 1\n0 TEXT\n1 ENDSEC\n10 1\n20 1\n40 0.1\n") +
            Block("SELF", kLine + "0 INSERT\n2 SELF\n10 1\n0 INSERT\n2 SELF\n10 2\n") + Block("EMPTY", ""));
    const struct {
        const char* insert;
        Bounds bounds;
    } cases[] = {
        {"0 INSERT\n2 ARC\n10 4\n20 4\n", {4, 4, 5, 5}},
        {"0 INSERT\n2 ARC\n10 4\n20 4\n50 90\n", {3, 4, 4, 5}},
        {"0 INSERT\n2 ARC\n10 4\n20 4\n41 -1\n", {3, 4, 4, 5}},
        {"0 INSERT\n2 ARC\n10 4\n20 4\n41 2\n42 -1\n", {4, 3, 6, 4}},
        {"0 INSERT\n2 ARC\n10 4\n20 4\n41 2\n50 90\n", {3, 4, 4, 6}},
        {"0 INSERT\n2 ARC\n10 -4\n20 4\n210 0\n220 0\n230 -1\n", {3, 4, 4, 5}}, // seen from behind
        {"0 DIMENSION\n2 ARC\n", {0, kLowestLine, 1, 1 + kLowestLine}},
        {"0 INSERT\n2 SELF\n10 4\n20 4\n", {4, 5, 6, 8}},
    };
    for (const auto& [insert, bounds] : cases) {
        SCOPED_TRACE(insert);
        ASSERT_TRUE(Read(blocks + Section("ENTITIES", insert)).Succeeded());
        ASSERT_EQ(Objects().size(), 1u);
        ExpectBounds(Objects()[0], bounds);
    }
    ASSERT_TRUE(
        Read(blocks + Section("ENTITIES", "0 INSERT\n2 EMPTY\n0 INSERT\n2 OUTER\n10 1\n20 1\n")).Succeeded());
    ASSERT_EQ(Objects().size(), 1u);
    EXPECT_EQ(host->CountMembers(Objects()[0]), 2);
    ASSERT_TRUE(
        Read(blocks + Section("ENTITIES", "0 INSERT\n2 ARC\n10 4\n20 4\n50 90\n70 2\n71 3\n44 1\n45 1\n"))
            .Succeeded());
    ASSERT_EQ(Objects().size(), 6u) << "two in each of three rows";
    ExpectBounds(Objects()[5], {1, 5, 2, 6});
}

TEST_F(DxfImport, FitsLargeDrawingsToThePage) {
    const std::string entities = Section("ENTITIES", "0 LINE\n10 1000\n20 500\n11 9500\n21 6000\n");
    const struct {
        const char* extents;
        Bounds bounds;
    } cases[] = {
        {"9 $EXTMIN\n10 1000\n20 500\n9 $EXTMAX\n10 9500\n20 6000\n", {0, 5.5, kLastLine, 11}},
        // Programs write these for a drawing without extents.
        {"9 $EXTMIN\n10 1E+20\n20 1E+20\n9 $EXTMAX\n10 -1E+20\n20 -1E+20\n9 $LIMMAX\n10 17000\n20 11000\n",
         {0.5, 0.25, 4.75, 3}},
    };
    for (const auto& [extents, bounds] : cases) {
        SCOPED_TRACE(extents);
        ASSERT_TRUE(Read(Section("HEADER", extents) + entities).Succeeded());
        ASSERT_EQ(Objects().size(), 1u);
        ExpectBounds(Objects()[0], bounds);
        Fixed width, height;
        hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
        EXPECT_EQ(width, 612 * kFixedOne);
    }
}

TEST_F(DxfImport, SaysThatAChosenScaleIsTooLargeForAPage) {
    const std::string drawing = Section("HEADER", "9 $EXTMAX\n10 12000\n20 9000\n") +
                                Section("ENTITIES", "0 LINE\n10 0\n20 0\n11 12000\n21 9000\n");
    const std::pair<const char*, size_t> cases[] = {{"2540", 0}, {"25.4", 1}};
    for (const auto& [unitsPerInch, notices] : cases) {
        Answering({std::string("equals=") + unitsPerInch}, [&] { EXPECT_TRUE(Read(drawing).Succeeded()); });
        EXPECT_EQ(ShownAlerts().size(), notices) << unitsPerInch;
    }
}

TEST_F(DxfImport, TheLowestLineShowsAtTheTrueScaleToo) {
    Answering({"equals=25.4"},
              [] { EXPECT_TRUE(ReadEntities("0 LINE\n10 0\n20 0\n11 50.8\n21 0\n").Succeeded()); });
    ASSERT_EQ(Objects().size(), 1u);
    ExpectBounds(Objects()[0], {0, kLowestLine, 2, kLowestLine});
}

TEST_F(DxfImport, FindsTheExtentsThatNobodyTold) {
    const std::string far = "0 LINE\n10 500000\n20 5000000\n11 508500\n21 5005500\n";
    for (const std::string header : {"", "9 $EXTMIN\n10 1E+20\n20 1E+20\n9 $EXTMAX\n10 -1E+20\n20 -1E+20\n"
                                         "9 $LIMMAX\n10 420\n20 297\n"}) {
        SCOPED_TRACE(header);
        ASSERT_TRUE(
            Read((header.empty() ? "" : Section("HEADER", header)) + Section("ENTITIES", far)).Succeeded());
        ASSERT_EQ(Objects().size(), 1u);
        ExpectBounds(Objects()[0], {0, 5.5, kLastLine, 11});
    }
}

TEST_F(DxfImport, AChosenScaleKeepsWhatLiesBelowTheOriginOnThePage) {
    const std::string header = "9 $EXTMIN\n10 1E+20\n20 1E+20\n9 $EXTMAX\n10 -1E+20\n20 -1E+20\n"
                               "9 $LIMMAX\n10 420\n20 297\n";
    Answering({"equals=25.4"}, [&] {
        Read(Section("HEADER", header) + Section("ENTITIES", "0 LINE\n10 0\n20 25.4\n11 127\n21 -127\n"));
    });
    ASSERT_EQ(Objects().size(), 1u);
    ExpectBounds(Objects()[0], {0, 5, 5, 11});
}

TEST_F(DxfImport, TextsAtTheEdgeFitThePageToo) {
    for (const std::string text : {"10 508000\n20 5000000\n", "10 500000\n20 5005000\n50 90\n",
                                   "72 3\n10 500000\n20 5005000\n11 512000\n21 5006000\n"}) {
        Answering({"\"Fit to single page\""}, [&] {
            EXPECT_TRUE(ReadEntities("0 LINE\n10 500000\n20 5000000\n11 508500\n21 5005500\n"
                                     "0 TEXT\n1 Survey of the harbour\n40 300\n" +
                                     text)
                            .Succeeded());
        });
        Fixed width, height;
        hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
        EXPECT_EQ(width, 612 * kFixedOne) << text;
        EXPECT_EQ(height, 792 * kFixedOne) << text;
    }
}

TEST_F(DxfImport, FillsThePageWhateverTheHeaderSays) {
    const std::string stale = Section("HEADER", "9 $EXTMIN\n10 0\n20 0\n9 $EXTMAX\n10 12\n20 9\n");
    const std::string block = Section("BLOCKS", "0 BLOCK\n2 A\n" + kLine + "0 ENDBLK\n");
    for (const std::string& drawing : {
             Section("ENTITIES", "0 LINE\n10 -250\n20 -250\n11 250\n21 250\n"),
             Section("ENTITIES", "0 CIRCLE\n10 0\n20 0\n40 300\n"),
             Section("ENTITIES", "0 ARC\n10 0\n20 0\n40 300\n50 0\n51 360\n"),
             block + Section("ENTITIES", "0 INSERT\n2 A\n41 500\n42 500\n"),
             Section("ENTITIES", "0 POLYLINE\n66 1\n230 -1\n0 VERTEX\n10 -1000\n20 0\n" // from behind
                                 "0 VERTEX\n10 -1500\n20 500\n0 SEQEND\n"),
             stale + Section("ENTITIES", "0 LINE\n10 1000\n20 1000\n11 2000\n21 2000\n"),
         }) {
        ASSERT_TRUE(Read(drawing).Succeeded());
        const Bounds bounds = BoundsOf(Objects().at(0));
        EXPECT_GT(std::min(bounds.left, bounds.bottom), -0.1) << drawing;
        EXPECT_LT(bounds.right, 8.6) << drawing;
        EXPECT_LT(bounds.top, 11.1) << drawing;
        EXPECT_GT(bounds.top - bounds.bottom, 8) << drawing;
    }
}

TEST_F(DxfImport, WideLinesStayOnThePage) {
    ASSERT_TRUE(
        ReadEntities("0 POLYLINE\n40 100\n41 100\n70 1\n0 VERTEX\n10 0\n20 0\n0 VERTEX\n10 1000\n20 0\n"
                     "0 VERTEX\n10 1000\n20 700\n0 SEQEND\n")
            .Succeeded());
    const Bounds bounds = BoundsOf(Objects().at(0));
    const double halfWidth = (bounds.right - bounds.left) / 20;
    EXPECT_GT(std::min(bounds.left, bounds.bottom), halfWidth - 0.02);
    EXPECT_LT(bounds.right, 8.52 - halfWidth);
}

// Most programs write one into every file.
TEST_F(DxfImport, OnlyASheetThatTheDrawingNeedsMakesThePageLarge) {
    const struct {
        const char* line;
        double width; // inches
    } cases[] = {
        {"0 LINE\n10 0\n20 0\n11 3\n21 3\n", 8.5},        {"0 LINE\n10 -5\n20 1\n11 15\n21 9\n", 20},
        {"0 LINE\n10 10\n20 10\n11 200\n21 200\n", 420},  {"0 LINE\n10 10\n20 10\n11 30\n21 20\n", 20},
        {"0 LINE\n10 100\n20 100\n11 130\n21 120\n", 30},
    };
    for (const auto& [line, expected] : cases) {
        ASSERT_TRUE(
            Read(Section("HEADER", "9 $LIMMAX\n10 420\n20 297\n") + Section("ENTITIES", line)).Succeeded());
        Fixed width, height;
        hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
        EXPECT_NEAR(width / 72.0 / kFixedOne, expected, 0.1) << line;
    }
}

// As frames have them, wherever the sheet begins.
TEST_F(DxfImport, ADrawingKeepsTheMarginsOfItsSheet) {
    const struct {
        const char* answer;
        Bounds bounds;
    } cases[] = {
        {"\"Import Scale of 1:1\"", {10, 10, 410, 287}},
        {"equals=25.4", {10 / 25.4, 10 / 25.4, 410 / 25.4, 287 / 25.4}},
        {"\"Fit to single page\"", {0.2, 0.2, 8.28, 5.8}},
    };
    for (const double corner : {0, 1000, -210})
        for (const auto& [answer, bounds] : cases) {
            SCOPED_TRACE(answer + (" from " + std::to_string(corner)));
            const auto at = [&](const char* across, const char* up, double x, double y) {
                return std::string(across) + std::to_string(corner + x) + up + std::to_string(corner + y);
            };
            const std::string header = "9 $LIMMIN" + at("\n10 ", "\n20 ", 0, 0) + "\n9 $LIMMAX" +
                                       at("\n10 ", "\n20 ", 420, 297) + "\n";
            const std::string line =
                "0 LINE" + at("\n10 ", "\n20 ", 10, 10) + at("\n11 ", "\n21 ", 410, 287) + "\n";
            Answering({answer}, [&] { Read(Section("HEADER", header) + Section("ENTITIES", line)); });
            ASSERT_EQ(Objects().size(), 1u);
            Fixed width, height;
            hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
            Bounds found = BoundsOf(Objects()[0]);
            const double below =
                height / 72.0 / kFixedOne - 11; // a page of another height has its corner elsewhere
            EXPECT_NEAR(found.left, bounds.left, 0.05);
            EXPECT_NEAR(found.right, bounds.right, 0.05);
            EXPECT_NEAR(found.bottom + below, bounds.bottom, 0.05);
            EXPECT_NEAR(found.top + below, bounds.top, 0.05);
        }
}

TEST_F(DxfImport, SolidsAndFacesAreFilledAndTracesAreNot) {
    const std::string corners = "10 1\n20 1\n11 2\n21 1\n12 2\n22 2\n13 1\n23 2\n";
    for (const auto& [kind, isFilled] : {std::pair{"SOLID", true}, {"3DFACE", true}, {"TRACE", false}}) {
        ASSERT_TRUE(ReadEntities("0 " + std::string(kind) + "\n" + corners).Succeeded());
        EXPECT_EQ(host->IsAttributeVisible(host->GetObjectFill(Objects()[0])), isFilled) << kind;
    }
}

TEST_F(DxfImport, FramesOfLayoutsDontLieOverTheDrawing) {
    const std::string frame = "0 POLYLINE\n67 1\n66 1\n0 VERTEX\n10 0\n20 0\n0 VERTEX\n10 4\n20 3\n0 SEQEND\n"
                              "0 TEXT\n67 1\n1 Title\n40 1\n";
    ASSERT_TRUE(ReadEntities(frame + kLine + frame).Succeeded());
    ASSERT_EQ(Objects().size(), 1u);
    ExpectBounds(Objects()[0], {1, 2, 3, 5});
    ASSERT_TRUE(ReadEntities(frame).Succeeded());
    EXPECT_EQ(Objects().size(), 2u) << "without a drawing they are all that there is";
}

// Larger letters would hide the drawing.
TEST_F(DxfImport, SmallTextsStaySmall) {
    Answering({"\"Fit to single page\""}, [] {
        ReadEntities("0 LINE\n10 0\n20 0\n11 400000\n21 0\n0 TEXT\n1 4.25 m\n40 150\n10 2000\n20 10000\n");
    });
    const Bounds text = BoundsOf(Objects().at(1));
    EXPECT_LT(text.right - text.left, 0.02);
}

TEST_F(DxfImport, WhatABlockHasOnAHiddenLayerStaysHidden) {
    ASSERT_TRUE(Read(kLayers +
                     Section("BLOCKS", "0 BLOCK\n2 A\n0 LINE\n8 HIDDEN\n10 1\n11 2\n0 LINE\n8 0\n10 1\n11 2\n"
                                       "0 ENDBLK\n0 BLOCK\n2 B\n0 INSERT\n8 0\n2 A\n0 ENDBLK\n") +
                     Section("ENTITIES", "0 INSERT\n8 WALLS\n2 B\n"))
                    .Succeeded());
    const LayerRef walls = Pages().GetNthPageLayer({}, 1), hidden = Pages().GetNthPageLayer({}, 2);
    EXPECT_EQ(Pages().CountLayerObjects(walls), 1);
    EXPECT_EQ(Pages().CountLayerObjects(hidden), 1);
}

TEST_F(DxfImport, AnInsertEnlargesTextsAndWidths) {
    const auto measure = [](const std::string& scale) {
        EXPECT_TRUE(
            Read(Section("BLOCKS", "0 BLOCK\n2 A\n0 TEXT\n40 1\n1 Hi\n0 POLYLINE\n40 0.5\n41 0.5\n0 "
                                   "VERTEX\n10 0\n20 0\n0 VERTEX\n10 2\n20 0\n0 SEQEND\n0 ENDBLK\n") +
                 Section("ENTITIES", "0 INSERT\n2 A\n10 2\n20 2\n41 " + scale + "\n42 " + scale + "\n"))
                .Succeeded());
        const Bounds text = BoundsOf(host->GetMember(Objects().at(0), 0));
        FixedRect line;
        host->GetObjectDrawnBounds(host->GetMember(Objects().at(0), 1), &line);
        return std::pair(text.top - text.bottom, double(line.bottom - line.top));
    };
    const auto [height, width] = measure("1");
    const auto [quarterHeight, quarterWidth] = measure("0.25");
    EXPECT_NEAR(quarterHeight / height, 0.25, 0.02);
    EXPECT_NEAR(quarterWidth / width, 0.25, 0.05);
}

TEST_F(DxfImport, TextsAreMirrored) {
    const auto read = [](const std::string& text, const std::string& insert) {
        EXPECT_TRUE(Read(Section("BLOCKS", "0 BLOCK\n2 A\n0 TEXT\n40 1\n1 Hi\n" + text + "0 ENDBLK\n") +
                         Section("ENTITIES", "0 INSERT\n2 A\n10 4\n20 4\n" + insert))
                        .Succeeded());
        return Objects().at(0);
    };
    const auto mirrored = [](const Bounds& bounds) {
        return Bounds{8 - bounds.right, bounds.bottom, 8 - bounds.left, bounds.top};
    };
    ExpectBounds(read("50 30\n", "41 -1\n"), mirrored(BoundsOf(read("50 30\n", ""))));
    const Bounds plain = BoundsOf(read("", ""));
    ExpectBounds(read("71 2\n", ""), mirrored(plain));
    ExpectBounds(read("71 2\n", "41 -1\n"), plain);
    // Seen from behind.
    ExpectBounds(read("50 30\n230 -1\n", ""), mirrored(BoundsOf(read("50 30\n", ""))));
    ExpectBounds(read("230 -1\n", "41 -1\n"), plain);
}

TEST_F(DxfImport, TextsWithTheColorOfTheirBlockHaveThatOfTheInsertOrElseOfTheLayer) {
    const std::string text = "0 TEXT\n8 GREEN\n40 1\n1 Hi\n62 0\n";
    ASSERT_TRUE(Read(Section("TABLES", "0 TABLE\n2 LAYER\n0 LAYER\n2 GREEN\n62 3\n0 ENDTAB\n") +
                     Section("BLOCKS", "0 BLOCK\n2 A\n" + text + "0 ENDBLK\n") +
                     Section("ENTITIES", text + "0 INSERT\n2 A\n62 1\n"))
                    .Succeeded());
    const auto colorOf = [](ObjectRef object) {
        TextObjectInfo info;
        host->GetTextObjectInfo(object, &info);
        RGBColor color;
        host->ColorToRGB(static_cast<const ColorSpec*>(host->GetFillRecord(info.styles[0].fill)), &color);
        return color;
    };
    EXPECT_EQ(colorOf(Objects().at(0)).green, 0xFFFF);
    EXPECT_EQ(colorOf(host->GetMember(Objects().at(1), 0)).red, 0xFFFF);
}

TEST_F(DxfImport, EllipsesHaveTheColorOfTheirLayer) {
    ASSERT_TRUE(ReadEntities("0 ELLIPSE\n11 1\n40 0.5\n62 1\n").Succeeded());
    EXPECT_EQ(PenColor(Objects().at(0)).red, 0);
}

TEST_F(DxfImport, ALargeTextOnALargeSheetKeepsItsHeight) {
    ASSERT_TRUE(Read(Section("HEADER", "9 $LIMMAX\n10 420\n20 297\n") +
                     Section("ENTITIES", "0 TEXT\n10 20\n20 100\n40 50\n1 Title\n"))
                    .Succeeded());
    const Bounds text = BoundsOf(Objects().at(0));
    EXPECT_GT(text.top - text.bottom, 50);
    EXPECT_LT(text.top - text.bottom, 90);
    ASSERT_TRUE(Read(Section("HEADER", "9 $LIMMAX\n10 420\n20 297\n") +
                     Section("ENTITIES", "0 TEXT\n10 20\n20 100\n40 50\n1 Title\n71 2\n50 180\n"))
                    .Succeeded());
    EXPECT_NEAR(BoundsOf(Objects().at(0)).left, text.left, 0.1) << "mirrored upside down";
}

TEST_F(DxfImport, TextsFillTheRoomBetweenTheirPoints) {
    const auto read = [](const std::string& groups) {
        EXPECT_TRUE(ReadEntities("0 TEXT\n1 Some words\n40 0.25\n10 1\n20 5\n" + groups).Succeeded());
        return BoundsOf(Objects().at(0));
    };
    const Bounds fit = read("72 5\n11 7\n21 5\n"), upright = read("72 3\n11 1\n21 9\n");
    EXPECT_NEAR(fit.right - fit.left, 6, 0.1);
    EXPECT_LT(fit.top - fit.bottom, 0.5);
    EXPECT_NEAR(upright.top - upright.bottom, 4, 0.1);
    EXPECT_NEAR(upright.bottom, 5, 0.1);
}

TEST_F(DxfImport, AFontThatIsNotHereKeepsItsName) {
    const auto fontOf = [](const std::string& file) {
        EXPECT_TRUE(
            Read(Section("TABLES", "0 TABLE\n2 STYLE\n70 1\n0 STYLE\n2 A\n3 " + file + "\n0 ENDTAB\n") +
                 Section("ENTITIES", "0 TEXT\n1 a\n7 A\n"))
                .Succeeded());
        TextObjectInfo text;
        host->GetTextObjectInfo(Objects().at(0), &text);
        PascalString name;
        host->GetRequestedFontName(text.styles[0].font, name);
        return std::string(name + 1, name + 1 + name[0]);
    };
    EXPECT_EQ(fontOf("C:\\FONTS\\Rare Gothic.TTF"), "Rare Gothic");
    EXPECT_EQ(fontOf("ARIAL.ttf"), "Arial");
    EXPECT_EQ(fontOf("romans.shx"), "Arial") << "it is no font";
}

TEST_F(DxfImport, RefusesAbsurdNumbersOfCopiesBeforeMakingAny) {
    const FileOutcome outcome = Read(Section("BLOCKS", "0 BLOCK\n2 A\n" + kLine + "0 ENDBLK\n") +
                                     Section("ENTITIES", "0 INSERT\n2 A\n70 1400\n71 1400\n"));
    EXPECT_THAT(outcome.message, testing::HasSubstr("more than a million objects"));
}

TEST_F(DxfImport, LayerZeroHasItsOwnColorAndWhatDoesNotShowIsNamed) {
    ASSERT_TRUE(Read(Section("TABLES", "0 TABLE\n2 LAYER\n0 LAYER\n2 0\n62 5\n0 LAYER\n2 OFF\n62 -1\n"
                                       "0 LAYER\n2 ICE\n70 65\n62 3\n0 ENDTAB\n") +
                     Section("BLOCKS", "0 BLOCK\n2 A\n0 ENDBLK\n") +
                     Section("ENTITIES", "0 LINE\n8 OFF\n11 1\n" + kLine + "0 LINE\n8 ICE\n11 1\n" +
                                             "0 INSERT\n2 A\n66 1\n0 ATTRIB\n1 Door\n0 SEQEND\n"))
                    .Succeeded());
    EXPECT_EQ(PenColor(Objects().at(0)).blue, 0xFFFF);
    ASSERT_EQ(ShownAlerts().size(), 2u);
    EXPECT_THAT(ShownAlerts()[0].message, testing::HasSubstr("ATTRIB"));
    EXPECT_THAT(ShownAlerts()[1].message, testing::HasSubstr("will not show: ICE, OFF."));
    EXPECT_FALSE(HasFailureBeenShown());
}

TEST_F(DxfImport, BringsWhatLiesBelowThePageOntoIt) {
    ASSERT_TRUE(ReadEntities("0 LINE\n10 1\n20 -5\n11 3\n21 2\n").Succeeded());
    constexpr double kPoint = 1 / 72.0;
    ExpectBounds(Objects().at(0), {1, kPoint, 3, 7 + kPoint});
    Fixed width, height;
    hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
    EXPECT_EQ(height, Fixed(kPageHeight * 72) * kFixedOne);
}

TEST_F(DxfImport, MarksPointsAsTheHeaderSays) {
    const struct {
        int mode, lines; // and frames
    } cases[] = {{0, 0}, {1, 0}, {2, 2}, {3, 2}, {34, 3}, {66, 6}, {98, 7}};
    for (const auto& [mode, lines] : cases) {
        SCOPED_TRACE(mode);
        const std::string header = "9 $PDMODE\n70 " + std::to_string(mode) + "\n9 $PDSIZE\n40 1\n";
        ASSERT_TRUE(Read(Section("HEADER", header) +
                         Section("ENTITIES", "0 POINT\n8 DEFPOINTS\n10 1\n0 POINT\n8 Defpoints\n10 2\n"
                                             "0 POINT\n8 0\n10 4\n20 5\n"))
                        .Succeeded());
        ASSERT_EQ(Objects().size(), 1u);
        EXPECT_EQ(host->CountMembers(Objects()[0]), lines);
    }
}

TEST_F(DxfImport, TakesItsOptionsFromTheDialog) {
    const std::string arc = "0 ARC\n10 1\n20 1\n40 1\n50 0\n51 90\n";
    const struct {
        const char* answers;
        int16_t kind;
        Bounds bounds;
    } cases[] = {
        {"\"Center 0,0 Coordinates\"=yes",
         kObjKindBezier,
         {5.25, 6.5, 6.25, 7.5}}, // from the middle of the page
        {"\"Convert Arcs to Beziers\"=no", kObjKindArc, {1, 1, 2, 2}},
        {"equals=0.5", kObjKindBezier, {2, 2, 4, 4}},
        {"equals=0", kObjKindBezier, {1, 1, 2, 2}},
        {"equals=0.5 One=2", kObjKindBezier, {0.787, 0.787, 1.575, 1.575}}, // to the centimetre
        {"equals=0.5 \"Import Scale of 1:1\"", kObjKindBezier, {1, 1, 2, 2}},
    };
    for (const auto& [answers, kind, bounds] : cases) {
        SCOPED_TRACE(answers);
        Answering({answers}, [&] { EXPECT_TRUE(ReadEntities(arc).Succeeded()); });
        ASSERT_EQ(Objects().size(), 1u);
        EXPECT_EQ(host->GetObjectKind(Objects()[0]), kind);
        ExpectBounds(Objects()[0], bounds);
    }
    Answering({"Cancel"}, [&] { EXPECT_EQ(ReadEntities(arc).result, kFileCanceled); });
}

TEST_F(DxfImport, TakesTheCharactersOfOtherSystems) {
    std::string line; // of letters that are one character each
    for (int i = 0; i < 100; ++i) line += "\\U+0416";
    const struct {
        const char* header;
        std::string written, shown;
    } cases[] = {
        {"9 $ACADVER\n1 AC1032\n9 $DWGCODEPAGE\n3 ANSI_1252\n", "\xC3\xA4 \xE2\x82\xAC", "\xE4 \x80"},
        {"9 $ACADVER\n1 AC1009\n9 $DWGCODEPAGE\n3 dos850\n", "\x84 m%%253", "\xE4 m\xB2"},
        {"9 $ACADVER\n1 AC1015\n9 $DWGCODEPAGE\n3 ANSI_1252\n", "\xE4 \\U+20AC \\U+0416",
         "\xE4 \x80 \xC6"}, // in Arial CYR
        {"9 $ACADVER\n1 AC1009\n", line, std::string(100, '\xC6')},
    };
    for (const auto& [header, written, shown] : cases) {
        SCOPED_TRACE(header);
        ASSERT_TRUE(
            OpenFile(Write("\xEF\xBB\xBF" +
                           Lines(Section("HEADER", header) +
                                 Section("ENTITIES", "0 TEXT\n10 1\n20 1\n40 0.5\n1 " + written + "\n") +
                                 "0 EOF\n")))
                .Succeeded());
        EXPECT_EQ(TextOf(Objects().at(0)), shown);
    }
}

TEST_F(DxfImport, LayersKeepTheirNamesInAnyCodePage) {
    const struct {
        std::string codePage, written, name;
    } cases[] = {{"ANSI_1251", "\xD1\xF2\xE5\xED\xFB", "Стены"}, {"ANSI_1250", "\xA3\xF3\x64\x9F", "Łódź"},
                 {"dos852", "\x9D\xA2\x64\xAB", "Łódź"},         {"DOS866", "\x91\xE2\xA5\xAD\xEB", "Стены"},
                 {"ANSI_1252", "K\xFC\x63he", "K\xFC\x63he"},    {"ANSI_1252", "\\U+0416", "Ж"}};
    for (const auto& [codePage, written, name] : cases) {
        ASSERT_TRUE(
            OpenFile(Write(Lines(
                         Section("HEADER", "9 $ACADVER\n1 AC1015\n9 $DWGCODEPAGE\n3 " + codePage + '\n') +
                         Section("ENTITIES", "0 LINE\n8 " + written + "\n10 1\n20 1\n11 2\n") + "0 EOF\n")))
                .Succeeded());
        EXPECT_THAT(LayerNames(), testing::Contains(name));
    }
}

TEST_F(DxfImport, KeepsJapaneseLetters) {
    hostGlobals->doubleByteSystem = 1;
    const std::string written = "\x93\x8C\x8B\x9E\x81\x41 \x81\x75%%%"; // with bytes of old symbols
    ASSERT_TRUE(ReadEntities("0 TEXT\n10 1\n20 1\n40 0.5\n1 " + written + "\n").Succeeded());
    EXPECT_EQ(TextOf(Objects().at(0)), "\x93\x8C\x8B\x9E\x81\x41 \x81\x75%");
    ASSERT_TRUE(ReadEntities("0 TEXT\n10 1\n20 1\n40 0.5\n1 45%%d %%p\n").Succeeded());
    EXPECT_EQ(TextOf(Objects().at(0)), "45\xB0 \xB1") << "signs of western fonts";
    for (const auto& [codePage, letters, shown] :
         {std::tuple("ANSI_1252", "M\xFCller \\U+6771", "M\xFCller \x93\x8C"),
          std::tuple("ANSI_932", "\x93\x8C", "\x93\x8C")}) {
        const std::string header = "9 $ACADVER\n1 AC1006\n9 $DWGCODEPAGE\n3 " + std::string(codePage) + '\n';
        const std::string entities = "0 TEXT\n10 1\n20 1\n40 0.5\n1 " + std::string(letters) + '\n';
        ASSERT_TRUE(
            OpenFile(Write(Lines(Section("HEADER", header) + Section("ENTITIES", entities) + "0 EOF\n")))
                .Succeeded());
        EXPECT_EQ(TextOf(Objects().at(0)), shown) << codePage;
    }
}

// Programs that measure text tell where it starts, others write its alignment point there.
TEST_F(DxfImport, AlignsTexts) {
    const auto read = [](double x, double y, const std::string& groups) {
        const std::string start = "10 " + std::to_string(x) + "\n20 " + std::to_string(y) + "\n";
        EXPECT_TRUE(ReadEntities("0 TEXT\n1 12.00\n40 0.5\n" + start + groups).Succeeded());
        return Objects().at(0);
    };
    const Bounds plain = BoundsOf(read(4, 5, ""));
    ExpectBounds(read(4, 5, "72 2\n"), plain); // without an alignment point
    const double width = plain.right - plain.left;
    const struct {
        const char* alignment;
        double left, down; // of the alignment point: where the text starts
    } cases[] = {
        {"72 1\n", width / 2, 0},          {"72 2\n", width, 0},     {"72 4\n", width / 2, 0.25},
        {"72 1\n73 2\n", width / 2, 0.25}, {"72 0\n73 3\n", 0, 0.5},
    };
    for (const auto& [alignment, left, down] : cases)
        for (const bool isUpright : {false, true}) {
            const std::string angle = isUpright ? "50 90\n" : "";
            SCOPED_TRACE(alignment + angle);
            const double x = isUpright ? 4 + down : 4 - left, y = isUpright ? 5 - left : 5 - down;
            const Bounds expected = BoundsOf(read(x, y, angle));
            ExpectBounds(read(x, y, "11 4\n21 5\n" + angle + alignment), expected);
            ExpectBounds(read(4, 5, "11 4\n21 5\n" + angle + alignment), expected);
        }
}

TEST_F(DxfImport, DecodesTexts) {
    const struct {
        const char* written;
        const char* shown;
    } cases[] = {{"45%%d", "45\xB0"},
                 {"45%%176", "45\xB0"},
                 {"%%p0.5", "\xB1"
                            "0.5"},
                 {"%%c20", "\xD8"
                           "20"},
                 {"100%%%", "100%"},
                 {"%%C20 %%D", "\xD8"
                               "20 \xB0"},
                 {"AB%%uCD%%uEF", "ABCDEF"}};
    for (const auto& [written, shown] : cases) {
        ASSERT_TRUE(ReadEntities("0 TEXT\n10 1\n20 1\n40 0.5\n1 " + std::string(written) + "\n").Succeeded());
        ASSERT_EQ(Objects().size(), 1u);
        EXPECT_EQ(TextOf(Objects()[0]), shown);
    }
}

struct DxfScenes : SceneTest {
    DxfScenes() : SceneTest({"DXF"}) {}
};

TEST_F(DxfScenes, APageStaysAsItIsWhenADrawingIsPlacedInARectangleOfIt) {
    Play("new 300,200\n place Samples/plan.dxf 10,10 100,100\n undo\n redo");
    Fixed width, height;
    hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
    EXPECT_EQ(width, 300 * kFixedOne);
    EXPECT_EQ(height, 200 * kFixedOne);
}

TEST_F(DxfScenes, APageKeepsItsSize) {
    Play("new 595,842\n line 60,60 200,200\n save out.dxf\n open \"" + Written("out.dxf") + "\"");
    Fixed width, height;
    hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
    EXPECT_NEAR(double(width) / kFixedOne, 595, 0.1);
    EXPECT_NEAR(double(height) / kFixedOne, 842, 0.1);
}

TEST_F(DxfScenes, AVeryLongLineComesBackWhole) {
    std::string line, found;
    for (int i = 0; i < 3000; ++i) line += "м²"; // two character sets
    Play("new 30000,300\n text 20,50 \"" + line + "\"\n save out.dxf\n open \"" + Written("out.dxf") + '"');
    const auto page = MakeReport().pages[0];
    for (const auto& object : page.objects) found += object.text.value_or("");
    EXPECT_TRUE(found == line);
}
} // namespace
