#include "TOOLPROJ/rasterio/Settings/NamedSettings.h"
#include "TOOLPROJ/rasterio/Settings/PaletteColor.h"

#include "Core/API/Preferences.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Host/Application.h"

#include <cstring>
#include <gtest/gtest.h>
#include <vector>

// What the shell of a module gives the settings, which are compiled into the tests too.
CResString CResString::LoadResString(int32_t) {
    return Set("Usual");
}

namespace {
constexpr OwnerCode kModule = FourCC("gear");

class NamedSettings : public testing::Test {
protected:
    NamedSettings() { application.LoadModules({MODULE_FOLDER "/rasterio.ZVT"}); }

    std::vector<uint8_t> Stored() {
        PrefDataSize size{100, 0};
        application.Send(kModule, kMsgGetPrefDataSize, &size);
        std::vector<uint8_t> bytes(size.size);
        PrefData data{100, {}, 0, 0};
        host->OpenMemoryOutputStream(&data.stream, bytes.data(), size.size);
        application.Send(kModule, kMsgWritePrefData, &data);
        EXPECT_EQ(host->GetOutputFilePosition(data.stream), size.size);
        EXPECT_TRUE(data.answered && data.done);
        host->CloseMemoryOutputStream(data.stream);
        return bytes;
    }
    bool Read(const std::vector<uint8_t>& bytes) {
        PrefData data{100, {}, 0, 0};
        host->OpenMemoryInputStream(&data.stream, bytes.data(), uint32_t(bytes.size()));
        application.Send(kModule, kMsgReadPrefData, &data);
        host->CloseInputFile(data.stream);
        return data.done;
    }
    Application application;
};

TEST_F(NamedSettings, BeginWithTwoAndComeBackAsTheyWereStored) {
    const std::vector<uint8_t> fresh = Stored();
    // Header, then each value's name with its zero and the settings.
    ASSERT_EQ(fresh.size(), 20u + (9 + 60) + (8 + 64));
    EXPECT_STREQ(reinterpret_cast<const char*>(&fresh[20 + 20]), "JPEG 80%");
    float quality;
    std::memcpy(&quality, &fresh[20 + 29], sizeof quality);
    EXPECT_FLOAT_EQ(quality, 0.8f);
    EXPECT_TRUE(Read(fresh));
    EXPECT_EQ(Stored(), fresh);
}

TEST_F(NamedSettings, DamagedOnesAreRefused) {
    const std::vector<uint8_t> fresh = Stored();
    for (size_t size = 0; size < fresh.size(); size += 7)
        EXPECT_FALSE(Read({fresh.begin(), fresh.begin() + ptrdiff_t(size)})) << size;
    EXPECT_TRUE(Stored().empty()) << "none are left";
    EXPECT_TRUE(Read(fresh));
}

TEST_F(NamedSettings, AreAddedFoundAndRemoved) {
    CGifSettingsValue gif;
    gif.SetValueName(CStringValue("another name"));
    EXPECT_EQ(FindNamedSetting(gif), 1);

    CJpegSettingsValue jpeg;
    jpeg.fields.quality = 0.57f;
    EXPECT_EQ(FindNamedSetting(jpeg), -1);
    jpeg.SetValueName(CStringValue(std::string(100, 'n').c_str()));
    EXPECT_EQ(AddNamedSetting(std::make_unique<CJpegSettingsValue>(jpeg)), kNoError);
    EXPECT_EQ(FindNamedSetting(jpeg), 2);
    EXPECT_EQ(GetNamedSetting(2)->GetValueName().GetStringText(), std::string(63, 'n'));

    EXPECT_EQ(RemoveNamedSetting(3), kNoError);
    EXPECT_EQ(CountNamedSettings(), 3);
    EXPECT_EQ(RemoveNamedSetting(0), kNoError);
    EXPECT_EQ(FindNamedSetting(jpeg), 1);

    EXPECT_FALSE(Read({}));
    EXPECT_EQ(CountNamedSettings(), 0);
    EXPECT_EQ(AddNamedSetting(std::make_unique<CJpegSettingsValue>(jpeg)), kNoError);
    EXPECT_EQ(CountNamedSettings(), 3) << "after the usual two";
}

TEST(GifSettings, HaveAColorLessWithATransparentChannel) {
    GifFields fields;
    for (const int32_t count : {0, 257}) EXPECT_FALSE(SetGifMaxColors(fields, count));
    EXPECT_EQ(fields.maxColors, 256);
    fields.transparencyMode = 7;
    EXPECT_TRUE(SetGifMaxColors(fields, 256));
    EXPECT_EQ(fields.maxColors, 255);
}

TEST(PaletteColors, AreBytes) {
    CPaletteColorValue color({65535, 257, 256});
    EXPECT_EQ(color.red, 255);
    EXPECT_EQ(color.green, 1);
    EXPECT_EQ(color.blue, 0);
    EXPECT_EQ(color.ColorValueToRGB().green, 257);
    CPaletteColorValue clear = color;
    clear.isTransparent = true;
    EXPECT_TRUE(color.Equals(clear));
    clear.blue = 1;
    EXPECT_FALSE(color.Equals(clear));
    EXPECT_FALSE(color.Equals(CStringValue()));
}
} // namespace
