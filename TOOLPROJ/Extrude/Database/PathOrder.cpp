#include "TOOLPROJ/Extrude/Database/PathOrder.h"

#include <algorithm>
#include <numeric>

namespace extrude {
namespace {
// Marked places, counted in logarithmic time.
class Marks {
public:
    explicit Marks(size_t places) : sums(places + 1) {}

    void Mark(size_t place) {
        for (size_t i = place + 1; i < sums.size(); i += i & -i) ++sums[i];
    }
    size_t Before(size_t place) const {
        size_t count = 0;
        for (size_t i = place; i > 0; i -= i & -i) count += sums[i];
        return count;
    }

private:
    std::vector<size_t> sums;
};

using Places = std::vector<size_t>::iterator;

// The exchanges work on paths of one depth as on a queue: going through the list, each of them joins it at
// the end, and each farther path sends its first one to the end.
void OrderEquals(Places first, Places last, const Marks& farther, size_t count) {
    std::vector<size_t> ring;
    size_t head = 0, passed = 0;
    const auto goTo = [&](size_t place) {
        const size_t before = farther.Before(place);
        if (!ring.empty()) head = (head + before - passed) % ring.size();
        passed = before;
    };
    for (Places path = first; path != last; ++path) {
        goTo(*path);
        if (head == 0) head = ring.size();
        ring.insert(ring.begin() + ptrdiff_t(head++), *path);
    }
    goTo(count);
    std::rotate_copy(ring.begin(), ring.begin() + ptrdiff_t(head), ring.end(), first);
}
} // namespace

std::vector<size_t> OrderOfPaths(const std::vector<double>& depths) {
    std::vector<size_t> order(depths.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) { return depths[a] < depths[b]; });
    Marks farther(depths.size());
    for (auto first = order.begin(); first != order.end();) {
        const auto last =
            std::find_if(first, order.end(), [&](size_t path) { return depths[path] > depths[*first]; });
        OrderEquals(first, last, farther, depths.size());
        for (; first != last; ++first) farther.Mark(*first);
    }
    return order;
}
} // namespace extrude
