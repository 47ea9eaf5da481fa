#include "Core/API/PaintSession.h"
#include "Platform/Host/Desk/Paint/PixelChange.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/Filters/Filters.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
constexpr int32_t kBrightnessContrast = 17020;
constexpr int32_t kGaussianBlur = 16020;
constexpr OwnerCode kBrightness = FourCC("brit"), kContrast = FourCC("cont"), kInteger = FourCC("long");

class FilterFrame : public FilterTest {
protected:
    std::vector<int32_t> RecordedNumbers() const {
        std::vector<int32_t> numbers;
        for (const FilterValue& value : recorded) numbers.push_back(int32_t(value.value));
        return numbers;
    }
    const Picture gray{kGrayMode, 1, 3, {{0, 100, 255}}};
};
} // namespace

TEST_F(FilterFrame, RecordedValuesArePlayedWithinTheirLimits) {
    struct Case {
        FilterValues played;
        std::vector<int32_t> taken;
    };
    const Case cases[] = {
        {{}, {0, 0}},
        {{{kBrightness, kInteger, 10}, {kContrast, kInteger, 0}}, {10, 0}},
        {{{kBrightness, kInteger, 4000}, {kContrast, kInteger, -4000}}, {100, -100}},
        {{{kBrightness, kInteger, 10}}, {0, 0}}, // half a recording counts for nothing
        {{{kContrast, kInteger, 10}, {kBrightness, kInteger, 10}}, {0, 0}},
        {{{kBrightness, FourCC("doub"), 10}, {kContrast, kInteger, 0}}, {0, 0}},
    };
    for (const Case& tested : cases) {
        played = tested.played;
        Filter(kBrightnessContrast, gray);
        EXPECT_EQ(status, kNoError);
        EXPECT_EQ(RecordedNumbers(), tested.taken);
    }
}

TEST_F(FilterFrame, AConfirmedDialogIsRememberedButNotByAllFilters) {
    played = {{FourCC("radi"), kInteger, 37}};
    FilterWithDialog(kGaussianBlur, gray);
    played = {};
    Filter(kGaussianBlur, gray);
    EXPECT_THAT(RecordedNumbers(), ElementsAre(37));
    FilterWithDialog(kGaussianBlur, gray);
    EXPECT_THAT(RecordedNumbers(), ElementsAre(37));

    played = {{kBrightness, kInteger, 37}, {kContrast, kInteger, 5}};
    FilterWithDialog(kBrightnessContrast, gray);
    played = {};
    Filter(kBrightnessContrast, gray);
    EXPECT_THAT(RecordedNumbers(), ElementsAre(0, 0));
}

TEST_F(FilterFrame, ACancelledDialogChangesNothing) {
    enum { kBrightnessField = 102, kPreview = 1000 };
    const Picture result = FilterWithDialog(kBrightnessContrast, gray, [](HWND dialog) {
        person::Click(dialog, kPreview);
        person::TypeInto(dialog, kBrightnessField, "50");
        person::Wait(100); // the preview is made
        person::Click(dialog, kCancelItem);
    });
    EXPECT_EQ(status, kUserCanceled);
    EXPECT_EQ(result.planes, gray.planes);
    EXPECT_TRUE(recorded.empty());
    FilterWithDialog(kBrightnessContrast, gray, [](HWND dialog) {
        EXPECT_EQ(host->GetDialogItemValue(dialog, kPreview), 0);
        EXPECT_EQ(host->GetDialogItemValue(dialog, kBrightnessField), 0);
    });
}

TEST_F(FilterFrame, AnEmptiedFieldIsRefused) {
    enum { kBrightnessField = 102 };
    const Picture result = FilterWithDialog(kBrightnessContrast, gray, [](HWND dialog) {
        person::TypeInto(dialog, kBrightnessField, "50");
        person::TypeInto(dialog, kBrightnessField, "");
        const size_t alerts = ShownAlerts().size();
        person::Click(dialog, kOKItem);
        ASSERT_EQ(ShownAlerts().size(), alerts + 1);
        EXPECT_EQ(ShownAlerts().back().message, "The value must be between -100 and 100.");
        ASSERT_TRUE(IsWindow(dialog));
        person::TypeInto(dialog, kBrightnessField, "20");
    });
    EXPECT_EQ(result.planes[0], Plane({20, 120, 255}));
}

TEST_F(FilterFrame, ThePreviewSparesWorkThatTheRunThenNeedsNot) {
    enum { kBrightnessField = 102, kPreview = 1000 };
    const Picture result = FilterWithDialog(kBrightnessContrast, gray, [](HWND dialog) {
        person::TypeInto(dialog, kBrightnessField, "50");
        person::Click(dialog, kPreview);
        person::Wait(100);
    });
    EXPECT_EQ(result.planes[0], Plane({50, 150, 255}));
    EXPECT_EQ(total, 0) << "all was done before the run began";
    FilterWithDialog(kBrightnessContrast, gray,
                     [](HWND dialog) { EXPECT_EQ(host->GetDialogItemValue(dialog, kPreview), 1); });
}

TEST_F(FilterFrame, DamagedStoredSettingsAreDropped) {
    constexpr OwnerCode kType = FourCC("filt");
    played = {{FourCC("radi"), kInteger, 37}};
    FilterWithDialog(kGaussianBlur, gray);
    played = {};
    ASSERT_EQ(host->SetPrefResourceSize(host->GetPrefResource(kType, kGaussianBlur), 100), kNoError);
    Filter(kGaussianBlur, gray);
    EXPECT_THAT(RecordedNumbers(), ElementsAre(10));
    EXPECT_FALSE(host->GetPrefResource(kType, kGaussianBlur));
}

TEST_F(FilterFrame, ProgressEndsWithAllPlanesDone) {
    constexpr int32_t kWheel = 16210, kArea = 1100 * 20;
    for (const auto& [filter, planes] :
         {std::pair{kBrightnessContrast, 4}, {kGaussianBlur, 5}, {kWheel, 5}}) {
        Filter(filter, Picture::Noise(kCmykMode, 1100, 20, true));
        EXPECT_EQ(done, planes * kArea) << filter;
        EXPECT_EQ(total, done) << filter;
    }
}

TEST_F(FilterFrame, AnExtraChannelIsNotTakenForColorsOverWhite) {
    constexpr int32_t kInvert = 16900;
    const Picture transparent{kGrayMode, 1, 3, {{255, 200, 100}, {0, 128, 255}}};
    editedChannels = {1};
    EXPECT_EQ(Filter(kInvert, transparent).planes[1], Plane({255, 127, 0}));
}

TEST_F(FilterFrame, ThreeExtraChannelsAreNotTakenForColors) {
    const HostServices& services = *hostGlobals->hostServices;
    for (const ImageMode mode : {kRgbMode, kLabMode}) {
        ImageRef image;
        ASSERT_EQ(services.imageDocs->NewImageDoc(mode, 9, 9, false, &image), kNoError);
        for (const int level : {200, 100, 250}) {
            ImageChannel& extra = image->channels[image->channelCount++];
            ASSERT_EQ(services.channels->NewChannel(9, 9, 8, &extra.channel), kNoError);
            FindChannel(extra.channel)->Fill(uint8_t(level));
        }
        const DocumentRef document = OpenPaintDocument(image);
        for (int i = 0; i < 6; ++i) host->GetImageDocInfo(document)->channels[i].targeted = i >= 3;
        const auto levels = [&] {
            std::vector<int> found;
            for (int i = 3; i < 6; ++i)
                found.push_back(FindChannel(image->channels[i].channel)->PixelAt(4, 4));
            return found;
        };
        ASSERT_EQ(RunFilter(FindFilterByName("Desaturate"), document), kNoError);
        EXPECT_THAT(levels(), ElementsAre(200, 100, 250)) << mode;
        ASSERT_EQ(RunFilter(FindFilterByName("Threshold"), document), kNoError);
        EXPECT_THAT(levels(), ElementsAre(255, 0, 255)) << mode;
        ClosePaintDocument(document);
    }
}

TEST_F(FilterFrame, EachFilterSaysWhatItIs) {
    for (const PropertyList* filter : AllFilters()) {
        ShowAboutFilter(FindFilterByName(filter->name));
        const std::string text = ShownAlerts().back().message;
        EXPECT_EQ(text.substr(0, 3), filter->name.substr(0, 3)); // some have another name in menus
        EXPECT_THAT(text, testing::EndsWith("\r\nA raster filter for the Orvane application"));
    }
}

TEST_F(FilterFrame, TwoOfTheColorsHaveAComposite) {
    ImageRef image;
    ASSERT_EQ(hostGlobals->hostServices->imageDocs->NewImageDoc(kRgbMode, 9, 9, false, &image), kNoError);
    for (int i = 0; i < 3; ++i) FindChannel(image->channels[i].channel)->Fill(255);
    const DocumentRef document = OpenPaintDocument(image);
    host->GetImageDocInfo(document)->channels[1].targeted = false;
    FilterOptions options;
    options.parameters = {{"output-white", "100"}};
    ASSERT_EQ(RunFilter(FindFilterByName("Levels"), document, options), kNoError);
    for (const auto& [channel, level] : {std::pair(0, 100), {1, 255}, {2, 100}})
        EXPECT_EQ(FindChannel(image->channels[channel].channel)->PixelAt(4, 4), level);
    ClosePaintDocument(document);
}

TEST_F(FilterFrame, AFloatingSelectionIsNotTakenForColorsOverWhite) {
    ImageRef image;
    ASSERT_EQ(hostGlobals->hostServices->imageDocs->NewImageDoc(kGrayMode, 9, 9, true, &image), kNoError);
    FindChannel(image->channels[0].channel)->Fill(200);
    FindChannel(image->channels[1].channel)->Fill(100);
    const DocumentRef document = OpenPaintDocument(image);
    const void* suite = nullptr;
    host->GetBasicSuite()->AcquireSuite("KTR ZV PESession Suite", 1, &suite);
    SelectPixels(*FindPaintDocument(document), image->channels[1].channel);
    ASSERT_EQ(static_cast<const PaintSessionSuite*>(suite)->FloatSelection(document, true), kNoError);

    const Channel* floating = FindChannel(host->GetImageDocInfo(document)->channels[0].floatChannel);
    const int32_t before = floating->PixelAt(4, 4);
    ASSERT_EQ(RunFilter(FindFilterByName("Invert"), document), kNoError);
    EXPECT_EQ(floating->PixelAt(4, 4), 255 - before);
    ClosePaintDocument(document);
}

TEST_F(FilterFrame, OnlyWhatIsServedHasAnEntry) {
    const auto none = reinterpret_cast<FARPROC>(1); // the slot of an unknown filter stays as it was
    const auto hasEntry = [=](int32_t propertyListId) {
        PluginEntryRequest request{propertyListId, none};
        host->CallTool(host->FindToolIndex(FourCC("filt")), nullptr, kMsgGetPluginEntry, &request);
        return request.entry != none;
    };
    constexpr int32_t kBlurEdges = 16005, kAnalyzer = 18000; // in no menu
    constexpr int32_t kColorRange = 16700, kFeather = 16710, kSample = 18010;
    for (const int32_t id : {kGaussianBlur, kBlurEdges, kAnalyzer}) EXPECT_TRUE(hasEntry(id)) << id;
    for (const int32_t id : {kColorRange, kFeather, kSample, 0}) EXPECT_FALSE(hasEntry(id)) << id;
    EXPECT_TRUE(FindFilterByName("Gaussian Blur"));
    EXPECT_FALSE(FindFilterByName("Blur Edges"));
}

TEST_F(FilterFrame, EveryPropertyListIsReadable) {
    const int32_t ids[] = {16000, 16005, 16010, 16020, 16030, 16040, 16100, 16110, 16120, 16130, 16200, 16210,
                           16300, 16310, 16320, 16330, 16400, 16410, 16420, 16430, 16500, 16510, 16520, 16530,
                           16540, 16550, 16600, 16700, 16710, 16800, 16900, 16910, 16920, 17000, 17010, 17020,
                           17030, 17100, 17200, 17247, 18000, 18010, 18247, 18248, 18249, 18250};
    for (const int32_t id : ids) {
        const PropertyListRangeRef range =
            host->RegisterPiplRange(host->FindToolIndex(FourCC("filt")), id, id);
        const PropertyList* list = FindPropertyList(range);
        ASSERT_TRUE(list) << id;
        EXPECT_EQ(list->kind, kFilterList) << id;
        EXPECT_FALSE(list->help.empty()) << id;
        if (id == 16900) {
            EXPECT_EQ(list->name, "Invert");
            EXPECT_EQ(list->category, "Adjust");
            EXPECT_EQ(list->menuGroup, 1242);
            EXPECT_TRUE(list->Supports(kBitmapMode) && list->Supports(kLabMode));
            EXPECT_FALSE(list->Supports(kIndexedMode));
        }
    }
}
