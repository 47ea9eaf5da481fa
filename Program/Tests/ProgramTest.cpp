#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sstream>
#include <thread>

namespace fs = std::filesystem;
using testing::ContainsRegex;
using testing::HasSubstr;

namespace {
struct Outcome {
    int status;
    std::string output; // errors too
};

// A program with the modules that people get, without those that other tests load.
class Program : public testing::Test {
protected:
    Program() {
        fs::create_directories(folder);
        for (const auto& entry : fs::directory_iterator(MODULE_FOLDER)) {
            const std::string name = entry.path().filename();
            const bool isModule = name.ends_with(".ZVT") && !name.ends_with("TestModule.ZVT");
            if (isModule || name == "orvane" || name == "host.res" || name == "panose.dat")
                fs::create_hard_link(entry.path(), whole + "/" + name);
            if (name == "Image Stream" || name == "Dictionaries")
                fs::create_symlink(fs::absolute(entry.path()), whole + "/" + name);
        }
        setenv("PHOTO", "Samples/lake.jpg", 1);
        // A drawing of a line.
        std::ofstream(whole + "/line.dxf") << "0\nSECTION\n2\nENTITIES\n0\nLINE\n11\n1\n0\nENDSEC\n0\nEOF\n";
    }
    ~Program() override { fs::remove_all(whole); }

    // Each run is a program of its own. An @ stands for the test's folder; the shell does something before.
    Outcome Run(std::string arguments, const std::string& before = "") const {
        for (size_t at = 0; (at = arguments.find('@', at)) != std::string::npos;)
            arguments.replace(at, 1, folder);
        FILE* program = popen(("exec 2>&1; " + before + whole + "/orvane " + arguments).c_str(), "r");
        Outcome outcome{};
        char part[1000];
        while (const size_t size = std::fread(part, 1, sizeof part, program))
            outcome.output.append(part, size);
        outcome.status = WEXITSTATUS(pclose(program));
        return outcome;
    }

    struct Mistake {
        const char* arguments;
        const char* answer; // a part of the one sentence
    };
    void ExpectSentences(const std::vector<Mistake>& mistakes) const {
        for (const Mistake& mistake : mistakes) {
            const Outcome outcome = Run(mistake.arguments);
            EXPECT_EQ(outcome.status, 1) << mistake.arguments;
            EXPECT_THAT(outcome.output, HasSubstr(mistake.answer)) << mistake.arguments;
            EXPECT_EQ(std::ranges::count(outcome.output, '\n'), 1) << outcome.output;
        }
    }

    std::string Content(const std::string& name) const {
        std::ostringstream content;
        content << std::ifstream(folder + "/" + name).rdbuf();
        return content.str();
    }

    // Half-written files would be among them.
    std::vector<std::string> Files() const {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
        return names;
    }

    const std::string whole = MODULE_FOLDER "/program-test-" + std::to_string(getpid());
    const std::string folder = whole + "/files";
};
} // namespace

TEST_F(Program, ConvertsAndFilters) {
    EXPECT_EQ(Run("convert $PHOTO @/lake.bmp").output, "");
    EXPECT_EQ(Run("filter 'gaussian blur' @/lake.bmp @/blurred.bmp --set radius=3").output, "");
    EXPECT_EQ(Content("lake.bmp").substr(0, 2), "BM");
    EXPECT_EQ(Content("lake.bmp").size(), Content("blurred.bmp").size());
    EXPECT_NE(Content("lake.bmp"), Content("blurred.bmp"));
    EXPECT_EQ(Run("filter Curves @/lake.bmp @/curved.bmp --set curve-1=0:0,255:90").output, "");
    EXPECT_NE(Content("lake.bmp"), Content("curved.bmp"));
}

TEST_F(Program, PicturesLargerThanTheUsualPageAreConvertedWhole) {
    for (const std::string name : {"a.tif", "a.jpg"}) {
        const std::string make = "gm convert $PHOTO -resize 900x1000! -density 72 " + folder;
        ASSERT_EQ(std::system((make + '/' + name).c_str()), 0);
        EXPECT_EQ(Run("convert @/" + name + " @/whole.bmp").output, "");
        EXPECT_EQ(Content("whole.bmp").size(), 54u + 900 * 1000 * 3) << name;
    }
}

TEST_F(Program, AScannedPageKeepsItsPixelsUnlessTheyAreFarFromSquare) {
    for (const auto& [density, height] : {std::pair("200x196", 196), {"210x210", 196}, {"200x98", 400}}) {
        const std::string make = "gm convert $PHOTO -resize 400x196! -units PixelsPerInch -density ";
        ASSERT_EQ(std::system((make + density + " " + folder + "/page.pdf").c_str()), 0);
        EXPECT_EQ(Run("convert @/page.pdf @/page.bmp").output, "");
        EXPECT_EQ(Content("page.bmp").size(), 54u + size_t(400 * 3 * height)) << density;
    }
}

TEST_F(Program, OnlyWhoGetsWordsHearsThatTheirFontIsReplaced) {
    std::ofstream(folder + "/a.ps")
        << "%!PS\n/C059-Roman findfont dup length dict begin {1 index dup /FID eq exch /OrigFont eq or {pop "
           "pop} {def} ifelse} forall /FontName /Own def /FontInfo 1 dict def /Own currentdict end "
           "definefont 20 scalefont setfont 2 {10 50 moveto (Harbour) show showpage} repeat\n";
    for (const char* act :
         {"convert @/a.ps @/a.png --set page=2", "convert @/a.ps @/b/ --to jpg --set page=all"})
        EXPECT_EQ(Run(act).output, "") << act;
    for (const char* act : {"convert @/a.ps @/a.orvane", "command Turn @/a.ps @/a.png --set page=2",
                            "convert @/a.ps @/b.png --set page=2 --set antialias=no",
                            "convert @/a.ps @/a.gif --set Format='GIF Animated'"}) // shapes would be jagged
        EXPECT_THAT(Run(act).output, HasSubstr("Own by ")) << act;
}

TEST_F(Program, AScannedPageIsNoLargerThanItsPictureBesideALargerOne) {
    const std::string make = "cp $PHOTO " + folder + " && cd " + folder + R"( &&
        gm convert lake.jpg -resize 900x600! a.png && gm convert lake.jpg -resize 800x500! b.png &&
        gm convert a.png b.png -units PixelsPerInch -density 170x170 pages.pdf)";
    ASSERT_EQ(std::system(make.c_str()), 0);
    Run("convert @/pages.pdf @/second.bmp --set page=2");
    EXPECT_EQ(Content("second.bmp").size(), 54u + 800 * 3 * 500);
}

TEST_F(Program, APageWithWordsBesideItsPictureIsNoScan) {
    std::ofstream(folder + "/pages.scene")
        << "new 400,300\nplace Samples/lake.jpg 0,0 400,300\npage new\nplace Samples/lake.jpg 9,9 200,150\n"
           "select none\ntext 50,250 Harbour\nsave "
        << folder << "/pages.pdf\n";
    ASSERT_EQ(Run("play @/pages.scene").output, "");
    EXPECT_EQ(Run("convert @/pages.pdf @/second.bmp --set page=2").output, "");
    EXPECT_EQ(Content("second.bmp").size(), 54u + 400 * 3 * 300);
}

TEST_F(Program, ASignatureThatIsFinerThanItsScanMakesNoHugePicture) {
    std::ofstream(folder + "/letter.ps")
        << "%!PS\n<</PageSize[600 800]>>setpagedevice\n"
           "gsave 600 800 scale 60 80 8[60 0 0 -80 0 80]{60 string dup 0 99 put}image grestore\n"
           "400 90 translate 12 4 scale 200 66 8[200 0 0 -66 0 66]{200 string dup 0 99 put}image showpage\n";
    EXPECT_EQ(Run("convert @/letter.ps @/letter.bmp").output, "");
    EXPECT_LT(Content("letter.bmp").size(), 54u + 2501 * 3 * 3334) << "300 pixels an inch";
}

TEST_F(Program, AScanKeepsItsPixelsUnderWordsThatItsFileHasAsMasks) {
    std::ofstream(folder + "/scan.scene")
        << "new 400,300\nplace Samples/lake.jpg 0,0 400,300\nselect none\npen none\nfill black\n"
           "rectangle 50,50 60,60\nrectangle 70,50 80,60\nselect 55,55 75,55\nmenu \"Combine Paths\"\nsave "
        << folder << "/scan.pdf resolution=300\n";
    ASSERT_EQ(Run("play @/scan.scene").output, "");
    EXPECT_EQ(Run("convert @/scan.pdf @/scan.bmp").output, "");
    EXPECT_GT(Content("scan.bmp").size(), 54u + 900 * 3 * 600);
}

TEST_F(Program, AWidePictureKeepsItsPixelsWhenItIsTurned) {
    std::ofstream(folder + "/wide.scene")
        << "new 20000,9\nrectangle 0,0 20000,9\nsave " << folder << "/wide.bmp width=20000\n";
    ASSERT_EQ(Run("play @/wide.scene").output, "");
    EXPECT_EQ(Run("command Turn @/wide.bmp @/high.bmp --set Degrees=90").output, "");
    EXPECT_EQ(Content("high.bmp").size(), 54u + 28 * 20000);
}

TEST_F(Program, OfSeveralPicturesTheFirstIsConverted) {
    const auto pixels = [this](const std::string& name) { return Content(name).substr(54); };
    for (const std::string type : {".gif", ".tif"}) {
        const std::string one = folder + "/one" + type, other = folder + "/other" + type;
        const std::string make = "gm convert $PHOTO -compress LZW -resize ";
        ASSERT_EQ(std::system((make + "30x20! " + one + " && " + make + "25x40! -negate " + other +
                               " && gm convert " + one + " " + other + " " + folder + "/two" + type)
                                  .c_str()),
                  0);
        EXPECT_EQ(Run("convert @/one" + type + " @/one.bmp").output, "");
        EXPECT_EQ(Run("convert @/other" + type + " @/other.bmp").output, "");
        EXPECT_THAT(Run("convert @/two" + type + " @/two.bmp").output, HasSubstr("Only the first picture"));
        EXPECT_EQ(Run("convert @/two" + type + " @/second.bmp --set From=2 --set To=2").output, "");
        EXPECT_EQ(pixels("one.bmp"), pixels("two.bmp"));
        EXPECT_EQ(pixels("other.bmp"), pixels("second.bmp"));
    }
}

TEST_F(Program, AScanOfSeveralPagesGoesWholeWhereItHasRoom) {
    const std::string scan = folder + "/scan.tif";
    const std::string make = "gm convert -size 60x90 xc:red -size 30x50 xc:green -size 60x90 xc:blue ";
    ASSERT_EQ(std::system((make + scan).c_str()), 0);
    for (const auto& [settings, pages] :
         {std::pair("", 3), {" --set page=2", 1}, {" --set From=2 --set To=3", 2}}) {
        const std::string said = Run(std::string("convert @/scan.tif @/scan.pdf") + settings).output;
        EXPECT_EQ(said.find("the size of the largest picture") != std::string::npos, pages > 1) << said;
        EXPECT_THAT(Content("scan.pdf"), HasSubstr("/Count " + std::to_string(pages))) << settings;
    }
    EXPECT_THAT(Run("convert @/scan.tif @/first.bmp").output, HasSubstr("--set page=2 takes the second"));
    EXPECT_EQ(Run("convert @/scan.tif @/leaf.bmp --set page=all").output, "");
    EXPECT_EQ(Content("leaf-1.bmp").size(), Content("first.bmp").size());
    EXPECT_LT(Content("leaf-2.bmp").size(), Content("first.bmp").size()) << "in its own size";
    for (const char* type : {"orvane", "zvs"}) {
        const std::string page = std::string("@/page.") + type;
        EXPECT_EQ(Run("convert @/scan.tif " + page + " --set page=2").output, "");
        EXPECT_EQ(Run("convert " + page + " @/page.bmp").output, "") << "no other page is in it";
        EXPECT_TRUE(Content("page.bmp") == Content("leaf-2.bmp")) << type;
    }
}

TEST_F(Program, WhatIsSelectedInAConvertedDrawingIsAllThatShows) {
    EXPECT_EQ(Run("convert Samples/plan.dxf @/page.bmp").status, 0);
    EXPECT_EQ(Run("convert Samples/plan.dxf @/drawn.bmp --set scope=selection").status, 0);
    EXPECT_LT(Content("drawn.bmp").size(), Content("page.bmp").size());
}

TEST_F(Program, PicturesOfPhotoshopFilesShowNoPaths) {
    const auto number = [](size_t value, int bytes) {
        std::string text;
        while (bytes--) text += char(value >> 8 * bytes);
        return text;
    };
    // A triangle is put in front of the sample's other resources, behind their length.
    std::string path = number(0, 2) + number(3, 2) + std::string(22, 0);
    for (const auto& [v, h] : {std::pair{1, 2}, {3, 3}, {3, 1}}) {
        const std::string point = number(size_t(v) << 22, 4) + number(size_t(h) << 22, 4);
        path += number(2, 2) + point + point + point;
    }
    const std::string resource = "8BIM" + number(2000, 2) + "\1P" + number(path.size(), 4) + path;
    constexpr size_t kLength = 30, kResources = 34;
    std::ostringstream sample;
    sample << std::ifstream("Samples/sunset.psd").rdbuf();
    const std::string file = sample.str();
    size_t length = 0;
    for (size_t i = kLength; i < kResources; ++i) length = length << 8 | uint8_t(file[i]);
    std::ofstream(folder + "/path.psd") << file.substr(0, kLength) << number(length + resource.size(), 4)
                                        << resource << file.substr(kResources);

    EXPECT_EQ(Run("convert Samples/sunset.psd @/sample.bmp").output, "");
    EXPECT_EQ(Run("convert @/path.psd @/without.bmp").output, "");
    EXPECT_EQ(Run("convert @/path.psd @/with.bmp --set 'Load all'=yes").output, "");
    EXPECT_TRUE(Content("without.bmp") == Content("sample.bmp"));
    EXPECT_FALSE(Content("with.bmp") == Content("sample.bmp"));
    EXPECT_EQ(Run("convert Samples/sunset.psd @/sample.pdf").output, "");
    EXPECT_EQ(Run("convert @/path.psd @/path.pdf").output, "");
    EXPECT_EQ(Run("convert @/sample.pdf @/path.pdf --to bmp @").output, "");
    EXPECT_TRUE(Content("path.bmp") == Content("sample.bmp"));

    // A command changes what a picture of the file shows, not its layers.
    EXPECT_EQ(Run("command 'Adjust > Invert' Samples/sunset.psd @/command.bmp").output, "");
    EXPECT_EQ(Run("filter Invert Samples/sunset.psd @/filter.bmp").output, "");
    EXPECT_TRUE(Content("command.bmp") == Content("filter.bmp"));
}

TEST_F(Program, ManyFilesGoIntoAFolderEachAsIfItWereAlone) {
    ASSERT_EQ(std::system(("gm convert $PHOTO -resize 30x20! " + folder + "/a.bmp").c_str()), 0);
    fs::copy(folder + "/a.bmp", folder + "/b.bmp");
    for (const char* name : {"/c.bmp", "/d.bmp"}) std::ofstream(folder + name) << "junk";
    const Outcome outcome = Run("filter Invert @/a.bmp @/c.bmp @/b.bmp @/d.bmp @/more @/out --to png",
                                "mkdir " + folder + "/out " + folder + "/more; ");
    EXPECT_EQ(outcome.status, 1);
    EXPECT_THAT(outcome.output, ContainsRegex("^[^\n]*\n[^\n]*/c.bmp is left out.\n"
                                              "[^\n]*/d.bmp is left out, too.\n"
                                              "[^\n]* is a folder[^\n]*\n[^\n]*/more is left out.\n$"));
    EXPECT_EQ(Run("filter Invert @/a.bmp @/alone.png").output, "");
    EXPECT_TRUE(Content("out/a.png") == Content("alone.png"));
    EXPECT_TRUE(Content("out/b.png") == Content("alone.png"));
    EXPECT_FALSE(fs::exists(folder + "/out/c.png"));
    ExpectSentences({
        {"convert @/a.bmp @/b.bmp", "b.bmp is there already"},
        {"convert @/a.bmp @/b.bmp @/c.bmp", "Several files go into a folder"},
        {"convert @ @/new/ --to png", " is a folder; name its files, such as "},
        {"convert @/a.bmp @/out/a.png @/new/ --to png", "would both be "},
        {"convert @/a.bmp @/b.bmp @", "would replace the input "},
        {"convert @/a.bmp @/b.bmp @/new/ --to odd", "No module writes files like "},
    });
    EXPECT_FALSE(fs::exists(folder + "/new"));
}

// There are more files than processes, and each is unlike the one before it.
TEST_F(Program, EachOfManyFilesIsWorkedOnWithTheSameSettings) {
    const struct {
        const char *name, *make;
    } kPictures[] = {{"rgb.png", "-resize 41x30!"},
                     {"gray.tif", "-resize 30x20! -colorspace Gray -density 300"},
                     {"small.bmp", "-resize 25x60!"}};
    const size_t count = std::thread::hardware_concurrency() / 2 + 2;
    const std::string damaged = std::to_string(count / 2) + "-gray.tif";
    std::string inputs;
    for (const auto& [name, make] : kPictures)
        ASSERT_EQ(std::system(("gm convert $PHOTO " + (make + (" " + folder)) + "/" + name).c_str()), 0);
    for (size_t i = 0; i < count; ++i)
        for (const auto& [name, make] : kPictures) {
            const std::string copy = std::to_string(i) + "-" + name;
            fs::copy(folder + "/" + name, folder + "/" + copy);
            inputs += " @/" + copy;
        }
    std::ofstream(folder + "/" + damaged) << "junk";

    const struct {
        std::string work, settings;
    } kWorks[] = {{"convert", " --to jpg --set resolution=36 --set Quality=30"}, // the format has a dialog
                  {"convert", " --to bmp --set resolution=36"},                  // and this one none
                  {"filter 'Gaussian Blur'", " --to png --set radius=2 --set resolution=50"},
                  {"command Turn", " --to jpg --set Degrees=30 --set Quality=30"}};
    for (const auto& [work, settings] : kWorks) {
        SCOPED_TRACE(work + settings);
        const Outcome outcome = Run(work + inputs + " @/out/" + settings);
        EXPECT_EQ(outcome.status, 1);
        EXPECT_THAT(outcome.output,
                    ContainsRegex("^[^\n]*" + damaged + "[^\n]*\n[^\n]*/" + damaged + " is left out.\n$"));
        for (const auto& [name, make] : kPictures) {
            ASSERT_EQ(Run(work + " @/" + name + " @/alone/" + settings).output, "");
            const fs::path alone = *fs::directory_iterator(folder + "/alone");
            for (size_t i = 0; i < count; ++i) {
                const std::string copy = std::to_string(i) + "-" + alone.filename().string();
                const bool isDamaged = fs::path(copy).stem() == fs::path(damaged).stem();
                EXPECT_EQ(fs::exists(folder + "/out/" + copy), !isDamaged) << copy;
                EXPECT_TRUE(isDamaged ||
                            Content("out/" + copy) == Content("alone/" + alone.filename().string()))
                    << copy;
            }
            fs::remove_all(folder + "/alone");
        }
        fs::remove_all(folder + "/out");
    }
}

TEST_F(Program, StandardInputAndOutputAreFilesToo) {
    EXPECT_EQ(Run("convert $PHOTO @/a.png").output, "");
    EXPECT_EQ(Run("convert - - --to png < $PHOTO > @/b.png").output, "");
    EXPECT_TRUE(Content("a.png") == Content("b.png"));
    EXPECT_EQ(Run("convert Samples/letter.orvane - --to pdf > @/letter.pdf").status, 0);
    EXPECT_EQ(Content("letter.pdf").substr(0, 5), "%PDF-");
    EXPECT_THAT(Run("convert - @/plan.png < Samples/plan.dxf").output,
                testing::StartsWith("standard input: "));
    ExpectSentences({{"convert - @/c.png < /dev/null", "No module reads files like standard input; "},
                     {"convert $PHOTO -", "in which format"},
                     {"convert $PHOTO - --to htm", "This format writes several files"}});
}

TEST_F(Program, OfManyPagesOneIsWrittenOrEach) {
    std::ofstream(folder + "/pages.scene")
        << "new 99,99\nrectangle 9,9 50,50\npage new\noval 9,9 90,90\nsave " << folder << "/two.pdf\n";
    ASSERT_EQ(Run("play @/pages.scene").output, "");
    for (const char* name : {"a.bmp", "a.dxf", "a.eps", "a.ai"}) {
        const std::string said = Run(std::string("convert @/two.pdf @/") + name).output;
        EXPECT_THAT(said, HasSubstr("Only page 1 of 2 is written"));
        EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
    }
    std::ofstream(folder + "/front.scene") << "open two.pdf\npage 2\nsave " << folder << "/front.orvane\n";
    ASSERT_EQ(Run("play @/front.scene").output, "");
    EXPECT_THAT(Run("convert @/front.orvane @/a2.bmp").output, HasSubstr("Only page 2 of 2 is written"));
    EXPECT_EQ(Run("convert @/two.pdf @/b.bmp --set page=2").output, "");
    EXPECT_EQ(Run("convert @/two.pdf @/c.bmp --set page=all").output, "");
    EXPECT_FALSE(Content("a.bmp") == Content("b.bmp"));
    EXPECT_TRUE(Content("c-1.bmp") == Content("a.bmp"));
    EXPECT_TRUE(Content("c-2.bmp") == Content("b.bmp"));
    const std::string settings = " --set mode=gray --set resolution=144";
    EXPECT_EQ(Run("convert @/two.pdf @/e.bmp --set page=2" + settings).output, "");
    EXPECT_EQ(Run("convert @/two.pdf @/d.bmp --set page=all" + settings).output, "");
    EXPECT_TRUE(Content("d-2.bmp") == Content("e.bmp")) << "the settings hold for each page";
    for (const char* whole : {"a.orvane", "a.gif --set Format='GIF Animated'"})
        EXPECT_EQ(Run(std::string("convert @/two.pdf @/") + whole).output, "");
    EXPECT_THAT(Run("convert @/two.pdf @/a.zvs").output, HasSubstr("lie on top of each other"));
    ExpectSentences({{"convert @/two.pdf @/d.bmp --set page=3", "it takes 1 to 2, all"}});
}

TEST_F(Program, AnEmptyPageIsNoReasonToLeaveOutTheOthers) {
    std::ofstream(folder + "/pages.scene")
        << "new 99,99\npage new\noval 9,9 90,90\npage new\nsave " << folder << "/three.pdf\n";
    ASSERT_EQ(Run("play @/pages.scene").output, "");
    const Outcome outcome = Run("convert @/three.pdf @/a.png --set page=all --set resolution=144");
    EXPECT_EQ(outcome.status, 0);
    EXPECT_THAT(outcome.output, HasSubstr("a-1.png: Page 1 is empty"));
    EXPECT_THAT(outcome.output, HasSubstr("Page 3 is empty"));
    EXPECT_EQ(Content("a-2.png").substr(1, 3), "PNG");
    EXPECT_FALSE(fs::exists(folder + "/a-1.png"));
}

TEST_F(Program, ThatAShellCompletesKnowsFiltersFormatsAndSettings) {
    EXPECT_THAT(Run("complete filter Gau").output, HasSubstr("\nGaussian Blur\n"));
    EXPECT_THAT(Run("complete convert a.dxf a.tif --set ''").output, HasSubstr("\nresolution=\n"));
    EXPECT_THAT(Run("complete filter 'Gaussian Blur' a.tif b.tif --set r").output, HasSubstr("radius=\n"));
    EXPECT_THAT(Run("complete convert a.tif b/ --to j").output, HasSubstr("\njpg\n"));
    EXPECT_THAT(Run("complete command Tu").output, HasSubstr("\nTurn...\n"));
    EXPECT_THAT(Run("list settings Properties").output, HasSubstr("what is typed"));
}

TEST_F(Program, ACheckedSpellingIsListed) {
    std::ofstream(folder + "/words.scene")
        << "new 99,99\ntext 9,9 \"A mistaek\"\nsave " << folder << "/a.orvane\n";
    ASSERT_EQ(Run("play @/words.scene").output, "");
    const Outcome outcome = Run("command 'Spell Check Document' @/a.orvane @/b.orvane");
    EXPECT_EQ(outcome.status, 0);
    EXPECT_THAT(outcome.output, HasSubstr("mistaek: mistake"));
}

TEST_F(Program, TheDictionariesCanBeChosenAtTheStart) {
    char folderOfOwn[] = "/tmp/own-XXXXXX"; // only short paths are kept
    const fs::path own = mkdtemp(folderOfOwn), usual = fs::path(MODULE_FOLDER) / "Dictionaries";
    fs::copy_file(usual / "orvane.dic", own / "a.dic");
    fs::copy_file(usual / "User" / "words.dic", own / "b.dic");
    const auto play = [&](const std::string& top) {
        std::ofstream(own / "a.scene") << top << "new 99,99\ntext 9,9 zqx\nmenu \"Spell Check Document\"\n";
        return Run("play " + (own / "a.scene").string(), "export ORVANE_SETTINGS=" + own.string() + "; ");
    };
    EXPECT_EQ(play("hold shift\nanswer a.dic\nanswer b.dic\nrelease shift\nanswer Add\n").status, 0);
    EXPECT_GT(fs::file_size(own / "b.dic"), fs::file_size(usual / "User" / "words.dic"));
    EXPECT_EQ(play("").output, "The spell check is complete.\n"); // the word is still known
    EXPECT_THAT(play("hold shift\nanswer a.dic\nrelease shift\n").output, HasSubstr("your User Dictionary"));
    EXPECT_THAT(play("hold shift\nanswer Cancel\nrelease shift\n").output, HasSubstr("dimmed"));
    fs::remove_all(own);
}

TEST_F(Program, ABigTiffIsReadWhicheverModuleTakesTiffFiles) {
    const std::string plain = folder + "/plain.tif";
    const std::string make = "gm convert $PHOTO -resize 30x20! -compress None " + plain;
    ASSERT_EQ(std::system((make + " && tiffcp -8 " + plain + " " + folder + "/big.tif").c_str()), 0);
    EXPECT_EQ(Run("convert @/plain.tif @/plain.bmp").output, "");
    EXPECT_EQ(Run("convert @/big.tif @/big.bmp").output, "");
    EXPECT_EQ(Content("plain.bmp"), Content("big.bmp"));
}

TEST_F(Program, AFilterThatOnlyShowsGivesItsWindowAndFigures) {
    const Outcome outcome = Run("filter Histogram $PHOTO @/histogram.png");
    EXPECT_EQ(outcome.status, 0);
    EXPECT_THAT(outcome.output, HasSubstr("Pixels: 614400\n"));
    EXPECT_EQ(Content("histogram.png").substr(1, 3), "PNG");
}

TEST_F(Program, DialogsAreShownWithTheirSettings) {
    const auto show = [this](const std::string& settings) {
        EXPECT_EQ(Run("dialog 'Gaussian Blur' $PHOTO @/dialog.png " + settings).output, "");
        return Content("dialog.png");
    };
    const std::string seven = show("--set radius=7");
    EXPECT_EQ(seven.substr(1, 3), "PNG");
    EXPECT_NE(show(""), seven) << "the settings were kept";
}

TEST_F(Program, SettingsReachDialogsAndFormats) {
    const auto draw = [this](const std::string& settings) {
        EXPECT_EQ(Run("convert Samples/plan.dxf @/a.dxf " + settings).status, 0) << settings;
        return Content("a.dxf");
    };
    const std::string plain = draw("");
    const std::string centred = draw("--set 'center 0,0 coordinates=yes'");
    EXPECT_NE(plain, centred);
    EXPECT_EQ(centred, draw("--set 33=1")) << "by the item's number";
    EXPECT_THAT(plain, HasSubstr("\r\n"));
    EXPECT_THAT(draw("--set OS=UNIX"), testing::Not(HasSubstr("\r")));
    EXPECT_EQ(plain, draw("--set lines=asPoly")) << "line widths are kept";
}

TEST_F(Program, CommandsOfTheMenusWorkOnFiles) {
    EXPECT_EQ(Run("command 'Gaussian Blur' $PHOTO @/a.bmp --set Radius=3").output, "");
    EXPECT_EQ(Run("filter 'Gaussian Blur' $PHOTO @/b.bmp --set radius=3").output, "");
    EXPECT_EQ(Content("a.bmp"), Content("b.bmp"));
    EXPECT_EQ(Run("filter 'Gaussian Blur' $PHOTO @/b.bmp").output, "");
    EXPECT_NE(Content("a.bmp"), Content("b.bmp")) << "the dialog's settings don't reach the next run";
    EXPECT_EQ(Run("command 'Export Image > PCX' $PHOTO @/a.bmp @/a.pcx").output, "");
    EXPECT_EQ(Run("command 'Export Image > GIF/JPEG' $PHOTO @/b.bmp @/b.gif").output, "");
    EXPECT_EQ(Content("b.gif").substr(0, 3), "GIF") << "the name says the format";
    EXPECT_EQ(Content("a.pcx")[0], 10);
}

TEST_F(Program, TheWholePageOfADrawingIsTurned) {
    std::ofstream(folder + "/a.scene")
        << "new 60,40\npen none\nfill red\nrectangle 10,0 60,20\nsave " << folder << "/a.orvane\n";
    EXPECT_EQ(Run("play @/a.scene").output, "");
    EXPECT_EQ(Run("convert @/a.orvane @/upright.bmp").output, "");
    EXPECT_EQ(Run("command Turn @/a.orvane @/turned.bmp --set Degrees=90").output, "");
    EXPECT_EQ(Run("command Turn @/turned.bmp @/back.bmp --set Degrees=-90").output, "");
    EXPECT_NE(Content("upright.bmp"), Content("turned.bmp"));
    EXPECT_EQ(Content("upright.bmp"), Content("back.bmp")) << "nothing of it was cut off";
}

TEST_F(Program, OnlyASettingsFolderKeepsValuesFromRunToRun) {
    const auto blur = [this](const std::string& settings, const std::string& before) {
        EXPECT_EQ(Run("command 'Gaussian Blur' $PHOTO @/a.bmp " + settings, before).output, "");
        return Content("a.bmp");
    };
    const std::string kept = "ORVANE_SETTINGS=" + whole + "/settings ";
    const std::string five = blur("--set Radius=5", "");
    EXPECT_FALSE(blur("", "") == five);
    blur("--set Radius=5", kept);
    EXPECT_TRUE(blur("", kept) == five);
}

TEST_F(Program, SettingsAreListedWithValuesAndDefaults) {
    const struct {
        const char *subject, *line;
    } cases[] = {
        {"png", "resolution +1 to 2400 pixels an inch \\(default: 72\\)"},
        {"psd", "width +1 to 30000 pixels"},
        {"pdf", "resolution +72, 300 \\(default: 72, and 300"},
        {"tif", "compression +None, RLE, LZW"},
        {"Samples/plan.dxf", "Reading Samples/plan.dxf:\n.*Writing .dxf files, in inches:"},
        {"Levels", "Input Levels +0 to 253 \\(default: 0\\)"},
        {"Turn", "Degrees +-360 to 360 \\(default: 90\\)"},
    };
    for (const auto& [subject, line] : cases)
        EXPECT_THAT(Run(std::string("list settings ") + subject).output, testing::ContainsRegex(line));
    EXPECT_EQ(Run("convert Samples/plan.dxf @/a.bmp --set resolution=30").status, 0);
    EXPECT_EQ(Run("convert Samples/plan.dxf @/b.bmp --set reso=30").status, 0);
    EXPECT_EQ(Run("convert Samples/plan.dxf @/c.bmp").status, 0);
    EXPECT_TRUE(Content("a.bmp") == Content("b.bmp"));
    EXPECT_LT(Content("a.bmp").size() * 4, Content("c.bmp").size());
}

TEST_F(Program, ModulesTellWhatTheirCommandsDo) {
    const std::string list = Run("list commands").output;
    for (const char* line :
         {"Filter > Blur > Blur +pixelfx +Blur the image", "Grow +brushwork +Grow the selection",
          "Easy Shape Template +draftshapes +Creates a template"})
        EXPECT_THAT(list, testing::ContainsRegex(line));
}

TEST_F(Program, AFileDialogTakesTheTypeOfTheNameAndAFailureWritesNothing) {
    std::ofstream map(folder + "/negative.amp", std::ios::binary);
    for (int level = 255; level >= 0; --level) map.put(char(level));
    map.close();
    EXPECT_EQ(Run("command Curves $PHOTO @/a.bmp @/negative.amp --set Load=yes").output, "");
    EXPECT_EQ(Run("filter Invert $PHOTO @/b.bmp").output, "");
    EXPECT_TRUE(Content("a.bmp") == Content("b.bmp"));

    std::ofstream(folder + "/junk.crv") << "junk";
    ExpectSentences(
        {{"command Curves $PHOTO @/c.bmp @/junk.crv --set Load=yes", "Could not load the curve"}});
    EXPECT_FALSE(fs::exists(folder + "/c.bmp"));
}

TEST_F(Program, MistakesWithFilesGetOneSentence) {
    std::ofstream(folder + "/damaged.png") << "\x89PNG\r\n\x1a\n and nothing more";
    std::ofstream(folder + "/junk.pdf") << "junk";
    std::ofstream(folder + "/junk.odd") << "junk";
    ExpectSentences({
        {"convert @/junk.pdf @/a.png", "junk.pdf is damaged or not of the kind that its name says."},
        {"convert @/junk.odd @/a.png", "No module reads files like junk.odd"},
        {"paint", "There is no command \"paint\""},
        {"convert", "It is: orvane convert IN... OUT"},
        {"convert -q a b", "There is no option -q; --help"},
        {"convert '' @/a.png", "One of the names is empty."},
        {"convert @/missing.png @/a.png", "There is no file "},
        {"convert @ @/a.png", " is a folder; "},
        {"convert /dev/null @/a.png", "/dev/null is a device or a pipe"},
        {"list formats >/dev/full", "The output can't be written."},
        {"convert @/damaged.png @/a.png", "corrupted"},
        {"convert $PHOTO @/a.unknown", "No module writes files like "},
        {"convert $PHOTO @/a.txt", "No module writes files like "},
        {"convert $PHOTO @/a --to png", "/a.png, or a folder "},
        {"convert $PHOTO @/missing/a.png", "There is no folder "},
        {"sheet $PHOTO @/a.jpg", "its name must end with .png."},
    });
    EXPECT_THAT(Files(), testing::UnorderedElementsAre("damaged.png", "junk.pdf", "junk.odd"));
}

TEST_F(Program, MistakesWithFiltersAndCommandsGetOneSentence) {
    ExpectSentences({
        {"list everything", "It is: orvane list"},
        {"filter Nothing a b", "There is no filter \"Nothing\""},
        {"filter Histogram $PHOTO @/a.jpg", " must end with .png."},
        {"dialog Solarize $PHOTO @/a.png", "Solarize shows no window."},
        {"command PNG $PHOTO @/a.png", "There are several commands \"PNG\""},
        {"command Posterize @/../line.dxf @/a.png", "line.dxf."},
        {"command 'Export Image > PNG' $PHOTO @/a.png", "asks for a file"},
    });
    EXPECT_THAT(Files(), testing::ElementsAre());
}

TEST_F(Program, SettingsThatNothingTakesGetOneSentence) {
    ExpectSentences({
        {"convert a b --set radius", "After --set comes NAME=VALUE"},
        {"convert $PHOTO @/a.tif --set LZV=1", "paper, compression."},
        {"convert $PHOTO @/a.jpg --set Quality=much", "Quality can't be \"much\": it takes 0 to 100."},
        {"convert $PHOTO @/a.jpg --set Progressive=true", "Progressive can't be \"true\": it takes yes, no."},
        {"convert $PHOTO @/a.gif --set Palette=Grey", "Palette can't be \"Grey\": it takes Adaptive,"},
        {"convert $PHOTO @/a.gif --set 'Dither value=50'", "\"Dither value\" is dimmed."},
        {"convert $PHOTO @/a.tif --set resolution=much", "it takes 1 to 2400 pixels an inch."},
        {"convert $PHOTO @/a.tif --set width=0", "width can't be \"0\": it takes 1 to 30000 pixels."},
        {"convert $PHOTO @/a.tif --set width=1,200", "width can't be \"1,200\""},
        {"convert $PHOTO @/a.tif --set width=300 --set resolution=72", "Either width or resolution"},
        {"convert @/../line.dxf @/a.dxf --set OS=Amiga", "it takes DOS, UNIX, MAC."},
        {"convert $PHOTO @/a.tif --cancel", "Cancelled."},
        {"filter Posterize $PHOTO @/a.png --cancel", "Cancelled."},
        {"filter 'Gaussian Blur' $PHOTO @/a.png --set radius=much",
         "radius can't be \"much\": it takes 0.1 to 250."},
        {"filter 'Gaussian Blur' $PHOTO @/a.png --set radios=4",
         "There is no setting \"radios\" here; there are: radius, "},
        {"command Posterize $PHOTO @/a.png --set Levels=1000",
         "Levels can't be \"1000\": it takes 2 to 255."},
        {"dialog Posterize $PHOTO @/a.png --set Levels=1000", "Levels can't be \"1000\": it takes 2 to 255."},
    });
    EXPECT_THAT(Files(), testing::ElementsAre());
}

TEST_F(Program, WhatIsDamagedOrMissingIsNamedAndTheRestGoesOn) {
    fs::remove(whole + "/host.res");
    std::ofstream(whole + "/Damaged.ZVT") << "no library";
    const Outcome outcome = Run("convert $PHOTO @/a.bmp");
    EXPECT_EQ(outcome.status, 0);
    EXPECT_THAT(outcome.output, HasSubstr("host.res can't be read"));
    EXPECT_THAT(outcome.output, HasSubstr("Could not load the tool module Damaged.ZVT"));
    EXPECT_EQ(std::ranges::count(outcome.output, '\n'), 2) << outcome.output;
    EXPECT_EQ(Content("a.bmp").substr(0, 2), "BM");
}

TEST_F(Program, AFailureLeavesTheFileAsItWas) {
    std::ofstream(whole + "/picture.scene") << "picture " << folder << "/a.png";
    std::ofstream(whole + "/report.scene") << "report " << folder << "/a.json";
    constexpr const char* kWork[][2] = {{"convert Samples/plan.dxf @/a.dxf", "a.dxf"},
                                        {"play @/../picture.scene", "a.png"},
                                        {"play @/../report.scene", "a.json"}};
    for (const auto& [work, name] : kWork) {
        std::ofstream(folder + "/" + name) << "what was there before";
        const Outcome outcome = Run(work, "ulimit -f 0; ");
        EXPECT_EQ(outcome.status, 1) << outcome.output;
        EXPECT_EQ(Content(name), "what was there before");
    }
    EXPECT_EQ(Files().size(), 3u);
}

TEST_F(Program, NamesMayHoldAnyBytes) {
    for (const std::string name : {"caf\xE9.gif", "a\\b.gif", "new\nline.gif"}) {
        EXPECT_EQ(Run("convert $PHOTO '@/" + name + "'").output, "");
        EXPECT_EQ(Content(name).substr(0, 3), "GIF") << name;
        EXPECT_EQ(Run("convert '@/" + name + "' @/back.bmp --set resolution=72").output, "");
        EXPECT_TRUE(fs::remove(folder + "/back.bmp"));
    }
    EXPECT_EQ(Files().size(), 3u);
}

TEST_F(Program, WhatALinkLeadsToIsWritten) {
    std::ofstream(folder + "/earlier.png") << "what was there before";
    for (const std::string name : {"earlier.png", "later.png", "unnamed"}) {
        fs::create_symlink(name, folder + "/to-" + name + ".png");
        EXPECT_EQ(Run("convert @/../line.dxf @/to-" + name + ".png").output, "") << name;
        EXPECT_EQ(fs::read_symlink(folder + "/to-" + name + ".png"), name);
        EXPECT_EQ(Content(name).substr(1, 3), "PNG") << name;
    }
}

TEST_F(Program, NeedsNoStandardStreamsAndNoTemporaryFolderOfTheUsers) {
    for (const std::string input : {"lake.jpg", "harbour.eps"}) {
        const std::string work = "convert Samples/" + input + " @/a.dxf <&- >&- 2>&-";
        EXPECT_EQ(Run(work, "TMPDIR=/nowhere ").status, 0) << input;
        EXPECT_EQ(Content("a.dxf").substr(0, 3), "  0") << "a notice isn't in the file";
    }
}

TEST_F(Program, AStoppedProgramLeavesNoGhostscriptAtWork) {
    std::ofstream(folder + "/endless.eps") << "%!PS\n%%BoundingBox: 0 0 40 40\n{} loop\n";
    std::ofstream(folder + "/a.scene")
        << "new 200,200\nplace endless.eps 0,0\nselect none\nfill red\nrectangle 10,10 50,50\n"
           "menu \"Palettes > Object Specs\"\nin Specs tab Info; click Opacity 50,5\nsave a.eps\n";
    for (const char* work : {"play @/a.scene", "convert @/endless.eps @/a.dxf"}) {
        // Ghostscript works in a folder of its own below the one for temporary files.
        const Outcome outcome =
            Run(std::string(work) + " & for try in $(seq 1000); do"
                                    " ls -l /proc/[0-9]*/cwd 2>&1 | grep -q '@/' && break; sleep 0.02; done;"
                                    " [ $try -lt 1000 ] || echo It never began.; kill -INT $!; wait $!;"
                                    " ls -l /proc/[0-9]*/cwd 2>&1 | grep '@/'",
                "TMPDIR=" + folder + ' ');
        EXPECT_THAT(outcome.output, testing::EndsWith("Stopped.\n")) << work;
        EXPECT_THAT(outcome.output, testing::Not(HasSubstr("never"))) << work;
    }
}

TEST_F(Program, AStoppedProgramLeavesTheFileAsItWas) {
    // A black picture that keeps the program busy for seconds: 3000 x 3000 pixels.
    constexpr char kHeader[] = "BM\0\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\xB8\x0B\0\0\xB8\x0B\0\0\1\0\x18";
    std::ofstream(folder + "/large.bmp", std::ios::binary).write(kHeader, sizeof kHeader - 1);
    fs::resize_file(folder + "/large.bmp", 54 + 3000 * 3000 * 3);
    std::ofstream(folder + "/a.png") << "what was there before";
    for (const char* work : {"convert @/large.bmp @/a.png", "filter Median @/large.bmp @/a.png"}) {
        // The signal is sent as soon as the program catches it. Before, the shell's own process does.
        const Outcome outcome =
            Run(std::string(work) + " & until grep -q orvane /proc/$!/comm && "
                                    "grep -q '^SigCgt:.*[2367abef]$' /proc/$!/status; do sleep 0.02; done; "
                                    "kill -INT $!; wait $!");
        EXPECT_EQ(outcome.output, "Stopped.\n") << work;
        EXPECT_EQ(outcome.status, 128 + SIGINT) << work;
        EXPECT_TRUE(Content("a.png") == "what was there before") << work;
        EXPECT_EQ(Files().size(), 2u) << work;
    }
    // Who is killed by the system can't say so.
    const std::string killed =
        Run("convert @/large.bmp @/a.png @/out/ --to gif & until ls -d @/out/.orvane-*/1 >/dev/null 2>&1; "
            "do sleep 0.01; done; kill -KILL $(cat /proc/$!/task/$!/children); wait $!")
            .output;
    EXPECT_THAT(killed, HasSubstr("large.bmp is left out: its work was killed, perhaps for want of memory."));
    fs::remove_all(folder + "/out");
    // An alarm after the first signal ends the program wherever it is.
    for (const char* signal : {"TERM", "ABRT", "ALRM"}) {
        const Outcome outcome =
            Run(std::string("convert @/large.bmp @/a.png & "
                            "until ls -d @/.orvane-*/1 >/dev/null 2>&1; do sleep 0.01; done; "
                            "for i in 1 2 3; do kill -") +
                    signal + " $!; sleep 0.05; done 2>/dev/null; wait $!",
                "TMPDIR=" + folder + " ");
        EXPECT_NE(outcome.status, 0) << signal;
        EXPECT_EQ(Files().size(), 2u) << signal;
    }
}
