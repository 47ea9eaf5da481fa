#include "Core/API/Preferences.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Tables.h"

#include <cstring>
#include <gtest/gtest.h>
#include <vector>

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
} // namespace
