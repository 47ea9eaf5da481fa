#include "Core/API/ToolRequests.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Commands.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>
#include <fstream>
#include <iterator>

namespace {
enum Item {
    kPreview = 100,
    kSlider = 102,
    kField = 103,
    kSelect = 104,
    kLoad = 105,
    kSave = 106,
    kDocumentPreview = 120,
};

class ColorRange : public FilterTest {
protected:
    Plane SelectItem(const Picture& picture, int32_t item) {
        return Select(kColorRangeCommand, picture, [=](HWND dialog) {
            EXPECT_TRUE(person::ChooseRow(dialog, kSelect, item - 1)) << item;
        });
    }
};
} // namespace

TEST_F(ColorRange, SelectsFamiliesAndTones) {
    const Picture rgb{kRgbMode, 1, 4, {{255, 200, 10, 200}, {0, 180, 20, 200}, {0, 30, 200, 200}}};
    struct Case {
        int32_t item;
        Plane expected;
    };
    const Case cases[] = {
        {3, {255, 20, 0, 0}}, // reds
        {4, {0, 150, 0, 0}},  // yellows
        {7, {0, 0, 180, 0}},  // blues
        {10, {0, 0, 0, 255}}, // highlights
    };
    for (const Case& tested : cases) EXPECT_EQ(SelectItem(rgb, tested.item), tested.expected) << tested.item;

    const Picture lab{kLabMode, 1, 3, {{50, 50, 200}, {128, 0, 128}, {255, 128, 128}}};
    EXPECT_EQ(SelectItem(lab, 3), Plane({255, 0, 0})); // yellows
    EXPECT_EQ(SelectItem(lab, 4), Plane({0, 255, 0})); // greens
    EXPECT_EQ(SelectItem(lab, 8), Plane({0, 0, 255})); // highlights

    // A red, a green and a grey.
    const Picture hsb{kHsbMode, 1, 3, {{0, 85, 0}, {255, 255, 0}, {255, 255, 255}}};
    const Plane reds = SelectItem(hsb, 3), greens = SelectItem(hsb, 5);
    EXPECT_GT(reds[0], 250);
    EXPECT_GT(greens[1], 250);
    EXPECT_EQ(reds[1] + reds[2] + greens[0] + greens[2], 0);
}

TEST_F(ColorRange, FaintPixelsHaveTheirColorAndUnseenOnesNone) {
    // A dark and a light one, each opaque and half transparent, over white, and nothing.
    const Picture picture{kGrayMode, 1, 5, {{10, 132, 230, 242, 255}, {255, 128, 255, 128, 0}}};
    EXPECT_EQ(SelectItem(picture, 5), Plane({255, 255, 0, 0, 0})); // shadows
    EXPECT_EQ(SelectItem(picture, 3), Plane({0, 0, 255, 255, 0})); // highlights
}

TEST_F(ColorRange, OtherModulesAskForIt) {
    const auto highlights = [](HWND dialog) { EXPECT_TRUE(person::ChooseRow(dialog, kSelect, 2)); };
    EXPECT_EQ(SelectByMessage(kMsgRunColorRange, {kGrayMode, 1, 2, {{255, 0}}}, highlights), Plane({255, 0}));
}

TEST_F(ColorRange, IsDimmedForImagesWithoutColors) {
    for (const ImageMode mode : {kBitmapMode, kMultichannelMode}) {
        Select(kColorRangeCommand, {mode, 1, 1, {{0}}}, [](HWND) { ADD_FAILURE() << "a dialog"; });
        EXPECT_TRUE(wasDimmed) << mode;
    }
    Select(kColorRangeCommand, {kGrayMode, 1, 1, {{0}}});
    EXPECT_FALSE(wasDimmed);
}

TEST_F(ColorRange, SamplesWhatIsClicked) {
    // Two halves; a click on the left one selects it with what is like it.
    Picture gray{kGrayMode, 100, 200, {Plane(20000, 90)}};
    for (size_t i = 0; i < 20000; ++i)
        if (i % 200 >= 100) gray.planes[0][i] = i % 200 >= 150 ? 200 : 100;
    const auto click = [](HWND dialog, int32_t fromMiddle, int keysHeld) {
        const HWND preview = host->GetDialogItemWindow(dialog, kPreview);
        RECT bounds;
        GetClientRect(preview, &bounds);
        person::ClickAt(preview, {bounds.right / 2 + fromMiddle, bounds.bottom / 2}, person::kLeftButton,
                        keysHeld);
    };
    const auto clickLeft = [=](HWND dialog) { click(dialog, -50, person::kNoKeys); };
    Plane selected = Select(kColorRangeCommand, gray, clickLeft);
    ASSERT_EQ(selected.size(), 20000u);
    EXPECT_EQ(selected[0], 255);
    EXPECT_EQ(selected[120], 199); // ten levels off, a quarter of the fuzziness
    EXPECT_EQ(selected[199], 0);

    selected = Select(kColorRangeCommand, gray, [&](HWND dialog) {
        person::TypeInto(dialog, kField, "0");
        clickLeft(dialog);
        EXPECT_EQ(host->GetDialogItemValue(dialog, kSlider), 0);
    });
    EXPECT_EQ(selected[0], 255);
    EXPECT_EQ(selected[120], 0);

    selected = Select(kColorRangeCommand, gray, [&](HWND dialog) {
        clickLeft(dialog);
        click(dialog, 20, person::kShift); // adds to it
    });
    EXPECT_EQ(selected[0], 255);
    EXPECT_EQ(selected[120], 255);
    EXPECT_EQ(selected[199], 0);
}

// The preview is half as large, where no number between the two may appear.
TEST_F(ColorRange, SamplesOnlyColorsThatAPaletteImageHas) {
    Picture stripes{kIndexedMode, 100, 400, {Plane(40000, 10)}};
    for (size_t i = 1; i < 40000; i += 2) stripes.planes[0][i] = 210;
    const Plane selected = Select(kColorRangeCommand, stripes, [](HWND dialog) {
        const HWND preview = host->GetDialogItemWindow(dialog, kPreview);
        RECT bounds;
        GetClientRect(preview, &bounds);
        person::ClickAt(preview, {bounds.right / 2, bounds.bottom / 2});
    });
    EXPECT_EQ(std::ranges::count(selected, 255), 20000);
}

TEST_F(ColorRange, ShowsTheLargestPreviewWhole) {
    Picture gray{kGrayMode, 200, 10, {Plane(2000, 90)}};
    std::fill_n(gray.planes[0].begin(), 10, 255);
    const Plane selected = Select(kColorRangeCommand, gray, [](HWND dialog) {
        const HWND preview = host->GetDialogItemWindow(dialog, kPreview);
        RECT bounds;
        GetClientRect(preview, &bounds);
        person::ClickAt(preview, {bounds.right / 2, 1});
    });
    ASSERT_EQ(selected.size(), 2000u);
    EXPECT_EQ(selected[0], 255);
    EXPECT_EQ(selected[10], 0);
}

TEST_F(ColorRange, TheUnseenGroundOfLabImagesIsWhite) {
    const auto halves = [](uint8_t first, uint8_t second) {
        Plane plane(10000, first);
        std::fill_n(plane.begin(), 5000, second);
        return plane;
    };
    const Picture lab{
        kLabMode, 100, 100, {Plane(10000, 255), halves(128, 255), halves(128, 255), halves(255, 0)}};
    const Plane selected = Select(kColorRangeCommand, lab, [](HWND dialog) {
        const HWND preview = host->GetDialogItemWindow(dialog, kPreview);
        RECT bounds;
        GetClientRect(preview, &bounds);
        person::ClickAt(preview, {bounds.right / 2, bounds.bottom / 2 - 20});
    });
    ASSERT_EQ(selected.size(), 10000u);
    EXPECT_EQ(selected.front(), 0);
    EXPECT_EQ(selected.back(), 255) << "what is white and seen";
}

TEST_F(ColorRange, KeepsWithinTheSelection) {
    const Picture gray{kGrayMode, 1, 4, {{255, 255, 0, 255}}};
    selection = {255, 128, 255, 0};
    EXPECT_EQ(SelectItem(gray, 3), Plane({255, 128, 0, 0})); // highlights
    EXPECT_EQ(Select(kColorRangeCommand, gray, [](HWND dialog) { person::Click(dialog, kCancelItem); }),
              selection);
}

TEST_F(ColorRange, MatchesTheChannelThatIsEditedAlone) {
    editedChannels = {1};
    const Picture rgb{kRgbMode, 1, 3, {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}}};
    const Plane selected = Select(kColorRangeCommand, rgb, [](HWND dialog) {
        const ImageDocInfo& info = *host->GetImageDocInfo(host->GetPaintEditDocument());
        EXPECT_FALSE(info.channels[0].visible);
        EXPECT_TRUE(info.channels[1].visible);
        EXPECT_TRUE(person::ChooseRow(dialog, kSelect, 2)); // the highlights of grey images
    });
    EXPECT_EQ(selected, Plane({0, 255, 0}));
    EXPECT_EQ(UndoText(), "Undo Color Range");
}

TEST_F(ColorRange, ShowsTheMaskInTheDocument) {
    const Picture rgb = Picture::Noise(kRgbMode, 10, 10);
    Select(kColorRangeCommand, rgb, [](HWND dialog) {
        const ImageDocInfo& info = *host->GetImageDocInfo(host->GetPaintEditDocument());
        ASSERT_EQ(info.image->channelCount, 4);
        EXPECT_STREQ(info.image->channels[3].name, "Color Range");
        EXPECT_FALSE(info.channels[3].visible);
        EXPECT_TRUE(person::ChooseRow(dialog, kDocumentPreview, 5));
        EXPECT_TRUE(info.channels[0].visible);
        EXPECT_TRUE(info.channels[3].visible);
        EXPECT_EQ(info.image->channels[3].opacity, 128);
        EXPECT_TRUE(person::ChooseRow(dialog, kDocumentPreview, 2));
        EXPECT_FALSE(info.channels[0].visible);
    });
}

TEST_F(ColorRange, KeepsItsSettingsForImagesOfTheSameMode) {
    const Picture gray{kGrayMode, 1, 1, {{9}}}, rgb{kRgbMode, 1, 1, {{9}, {9}, {9}}};
    const auto expect = [&](const Picture& picture, int32_t fuzziness, const char* next, int32_t button) {
        Select(kColorRangeCommand, picture, [=](HWND dialog) {
            EXPECT_EQ(host->GetDialogItemValue(dialog, kField), fuzziness);
            person::TypeInto(dialog, kField, next);
            person::Click(dialog, button);
        });
    };
    expect(gray, 40, "77", kOKItem);
    expect(gray, 77, "12", kCancelItem);
    expect(gray, 77, "77", kOKItem);
    expect(rgb, 40, "50", kOKItem);
}

TEST_F(ColorRange, FilesHoldTheSampledColors) {
    const std::string path = testing::TempDir() + "colors.AXT";
    const std::string saved("\0\1\0\7\12\24\200\200\200\200\0\5\0\0\0\0\0\0", 18); // greys of 10 to 20
    std::ofstream(path, std::ios::binary) << saved;
    const Picture gray{kGrayMode, 1, 4, {{9, 10, 20, 40}}};
    const auto answer = [&] { State<FileChoices>().answers.push_back({{path}}); };
    Plane selected = Select(kColorRangeCommand, gray, [&](HWND dialog) {
        answer();
        person::Click(dialog, kLoad);
        EXPECT_EQ(host->GetDialogItemValue(dialog, kField), 5);
        answer();
        person::Click(dialog, kSave);
    });
    EXPECT_EQ(selected, Plane({217, 255, 255, 0}));
    std::ifstream file(path, std::ios::binary);
    std::string written{std::istreambuf_iterator<char>(file), {}};
    ASSERT_EQ(written.size(), 18u);
    EXPECT_EQ(written[3], 8); // from a grey image
    written[3] = 7;
    EXPECT_EQ(written, saved);
}
