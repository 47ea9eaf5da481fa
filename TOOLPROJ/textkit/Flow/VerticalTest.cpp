#include "TOOLPROJ/textkit/Testing/TextkitTest.h"

namespace {

// Lines run down, the first one at the right.
class VerticalTextTest : public TextkitTest {
protected:
    VerticalTextTest() {
        host->SetVerticalTextMode(1);
        first = Frame(250, 50, 350, 200);
        second = Frame(100, 50, 200, 200);
        host->SetVerticalTextMode(0);
        Paste(first, Words(60));
        Play("fill none\npen none");
    }

    ObjectRef first, second;
};

TEST_F(VerticalTextTest, GoesOnInTheNextFrame) {
    EXPECT_GT(InkIn(336, 50, 350, 200), 0);
    EXPECT_EQ(InkIn(200, 50, 249, 200), 0);
    Link(first, second);
    EXPECT_EQ(StoryFrom(first), Words(60));
    EXPECT_GT(InkIn(186, 50, 200, 200), 0);
    const std::vector<std::string> lines = LinesOf(first);
    Play("select 300,100\ndrag 250,125 290,125");
    EXPECT_LT(LinesOf(first).size(), lines.size());
    EXPECT_EQ(StoryFrom(first), Words(60));
    Play("undo");
    EXPECT_EQ(LinesOf(first), lines);
}

TEST_F(VerticalTextTest, KeepsAwayFromWhatRepelsIt) {
    const std::vector<std::string> lines = LinesOf(first);
    EXPECT_GT(InkIn(290, 140, 330, 200), 0);
    Play("rectangle 290,140 330,200\nmenu \"Wrap > Repel\"\nselect none");
    EXPECT_EQ(InkIn(290, 140, 330, 200), 0);
    EXPECT_GT(InkIn(290, 50, 330, 140), 0);
    EXPECT_EQ(LinesOf(first)[0], lines[0]);
}

// The right edge was dragged down, and the left one stays.
TEST_F(VerticalTextTest, HasSlantedMargins) {
    Play("select 300,100\nmenu \"Slant Margin\"\ndrag 350,50 350,90\nkey escape");
    EXPECT_EQ(InkIn(336, 40, 350, 85), 0);
    EXPECT_GT(InkIn(336, 85, 350, 240), 0);
    EXPECT_GT(InkIn(250, 50, 270, 70), 0);
    Play("undo");
    EXPECT_GT(InkIn(336, 50, 350, 85), 0);
}

} // namespace
