#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"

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
    SelectTool(tool);
    SelectTool(other);
    EXPECT_EQ(GetCurrentTool(), tool);
    EXPECT_EQ(running, 1);
    LeaveToolMode();
    EXPECT_EQ(running, 0);
}

TEST(Toolbox, APaletteShowsTheNumberFieldsOfATool) {
    BuildTables();
    static std::vector<int> phases;
    phases.clear();
    AddModule(FourCC("ObjM"), [](ToolCall* call) {
        if (call->message == kMsgNumericEntry)
            phases.push_back(static_cast<NumericEntryRecord*>(call->params)->phase);
        return 0;
    });
    NumericEntryRecord record{};
    BeginNumericEntry(&record);
    EndNumericEntry(&record);
    EXPECT_EQ(phases, (std::vector{50, 53}));
    ResetHostState();
    BuildTables();
}
