#include "Core/API/CurveText.h"
#include "Core/API/LinkSuite.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <fstream>
#include <gmock/gmock.h>

namespace {
struct Links : SceneTest {
    Links() : SceneTest({"hotlinks", "pathtext", "textkit"}) {}

    // Of each object of the page, with a bar behind it.
    static std::string Urls(bool wantsAreas = false) {
        std::string all;
        for (const ObjectRef object : Objects()) {
            UrlToolParams request{object, {}, {}, 0, 0, {}, wantsAreas};
            host->CallTool(host->FindToolIndex(kToolCodeLinks), nullptr, kMsgCallUrlTool, &request);
            if (request.urls)
                all.append(Block<char>(request.urls), size_t(host->GetBlockSize(request.urls) - 1));
            all += '|';
            for (const AnyBlock block : {request.urls, request.areas, request.more})
                host->DisposeBlock(block);
        }
        std::ranges::replace(all, '\0', ',');
        return all;
    }
};

TEST_F(Links, AreUndoneCopiedAndSaved) {
    EXPECT_NE(FailureOf("link nowhere"), "");
    Play("oval 10,10 50,50\n link a\n link b\n menu Duplicate\n text 100,100 Word\n link c");
    EXPECT_EQ(Urls(), "b|b|c|");
    Play("undo");
    EXPECT_EQ(Urls(), "b|b||");
    Play("undo\n undo\n undo");
    EXPECT_EQ(Urls(), "a|");
    Play("redo\n redo\n redo\n redo\n save links.orvane\n open " + Written("links.orvane"));
    EXPECT_EQ(Urls(), "b|b|c|");
    Play("select all\n link \"\"");
    EXPECT_EQ(Urls(), "|||");
}

TEST_F(Links, OfLettersComeAlongIntoAnotherDocument) {
    Play("text 20,20 One\n link one\n text 20,50 Two\n link two\n oval 100,100 150,150\n link three\n"
         "select all\n menu Copy\n save all.orvane\n new\n menu Paste");
    EXPECT_EQ(Urls(), "one|two|three|");
    Play("undo\n redo\n save pasted.orvane\n new\n open " + Written("pasted.orvane"));
    EXPECT_EQ(Urls(), "one|two|three|");
    Play("new\n place " + Written("all.orvane") + "\n menu Ungroup");
    EXPECT_EQ(Urls(), "one|two|three|");

    Play("double 25,25\n menu \"Select All\"\n menu Copy\n key escape\n new\n tool TEXT\n click 50,50\n menu "
         "Paste\n key escape");
    EXPECT_EQ(Urls(), "one|");
}

TEST_F(Links, OfAGroupGoToItsMembersWithoutOne) {
    Play("oval 10,10 50,50\n link own\n oval 60,10 90,50\n text 100,100 Word\n select all\n menu Group\n "
         "link all");
    const std::string before = Urls();
    Play("menu Ungroup");
    EXPECT_EQ(Urls(), "own|all|all|");
    Play("undo");
    EXPECT_EQ(Urls(), before);
    Play("link new\n menu Ungroup");
    EXPECT_EQ(Urls(), "own|new|new|");
    Play("undo\n redo");
    EXPECT_EQ(Urls(), "own|new|new|");
}

TEST_F(Links, ThatWereTakenAwayStayInNoFile) {
    Play("text 20,20 One\n link former\n link present\n save links.orvane");
    std::ifstream file(Written("links.orvane"), std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    EXPECT_EQ(bytes.find("former"), std::string::npos);
    EXPECT_NE(bytes.find("present"), std::string::npos);
    Play("undo");
    EXPECT_EQ(Urls(), "former|");
}

TEST_F(Links, ToAPageFollowItsNewNames) {
    Play("page name Menu\npage new\noval 10,10 50,50\nlink Menu\ntext 100,100 Word\nlink Menu\npage 1\n"
         "page name \"Speisen & Getränke\"\npage name Меню\npage 2");
    EXPECT_EQ(Urls(), "Меню|Меню|");
    Play("page name Menu"); // another page than the one that had it
    EXPECT_EQ(Urls(), "Menu|Menu|");
    Play("undo\nselect all\nmenu Copy\nmenu Paste\nsave renamed.orvane\nopen " + Written("renamed.orvane"));
    EXPECT_EQ(Urls(), "Меню|Меню|Меню|Меню|");
    Play("page 1\npage name Menu\npage name Karte\nundo\npage 2");
    EXPECT_EQ(Urls(), "Menu|Menu|Menu|Menu|");
}

// The number that letters have for a URL follows from it, but these two come to the same. A text and a path
// text have the second in the file, which is one from before URLs had other numbers.
TEST_F(Links, OfTwoUrlsWithOneNumberAreToldApart) {
    Play(
        "text 20,20 One\n link page373909\n save first.orvane\n open TOOLPROJ/hotlinks/Testing/older.orvane");
    EXPECT_EQ(Urls(), "page94852||page94852|");
    Play("save second.orvane\n open " + Written("first.orvane"));
    EXPECT_EQ(Urls(), "page373909|");
    Play("place " + Written("second.orvane") + "\n menu Ungroup");
    EXPECT_EQ(Urls(), "page373909|page94852||page94852|");
}

TEST_F(Links, OfLettersOnAPathHaveAnAreaAlongIt) {
    Play("line 50,50 150,150\n tool \"Path Text\"\n click 60,60\n type \"Down to the lake\"\n"
         "key control+shift+left\n link lake\n key escape");
    EXPECT_EQ(Urls(true), "|lake|");
    Play("select 70,65\n link all\n menu Copy\n new\n menu Paste");
    EXPECT_EQ(Urls(true), "all|");

    const ObjectRef text = Objects()[0];
    const SceneBounds bounds = BoundsOf(text);
    UrlToolParams request{text, {}, {}, 0, 0, {}, true};
    host->CallTool(host->FindToolIndex(kToolCodeLinks), nullptr, kMsgCallUrlTool, &request);
    const Block<PointList> area(request.areas);
    for (int32_t i = 0; i < area->count; ++i) {
        EXPECT_THAT(area->points[i].h / 65536.0,
                    testing::AllOf(testing::Ge(bounds.left - 1), testing::Le(bounds.right + 1)));
        EXPECT_THAT(area->points[i].v / 65536.0,
                    testing::AllOf(testing::Ge(bounds.top - 1), testing::Le(bounds.bottom + 1)));
    }
    for (const AnyBlock block : {request.urls, request.areas, request.more}) host->DisposeBlock(block);
}

TEST_F(Links, OfLettersHaveAnAreaInEachLineAndAreKnownToTheSuite) {
    Play("tool TEXT\n click 50,50\n type \"one\\ntwo\\nthree\"\n key shift+up\n link far\n key escape");
    EXPECT_EQ(Urls(true), "far|");
    Play("select all\n link near");
    EXPECT_EQ(Urls(true), "near,near,near|");

    TextObjectInfo info{};
    host->GetTextObjectInfo(Objects()[0], &info);
    const int32_t link = info.styles[info.runs->runs[0].style].linkId;
    const void* table = nullptr;
    ASSERT_EQ(host->GetBasicSuite()->AcquireSuite(kUrlEngineSuite, 1, &table), kNoError);
    const auto& suite = *static_cast<const UrlEngineSuite*>(table);
    Block<char> url, name;
    ASSERT_EQ(suite.GetLinkTexts(link, &url, &name), 0);
    EXPECT_STREQ(url, "near");
    host->DisposeBlock(url);
    LinkRecord record;
    LinkHighlight background, frame;
    EXPECT_EQ(suite.CopyLinkRecord(link, &record, sizeof record, &background, &frame), 0);
    EXPECT_EQ(suite.CopyLinkRecord(link + 1, &record, sizeof record, &background, &frame), -1);
    host->GetBasicSuite()->ReleaseSuite(kUrlEngineSuite, 1);
}

// Each damage alone: more letters than there is room for, and a style that there isn't.
TEST_F(Links, OfADamagedPathTextAreNone) {
    for (const bool lacksLetters : {true, false}) {
        Play("new\n line 50,50 150,150\n tool \"Path Text\"\n click 60,60\n type Lake\n key escape\n link "
             "lake");
        const ObjectRef text = Objects().back();
        auto* const record = static_cast<CurveTextData*>(host->GetObjectData(text));
        if (lacksLetters)
            record->numOfCharacters = INT16_MAX;
        else
            record->Characters()[0].styleIndex = INT16_MAX;
        EXPECT_EQ(Urls(true), lacksLetters ? "||" : "|lake|");
        Play("save damaged.orvane");
    }
}
} // namespace
