// What of the kit no PDF file shows.
#include "Core/API/Links.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "TOOLPROJ/kits/exportfilter/Images/ImageFiles.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"
#include "TOOLPROJ/kits/exportfilter/Support/Suites.h"
#include "TOOLPROJ/kits/exportfilter/Support/Texts.h"
#include "TOOLPROJ/kits/exportfilter/Support/UrlList.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <set>

namespace {
struct ExportKit : testing::Test {
    ExportKit() { ClearErrors(); }
    ~ExportKit() override {
        ForgetSharedImages();
        ReleaseFilterSuites();
    }
    static PSPixelMap MapOf(std::string& pixels, ImageMode mode, int width, int height, int row, int column,
                            int plane) {
        return {1,
                {5, 5, 5 + height, 5 + width},
                mode,
                row,
                column,
                plane,
                reinterpret_cast<uint8_t*>(pixels.data())};
    }
    static std::string Read(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    Application application;
};

TEST_F(ExportKit, ImagesArePackedWithoutTouchingTheHostsPixels) {
    const struct {
        std::string pixels;
        ImageMode mode;
        int width, row, column, plane;
        std::string packed;
    } cases[] = {
        {"abcdef..ghijkl..", kRgbMode, 2, 8, 3, 1, "abcdefghijkl"},
        {"adgjbehkcfil", kRgbMode, 2, 2, 1, 4, "abcdefghijkl"},
        {"abcd.efgh.", kCmykMode, 1, 5, 4, 1, "abcdefgh"},
        {"ab..cd..", kBitmapMode, 9, 4, 1, 1, "abcd"},
    };
    for (auto each : cases) {
        const std::string before = each.pixels;
        DrawPrimitive image;
        image.FillDrawPrimitive(
            MapOf(each.pixels, each.mode, each.width, 2, each.row, each.column, each.plane), 0, 0, 1, nullptr,
            nullptr);
        EXPECT_FALSE(image.InvertPrimitiveData());
        image.MakePrimitiveContiguous();
        EXPECT_TRUE(image.InvertPrimitiveData());
        for (char& byte : each.packed) byte = char(~byte);
        EXPECT_EQ(image.TakePixels(), each.packed);
        EXPECT_EQ(each.pixels, before);
    }
}

TEST_F(ExportKit, ImageIsKnownAgainOnlyWithTheSameColoursAndMask) {
    std::string pixels("\0\1", 2), cover = "\xFF\x80";
    std::vector<uint8_t> table(768, 10), other(768, 20);
    const PSPixelMap map = MapOf(pixels, kIndexedMode, 2, 1, 2, 1, 1),
                     mask = MapOf(cover, kGrayMode, 2, 1, 2, 1, 1);
    DrawPrimitive first, again, recoloured, masked;
    first.FillDrawPrimitive(map, 0, 0, 1, table.data(), nullptr);
    first.StorePrimitiveSharedEntry();
    first.SetPrimitiveMode(7);
    again.FillDrawPrimitive(map, 30, 30, 1, table.data(), nullptr);
    recoloured.FillDrawPrimitive(map, 0, 0, 1, other.data(), nullptr);
    masked.FillDrawPrimitive(map, 0, 0, 1, table.data(), &mask);
    EXPECT_EQ(again.GetPrimitiveMode(), 7);
    EXPECT_FALSE(recoloured.HasPrimitiveSharedEntry());
    EXPECT_FALSE(masked.HasPrimitiveSharedEntry());
    ASSERT_TRUE(recoloured.CoercePrimitiveKind(kRgbMode));
    EXPECT_EQ(recoloured.TakePixels(), std::string(6, 20));
}

TEST_F(ExportKit, ImagesBecomeFilesThroughTheRasterModule) {
    std::string pixels;
    for (int i = 0; i < 257; ++i) pixels += {char(i), char(i >> 8), 0};
    DrawPrimitive few, many;
    few.FillDrawPrimitive(MapOf(pixels, kRgbMode, 256, 1, 771, 3, 1), 0, 0, 1, nullptr, nullptr);
    many.FillDrawPrimitive(MapOf(pixels, kRgbMode, 257, 1, 771, 3, 1), 0, 0, 1, nullptr, nullptr);
    EXPECT_TRUE(few.CountImageColors());
    EXPECT_FALSE(many.CountImageColors());

    FilterFile file((testing::TempDir() + "page.html").c_str());
    ASSERT_TRUE(file.ComposeFileSpecPath("image.gif", false));
    EXPECT_FALSE(ExportObjectAsGif(few, file.Reference(), {}));
    EXPECT_EQ(GetLatestError(), kErrorNoSuite);
    application.LoadModules({MODULE_FOLDER "/rasterio.ZVT"});
    EXPECT_TRUE(ExportObjectAsGif(few, file.Reference(), {}));
    EXPECT_THAT(Read(testing::TempDir() + "image.gif"), testing::StartsWith("GIF8"));
    EXPECT_TRUE(file.DeleteFileSpecFile());
    ASSERT_TRUE(file.ComposeFileSpecPath("image.jpg", false));
    EXPECT_TRUE(ExportObjectAsJpeg(many, file.Reference(), {}));
    EXPECT_THAT(Read(testing::TempDir() + "image.jpg"), testing::StartsWith("\xFF\xD8"));
    EXPECT_TRUE(file.DeleteFileSpecFile());
}

TEST_F(ExportKit, FileIsReplacedOnlyWithConsentAndOnlyWhenClosed) {
    const std::string path = testing::TempDir() + "replaced.txt";
    std::ofstream(path) << "earlier";
    FilterFile file(path.c_str());
    AnswerNextAlert({2, "", false});
    EXPECT_FALSE(file.Create(true));
    EXPECT_EQ(GetLatestError(), kErrorCanceled);
    ASSERT_TRUE(file.Create(true));
    file.WriteTextItem(std::string(100'000, 'x'), true);
    EXPECT_EQ(Read(path), "earlier");
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(Read(path).size(), 100'002u);
    std::filesystem::remove(path);
}

TEST_F(ExportKit, TellsOfTheFirstOfEightErrors) {
    PushError(999, std::string(300, 'x'));
    for (int32_t code = 256; code < 266; ++code) PushError(code);
    EXPECT_EQ(ErrorCount(), 8);
    EXPECT_EQ(GetLatestError(), 262);
    ShowErrorAlert(1);
    EXPECT_EQ(ShownAlerts().back().message, "Unknown Error\n\n" + std::string(255, 'x'));
}

TEST_F(ExportKit, FindsTheLinksOfAnObjectByTheirKeys) {
    EXPECT_EQ(FindUrl(BuildUrlList({2}), 5), nullptr);
    const ReplacedProcedure found(host->FindToolIndex, [](OwnerCode) { return int16_t(1); });
    const ReplacedProcedure links(host->CallTool, [](int16_t, void*, uint32_t, void* params) {
        auto& request = *static_cast<UrlToolParams*>(params);
        const int32_t keys[] = {9, 5};
        std::memcpy(request.urls = host->AllocateBlock(6, kMovable), "a\0bcd", 6);
        std::memcpy(request.more = host->AllocateBlock(sizeof keys, kMovable), keys, sizeof keys);
        request.operation = 2;
        return 0;
    });
    EXPECT_STREQ(FindUrl(BuildUrlList({2}), 5), "bcd");
}

TEST_F(ExportKit, UniqueNamesAreFitForFiles) {
    std::set<std::string> names;
    for (int i = 0; i < 100; ++i) names.insert(MakeUniqueName());
    EXPECT_THAT(names,
                testing::AllOf(testing::SizeIs(100), testing::Each(testing::MatchesRegex("[a-z0-9]{8}"))));
}
} // namespace
