// Documents are written and read again.
#include "Core/API/GradientSuite.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "TOOLPROJ/legacydoc/Tests/Fixture.h"

#include <array>
#include <cstdlib>
#include <span>

namespace {
using testing::ElementsAre;
using OutAndIn = LegacyTest;

ObjectRef AddShape(int16_t kind, FixedRect points) {
    const ObjectRef object = host->NewObject();
    const FixedRect frame{points.top << 16, points.left << 16, points.bottom << 16, points.right << 16};
    host->SetObjectKind(kind, object);
    host->SetObjectFrame(object, &frame);
    return object;
}

void ExpectSameLook(const std::vector<uint32_t>& before, const std::vector<uint32_t>& after) {
    ASSERT_EQ(after.size(), before.size());
    int differing = 0;
    for (size_t i = 0; i < after.size(); ++i)
        for (const int shift : {0, 8, 16})
            differing += std::abs(int(after[i] >> shift & 0xff) - int(before[i] >> shift & 0xff)) > 40;
    EXPECT_LT(differing, 200); // at the edges of letters
}

TEST_F(OutAndIn, ShapesKeepTheirOutlinesGroupsAndLooks) {
    Play("fill #e04020\n pen #2040c0 3\n rectangle 20.25,20 120,80.5\n oval 140,20 240,80\n line 300,80 "
         "260,20\n"
         "polygon 20,100 120,110 60,180 20,100\n curve 140,100 190,170 240,100\n"
         "select 70,50 190,50\n menu Group\n select none\n pen none\n fill green\n rectangle 400,20 450,60");
    const ObjectRef rounded = AddShape(kObjKindRoundRect, {200, 20, 280, 120});
    host->SetRoundRectRadii(rounded, 10 << 16, 20 << 16);
    Play("select none\n pen black 2");
    const ObjectRef arc = AddShape(kObjKindArc, {200, 140, 250, 240});
    host->SetArcAngles(arc, -90 * kFixedOne, 180 * kFixedOne);
    const DashRecord dash{kFixedOne, 2, 0, {8 << 16, 3 << 16}};
    for (const ObjectRef dashed : {arc, AddShape(kObjKindLine, {300, 20, 310, 200})})
        host->SetObjectDash(dashed, &dash);
    Play("select none");
    Redraw();
    const Report before = MakeReport();
    const std::vector<uint32_t> pixels = ViewPixels();
    GoOutAndIn();
    EXPECT_EQ(MakeReport().pages[0].objects, before.pages[0].objects);
    // Ends and corners of lines are the file's own.
    const std::vector<uint32_t> after = ViewPixels();
    ASSERT_EQ(after.size(), pixels.size());
    int differing = 0;
    for (size_t i = 0; i < after.size(); ++i) differing += after[i] != pixels[i];
    EXPECT_LT(differing, 400);
    EXPECT_EQ(PixelAt(70, 50), 0xe04020u);
    EXPECT_EQ(PixelAt(70, 20), 0x2040c0u);
    // The ends of a line's strokes are round there, and reach into the gaps.
    for (const auto& [dashed, gap] : {std::pair(Objects().rbegin()[0], 5), {Objects().rbegin()[1], 3}}) {
        LineStyleDescription style;
        host->GetLineStyleDescription(host->GetObjectLineStyle(dashed), &style);
        EXPECT_TRUE(style.hasDash && style.dash.count == 2 && style.dash.lengths[1] == gap << 16);
        host->DisposeLineStyleDescription(&style);
    }
}

TEST_F(OutAndIn, ChosenLayersAreWrittenAloneAndPagesLieOnEachOther) {
    Play("new 300,200\n fill red\n rectangle 10,10 90,90\n layer new Doors\n rectangle 100,10 190,90\n page "
         "new\n"
         "layer new Doors\n rectangle 200,10 290,90\n page 1\n layer 1\n layer hide\n select none");
    const auto seen = [] {
        Redraw();
        std::string colours;
        for (const int x : {50, 150, 250}) colours += PixelAt(x, 50) == 0xff0000u ? 'r' : '-';
        return colours;
    };
    const Report before = MakeReport();
    Play("save out.zvs layers=doors");
    EXPECT_EQ(MakeReport().pages, before.pages);
    EXPECT_EQ(seen(), "-r-");
    ASSERT_FALSE(ShownAlerts().empty());
    EXPECT_THAT(ShownAlerts().back().message, testing::HasSubstr("one page"));
    Play("save all.zvs layers=1\n open all.zvs");
    EXPECT_EQ(seen(), "r--");
    Play("open out.zvs");
    EXPECT_EQ(seen(), "-rr");
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    int layers = 0;
    for (int32_t i = pages.CountPageLayers({}); i > 0; --i) {
        const LayerRef layer = pages.GetNthPageLayer({}, i);
        layers += !pages.IsGridLayer(layer) && !pages.IsGuideLayer(layer);
    }
    EXPECT_EQ(layers, 2) << "the others aren't in the file at all";
}

TEST_F(OutAndIn, WhatIsTransparentShowsNothingOfOtherPages) {
    Play(
        "new 300,200\n pen none\n fill black\n rectangle 0,0 300,200\n page new\n fill red\n rectangle 50,50 "
        "150,150");
    host->SetSelectionOpacity(128);
    Play("select none");
    const uint32_t before = PixelAt(100, 100);
    GoOutAndIn();
    EXPECT_EQ(PixelAt(100, 100), before);
}

TEST_F(OutAndIn, ATurnedShapeBecomesAPolygonAndHolesStayOpen) {
    Play("fill red\n rectangle 100,100 200,140");
    const ZVFixedPoint centre{120 << 16, 150 << 16};
    host->RotateObject(Objects()[0], 90 << 16, &centre);
    const ObjectRef ring = AddShape(kObjKindComposite, {});
    for (const FixedRect& frame : {FixedRect{300, 100, 400, 200}, {330, 130, 370, 170}})
        hostGlobals->hostServices->groups->InsertGroupMember(ring, AddShape(kObjKindOval, frame), -1);
    GoOutAndIn();
    EXPECT_THAT(Kinds(), ElementsAre("polygon", "group")); // the ring's area, and its outlines
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{130, 70, 170, 170}));
    EXPECT_EQ(PixelAt(115, 350), 0xff0000u);
    EXPECT_EQ(PixelAt(150, 350), 0xffffffu);
}

struct FlowChart : LegacyTest {
    FlowChart() : LegacyTest({"legacydoc", "draftshapes", "connectors", "pathtext", "textkit", "Gradient"}) {}
};

TEST_F(FlowChart, BoxesAndArrowsComeBackInOnePieceAndCanBeDragged) {
    Play("fill yellow\n pen black 2\n tool Decision\n drag 20,20 120,80\n pen black 2 End\n"
         "tool \"Smart Lines: Basic\"\n drag 200,50 300,50\n select none");
    GoOutAndIn();
    EXPECT_THAT(Kinds(), testing::UnorderedElementsAre("curve", "group"));
    Play("drag 70,50 70,150\n drag 250,50 250,150\n select none");
    for (const int x : {70, 295}) {
        EXPECT_EQ(PixelAt(x, 50), 0xffffffu) << x;
        EXPECT_NE(PixelAt(x, 150), 0xffffffu) << x;
    }
    EXPECT_EQ(PixelAt(70, 150), 0xffff00u);
    EXPECT_NE(PixelAt(21, 150), 0xffffffu); // its outline came along
}

TEST_F(FlowChart, WordsGoWithTheirShapeOrPath) {
    Play("fill yellow\n tool \"Cloud Callout\"\n drag 20,20 220,140\n type Hello\n key escape\n text 250,50 "
         "Other\n tool ARRW");
    ASSERT_THAT(Kinds(), ElementsAre("Tech", "text", "text"));
    GoOutAndIn();
    EXPECT_THAT(Kinds(), ElementsAre("group", "text"));

    Play("new\n tool \"Cloud Callout\"\n drag 20,20 220,140\n type Hello\n key escape\n rectangle 250,50 "
         "300,90\n select all\n menu \"Object > Group\"");
    GoOutAndIn();
    Play("select all\n menu Ungroup");
    EXPECT_THAT(Kinds(), ElementsAre("group", "rectangle"));

    // Also when the text was there first.
    for (const char* command : {"Inside Shape", "Bind Text"}) {
        Play("new\n text 50,50 Round\n fill none\n oval 200,50 300,150\n select all\n menu \"" +
             std::string(command) + "\"\n key escape");
        GoOutAndIn();
        EXPECT_THAT(Kinds(), ElementsAre("group")) << command;
    }
}

TEST_F(FlowChart, EachAreaOfAShapeWithAGradientKeepsItsColour) {
    ZVGradientColor stops[2] = {};
    for (ZVGradientColor& stop : stops) host->MakeColorFromRGB({0, 0, 0xFFFF}, &stop.color);
    stops[1].position = kFixedOne;
    const AttributeRef gradient = SuiteOf<GradientSuite>(GradientSuite::kName)
                                      ->MakeGradientFillFromStops(stops, 2, kGradientDirectional, nullptr, 0);
    for (const std::string tool : {"Magnetic Disk", "Shadowed Star"}) {
        Play("new\n fill yellow\n tool \"" + tool + "\"\n drag 20,20 180,180\n tool ARRW\n select none");
        host->AssignObjectFill(Objects()[0], gradient);
        Redraw();
        const std::vector<uint32_t> before = ViewPixels();
        GoOutAndIn();
        ExpectSameLook(before, ViewPixels());
    }
    host->ReleaseAttribute(gradient);
}

TEST_F(OutAndIn, TextsKeepTheirStylesLinesAndAngle) {
    Play("tool TEXT\n drag 50,50 150,120\n type \"Several words that take three lines or so\"\n key "
         "shift+home\n"
         "fill red\n key escape\n text 200,300 \"Turned\"");
    const ZVFixedPoint pivot{250 << 16, 100 << 16};
    host->RotateObject(Objects()[1], 30 << 16, &pivot);
    Play("select none");
    const SceneBounds turned = BoundsOf(Objects()[1]);
    const ReportedObject framed = MakeReport().pages[0].objects[0];
    GoOutAndIn();
    ASSERT_THAT(Kinds(), ElementsAre("text", "text"));
    EXPECT_EQ(MakeReport().pages[0].objects[0], framed);
    EXPECT_EQ(BoundsOf(Objects()[1]), turned);
    TextObjectInfo text;
    host->GetTextObjectInfo(Objects()[0], &text);
    ASSERT_EQ(text.runs->runCount, 2);
    const TextStyle& last = text.styles[text.runs->runs[1].style];
    RGBColor color;
    host->ColorToRGB(static_cast<const ColorSpec*>(host->GetFillRecord(last.fill)), &color);
    EXPECT_TRUE(color.red == 0xFFFF && color.green == 0);
    EXPECT_EQ(last.kerning, 0);

    Play("new\n tool TEXT\n click 20,20\n type one\n key escape");
    const double narrow = BoundsOf(Objects()[0]).right;
    GoOutAndIn();
    Play("tool TEXT\n click 25,27\n key end\n type \" two three\"\n key escape");
    EXPECT_GT(BoundsOf(Objects()[0]).right, narrow + 20) << "a text that was begun with a click grows";
}

TEST_F(OutAndIn, ATextsFrameStandsBesideIt) {
    Play("text 50,50 \"Framed\"");
    const AttributeRef line = host->GetCurrentLineStyle();
    host->AssignObjectPen(Objects()[0], hostGlobals->blackFill);
    host->AssignObjectLineStyle(Objects()[0], line);
    host->ReleaseAttribute(line);
    const SceneBounds bounds = BoundsOf(Objects()[0]);
    GoOutAndIn();
    ASSERT_THAT(Kinds(), ElementsAre("group"));
    EXPECT_EQ(host->GetObjectKind(host->GetMember(Objects()[0], 0)), kObjKindText);
    EXPECT_EQ(BoundsOf(host->GetMember(Objects()[0], 1)), bounds);
}

TEST_F(OutAndIn, TextsStayWhereTheirInsetsPutThem) {
    Play("text 20,20 \"Some words\"\n text 20,120 \"Turned words\"\n answer 30\n menu Turn...\n select none");
    for (const ObjectRef text : Objects()) host->SetTextInsets(text, 20 << 16, 20 << 16, 10 << 16, 10 << 16);
    Redraw();
    const std::vector<uint32_t> before = ViewPixels();
    GoOutAndIn();
    ExpectSameLook(before, ViewPixels());
    for (const ObjectRef text : Objects()) EXPECT_EQ(host->GetObjectKind(text), kObjKindText);
}

TEST_F(OutAndIn, ParagraphsStayAsTheyAreSet) {
    Play("tool TEXT\n drag 50,50 350,200\n type \"Title\\nSome words behind an indent that run over into a "
         "second "
         "line\\nLast\"");
    TextRecord& text = *hostGlobals->currentView->text;
    ParagraphFormat format{};
    const auto apply = [&](int32_t position, uint32_t mask) {
        host->SetTextSelection(position, position, &text);
        host->ApplyParagraphFormat(&text, mask, &format);
    };
    format.justification = kAlignRight;
    apply(2, kParaJustification);
    format.firstIndent = 40 * kFixedOne;
    format.leftIndent = 20 * kFixedOne;
    format.spaceBefore = 15 * kFixedOne;
    apply(10, kParaFirstIndent | kParaLeftIndent | kParaSpaceBefore);
    host->RelayoutText(&text);
    Play("key escape\n select none");
    Redraw();
    const std::vector<uint32_t> pixels = ViewPixels();
    GoOutAndIn();
    EXPECT_TRUE(ViewPixels() == pixels);
}

TEST_F(OutAndIn, ImagesKeepTheirPixels) {
    const auto* const paint = SuiteOf<PaintObjectSuite>("KTR ZV Paint Object Suite");
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const auto colorsOf = [&](ImageRef image) {
        std::vector<int> levels;
        for (int i = 0; i < 6; ++i) {
            const ColorSpec color = images.GetImageDocPixelColor(image, i % 3, i / 3);
            RGBColor rgb;
            host->ColorToRGB(&color, &rgb);
            levels.insert(levels.end(), {rgb.red >> 8, rgb.green >> 8, rgb.blue >> 8});
        }
        return levels;
    };
    std::vector<std::vector<int>> before;
    for (const ImageMode mode : {kBitmapMode, kGrayMode, kIndexedMode, kRgbMode, kLabMode}) {
        ImageRef image;
        images.NewImageDoc(mode, 2, 3, false, &image);
        if (mode == kIndexedMode) images.GetImageDocPalette(image)[160] = 7;
        const uint8_t levels[] = {160, 200, 120, 250, 140, 180, 220, 130, 240};
        const PixelRect all{0, 0, 2, 3};
        for (int i = 0; i < image->channelCount; ++i)
            (mode == kBitmapMode ? channels.WriteChannelBits : channels.WriteChannelRect)(
                image->channels[i].channel, &all, levels + i, 3, mode != kBitmapMode);
        before.push_back(colorsOf(image));
        const FixedRect bounds{0, 0, 4 << 16, 6 << 16};
        ObjectRef object;
        paint->NewPaintObjectWithImage(&bounds, image, &object);
    }
    GoOutAndIn();
    ASSERT_EQ(Objects().size(), before.size());
    for (size_t i = 0; i < before.size(); ++i) {
        const ImageRef image = paint->GetPaintObjectImage(Objects()[i]);
        EXPECT_EQ(image->hResolution, 36 << 16);
        const std::vector<int> after = colorsOf(image);
        for (size_t k = 0; k < after.size(); ++k) EXPECT_NEAR(after[k], before[i][k], 1) << i;
    }
}

TEST_F(OutAndIn, WhatIsTransparentInAnImageBecomesWhite) {
    const HostServices& services = *hostGlobals->hostServices;
    const auto write = [&](ImageRef image, const std::vector<uint8_t>& levels) {
        const PixelRect all{0, 0, 1, 2};
        for (int i = 0; i < image->channelCount; ++i)
            services.channels->WriteChannelRect(image->channels[i].channel, &all, levels.data(), 0, 1);
    };
    const ImageMode modes[] = {kGrayMode, kIndexedMode, kRgbMode, kCmykMode};
    Fixed top = 0;
    for (const ImageMode mode : modes) {
        ImageRef image, mask;
        services.imageDocs->NewImageDoc(mode, 1, 2, false, &image);
        services.imageDocs->NewImageDoc(kGrayMode, 1, 2, false, &mask);
        write(image, {0, 0}); // black
        write(mask, {0, 255});
        const FixedRect bounds{top, 0, top + (10 << 16), 20 << 16};
        ObjectRef object;
        SuiteOf<PaintObjectSuite>("KTR ZV Paint Object Suite")
            ->NewPaintObjectWithImage(&bounds, image, &object);
        SuiteOf<ObjectTransparencySuite>("KTR ZV Object Transparency Suite")
            ->SetObjectTransparencyMask(object, mask);
        top += 20 << 16;
    }
    GoOutAndIn();
    ASSERT_EQ(Objects().size(), std::size(modes));
    for (const ObjectRef object : Objects()) {
        const ImageRef image =
            SuiteOf<PaintObjectSuite>("KTR ZV Paint Object Suite")->GetPaintObjectImage(object);
        for (const int32_t column : {0, 1}) {
            const ColorSpec color = services.imageDocs->GetImageDocPixelColor(image, column, 0);
            RGBColor rgb;
            host->ColorToRGB(&color, &rgb);
            EXPECT_EQ(rgb.green, column ? 0 : 0xffff);
        }
    }
}

TEST_F(OutAndIn, AFadingShapeFadesOnBarePaperToo) {
    Play("new 300,200\n fill #2060e0\n pen none\n rectangle 50,50 250,150\n"
         "tool \"Directional Transparency\"\n drag 50,100 250,100\n select none");
    const uint32_t faint = PixelAt(55, 100), strong = PixelAt(245, 100);
    EXPECT_GT(faint, 0xe00000u);
    GoOutAndIn();
    EXPECT_EQ(PixelAt(55, 100), faint);
    EXPECT_EQ(PixelAt(245, 100), strong);
}

// One for each would make files of hundreds of megabytes, and take minutes.
TEST_F(OutAndIn, TransparentShapesThatOverlapShareAPicture) {
    Play("new 300,200\n pen none\n fill #2060e0\n rectangle 10,10 290,100\n fill #f0c020");
    for (int i = 0; i < 30; ++i) {
        const std::string left = std::to_string(20 + 5 * i), right = std::to_string(100 + 5 * i);
        Play("oval " + left + ",50 " + right + ",130");
        host->SetSelectionOpacity(60);
    }
    Play("text 30,90 \"On top\"\n select none");
    const std::vector<uint32_t> before = ViewPixels();
    GoOutAndIn();
    EXPECT_THAT(Kinds(), ElementsAre("rectangle", "image", "text"));
    ExpectSameLook(before, ViewPixels());
}

TEST_F(OutAndIn, WhatAFadedGroupHoldsIsFaintAlsoBelowOthers) {
    Play("new 300,200\n pen none\n fill black\n rectangle 10,10 100,100\n rectangle 60,60 150,150\n select "
         "all\n "
         "menu Group");
    host->SetSelectionOpacity(128);
    Play("select none\n fill red\n oval 80,20 200,120");
    host->SetSelectionOpacity(128);
    Play("select none");
    const std::vector<uint32_t> before = ViewPixels();
    GoOutAndIn();
    EXPECT_THAT(Kinds(), ElementsAre("group", "image"));
    ExpectSameLook(before, ViewPixels());
}

TEST_F(OutAndIn, ModesChangeColoursOnBarePaperToo) {
    constexpr int16_t kDifference = 12;
    Play("new 300,200\n pen none\n fill red\n rectangle 10,10 100,100");
    host->SetSelectionTransferMode(kDifference);
    GoOutAndIn();
    EXPECT_EQ(PixelAt(50, 50), 0x00ffffu);
}

TEST_F(OutAndIn, TurnedTextsWithSpacedParagraphsStayInPlace) {
    Play("new 300,200\n tool TEXT\n drag 50,70 200,150\n type \"One\\nTwo\"\n key control+a");
    ParagraphFormat format{};
    format.spaceAfter = 20 * kFixedOne;
    host->ApplyParagraphFormat(hostGlobals->currentView->text, kParaSpaceAfter, &format);
    host->RelayoutText(hostGlobals->currentView->text);
    Play("key escape\n tool ARRW\n select none\n select 60,76\n answer 30\n menu Turn\n select none");
    const std::vector<uint32_t> before = ViewPixels();
    GoOutAndIn();
    ExpectSameLook(before, ViewPixels());
}

TEST_F(OutAndIn, ATextComesInTheNearestWholeSize) {
    Play("tool TEXT\n drag 20,20 200,60\n type Draft\n key control+a");
    TextStyle style{};
    style.SetSize(59 * kFixedOne / 10);
    host->SetTextStyle(kCharSize, &style, 0, hostGlobals->currentView->text);
    Play("key escape");
    const auto size = [] {
        TextObjectInfo text;
        host->GetTextObjectInfo(Objects().at(0), &text);
        return text.styles[text.runs->runs[0].style].Size();
    };
    EXPECT_EQ(size(), 59 * kFixedOne / 10);
    GoOutAndIn();
    EXPECT_EQ(size(), 6 * kFixedOne);
}

TEST_F(OutAndIn, AFaintTextStaysFaint) {
    Play("new 300,200\n text 20,20 Draft");
    host->SetSelectionOpacity(51);
    Play("select none\n fill blue\n pen none\n rectangle 10,90 290,190\n text 20,100 Draft");
    host->SetSelectionOpacity(51);
    GoOutAndIn();
    const auto colorOf = [](ObjectRef object) {
        TextObjectInfo text;
        EXPECT_TRUE(host->GetTextObjectInfo(object, &text));
        RGBColor color;
        host->ColorToRGB(static_cast<ColorSpec*>(host->GetFillRecord(text.styles[0].fill)), &color);
        return std::array{color.red >> 8, color.green >> 8, color.blue >> 8};
    };
    EXPECT_THAT(colorOf(Objects()[0]), ElementsAre(0xcc, 0xcc, 0xcc));
    EXPECT_THAT(colorOf(Objects()[2]), ElementsAre(0, 0, 0xcc)) << "the ground shows through";
}
// What the file can't hold of images is in their pixels, with what lies under them; shapes are cut.
TEST_F(OutAndIn, AFaintTextThatCannotStayOneKeepsItsColorOnItsGround) {
    Play("new 300,200\n pen none\n fill blue\n rectangle 0,0 300,200\n text 60,120 MMMMMMMMMMMM\n answer "
         "12.5\n "
         "menu Turn");
    host->SetSelectionOpacity(100);
    Play("select none");
    const std::vector<uint32_t> before = ViewPixels();
    GoOutAndIn();
    ExpectSameLook(before, ViewPixels());
}

// Red on its left half, black on its right one.
struct OutAndInOfImages : OutAndIn {
    static void AddImage(const FixedRect& points) {
        const HostServices& services = *hostGlobals->hostServices;
        ImageRef image;
        services.imageDocs->NewImageDoc(kRgbMode, 20, 60, false, &image);
        std::vector<uint8_t> left(20 * 60);
        for (size_t i = 0; i < left.size(); ++i) left[i] = i % 60 < 30 ? 255 : 0;
        const PixelRect all{0, 0, 20, 60};
        services.channels->WriteChannelRect(image->channels[0].channel, &all, left.data(), 60, 1);
        const FixedRect bounds{points.top << 16, points.left << 16, points.bottom << 16, points.right << 16};
        ObjectRef object;
        SuiteOf<PaintObjectSuite>("KTR ZV Paint Object Suite")
            ->NewPaintObjectWithImage(&bounds, image, &object);
    }
};

TEST_F(OutAndInOfImages, ThoseInAFadedGroupAreFaint) {
    Play("new 300,200\n pen none\n fill blue\n rectangle 150,10 200,100");
    AddImage({10, 10, 100, 130});
    Play("select all\n menu Group");
    host->SetSelectionOpacity(128);
    Play("select none");
    const std::vector<uint32_t> before = ViewPixels();
    GoOutAndIn();
    ExpectSameLook(before, ViewPixels());
}

TEST_F(OutAndInOfImages, TurnedAndClippedObjectsLookAsTheyDid) {
    Play("new 300,200\n pen none\n fill #2060e0\n rectangle 10,10 290,190\n select none");
    AddImage({40, 40, 60, 100});
    Play("select 50,50\n answer 60\n menu Turn\n select none");
    AddImage({40, 120, 60, 180});
    const std::string clip = "menu \"Clip with Path\"\n select none\n";
    Play("select none\n oval 130,42 170,58\n select 122,50 150,50\n" + clip +
         "fill #f0c020\n rectangle 40,120 120,180\n select none\n oval 80,100 160,170\n"
         "select 42,178 150,120\n" +
         clip +
         "text 180,120 \"Half of it\"\n select none\n oval 170,110 205,140\n select 172,125 215,126\n" +
         clip);
    const std::vector<uint32_t> before = ViewPixels();
    GoOutAndIn();
    ExpectSameLook(before, ViewPixels());
    EXPECT_EQ(PixelAt(125, 50), 0x2060e0u);
    EXPECT_EQ(PixelAt(145, 50), 0xff0000u);
}

TEST_F(OutAndInOfImages, PicturesOfClippedImagesCoverNothingBesideThem) {
    Play("new 300,200");
    AddImage({40, 40, 100, 220});
    Play("select none\n oval 60,50 120,90\n select 200,95 90,51\n menu \"Clip with Path\"\n select none");
    AddImage({120, 40, 160, 100});
    Play(
        "select none\n oval 200,120 250,160\n select 50,130 225,121\n menu \"Clip with Path\"\n select none");
    GoOutAndIn();
    ASSERT_EQ(Objects().size(), 1u) << "nothing is seen of the other";
    FixedRect bounds;
    host->GetObjectPlacedBounds(Objects()[0], &bounds);
    EXPECT_LE(bounds.right, 124 << 16);
    EXPECT_GE(bounds.right, 120 << 16);
    EXPECT_LE(bounds.bottom, 94 << 16);
}

TEST_F(OutAndIn, GradientsAndHatchesStayOnTheirShapes) {
    Play("oval 20,20 120,120\n polygon 200,20 300,20 250,120 200,20\n rectangle 20,200 120,300\n"
         " rectangle 200,200 300,300");
    ZVGradientColor stops[2] = {};
    host->MakeColorFromRGB({0xFFFF, 0, 0}, &stops[0].color);
    host->MakeColorFromRGB({0, 0, 0xFFFF}, &stops[1].color);
    const auto* const gradients = SuiteOf<GradientSuite>(GradientSuite::kName);
    const AttributeRef gradient =
        gradients->MakeGradientFillFromStops(stops, 2, kGradientRectangular, nullptr, 0);
    for (const size_t i : {0u, 1u}) host->AssignObjectFill(Objects()[i], gradient);
    host->ReleaseAttribute(gradient);
    const struct Hatch {
        HatchFillRecord header;
        HatchLayer layers[3];
    } hatch{{0, 3, 0},
            {{0x18000, 30 << 16, 8 << 16, 0, {}, stops[0].color},
             {0, 90 << 16, 5 << 16, 0, {}, stops[1].color},
             {0, 135 << 16, 6 << 16, 0, {}, stops[1].color}}};
    host->SetObjectFill(Objects()[2], kFillHatch, &hatch, sizeof hatch, "");
    const struct {
        HatchFillRecord header;
        OwnerCode kind;
        ColorSpec background;
        HatchLayer layer;
    } onBlue{{28, 1, 0}, kFillColor, stops[1].color, hatch.layers[0]};
    host->SetObjectFill(Objects()[3], kFillHatch, &onBlue, sizeof onBlue, "");
    GoOutAndIn();
    ASSERT_THAT(Kinds(), ElementsAre("oval", "polygon", "rectangle", "rectangle"));
    for (const size_t i : {0u, 1u}) {
        const AttributeRef fill = host->GetObjectFill(Objects()[i]);
        ASSERT_EQ(host->GetFillKind(fill), kFillGradient);
        const auto& record = *static_cast<const GradientFillRecord*>(host->GetFillRecord(fill));
        EXPECT_EQ(record.kind, kGradientRectangular);
        EXPECT_EQ(record.stops[1].color.components[2], 0xFFFF);
    }
    const auto* read = static_cast<const uint8_t*>(host->GetFillRecord(host->GetObjectFill(Objects()[2])));
    const auto& header = *reinterpret_cast<const HatchFillRecord*>(read);
    ASSERT_EQ(header.layerCount, 3);
    ASSERT_EQ(header.backgroundSize, 0);
    for (int i = 0; i < 3; ++i) {
        const HatchLayer& layer = reinterpret_cast<const HatchLayer*>(read + sizeof header)[i];
        EXPECT_NEAR(layer.angle, hatch.layers[i].angle, 600);
        EXPECT_NEAR(layer.spacing, hatch.layers[i].spacing, 60);
        EXPECT_EQ(layer.lineAttributes, hatch.layers[i].lineAttributes);
    }
    const auto* const onColor =
        static_cast<const decltype(onBlue)*>(host->GetFillRecord(host->GetObjectFill(Objects()[3])));
    ASSERT_EQ(onColor->header.backgroundSize, 28);
    EXPECT_THAT(onColor->background.components, testing::ElementsAreArray(stops[1].color.components));
}

TEST_F(OutAndIn, AGradientKeepsItsDirectionAndItsWayBack) {
    constexpr ZVFixedPoint kEnds[] = {
        {0xFFFF, 0x8000}, {0, 0x8000}, {0x8000, 0xFFFF}, {0x8000, 0}, {0xC000, 0xC000}};
    ZVGradientColor stops[3] = {};
    for (int i = 0; i < 3; ++i) {
        host->MakeColorFromRGB({uint16_t(i == 1 ? 0xFFFF : 0), 0, 0}, &stops[i].color);
        stops[i].position = 50 * i;
    }
    const auto* const gradients = SuiteOf<GradientSuite>(GradientSuite::kName);
    for (const ZVFixedPoint end : kEnds) {
        const ZVFixedPoint points[] = {{0x8000, 0x8000}, end};
        const AttributeRef made =
            gradients->MakeGradientFillFromStops(stops, 3, kGradientDirectional, points, 0);
        host->AssignObjectFill(AddShape(kObjKindOval, {20, 20, 90, 90}), made);
        host->ReleaseAttribute(made);
    }
    GoOutAndIn();
    ASSERT_EQ(Objects().size(), std::size(kEnds));
    const auto sign = [](Fixed to, Fixed from) { return (to > from) - (to < from); };
    for (size_t i = 0; i < std::size(kEnds); ++i) {
        const auto& fill =
            *static_cast<const GradientFillRecord*>(host->GetFillRecord(host->GetObjectFill(Objects()[i])));
        EXPECT_EQ(sign(fill.second.v, fill.first.v), sign(kEnds[i].v, 0x8000)) << i;
        EXPECT_EQ(sign(fill.second.h, fill.first.h), sign(kEnds[i].h, 0x8000)) << i;
        ASSERT_EQ(fill.stopCount, 3);
        EXPECT_GT(fill.stops[1].color.components[0], fill.stops[2].color.components[0]);
    }
}

TEST_F(OutAndIn, GradientsTurnAndFadeWithTheirShapesAndLeaveArrowheadsAlone) {
    Play("new 300,200\n menu \"Gradient Fills\"\n answer red\n in Gradient click 24 2,38; press 28\n"
         "answer blue\n in Gradient click 24 264,38; press 28; Style=Directional\n pen none\n"
         "rectangle 40,60 120,140\n in Gradient press Apply\n answer 90\n menu Turn");
    host->SetSelectionOpacity(100);
    Play("select none\n pen black 3 \"Hollow > Both\"\n line 150,100 290,100\n in Gradient press Apply\n"
         "select none");
    const std::vector<uint32_t> before = ViewPixels();
    EXPECT_NE(PixelAt(45, 100), PixelAt(115, 100));
    GoOutAndIn();
    ExpectSameLook(before, ViewPixels());
    EXPECT_EQ(PixelAt(276, 100), 0xffffffu);
}

TEST_F(OutAndIn, ThickLinesEndAtTheirClip) {
    Play(
        "new 300,200\n fill none\n pen black 20\n line 20,100 280,100\n select none\n pen none\n fill white\n"
        "rectangle 100,20 200,180\n select all\n menu \"Clip with Path\"\n select none");
    GoOutAndIn();
    EXPECT_EQ(PixelAt(96, 100), 0xffffffu);
    EXPECT_EQ(PixelAt(103, 93), 0u);
}

TEST_F(OutAndIn, LettersOverEachOtherHaveNoHolesInTheirClip) {
    Play("new 300,200\n tool TEXT\n click 40,20\n type OO\n key control+a");
    TextStyle style{};
    style.size = 96;
    style.kerning = -20 * kFixedOne;
    host->SetTextStyle(kCharSize | kCharKerning, &style, 0, nullptr);
    host->RelayoutText(nullptr);
    Play(
        "key escape\n select none\n oval 50,20 150,110\n select all\n menu \"Clip with Path\"\n select none");
    EXPECT_EQ(PixelAt(105, 75), 0u);
    GoOutAndIn();
    EXPECT_EQ(PixelAt(105, 75), 0u);
}

TEST_F(OutAndIn, LettersAndOutlinesGetTheMeanOfTheirGradient) {
    Play("menu \"Gradient Fills\"\n answer red\n in Gradient click 24 2,38; press 28\n answer blue\n "
         "in Gradient click 24 264,38; press 28\n text 20,20 M\n in Gradient press Apply\n "
         "rectangle 20,100 90,190\n menu \"Palettes Give Pens\"\n in Gradient press Apply");
    GoOutAndIn();
    ASSERT_THAT(Kinds(), ElementsAre("text", "rectangle"));
    TextObjectInfo text;
    ASSERT_TRUE(host->GetTextObjectInfo(Objects()[0], &text));
    for (const AttributeRef ink : {text.styles[0].fill, host->GetObjectPen(Objects()[1])}) {
        ASSERT_EQ(host->GetFillKind(ink), kFillColor);
        RGBColor color;
        host->ColorToRGB(static_cast<const ColorSpec*>(host->GetFillRecord(ink)), &color);
        EXPECT_NEAR(color.red, 0x8000, 0x200);
        EXPECT_NEAR(color.green, 0, 0x200);
        EXPECT_NEAR(color.blue, 0x8000, 0x200);
    }
}

TEST_F(OutAndIn, ADimensionStaysOne) {
    Play("tool measure:1\n click 100.5,200\n click 300,200\n click 200,150");
    ASSERT_THAT(Kinds(), ElementsAre("DIMN"));
    const Report before = MakeReport();
    const Fixed length = host->GetEndArrowhead(Objects()[0])->length;
    GoOutAndIn();
    EXPECT_EQ(MakeReport().pages[0].objects, before.pages[0].objects);
    ASSERT_TRUE(host->GetStartArrowhead(Objects()[0]) && host->GetEndArrowhead(Objects()[0]));
    EXPECT_NEAR(host->GetEndArrowhead(Objects()[0])->length, length, kFixedOne);

    // A pen's own arrowheads grow with it.
    for (const auto& [pen, length] : {std::pair("0", 8), {"0.5", 10}, {"1", 12}, {"2", 16}}) {
        Play(std::string("new\n pen black ") + pen +
             " Both\n tool measure:1\n click 50,150\n click 250,150\n click 150,100\n key escape");
        GoOutAndIn();
        ASSERT_THAT(Kinds(), ElementsAre("DIMN")) << pen;
        EXPECT_NEAR(double(host->GetEndArrowhead(Objects()[0])->length) / kFixedOne, length, 1) << pen;
    }

    // With other ends it becomes what it looks like.
    for (const char* ends : {"End", "\"Tick > Both\""}) {
        Play(std::string("new\n pen black 1 ") + ends +
             "\n tool measure:1\n click 50,150\n click 250,150\n click 150,100\n key escape");
        GoOutAndIn();
        EXPECT_THAT(Kinds(), testing::Not(testing::Contains("DIMN")));
    }
}

struct FlowingText : LegacyTest {
    FlowingText() : LegacyTest({"legacydoc", "textkit"}) {}
};

TEST_F(FlowingText, BecomesOutlinesThatKeepOutOfItsWay) {
    Play("tool TEXT\n drag 20,20 200,150\n type \"Words that run round a box\"\n key escape\n rectangle "
         "20,15 120,90\n "
         "answer Top=0 Bottom=0 Left=0 Right=0\n menu \"Repel Options\"");
    GoOutAndIn();
    EXPECT_THAT(Kinds(), testing::Not(testing::Contains("text")));
    ASSERT_GT(Objects().size(), 1u);
    for (size_t i = 0; i + 1 < Objects().size(); ++i) EXPECT_GE(BoundsOf(Objects()[i]).left, 120) << i;
}

TEST_F(FlowingText, TextsWithRoomBelowThemStayInPlaceAndTheirColorFillsIt) {
    for (const char* change : {"box yellow", "answer 30\n menu Turn"}) {
        Play("new 300,200\n tool \"Text Object\"\n drag 50,50 200,150\n tool TEXT\n click 70,60\n type "
             "Note\n key "
             "escape\n tool ARRW\n select none\n select 70,55\n" +
             std::string(change) + "\n select none");
        const std::vector<uint32_t> before = ViewPixels();
        GoOutAndIn();
        ExpectSameLook(before, ViewPixels());
        const ObjectRef object = Objects().at(0);
        const bool hasBox = host->GetObjectKind(object) == kObjKindGroup; // which goes where the text goes
        EXPECT_EQ(host->GetObjectKind(hasBox ? host->GetMember(object, 1) : object), kObjKindText);
    }
}

TEST_F(OutAndIn, LettersStayTogetherWhereTheirLinesCannotBreakAsTheyDid) {
    Play("tool TEXT\n drag 50,50 150,120\n type \"Several words that take three lines or so\"\n key escape\n "
         "save out.zvs");
    TextObjectInfo text;
    ASSERT_TRUE(host->GetTextObjectInfo(Objects()[0], &text));
    std::vector<uint8_t> file = BytesOfFile(Written("out.zvs"));
    const std::span starts(reinterpret_cast<const uint8_t*>(text.lineStarts), 3 * sizeof(int32_t));
    const auto found = std::search(file.begin(), file.end(), starts.begin(), starts.end());
    ASSERT_NE(found, file.end());
    found[sizeof(int32_t)] = 1; // a first line of one letter
    ASSERT_TRUE(Open(file).Succeeded());
    ASSERT_TRUE(host->GetTextObjectInfo(Objects()[0], &text));
    EXPECT_EQ(text.styles[text.runs->runs[0].style].kerning, 0);
}

TEST_F(OutAndIn, AFontThatIsNotHereKeepsItsName) {
    const auto fontName = [] {
        TextObjectInfo text;
        PascalString name{};
        if (host->GetTextObjectInfo(Objects()[0], &text))
            host->GetRequestedFontName(text.styles[text.runs->runs[0].style].font, name);
        return std::string(name + 1, name + 1 + name[0]);
    };
    Play("text 20,20 Word\n save out.zvs");
    const std::string known = fontName(), unknown(known.size(), 'x');
    std::vector<uint8_t> file = BytesOfFile(Written("out.zvs"));
    const auto found = std::search(file.begin(), file.end(), known.begin(), known.end());
    ASSERT_NE(found, file.end());
    std::ranges::copy(unknown, found);
    ASSERT_TRUE(Open(file).Succeeded());
    EXPECT_EQ(fontName(), unknown);
}

TEST_F(OutAndIn, LayersAndThePageSizeStayAlsoTheSecondTime) {
    Play("new 400.5,300\n rectangle 10,10 20,20");
    const LayerRef hidden = Pages().NewPageLayer({}, 2);
    Pages().SetLayerName(hidden, "A name of more than nineteen letters");
    Pages().SetLayerVisibleOnPage({}, hidden, false);
    Pages().SetCurrentLayer(hidden);
    AddShape(kObjKindOval, {0, 0, 9, 9});
    GoOutAndIn();
    const int32_t layers = Pages().CountDocumentLayers();
    GoOutAndIn();
    EXPECT_EQ(Pages().CountDocumentLayers(), layers);
    char name[128];
    Pages().GetLayerName({2}, name);
    EXPECT_STREQ(name, "A name of more than");
    EXPECT_FALSE(Pages().IsLayerVisibleOnPage({}, {2}));
    EXPECT_EQ(Pages().CountLayerObjects({2}), 1);
    FixedRect page;
    Pages().GetPageFrame({}, &page);
    EXPECT_EQ(page.right, 801 << 15);
}

TEST_F(OutAndIn, TheSelectionAloneIsWrittenAndCanBePlaced) {
    Play("rectangle 10,10 20,20\n oval 30,30 50,50");
    ASSERT_TRUE(SaveFile(Written("part.zvs"), kExportSelection).Succeeded());
    ASSERT_TRUE(PlaceFile(Written("part.zvs")).Succeeded());
    EXPECT_THAT(Kinds(), ElementsAre("rectangle", "oval", "oval"));
    EXPECT_EQ(host->CountDocuments(), 1);
}

TEST_F(OutAndIn, APagesNameStandsOnlyForItsSingleLayer) {
    Play("page name Plan\n layer name Walls\n rectangle 10,10 20,20\n layer new Doors\n oval 30,30 50,50\n"
         "page new\n page name Roof\n layer name Tiles\n oval 30,30 50,50\n save out.zvs\n open out.zvs");
    const Report report = MakeReport();
    std::vector<std::string> names;
    for (const ReportedLayer& layer : report.pages[0].layers) names.push_back(layer.name);
    EXPECT_THAT(names, ElementsAre("Walls", "Doors", "Roof"));
}

TEST_F(OutAndIn, WhatIsDraggedAfterwardsGoesWhereItIsDragged) {
    constexpr size_t kGridVisible = 206;
    Play("rectangle 72,72 216,144\n save out.zvs");
    std::vector<uint8_t> file = BytesOfFile(Written("out.zvs"));
    for (const uint8_t isVisible : {0, 1}) {
        file[kGridVisible] = isVisible;
        ASSERT_TRUE(Open(file).Succeeded());
        Play("drag 72,140 82,150");
        FixedRect bounds;
        host->GetObjectPlacedBounds(Objects().at(0), &bounds);
        EXPECT_EQ(bounds.left >> 16, 82);
        EXPECT_EQ(bounds.top >> 16, 82);
    }
}

TEST_F(OutAndIn, APlacedDrawingLeavesTheUsersLayersAlone) {
    Play("layer name Theirs\n oval 30,30 50,50\n layer hide\n save part.zvs\n"
         "new\n layer name Mine\n rectangle 10,10 20,20\n place part.zvs");
    const Report report = MakeReport();
    std::string layers;
    for (const ReportedLayer& layer : report.pages[0].layers)
        layers += layer.name + (layer.isVisible ? " shown " : " hidden ");
    EXPECT_EQ(layers, "Mine shown Theirs hidden ");
    EXPECT_THAT(Kinds(), ElementsAre("rectangle", "oval"));
}

TEST_F(OutAndIn, AsManyObjectsAsFitComeBackAndOneMoreIsRefused) {
    constexpr int kMost = 32762, kInGroup = 16204; // whose group has the record 16207
    const ObjectRef group = AddShape(kObjKindGroup, {});
    for (int i = 1; i < kMost; ++i) {
        const ObjectRef line = AddShape(kObjKindLine, {0, 0, i % 500, 9});
        if (i <= kInGroup) hostGlobals->hostServices->groups->InsertGroupMember(group, line, -1);
    }
    GoOutAndIn();
    ASSERT_EQ(Objects().size(), size_t(kMost - kInGroup));
    EXPECT_EQ(host->CountMembers(Objects()[0]), kInGroup);
    const std::vector<uint8_t> whole = BytesOfFile(Written("out.zvs"));
    AddShape(kObjKindOval, {});
    EXPECT_THAT(SaveFile(Written("out.zvs")).message, testing::HasSubstr("more objects"));
    EXPECT_TRUE(BytesOfFile(Written("out.zvs")) == whole);
}

TEST_F(OutAndIn, AStopLeavesTheOldFileAndNoNewDocument) {
    Play("rectangle 10,10 20,20\n save out.zvs\n oval 30,30 50,50\n oval 60,30 80,50");
    const std::vector<uint8_t> old = BytesOfFile(Written("out.zvs"));
    AskToStopAfter(1);
    EXPECT_EQ(SaveFile(Written("out.zvs")).result, kFileNotBegun);
    EXPECT_TRUE(BytesOfFile(Written("out.zvs")) == old);
    AskToStopAfter(0);
    EXPECT_EQ(OpenFile(Written("out.zvs")).result, kFileCanceled);
    EXPECT_EQ(host->CountDocuments(), 1);
}
} // namespace
