#include "Platform/Host/Document/Objects/Model.h"

#include <gtest/gtest.h>
#include <random>

TEST(ObjectOrder, KeepsManyObjectsInOrderThroughAnyChange) {
    std::vector<std::unique_ptr<Object>> made;
    std::vector<Object*> expected;
    ObjectOrder order;
    std::mt19937 random(5);
    for (int step = 0; step < 20000; ++step) {
        // First mostly growing on top, then anywhere, then mostly shrinking.
        const bool grows = expected.empty() || int(random() % 10) < (step < 12000 ? 8 : 2);
        if (grows) {
            made.push_back(std::make_unique<Object>());
            const size_t index = step < 6000 ? expected.size() : random() % (expected.size() + 1);
            order.Insert(int32_t(index), *made.back());
            expected.insert(expected.begin() + ptrdiff_t(index), made.back().get());
        } else {
            const size_t index = random() % expected.size();
            order.Remove(*expected[index]);
            EXPECT_EQ(expected[index]->place.Order(), nullptr);
            expected.erase(expected.begin() + ptrdiff_t(index));
        }
        if (expected.empty()) continue;
        const size_t index = random() % expected.size();
        ASSERT_EQ(order.At(int32_t(index)), expected[index]);
        ASSERT_EQ(order.IndexOf(*expected[index]), int32_t(index));
    }
    std::vector<Object*> walked;
    for (Object& object : order) walked.push_back(&object);
    EXPECT_EQ(walked, expected);
    EXPECT_EQ(order.At(order.Count()), nullptr);
}
