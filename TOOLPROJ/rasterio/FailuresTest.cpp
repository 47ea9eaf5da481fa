// Bad files and exports that can't be finished: the user is told why, and nothing is lost.
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

#include "Core/API/Files.h"
#include "Platform/Host/Testing/Hindrances.h"

#include <gmock/gmock.h>

namespace {
using testing::EndsWith;

class Failures : public Pictures {
protected:
    // No file of ours but the given ones.
    static void ExpectOnly(std::vector<std::string> names) {
        std::vector<std::string> found;
        for (const auto& entry : std::filesystem::directory_iterator(Folder()))
            found.push_back(entry.path().filename());
        EXPECT_THAT(found, testing::UnorderedElementsAreArray(names));
    }
};

TEST_F(Failures, AStoppedExportLeavesTheEarlierFile) {
    ASSERT_TRUE(OpenFile(Picture("picture.png")).Succeeded());
    for (const char* name : {"earlier.png", "earlier.tif", "earlier.bmp"}) {
        std::ofstream(Path(name)) << "earlier";
        AskToStopAfter(20);
        EXPECT_EQ(SaveFile(Path(name)).result, kFileCanceled) << name;
        EXPECT_EQ(BytesOf(Path(name)), "earlier");
    }
    ExpectOnly({"picture.png", "earlier.png", "earlier.tif", "earlier.bmp"});
}

TEST_F(Failures, AFullDiskLeavesTheEarlierFile) {
    const std::string small = Picture("small.png", "-resize 32x32!"),
                      inks = Picture("inks.tif", "-colorspace CMYK");
    const std::string large = Picture("large.png");
    for (const auto& [picture, name] :
         {std::pair(large, "earlier.png"), std::pair(large, "earlier.tif"), std::pair(large, "earlier.bmp"),
          std::pair(large, "earlier.jpg"), std::pair(inks, "earlier.tif"), std::pair(small, "earlier.ico")}) {
        SCOPED_TRACE(picture + " as " + name);
        std::ofstream(Path(name)) << "earlier";
        ASSERT_TRUE(OpenFile(picture).Succeeded());
        {
            const LittleRoom room(500);
            const FileOutcome outcome = SaveFile(Path(name));
            EXPECT_EQ(outcome.result, kFileNotBegun);
            EXPECT_EQ(outcome.message, "Could not export the image because the disk is full.");
        }
        EXPECT_EQ(BytesOf(Path(name)), "earlier");
    }
    ExpectOnly({"small.png", "inks.tif", "large.png", "earlier.png", "earlier.tif", "earlier.bmp",
                "earlier.jpg", "earlier.ico"});
}

TEST_F(Failures, ForbiddenFilesStayAsTheyAre) {
    const std::string picture = Picture("picture.png"), earlier = Path("earlier.png"),
                      secret = Path("secret.png");
    std::ofstream(earlier) << "earlier";
    chmod(earlier.c_str(), 0444);
    std::filesystem::copy_file(picture, secret);
    chmod(secret.c_str(), 0);
    {
        const PlainUser user;
        EXPECT_EQ(OpenFile(secret).status, kNoPermission);
        ASSERT_TRUE(OpenFile(picture).Succeeded());
        for (const std::string& path : {earlier, Path("no-such-folder/new.png")}) {
            const FileOutcome outcome = SaveFile(path);
            EXPECT_EQ(outcome.result, kFileNotBegun) << path;
            EXPECT_FALSE(outcome.message.empty()) << path;
        }
    }
    EXPECT_EQ(BytesOf(earlier), "earlier");
    ExpectOnly({"picture.png", "earlier.png", "secret.png"});
}

TEST_F(Failures, APrivateFileStaysPrivate) {
    const std::string file = Picture("private.png");
    chmod(file.c_str(), 0600);
    ASSERT_TRUE(Converts(file, file));
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
}

// Nothing can be made in its folder, so that the file itself must be written.
TEST_F(Failures, AFileInAReadOnlyFolderIsKeptToo) {
    const std::string picture = Picture("picture.png"), folder = Path("folder"),
                      file = folder + "/earlier.bmp";
    std::filesystem::create_directory(folder);
    const std::string earlier(1000, 'e');
    std::ofstream(file) << earlier;
    chmod(file.c_str(), 0666);
    chmod(folder.c_str(), 0555);
    {
        const PlainUser user;
        EXPECT_TRUE(OpenFile(picture).Succeeded());
        AskToStopAfter(20);
        EXPECT_EQ(SaveFile(file).result, kFileCanceled);
        EXPECT_EQ(BytesOf(file), earlier);
        EXPECT_TRUE(SaveFile(file).Succeeded());
        EXPECT_TRUE(LookTheSame(picture, file));
    }
    chmod(folder.c_str(), 0755); // or else nobody but root can remove it
}

TEST_F(Failures, AnEmptyDocumentIsntExported) {
    uint8_t canExport = 1;
    for (const bool isOpen : {false, true}) {
        if (isOpen) host->NewDocumentOfKind(kDocumentIllustration);
        application.Send(FourCC("gear"), kMsgCanExport, &canExport);
        EXPECT_FALSE(canExport);
    }
    EXPECT_EQ(SaveFile(Path("empty.png")).result, kFileCanceled);
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message, "Cannot save because there are no exportable objects.");
    ExpectOnly({});
    ASSERT_TRUE(OpenFile(Picture("picture.png")).Succeeded());
    application.Send(FourCC("gear"), kMsgCanExport, &canExport);
    EXPECT_TRUE(canExport);
}

TEST_F(Failures, DamagedFilesAreRefusedWithAMessage) {
    std::vector<std::string> files{Path("cut.ico")};
    ASSERT_TRUE(Converts(Picture("icon.png", "-resize 32x32!"), files[0]));
    for (const char* extension : {"png", "jpg", "bmp", "tga", "pcx", "tif", "gif", "cal"})
        files.push_back(Picture(std::string("cut.") + extension));
    for (const std::string& path : files) {
        std::filesystem::resize_file(path, std::filesystem::file_size(path) / 2);
        const FileOutcome outcome = OpenFile(path);
        EXPECT_FALSE(outcome.Succeeded()) << path;
        EXPECT_EQ(outcome.message,
                  "Could not open the file because the file is corrupted or not of that format.")
            << path;
    }
    const std::pair<const char*, std::string> withoutPictures[] = {
        {"none.dcx", "\xB1\x68\xDE\x3A" + std::string(4096, '\0')},
        {"none.tif", std::string("II*\0\x08\0\0\0\x0E\0\0\1\3\0", 14)},
    };
    for (const auto& [name, bytes] : withoutPictures) {
        std::ofstream(Path(name)) << bytes;
        EXPECT_FALSE(OpenFile(Path(name)).Succeeded()) << name;
    }
    // Of twelve planes.
    std::ofstream(Path("odd.iff")) << std::string(
                                          "FORM\0\0\0\x28ILBMBMHD\0\0\0\x14\0\x10\0\1\0\0\0\0\x0C\0\0\0"
                                          "\0\0\1\1\0\x10\0\1"
                                          "BODY\0\0\0\x18",
                                          48) +
                                          std::string(24, '\0');
    EXPECT_THAT(OpenFile(Path("odd.iff")).message, EndsWith("or of a mode that is not supported."));
    const std::string png = BytesOf(Picture("icon.png")), header("\0\0\1\0\1\0\0\0\0\0\1\0\x20\0", 14);
    std::ofstream(Path("png.ico")) << header << char(png.size()) << char(png.size() >> 8)
                                   << std::string("\0\0\x16\0\0\0", 6) << png;
    EXPECT_THAT(OpenFile(Path("png.ico")).message, EndsWith("stored as PNG, can't be read."));
    std::ofstream(Path("empty.png")).close();
    EXPECT_FALSE(OpenFile(Path("empty.png")).Succeeded());
    std::filesystem::copy_file(Picture("right.png"), Path("wrong.jpg"));
    EXPECT_TRUE(OpenFile(Path("wrong.jpg")).Succeeded()) << "names may lie";
}
} // namespace
