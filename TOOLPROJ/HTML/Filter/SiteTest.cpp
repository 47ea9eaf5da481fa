#include "Core/API/WebObjects.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/HTML/Options/Options.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <regex>

namespace fs = std::filesystem;
using testing::AllOf, testing::ContainsRegex, testing::ElementsAre, testing::HasSubstr, testing::Not,
    testing::SizeIs;

namespace {
const std::string kCss = " iExportMode=2", kTable = " iExportMode=1";

struct Site : SceneTest {
    Site() : SceneTest({"webpage", "hotlinks", "combine", "rasterio", "textkit"}) {
        Play("new 300,200\n pen none\n fill red");
    }

    std::string Read(const std::string& name) const {
        std::ifstream file(Written(name), std::ios::binary);
        EXPECT_TRUE(file) << name;
        return {std::istreambuf_iterator<char>(file), {}};
    }
    std::string Saved(const std::string& settings) {
        Play("save a.htm replace=yes" + settings);
        return Read("a/a.htm");
    }
    static std::vector<std::string> All(const std::string& text, const std::string& pattern) {
        const std::regex expression(pattern);
        return {std::sregex_token_iterator(text.begin(), text.end(), expression, 1), {}};
    }
    static std::string Decoded(const std::string& url) {
        std::string name;
        for (size_t i = 0; i < url.size(); ++i)
            name += url[i] == '%' ? char(std::stoi(url.substr((i += 2) - 1, 2), nullptr, 16)) : url[i];
        return name;
    }
    std::map<std::string, std::string> Files() const {
        std::map<std::string, std::string> files;
        for (const auto& each : fs::recursive_directory_iterator(Written("")))
            if (const std::string name = fs::relative(each, Written("")); each.is_regular_file())
                files[name] = Read(name);
        return files;
    }

    // As its module would make it.
    template <class Data> static ObjectRef ToolObject(OwnerCode owner, const Data& data, int left) {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(kObjKindTool, object);
        host->SetObjectInfo(object, int32_t(owner), kInfoOwner);
        host->SetObjectPrivateData(object, &data, sizeof data);
        host->AssignObjectLineStyle(object, {});
        const FixedRect frame{10 << 16, left << 16, 30 << 16, (left + 40) << 16};
        host->SetObjectFrame(object, &frame);
        return object;
    }
};

TEST_F(Site, TextStaysTextWithItsLinesStylesAndLinks) {
    Play("tool TEXT\n click 20,20\n type \"  Café <&>\\n\\nend\"\n key shift+home\n link http://x/?a&b\n "
         "fill blue\n key escape");
    const std::string page = Saved(kCss);
    EXPECT_THAT(page,
                AllOf(HasSubstr("&nbsp;&nbsp;Caf&eacute; &lt;&amp;&gt;</div>"), HasSubstr("&nbsp;</div>"),
                      HasSubstr("<a href=\"http://x/?a&amp;b\" target=\"_top\" style=\"color: #0000FF; "
                                "text-decoration: none;\">end</a></div>"),
                      HasSubstr("font-family: Arial, sans-serif;"), Not(HasSubstr("<img"))));
    EXPECT_THAT(All(page, "(<div class=\"ZvParagraph)"), SizeIs(3));
    EXPECT_THAT(Saved(kCss + " iTextRendering=3"),
                AllOf(Not(HasSubstr("Caf")), HasSubstr("<area href=\"http://x/?a&amp;b\"")));
}

TEST_F(Site, HalfOfATextsFrameLiesOutsideOfIt) {
    Play("text 20,20 Word\n select 22,26\n pen black 12");
    EXPECT_THAT(All(Saved(kCss), "left: (\\d+px; top: \\d+)px;[^>]*border: 12px"),
                ElementsAre("14px; top: 14"));
    EXPECT_THAT(All(Saved(kTable), "height=\"(\\d+)\"[^>]*border: 12px"), ElementsAre("2"));
    EXPECT_THAT(All(Saved(kCss), "(margin-left: [^;]*)"), ElementsAre("margin-left: -6px"));
}

TEST_F(Site, FontsGoByTheNamesThatTheUserChose) {
    std::string chosen;
    AddAct("font", [&] {
        TextStyle style{};
        DocumentFont wanted{};
        CopyName(chosen, wanted.name, sizeof wanted.name);
        style.font = host->AddMissingFont(&wanted);
        style.SetSize(27 * kFixedOne / 2);
        host->SetTextStyle(kCharFont | kCharSize, &style, 0, nullptr);
    });
    const std::pair<const char*, const char*> fonts[] = {{"Courier New", "'Courier New', monospace"},
                                                         {"Times New Roman", "'Times New Roman', serif"},
                                                         {"C059", "C059, serif"},
                                                         {"Nimbus Sans", "'Nimbus Sans', sans-serif"},
                                                         {"Symbol", "Symbol, sans-serif"},
                                                         {"Not 'ere", "'Not \\'ere', Arial, sans-serif"}};
    for (const auto& [name, family] : fonts) {
        chosen = name;
        Play("new 300,200\n tool TEXT\n click 20,20\n type \"abc  d\"\n key control+shift+home\n font\n key "
             "escape");
        const std::string page = Saved(kCss);
        EXPECT_THAT(page, HasSubstr("font-size: 13.5px; font-family: " + std::string(family)));
        EXPECT_THAT(page, HasSubstr(chosen == "Symbol" ? "αβχ &nbsp;δ" : "abc &nbsp;d"));
    }
}

TEST_F(Site, LettersKeepBothTheirLines) {
    Play("text 20,20 Old\n menu Underline\n menu Strikethrough");
    EXPECT_THAT(Saved(kCss), HasSubstr("text-decoration: underline line-through;"));
}

// A browser goes by other heights of these fonts than the host, and halves what a line has beyond them.
TEST_F(Site, LettersStandAsHighAsOnThePage) {
    Play("text 20,20 Word");
    EXPECT_THAT(Saved(kCss), AllOf(HasSubstr("line-height: 14px"), Not(HasSubstr("relative"))));
    for (const std::string font : {"C059", "Nimbus Sans"}) {
        Play("menu \"Font > " + font + '"');
        for (const std::string& layout : {kCss, kTable})
            EXPECT_THAT(Saved(layout), HasSubstr("position: relative; top: 2px;")) << font;
    }
    Play("text 20,60 \"a\\tb\"\n menu \"Font > C059\"");
    EXPECT_THAT(All(Saved(kCss), "(top: \\d+px)[^>]*>[ab]"), ElementsAre("top: 3px", "top: 3px"));
}

TEST_F(Site, TabsLeadToTheirPlaces) {
    Play("text 20,20 \"No tab\\na\\tb  c\\n\\td\"");
    EXPECT_THAT(All(Saved(kCss), "(left: \\d+px; top: \\d+px)[^>]*>(?:No tab|[a-d])"),
                ElementsAre("left: 0px; top: 0px", "left: 0px; top: 14px", "left: 36px; top: 14px",
                            "left: 36px; top: 28px"));
    EXPECT_THAT(Saved(kCss), AllOf(HasSubstr("No tab<br>"), HasSubstr("a<span style=\"white-space: pre; "
                                                                      "tab-size: 0;\">\t</span>")))
        << "who copies the text gets its lines and columns";
    EXPECT_THAT(All(Saved(kTable), "<td[^>]*>\\s*(No tab|[a-d])"), ElementsAre("No tab", "a", "b", "d"));
    Play("select 22,26\n pen black 2");
    EXPECT_THAT(Saved(kTable), AllOf(Not(HasSubstr("No tab")), HasSubstr("<img"))) << "cells have no frame";
}

TEST_F(Site, ParagraphsKeepTheirFormats) {
    uint32_t mask = 0;
    ParagraphFormat format{};
    AddAct("format", [&] { host->ApplyParagraphFormat(hostGlobals->currentView->text, mask, &format); });
    AddAct("stress", [] {
        TextStyle style{};
        style.face = kFaceBold | kFaceItalic;
        host->SetTextStyle(kApplyFace, &style, 0, nullptr);
    });
    const auto paragraph = [&](const std::string& layout) {
        Play("new 300,200\n tool TEXT\n drag 20,20 140,100\n"
             "type \"Lines of some words that end where the frame ends, and the last\"\n"
             "key control+shift+left\n stress\n format\n key escape");
        return Saved(layout);
    };
    mask = kParaJustification;
    format.justification = kAlignRight;
    EXPECT_THAT(paragraph(kCss),
                AllOf(HasSubstr("text-align: right;"), HasSubstr("left: 6px; top: 20px; width: 134px;"),
                      HasSubstr("<br>"), HasSubstr("<i><b>last</b></i></div>")));
    format.justification = kAlignFull;
    EXPECT_THAT(paragraph(kTable), AllOf(HasSubstr("text-align: justify;"), Not(HasSubstr("<br>"))));

    // A browser breaks a word elsewhere or not at all.
    mask = kParaHyphenate;
    format.flags = kParagraphHyphenate;
    for (const std::string& layout : {kCss, kTable}) {
        Play("new 300,200\n tool TEXT\n drag 20,20 140,100\n type \"Another incomprehensible sentence\"\n "
             "format\n"
             "key escape");
        EXPECT_THAT(Saved(layout), HasSubstr("Another incomprehen&shy;sible sentence"));
    }

    mask = kParaDropCaps;
    format = {};
    format.dropCaps = -1;
    format.dropCapCharacters = 1;
    format.dropCapLines = 2;
    for (const std::string& layout : {kCss, kTable})
        EXPECT_THAT(All(paragraph(layout), "px;[^>]*>\\s*(\\w+)"),
                    ElementsAre("L", "ines", "words", "where", "and"));
    for (const std::string& layout : {kCss, kTable}) {
        Play("new 300,200\n tool TEXT\n drag 20,20 200,100\n type \"Plain\\nCapital\"\n format\n key escape");
        EXPECT_THAT(All(Saved(layout), "px;[^>]*>\\s*(\\w+)"), ElementsAre("Plain", "C", "apital"));
        Play("select 22,26\n pen red 2");
        EXPECT_EQ(Saved(layout).find("apital") == std::string::npos, layout == kTable)
            << "cells have no frame";
    }
}

TEST_F(Site, ParagraphsAndLinesStandAsFarApartAsInTheDocument) {
    AddAct("spaced", [] {
        ParagraphFormat format{};
        format.spaceBefore = 12 * kFixedOne;
        format.spaceAfter = 8 * kFixedOne;
        host->ApplyParagraphFormat(hostGlobals->currentView->text, kParaSpaceBefore | kParaSpaceAfter,
                                   &format);
    });
    AddAct("large", [] {
        TextStyle style{};
        style.size = 24;
        host->SetTextStyle(kCharSize, &style, 0, nullptr);
    });
    AddAct("raised", [] {
        TextStyle style{};
        style.baselineShift = -4 * kFixedOne;
        host->SetTextStyle(kCharBaseline, &style, 0, nullptr);
    });
    for (const std::string& layout : {kCss, kTable}) {
        Play("new 300,200\n tool TEXT\n click 20,20\n type \"One\\nTwo\"\n key control+shift+home\n spaced\n "
             "key escape");
        EXPECT_THAT(All(Saved(layout), "(margin-(?:top|bottom): \\d+px)"),
                    ElementsAre("margin-bottom: 8px", "margin-top: 20px", "margin-bottom: 8px"));

        Play("new 300,200\n tool TEXT\n drag 20,20 120,190\n type \"some words on lines Large\"\n key "
             "control+shift+left\n large\n key escape");
        EXPECT_THAT(Saved(layout), ContainsRegex("line-height: 1\\.1[45][0-9]*;[^>]*>\\s*some words"));

        Play("new 300,200\n tool TEXT\n click 20,20\n type \"x 2\"\n key control+shift+left\n raised\n key "
             "escape");
        EXPECT_THAT(Saved(layout), HasSubstr("vertical-align: super; line-height: 0;"));
    }
}

TEST_F(Site, LinesWithinSlantedMarginsStandApartInATable) {
    Play("tool TEXT\n drag 20,20 140,30\n type \"Words that fill some lines of a narrow text\"\n key escape\n"
         "menu \"Slant Margin\"\n drag 20,20 60,20\n key escape");
    EXPECT_THAT(All(Saved(kTable), "<td[^>]*>\\s*(\\w+)"), ElementsAre("Words", "lines"));
}

TEST_F(Site, LinesThatAPictureHasPushedAsideKeepTheirPlaces) {
    Play("tool TEXT\n drag 20,20 200,150\n type \"One\\nTwo\\nThree\"\n key escape\n"
         "rectangle 10,38 80,44\n fill red\n answer Top=0 Bottom=0 Left=0 Right=0\n menu \"Repel Options\"");
    const std::string page = Saved(kCss);
    EXPECT_THAT(All(page, "ZvParagraph[^>]*>\\s*(\\w+)"), ElementsAre("One"));
    EXPECT_THAT(All(page, "(left: \\d+px; top: \\d+px)[^>]*>\\s*T"),
                ElementsAre("left: 61px; top: 14px", "left: 0px; top: 28px"));
}

TEST_F(Site, FullLinesBesideAPictureStayFull) {
    for (const std::string picture : {"20,60 90,110", "90,60 160,110"}) {
        Play("new 400,300\n rectangle " + picture +
             "\n answer Top=0 Bottom=0 Left=0 Right=0\n menu \"Repel Options\"\n tool TEXT\n drag 20,20 "
             "160,150\n"
             "type \"Words that fill the lines above and the lines beside a picture, but not the last\"");
        ParagraphFormat format{};
        format.justification = kAlignFull;
        host->ApplyParagraphFormat(hostGlobals->currentView->text, kParaJustification, &format);
        Play("key escape");
        const std::string page = Saved(kCss);
        EXPECT_THAT(All(page, "(text-align-last: justify)"), SizeIs(1)) << picture;
        EXPECT_THAT(All(page, "word-spacing: (\\d+)"), Not(testing::IsEmpty())) << picture;
    }
}

TEST_F(Site, TextBecomesPixelsWhereALayoutCannotShowIt) {
    Play("rectangle 10,10 100,100\n text 20,20 Over\n text 150,20 Free\n text 290,100 Edge");
    const Report before = MakeReport();
    const char* const words = "(Over|Free|Edge)";
    EXPECT_THAT(All(Saved(kCss), words), ElementsAre("Over", "Free"));
    EXPECT_THAT(All(Saved(kTable), words), ElementsAre("Free"));
    EXPECT_THAT(All(Saved(kTable + " iTextRendering=2"), words), ElementsAre("Over", "Free", "Edge"));
    EXPECT_EQ(MakeReport().pages, before.pages) << "the markers are gone";
    EXPECT_EQ(hostGlobals->hostServices->pages->CountDocumentLayers(), 1);
}

TEST_F(Site, LettersOfAnotherWidthThanHeightArePixels) {
    TextStyle style;
    host->GetCurrentTextStyle(&style);
    AddAct("scaled", [&] { host->SetDefaultTextStyle(&style, kCharScale); });
    const struct {
        uint16_t h, hDenominator, v, vDenominator;
        bool isPixels;
    } kScales[] = {{9, 5, 1, 1, true},    {1, 1, 9, 5, true},    {3, 5, 1, 1, true}, {1, 1, 3, 5, true},
                   {21, 20, 1, 1, false}, {1, 1, 26, 25, false}, {2, 1, 4, 2, false}};
    for (const auto& [h, hDenominator, v, vDenominator, isPixels] : kScales) {
        style.scaleH = h;
        style.scaleHDenominator = hDenominator;
        style.scaleV = v;
        style.scaleVDenominator = vDenominator;
        Play("new 300,200\n scaled\n text 20,20 Letters");
        for (const std::string& layout : {kCss, kTable})
            EXPECT_EQ(Saved(layout).find("Letters") == std::string::npos, isPixels) << h << ' ' << v;
    }
}

TEST_F(Site, ATurnedTextThatStaysTextShowsOnce) {
    const auto picture = [&] {
        return Read("a/" + All(Saved(kCss + " iTextRendering=2"), "src=\"([^\"]*)").at(0));
    };
    Play("oval 20,20 120,100");
    const std::string alone = picture();
    Play("text 20,30 \"Turned below\"\n answer 30\n menu Turn...\n menu \"Send to Back\"");
    EXPECT_EQ(picture(), alone);
}

TEST_F(Site, VerticalTextIsAlwaysAPicture) {
    AddAct("vertical", [] { hostGlobals->currentView->text->flags |= kTextVertical; });
    Play("tool TEXT\n drag 20,20 60,180\n vertical\n type Down\n key escape");
    for (const std::string& layout : {kCss, kTable})
        EXPECT_THAT(Saved(layout + " iTextRendering=2"), AllOf(HasSubstr("<img"), Not(HasSubstr("Down"))));
}

TEST_F(Site, WhoLosesWhatLiesUnderATextIsTold) {
    Play("text 20,20 Free\n rectangle 10,100 100,150");
    Saved(kTable + " iTextRendering=2");
    EXPECT_THAT(MakeReport().alerts, testing::IsEmpty());
    Play("text 20,120 Over");
    Saved(kCss + " iTextRendering=2");
    Saved(kTable);
    EXPECT_THAT(MakeReport().alerts, testing::IsEmpty());
    Saved(kTable + " iTextRendering=2");
    EXPECT_THAT(MakeReport().alerts, ElementsAre(HasSubstr("lies under a text")));
}

TEST_F(Site, MapsGiveEachPlaceToTheLinkOnTop) {
    Play("rectangle 10,10 110,60\n link under\n rectangle 60,10 160,60\n rectangle 200,100 240,150\n link "
         "alone");
    EXPECT_THAT(
        All(Saved(kTable), "<area href=(.*)>"),
        testing::UnorderedElementsAre(R"("under" target="_top" alt="" shape="rect" coords="1,1,51,51")",
                                      R"("alone" target="_top" alt="" shape="rect" coords="1,1,41,51")"));
    Play("new 300,200\n oval 10,10 50,50\n oval 100,10 150,50\n select all\n menu \"Object > Group\"\n link "
         "both");
    EXPECT_THAT(All(Saved(kCss), "href=\"both\".*shape=\"(\\w+)"), ElementsAre("poly", "poly"));
}

TEST_F(Site, LinksWorkThroughWhatIsSeenThrough) {
    for (const char* above : {"rectangle 5,5 120,70", "oval 5,5 120,70", "line 0,0 150,100"}) {
        Play(std::string("new 300,200\n pen none\n fill red\n rectangle 10,10 110,60\n link on\n "
                         "pen black 1\n fill none\n ") +
             above);
        for (const std::string& layout : {kTable, kCss})
            EXPECT_THAT(All(Saved(layout), "<area href=\"on\".*shape=\"(\\w+)"), testing::Contains("rect"))
                << above;
    }
    // Outside of a table each picture covers the texts below it, and each text the pictures.
    Play("new 300,200\n text 20,20 Words\n link on\n pen black 1\n line 0,0 150,100");
    EXPECT_THAT(All(Saved(kCss), "<area href=\"(.*?)\""), ElementsAre("on"));
    Play("new 300,200\n rectangle 10,10 110,60\n link on\n text 20,20 Label\n text 20,90 Beside");
    EXPECT_THAT(All(Saved(kCss), "<div [^>]*pointer-events: none"), testing::SizeIs(1));
    Play("double 30,25\n key shift+end\n link own\n key escape");
    const std::string page = Saved(kCss);
    EXPECT_THAT(All(page, "<div [^>]*pointer-events: none"), testing::SizeIs(1));
    EXPECT_THAT(All(page, "<a href=\"own\"[^>]*pointer-events: auto"), testing::SizeIs(1));
}

TEST_F(Site, AGroupWithoutALinkLeavesItsMembersTheirs) {
    const std::string links = "<(?:a|area) href=\"(.*?)\"";
    Play("text 20,20 One\n link one\n rectangle 20,60 90,90\n link two\n select all\n menu \"Object > "
         "Group\"\n"
         "select none\n oval 120,60 180,90\n text 120,20 Three\n select 150,75 125,26\n menu \"Object > "
         "Group\"\n"
         "link three\n select all\n menu \"Object > Group\"");
    for (const std::string& layout : {kCss, kTable})
        EXPECT_THAT(All(Saved(layout), links), testing::UnorderedElementsAre("one", "two", "three", "three"));
}

TEST_F(Site, WhatIsClippedAwayNeitherHidesLinksNorHasThem) {
    // A photograph that is turned and within its group's clip: only the middle of the page is left.
    Play("text 20,20 Corner\n link corner\n select none\n place Samples/lake.jpg 60,60 240,140\n answer 90\n"
         "menu Turn...\n link photo\n oval 250,10 260,20\n select 150,100 255,15\n menu \"Object > Group\"\n"
         "select none\n rectangle 10,90 290,110\n select all\n select 15,100 150,80\n menu \"Clip with "
         "Path\"");
    for (const std::string& layout : {kCss, kTable}) {
        const std::string page = Saved(layout);
        EXPECT_THAT(page, ContainsRegex("<a href=\"corner\"[^>]*>Corner"));
        EXPECT_THAT(All(page, "<area href=\"photo\".*coords=\"(.*?)\""), SizeIs(1));
        EXPECT_THAT(All(page, "<img id.* width=\"(\\d+\" height=\"\\d+)"),
                    ElementsAre(ContainsRegex("8.\" height=\"2.")));
    }
    Play("new 300,200\n rectangle 20,20 200,100\n link on\n save mark.png paper=no\n new 300,200\n"
         "rectangle 20,20 200,100\n link below\n place mark.png 0,0 300,200");
    EXPECT_THAT(All(Saved(kCss), "<area href=\"(\\w+)"), testing::Contains("below")) << "a clear picture";
}

TEST_F(Site, TextsOfAFadedOrClippedGroupArePixels) {
    AddAct("fade", [] { host->SetSelectionOpacity(100); });
    for (const char* act :
         {"fade", "select none\n rectangle 10,10 200,70\n select all\n menu \"Clip with Path\""}) {
        Play(std::string("new 300,200\n text 20,20 One\n text 20,60 Two\n select all\n"
                         "menu \"Object > Group\"\n") +
             act);
        for (const std::string& layout : {kCss, kTable})
            EXPECT_THAT(Saved(layout), AllOf(HasSubstr("<img id"), Not(HasSubstr("One")))) << act;
    }
}

TEST_F(Site, TextsCoverNoLinkBesideThem) {
    const std::string link =
        "new 700,200\n text 330,34 Menu\n link menu\n select none\n tool TEXT\n drag 40,30 "
        "320,50\n type \"Tea from the hills of the north, and coffee\"\n";
    Play(link + "key escape");
    EXPECT_THAT(Saved(kCss), HasSubstr("left: 40px; top: 30px; width: 280px"));
    Play(link + "menu \"Align > Center\"\n key escape");
    EXPECT_THAT(Saved(kCss), HasSubstr("left: 30px; top: 30px; width: 300px"));
    Play("new 300,200\n tool TEXT\n drag 0,20 300,50\n type Heading\n menu \"Align > Center\"\n key escape");
    EXPECT_THAT(Saved(kCss), HasSubstr("left: 0px; top: 20px; width: 300px")) << "nor room beside the page";
}

TEST_F(Site, AParagraphInTheBendOfALinkCanBeSelected) {
    Play("polygon 20,20 60,20 60,150 280,150 280,190 20,190 20,20\n link on\n text 100,80 Beside\n text "
         "100,162 On");
    EXPECT_THAT(All(Saved(kCss), "pointer-events: none[^>]*>\\s*<[^>]*>\\s*(\\w+)"), ElementsAre("On"));
}

TEST_F(Site, LinesAndArrowsCanBeClicked) {
    const char* const group = "line 20,150 60,180\n select all\n menu \"Object > Group\"\n";
    for (const auto& [line, more] : {std::pair("line 10,100 110,100\n", ""),
                                     {"line 10,100 110,100\n", group},
                                     {"curve 10,100 60,102 110,100\n", ""}}) {
        Play(std::string("new 300,200\n pen black 2 End\n fill none\n ") + line + more + " link on");
        const std::vector<std::string> areas =
            All(Saved(kCss), "<area href=\"on\".*coords=\"[0-9]+,([0-9]+,1..,[0-9]+)");
        ASSERT_THAT(areas, Not(testing::IsEmpty())) << line << more;
        const int top = std::stoi(areas[0]), bottom = std::stoi(areas[0].substr(areas[0].rfind(',') + 1));
        EXPECT_GE(std::abs(bottom - top), 8) << line << more;
    }
}

TEST_F(Site, RepeatedImagesShareAFileAndPhotographsAreJpeg) {
    Play("rectangle 10,10 30,30\n rectangle 50,10 70,30\n place Samples/lake.jpg 100,50");
    const std::vector<std::string> sources = All(Saved(kCss), "src=\"([^\"]*)");
    ASSERT_THAT(sources, ElementsAre(testing::EndsWith(".gif"), testing::_, testing::EndsWith(".jpg")));
    EXPECT_EQ(sources[0], sources[1]);
    for (const std::string& source : sources) EXPECT_NE(Read("a/" + source), "");
}

TEST_F(Site, APictureTwiceBetweenThePixelsSharesAFile) {
    Play("place Samples/lake.jpg 10,10 90,70\n place Samples/lake.jpg 110.3,20.6 190.3,80.6");
    const std::vector<std::string> sources = All(Saved(kCss), "src=\"([^\"]*)");
    EXPECT_THAT(sources, ElementsAre(sources[0], sources[0]));
}

TEST_F(Site, APictureBetweenThePixelsEndsWithTheShapeBelowIt) {
    Play("rectangle 10,10 110.95,88.05\n place Samples/lake.jpg 10,20.75 110.95,88.05");
    const std::vector<std::string> sources =
        All(Saved(kTable + " iImageFormat=3"), "<img id.*?src=\"([^\"]*)");
    ASSERT_THAT(sources, ElementsAre(testing::EndsWith(".gif")));
    Play("open " + Written("a/" + sources[0]));
    constexpr int kFirstRow = 9, kLastOfPicture = 87;
    const uint32_t green = PixelAt(50.5, kLastOfPicture - kFirstRow + 0.5) >> 8 & 0xff;
    EXPECT_GT(green, 40u);
}

TEST_F(Site, AHugeDrawingTakesAsFewPixelsAsItsPicture) {
    Play("new 30000,20000\n pen none\n fill red\n rectangle 27000,18000 30000,20000");
    EXPECT_THAT(All(Saved(kCss), "(left: \\d+px; top: \\d+px; width: \\d+px; height: \\d+px)"),
                ElementsAre("left: 0px; top: 0px; width: 1666px; height: 1111px",
                            "left: 1498px; top: 998px; width: 169px; height: 114px"));
    EXPECT_THAT(Saved(kTable), HasSubstr("width=\"168\" height=\"113\" border"));
}

TEST_F(Site, AHighPageKeepsItsSize) {
    Play("new 800,12000\n text 10,10 Words");
    EXPECT_THAT(Saved(kCss), AllOf(HasSubstr("width: 800px; height: 12000px"), HasSubstr("font-size: 12px")));
}

TEST_F(Site, WhoGetsNoFileOfTheNameThatHeGaveIsTold) {
    Play("page name Home\n oval 10,10 50,50\n page new\n page name Map\n save a.htm bGenerateMainFile=0");
    EXPECT_THAT(MakeReport().alerts, ElementsAre(AllOf(HasSubstr("\"a.htm\""), HasSubstr("\"Home.htm\""))));
    Play("page name a\n save a.htm bGenerateMainFile=0 replace=yes");
    EXPECT_THAT(MakeReport().alerts, SizeIs(1));
}

TEST_F(Site, NamesBreakOutOfNothingAndTakeNoOtherFile) {
    Play(R"(page name "../x'\";</script>"
            oval 10,10 50,50
            link "\"><script>"
            page new
            page name IT'S#_n
            page new
            text 10,10 Back
            link "../x'\";</script>"
            page new
            page name it_s__N
            page new
            page name Café
            answer No
            save "it's#.htm" bCreateFolder=0)");
    std::vector<std::string> pages;
    for (const auto& [name, content] : Files())
        if (name.ends_with(".htm")) pages.push_back(name);
    EXPECT_THAT(pages, testing::UnorderedElementsAre("it's#.htm", "it's#_i.htm", "it's#_n.htm",
                                                     ".._x_____script_.htm", "IT_S__n.htm", "_page_3.htm",
                                                     "_page_4.htm", "Café.htm"));
    EXPECT_THAT(Read(".._x_____script_.htm"), AllOf(HasSubstr("href=\"&quot;&gt;&lt;script&gt;\""),
                                                    HasSubstr("[../x'&quot;;&lt;/script&gt;]</title>"),
                                                    HasSubstr("src=\"./it%27s%23_res/")));
    EXPECT_THAT(Read("_page_3.htm"),
                HasSubstr("\"JavaScript:GoToPage(1,'.._x_____script_.htm');\" target=\"_self\""));
    EXPECT_THAT(Read("it's#_n.htm"), HasSubstr("aPageList[4] = \"Caf%C3%A9.htm\""));
}

TEST_F(Site, AFileNameInAnyAlphabetReachesAllThatBelongsToIt) {
    fs::create_directory(Written("日本"));
    Play("oval 10,10 50,50\n page new\n page name Küche\n oval 10,10 50,50");
    for (const std::string name : {"Größe", "Москва", "日本/Größe", "Ã¼"}) {
        Play("answer No\n save \"" + name + ".htm\" bCreateFolder=0 replace=yes" + kCss);
        const std::string title = fs::path(name).filename();
        EXPECT_THAT(Read(name + ".htm"), HasSubstr("<title>" + title + "</title>"));
        EXPECT_THAT(Read(name + "_i.htm"), HasSubstr(">Küche</a>"));
        const fs::path folder = fs::path(name).parent_path();
        for (const std::string& file : {name + ".htm", name + "_i.htm", (folder / "Küche.htm").string()}) {
            const std::vector<std::string> links = All(Read(file), "(?:src|link href)=\"([^\"]*)");
            EXPECT_THAT(links, Not(testing::IsEmpty())) << file;
            for (const std::string& link : links) EXPECT_NE(Read(folder / Decoded(link)), "") << link;
        }
    }
}

TEST_F(Site, LinksThatBrowsersWouldRunAreLeftOut) {
    const std::pair<const char*, const char*> cases[] = {{"javascript:alert(1)", nullptr},
                                                         {" Java script:x", nullptr},
                                                         {"VBScript:x", nullptr},
                                                         {"data:text/html,x", nullptr},
                                                         {"javascript&colon;x", "javascript&amp;colon;x"},
                                                         {"MAILTO:me@x.org", "MAILTO:me@x.org"},
                                                         {"tel:+441234567", "tel:+441234567"},
                                                         {"file:///a/b.pdf", "file:///a/b.pdf"},
                                                         {"more/a:b.htm", "more/a:b.htm"}};
    for (const auto& [link, href] : cases) {
        Play(std::string("new 300,200\n text 10,10 On\n link \"") + link +
             "\"\n rectangle 10,50 50,90\n link \"" + link + '"');
        const std::vector<std::string> links(href ? 2 : 0, href ? href : "");
        EXPECT_EQ(All(Saved(kCss), "<(?:a|area) href=\"([^\"]*)"), links) << link;
    }
}

TEST_F(Site, PagesWithoutANameAreLinkedByTheirNumber) {
    const std::string links = "<(?:a|area) href=\"([^\"]*)";
    Play("text 10,10 On\n link \"Page 2\"\n oval 10,50 50,90\n link _page_3\n page new\n page new\n save "
         "a.htm");
    EXPECT_THAT(All(Read("a/_page_1.htm"), links), ElementsAre("JavaScript:GoToPage(2,'_page_2.htm');",
                                                               "JavaScript:GoToPage(3,'_page_3.htm');"));
    Play("page name \"Page 2\"\n page 2\n page name Second\n save b.htm");
    EXPECT_THAT(Read("b/_page_1.htm"), HasSubstr("GoToPage(3,'Page_2.htm')"));
}

TEST_F(Site, PagesThatAreNotPrintedAreNotCounted) {
    Play("text 10,10 On\n link Third\n page new\n page new\n page name Third");
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    pages.SetLayerPrintableOnPage(pages.GetNthPage(2), pages.GetNthPageLayer(pages.GetNthPage(2), 1), false);
    Play("save a.htm\n save b.htm bGenerateMainFile=0");
    EXPECT_THAT(Read("a/_page_1.htm"), HasSubstr("GoToPage(2,'Third.htm')"));
    EXPECT_THAT(Read("b/_page_1.htm"), HasSubstr("GoToPage(3,'Third.htm')"));
    EXPECT_FALSE(fs::exists(Written("b/b.htm")));
    EXPECT_THAT(Saved(kTable + " bSeparatePages=0"),
                AllOf(HasSubstr("href=\"#Third\""), HasSubstr("id=\"Third\"")));
    EXPECT_THAT(All(Saved(kCss + " bSeparatePages=0"), "ZvSheet.*top: (\\d+)"), ElementsAre("0", "200"));
}

TEST_F(Site, IsPutInPlaceWholeOrNotAtAll) {
    Play("oval 10,10 50,50\n page new\n page name Two\n save a.htm");
    std::ofstream(Written("a/mine.txt")) << "kept";
    Play("text 10,10 Again\n save a.htm replace=yes");
    EXPECT_THAT(Read("a/Two.htm"), HasSubstr("Again"));
    EXPECT_EQ(Read("a/mine.txt"), "kept");

    Play("text 10,50 Third\n page new\n page name Blocked");
    fs::create_directories(Written("a/Blocked.htm/x"));
    const auto before = Files();
    EXPECT_THAT(FailureOf("save a.htm replace=yes"), HasSubstr("can't be written"));
    EXPECT_EQ(Files(), before);

    fs::remove_all(Written("a/Blocked.htm"));
    auto& create = hostGlobals->hostServices->files->CreateHostFile;
    static const auto original = create;
    create = [](const FileSpec* file, int32_t flags) {
        char name[260];
        hostGlobals->hostServices->files->GetFileSpecName(file, name, sizeof name);
        return std::string_view(name).ends_with(".gif") ? kDiskFull : original(file, flags);
    };
    EXPECT_NE(FailureOf("save a.htm replace=yes"), "");
    create = original;
    EXPECT_EQ(Files(), before);
}

TEST_F(Site, FilesThatNobodyNamedAreKeptUnlessTheUserLetsThemGo) {
    Play("page name Home\n page new\n page name Map");
    const std::string save = "save a.htm bCreateFolder=0";
    for (const std::string name : {"Home.htm", "Map.htm", "a_i.htm"}) {
        std::ofstream(Written(name)) << "mine";
        EXPECT_THAT(FailureOf(save), HasSubstr(" is there already"));
        EXPECT_THAT(FailureOf("answer No\n" + save), Not(""));
        EXPECT_EQ(Read(name), "mine");
    }
    Play("answer Yes\n" + save);
    for (const std::string name : {"Home.htm", "Map.htm", "a_i.htm"}) EXPECT_NE(Read(name), "mine");
}

TEST_F(Site, AStyleSheetThatTheUserKeepsIsLinked) {
    Play("oval 10,10 50,50\n save a.htm" + kCss);
    std::ofstream(Written("a/a.css")) << "mine";
    EXPECT_THAT(FailureOf("save a.htm" + kCss), HasSubstr("a/a.htm is there already"));
    Play("answer Yes\n answer No\n save a.htm" + kCss);
    EXPECT_EQ(Read("a/a.css"), "mine");
    EXPECT_THAT(Read("a/a.htm"), HasSubstr("<link href=\"a.css\""));
}

TEST_F(Site, OnePageAloneLeavesTheOptionsOfTheOthers) {
    Play("oval 10,10 50,50\n page new\n answer press OK\n save one.htm scope=page\n answer press OK\n save "
         "all.htm");
    EXPECT_FALSE(fs::exists(Written("one/_page_2.htm")));

    Play("page name Here\n text 10,80 On\n link There\n text 60,80 Up\n link Here\n page 1\n page name "
         "There\n page 2\n"
         "save script.htm scope=page" +
         kCss);
    EXPECT_THAT(All(Read("script/script.htm"), "<(frame |a href=\"[^\"]*)"), ElementsAre("a href=\"#Here"))
        << "a page that isn't there can't be reached";
    EXPECT_TRUE(fs::exists(Written("all/_page_1.htm")));
}

TEST_F(Site, OptionsGoByTheirLabelsAndStayWithTheDocument) {
    Play("oval 10,10 50,50");
    EXPECT_THAT(
        Saved(R"( "Main options=HTML 4 with CSS2 Layout" "Use external style sheet=no" "Image format=JPEG")"),
        AllOf(HasSubstr("<style"), HasSubstr(".jpg")));
    EXPECT_THAT(Saved(""), HasSubstr(".jpg"));
    Play("answer \"Save this setting as default=yes\" \"Image format=GIF\"\n save a.htm replace=yes\n new\n "
         "oval 10,10 "
         "50,50");
    EXPECT_THAT(Saved(""), AllOf(HasSubstr("ZvSheet"), HasSubstr(".gif")));
    EXPECT_NE(FailureOf("answer Cancel\n save b.htm"), "");
    EXPECT_FALSE(fs::exists(Written("b")));
}

TEST_F(Site, AnotherModuleGetsTheCurrentPageWithItsOwnOptions) {
    Play("text 10,10 First\n save a.htm \"Main options=2\"\n page new\n text 10,10 Second");
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    const auto send = [&](const char* name, HtmlOptionsRecord options) {
        ExportForToolParams request{nullptr, kExportCurrentPage, {}, &options};
        files.NewFileSpec(&request.file);
        files.SetFileSpecPath(request.file, Written(name).c_str());
        host->CallTool(host->FindToolIndex(kToolCodeHtml), nullptr, kMsgExportForTool, &request);
        files.DisposeFileSpec(request.file);
    };
    send("my page", {.bCreateFolder = 0, .iImageQuality = 9, .iExportMode = 254, .lineEnd = 1});
    EXPECT_THAT(Read("my_page.htm"), AllOf(HasSubstr("Second"), Not(HasSubstr("First")),
                                           HasSubstr("</div>\n"), HasSubstr("my_page.css")));
    send("wrong", {.checkByte = 1});
    EXPECT_FALSE(fs::exists(Written("wrong")));
}

TEST_F(Site, ButtonsComeLastWithTheirLooksAndAnimationsKeepTheirFile) {
    const std::string gif = "GIF89a as it is";
    const Block<char> bytes = host->AllocateBlock(int64_t(gif.size()), kMovable);
    gif.copy(bytes, gif.size());
    const ObjectRef button = ToolObject(kToolCodeButton, WebButtonData{{}, 1, 1, 0, kButtonOver}, 10);
    ToolObject(kOwnerAnimatedGif, AnimatedGifData{2, bytes}, 100);
    Play("rectangle 0,0 30,100");
    for (const std::string& layout : {kCss, kTable}) {
        const std::string page = Saved(layout);
        EXPECT_THAT(All(page, " (onmouse\\w+)="), ElementsAre("onmousedown", "onmouseup"));
        EXPECT_THAT(page, HasSubstr("function ChangeImage"));
        const std::vector<std::string> sources = All(page, "<img id=\\S* src=\"([^\"]*)");
        EXPECT_EQ(std::ranges::count_if(sources, [&](const auto& each) { return Read("a/" + each) == gif; }),
                  1);
    }
    EXPECT_THAT(All(Saved(kCss), "<img (\\w+)="), ElementsAre("id", "id", "name"));
    EXPECT_EQ(static_cast<WebButtonData*>(host->GetObjectData(button))->state, kButtonOver);
    EXPECT_FALSE(host->GetObjectFlags(button) & kObjectHelper);

    ToolObject(kToolCodeButton, WebButtonData{{}, 1, 1, 1, 0}, 40);
    EXPECT_THAT(Saved(kTable), Not(HasSubstr("onmouse"))) << "buttons that overlap are pictures";
    host->DisposeBlock(bytes);
}
} // namespace
