#include "Core/API/LinkSuite.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>

namespace {
struct Links : SceneTest {
    Links() : SceneTest({"hotlinks"}) {}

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
} // namespace
