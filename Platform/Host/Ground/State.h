// What the host keeps between calls, each subject in a struct of its own:
//
//     struct Alerts { std::vector<Answer> script; };
//     State<Alerts>().script.push_back(answer);
//
// A subject's state is made at its first use and goes, the newest first, when the host is reset: that is how
// each test gets a fresh host.
#pragma once

#include <cstddef>
#include <memory>

namespace state {
size_t NewSlot();
std::shared_ptr<void>& Slot(size_t index);
void Remember(size_t index);
} // namespace state

template <class T> T& State() {
    static const size_t slot = state::NewSlot();
    std::shared_ptr<void>& kept = state::Slot(slot);
    if (!kept) {
        auto made = std::make_shared<T>();
        kept = made;
        state::Remember(slot);
    }
    return *static_cast<T*>(kept.get());
}

void ResetHostState();
