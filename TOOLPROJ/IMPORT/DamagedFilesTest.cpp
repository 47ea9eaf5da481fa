// PDF files of which a part is damaged, or only said to be locked.
#include "TOOLPROJ/IMPORT/Testing/FilesTest.h"

#include <random>

using testing::HasSubstr;
using namespace std::string_literals;

namespace {
std::string Stream(const std::string& dictionary, const std::string& data) {
    return "<<" + dictionary + "/Length " + std::to_string(data.size()) + ">>stream\n" + data + "\nendstream";
}
} // namespace

TEST_F(FilesTest, WhatLiesAroundADamagedPictureStays) {
    const std::string form =
        "/Type/XObject/Subtype/Form/BBox[0 0 200 100]/Resources<</XObject<</Bad 3 0 R>>>>";
    const std::vector<std::string> objects{
        Stream("/Type/XObject/Subtype/Image/Width 0/Height 4/ColorSpace/DeviceGray/BitsPerComponent 8", ""),
        Stream(form, "5 0 0 1 0 0 cm q /Bad Do Q 0 0 10 10 re f"),
        Stream(form + "/Group<</S/Transparency/CS/DeviceGray>>", "/Bad Do 1 g 0 0 200 100 re f"),
        Stream("/Type/Pattern/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 300 200]/XStep 300/YStep 200"
               "/Resources<</XObject<</Bad 3 0 R>>>>",
               "/Bad Do 1 0 0 rg 0 0 300 200 re f")};
    const std::pair<const char*, const char*> cases[] = {
        {"BT /F 18 Tf 40 70 Td (Before) Tj ET /Bad Do BT /F 18 Tf 40 10 Td (Behind) Tj ET 10 10 20 20 re f",
         "text:Before rectangle text:Behind"},
        {"q 2 0 0 2 0 0 cm q 0 0 9 9 re W n /Bad Do /Bad Do Q 10 10 5 5 re f Q 10 10 20 20 re f",
         "rectangle rectangle"},
        {"q 1 0 0 2 0 0 cm /Form Do Q 10 10 20 20 re f", "rectangle rectangle"},
        {"q /Masked gs 0 0 9 9 re f Q 10 10 20 20 re f", "rectangle rectangle"},
        {"/Pattern cs /Tiles scn 0 0 90 90 re f 0 g 10 10 20 20 re f", "group(rectangle) rectangle"},
    };
    for (const auto& [content, kinds] : cases) {
        Open("a.pdf",
             Pdf({content},
                 "/XObject<</Bad 3 0 R/Form 4 0 R>>/ExtGState<</Masked<</SMask<</S/Luminosity/G 5 0 R>>"
                 ">>>>/Pattern<</Tiles 6 0 R>>",
                 "", "", objects));
        EXPECT_EQ(Kinds(Imported()), kinds) << content;
        EXPECT_EQ((std::array{PixelAt(12, 72), PixelAt(28, 88)}), (std::array{0u, 0u})) << content;
        EXPECT_THAT(ShownAlerts().back().message, HasSubstr("damaged parts are left out"));
    }
}

TEST_F(FilesTest, APictureThatCannotBeDecodedIsNoBlackBox) {
    const std::string picture = "/Type/XObject/Subtype/Image/Width 4/Height 4/ColorSpace/DeviceGray"
                                "/BitsPerComponent 8/Filter";
    const std::string pictures[] = {Stream(picture + "/DCTDecode", "none"),
                                    Stream(picture + "/FlateDecode", "none")};
    for (const std::string& each : pictures) {
        Open("a.pdf",
             Pdf({"10 10 20 20 re f 90 0 0 90 5 5 cm /X Do"}, "/XObject<</X 3 0 R>>", "", "", {each}));
        EXPECT_EQ(Kinds(Imported()), "rectangle");
        EXPECT_THAT(ShownAlerts().back().message, HasSubstr("pictures that can't be decoded are left out."));
    }
}

TEST_F(FilesTest, OfAPictureThatIsCutShortTheRowsShowThatAreThere) {
    const std::string picture = "/Type/XObject/Subtype/Image/Width 4/Height 4/BitsPerComponent 8";
    const std::string pictures[] = {Stream(picture + "/ColorSpace/DeviceGray", std::string(8, '\0')),
                                    Stream(picture + "/ColorSpace/DeviceRGB", std::string(24, '\0'))};
    for (const std::string& each : pictures) {
        Open("a.pdf",
             Pdf({"q 80 0 0 80 10 10 cm /X Do Q 100 10 20 20 re f"}, "/XObject<</X 3 0 R>>", "", "", {each}));
        EXPECT_EQ((std::array{PixelAt(50, 30), PixelAt(50, 70), PixelAt(110, 80)}),
                  (std::array{0u, 0xFFFFFFu, 0u}));
        EXPECT_THAT(ShownAlerts().back().message, HasSubstr("some pictures are cut short."));
    }
}

TEST_F(FilesTest, ABadPageStaysEmptyBetweenGoodOnes) {
    for (const char* const bad : {"<</Type/Pages/Parent 2 0 R/Kids[3 0 R]/Count 1>>", "null", "(text)"}) {
        std::string file =
            Pdf({"9 9 9 9 re f", "", "BT /F 18 Tf 10 70 Td (Third) Tj ET", ""}, "", "", "", {bad});
        const auto replace = [&](const std::string& old, const std::string& by) {
            file.replace(file.find(old), old.size(), by);
        };
        replace(" 6 0 R", " 3 0 R"); // the second page
        replace(" 10 0 R", "  3 0 R");
        replace("/Count 4", "/Count 9");
        Open("a.pdf", file);
        ASSERT_EQ(MakeReport().pages.size(), 3u) << bad;
        EXPECT_EQ(Kinds(Imported(0)) + '|' + Kinds(Imported(1)) + '|' + Kinds(Imported(2)),
                  "rectangle||text:Third");
        EXPECT_THAT(ShownAlerts().back().message, HasSubstr("damaged pages are empty or left out"));
    }
}

TEST_F(FilesTest, AFileWhoseAttachmentsAloneAreLockedNeedsNoPassword) {
    const std::string key(32, 'k');
    Open("a.pdf",
         Pdf({"9 9 9 9 re f"}, "",
             "/ID[(a)(a)]/Encrypt<</Filter/Standard/V 4/R 4/Length 128/P -4/CF<</StdCF<</CFM/V2/AuthEvent"
             "/EFOpen/Length 16>>>>/StmF/Identity/StrF/Identity/EFF/StdCF/O(" +
                 key + ")/U(" + key + ")>>"));
    EXPECT_EQ(Kinds(Imported()), "rectangle");
}

namespace {
std::string Tangle(int corners) {
    std::mt19937 random(1);
    std::string polygon = "0 0 m ";
    for (int i = 0; i < corners; ++i)
        polygon += std::to_string(random() % 200) + ' ' + std::to_string(random() % 100) + " l ";
    return polygon;
}
} // namespace

// It took the polygon library many minutes to tell what such a one winds round.
TEST_F(FilesTest, APolygonThatCrossesItselfAllOverThePageIsDrawnInTime) {
    for (const char* const use : {"f", "W n 0 0 200 100 re f"}) {
        Open("a.pdf", Pdf({Tangle(12'000) + use}));
        EXPECT_EQ(Imported().size(), 1u) << use;
        EXPECT_THAT(ShownAlerts().back().message, HasSubstr("have holes")) << use;
    }
}

TEST_F(FilesTest, OfManySmallerOnesOnlySomeAreFreedOfTheirCrossings) {
    const std::string clip = "q " + Tangle(1200) + "W n Q ", shape = "9 9 9 9 re f";
    Open("a.pdf", Pdf({clip + shape}));
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
    Open("a.pdf", Pdf({clip + clip + clip + clip + clip + clip + shape}));
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("have holes"));
}
