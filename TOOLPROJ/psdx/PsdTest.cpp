#include "Core/API/ImageDocs.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::HasSubstr;

namespace {
std::string Short(int value) {
    return {char(value >> 8), char(value)};
}
std::string Long(int value) {
    return Short(value >> 16) + Short(value);
}
std::string Sized(const std::string& bytes) {
    return Long(int(bytes.size())) + bytes;
}
std::string Rect(int top, int left, int bottom, int right) {
    return Long(top) + Long(left) + Long(bottom) + Long(right);
}
std::string Raw(int count, int value) {
    return Short(0) + std::string(size_t(count), char(value));
}

struct Layer {
    std::string rectangle;
    std::vector<std::pair<int, std::string>> channels;
    std::string mask = "", more = "";
    char flags = 0;
};

// Grey, 100 pixels a side; merged it is 50 all over.
struct File {
    int version = 1, depth = 8;
    std::string resources, merged = Raw(10000, 50);
    std::vector<Layer> layers;
    int side = 100, channels = 1;

    std::string Bytes() const {
        std::string records = Short(-int(layers.size())), data;
        for (const Layer& layer : layers) {
            records += layer.rectangle + Short(int(layer.channels.size()));
            for (const auto& [id, bytes] : layer.channels)
                records += Short(id) + Long(int(bytes.size())), data += bytes;
            records += "8BIMnorm\xff\0"s + layer.flags + '\0' +
                       Sized(Sized(layer.mask) + Long(0) + "\3Sky" + layer.more);
        }
        return "8BPS" + Short(version) + std::string(6, 0) + Short(channels) + Long(side) + Long(side) +
               Short(depth) + Short(1) + Long(0) + Sized(resources) +
               Sized(layers.empty() ? "" : Sized(records + data) + Long(0)) + merged;
    }
};

// A square from a quarter to three quarters, after records that aren't subpaths.
std::string ClippingPath() {
    std::string path = Short(6) + std::string(24, 0) + Short(8) + std::string(24, 0) + Short(0) + Short(400) +
                       std::string(22, 0);
    for (const auto& [v, h] : {std::pair{1, 1}, {1, 3}, {3, 3}, {3, 1}}) {
        const std::string point = Long(v << 22) + Long(h << 22);
        path += Short(2) + point + point + point;
    }
    return "8BIM" + Short(2000) + "\1P" + Sized(path) + "8BIM" + Short(2999) + Short(0) + Sized("\1P");
}

struct PsdTest : SceneTest {
    PsdTest() : SceneTest({"psdx"}) {}

    std::string Save(const std::string& bytes) {
        std::ofstream(Written("in.psd"), std::ios::binary) << bytes;
        return Written("in.psd");
    }
    std::string Load(const std::string& name) {
        std::ifstream file(Written(name), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    static int Grey(double x, double y) { return PixelAt(x, y) & 0xff; }

    const Layer ground{Rect(0, 0, 100, 100), {{0, Raw(10000, 100)}}};
};

TEST_F(PsdTest, LayersAreCutMaskedAndPassedOver) {
    File file;
    file.layers = {
        ground,
        // Half outside, with the longer mask record of later files and their second mask.
        {Rect(-50, 0, 50, 100),
         {{0, Raw(10000, 0)}, {-2, Raw(2500, 255)}, {-3, Raw(7, 0)}},
         Rect(0, 50, 50, 100) + std::string(20, 0)},
        // A mask that is switched off.
        {Rect(0, 0, 100, 50), {{0, Raw(5000, 30)}, {-2, Raw(5000, 0)}}, Rect(0, 0, 100, 50) + "\0\2\0\0"s},
        {Rect(0, 0, 100, 100), {{0, Raw(10000, 9)}}, "", "8BIMnvrt" + Long(0)},
        {Rect(200, 200, 210, 210), {{0, Raw(100, 9)}}},
        {Rect(0, 0, -5, 70000), {{0, Raw(3, 9)}}}};
    Play("open " + Save(file.Bytes()));
    ASSERT_EQ(Objects().size(), 1u);
    ASSERT_EQ(host->CountMembers(Objects()[0]), 3);
    EXPECT_EQ(BoundsOf(host->GetMember(Objects()[0], 1)), (SceneBounds{0, 0, 100, 50}));
    EXPECT_EQ(Grey(75, 25), 0);
    EXPECT_EQ(Grey(25, 25), 30);
    EXPECT_EQ(Grey(75, 75), 100);
}

TEST_F(PsdTest, TheUserChoosesLayersOrTheMergedImage) {
    File file;
    file.layers = {ground, {Rect(0, 0, 100, 100), {{0, Raw(10000, 0)}}, "", "", 2}};
    const std::string path = Save(file.Bytes());
    Play("open " + path + " \"Load into separate Orvane layers\"=yes");
    EXPECT_EQ(hostGlobals->hostServices->pages->CountPageLayers({}), 3);
    EXPECT_EQ(Grey(50, 50), 100) << "the second layer is hidden";
    Play("open " + path + " \"Load merged result\"=yes");
    EXPECT_EQ(Grey(50, 50), 50);
}

TEST_F(PsdTest, HiddenLayersAreLeftOutOfAGroup) {
    const Layer hidden{Rect(0, 0, 100, 100), {{0, Raw(10000, 0)}}, "", "", 2};
    File file;
    file.layers = {ground, hidden, hidden};
    Play("open " + Save(file.Bytes()));
    EXPECT_EQ(Grey(50, 50), 100);
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("2 hidden layers were left out"));
    file.layers = {hidden};
    Play("open " + Save(file.Bytes()));
    EXPECT_EQ(Grey(50, 50), 50) << "the merged image";
}

TEST_F(PsdTest, WhatAMaskOrAGroupHidesStaysHidden) {
    const auto mark = [](int kind, char flags) {
        return Layer{Rect(0, 0, 0, 0), {}, "", "8BIMlsct" + Sized(Long(kind)), flags};
    };
    const Layer black{Rect(0, 0, 50, 100), {{0, Raw(5000, 0)}}};
    File file;
    file.layers = {
        ground,     {Rect(50, 0, 100, 100), {{0, Raw(5000, 0)}, {-2, Short(0)}}, Rect(0, 0, 0, 0) + Long(0)},
        mark(3, 0), mark(3, 0),
        black,      mark(1, 0),
        black,      mark(2, 2)};
    file.resources =
        "8BIM" + Short(1057) + Short(0) + Sized(Long(1) + std::string(2, 0)); // without a merged image
    for (const char* choice : {"Load into separate Orvane layers", "Load merged result"}) {
        Play("open " + Save(file.Bytes()) + " \"" + choice + "\"=yes");
        EXPECT_EQ(Grey(50, 25), 100) << choice;
        EXPECT_EQ(Grey(50, 75), 100) << choice;
    }
}

TEST_F(PsdTest, BothOpacitiesOfALayerCount) {
    File file;
    file.layers = {ground,
                   {Rect(0, 0, 100, 100), {{0, Raw(10000, 0)}}, "", "8BIMiOpa" + Sized("\x33\0\0\0"s)}};
    Play("open " + Save(file.Bytes()) + " \"Load into separate Orvane objects\"=yes");
    EXPECT_EQ(Grey(50, 50), 80);
}

TEST_F(PsdTest, TheMergedImageIsTakenForWhatTheFileSaysThatItIs) {
    const std::string merged = " \"Load merged result\"=yes", version = "8BIM" + Short(1057) + Short(0),
                      resolution = Long(72 << 16) + Long(0);
    File file;
    file.channels = 2;
    file.merged += std::string(10000, 0);
    file.resources = "8BIM" + Short(1005) + Short(0) + Sized(resolution + resolution);
    Play("open " + Save(file.Bytes()));
    EXPECT_EQ(Grey(50, 50), 50) << "a saved selection hides nothing, and units may lack";
    file.layers = {ground, ground};
    Play("open " + Save(file.Bytes()) + merged);
    EXPECT_EQ(Grey(50, 50), 255) << "a negative count of layers makes it the transparency";
    file.resources = version + Sized(Long(1) + "\0\0"s);
    Play("open " + Save(file.Bytes()) + merged);
    EXPECT_EQ(Grey(50, 50), 100) << "there is none";
}

TEST_F(PsdTest, TheMergedImageLiesOverWhiteWhoeverWroteIt) {
    const std::string selection(10000, 7);
    File file;
    file.channels = 3;
    file.layers = {ground, ground};
    for (const auto& [written, seen] : {std::pair{200, 200}, {50, 152}}) {
        file.merged = Raw(10000, char(written)) + std::string(10000, '\x80') + selection;
        Play("open " + Save(file.Bytes()) + " \"Load merged result\"=yes\n save out.psd");
        EXPECT_EQ(Grey(50, 50), seen) << written;
        EXPECT_TRUE(Load("out.psd").ends_with(selection)) << written;
    }
}

TEST_F(PsdTest, RunLengthsStayWithinTheirRow) {
    File file;
    file.merged = Short(1);
    for (int row = 0; row < 100; ++row) file.merged += Short(6);
    for (int row = 0; row < 100; ++row) file.merged += "\x80\x01\x0a\x14\x81\x1e";
    Play("open " + Save(file.Bytes()));
    const RgbImage image = ReadImage(PaintImageOf(Objects()[0]));
    for (const auto& [pixel, value] : {std::pair{0u, 10}, {1u, 20}, {99u, 30}, {100u, 10}, {9999u, 30}})
        EXPECT_EQ(image.pixels[pixel * 3], value);
}

TEST_F(PsdTest, SaysWhyAFileIsRefused) {
    const std::pair<std::string, const char*> cases[] = {
        {File{2, 8, "", "", {}}.Bytes(), "large documents"},
        {File{1, 16, "", "", {}}.Bytes(), "16 or 32 bits"},
        {File{1, 32, "", "", {}}.Bytes(), "16 or 32 bits"},
        {File{1, 8, "", Short(2) + std::string(20000, 0), {}}.Bytes(), "compression"},
        {File{1, 8, "", "", {{ground.rectangle, {{0, Short(3) + std::string(900, 0)}}}}}.Bytes(),
         "compression"},
        {File{1, 8, "", "", {2, {Rect(0, 0, 30000, 30000), {{0, ""}}}}, 30000}.Bytes(), "too large together"},
        {File{}.Bytes().substr(0, 5000), "cut short"}};
    for (const auto& [bytes, reason] : cases) {
        EXPECT_THAT(PlaceFile(Save(bytes)).message, HasSubstr(reason));
        EXPECT_TRUE(Objects().empty());
    }
}

TEST_F(PsdTest, AClippingPathComesInAndGoesOut) {
    File file;
    file.resources = ClippingPath();
    const auto expectClipped = [] {
        EXPECT_EQ(Grey(50, 50), 50);
        EXPECT_EQ(Grey(15, 50), 255);
    };
    Play("open " + Save(file.Bytes()));
    expectClipped();
    Play("select all\nmenu Ungroup\nselect none\nselect 30,30");
    expectClipped();
    Play("answer " + Written("out.psd") + "\nmenu \"Export Image > Photoshop\"\nopen " + Written("out.psd"));
    expectClipped();
}

TEST_F(PsdTest, PathsLieOverTheLayersThatAreSeen) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    File file;
    file.layers = {ground, ground, {Rect(0, 0, 100, 100), {{0, Raw(10000, 0)}}, "", "", 2}};
    file.resources = ClippingPath();
    const std::string choices = "\"Load into separate Orvane layers\"=yes \"Load all\"=yes";
    Play("open " + Save(file.Bytes()) + ' ' + choices);
    EXPECT_LT(Grey(25, 50), 100) << "the left side of the square";
    EXPECT_EQ(Grey(50, 50), 100);
    Play("new 100,100\nanswer " + Save(file.Bytes()) + "\nanswer " + choices +
         "; press OK\nmenu \"Acquire Image > Photoshop\"");
    EXPECT_EQ(UndoText(), "Undo Acquire Image");
    EXPECT_EQ(pages.CountPageLayers({}), 4);
    EXPECT_TRUE(pages.GetCurrentLayer() == pages.GetNthPageLayer({}, 1));
    EXPECT_LT(Grey(25, 50), 100);
    Play("undo\nredo");
    EXPECT_LT(Grey(25, 50), 100);
}

TEST_F(PsdTest, LayersHaveTheirNamesInUnicode) {
    const std::string other = "8BIMlyid" + Sized(Long(1));
    File file;
    for (const std::string& name : {Long(3) + "\4\x24\4\x3E\4\x3D"s, Long(9) + "\0K"s, ""s})
        file.layers.push_back({Rect(0, 0, 100, 100),
                               {{0, Raw(10000, 0)}},
                               "",
                               other + (name.empty() ? "" : "8BIMluni" + Sized(name))});
    Play("open " + Save(file.Bytes()) + " \"Load into separate Orvane layers\"=yes");
    std::vector<std::string> names;
    const Report report = MakeReport();
    for (const ReportedLayer& layer : report.pages.at(0).layers) names.push_back(layer.name);
    EXPECT_THAT(names, testing::IsSupersetOf({"Фон", "K", "Sky"}));
}

TEST_F(PsdTest, ATurnedPictureIsWrittenAsItLies) {
    File file;
    file.merged = Short(0);
    for (int row = 0; row < 100; ++row) file.merged += std::string(100, char(row));
    Play("open " + Save(file.Bytes()) + "\nselect all\nanswer 90\nmenu Turn...\nanswer " +
         Written("out.psd") + "\nmenu \"Export Image > Photoshop\"\nopen " + Written("out.psd"));
    EXPECT_EQ(Grey(20, 50), 20);
    EXPECT_EQ(Grey(20, 90), 20);
    EXPECT_EQ(Grey(80, 50), 80);
}

TEST_F(PsdTest, PathsFitAPictureThatEndsBetweenTwoPoints) {
    File file; // 28.8 points wide
    const std::string resolution = Long(250 << 16) + Short(1) + Short(1);
    file.resources = "8BIM" + Short(1005) + Short(0) + Sized(resolution + resolution) + ClippingPath();
    Play("open " + Save(file.Bytes()));
    FixedRect path;
    host->GetObjectPlacedBounds(host->GetMember(Objects()[0], 1), &path);
    EXPECT_NEAR(path.left / 65536.0, 7.2, 0.01);
    EXPECT_NEAR(path.bottom / 65536.0, 21.6, 0.01);
}

TEST_F(PsdTest, HalfTransparentColoursAndTheMaskAreWrittenAsTheyCame) {
    File file;
    file.side = 3;
    file.layers = {{Rect(0, 0, 3, 3),
                    {{0, Raw(9, 0)}, {-1, Raw(9, 128)}, {-2, Raw(9, 77)}},
                    Rect(0, 0, 3, 3) + Long(0)}};
    Play("open " + Save(file.Bytes()) + "\nsave out.psd");
    // After the odd channels comes a filling byte, then no global mask, then what shows on white.
    EXPECT_THAT(Load("out.psd"), testing::EndsWith("\7Layer 1" + Raw(9, 0) + Raw(9, 128) + Raw(9, 77) + '\0' +
                                                   Long(0) + Raw(9, 216)));
    Play("open " + Written("out.psd") + " \"Load merged result\"=yes");
    EXPECT_EQ(Grey(1, 1), 216);
    EXPECT_EQ(ReadImage(PaintImageOf(Objects()[0])).opacity[0], 128) << "the merged image has none";
}

TEST_F(PsdTest, APictureKeepsItsMaskWithoutATransparencyChannel) {
    File file;
    file.side = 3;
    file.layers = {{Rect(0, 0, 3, 3), {{0, Raw(9, 0)}, {-2, Raw(9, 77)}}, Rect(0, 0, 3, 3) + Long(0)}};
    Play("open " + Save(file.Bytes()) + "\nsave out.psd");
    EXPECT_TRUE(ShownAlerts().empty());
    EXPECT_THAT(Load("out.psd"), testing::EndsWith("\7Layer 1" + Raw(9, 0) + Raw(9, 255) + Raw(9, 77) + '\0' +
                                                   Long(0) + Raw(9, 178)));
}

TEST_F(PsdTest, AcquiredFilesLieStaggeredAndAreUndoneTogether) {
    const std::string path = Save(File{}.Bytes());
    Play("answer " + path + " " + path + "\nmenu \"Acquire Image > Photoshop\"");
    ASSERT_EQ(Selected().size(), 2u);
    const SceneBounds first = BoundsOf(Objects()[0]);
    EXPECT_EQ(BoundsOf(Objects()[1]),
              (SceneBounds{first.left + 15, first.top + 15, first.right + 15, first.bottom + 15}));
    Play("undo");
    EXPECT_TRUE(Objects().empty());
    Play("redo");
    EXPECT_EQ(BoundsOf(Objects()[0]), first);
}

TEST_F(PsdTest, AcquiredLayersGoWithUndoAndComeBack) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    File file;
    file.layers = {ground, {Rect(0, 0, 100, 100), {{0, Raw(10000, 0)}}, "", "", 2}};
    Play("answer " + Save(file.Bytes()) +
         "\nanswer \"Load into separate Orvane layers\"=yes; press OK\nmenu \"Acquire Image > Photoshop\"");
    ASSERT_EQ(pages.CountPageLayers({}), 3);
    const auto acquired = MakeReport().pages;
    for (int round = 0; round < 2; ++round) {
        Play("undo");
        EXPECT_EQ(pages.CountPageLayers({}), 1);
        EXPECT_TRUE(Objects().empty());
        Play("redo");
        EXPECT_EQ(MakeReport().pages, acquired);
        EXPECT_EQ(Grey(50, 50), 100) << "the second layer is hidden";
    }
}

TEST_F(PsdTest, AFailedExportKeepsTheFileThatWasThere) {
    EXPECT_THAT(SaveFile(Save("before")).message, HasSubstr("no exportable objects"));
    EXPECT_EQ(Load("in.psd"), "before");
    Play("oval 10,10 50,50\n page new");
    EXPECT_THAT(SaveFile(Save("before")).message, HasSubstr("no exportable objects"));
}
} // namespace
