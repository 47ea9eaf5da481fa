#include "Platform/Host/Ground/Preferences/Preferences.h"

#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Preferences/PreferencesFile.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <cstring>
#include <filesystem>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {
constexpr OwnerCode kFilter = FourCC("filt"), kPaint = FourCC("pain");

// A module that keeps one record in a form of its own.
struct Painter {
    int32_t brush = 0;
    bool isLoaded = true;
} painter;

int32_t CallPainter(ToolCall* call) {
    const uint32_t message = call->message;
    void* const params = call->params;
    auto& data = *static_cast<PrefData*>(params);
    if (data.number != 1) return 0;
    if (message == kMsgGetPrefDataSize) static_cast<PrefDataSize*>(params)->size = 4;
    if (message == kMsgWritePrefData) data.done = !WriteStreamLong(data.stream, painter.brush);
    if (message == kMsgReadPrefData) data.done = !ReadStreamLong(data.stream, &painter.brush);
    if (message != kMsgGetPrefDataSize) data.answered = 1;
    return 0;
}

class PreferencesOfUser : public testing::Test {
protected:
    PreferencesOfUser() {
        fs::remove_all(folder);
        setenv("ORVANE_SETTINGS", folder.c_str(), 1);
        StartApplication();
    }
    ~PreferencesOfUser() override {
        ResetHostState();
        fs::remove_all(folder);
        unsetenv("ORVANE_SETTINGS");
    }

    void StartApplication() {
        ResetHostState();
        BuildTables();
        if (painter.isLoaded) AddModule(kPaint, CallPainter);
    }

    const fs::path folder = fs::temp_directory_path() / ("orvane-settings-" + std::to_string(getpid()));
};
} // namespace

TEST_F(PreferencesOfUser, LastFromOneRunToTheNextWithTheirExactSizes) {
    const PrefResourceRef entry = NewPrefResource(kFilter, 17000);
    ASSERT_EQ(SetPrefResourceSize(entry, 5), kNoError);
    std::memcpy(GetPrefResourcePtr(entry), "12345", 5);
    SetPrefResourceSize(entry, 3);
    SetPrefResourceSize(entry, 6);
    NewPrefResource(kFilter, 1);
    RemovePrefResource(NewPrefResource(kFilter, 2));
    ASSERT_EQ(SavePreferences(), kNoError);

    StartApplication();
    const PrefResourceRef read = GetPrefResource(kFilter, 17000);
    ASSERT_EQ(GetPrefResourceSize(read), 6);
    EXPECT_EQ(std::memcmp(GetPrefResourcePtr(read), "123\0\0\0", 6), 0);
    EXPECT_TRUE(GetPrefResource(kFilter, 1));
    EXPECT_EQ(GetPrefResourcePtr(GetPrefResource(kFilter, 1)), nullptr);
    EXPECT_FALSE(GetPrefResource(kFilter, 2));
    EXPECT_FALSE(GetPrefResource(kPaint, 17000));
}

TEST_F(PreferencesOfUser, ModulesWriteAndReadTheirOwnRecords) {
    painter = {42, true};
    NewPrefResource(kPaint, 1);
    SetPrefResourceSize(NewPrefResource(kPaint, 55), 2);
    CollectModulePreferences();
    ASSERT_EQ(SavePreferences(), kNoError);

    painter = {0, false};
    StartApplication(); // without the module: its record is kept for the next time
    ReadModulePreferences();
    EXPECT_EQ(painter.brush, 0);
    CollectModulePreferences();
    ASSERT_EQ(SavePreferences(), kNoError);

    painter.isLoaded = true;
    StartApplication();
    EXPECT_TRUE(GetPrefResource(kPaint, 1));
    EXPECT_EQ(GetPrefResourceSize(GetPrefResource(kPaint, 55)), 2);
    ReadModulePreferences();
    EXPECT_EQ(painter.brush, 42);
}

TEST_F(PreferencesOfUser, OfTwoRunsKeepWhatEachHasChanged) {
    const auto entry = [](int32_t number, const char* bytes) {
        return StoredPreference{FourCC("test"), number, false, bytes};
    };
    const std::vector<StoredPreference> atFirst{entry(1, "a"), entry(2, "b"), entry(3, "c")},
        other{entry(1, "A"), entry(2, "b"), entry(3, "c"), entry(4, "d")}, own{entry(1, "a"), entry(2, "B")};
    const std::string path = PreferencesPath();
    ASSERT_EQ(ChangePreferencesFile(path, {}, atFirst), kNoError);
    for (const auto& left : {other, own}) ASSERT_EQ(ChangePreferencesFile(path, atFirst, left), kNoError);
    std::vector<StoredPreference> stored;
    ASSERT_TRUE(ReadPreferencesFile(path, &stored));
    EXPECT_EQ(stored, (std::vector{entry(1, "A"), entry(2, "B"), entry(4, "d")}));
}

TEST_F(PreferencesOfUser, DamagedOnesAreReportedOnceAndPutAside) {
    SetPrefResourceSize(NewPrefResource(kFilter, 1), 100);
    ASSERT_EQ(SavePreferences(), kNoError);
    const std::string path = PreferencesPath();
    const auto size = fs::file_size(path);
    for (const size_t kept : {size - 1, size_t(30), size_t(0)}) {
        ASSERT_EQ(SavePreferences(), kNoError);
        fs::resize_file(path, kept);
        StartApplication();
        EXPECT_FALSE(GetPrefResource(kFilter, 1));
        EXPECT_FALSE(GetPrefResource(kFilter, 1));
        EXPECT_EQ(ShownAlerts().size(), 1u);
        EXPECT_TRUE(fs::exists(path + ".damaged"));
        SetPrefResourceSize(NewPrefResource(kFilter, 1), 100);
    }

    fs::remove(path + ".damaged");
    fs::remove(path);
    fs::create_directory(path);
    StartApplication();
    EXPECT_FALSE(GetPrefResource(kFilter, 1));
    EXPECT_EQ(ShownAlerts().size(), 1u) << "a folder in their place";
}

TEST(ScriptOptionsOfFormats, TakeThePlaceOfTheirDialog) {
    ResetHostState();
    BuildTables();
    EXPECT_EQ(host->GetPlaybackMode(), 0);
    SetScriptOptions("tif", "quality=80, compres=LZW");
    SetScriptOptions("dxf", "");
    EXPECT_EQ(host->GetPlaybackMode(), 2);

    const ScriptOptionKey picture{8, "TIF"}, drawing{8, "dxf"}, other{8, "pdf"};
    const ScriptOptions* const options = host->GetScriptOptions(2, host->FindScriptOptions(2, &picture));
    ASSERT_TRUE(options);
    EXPECT_FALSE(options->hasNone);
    char value[4];
    EXPECT_TRUE(host->GetOptionValue("Compres", options->text, value, sizeof value));
    EXPECT_STREQ(value, "LZW");
    EXPECT_FALSE(host->GetOptionValue("press", options->text, value, sizeof value));
    EXPECT_TRUE(host->GetScriptOptions(2, host->FindScriptOptions(2, &drawing))->hasNone);
    EXPECT_EQ(host->GetScriptOptions(2, host->FindScriptOptions(2, &other)), nullptr);
    ResetHostState();
}
