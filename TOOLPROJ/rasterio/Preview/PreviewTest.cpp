// The export preview and the animated GIF, worked as a person does.
#include "Core/API/ImageDocs.h"
#include "Core/API/Preferences.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

#include <cstring>
#include <gmock/gmock.h>

namespace {
using testing::ContainsRegex;

struct Preview : SceneTest {
    Preview() : SceneTest({"rasterio"}) {
        // Red, green and blue thirds; a tile shows it from 264,135 on.
        OutputOf("gm convert -size 20x30 xc:red xc:lime xc:blue +append " + Written("thirds.png"));
        Play("open " + Written("thirds.png"));
    }

    // Calls `look` with the dialog after the acts, and exports.
    void Export(const std::string& name, const std::string& acts,
                const std::function<void(HWND)>& look = {}) {
        static DialogProcs real;
        static std::function<void(HWND)> atEnd;
        real = *host;
        atEnd = look;
        host->EndDialog = [](HWND dialog, int32_t code) {
            if (atEnd) atEnd(dialog);
            real.EndDialog(dialog, code);
        };
        Play("answer " + acts + "; press Export\nsave " + name);
        host->EndDialog = real.EndDialog;
    }

    static std::string TextOf(HWND dialog, int32_t item) {
        char text[100];
        host->GetDialogItemText(dialog, item, text, sizeof text);
        return text;
    }
    // Of the three thirds: 'x' where it is transparent.
    std::string Holes() const {
        const std::string pixels = OutputOf("gm convert " + Written("a.gif") + " -matte -depth 8 rgba:-");
        std::string holes;
        for (const size_t x : {10, 30, 50}) holes += pixels.at(x * 4 + 3) ? '.' : 'x';
        return holes;
    }
};

TEST_F(Preview, ATileShowsThePixelsAndTheSizeOfItsFile) {
    OutputOf("gm convert Samples/lake.jpg -resize 600x400 " + Written("lake.png"));
    Play("open " + Written("lake.png"));
    for (const auto& [name, acts] :
         {std::pair("a.jpg", "Quality=5 Downsampling=no"), {"a.gif", "\"Max Colors\"=8 Dither=yes"}}) {
        std::string size;
        RECT place{}, window{};
        Export(name, acts + std::string("; drag 510 100,100 95,60; picture shown.png"), [&](HWND dialog) {
            size = TextOf(dialog, 520);
            EXPECT_THAT(TextOf(dialog, 190), "(5,40)");
            GetWindowRect(GetDlgItem(dialog, 510), &place);
            GetWindowRect(dialog, &window);
        });
        EXPECT_NEAR(std::stod(size), double(BytesOf(Written(name)).size()) / 1024, 0.005);
        OutputOf("cd " + Written("") + "; gm convert shown.png -crop 580x290+" +
                 std::to_string(place.left - window.left) + '+' + std::to_string(place.top - window.top) +
                 " tile.ppm; gm convert " + name + " -crop 580x290+5+40 file.ppm");
        EXPECT_TRUE(LookTheSame(Written("tile.ppm"), Written("file.ppm"),
                                name == std::string("a.gif") ? 1e-6 : 0.003))
            << name;
        const std::string seen = BytesOf(Written(name));
        Export(name, acts);
        EXPECT_TRUE(BytesOf(Written(name)) == seen) << name << " is another file when nobody looks";
    }
}

TEST_F(Preview, LookingLeavesWhatIsBeingTyped) {
    Play("open Samples/lake.jpg");
    Export("a.gif", "Dither=yes; picture a.png; \"Dither value\"=30; \"Max Colors\"=16; picture a.png");
    const std::string seen = BytesOf(Written("a.gif"));
    Export("a.gif", "Dither=yes; \"Dither value\"=30; \"Max Colors\"=16");
    EXPECT_TRUE(BytesOf(Written("a.gif")) == seen);
}

TEST_F(Preview, DroppersMarkColours) {
    // The table has blue, red, green.
    for (const auto& [acts, holes] : {
             std::pair("click 510 270,150", "..."),
             {"press 2110; click 510 270,150; click 510 310,150", "x.x"},
             {"press 2110; drag 510 270,150 290,150 270,150", "xx."},
             {"press 2110; drag 2000 4,4 12,4 20,4; click 510 290,150", "x.x"},
             {"press 2110; click 510 270,150; Palette=WebPalette216", "x.."},
             {"press 2110; drag 510 270,150 290,150; press 2120; click 510 310,150", "..x"},
             {"press 2120; press 2120; click 510 270,150", "..."},
             {"press 2110; drag 2000 4,4 12,4; \"Show Preview\"=no", ".xx"},
         }) {
        Export("a.gif", std::string("Palette=Exact; ") + acts);
        EXPECT_EQ(Holes(), holes) << acts;
    }
}

TEST_F(Preview, ThePicturesOwnTransparencyCanBeTurnedOff) {
    OutputOf("gm convert " + Written("thirds.png") + " -transparent lime " + Written("hole.png"));
    Play("open " + Written("hole.png"));
    Export("a.gif", "Interlaced=no");
    EXPECT_EQ(Holes(), ".x.");
    Export("a.gif", "370=\"Selected Colors\"");
    EXPECT_EQ(Holes(), "...");
}

TEST_F(Preview, OtherChannelsOfATransparentPictureAreOffered) {
    OutputOf("gm convert " + Written("thirds.png") + " -transparent lime " + Written("hole.png"));
    Play("open " + Written("hole.png") + "\nselect all");
    ImageDoc& image = *PaintImageOf(host->GetMember(kSelection, 0));
    ImageChannel& added = image.channels[image.channelCount++];
    added.id = ++image.nextChannelId;
    std::strcpy(added.name, "Sky & sea");
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    ASSERT_EQ(channels.NewChannel(image.height, image.width, 8, &added.channel), kNoError);
    const PixelRect blue{0, 40, 30, 60};
    const std::vector<uint8_t> opaque(30 * 20, 255);
    ASSERT_EQ(channels.WriteChannelRect(added.channel, &blue, opaque.data(), 20, 1), kNoError);
    Export("a.gif", "370=\"Sky & sea\"");
    EXPECT_EQ(Holes(), "xx.");
}

TEST_F(Preview, TransparencyBelongsToThePictureAndNotToTheSettings) {
    OutputOf("gm convert " + Written("thirds.png") + " -transparent lime " + Written("hole.png"));
    Play("open " + Written("hole.png"));
    Export("a.gif", "530=\"JPEG 80%\"; 530=\"GIF 256\"",
           [](HWND dialog) { EXPECT_EQ(TextOf(dialog, 220) + TextOf(dialog, 550), "255-"); });
    EXPECT_EQ(Holes(), ".x.");
    Play("open " + Written("thirds.png"));
    Export("a.gif", "Interlaced=yes", [](HWND dialog) { EXPECT_EQ(TextOf(dialog, 220), "256"); });
}

TEST_F(Preview, AClickChoosesAnotherTileWhereNoDropperShows) {
    Export("a.jpg", "press 2060; Format=GIF; press 2110; Format=JPEG; click 610 5,5; Quality=20",
           [](HWND dialog) { EXPECT_EQ(TextOf(dialog, 550) + TextOf(dialog, 650), "-+"); });
}

TEST_F(Preview, ZoomingKeepsTheMiddleOrBringsTheClickedPointThere) {
    Export("a.jpg", "210=\"3200 %\"", [](HWND dialog) { EXPECT_EQ(TextOf(dialog, 190), "(20,10)"); });
    Export("a.jpg", "210=\"1600 %\"; press 2090; click 510 100,150; click 510 5,5", [](HWND dialog) {
        EXPECT_EQ(TextOf(dialog, 190), "(8,10)");
        EXPECT_EQ(host->GetDialogItemValue(dialog, 210), 1);
    });
}

TEST_F(Preview, TheTilesGrowWithTheWindow) {
    Export("a.jpg", "press 2080", [](HWND dialog) {
        RECT window;
        GetWindowRect(dialog, &window);
        MoveWindow(dialog, 0, 0, window.right - window.left + 101, window.bottom - window.top + 50, TRUE);
        ShortRect tile, format;
        host->GetDialogItemRect(dialog, 800, &tile);
        host->GetDialogItemRect(dialog, 120, &format);
        EXPECT_EQ(std::tuple(tile.top, tile.left, tile.bottom, tile.right), std::tuple(211, 351, 421, 701));
        EXPECT_EQ(format.top, 425);
    });
}

TEST_F(Preview, TilesAndNamedSettingsAreKept) {
    std::string name = "R&D-"; // as much of it as there is room for, in whole letters
    for (int i = 0; i < 19; ++i) name += "写";
    Play("answer press 2060; click 610 5,5; Quality=57; press 650; Quality=20; press Export\nanswer " + name +
         "真\nsave a.jpg");
    const PrefResourceRef stored = host->GetPrefResource(FourCC("gear"), 200);
    EXPECT_EQ(host->GetPrefResourceSize(stored), 672);
    Export("b.jpg", "530=" + name, [](HWND dialog) {
        EXPECT_EQ(TextOf(dialog, 140), "20");
        EXPECT_EQ(TextOf(dialog, 550) + TextOf(dialog, 650), "-+");
    });
    EXPECT_EQ(BytesOf(Written("a.jpg")), BytesOf(Written("b.jpg")));

    Export("b.jpg", "630=\"JPEG 80%\"; press 650", [](HWND dialog) { // it is deleted, and R&D moves up
        EXPECT_EQ(host->GetDialogItemValue(dialog, 530), 2);
        EXPECT_EQ(TextOf(dialog, 650), "+");
    });

    static_cast<uint8_t*>(host->GetPrefResourcePtr(stored))[668] = 9; // no mode
    Export("b.jpg", "Smoothing=0", [](HWND dialog) { EXPECT_FALSE(host->IsDialogItemShown(dialog, 610)); });
}

TEST_F(Preview, BadSettingsWriteNothing) {
    for (const char* save : {"a.jpg Quality=101", "a.jpg Format=GIF", "a.gif \"Max Colors\"=300"}) {
        EXPECT_NE(FailureOf(std::string("save ") + save), "") << save;
        EXPECT_FALSE(std::filesystem::exists(Written("a.jpg")) || std::filesystem::exists(Written("a.gif")));
    }
}

TEST_F(Preview, TheFileIsNamedAfterItsFormat) {
    Play("select all\nanswer Format=JPEG; press Export\nanswer m.gif\nmenu \"Export Image > GIF/JPEG\"");
    EXPECT_EQ(BytesOf(Written("m.jpg")).substr(0, 2), "\xFF\xD8");
    EXPECT_FALSE(std::filesystem::exists(Written("m.gif")));
}

TEST_F(Preview, PagesBecomeFrames) {
    const auto save = [&](const std::string& settings) {
        Play("save a.gif Format=\"GIF Animated\" " + settings);
        return OutputOf("gifsicle -I " + Written("a.gif"));
    };
    Play("new 100,80\npen none\nfill red\npage new\nrectangle 30,40 50,50\npage new\nrectangle 30,40 50,50");
    EXPECT_THAT(save("\"Auto Crop\"=yes time(s)=3"),
                ContainsRegex("loop count 3.*#0 100x80\n *delay 1.00s.*#1 20x10 at 30,40\n.*#2 100x80"));
    EXPECT_THAT(save("\"Auto Crop\"=yes \"Transparent Background\"=yes \"Infinite Loop\"=yes"),
                ContainsRegex("loop forever.*#1 100x80 transparent [0-9]\n *disposal background"));
    EXPECT_THAT(save("resolution=36"), ContainsRegex("#0 50x40"));
    EXPECT_THAT(FailureOf("save b.gif Format=\"GIF Animated\" antialias=yes"), ContainsRegex("Antialiasing"))
        << "the dialog has its own";
}
} // namespace
