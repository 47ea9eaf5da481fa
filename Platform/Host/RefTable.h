// Things that the host hands out references to.
#pragma once

#include "Core/API/Types.h"

#include <memory>
#include <vector>

template <class Kind, class T> class RefTable {
public:
    Reference<Kind> Add(std::unique_ptr<T> thing) {
        if (unused.empty()) {
            things.push_back(std::move(thing));
            return {int32_t(things.size())};
        }
        const int32_t value = unused.back();
        unused.pop_back();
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

private:
    std::vector<std::unique_ptr<T>> things;
    std::vector<int32_t> unused;
};
