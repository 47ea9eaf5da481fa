// Things that the host hands out references to.
#pragma once

#include "Core/API/Types.h"

#include <deque>
#include <memory>
#include <vector>

template <class Kind, class T> class RefTable {
public:
    Reference<Kind> Add(std::unique_ptr<T> thing) {
        // What is gone longest is used again first, so that an old reference finds nothing for a while.
        if (unused.size() < 1000) {
            things.push_back(std::move(thing));
            return {int32_t(things.size())};
        }
        const int32_t value = unused.front();
        unused.pop_front();
        things[size_t(value - 1)] = std::move(thing);
        return {value};
    }

    // Null for 0 and for what was removed.
    T* Find(Reference<Kind> reference) const {
        const size_t index = size_t(reference.value) - 1;
        return index < things.size() ? things[index].get() : nullptr;
    }

    void Remove(Reference<Kind> reference) {
        if (!Find(reference)) return;
        things[size_t(reference.value - 1)].reset();
        unused.push_back(reference.value);
    }

    // All that are there now, in the order of their references.
    std::vector<Reference<Kind>> All() const {
        std::vector<Reference<Kind>> all;
        for (size_t i = 0; i < things.size(); ++i)
            if (things[i]) all.push_back({int32_t(i + 1)});
        return all;
    }

private:
    std::vector<std::unique_ptr<T>> things;
    std::deque<int32_t> unused;
};
