// From one file to another, checked with what independent programs read.
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

#include <algorithm>
#include <gmock/gmock.h>

namespace {
using testing::HasSubstr;

using Conversion = Pictures;

TEST_F(Conversion, KeepsThePictureAndItsModeInEveryFormat) {
    const std::string pictures[] = {
        Picture("color.png", "-density 300x300 -units PixelsPerInch"),
        Picture("grey.png", "-colorspace gray -density 300x300 -units PixelsPerInch"),
        Picture("indexed.png", "-colors 64 -type Palette -density 300x300 -units PixelsPerInch"),
        Picture("bits.png", "-monochrome -density 300x300 -units PixelsPerInch"),
    };
    struct Result {
        const char* type;
        double difference;
    };
    constexpr double kLossy = 0.05, kOtherColors = 1;
    using Results = std::array<Result, 4>; // of the four pictures
    const Results kept{{{"TrueColor", 0}, {"Grayscale", 0}, {"Palette", 0}, {"Bilevel", 0}}};
    const Results jpeg{
        {{"TrueColor", kLossy}, {"Grayscale", kLossy}, {"TrueColor", kLossy}, {"Grayscale", kLossy}}};
    const Results gif{{{"Palette", kLossy}, {"Grayscale", 0}, {"Palette", 0}, {"Bilevel", 0}}};
    const Results bits{
        {{"Bilevel", kOtherColors}, {"Bilevel", kOtherColors}, {"Bilevel", kOtherColors}, {"Bilevel", 0}}};
    const struct {
        const char *extension, *format, *resolution; // in the format's own unit
        const Results& results;
    } cases[] = {
        {"bmp", "BMP", "118.11 118.11", kept}, {"png", "PNG", "118.11 118.11", kept},
        {"tif", "TIFF", "300 300", kept},      {"pcx", "PCX", "300 300", kept},
        {"dcx", "DCX", "300 300", kept},       {"tga", "TGA", "72 72", kept},
        {"jpg", "JPEG", "300 300", jpeg},      {"gif", "GIF", "72 72", gif},
        {"cal", "CALS", "300 300", bits},
    };
    for (const auto& [extension, format, resolution, results] : cases) {
        SCOPED_TRACE(format);
        // Looked at in one run, whose start takes longer than the looking. Only its complaints count of the
        // comparisons.
        std::string commands, expected;
        for (size_t i = 0; i < std::size(pictures); ++i) {
            const auto& [type, difference] = results[i];
            const std::string saved = Path(std::to_string(i) + "." + extension);
            const std::string back = Path(std::to_string(i) + "-back.png");
            ASSERT_TRUE(Converts(pictures[i], saved) && Converts(saved, back)) << type;
            const std::string compare = "compare -auto-orient -metric MAE -maximum-error ";
            commands += "identify -format '%m %wx%h %x %y %r' " + saved + '\n' + "identify -format '%r' " +
                        back + '\n' + compare + std::to_string(difference) + ' ' + pictures[i] + ' ' + saved +
                        '\n' + compare + "0 " + saved + ' ' + back + '\n';
            expected += std::string(format) + " 61x47 " + resolution + ' ' + type + '\n' + type + '\n';
        }
        const std::string script = Path("looks.txt");
        std::ofstream(script) << commands;
        EXPECT_EQ(OutputOf("gm batch -prompt off " + script + " 2>&1 | grep -v '^  *\\|^Image Diff'"),
                  expected);
    }
}

TEST_F(Conversion, ReadsOldFilesOfOtherPrograms) {
    const std::string color = Picture("color.ppm"), few = Picture("few.ppm", "-colors 16 +dither");
    const std::string bits = Picture("bits.pbm", "-resize 576x720! -monochrome");
    const std::string small = Picture("small.ppm", "-resize 32x32! -colors 16 +dither");
    const struct {
        const char *program, *extension;
        std::string picture;
    } cases[] = {
        {"pbmtomacp", "mac", bits},      {"pbmtogem", "img", bits},      {"ppmtoilbm -24force", "iff", color},
        {"ppmtoilbm", "iff", few},       {"ppmtowinicon", "ico", small}, {"ppmtopcx", "pcx", few},
        {"ppmtotga -rgb", "tga", color}, {"ppmtobmp", "bmp", few},
    };
    for (const auto& [program, extension, picture] : cases) {
        const std::string file = Path(std::string("old.") + extension), read = Path("read.png");
        std::filesystem::remove(read);
        OutputOf(std::string("(") + program + " -quiet " + picture + " >" + file + ')');
        EXPECT_TRUE(Converts(file, read)) << program;
        EXPECT_TRUE(LookTheSame(picture, read, 0)) << program;
    }
    const std::string saved = Path("saved.iff"), seen = Path("seen.ppm");
    ASSERT_TRUE(Converts(Picture("color.png"), saved));
    OutputOf("(ilbmtoppm -quiet " + saved + " >" + seen + ')');
    EXPECT_TRUE(LookTheSame(Path("color.png"), seen, 0));
}

TEST_F(Conversion, KeepsTransparencyWhereTheFormatHasIt) {
    const std::string clear = Path("clear.png");
    OutputOf("gm convert -size 40x30 xc:red -matte -operator opacity assign 60% " + clear);
    for (const char* extension : {"png", "tif", "tga"}) {
        const std::string saved = Path(std::string("clear-saved.") + extension);
        ASSERT_TRUE(Converts(clear, saved));
        EXPECT_TRUE(LookTheSame(clear, saved)) << extension;
        EXPECT_EQ(OutputOf("gm identify -format %A " + saved), "true\n") << extension;
    }
    const std::string hole = Path("hole.png");
    OutputOf("gm convert -size 40x30 xc:red -fill white -draw 'rectangle 9,9 20,20' -transparent white " +
             hole);
    ASSERT_TRUE(Converts(hole, Path("hole.gif")));
    EXPECT_TRUE(LookTheSame(hole, Path("hole.gif")));
    const std::string flat = Path("flat.png"), saved = Path("flat.bmp");
    OutputOf("gm composite " + clear + " -size 40x30 xc:white " + flat);
    ASSERT_TRUE(Converts(clear, saved));
    EXPECT_TRUE(LookTheSame(flat, saved)) << "on white where there is no transparency";
    ASSERT_TRUE(Converts(clear, Path("clear.cal")) && Converts(flat, Path("flat.cal")));
    EXPECT_EQ(BytesOf(Path("clear.cal")), BytesOf(Path("flat.cal"))) << "faint colours have few dots";
}

TEST_F(Conversion, KeepsTheInksOfCmykPictures) {
    const std::string inks = Picture("inks.tif", "-colorspace CMYK -density 300x300 -units PixelsPerInch");
    const std::string saved = Path("inks-saved.tif");
    ASSERT_TRUE(Converts(inks, saved));
    EXPECT_TRUE(LookTheSame(inks, saved));
    EXPECT_EQ(BytesOf(saved).size(), 230u + 61 * 47 * 4);
    const std::string described = OutputOf("tiffinfo -s " + saved);
    for (const char* line : {"Image Width: 61 Image Length: 47", "Resolution: 300, 300 pixels/inch",
                             "Photometric Interpretation: separated", "1 Strips:", "[     230,    11468]"})
        EXPECT_THAT(described, HasSubstr(line));
    EXPECT_THAT(described, Not(HasSubstr("Warning")));
}

TEST_F(Conversion, AsksBeforeInksBecomeRgb) {
    // Turquoise is where a way through other colours would show.
    const std::string inks = Picture("inks.tif", "-fill '#00c0c0' -colorize 90 -colorspace CMYK"),
                      saved = Path("inks.png");
    const size_t alerts = ShownAlerts().size();
    AnswerNextAlert({2, "", false});
    ASSERT_TRUE(OpenFile(inks).Succeeded());
    EXPECT_EQ(SaveFile(saved).result, kFileCanceled);
    EXPECT_FALSE(std::filesystem::exists(saved));
    EXPECT_TRUE(SaveFile(saved).Succeeded());
    EXPECT_EQ(ShownAlerts().size(), alerts + 2);
    const std::string expected = Path("expected.png");
    OutputOf("gm convert " + inks + " -colorspace RGB " + expected);
    EXPECT_TRUE(LookTheSame(expected, saved));
}

TEST_F(Conversion, KeepsLabPictures) {
    const std::string lab = Picture("lab.tif", "-type TrueColor -modulate 100,30 -compress None");
    const std::string saved = Path("lab-saved.tif"), rgb = Path("lab.png"), expected = Path("expected.tif");
    OutputOf("tiffset -s 262 8 " + lab); // the same numbers, now as lightness, a and b
    ASSERT_TRUE(Converts(lab, saved));
    EXPECT_THAT(OutputOf("tiffinfo " + saved), HasSubstr("CIE L*a*b*"));
    EXPECT_TRUE(LookTheSame(lab, saved, 0));
    ASSERT_TRUE(Converts(lab, rgb));
    OutputOf("tiff2rgba " + lab + ' ' + expected);
    EXPECT_TRUE(LookTheSame(expected, rgb, 0.03));
}

TEST_F(Conversion, FaintLabPicturesKeepTheirColors) {
    const std::string lab = Path("faint-lab.tif"), gray = Path("faint-gray.png"), flat = Path("flat.png");
    OutputOf("gm convert -size 40x30 'xc:rgb(200,0,0)' -matte -operator opacity assign 60% -depth 8 " + lab);
    // The same numbers, now as lightness, a and b, and the fourth one as opacity.
    OutputOf("tiffset -s 262 8 " + lab);
    OutputOf("tiffset -s 338 1 2 " + lab);
    OutputOf("gm convert -size 40x30 'xc:rgb(194,194,194)' -matte -operator opacity assign 60% " + gray);
    OutputOf("gm composite " + gray + " -size 40x30 xc:white " + flat);
    ASSERT_TRUE(Converts(lab, Path("saved-lab.tif")));
    EXPECT_TRUE(LookTheSame(lab, Path("saved-lab.tif"), 0.01));
    ASSERT_TRUE(Converts(lab, Path("faint-lab.png")));
    EXPECT_TRUE(LookTheSame(gray, Path("faint-lab.png"), 0.02));
    for (const char* name : {"faint-lab.bmp", "faint-lab.jpg"}) {
        ASSERT_TRUE(Converts(lab, Path(name)));
        EXPECT_TRUE(LookTheSame(flat, Path(name), 0.02)) << name;
    }
}

TEST_F(Conversion, EachPictureOfAFileHasAPageOfItsOwn) {
    const std::string scan = Path("scan.tif"), leaf = Path("leaf.png");
    OutputOf("gm convert -size 40x30 xc:red -size 20x50 xc:green -size 40x30 xc:blue " + scan);
    ASSERT_TRUE(OpenFile(scan).Succeeded());
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    ASSERT_EQ(pages.CountPages(), 3);
    const struct {
        int32_t page;
        const char* picture;
    } leaves[] = {{1, "-size 40x30 xc:red"}, {2, "-size 20x50 xc:green"}, {3, "-size 40x30 xc:blue"}};
    for (const auto& [page, picture] : leaves) {
        pages.SetCurrentPage(pages.GetNthPage(page));
        const std::string expected = Path("expected.png");
        OutputOf("gm convert " + std::string(picture) + ' ' + expected);
        ASSERT_TRUE(SaveFile(leaf).Succeeded());
        EXPECT_TRUE(LookTheSame(expected, leaf)) << "in its own size: " << picture;
    }
}

TEST_F(Conversion, ADamagedPictureTakesNoOtherAlong) {
    const std::string scan = Path("scan.tif"), leaf = Path("leaf.png"), picture = Path("picture.png");
    OutputOf("gm convert -size 100x100 gradient:red-blue " + picture);
    OutputOf("gm convert -compress LZW " + picture + ' ' + picture + ' ' + picture + ' ' + scan);
    std::string bytes = BytesOf(scan);
    bytes.replace(bytes.size() * 2 / 5, 20, 20, '\xFF'); // within the second one
    std::ofstream(scan, std::ios::binary) << bytes;
    ASSERT_TRUE(OpenFile(scan).Succeeded());
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    ASSERT_EQ(pages.CountPages(), 3);
    for (const int32_t page : {1, 3}) {
        pages.SetCurrentPage(pages.GetNthPage(page));
        ASSERT_TRUE(SaveFile(leaf).Succeeded());
        EXPECT_TRUE(LookTheSame(picture, leaf));
    }
}

// A frame that stays, two that go again, and one that shows what is left.
TEST_F(Conversion, PagesOfAnAnimationShowWhatAViewerSees) {
    const std::string film = Path("film.gif");
    const auto frame = [](const char* disposal, int left, const char* color) {
        return " -dispose " + std::string(disposal) + " -page +" + std::to_string(left) +
               "+10 -size 10x10 xc:" + color;
    };
    OutputOf("gm convert -dispose None -size 40x30 xc:white" + frame("None", 0, "red") +
             frame("Previous", 10, "green") + frame("Background", 20, "blue") + frame("None", 30, "black") +
             ' ' + film);
    ASSERT_TRUE(OpenFile(film).Succeeded());
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    ASSERT_EQ(pages.CountPages(), 5);
    EXPECT_EQ(pages.GetCurrentPage(), pages.GetNthPage(1));
    const char* const seen[] = {"FFFFFF FFFFFF FFFFFF FFFFFF ", "FF0000 FFFFFF FFFFFF FFFFFF ",
                                "FF0000 008000 FFFFFF FFFFFF ", "FF0000 FFFFFF 0000FF FFFFFF ",
                                "FF000000 FFFFFF00 0000FFFF 00000000 "}; // the third is a hole
    for (int32_t page = 1; page <= 5; ++page) {
        pages.SetCurrentPage(pages.GetNthPage(page));
        ASSERT_TRUE(SaveFile(Path("seen.png")).Succeeded());
        EXPECT_EQ(OutputOf("gm convert " + Path("seen.png") +
                           " -crop 40x10+0+10 -sample 4x1 txt:- | sed 's/.*#//' | tr '\\n' ' '"),
                  seen[page - 1]);
    }
}

TEST_F(Conversion, AGifPictureIsWholeThoughItsFrameIsSmaller) {
    const std::string part = Path("part.gif"), whole = Path("whole.png"), saved = Path("saved.png");
    for (const auto& [place, seen] : {std::pair("+20+5", "20,5 29,14"), {"+4000+5", "0,0 9,9"}}) {
        OutputOf("gm convert -size 10x10 xc:red -page 40x30" + std::string(place) + ' ' + part);
        OutputOf("gm convert -size 40x30 xc:none -fill red -draw 'rectangle " + std::string(seen) + "' " +
                 whole);
        ASSERT_TRUE(Converts(part, saved));
        EXPECT_TRUE(LookTheSame(whole, saved)) << place;
    }
}

TEST_F(Conversion, TheHolesOfAPictureWithAPaletteLieOnWhite) {
    const std::string holes = Path("holes.png"), flat = Path("flat.png");
    OutputOf("gm convert -size 40x40 xc:red -fill blue -draw 'rectangle 16,16 31,31' ppm:- | pnmtopng "
             "-transparent red | tee " +
             holes);
    OutputOf("gm convert -size 40x40 xc:white -fill blue -draw 'rectangle 16,16 31,31' " + flat);
    for (const char* name : {"holes.jpg", "holes.bmp", "holes.pcx"}) {
        ASSERT_TRUE(Converts(holes, Path(name)));
        EXPECT_TRUE(LookTheSame(flat, Path(name), 0.03)) << name;
    }
}

TEST_F(Conversion, AnIconOfOneBitKeepsItsColors) {
    const std::string icon = Path("two.ico"), saved = Path("two.png");
    const std::string two = Picture(
        "two-colors.png", "-resize 32x32! -monochrome -fill red -opaque black -fill yellow -opaque white");
    OutputOf("gm convert " + two + " ppm:- | ppmtowinicon | tee " + icon);
    ASSERT_TRUE(Converts(icon, saved));
    EXPECT_TRUE(LookTheSame(two, saved));
}

TEST_F(Conversion, IconsAreThirtyTwoPixelsWide) {
    const std::string icon = Path("icon.ico"), back = Path("icon-back.png");
    const std::string small = Picture("small.png", "-resize 32x32!");
    ASSERT_TRUE(Converts(small, icon));
    EXPECT_TRUE(LookTheSame(small, icon));
    EXPECT_EQ(BytesOf(icon).size(), 22u + 3240);
    ASSERT_TRUE(Converts(icon, back));
    EXPECT_TRUE(LookTheSame(small, back));
    const std::string before = BytesOf(icon);
    const size_t alerts = ShownAlerts().size();
    EXPECT_FALSE(Converts(Picture("large.png"), icon));
    EXPECT_EQ(ShownAlerts().size(), alerts + 1);
    EXPECT_EQ(BytesOf(icon), before);
}

// A shadow on the left, and a transparent right half, which would invert the screen if it weren't black.
TEST_F(Conversion, SoftShadowsStayPaleInIcons) {
    std::string row;
    for (int x = 0; x < 32; ++x) row += x < 16 ? std::string("\0\0\0\x19", 4) : std::string("\xFF\0\0\0", 4);
    std::ofstream raw(Path("shadow.rgba"));
    for (int y = 0; y < 32; ++y) raw << row;
    raw.close();
    OutputOf("gm convert -size 32x32 -depth 8 " + Path("shadow.rgba") + ' ' + Path("shadow.png"));
    ASSERT_TRUE(Converts(Path("shadow.png"), Path("shadow.ico")));
    const std::string icon = BytesOf(Path("shadow.ico"));
    constexpr size_t kRows = 62, kMasks = kRows + 32 * 32 * 3;
    ASSERT_EQ(icon.size(), kMasks + 32 * 4);
    EXPECT_EQ(icon.substr(kRows, 32 * 3), std::string(16 * 3, '\xE6') + std::string(16 * 3, '\0'));
    EXPECT_EQ(icon.substr(kMasks, 4), std::string("\0\0\xFF\xFF", 4));
}
} // namespace
