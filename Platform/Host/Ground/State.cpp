#include "Platform/Host/Ground/State.h"

#include <deque>
#include <vector>

namespace state {
namespace {
// A deque, since a slot's address must hold while another subject is made inside its constructor.
std::deque<std::shared_ptr<void>> slots;
std::vector<size_t> order;
} // namespace

size_t NewSlot() {
    slots.emplace_back();
    return slots.size() - 1;
}

std::shared_ptr<void>& Slot(size_t index) {
    return slots[index];
}

void Remember(size_t index) {
    order.push_back(index);
}
} // namespace state

void ResetHostState() {
    while (!state::order.empty()) {
        const size_t newest = state::order.back();
        state::order.pop_back();
        state::slots[newest].reset();
    }
}
