#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"

#include <gtest/gtest.h>

TEST(Toolbox, TheToolBeforeGoesOnWhenTheNextOneRefuses) {
    ResetHostState();
    BuildTables();
    static int running;
    running = 0;
    const auto works = [](ListenerRef, void*, uint32_t message, void*) {
        if (message == kMsgToolSelect) ++running;
        if (message == kMsgToolDeselect) --running;
        return uint8_t(1);
    };
    const auto refuses = [](ListenerRef, void*, uint32_t message, void* params) {
        if (message == kMsgToolSelect) static_cast<ToolSelection*>(params)->accepted = 0;
        return uint8_t(1);
    };
    const ListenerRef tool = host->NewPaintTool(1, FourCC("wrks"), 1, works, 0);
    const ListenerRef other = host->NewPaintTool(1, FourCC("rfss"), 1, refuses, 0);
    host->SelectTool(tool);
    host->SelectTool(other);
    EXPECT_EQ(host->GetCurrentTool(), tool);
    EXPECT_EQ(running, 1);
    host->LeaveToolMode();
    EXPECT_EQ(running, 0);
}
