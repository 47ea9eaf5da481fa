// Pictures that stay in their files: the window shows small copies, all else gets every pixel.
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <iterator>

namespace {
struct LinkedPictures : SceneTest {
    LinkedPictures() : SceneTest({"rasterio", "pixelfx"}) {
        Play("new 1300,60\n pen none\n fill red\n oval 3,3 901,58\n fill blue\n oval 400,9 1290,40\n"
             "save wide.jpg\n new 1300,60\n answer wide.jpg\n" +
             acquire + "save embedded.png\n new 1300,60\n answer wide.jpg option=yes\n" + acquire);
    }

    std::string Saved(const std::string& name) const {
        std::ifstream file(Written(name), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // The last alert when the document is saved now; empty when there is none.
    std::string NoticeOfSaving() {
        const size_t before = ShownAlerts().size();
        Play("save noticed.png");
        return ShownAlerts().size() > before ? ShownAlerts().back().message : "";
    }
    static const PaintContents& Contents() { return *PaintContentsOf(Objects()[0]); }

    const std::string acquire = "menu \"Acquire Image > JPEG...\"\n";
};
} // namespace

TEST_F(LinkedPictures, AreWrittenWithAllTheirPixels) {
    EXPECT_EQ(Contents().image->width, 650);
    Play("save linked.png\n save linked.orvane\n open linked.orvane\n save reopened.png\n"
         "select all\n menu Duplicate\n undo\n save copied.png");
    for (const char* name : {"linked.png", "reopened.png", "copied.png"})
        EXPECT_TRUE(Saved(name) == Saved("embedded.png")) << name;
    EXPECT_EQ(Contents().image->width, 650);
}

TEST_F(LinkedPictures, LeaveTheirFileWhenTheyAreChanged) {
    const std::string file = Saved("wide.jpg");
    Play("select all\n menu \"Paint Mode\"\n menu Invert\n save inverted.png");
    EXPECT_EQ(Contents().image->width, 1300);
    EXPECT_EQ(Contents().proxy.path, "");
    Play(
        "undo\n save undone.png\n redo\n menu \"Leave Paint Mode\"\n save redone.png\n undo\n save left.png");
    EXPECT_EQ(Contents().image->width, 650);
    EXPECT_NE(Contents().proxy.path, "");
    EXPECT_TRUE(Saved("undone.png") == Saved("embedded.png"));
    EXPECT_TRUE(Saved("left.png") == Saved("embedded.png"));
    EXPECT_FALSE(Saved("inverted.png") == Saved("embedded.png"));
    EXPECT_TRUE(Saved("redone.png") == Saved("inverted.png"));
    EXPECT_TRUE(Saved("wide.jpg") == file);
}

TEST_F(LinkedPictures, FromOutsideTheDocumentsFolderAreNamedWhenTheyGoAlong) {
    EXPECT_EQ(NoticeOfSaving(), "") << "who has just linked it knows";
    std::filesystem::create_directory(Written("forms"));
    Play("save forms/form.orvane\n open forms/form.orvane");
    for (int i = 0; i < 2; ++i) EXPECT_THAT(NoticeOfSaving(), testing::HasSubstr("wide.jpg lies outside"));
    const size_t before = ShownAlerts().size();
    Play("select all\n menu Duplicate\n picture window.png\n menu \"Export Image\"");
    EXPECT_EQ(ShownAlerts().size(), before) << "nothing has gone along";
    for (size_t exports = 1; exports <= 2; ++exports) {
        Play("undo\n select all\n answer exported.png\n menu \"Export Image > PNG...\"\n menu Duplicate");
        EXPECT_EQ(ShownAlerts().size(), before + exports);
    }
}

TEST_F(LinkedPictures, ThatCannotBeReadAreNamedAndShownSmall) {
    Play("save linked.orvane");
    EXPECT_EQ(NoticeOfSaving(), "");
    const std::string path = Written("wide.jpg");
    std::filesystem::copy(Written("embedded.png"), path, std::filesystem::copy_options::overwrite_existing);
    EXPECT_THAT(NoticeOfSaving(), testing::HasSubstr("wide.jpg can't be read"));
    std::filesystem::remove(path);
    EXPECT_THAT(NoticeOfSaving(), testing::HasSubstr("wide.jpg isn't there"));
    std::filesystem::create_directory(path);
    EXPECT_THAT(NoticeOfSaving(), testing::HasSubstr("wide.jpg isn't there"));
    std::filesystem::remove(path);
    Play("new 1200,60\n oval 3,3 901,58\n save wide.jpg\n open linked.orvane");
    EXPECT_THAT(NoticeOfSaving(), testing::HasSubstr("wide.jpg has another size now"));
}
