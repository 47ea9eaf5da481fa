#include "Platform/Host/Ground/State.h"

#include <gtest/gtest.h>

namespace {
std::string gone;
struct First {
    ~First() { gone += "first "; }
};
struct Second {
    int value = 7;
    Second() { State<First>(); }
    ~Second() { gone += "second "; }
};
} // namespace

TEST(State, IsMadeOnceAndGoesNewestFirst) {
    State<Second>().value = 8;
    EXPECT_EQ(State<Second>().value, 8);
    ResetHostState();
    EXPECT_EQ(gone, "second first ");
    EXPECT_EQ(State<Second>().value, 7);
}
