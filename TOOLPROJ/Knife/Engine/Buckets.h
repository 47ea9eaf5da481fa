// Many short lists of numbers in one array.
#pragma once

#include <numeric>
#include <span>
#include <vector>

namespace knife {

class Buckets {
public:
    Buckets() = default;

    // `fill` is called twice and calls put(bucket, value) for every value; a bucket keeps their order.
    template <class Fill> Buckets(int count, Fill fill) : starts(count + 2) {
        fill([this](int bucket, int) { ++starts[bucket + 2]; });
        std::partial_sum(starts.begin(), starts.end(), starts.begin());
        values.resize(starts.back());
        fill([this](int bucket, int value) { values[starts[bucket + 1]++] = value; });
        starts.pop_back();
    }

    int Count() const { return static_cast<int>(starts.size()) - 1; }
    std::span<int> operator[](int bucket) {
        return {values.data() + starts[bucket], values.data() + starts[bucket + 1]};
    }
    std::span<const int> operator[](int bucket) const {
        return {values.data() + starts[bucket], values.data() + starts[bucket + 1]};
    }

private:
    std::vector<int> starts{0}, values;
};

} // namespace knife
