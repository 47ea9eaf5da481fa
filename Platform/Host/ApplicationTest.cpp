#include "Platform/Host/Application.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Testing/TestModule.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace {
constexpr char kFirst[] = MODULE_FOLDER "/FirstTestModule.ZVT";
constexpr char kSecond[] = MODULE_FOLDER "/SecondTestModule.ZVT";

std::vector<std::string> AlertTexts() {
    std::vector<std::string> texts;
    for (const Alert& alert : ShownAlerts()) texts.push_back(alert.message);
    return texts;
}

int32_t CountNotifications(Application& application, OwnerCode module) {
    SendNotification(kNotifyTest, nullptr);
    return application.Send(module, kMsgCountNotifications);
}
} // namespace

TEST(Application, AnOldHostGetsOneAlertAndNothingIsInstalled) {
    Application application(0);
    application.LoadModules({kFirst});
    ASSERT_EQ(ShownAlerts().size(), 1u);
    const Alert& alert = ShownAlerts()[0];
    EXPECT_EQ(alert.message, "Could not load the tool named First Test Module because the Orvane application "
                             "is an older version.");
    EXPECT_THAT(alert.buttons, ElementsAre("OK", "", ""));
    EXPECT_EQ(CountNotifications(application, kFirstModule), 0) << "other messages are served";
}

TEST(Application, AQuestionThatNobodyAnswersTellsTheAnswerItGot) {
    Application application;
    testing::internal::CaptureStderr();
    EXPECT_EQ(ShowAlert("Go on?", "Yes", "No", ""), 1);
    CancelDialogs();
    EXPECT_EQ(ShowAlert("Really?", "Yes", "Cancel", ""), 2);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Go on? [Yes] [No]: Yes\nReally? [Yes] [Cancel]: Cancel\n");
}

TEST(Application, TextsComeFromTheModuleOrElseFromTheHost) {
    Application application;
    application.LoadModules({kFirst});
    LoadTexts request{10, {2, 3, 4, 5, 6, 7, 8, 10003, 10004, 12009}, {}};
    application.Send(kFirstModule, kMsgLoadTexts, &request);
    EXPECT_STREQ(request.texts[2], "three");
    EXPECT_STREQ(request.texts[7], "the module's own");
    EXPECT_STREQ(request.texts[8], "OK") << "the ninth text";
    EXPECT_EQ(request.texts[8], request.texts[0]) << "the ninth text takes the first one's place";
    EXPECT_STREQ(request.texts[9], "\xB0");
    const char* text = nullptr;
    application.Send(kFirstModule, kMsgThrowText, &text);
    EXPECT_STREQ(text, "two") << "so do those of exceptions";
}

TEST(Application, AModuleThatIsntLoadedHasNoData) {
    Application application;
    application.LoadModules({kFirst});
    AskOther question{FourCC("none"), &application, {}, {}};
    application.Send(kFirstModule, kMsgAskOther, &question);
    EXPECT_EQ(question.otherData, nullptr);
}

TEST(Application, AModuleIsEnteredAgainWhileItCallsTheHost) {
    Application application;
    application.LoadModules({kFirst, kSecond});
    for (const OwnerCode other : {kFirstModule, kSecondModule}) {
        AskOther question{other, {}, {}, {}};
        application.Send(kFirstModule, kMsgAskOther, &question);
        EXPECT_TRUE(question.otherData);
        EXPECT_EQ(question.otherData, host->GetToolData(FindToolIndex(other)));
        EXPECT_NE(question.inner.call, question.afterwards.call);
        EXPECT_EQ(question.inner.currentCall, question.inner.call);
        EXPECT_EQ(question.inner.toolIndex, FindToolIndex(other));
        EXPECT_EQ(question.afterwards.currentCall, question.afterwards.call);
        EXPECT_EQ(question.afterwards.toolIndex, FindToolIndex(kFirstModule));
    }
}

TEST(Application, WhatAModuleRegisteredGoesWithIt) {
    Application application;
    application.LoadModules({kFirst, kSecond});
    const void* suite = nullptr;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite(kTestSuite, 1, &suite), kNoError);
    EXPECT_GT(static_cast<const TestSuite*>(suite)->CountCalls(), 2);
    EXPECT_EQ(CountNotifications(application, kFirstModule), 1);
    EXPECT_TRUE(GetToolEntry(FindToolIndex(kFirstModule))->privateData);
    EXPECT_NE(host->ReportAssertion, BuiltProcs().ReportAssertion);

    UnloadModule(FindToolIndex(kFirstModule));
    EXPECT_EQ(FindToolIndex(kFirstModule), -1);
    EXPECT_EQ(application.Send(kFirstModule, kMsgCountNotifications), -1);
    EXPECT_NE(GetBasicSuite()->AcquireSuite(kTestSuite, 1, &suite), kNoError);
    EXPECT_EQ(CountNotifications(application, kSecondModule), 2);
    EXPECT_FALSE(ChooseMenuCommand(kFirstModule, 1));
}

TEST(Application, AModuleThatCantBeUsedIsNamedAndTheRestIsLoaded) {
    const std::filesystem::path folder = testing::TempDir();
    const std::string damaged = folder / "Damaged.ZVT";
    std::ofstream(damaged) << "This is no library.";
    const std::string cut = folder / "Cut.ZVT";
    std::filesystem::copy_file(kSecond, cut, std::filesystem::copy_options::overwrite_existing);
    std::filesystem::resize_file(cut, std::filesystem::file_size(cut) / 2);

    Application application;
    application.LoadModules({"Missing.ZVT", damaged, cut, kFirst, kFirst});
    EXPECT_THAT(
        AlertTexts(),
        ElementsAre(HasSubstr("Missing.ZVT"), HasSubstr("Damaged.ZVT"), HasSubstr("Cut.ZVT"),
                    "Could not load the tool module FirstTestModule.ZVT: another module has its tool code."));
    EXPECT_GT(FindToolIndex(kFirstModule), 0);
}

// All modules that were built, since each takes in other libraries.
TEST(Application, ModulesExportTheirEntryAndTheOptionsAssignmentOnly) {
    for (const auto& file : std::filesystem::directory_iterator(MODULE_FOLDER)) {
        if (file.path().extension() != ".ZVT") continue;
        std::vector<std::string> names;
        FILE* lister = popen(("nm -D --defined-only --format=posix " + file.path().string()).c_str(), "r");
        ASSERT_TRUE(lister);
        char line[1000];
        while (std::fgets(line, sizeof line, lister))
            names.push_back(std::string(line, std::strcspn(line, " ")));
        pclose(lister);
        std::erase_if(names, [](const std::string& name) { return name.starts_with("__odr_asan"); });
        EXPECT_THAT(names, testing::UnorderedElementsAre("stdtool", "_ZN16EPSExportOptionsaSERKS_"))
            << file.path();
    }
}
