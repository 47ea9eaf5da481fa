// Documents that were saved before their form changed.
#include "Program/Scenes/Testing/SceneTest.h"

struct OlderDocuments : SceneTest {
    OlderDocuments() : SceneTest({"rasterio", "Gradient", "pathtext", "hotlinks"}) {}
};

TEST_F(OlderDocuments, AreReadWholeAndSavedAnew) {
    Play("open Program/Scenes/Testing/first-version.orvane");
    const std::vector<ReportedPage> pages = MakeReport().pages;
    const std::vector<uint32_t> first = ViewPixels();
    ASSERT_EQ(pages.size(), 2u);
    ASSERT_EQ(pages[0].objects.size(), 5u);
    EXPECT_EQ(pages[0].objects[3].text, "Along") << "the path";
    EXPECT_EQ(pages[1].objects[1].text, "Second");
    EXPECT_EQ(PixelAt(30, 26), 0x3060C0u) << "the picture";
    EXPECT_EQ(PixelAt(12, 12), 0xFFFFFFu) << "where it is transparent";
    EXPECT_NE(PixelAt(120, 14), PixelAt(120, 36)) << "the gradient";
    Play("page 2");
    EXPECT_EQ(PixelAt(20, 26), 0x808080u) << "the grey picture";
    Play("page 1\n save new.orvane\n open new.orvane");
    EXPECT_EQ(MakeReport().pages, pages);
    EXPECT_EQ(ViewPixels(), first);
}
