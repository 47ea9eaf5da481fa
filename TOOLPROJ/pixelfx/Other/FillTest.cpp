#include "Platform/Host/Document/Images/Filters/Filters.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>

namespace {
constexpr int32_t kFill = 16040;
class Fill : public FilterTest {};

std::vector<Plane> Pixel(std::initializer_list<uint8_t> values) {
    std::vector<Plane> planes;
    for (const uint8_t value : values) planes.push_back({value});
    return planes;
}
} // namespace

TEST_F(Fill, PaintsEveryImageMode) {
    struct Case {
        ImageMode mode;
        std::vector<Plane> before;
        FilterSettings settings;
        std::vector<Plane> after;
    };
    const Case cases[] = {
        {kGrayMode, Pixel({100}), {{"color", "black"}}, Pixel({0})},
        {kGrayMode, Pixel({100}), {{"color", "white"}, {"opacity", "50"}}, Pixel({178})},
        {kGrayMode, Pixel({100}), {{"color", "gray"}, {"mode", "multiply"}}, Pixel({50})},
        {kGrayMode, Pixel({100}), {{"color", "gray"}, {"mode", "lighten"}}, Pixel({128})},
        {kGrayMode, Pixel({100}), {{"color", "white"}, {"mode", "hue"}}, Pixel({100})},
        {kRgbMode, Pixel({1, 2, 3}), {{"color", "background"}}, Pixel({255, 255, 255})},
        {kRgbMode, Pixel({200, 0, 0}), {{"color", "white"}, {"mode", "luminosity"}}, Pixel({255, 255, 255})},
        {kCmykMode, Pixel({1, 2, 3, 4}), {{"color", "black"}}, Pixel({0, 0, 0, 0})},
        {kLabMode, Pixel({10, 20, 30}), {{"color", "white"}}, Pixel({255, 128, 128})},
        {kLabMode, Pixel({10, 20, 30}), {{"color", "white"}, {"mode", "color"}}, Pixel({10, 128, 128})},
        {kLabMode, Pixel({10, 20, 30}), {{"color", "white"}, {"mode", "luminosity"}}, Pixel({255, 20, 30})},
        {kLabMode, Pixel({9, 140, 90}), {{"color", "white"}, {"mode", "multiply"}}, Pixel({9, 140, 90})},
        {kLabMode, Pixel({100, 140, 90}), {{"color", "gray"}, {"mode", "multiply"}}, Pixel({50, 140, 90})},
        {kLabMode,
         Pixel({255, 255, 255, 0}),
         {{"color", "black"}, {"mode", "multiply"}},
         Pixel({0, 128, 128, 255})},
        {kBitmapMode, Pixel({0x00}), {{"color", "black"}, {"opacity", "50"}}, Pixel({0x80})},
        {kBitmapMode, Pixel({0x00}), {{"color", "black"}, {"opacity", "49"}}, Pixel({0x00})},
        {kBitmapMode, Pixel({0x80}), {{"color", "gray"}}, Pixel({0x00})},
        {kHslMode, Pixel({1, 2, 3}), {{"color", "white"}}, Pixel({1, 2, 3})},
    };
    for (const Case& tested : cases) {
        std::string name = "mode " + std::to_string(tested.mode);
        for (const auto& [key, value] : tested.settings) name += ' ' + value;
        EXPECT_EQ(Filter(kFill, {tested.mode, 1, 1, tested.before}, tested.settings).planes, tested.after)
            << name;
        EXPECT_EQ(status, kNoError) << name;
    }
}

TEST_F(Fill, TakesGraysFromThePalette) {
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    ImageRef image;
    ASSERT_EQ(images.NewImageDoc(kIndexedMode, 1, 1, false, &image), kNoError);
    uint8_t* const palette = images.GetImageDocPalette(image);
    for (int part = 0; part < 3; ++part) {
        std::fill_n(palette + part * 256, 256, uint8_t(part * 100)); // blue
        palette[part * 256 + 7] = 250;
        palette[part * 256 + 9] = 5;
    }
    for (const auto& [color, entry] : {std::pair("white", 7), {"black", 9}}) {
        FilterOptions options;
        options.parameters = {{"color", color}};
        ASSERT_EQ(RunFilter(FindFilterByName("Fill"), image, options), kNoError);
        EXPECT_EQ(FindChannel(image->channels[0].channel)->PixelAt(0, 0), entry) << color;
    }
    images.DisposeImageDoc(image);
}

TEST_F(Fill, AModeThatNoNameHasPaintsNothing) {
    Filter(kFill, {kGrayMode, 1, 1, Pixel({100})});
    played = recorded;
    played[1].value = 3;
    EXPECT_EQ(Filter(kFill, {kGrayMode, 1, 1, Pixel({100})}, {{"color", "white"}}).planes, Pixel({100}));
}

TEST_F(Fill, TheSelectionWeighsThePaint) {
    selection = {0, 127, 128, 255};
    EXPECT_EQ(Filter(kFill, {kGrayMode, 1, 4, {{0, 0, 0, 0}}}, {{"color", "white"}}).planes[0],
              Plane({0, 127, 128, 255}));
    EXPECT_EQ(
        Filter(kFill, {kGrayMode, 1, 4, {{0, 0, 0, 0}}}, {{"color", "white"}, {"opacity", "20"}}).planes[0],
        Plane({0, 25, 26, 51}));
    EXPECT_EQ(Filter(kFill, {kBitmapMode, 1, 4, {{0x00}}}, {{"color", "black"}}).planes[0], Plane({0x30}));
    // A recorded opacity counts for the selection's edge too.
    played = {{FourCC("opct"), FourCC("long"), 51},
              {FourCC("mode"), FourCC("long"), 1},
              {FourCC("fsed"), FourCC("long"), 7}};
    EXPECT_EQ(Filter(kFill, {kGrayMode, 1, 4, {{0, 0, 0, 0}}}, {{"color", "white"}}).planes[0],
              Plane({0, 25, 26, 51}));
}

TEST_F(Fill, RaisesTheTransparency) {
    const Picture clear{kRgbMode, 1, 1, Pixel({255, 255, 255, 0})};
    EXPECT_EQ(Filter(kFill, clear, {{"color", "black"}, {"opacity", "20"}}).planes,
              Pixel({204, 204, 204, 51}));
    selection = {102};
    EXPECT_EQ(Filter(kFill, clear, {{"color", "black"}, {"opacity", "50"}}).planes,
              Pixel({204, 204, 204, 51}));
}

// Over nothing there is the plain paint, in whole pixels with Dissolve.
TEST_F(Fill, PaintsEmptyGroundInItsOwnColor) {
    const Picture clear{kRgbMode, 1, 1, Pixel({255, 255, 255, 0})};
    for (const char* mode : {"hue", "saturation", "color", "luminosity"}) {
        EXPECT_EQ(Filter(kFill, clear, {{"mode", mode}}).planes, Pixel({0, 0, 0, 255})) << mode;
        EXPECT_EQ(Filter(kFill, clear, {{"mode", mode}, {"opacity", "20"}}).planes,
                  Pixel({204, 204, 204, 51}))
            << mode;
    }
    const Picture empty{kGrayMode, 60, 60, {Plane(3600, 255), Plane(3600, 0)}};
    played = {{FourCC("opct"), FourCC("long"), 102},
              {FourCC("mode"), FourCC("long"), 2},
              {FourCC("fsed"), FourCC("long"), 7}};
    const Picture sprinkled = Filter(kFill, empty);
    EXPECT_NEAR(double(std::ranges::count(sprinkled.planes[1], 255)), 1440, 200);
    for (size_t i = 0; i < 3600; ++i) ASSERT_EQ(sprinkled.planes[0][i], 255 - sprinkled.planes[1][i]);
}

TEST_F(Fill, DissolveRepeatsItsPatternFromARecording) {
    const Picture black{kGrayMode, 200, 200, {Plane(40000, 0)}};
    const FilterSettings settings = {{"color", "white"}, {"mode", "dissolve"}, {"opacity", "25"}};
    played = {{FourCC("opct"), FourCC("long"), 64},
              {FourCC("mode"), FourCC("long"), 2},
              {FourCC("fsed"), FourCC("long"), 7}};
    const Picture first = Filter(kFill, black, settings);
    const auto white = std::count(first.planes[0].begin(), first.planes[0].end(), 255);
    EXPECT_NEAR(double(white), 10000, 500);
    EXPECT_EQ(std::count(first.planes[0].begin(), first.planes[0].end(), 0) + white, 40000);
    played.back().value = 8;
    EXPECT_NE(Filter(kFill, black, settings).planes, first.planes);
}

TEST_F(Fill, TheDialogOffersWhatSuitsTheImage) {
    constexpr int32_t kUse = 100, kMode = 101, kOpacity = 102;
    FilterWithDialog(kFill, {kGrayMode, 1, 1, {{10}}}, [](HWND dialog) {
        const MenuRef modes = host->GetDialogItemMenu(dialog, kMode);
        EXPECT_TRUE(IsMenuItemEnabled(host->GetMenuItem(modes, 12)));
        EXPECT_FALSE(IsMenuItemEnabled(host->GetMenuItem(modes, 14)));
        EXPECT_EQ(host->GetDialogItemValue(dialog, kOpacity), 100);
    });
    const Picture bits = FilterWithDialog(kFill, {kBitmapMode, 1, 1, {{0}}}, [](HWND dialog) {
        const MenuRef modes = host->GetDialogItemMenu(dialog, kMode);
        char text[256];
        host->GetMenuItemText(host->GetMenuItem(modes, 1), text, sizeof text);
        EXPECT_STREQ(text, "Threshold");
        EXPECT_FALSE(IsMenuItemEnabled(host->GetMenuItem(modes, 4)));
        EXPECT_EQ(host->GetDialogItemValue(dialog, kUse), 1);
    });
    EXPECT_EQ(bits.planes[0], Plane({0x80}));
}
