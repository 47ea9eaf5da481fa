// The commands of the Acquire and Export menus, with their dialogs.
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Host/Output/Report/Report.h"
#include "Platform/Windows/User/Person.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <gmock/gmock.h>

namespace {
using testing::HasSubstr;

constexpr OwnerCode kModule = FourCC("gear");
constexpr int32_t kAcquireGif = 108, kAcquireJpeg = 112, kAcquirePng = 116;
constexpr int32_t kExportBmp = 201, kExportIcon = 205, kExportPng = 209, kExportTiff = 211;

class Commands : public Pictures {
protected:
    Commands() { host->NewDocumentOfKind(kDocumentIllustration); }

    static void ChooseFiles(const std::vector<std::string>& paths) {
        State<FileChoices>().answers.push_back({paths});
    }
    static FixedRect BoundsOfSelected(int32_t index) {
        FixedRect bounds;
        host->GetObjectPlacedBounds(host->GetMember(kSelection, index), &bounds);
        return bounds;
    }
    static void Acquire(int32_t command, const std::vector<std::string>& paths) {
        ChooseFiles(paths);
        EXPECT_TRUE(ChooseMenuCommand(kModule, command));
    }
    static bool Export(int32_t command, const std::string& path) {
        std::filesystem::remove(path);
        ChooseFiles({path});
        EXPECT_TRUE(ChooseMenuCommand(kModule, command));
        return std::filesystem::exists(path);
    }
};

TEST_F(Commands, AcquiredPicturesAreStaggeredAndSelected) {
    constexpr Fixed kStep = 15 * kFixedOne;
    const std::string inch = "-resize 72x72! -density 72x72 -units PixelsPerInch";
    Acquire(kAcquirePng, {Picture("first.png", inch), Picture("second.png", inch)});
    ASSERT_EQ(host->CountMembers(kSelection), 2);
    const FixedRect first = BoundsOfSelected(0), second = BoundsOfSelected(1);
    EXPECT_EQ(std::abs(second.left - first.left), kStep);
    EXPECT_EQ(std::abs(second.top - first.top), kStep);
    EXPECT_NEAR(first.right - first.left, 72 * kFixedOne, kFixedOne / 16);

    Acquire(kAcquirePng, {});
    EXPECT_EQ(host->CountMembers(kSelection), 2) << "no file was chosen";
    const Report placed = MakeReport();
    Undo();
    EXPECT_TRUE(MakeReport().pages[0].objects.empty());
    Redo();
    EXPECT_EQ(MakeReport().pages, placed.pages);
}

TEST_F(Commands, JpegPicturesCanStayInTheirFiles) {
    const std::string large = Picture("large.jpg", "-resize 900x700! -density 72x72 -units PixelsPerInch");
    State<FileChoices>().answers.push_back({{large}, 1, true});
    ASSERT_TRUE(ChooseMenuCommand(kModule, kAcquireJpeg));
    ASSERT_EQ(host->CountMembers(kSelection), 1);
    const FixedRect bounds = BoundsOfSelected(0);
    EXPECT_NEAR(bounds.right - bounds.left, 900 * kFixedOne, kFixedOne);
    EXPECT_EQ(PaintContentsOf(host->GetMember(kSelection, 0))->proxy.path, large);
}

TEST_F(Commands, OfSeveralImagesTheUserTakesSome) {
    const std::string many = Path("many.gif");
    OutputOf("gm convert -size 10x9 xc:red -size 20x9 xc:lime -size 30x9 xc:blue -size 40x9 xc:cyan " + many);
    Answering({"To=3 From=2"}, [&] { Acquire(kAcquireGif, {many}); });
    ASSERT_EQ(host->CountMembers(kSelection), 2);
    for (const int32_t i : {0, 1}) {
        const FixedRect bounds = BoundsOfSelected(i);
        EXPECT_EQ(bounds.right - bounds.left, (20 + 10 * i) * kFixedOne);
    }
    Answering({"To=2 From=4"}, [&] { Acquire(kAcquireGif, {many}); }); // the first one gives way
    EXPECT_EQ(host->CountMembers(kSelection), 1);
    // What was placed before stays.
    Answering({"To=1", "Cancel"}, [&] { Acquire(kAcquireGif, {many, many}); });
    EXPECT_EQ(host->CountMembers(kSelection), 1);
}

TEST_F(Commands, PicturesThatACutFileLacksAreToldOf) {
    for (const auto& [name, percent] :
         {std::pair("cut.gif", 66), {"cut.tif", 66}, {"cut.tif", 80}}) { // within the second one's palette
        const std::string cut = Path(name);
        OutputOf("gm convert -size 40x30 gradient:red-blue gradient:lime-red " + cut);
        std::filesystem::resize_file(cut, std::filesystem::file_size(cut) * size_t(percent) / 100);
        ASSERT_TRUE(OpenFile(cut).Succeeded());
        EXPECT_EQ(hostGlobals->hostServices->pages->CountPages(), 2) << name;
    }
    EXPECT_EQ(ShownAlerts().size(), 3u);
    Acquire(kAcquireGif, {Path("cut.gif")});
    EXPECT_EQ(host->CountMembers(kSelection), 1);
    EXPECT_EQ(ShownAlerts().size(), 4u);
}

TEST_F(Commands, PicturesOfAnIconFileLieInAnyOrder) {
    constexpr int32_t kAcquireIcon = 110;
    constexpr size_t kHeaderBytes = 6, kEntryBytes = 16;
    const std::string pictures[] = {Picture("first.png", "-resize 32x32!"),
                                    Picture("second.png", "-resize 32x32! -negate")};
    std::string entries[2], images[2];
    for (size_t i = 0; i < 2; ++i) {
        const std::string icon = Path("icon.ico");
        Acquire(kAcquirePng, {pictures[i]});
        ASSERT_TRUE(Export(kExportIcon, icon));
        entries[i] = BytesOf(icon).substr(kHeaderBytes, kEntryBytes);
        images[i] = BytesOf(icon).substr(kHeaderBytes + kEntryBytes);
    }
    const auto place = [&](size_t entry, size_t offset) {
        entries[entry][12] = char(offset & 0xFF);
        entries[entry][13] = char(offset >> 8);
    };
    const size_t imagesAt = kHeaderBytes + 2 * kEntryBytes;
    place(0, imagesAt + images[1].size());
    place(1, imagesAt);
    const std::string both = Path("both.ico"), saved = Path("saved.png");
    std::ofstream(both, std::ios::binary)
        << std::string("\0\0\1\0\2\0", kHeaderBytes) << entries[0] << entries[1] << images[1] << images[0];
    for (const int32_t number : {1, 2}) {
        Answering({number == 1 ? "To=1" : "From=2"}, [&] { Acquire(kAcquireIcon, {both}); });
        ASSERT_EQ(host->CountMembers(kSelection), 1);
        ASSERT_TRUE(Export(kExportPng, saved));
        EXPECT_TRUE(LookTheSame(pictures[number - 1], saved, 0)) << number;
    }

    // One of a kind that can't be read, and a file with nothing else.
    constexpr size_t kBitsAt = 14;
    const std::string none = Path("none.ico");
    std::string bytes = BytesOf(both);
    bytes[imagesAt + kBitsAt] = 32;
    std::ofstream(both, std::ios::binary) << bytes;
    bytes[imagesAt + images[1].size() + kBitsAt] = 32;
    std::ofstream(none, std::ios::binary) << bytes;
    Acquire(kAcquireIcon, {both});
    EXPECT_EQ(host->CountMembers(kSelection), 1);
    Acquire(kAcquireIcon, {both, none});
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("none.ico"));
}

TEST_F(Commands, AnUnlikelyResolutionIsAskedFor) {
    const std::string coarse = Picture("coarse.png", "-density 10x10 -units PixelsPerInch");
    Answering({"Resolution=144"}, [&] { Acquire(kAcquirePng, {coarse}); });
    const FixedRect bounds = BoundsOfSelected(0);
    EXPECT_NEAR(bounds.right - bounds.left, 61 * kFixedOne / 2, 2);
    Answering({"Cancel"}, [&] { Acquire(kAcquirePng, {coarse}); });
    EXPECT_TRUE(ShownAlerts().empty());

    Acquire(kAcquirePng, {Picture("scan.png", "-density 2400x2400 -units PixelsPerInch")});
    const FixedRect scan = BoundsOfSelected(0);
    EXPECT_NEAR(scan.right - scan.left, 61 * kFixedOne * 72 / 2400, 2);
}

TEST_F(Commands, ScannedPicturesArePlaced) {
    constexpr int32_t kSelectSource = 120, kScan = 121;
    const std::string inch = " -density 100x100 -units PixelsPerInch";
    for (const char* make : {"", "-colorspace gray", "-colors 9 -type Palette", "-monochrome"}) {
        const std::string picture = Picture("scanned.png", make + inch), saved = Path("saved.png");
        setenv("ORVANE_SCANNER", picture.c_str(), 1);
        EXPECT_TRUE(ChooseMenuCommand(kModule, kSelectSource));
        EXPECT_TRUE(ChooseMenuCommand(kModule, kScan));
        EXPECT_TRUE(ShownAlerts().empty());
        ASSERT_TRUE(Export(kExportPng, saved));
        EXPECT_TRUE(LookTheSame(picture, saved, 0)) << make;
        const FixedRect bounds = BoundsOfSelected(0);
        EXPECT_NEAR(bounds.right - bounds.left, 61 * 72 * kFixedOne / 100, kFixedOne / 16);
    }
    unsetenv("ORVANE_SCANNER");
    for (const int32_t command : {kSelectSource, kScan}) ChooseMenuCommand(kModule, command);
    ASSERT_EQ(ShownAlerts().size(), 2u);
    EXPECT_THAT(ShownAlerts()[1].message, HasSubstr("scanner driver is not installed"));
}

TEST_F(Commands, ExportsAskForTheCompression) {
    Acquire(kAcquirePng, {Picture("color.png")});
    const std::string tiff = Path("saved.tif"), bmp = Path("saved.bmp");
    Answering({"RLE LZW"}, [&] { EXPECT_TRUE(Export(kExportTiff, tiff)); });
    EXPECT_THAT(OutputOf("tiffinfo " + tiff), HasSubstr("Compression Scheme: LZW"));
    Answering({"Cancel"}, [&] { EXPECT_FALSE(Export(kExportTiff, tiff)); });

    Acquire(kAcquirePng, {Picture("indexed.png", "-colors 16 -type Palette")});
    Answering({"Compressed"}, [&] { EXPECT_TRUE(Export(kExportBmp, bmp)); });
    EXPECT_EQ(BytesOf(bmp)[30], 1) << "run lengths";
    EXPECT_TRUE(LookTheSame(Path("indexed.png"), bmp));
}

TEST_F(Commands, AReplayedScriptGivesTheCompression) {
    Acquire(kAcquirePng, {Picture("color.png")});
    SetScriptOptions("tif", "compres=rle");
    const std::string tiff = Path("saved.tif");
    person::SetReaction([](HWND) {
        ADD_FAILURE() << "the dialog opens";
        return false;
    });
    ASSERT_TRUE(Export(kExportTiff, tiff));
    EXPECT_THAT(OutputOf("tiffinfo " + tiff), HasSubstr("Compression Scheme: PackBits"));
}

TEST_F(Commands, AreDimmedWhereTheyCantWork) {
    EXPECT_FALSE(ChooseMenuCommand(kModule, kExportPng)) << "nothing is selected";
    Acquire(kAcquirePng, {Picture("almost.png", "-resize 32x31!")});
    EXPECT_FALSE(ChooseMenuCommand(kModule, kExportIcon));
    Acquire(kAcquirePng, {Picture("icon.png", "-resize 32x32!")});
    EXPECT_TRUE(Export(kExportIcon, Path("icon.ico")));
    MenuCommand command{{}, kExportIcon};
    application.Send(kModule, kMsgShowMenuCommandHelp, &command);
    EXPECT_EQ(StatusLineText(kHelpLine), "Save the selected image in the Windows ICON file format");
    CloseDocument(hostGlobals->hostServices->documents->GetCurrentDocument());
    EXPECT_FALSE(ChooseMenuCommand(kModule, kAcquirePng)) << "there is no document";
}

TEST_F(Commands, FailuresAreToldOnce) {
    Acquire(kAcquirePng, {Picture("color.png"), Picture("jpeg.jpg")});
    EXPECT_TRUE(MakeReport().pages[0].objects.empty());
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message,
              "jpeg.jpg: Could not open the file because the file is corrupted or not of that format.");
    Acquire(kAcquirePng, {Picture("color.png")});
    EXPECT_FALSE(Export(kExportPng, Path("no-such-folder/saved.png")));
    ASSERT_EQ(ShownAlerts().size(), 2u);
    EXPECT_EQ(ShownAlerts()[1].message, "Could not export the image because the file was not found.");
}
} // namespace
