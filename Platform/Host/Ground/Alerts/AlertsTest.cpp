#include "Platform/Host/Ground/Alerts/Alerts.h"

#include <gtest/gtest.h>

namespace {
TEST(Alerts, NamesFromFilesDoNotReachTheTerminalAsOrders) {
    EXPECT_EQ(ForTerminal("Layer \x1b]0;owned\x07, \xc2\x9b"
                          "2J, Caf\xc3\xa9\n"),
              "Layer ?]0;owned?, ?2J, Café\n");
}
} // namespace
