#include "Platform/Host/Document/Images/PaintObjects.h"
#include "TOOLPROJ/brushwork/Testing/BrushworkTest.h"

namespace {
// A picture as PNG files give it: what is transparent stands in a mask of the object, and hides black.
struct MaskedPictures : BrushworkTest {
    MaskedPictures() {
        const auto isShown = [](int row, int column) {
            return row >= 30 && row < 90 && column >= 30 && column < 90;
        };
        Open(kRgbMode, [&](int channel, int row, int column) {
            return isShown(row, column) ? Patches(channel, row, column) : 0;
        });
        ImageRef mask;
        hostGlobals->hostServices->imageDocs->NewImageDoc(kGrayMode, kHeight, kWidth, false, &mask);
        const Levels levels = LevelsOf([&](int row, int column) { return isShown(row, column) ? 255 : 0; });
        Channel& channel = *FindChannel(mask->channels[0].channel);
        channel.Write(channel.Bounds(), levels.data(), kWidth, 1);
        Play("menu \"Leave Paint Mode\"");
        Contents().mask = HeldImage(mask);
        Play("menu \"Paint Mode\"");
    }

    static PaintContents& Contents() { return *PaintContentsOf(Objects()[0]); }
    // The colours, the transparency channel if there is one, and the mask.
    static std::vector<Levels> State() {
        std::vector<Levels> planes;
        for (const ImageRef shown : {ImageRef(Contents().image), ImageRef(Contents().mask)})
            for (int i = 0; shown && i < shown->channelCount; ++i)
                planes.push_back(Read(shown->channels[i].channel));
        return planes;
    }
};

TEST_F(MaskedPictures, HaveTheirTransparencyChangedAndUndoneWithThePixels) {
    const struct {
        const char* acts;
        int row, column, opacity;
    } changes[] = {{"tool Marker\nclick 120,20", 20, 120, 255},
                   {"tool Bucket\nclick 120,20", 20, 120, 255},
                   {"answer Radius=8\nmenu \"Gaussian Blur\"", 60, 28, 95},
                   {"tool Marquee\ndrag 40,40 80,80\ncontext 5,5 Cut", 60, 60, 0},
                   {"tool Marquee\ndrag 40,40 80,80\ndrag 60,60 160,60", 60, 160, 255}};
    const std::vector<Levels> before = State();
    for (const auto& [acts, row, column, opacity] : changes) {
        Play(std::string("pen #ff0000\n") + acts);
        const std::vector<Levels> after = State();
        ASSERT_TRUE(MaskChannelOf(Contents().image)) << acts;
        EXPECT_FALSE(Contents().mask) << acts;
        EXPECT_NEAR(after[3].At(row, column), opacity, 40) << acts;
        EXPECT_EQ(after[0].At(140, 10), 255) << acts << ": black that was hidden comes to light";

        // Paint mode is left, and the picture moved, which comes between.
        Play("menu \"Leave Paint Mode\"\ntool arrow\nselect 60,60\ndrag 60,60 70,70\nundo");
        while (MaskChannelOf(Contents().image)) Play("undo");
        EXPECT_TRUE(State() == before) << acts;
        Play("redo");
        EXPECT_TRUE(State() == after) << acts;
        while (MaskChannelOf(Contents().image)) Play("undo");
        Play("menu \"Paint Mode\"");
    }
}

TEST_F(MaskedPictures, AreSelectedByWhatIsSeen) {
    const std::vector<Levels> before = State();
    Play("tool Wand\nanswer Anti-Alias=no\noptions\nclick 120,20");
    EXPECT_EQ(Selection(), LevelsOf([&](int row, int column) { return 255 - before[3].At(row, column); }));
    Play("menu \"Leave Paint Mode\"");
    EXPECT_TRUE(State() == before);
}

TEST_F(MaskedPictures, KeepSelectionsThatAreSaved) {
    const std::vector<Levels> before = State();
    for (const char* command : {"menu \"Channel Mask from Selection\"", "context 5,5 \"Save Selection\""}) {
        Play("tool Marquee\ndrag 40,40 60,60\n" + std::string(command) + "\nmenu \"Leave Paint Mode\"");
        ASSERT_EQ(State().size(), 5u) << command;
        EXPECT_EQ(State()[4].At(50, 50), 255);
        Play("undo");
        EXPECT_TRUE(State() == before);
        Play("menu \"Paint Mode\"");
    }
}

// As layers of Photoshop files have it.
TEST_F(MaskedPictures, MayHaveAnOpaqueChannelBesideTheMask) {
    ImageRef opaque;
    hostGlobals->hostServices->imageDocs->NewImageDoc(kGrayMode, kHeight, kWidth, false, &opaque);
    const HeldImage held(opaque);
    FindChannel(opaque->channels[0].channel)->Fill(255);
    Play("menu \"Leave Paint Mode\"");
    ASSERT_TRUE(TakeTransparency(Contents().image, opaque));
    Play("menu \"Paint Mode\"\npen #ff0000\ntool Marker\nclick 120,20");
    EXPECT_FALSE(Contents().mask);
    EXPECT_EQ(MaskChannelOf(Contents().image)->PixelAt(20, 120), 255);
    EXPECT_EQ(MaskChannelOf(Contents().image)->PixelAt(5, 5), 0);
}

// So are the layers of Photoshop files.
TEST_F(MaskedPictures, ArePaintedInGroupsToo) {
    Play("menu \"Leave Paint Mode\"\nrectangle 150,10 190,60\nselect all\nmenu Group\nselect none");
    const std::vector<ReportedPage> before = MakeReport().pages;
    ASSERT_EQ(Objects().size(), 1u);
    for (const char* way :
         {"menu \"Image > Paint Mode\"\ntool Marker", "tool Marker", "tool arrow\ndouble 60,60"}) {
        Play(std::string(way) + "\ntool Marker\npen #ff00ff\ndrag 50,50 70,70");
        EXPECT_EQ(PixelAt(60, 60), 0xff00ffu) << way;
        Play("menu Invert\nmenu \"Leave Paint Mode\"");
        EXPECT_EQ(PixelAt(60, 60), 0x00ff00u) << way;
        Play("undo\nundo");
        EXPECT_TRUE(MakeReport().pages == before) << way;
        EXPECT_NE(PixelAt(60, 60), 0xff00ffu) << way;
    }
    Play("menu \"Image > Paint Mode\"\ndrag 50,50 70,70\nundo\nundo");
    EXPECT_EQ(Objects().size(), 2u) << "the group is undone while its picture is painted";
}

TEST_F(MaskedPictures, LeaveTheirClearGroundToThoseBehindThemInAGroup) {
    Play(
        "menu \"Leave Paint Mode\"\nselect 60,60\nmenu Duplicate\nselect none\ntool arrow\ndrag 60,60 80,80\n"
        "select all\nmenu Group\nselect none");
    const uint32_t behind = PixelAt(45, 45);
    Play("double 45,45\nmenu Invert\nmenu \"Leave Paint Mode\"");
    EXPECT_EQ(PixelAt(45, 45), behind ^ 0xffffff);
}

TEST_F(MaskedPictures, StayAsTheyAreWhileSomethingIsOnlySelectedOrCopied) {
    const std::vector<Levels> before = State();
    Play("tool Marquee\ndrag 10,10 60,60\ncontext 5,5 Copy\ncontext 5,5 \"New Image from Selection\"");
    EXPECT_TRUE(State() == before);
    const ImageRef copy = PaintContentsOf(Objects()[1])->image;
    ASSERT_TRUE(MaskChannelOf(copy));
    EXPECT_EQ(MaskChannelOf(copy)->PixelAt(5, 5), 0);
    EXPECT_EQ(MaskChannelOf(copy)->PixelAt(45, 45), 255);
}
} // namespace
