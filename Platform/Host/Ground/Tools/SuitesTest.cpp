#include "Platform/Host/Ground/Tools/Suites.h"
#include "Core/API/Alerts.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <gtest/gtest.h>

namespace {
struct CountingSuite {
    int32_t (*Count)();
    int32_t (*Double)(int32_t);
};
int32_t Count() {
    return 3;
}
int32_t Double(int32_t value) {
    return 2 * value;
}
constexpr OwnerCode kOwner = FourCC("cnts");

class SuiteBroker : public testing::Test {
protected:
    SuiteBroker() {
        ResetHostState();
        BuildTables();
        broker = GetBasicSuite();
    }
    const CountingSuite* Acquire() {
        const void* suite = this;
        const Status status = broker->AcquireSuite("Counting Suite", 1, &suite);
        EXPECT_EQ(status == kNoError, suite != nullptr);
        return static_cast<const CountingSuite*>(suite);
    }
    const BasicSuite* broker;
};
} // namespace

TEST_F(SuiteBroker, WithdrawsAndRestoresASuiteThatOthersHold) {
    CountingSuite table{Count, Double};
    ASSERT_EQ(host->AddSuite(kOwner, "Counting Suite", 1, &table, sizeof table), kNoError);
    table = {};
    const CountingSuite* held = Acquire();
    ASSERT_TRUE(held);
    EXPECT_EQ(held->Double(held->Count()), 6);

    host->ReplaceSuite(kOwner, "Counting Suite", 1, &table, sizeof table);
    EXPECT_FALSE(Acquire());
    const FARPROC undefined = reinterpret_cast<FARPROC>(broker->UndefinedSuiteProc);
    const FARPROC stubs[2] = {undefined, undefined};
    host->ReplaceSuite(kOwner, "Counting Suite", 1, stubs, sizeof stubs);
    EXPECT_FALSE(Acquire());

    table = {Count, Double};
    EXPECT_NE(host->ReplaceSuite(FourCC("else"), "Counting Suite", 1, &table, sizeof table), kNoError);
    EXPECT_EQ(host->ReplaceSuite(kOwner, "Counting Suite", 1, &table, sizeof table), kNoError);
    EXPECT_EQ(Acquire(), held);
    EXPECT_EQ(held->Count(), 3);

    DropSuitesOf(kOwner);
    EXPECT_FALSE(Acquire());
}

TEST_F(SuiteBroker, GivesOutTheHostsLiveTable) {
    auto& mine = HostSuite<ProgressSuite>("Some Suite", 2);
    const void* suite = nullptr;
    EXPECT_NE(broker->AcquireSuite("Some Suite", 1, &suite), kNoError);
    EXPECT_EQ(broker->AcquireSuite("Some Suite", 2, &suite), kNoError);
    EXPECT_EQ(suite, &mine);
    EXPECT_TRUE(mine.HideProgress);
}
